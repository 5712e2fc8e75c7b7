import { expect, test, vi } from 'vitest'
import type { Track } from '#dev_server/library/library.ts'
import { launchChromium } from './browser.ts'
import { Hand } from './hand.ts'
import { PhoneVisit, password } from './phone_visit.ts'
import { signIn } from './sign_in.ts'
import type { PlainPage } from './webkit.ts'

const viewport = { width: 390, height: 844 }
const visit = new PhoneVisit({ viewport })

/** Where all that has a name stands on the home page, and how large it is, as far as a scroll down brings it in sight. */
const lookAtHome = (page: PlainPage) =>
  page.evaluate(() => {
    const named = document.querySelectorAll<HTMLElement>('[data-testid=page_scroll_view] [data-testid]')
    const places = Array.from(named, it => {
      const { x, y, width, height } = it.getBoundingClientRect()
      return { id: it.dataset['testid'], place: [x, y, width, height] }
    })
    return places.filter(({ place: [x, , width] }) => x! < innerWidth && width! > 0)
  })
type Home = Awaited<ReturnType<typeof lookAtHome>>

/** As it looks once nothing more comes. */
async function homeInChromium(address: string): Promise<Home> {
  const chromium = await launchChromium()
  const page = await chromium.newPage({ viewport })
  await page.goto(address)
  await signIn(page, { password })
  await page.getByTestId('home_recent_artists_title').waitFor()
  let home: Home = []
  await vi.waitFor(async () => {
    const before = home
    await page.waitForTimeout(500)
    home = await lookAtHome(page)
    expect(home).toEqual(before)
  })
  // Or the phone would go by what Chromium has measured.
  await page.setViewportSize({ width: 1100, height: 770 })
  await page.waitForTimeout(500)
  await chromium.close()
  return home
}

test('the home page is laid out as in Chromium, an album is heard and moved by a key, and what comes next changes its place', async () => {
  const address = await visit.phone.start()
  const expected = await homeInChromium(address)
  const hand = new Hand(visit.page)
  await hand.page.goto(address)
  const isAsIn = (home: Home, { id, place }: Home[number], index: number) =>
    home[index]?.id === id && place.every((length, side) => Math.abs(length - home[index]!.place[side]!) < 5)
  const strays = async () => {
    const home = await lookAtHome(hand.page)
    return expected.filter((it, index) => !isAsIn(home, it, index))
  }
  await expect.poll(strays).toEqual([])

  const { albums, tracks } = visit.server.musicServer.library
  const album = [...albums.values()].find(({ title }) => title === 'Far Side of the Fjord')!
  const [first, second, third] = album.discs[0]!.trackIds.map(id => tracks.get(id)!) as [Track, Track, Track]
  await hand.tapId('album_tile', album.title)
  await hand.tapId('album_play')
  await visit.untilHeard(first)

  await hand.tapId('nowplaying_bar_title')
  await hand.placeOf('[data-testid=nowplaying_queue]')
  // A key takes the music a little further, and not to its end.
  await hand.page.evaluate(() => document.querySelector<HTMLElement>('[type=range]')!.focus())
  await hand.page.keyboard.press('ArrowRight')
  await visit.untilHeard(first)
  await hand.tapId('nowplaying_queue')
  const row = async ({ title }: Track) => {
    const { y } = await hand.placeOf('[data-testid=queue_row]', title)
    return { x: 43, y }
  }
  await hand.drag(await row(second), await row(third))
  const coming = () =>
    visit.phone.run(({ transport }) =>
      Array.from(transport.playQueue.queue.upcoming.items, item => item.tracks[0]!.trackId).slice(0, 2),
    )
  await expect.poll(coming).toEqual([third.id, second.id])
  expect((await row(third)).y).toBeLessThan((await row(second)).y)
})

test('a new user signs in, and plays music in a car, whose slider moves it', async () => {
  vi.stubEnv('LUMO_CAR', 'androidauto')
  const hand = new Hand(visit.page)
  const address = await visit.phone.start()
  await hand.page.goto(address)
  await hand.signIn(password)
  const car = new Hand(await visit.browser.newPage({ viewport: { width: 1100, height: 770 } }))
  await car.page.goto(`${address}car`)
  await car.tap('[role=switch]', 'Plugged in')
  await car.tap('input', 'Say something')
  await car.page.keyboard.type('play Winter Glass')
  await car.page.keyboard.press('Enter')
  const place = () =>
    visit.phone.run(({ transport }) => transport.currentTrackPosition / transport.currentTrackDuration)
  await expect.poll(place).toBeGreaterThan(0)
  await car.tap('[type=range]')
  await expect.poll(place).toBeCloseTo(0.5, 1)
})
