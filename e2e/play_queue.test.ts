/*
 * Drives the queue and the lyrics of the player in a browser, and checks them against the play
 * queue that the test reads directly in its own process. Gestures go through the page, while play,
 * seek and pause are mostly called on the player. The tests share one visit and its player, so
 * each lyrics test starts its own music.
 */
import { expect, test } from 'vitest'
import { playingCore, queuePages } from '#src/ui/now_playing/gallery_of_queue.tsx'
import { GalleryVisit } from './gallery_visit.ts'

const visit = new GalleryVisit(queuePages)
const { open, id } = visit

const player = () => playingCore().playing.playQueue
const coming = () => Array.from(player().queue.upcoming.items, item => item.tracks[0]!.trackId)

test('what is dragged and swiped away in the queue plays later and not at all', async () => {
  await open('play queue')
  await id('open_queue').click()
  // Gives a point inside the row and not its corner; it serves both as the place to grab a row and
  // as the place to drop one.
  const rowOf = async (index: number) => {
    const { x, y } = await visit.restingBox(id('queue_row').nth(index))
    return { x: x + 43, y: y + 44 }
  }
  await expect.poll(async () => (await rowOf(1)).y).toBeLessThan(250)
  const [first, second, third, ...others] = coming()
  const playing = await id('queue_row')
    .count()
    .then(async count => {
      // The first row whose point lies below 100 is taken for the one that plays. The row after it
      // is then the first of those to come, which the drags rely on.
      for (let index = 0; index < count; index++) if ((await rowOf(index)).y > 100) return index
      throw new Error('Nothing plays')
    })
  await visit.drag(await rowOf(playing + 1), await rowOf(playing + 2))
  await expect.poll(coming).toEqual([second, first, third, ...others])
  // The rows glide to their places.
  await visit.page.waitForTimeout(600)

  // The drawer could grow with what is dragged upwards.
  await visit.drag(await rowOf(playing + 2), await rowOf(playing + 1))
  // The row dragged up is the one that went down before, so the first order is back.
  await expect.poll(coming).toEqual([first, second, third, ...others])
  await visit.page.waitForTimeout(600)
  const { x, y } = await rowOf(playing + 1)
  // The same height at both ends makes this a swipe to the left by 250, which removes the row
  // instead of moving it.
  await visit.drag({ x: x + 250, y }, { x, y })
  await expect.poll(coming).toEqual([second, third, ...others])
  // The second tap doesn't mean what the button says by then.
  await id('queue_clear').dblclick()
  await expect.poll(coming).toEqual([])
  await expect.poll(() => id('queue_clear').textContent()).toContain('Clear all')
  await visit.page.waitForTimeout(500)
  await id('queue_clear').click()
  await expect.poll(() => id('queue_title').count()).toBe(0)
})

const sung = () => id('lyrics_line_sung').count()
async function isInSight(): Promise<boolean> {
  const { y, height } = (await id('lyrics').boundingBox())!
  // The last sung line counts as in sight when its top is less than 30 from the middle of the
  // lyrics. For a box at 100 with a height of 600 the middle is 400, so tops between 370 and 430
  // pass.
  return Math.abs((await id('lyrics_line_sung').last().boundingBox())!.y - y - height / 2) < 30
}

test('lyrics go along with the music, unless somebody reads elsewhere', async () => {
  await open('play queue')
  // As the test before has left it, nothing plays.
  await playingCore().play(3, 0)
  player().seek(15_000)
  await expect.poll(sung).toBeGreaterThan(4)
  await expect.poll(isInSight).toBe(true)

  await id('lyrics').hover()
  await visit.page.mouse.wheel(0, 600)
  await id('lyrics_jump').waitFor()
  const before = await sung()
  // Another line must have been sung first, or the lyrics would have had no occasion to move away
  // from the reader.
  await expect.poll(sung).toBeGreaterThan(before)
  expect(await isInSight()).toBe(false)
  // Or the next line could be sung while they glide to this one.
  player().setPause('Pause')
  await id('lyrics_jump').click()
  await expect.poll(isInSight).toBe(true)
  await expect.poll(() => id('lyrics_jump').count()).toBe(0)

  const position = player().currentTrackPosition
  const all = await sung()
  // The index counts from 0: of 10 sung lines this taps index 6, the seventh, and 7 remain sung,
  // which is all - 3. The pause keeps the count from growing meanwhile.
  await id('lyrics_line_sung')
    .nth(all - 4)
    .click()
  await expect.poll(() => player().currentTrackPosition).toBeLessThan(position)
  await expect.poll(sung).toBe(all - 3)
})

test('the line that is sung is in sight also where only the page has the font of the lyrics', async () => {
  await open('play queue')
  // As if that were a wider one than the phone would take.
  await visit.page.addStyleTag({ content: '[data-testid^=lyrics_line] { letter-spacing: 10px }' })
  await playingCore().play(3, 0)
  player().seek(20_000)
  await expect.poll(sung).toBeGreaterThan(9)
  player().setPause('Pause')
  await expect.poll(isInSight).toBe(true)
})

test('lyrics that appear show the line that is sung at once', async () => {
  await open('play queue')
  await playingCore().play(3, 0)
  player().seek(20_000)
  player().setPause('Pause')
  await expect.poll(sung).toBeGreaterThan(9)
  await visit.leave()
  const offsets = await visit.page.evaluateHandle(() => {
    const offsets = new Set<number>()
    // Scroll events of elements don't bubble, so the listener has to capture. It is added between
    // leaving and opening again; a glide would collect several offsets, a single jump just one.
    addEventListener('scroll', ({ target }) => offsets.add((target as Element).scrollTop), true)
    return offsets
  })
  await open('play queue')
  await expect.poll(isInSight).toBe(true)
  expect(await offsets.evaluate(({ size }) => size)).toBe(1)
})
