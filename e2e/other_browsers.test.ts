import { expect, test, vi } from 'vitest'
import type { Track } from '#dev_server/library/library.ts'
import { launchChromium } from './browser.ts'
import { Hand } from './hand.ts'
import { PhoneVisit, password } from './phone_visit.ts'
import type { PlainPage } from './webkit.ts'

const viewport = { width: 390, height: 844 }
const visit = new PhoneVisit({ viewport })

/** Of all that has a name on the home page: where it is, and how large. */
const homePlaces = (page: PlainPage) =>
  page.evaluate(() =>
    Array.from(document.querySelectorAll<HTMLElement>('[data-testid=page_scroll_view] [data-testid]'), it => {
      const { x, y, width, height } = it.getBoundingClientRect()
      return { id: it.dataset['testid'], place: [x, y, width, height] }
    }),
  )

test('a new user signs in, sees what Chromium shows, hears an album and changes what comes next', async () => {
  const hand = new Hand(visit.page)
  const address = await visit.phone.start()
  await hand.page.goto(address)
  await hand.signIn(password)
  await hand.placeOf('[data-testid=album_tile]')

  const chromium = await launchChromium()
  const reference = await chromium.newPage({ viewport })
  await reference.goto(address)
  let expected = await homePlaces(reference)
  await vi.waitFor(async () => {
    const before = expected
    await reference.waitForTimeout(500)
    expected = await homePlaces(reference)
    expect(expected).toEqual(before)
    expect(expected.length).toBeGreaterThan(50)
  })
  await chromium.close()
  await hand.page.goto(address)
  const strays = async () => {
    const places = await homePlaces(hand.page)
    const isThere = ({ id, place }: (typeof places)[0], index: number) =>
      id === expected[index]?.id &&
      place.every((number, side) => Math.abs(number - expected[index]!.place[side]!) < 5)
    return places.filter((it, index) => !isThere(it, index)).concat(expected.slice(places.length))
  }
  await expect.poll(strays).toEqual([])

  const { albums, tracks } = visit.server.musicServer.library
  const album = [...albums.values()].find(({ title }) => title === 'Far Side of the Fjord')!
  const [first, second, third] = album.discs[0]!.trackIds.map(id => tracks.get(id)!) as [Track, Track, Track]
  await hand.tapId('album_tile', album.title)
  await hand.tapId('album_play')
  await visit.untilHeard(first)
  await hand.tapId('nowplaying_bar_title')
  await hand.tapId('nowplaying_queue')
  const row = async ({ title }: { title: string }) => {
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

test('a car plays music, and moves within it', async () => {
  vi.stubEnv('LUMO_CAR', 'carplay')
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
  await car.tap('[type=range]')
  const place = () =>
    visit.phone.run(({ transport }) => transport.currentTrackPosition / transport.currentTrackDuration)
  await expect.poll(place).toBeCloseTo(0.5, 1)
})
