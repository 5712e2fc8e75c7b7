/*
 * Plays an album on one phone, lowers both channels through the DSP drawer, and follows that
 * change through the measured loudness, the presets in the cloud and the screen after the process
 * is killed. The steps build on each other: the name that the preset gets is what the last step
 * looks for.
 */
import { expect, test } from 'vitest'
import { pauseBetweenTaps } from './browser.ts'
import { PhoneVisit } from './phone_visit.ts'

const visit = new PhoneVisit()

test('what is set for the sound is heard at once, kept as a preset, known to the cloud, and there after a restart', async () => {
  await visit.arrive()
  await visit.playAlbum()
  await visit.page.getByRole('tab', { name: 'DSP' }).last().click()
  await expect.poll(visit.loudness).toBeGreaterThan(-40)
  // Read only after the poll has found the music above -40, so that the drop of more than 10 is
  // measured from sound and not from silence.
  const before = await visit.loudness()
  // Its middle may be that of its switch.
  await visit.page.getByTestId('dsp_function_row_balance').click({ position: { x: 30, y: 30 } })
  for (const side of ['left', 'right']) {
    await visit.page.getByTestId(`dsp_slider_${side}_gain`).getByTestId('dsp_slider_value').click()
    const field = visit.page.getByRole('textbox')
    await field.fill('-15')
    await field.press('Enter')
    // While the old field is still there, the search for a textbox on the other side could find it
    // instead.
    await field.waitFor({ state: 'detached' })
  }
  await expect.poll(visit.loudness).toBeLessThan(before - 10)
  await visit.tap('dsp_drawer_close')

  // The phone's own preset only becomes one of the user's when it gets a name.
  const presets = () => visit.soundPresetsInTheCloud
  expect(presets()).toEqual([])
  await visit.tap('dsp_preset_row')
  await visit.page.getByTestId('dsp_preset_name').fill('Late at night')
  await visit.tap('dsp_preset_save')
  await expect.poll(() => JSON.stringify(presets())).toContain('"Late at night"')

  // What a menu opens gives the focus back to the button of the menu.
  for (const id of [
    'dsp_presets_edit',
    'dsp_preset_list_row_more',
    'menu_item_delete_preset',
    'prompt_cancel',
  ]) {
    await pauseBetweenTaps(visit.page)
    await visit.tap(id)
  }
  const more = visit.page.getByTestId('dsp_preset_list_row_more')
  await expect.poll(() => more.evaluate(button => button === document.activeElement)).toBe(true)

  // SIGKILL can't be caught, so nothing can be saved on the way out: what is there afterwards was
  // kept before.
  await visit.restart('SIGKILL')
  await visit.page.getByRole('tab', { name: 'DSP' }).last().click()
  await visit.page.getByText('Late at night', { exact: true }).waitFor()
  await visit.page.getByText('L: -15dB · R: -15dB').waitFor()
})
