import { expect, test } from 'vitest'
import type { Track } from '#dev_server/library/library.ts'
import { PhoneVisit } from './phone_visit.ts'

// What a user sees of the music and what comes out of the loudspeaker are the same, whatever he does to the player.
const visit = new PhoneVisit()

const id = (name: string) => visit.page.getByTestId(name)

/** Of all entries of the queue, which stand side by side, the one that is on the screen. */
const seenTitle = (name: string) =>
  visit.page.evaluate(name => {
    const titles = [...document.querySelectorAll(`[data-testid=${name}]`)]
    const isSeen = (title: Element) => {
      const { left, right } = title.getBoundingClientRect()
      return left >= 0 && left < innerWidth && right > 0
    }
    return titles.filter(isSeen).map(title => title.textContent)
  }, name)

/** As soon as the track is heard it is seen, too, and then alone. */
async function expectTogether(track: Track, name: string): Promise<void> {
  await visit.untilHeard(track)
  expect((await seenTitle(name)).join()).toContain(track.title)
  await expect.poll(() => seenTitle(name)).toEqual([track.title])
}

async function swipe(name: string, distance: number): Promise<void> {
  const box = (await id(name).boundingBox())!
  const [x, y] = [box.x + box.width / 2 - distance / 2, box.y + box.height / 2]
  await visit.page.mouse.move(x, y)
  await visit.page.mouse.down()
  for (let step = 1; step <= 10; step++) await visit.page.mouse.move(x + (distance * step) / 10, y)
  await visit.page.mouse.up()
}

const position = () =>
  visit.phone.run(({ transport }) => transport.currentTrackPosition / transport.currentTrackDuration)

test('swipes, taps and keys change what is seen and what is heard at the same time', async () => {
  await visit.arrive()
  const [first, second, third] = await visit.playAlbum()
  await expectTogether(first, 'nowplaying_bar_title')
  await swipe('nowplaying_bar_track_pager', -200)
  await expectTogether(second, 'nowplaying_bar_title')

  await id('nowplaying_bar_play_pause').click()
  await expect.poll(visit.isSilent).toBe(true)

  // The player opens over the page, with the same track.
  await id('nowplaying_bar_title').getByText(second.title).click()
  await id('nowplaying_play').click()
  await expectTogether(second, 'nowplaying_title')
  await id('nowplaying_next').click()
  await expectTogether(third, 'nowplaying_title')
  await swipe('nowplaying_track_pager', 250)
  await expectTogether(second, 'nowplaying_title')

  const slider = id('nowplaying_seekbar_slider')
  const { width, height } = (await slider.boundingBox())!
  await slider.click({ position: { x: width / 2, y: height / 2 } })
  await expect.poll(position).toBeCloseTo(0.5, 1)
  await slider.locator('input').press('Home')
  await expect.poll(position).toBeLessThan(0.1)
  // Once round all controls: those of the tracks beside it aren't among them.
  for (let step = 0; step < 20; step++) await visit.page.keyboard.press('Tab')
  await expectTogether(second, 'nowplaying_title')

  // A finger takes it down, and the bar shows what plays.
  await visit.page.mouse.move(200, 60)
  await visit.page.mouse.down()
  await visit.page.mouse.move(200, 360)
  await expect.poll(async () => (await id('nowplaying_close').boundingBox())!.y).toBeGreaterThan(250)
  await visit.page.mouse.move(200, 700)
  await visit.page.mouse.up()
  await id('nowplaying_close').waitFor({ state: 'detached' })
  await expectTogether(second, 'nowplaying_bar_title')
})
