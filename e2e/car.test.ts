import { expect, test, vi } from 'vitest'
import { axeFindings } from './axe_findings.ts'
import { PhoneVisit } from './phone_visit.ts'

// A drive. The car has a screen of its own, and its music is heard where the phone's is. There are enough albums for an
// Android car to offer them by their letters.
const visit = new PhoneVisit({ tracks: 2500 })

test.each([
  { kind: 'androidauto', wayToAlbums: ['Library', 'Albums', 'H'] },
  { kind: 'carplay', wayToAlbums: ['My library', 'Albums'] },
])(
  'music is found from a car, heard, asked for and liked, and ends with the drive: $kind',
  async ({ kind, wayToAlbums }) => {
    vi.stubEnv('LUMO_CAR', kind)
    await visit.arrive()
    const address = visit.page.url()
    const car = await visit.browser.newPage({ viewport: { width: 1100, height: 770 } })
    await car.goto(`${address}car`)
    const plug = () => car.getByRole('switch', { name: 'Plugged in' }).click()
    const tap = (name: string, exact = false) => car.getByRole('button', { name, exact }).first().click()
    const { library } = visit.server.musicServer
    const firstOf = (title: string) => {
      const album = [...library.albums.values()].find(album => album.title === title)
      return library.tracksOf(album!)[0]!
    }

    // Whoever drives doesn't wait for pictures.
    visit.server.switch({ path: '/images/*rest', fault: { kind: 'silence' } })
    await plug()
    await car.getByRole('heading', { name: 'Recently played' }).waitFor()
    expect(await axeFindings(car)).toEqual([])
    const [tab, ...rows] = wayToAlbums
    await car.getByRole('tab', { name: tab! }).click()
    for (const row of rows) await tap(row, true)
    const album = 'Far Side of the Fjord'
    await tap(album)
    // Its first track is called like it.
    await car.getByRole('heading', { name: album }).waitFor()
    const found = firstOf(album)
    await tap(found.title)
    await visit.untilHeard(found)

    await visit.page.goto('about:blank')
    await car.getByText('Open the phone’s screen to hear the music.').waitFor()
    await visit.page.goto(address)
    await visit.page.mouse.click(10, 10)

    const say = async (sentence: string) => {
      await car.getByRole('textbox', { name: 'Say something' }).fill(sentence)
      await car.keyboard.press('Enter')
    }
    // There is a tunnel while the song comes in.
    const leaveTunnel = visit.server.switch({ path: '/playback/:id', fault: { kind: 'cut' } })
    visit.server.switch({ path: '/playback/:id', times: 1, fault: { kind: 'cut', halfway: true } })
    await say('play Winter Glass')
    const asked = firstOf('Winter Glass')
    await visit.untilHeard(asked)
    await car.getByRole('group', { name: 'What plays' }).getByText(asked.title).waitFor()
    expect(await axeFindings(car)).toEqual([])
    await car.getByRole('slider', { name: 'Position' }).click()
    const place = () =>
      visit.phone.run(({ transport }) => transport.currentTrackPosition / transport.currentTrackDuration)
    await expect.poll(place).toBeCloseTo(0.5, 1)
    await car.getByText('Loading …').waitFor()
    leaveTunnel()
    await visit.untilHeard(asked)
    expect(await place()).toBeCloseTo(0.5, 1)
    await car.getByRole('button', { name: 'Like' }).press('Enter')
    const isLiked = () =>
      visit.phone.run(({ favoriteManager }, id) => favoriteManager.isFavorite(id), asked.id)
    await expect.poll(isLiked).toBe(true)
    // Whoever chooses what comes next by key goes on there, though it is no longer listed.
    const entries = car.locator('.queue button')
    const chosen = entries.nth(1)
    const title = (await chosen.locator('b').textContent())!
    await chosen.press('Enter')
    await car.getByRole('group', { name: 'What plays' }).getByText(title).waitFor()
    const isFocused = () => entries.nth(1).evaluate(entry => entry === document.activeElement)
    await expect.poll(isFocused).toBe(true)
    // Past the last one, the player is away for a moment, until the radio has started.
    await entries.last().press('Enter')
    await expect.poll(() => entries.count()).toBe(0)
    const playing = car.getByRole('group', { name: 'What plays' })
    const last = (await playing.locator('b').textContent())!
    const next = car.getByRole('button', { name: 'Next' })
    await next.press('Enter')
    await playing.getByText(last).waitFor({ state: 'detached' })
    await playing.waitFor()
    await expect.poll(() => next.evaluate(button => button === document.activeElement)).toBe(true)
    await say('play hi-res albums')
    const albumPlaying = () =>
      visit.phone.run(({ transport }) => transport.playQueue.currentlyPlaying?.track.state.album.title)
    await expect.poll(albumPlaying).toBe('Everling: Late Piano Works')

    await plug()
    await expect.poll(visit.isSilent).toBe(true)
  },
)
