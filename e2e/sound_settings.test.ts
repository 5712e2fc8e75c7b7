import type { Browser, Page } from 'playwright-core'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Track } from '#dev_server/library/library.ts'
import { defaultSettings } from '#dev_server/settings.ts'
import { type DevServer, startDevServer } from '#dev_server/start.ts'
import { launchBrowser } from './browser.ts'
import { DrivenPhone } from './driven_phone.ts'
import { arrive, playAlbum, untilPlaying } from './first_steps.ts'
import { heardSamples, recordSound } from './heard_sound.ts'

const password = 'seven herons by the quay'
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

const tap = (id: string) => page.getByTestId(id).first().click()

/** In decibels, of the last second. */
async function loudness(): Promise<number> {
  const samples = await heardSamples(page, 44_100)
  return 10 * Math.log10(samples.reduce((sum, sample) => sum + sample ** 2, 0) / samples.length)
}

test('what is set for the sound is heard at once, kept as a preset, known to the cloud, and there after a restart', async () => {
  await arrive(page, phone, password)
  const [first] = (await playAlbum(phone, server)) as [Track]
  await untilPlaying(phone, first)
  await page.getByRole('tab', { name: 'DSP' }).last().click()
  await expect.poll(loudness, patience).toBeGreaterThan(-40)
  const before = await loudness()
  await tap('dsp_function_row_balance')
  for (const side of ['left', 'right']) {
    await page.getByTestId(`dsp_slider_${side}_gain`).getByTestId('dsp_slider_value').click()
    const field = page.getByRole('textbox')
    await field.fill('-15')
    await field.press('Enter')
    await field.waitFor({ state: 'detached' })
  }
  await expect.poll(loudness, patience).toBeLessThan(before - 10)
  await tap('dsp_drawer_close')

  // The phone's own preset only becomes one of the user's when it gets a name.
  const presets = () => server.cloud.presets.of(defaultSettings.accounts[0]!.userId).dsp.values
  expect(presets()).toEqual([])
  await tap('dsp_preset_row')
  await page.getByTestId('dsp_preset_name').fill('Late at night')
  await tap('dsp_preset_save')
  await expect.poll(() => JSON.stringify(presets()), patience).toContain('"Late at night"')

  await phone.stop('SIGKILL')
  await page.goto(await phone.start())
  await page.getByRole('tab', { name: 'DSP' }).last().click()
  await page.getByText('Late at night', { exact: true }).waitFor()
  await page.getByText('L: -15dB · R: -15dB').waitFor()
})
