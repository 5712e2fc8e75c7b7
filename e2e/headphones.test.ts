/*
 * Serves a tiny repository of headphone presets over HTTP and lets the phone choose one from it.
 * Loudness is measured before the choice, after it and once the equalizer is on, so the preset is
 * judged by what is heard. The result is then saved under a name, looked for in the cloud, and
 * looked for again after a restart.
 */
import { once } from 'node:events'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { PhoneVisit } from './phone_visit.ts'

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

const visit = new PhoneVisit()
let presets: Server
// Port 0 lets the system pick a free one, which is known only once the server listens. The test
// reads it from the address when it fills in the URL.
beforeEach(async () => {
  presets = createServer((_, response) =>
    response.end(repository.map(line => JSON.stringify(line)).join('\n')),
  ).listen(0, '127.0.0.1')
  await once(presets, 'listening')
})
afterEach(() => void presets.close())

test('headphones are chosen from a repository, heard, known to the cloud and there after a restart', async () => {
  await visit.arrive()
  await visit.playAlbum()
  await expect.poll(visit.loudness).toBeGreaterThan(-40)
  const before = await visit.loudness()

  await visit.page.getByRole('tab', { name: 'DSP' }).last().click()
  await visit.tap('dsp_function_row_headphone_eq')
  await visit.tap('dsp_headphone_repo_menu')
  await visit.page
    .getByTestId('string_input')
    .fill(`http://127.0.0.1:${(presets.address() as AddressInfo).port}`)
  await visit.tap('string_input_confirm')
  await visit.tap('dsp_headphone_select')
  await visit.tap('dsp_headphone_vendor_tile')
  await visit.tap('dsp_headphone_model_row')
  await visit.tap('dsp_headphone_eq_preset_row_action')
  await visit.page.getByText('Preset created by Ada').waitFor()
  // Choosing alone must not bring the preset's -30 dB yet. From -20 before, the level has to stay
  // above -34 here, and fall below -40 once the toggle is tapped.
  expect(await visit.loudness()).toBeGreaterThan(before - 14)
  await visit.tap('dsp_drawer_toggle_toggle')
  await expect.poll(visit.loudness).toBeLessThan(before - 20)
  await visit.tap('dsp_drawer_close')

  await visit.tap('dsp_preset_row')
  await visit.page.getByTestId('dsp_preset_name').fill('With the Hush')
  await visit.tap('dsp_preset_save')
  const known = () => JSON.stringify(visit.soundPresetsInTheCloud)
  // JSON.stringify puts no blanks around the colon, so the text has to be written like this to
  // match.
  await expect.poll(known).toContain('"author":"Ada"')

  // A process can't catch this signal, so nothing can be saved on the way out: what is seen
  // afterwards was stored earlier.
  await visit.restart('SIGKILL')
  await visit.page.getByRole('tab', { name: 'DSP' }).last().click()
  await visit.page.getByText('Whisper & Sons Hush').first().waitFor()
})
