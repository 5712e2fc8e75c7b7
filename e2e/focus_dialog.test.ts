import { expect, test } from 'vitest'
import { focusPages } from '#src/ui/focus/gallery.tsx'
import { GalleryVisit } from './gallery_visit.ts'

const visit = new GalleryVisit(focusPages)
const { open, id, boxOf } = visit

test('after a choice, its section comes to the top of the list, which has become longer by what was chosen', async () => {
  await open('focusing')
  await id('albums_focus').click()
  await id('focus_item').filter({ hasText: 'Lantern' }).click()
  const labels = id('focus_category').filter({ hasText: 'Labels' })
  const fromTop = async () => (await labels.boundingBox())!.y - (await boxOf('focus_dialog_scroll')).y
  await expect.poll(fromTop).toBeCloseTo(0, 0)
})
