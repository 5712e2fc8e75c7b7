import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startGallery } from '#toolkit/gallery/start_gallery.tsx'
import { launchBrowser } from './browser.ts'

let gallery: Awaited<ReturnType<typeof startGallery>>
let browser: Browser
let page: Page

beforeAll(async () => {
  gallery = await startGallery()
  browser = await launchBrowser()
  page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await page.goto(gallery.address)
})
afterAll(async () => {
  await browser?.close()
  await gallery?.close()
})

const id = (name: string) => page.getByTestId(name)
const textOf = (name: string) => expect.poll(() => id(name).textContent(), { timeout: 5000 })

test('views are built for the room that they have, all of them by one more commit', async () => {
  const commits: number[] = []
  page.on('websocket', socket =>
    socket.on('framereceived', ({ payload }) => {
      const message = JSON.parse(String(payload))
      if (message.type === 'commit') commits.push(message.changes.length)
    }),
  )
  await page.reload()
  await id('gallery_rooms').click()
  await textOf('alone').toBe('340 x 40')
  const rooms = await page
    .locator('.e-measured[data-testid]')
    .evaluateAll(all => Object.fromEntries(all.map(dom => [dom.dataset.testid, dom.textContent])))
  expect(rooms).toEqual({
    alone: '340 x 40',
    centred: '300 x 40',
    rest_of_row: expect.stringMatching(/^2\d\d(\.\d)? x 40$/),
    beside: 'Infinity x 40',
    below: '200 x Infinity',
    rest_of_column: expect.stringMatching(/^200 x \d\d$/),
    placed: '300 x 30',
    in_scroller: '360 x Infinity',
    in_sideways: 'Infinity x 40',
    nested: '185 x Infinity',
  })
  // The first, the answer for all, and one more for those whose neighbours have changed by that.
  expect(commits.length).toBeLessThanOrEqual(3)
  await page.setViewportSize({ width: 500, height: 844 })
  await textOf('nested').toBe('240 x Infinity')
  await textOf('in_scroller').toBe('470 x Infinity')
  await id('gallery_back').click()
})

test('the phone learns what only the layout knows', async () => {
  await page.setViewportSize({ width: 390, height: 844 })
  await id('gallery_layout_facts').click()
  await textOf('facts').toBe('whole, one line, seen 0')
  const linesOf = async (name: string) =>
    Math.round((await id(name).locator('span').boundingBox())!.height / 19)
  expect(await linesOf('fitted')).toBe(3)
  expect((await id('inset').boundingBox())!.height).toBe(0)
  const size = async (name: string) => {
    const { width, height } = (await id(name).boundingBox())!
    return [Math.round(width), Math.round(height)]
  }
  expect(await size('wide')).toEqual([358, 50])
  expect((await id('length').boundingBox())!.x).toBe((await id('label').boundingBox())!.x)
  await id('longer').click()
  await textOf('facts').toBe('cut, two lines, seen 0')
  expect(await linesOf('fitted')).toBe(7)
  expect((await id('inset').boundingBox())!.height).toBeGreaterThan(30)
  expect(await size('wide')).toEqual([179, 60])
  const { x, y } = (await id('seen_in').boundingBox())!
  await page.mouse.move(x + 10, y + 10)
  await page.mouse.wheel(0, 200)
  await textOf('facts').toBe('cut, two lines, seen 1')
})
