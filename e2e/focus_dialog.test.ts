/*
 * Both tests choose a label in the dialog and measure how far its section then is from the top of
 * the list. The second one delays the answer that shortens the sections above, so the list changes
 * once more after it has scrolled.
 */
import { setTimeout as pause } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import { focusPages, SampleRepository, sampleInfo } from '#src/ui/focus/gallery.tsx'
import { GalleryVisit } from './gallery_visit.ts'

const visit = new GalleryVisit(focusPages)
const { open, id, boxOf } = visit

/** How far the section of labels is from the top of the list. */
const fromTop = async () => {
  const labels = id('focus_category').filter({ hasText: 'Labels' })
  return (await labels.boundingBox())!.y - (await boxOf('focus_dialog_scroll')).y
}

test('after a choice, its section comes to the top of the list, which has become longer by what was chosen', async () => {
  await open('focusing')
  await id('albums_focus').click()
  await id('focus_item').filter({ hasText: 'Lantern' }).click()
  // Less than half a pixel off is close enough.
  await expect.poll(fromTop).toBeCloseTo(0, 0)
})

test('it stays there when the server says late what the choice leaves of the sections above', async () => {
  await open('focusing')
  await id('albums_focus').click()
  // Set on the prototype, so it holds for whichever instance the dialog uses.
  const answer = vi.spyOn(SampleRepository.prototype, 'fetchQueryInfo').mockImplementation(async () => {
    await pause(600)
    return { data: { ...sampleInfo, genres: sampleInfo.genres.slice(0, 1) } }
  })
  await id('focus_item').filter({ hasText: 'Lantern' }).click()
  // Folk goes only with the late answer, so the position is measured after the sections above have
  // shrunk.
  await id('focus_item').filter({ hasText: 'Folk' }).waitFor({ state: 'detached' })
  answer.mockRestore()
  await expect.poll(fromTop).toBeCloseTo(0, 0)
})
