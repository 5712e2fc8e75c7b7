/*
 * The test compares measured loudness with what the equaliser's page shows, through one phone that
 * keeps its state from step to step. A reference is taken while the album plays, then the band is
 * dragged down, then its gain is typed, and both changes must be heard. Last, the phone is killed
 * and the typed value looked up again.
 */
import { expect, test } from 'vitest'
import { PhoneVisit } from './phone_visit.ts'

const visit = new PhoneVisit()

const openEqualizer = async () => {
  await visit.page.getByRole('tab', { name: 'DSP' }).last().click()
  await visit.page.getByTestId('dsp_function_row_equalizer').first().click()
}

const middleOf = async (id: string) => {
  const { x, y, width, height } = (await visit.page.getByTestId(id).first().boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

/** A finger that aims at what still slides in would miss it. */
const restingMiddleOf = async (id: string): ReturnType<typeof middleOf> => {
  const middle = await middleOf(id)
  await visit.page.waitForTimeout(100)
  // Asks again until two looks, 100 ms apart, give the same height. Only y is compared, so a move
  // to the side isn't noticed.
  return (await middleOf(id)).y === middle.y ? middle : restingMiddleOf(id)
}

test('an equaliser is drawn with a finger and heard while that still moves, and is there after a restart', async () => {
  await visit.arrive()
  await visit.playAlbum()
  await openEqualizer()
  // Without this wait, the reference could be the silence before the music.
  await expect.poll(visit.loudness).toBeGreaterThan(-40)
  const before = await visit.loudness()

  // The first band makes all tones below it softer or louder.
  const { x, y } = await restingMiddleOf('dsp_eq_band')
  const finger = { x: 350, y: y + 100 }
  await visit.page.mouse.move(x, y)
  await visit.page.mouse.down()
  await visit.page.mouse.move(finger.x, finger.y, { steps: 20 })
  const distance = async () => {
    const handle = await middleOf('dsp_eq_band')
    return Math.hypot(handle.x - finger.x, handle.y - finger.y)
  }
  await expect.poll(distance).toBeLessThan(1)
  // The button is still down here, so the change has to be heard during the drag. From -20, this
  // must fall below -28, and the typed gain must later bring it above -26.
  await expect.poll(visit.loudness).toBeLessThan(before - 8)
  await visit.page.mouse.up()
  const drawn = await visit.page.getByTestId('dsp_eq_parameter_value').innerText()
  expect(drawn).toMatch(/^-\d+(\.\d)?dB$/)

  // Typed, it is louder again.
  await visit.page.getByTestId('dsp_eq_parameter_value').click()
  await visit.page.getByRole('textbox', { name: 'Gain' }).fill('-3.5')
  await visit.page.keyboard.press('Enter')
  await visit.page.getByText('-3.5dB', { exact: true }).waitFor()
  await expect.poll(visit.loudness).toBeGreaterThan(before - 6)

  // A killed process can't save anything on its way out, so the gain has to be stored already.
  await visit.restart('SIGKILL')
  await openEqualizer()
  await visit.page.getByText('-3.5dB', { exact: true }).waitFor()
})
