/*
 * Looks at library rows in a gallery: whether a fast glide through a long list leaves gaps, and
 * whether a title keeps to its tile.
 */
import { expect, test } from 'vitest'
import { rowPages } from '#src/ui/objects/gallery/rows.tsx'
import { GalleryVisit } from './gallery_visit.ts'

const visit = new GalleryVisit(rowPages)

test('25,000 tracks fly by without a blank frame', async () => {
  await visit.open('25,000 tracks')
  await visit.id('track_row_title').first().waitFor()
  // Not awaited yet, since it has to watch during the swipe. That one covers 760 pixels in 38
  // milliseconds, 20 for each.
  const glide = visit.watchGlide()
  await visit.swipe(200, 800, 0, -760, 38)
  // In pixels, so less than one leaves room for rounding.
  expect(await glide).toBeLessThan(1)
  // Where it rests, all that is seen has been read.
  await expect.poll(() => visit.id('track_row_title').count()).toBeGreaterThan(8)
})

test('a long title ends where its tile does, also on a wide screen', async () => {
  await visit.open('tiles of the library')
  const endOf = async (id: string) => {
    const { x, width } = await visit.boxOf(id)
    return Math.round(x + width)
  }
  expect(await endOf('compact_tile_title')).toBe(await endOf('compact_tile'))
})
