import { beforeEach, expect, test } from 'vitest'
import { rootId } from '#toolkit/protocol.ts'
import { GalleryVisit } from './gallery_visit.ts'

const visit = new GalleryVisit()

/** How many locks keep the screen on. */
const locks = () => visit.page.evaluate(() => Number(document.body.dataset.locks ?? 0))
const keepAwake = (on: boolean) => visit.tree.ask(rootId, 'keepAwake', on)

beforeEach(async () => {
  await visit.open('long_list')
  await visit.page.evaluate(() => {
    let count = 0
    const tell = (change: number) => {
      count += change
      document.body.dataset.locks = String(count)
    }
    const request = async () => {
      await new Promise(resolve => setTimeout(resolve, 50))
      tell(1)
      const lock = {
        released: false,
        release: async () => {
          if (!lock.released) tell(-1)
          lock.released = true
        },
      }
      return lock
    }
    Object.defineProperty(navigator, 'wakeLock', { value: { request } })
  })
})

test('the screen may go dark again when it was to stay on for a moment only', async () => {
  await Promise.all([keepAwake(true), keepAwake(false)])
  expect(await locks()).toBe(0)
  await keepAwake(true)
  expect(await locks()).toBe(1)
})

test('a window that another one has replaced keeps no screen on, and no player in the system', async () => {
  await keepAwake(true)
  const session = {
    state: 'playing',
    title: 'a',
    artist: 'b',
    album: 'c',
    buttons: ['pause'],
    canSeek: false,
  }
  visit.tree.root.command('sound', { type: 'session', session })
  const state = () => visit.page.evaluate(() => navigator.mediaSession.playbackState)
  await expect.poll(state).toBe('playing')
  const other = await visit.context.newPage()
  await other.goto(visit.page.url())
  await other.getByTestId('gallery_back').waitFor()
  await expect.poll(async () => [await locks(), await state()]).toEqual([0, 'none'])
  await other.close()
})

test('the phone hears how large somebody wants texts to be', async () => {
  const browser = await visit.context.newCDPSession(visit.page)
  await browser.send('Page.setFontSizes', { fontSizes: { standard: 20 } })
  await visit.page.setViewportSize({ width: 400, height: 800 })
  await expect.poll(() => visit.tree.window.value?.textScale).toBe(1.25)
})

test('who zooms in with two fingers has no keyboard over the lower half of the screen', async () => {
  const browser = await visit.context.newCDPSession(visit.page)
  await browser.send('Emulation.setPageScaleFactor', { pageScaleFactor: 2 })
  await expect.poll(() => visit.page.evaluate(() => visualViewport?.scale)).toBe(2)
  // What the page says of its window comes before its answers.
  await visit.tree.nextFrame()
  expect(visit.tree.window.value?.keyboardInset).toBe(0)
})
