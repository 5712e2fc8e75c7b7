import { once } from 'node:events'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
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

/** Nobody could miss this one. */
const repository = [
  { type: 'vendor', id: 'v', data: { name: 'Whisper & Sons' } },
  { type: 'product', id: 'p', data: { vendor_id: 'v', name: 'Hush', type: 'headphones', subtype: 'on_ear' } },
  {
    type: 'eq',
    id: 'e',
    data: {
      product_id: 'p',
      author: 'Ada',
      type: 'parametric_eq',
      parameters: { gain_db: -30, bands: [{ type: 'peak_dip', frequency: 500, gain_db: -3 }] },
    },
  },
]

let presets: Server
let server: DevServer
let phone: DrivenPhone
let browser: Browser
let page: Page

beforeEach(async () => {
  presets = createServer((_, response) =>
    response.end(repository.map(line => JSON.stringify(line)).join('\n')),
  ).listen(0, '127.0.0.1')
  await once(presets, 'listening')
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
  presets?.close()
})

const tap = (id: string) => page.getByTestId(id).first().click()

/** Of the last second. */
async function loudness(): Promise<number> {
  const samples = await heardSamples(page, 44_100)
  return Math.sqrt(samples.reduce((sum, sample) => sum + sample ** 2, 0) / samples.length)
}

test('headphones are chosen from a repository, heard, known to the cloud and there after a restart', async () => {
  await arrive(page, phone, password)
  const [first] = (await playAlbum(phone, server)) as [Track]
  await untilPlaying(phone, first)
  await expect.poll(loudness, patience).toBeGreaterThan(0.01)
  const before = await loudness()

  await page.getByRole('tab', { name: 'DSP' }).last().click()
  await tap('dsp_function_row_headphone_eq')
  await tap('dsp_headphone_repo_menu')
  await page.getByTestId('string_input').fill(`http://127.0.0.1:${(presets.address() as AddressInfo).port}`)
  await tap('string_input_confirm')
  await tap('dsp_headphone_select')
  await tap('dsp_headphone_vendor_tile')
  await tap('dsp_headphone_model_row')
  await tap('dsp_headphone_eq_preset_row_action')
  await page.getByText('Preset created by Ada').waitFor()
  expect(await loudness()).toBeGreaterThan(before / 5)
  await tap('dsp_drawer_toggle_toggle')
  await expect.poll(loudness, patience).toBeLessThan(before / 10)
  await tap('dsp_drawer_close')

  await tap('dsp_preset_row')
  await page.getByTestId('dsp_preset_name').fill('With the Hush')
  await tap('dsp_preset_save')
  const known = () => JSON.stringify(server.cloud.presets.of(defaultSettings.accounts[0]!.userId).dsp.values)
  await expect.poll(known, patience).toContain('"author":"Ada"')

  await phone.stop('SIGKILL')
  await page.goto(await phone.start())
  await page.getByRole('tab', { name: 'DSP' }).last().click()
  await page.getByText('Whisper & Sons Hush').first().waitFor()
})
