import type { Browser, Page } from 'playwright-core'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Track } from '#dev_server/library/library.ts'
import { defaultSettings } from '#dev_server/settings.ts'
import { type DevServer, startDevServer } from '#dev_server/start.ts'
import { launchBrowser } from './browser.ts'
import { DrivenPhone } from './driven_phone.ts'
import { arrive, playAlbum, untilPlaying } from './first_steps.ts'
import { heardSamples, recordSound } from './heard_sound.ts'

const password = 'nine herons in the reeds'
const patience = { timeout: 20_000 }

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

const openEqualizer = async () => {
  await page.getByRole('tab', { name: 'DSP' }).last().click()
  await page.getByTestId('dsp_function_row_equalizer').first().click()
}

/** In decibels, of the last second. */
async function loudness(): Promise<number> {
  const samples = await heardSamples(page, 44_100)
  return 10 * Math.log10(samples.reduce((sum, sample) => sum + sample ** 2, 0) / samples.length)
}

const middleOf = async (id: string) => {
  const { x, y, width, height } = (await page.getByTestId(id).first().boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

test('an equaliser is drawn with a finger and heard while that still moves, and is there after a restart', async () => {
  await arrive(page, phone, password)
  const [first] = (await playAlbum(phone, server)) as [Track]
  await untilPlaying(phone, first)
  await openEqualizer()
  await expect.poll(loudness, patience).toBeGreaterThan(-40)
  const before = await loudness()

  // The first band makes all tones below it softer or louder.
  const { x, y } = await middleOf('dsp_eq_band')
  const finger = { x: 350, y: y + 100 }
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(finger.x, finger.y, { steps: 20 })
  const distance = async () => {
    const handle = await middleOf('dsp_eq_band')
    return Math.hypot(handle.x - finger.x, handle.y - finger.y)
  }
  await expect.poll(distance, patience).toBeLessThan(1)
  await expect.poll(loudness, patience).toBeLessThan(before - 8)
  await page.mouse.up()
  const drawn = await page.getByTestId('dsp_eq_parameter_value').innerText()
  expect(drawn).toMatch(/^-\d+(\.\d)?dB$/)

  // Typed, it is louder again.
  await page.getByTestId('dsp_eq_parameter_value').click()
  await page.keyboard.type('-3.5')
  await page.keyboard.press('Enter')
  await page.getByText('-3.5dB', { exact: true }).waitFor()
  await expect.poll(loudness, patience).toBeGreaterThan(before - 6)

  await phone.stop('SIGKILL')
  await page.goto(await phone.start())
  await openEqualizer()
  await page.getByText('-3.5dB', { exact: true }).waitFor()
})
