import { expect, test } from 'vitest'
import { PhoneVisit, patience } from './phone_visit.ts'

// A drive. The car has a screen of its own, and its music is heard where the phone's is. There are enough albums for the car
// to offer them by their letters.
const visit = new PhoneVisit({ tracks: 2500 })

test('music is found from the car, heard, asked for and liked, and ends with the drive', async () => {
  await visit.arrive()
  const car = await visit.browser.newPage({ viewport: { width: 1100, height: 770 } })
  await car.goto(`${visit.page.url()}car`)
  const plug = () => car.getByRole('switch', { name: 'Plugged in' }).click()
  const tap = (name: string) => car.getByRole('button', { name }).first().click()
  const { library } = visit.server.musicServer
  const firstOf = (title: string) => {
    const album = [...library.albums.values()].find(album => album.title === title)
    return library.tracksOf(album!)[0]!
  }

  await plug()
  await car.getByRole('heading', { name: 'Recently played' }).waitFor()
  await car.getByRole('tab', { name: 'Library' }).click()
  await tap('Albums')
  await car.getByRole('button', { name: 'H', exact: true }).click()
  await tap('Far Side of the Fjord')
  const found = firstOf('Far Side of the Fjord')
  await tap(found.title)
  await visit.untilHeard(found)

  await car.getByRole('textbox', { name: 'Say something' }).fill('play Winter Glass')
  await car.keyboard.press('Enter')
  const asked = firstOf('Winter Glass')
  await visit.untilHeard(asked)
  await car.getByRole('group', { name: 'What plays' }).getByText(asked.title).waitFor()
  await tap('Like')
  const isLiked = () => visit.phone.run(({ favoriteManager }, id) => favoriteManager.isFavorite(id), asked.id)
  await expect.poll(isLiked, patience).toBe(true)

  await plug()
  await expect.poll(visit.isSilent, patience).toBe(true)
})
