import type { Browser, Page } from 'playwright-core'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Track } from '#dev_server/library/library.ts'
import { frequencyOf } from '#dev_server/library/synthesiser.ts'
import { defaultSettings } from '#dev_server/settings.ts'
import { type DevServer, startDevServer } from '#dev_server/start.ts'
import { launchBrowser } from './browser.ts'
import { DrivenPhone } from './driven_phone.ts'
import { arrive, playAlbum, untilPlaying } from './first_steps.ts'
import { forgetSound, heardSamples, longestSilence, prominence, recordSound } from './heard_sound.ts'

// What a user sees of the music and what comes out of the loudspeaker are the same, whatever he does to the player.
const password = 'nine lanterns'
/** Samples in which a tone is told from others. */
const enough = 20_000

let server: DevServer
let phone: DrivenPhone
let browser: Browser
let page: Page

beforeEach(async () => {
  server = await startDevServer({
    accounts: defaultSettings.accounts.map(account => ({ ...account, password })),
  })
  phone = new DrivenPhone(server)
  browser = await launchBrowser()
  page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await page.addInitScript(recordSound)
})
afterEach(async () => {
  await browser?.close()
  await phone?.discard()
  await server?.close()
})

const id = (name: string) => page.getByTestId(name)

/** Of all entries of the queue, which stand side by side, the one that is on the screen. */
const seenTitle = (name: string) =>
  page.evaluate(name => {
    const titles = [...document.querySelectorAll(`[data-testid=${name}]`)]
    const isSeen = (title: Element) => {
      const { left, right } = title.getBoundingClientRect()
      return left >= 0 && left < innerWidth && right > 0
    }
    return titles.filter(isSeen).map(title => title.textContent)
  }, name)

async function isHeard({ pitch }: Track): Promise<boolean> {
  const sound = await heardSamples(page, enough)
  return sound.length === enough && prominence(sound, frequencyOf(pitch)) > 10
}

/** For half a second. */
async function isSilent(): Promise<boolean> {
  await forgetSound(page)
  await page.waitForTimeout(500)
  const sound = await heardSamples(page)
  return longestSilence(sound) === sound.length
}

/** As soon as the track is heard it is seen, too, and then alone. */
async function expectTogether(track: Track, name: string): Promise<void> {
  await forgetSound(page)
  await expect.poll(() => isHeard(track)).toBe(true)
  expect((await seenTitle(name)).join()).toContain(track.title)
  await expect.poll(() => seenTitle(name)).toEqual([track.title])
}

async function swipe(name: string, distance: number): Promise<void> {
  const box = (await id(name).boundingBox())!
  const [x, y] = [box.x + box.width / 2 - distance / 2, box.y + box.height / 2]
  await page.mouse.move(x, y)
  await page.mouse.down()
  for (let step = 1; step <= 10; step++) await page.mouse.move(x + (distance * step) / 10, y)
  await page.mouse.up()
}

const position = () =>
  phone.run(({ transport }) => transport.currentTrackPosition / transport.currentTrackDuration)

test('swipes, taps and keys change what is seen and what is heard at the same time', async () => {
  await arrive(page, phone, password)
  const [first, second, third] = (await playAlbum(phone, server)) as [Track, Track, Track]
  await untilPlaying(phone, first)
  await expectTogether(first, 'nowplaying_bar_title')
  await swipe('nowplaying_bar_track_pager', -200)
  await expectTogether(second, 'nowplaying_bar_title')

  await id('nowplaying_bar_play_pause').click()
  await expect.poll(isSilent).toBe(true)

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
  for (let step = 0; step < 20; step++) await page.keyboard.press('Tab')
  await expectTogether(second, 'nowplaying_title')

  // A finger takes it down, and the bar shows what plays.
  await page.mouse.move(200, 60)
  await page.mouse.down()
  await page.mouse.move(200, 360)
  await expect.poll(async () => (await id('nowplaying_close').boundingBox())!.y).toBeGreaterThan(250)
  await page.mouse.move(200, 700)
  await page.mouse.up()
  await id('nowplaying_close').waitFor({ state: 'detached' })
  await expectTogether(second, 'nowplaying_bar_title')
})
