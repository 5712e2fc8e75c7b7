/*
 * One test carries playback from place to place in a fixed order, each stage building on the state
 * that the one before left. The first phone downloads and plays an album, the car's page asks for
 * another one, the downloaded one returns once server and network are away, and the second phone
 * goes on with it. Most stages end with a wait for the wanted track to be heard, so the next step
 * can't overtake the sound.
 */
import { expect, test } from 'vitest'
import { PhoneVisit } from './phone_visit.ts'
import { Runner } from './runner.ts'

// An evening at home, a drive, and another home: the phones are used by a program, the car by its page, and all is listened to.
const visit = new PhoneVisit()
const arrival = new PhoneVisit({ beside: visit })
const phone = new Runner(visit)
const otherPhone = new Runner(arrival)

test('music goes along on a drive and through a tunnel, and on from another phone', async () => {
  await Promise.all([visit.arrive(), arrival.arrive()])
  const { musicServer } = visit.server
  const { albums } = musicServer.library
  const firstOf = (title: string) =>
    musicServer.library.tracksOf([...albums.values()].find(album => album.title === title)!)[0]!
  const [chosen, asked] = [firstOf('Ring Road'), firstOf('Far Side of the Fjord')]

  await phone.search('Ring Road')
  await phone.click('search_result_row', 'Ring Road')
  await phone.click('album_download')
  await phone.click('album_play')
  await visit.untilHeard(chosen)
  await visit.page.getByRole('button', { name: 'Downloaded to this device' }).last().waitFor()

  const car = await visit.browser.newPage({ viewport: { width: 1100, height: 770 } })
  await car.goto(`${visit.page.url()}car`)
  // This only clicks, so a second call with the same name turns the switch back.
  const turn = (name: string) => car.getByRole('switch', { name }).click()
  const tap = (name: string) => car.getByRole('button', { name }).first().click()
  await turn('Plugged in')
  await turn('Driving')
  await car.getByRole('tab', { name: 'Downloads' }).waitFor()
  await car.getByRole('textbox', { name: 'Say something' }).fill('play Far Side of the Fjord')
  await car.keyboard.press('Enter')
  await visit.untilHeard(asked)

  // Only Ring Road was downloaded, and its mark was awaited before the drive. With both server and
  // network away, it has to come from the phone.
  musicServer.isAway = true
  await phone.send('POST', '/network', { type: 'none' })
  await car.getByRole('tab', { name: 'Downloads' }).click()
  await car.getByRole('heading', { name: 'Downloads' }).waitFor()
  await tap('Ring Road')
  await car.getByRole('heading', { name: 'Ring Road' }).waitFor()
  await tap(chosen.title)
  await visit.untilHeard(chosen)

  musicServer.isAway = false
  await phone.send('POST', '/network/reset')
  // Unplugs the car again. Silence comes first, so that the next music belongs to the other phone.
  await turn('Plugged in')
  await expect.poll(visit.isSilent).toBe(true)
  await otherPhone.click('home_continue_listening_tile')
  await arrival.untilHeard(chosen)
}, 360_000)
