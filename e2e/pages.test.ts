import { expect, test } from 'vitest'
import { pagePages } from '#src/ui/pages/gallery.tsx'
import { GalleryVisit } from './gallery_visit.ts'

const visit = new GalleryVisit(pagePages)
const { open, id, boxOf } = visit

const scrollBy = async (distance: number) => {
  const { x, y, width } = await boxOf('page_scroll_view')
  await visit.page.mouse.move(x + width / 2, y + 300)
  await visit.page.mouse.wheel(0, distance)
}

test('a header becomes lower while the page is scrolled, with its title, and opens again at the top', async () => {
  await open('page, filtered')
  const heightOf = async (name: string) => Math.round((await boxOf(name)).height)
  const large = await heightOf('trees_title')
  await scrollBy(400)
  await expect.poll(() => heightOf('trees_title')).toBe(Math.round(large * 0.74))
  await id('header_scroll_to_top').click({ position: { x: 150, y: 5 } })
  await expect.poll(() => heightOf('trees_title')).toBe(large)
})

test('the marks of a large title are seen whole at the top of a page', async () => {
  await open('page, in sections')
  const letters = await id('sections_title').evaluate(title => {
    const context = document.createElement('canvas').getContext('2d')!
    context.font = getComputedStyle(title).font
    const size = context.measureText(title.textContent!)
    const { top, height } = title.getBoundingClientRect()
    const foot = top + (height + size.fontBoundingBoxAscent - size.fontBoundingBoxDescent) / 2
    return foot - size.actualBoundingBoxAscent
  })
  expect(letters).toBeGreaterThan((await boxOf('page_scroll_view')).y - 1)
})

test('another tab begins right below the tabs when these are at the top, and nothing moves while they are not', async () => {
  await open('page, tabbed')
  const topOf = async (text: string) =>
    (await id('page_scroll_view').getByText(text, { exact: true }).boundingBox())?.y
  const tabsAt = async () => Math.round((await boxOf('credits')).y)
  const unpinned = await tabsAt()
  await id('credits').click()
  await expect.poll(() => topOf('Ada 1')).toBeGreaterThan(unpinned)
  expect(await tabsAt()).toBe(unpinned)

  await id('tracks').click()
  await expect.poll(() => id('page_scroll_view').getByText('Amber 1', { exact: true }).count()).toBe(1)
  await scrollBy(1500)
  await expect.poll(() => topOf('Amber 33')).toBeDefined()
  const pinned = await tabsAt()
  await id('credits').click()
  await expect.poll(async () => ((await topOf('Ada 1')) ?? 0) - pinned).toBeGreaterThan(20)
})
