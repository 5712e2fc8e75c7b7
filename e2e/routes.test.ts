import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { startGallery } from '../toolkit/gallery/start_gallery.tsx'
import { launchBrowser } from './browser.ts'

let gallery: Awaited<ReturnType<typeof startGallery>>
let browser: Browser
let page: Page

beforeAll(async () => {
  gallery = await startGallery()
  browser = await launchBrowser()
})

afterAll(async () => {
  await browser?.close()
  await gallery?.close()
})

beforeEach(async () => {
  await page?.close()
  page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await page.goto(gallery.address)
})

const open = async (name: string) => {
  const back = page.getByTestId('gallery_back')
  const entry = page.getByTestId(`gallery_${name}`)
  await back.or(entry).first().waitFor()
  if (await back.isVisible()) await back.click()
  await entry.click()
}

const tap = (id: string) => page.getByTestId(id).last().click()
const focused = () => page.evaluate(() => (document.activeElement as HTMLElement).dataset.testid)
const answer = () => page.getByTestId('answer').textContent()

/** Drags with the mouse, and rests before letting go unless it throws. */
async function drag(from: [number, number], to: [number, number], throws = false): Promise<void> {
  await page.mouse.move(...from)
  await page.mouse.down()
  await page.mouse.move(...to, { steps: throws ? 3 : 8 })
  if (!throws) await page.waitForTimeout(150)
  await page.mouse.up()
}

const headings = () => page.getByRole('heading').allTextContents()
const shows = (...texts: string[]) => expect.poll(headings).toEqual(texts)

test('screens stack, and each way back asks the guard of the one it leaves', async () => {
  await open('routes')
  for (const depth of [2, 3, 4]) {
    await tap('push')
    await shows(`Screen ${depth}`)
  }
  await page.goBack()
  await shows('Screen 3')
  await tap('guard')
  await page.keyboard.press('Escape')
  await page.waitForTimeout(300)
  await shows('Screen 3')
  await tap('guard')
  await page.keyboard.press('Escape')
  await shows('Screen 2')
  await page.reload()
  await shows('Screen 2')
  await tap('pop')
  await shows('Screen 1')
})

test('a dialog takes the focus, keeps it, and gives it back', async () => {
  await open('routes')
  await page.getByTestId('dialog').focus()
  await page.keyboard.press('Enter')
  await page.getByRole('dialog', { name: 'Question' }).waitFor()
  for (let round = 0; round < 3; round++) {
    await page.keyboard.press('Tab')
    expect(['yes', 'gallery_back', undefined]).toContain(await focused())
  }
  await page.mouse.click(195, 100)
  await expect.poll(answer).toBe('Answer: none')
  await expect.poll(focused).toBe('dialog')
  await tap('dialog')
  await tap('yes')
  await expect.poll(answer).toBe('Answer: yes')
})

test('a menu hangs on its button, stays in the window, and is used by touch or keys', async () => {
  await open('routes')
  const button = (await page.getByTestId('menu').boundingBox())!
  await tap('menu')
  const menu = page.getByRole('menu')
  await menu.waitFor()
  await page.waitForTimeout(300)
  expect(await menu.boundingBox()).toMatchObject({ x: button.x, y: button.y + button.height })
  await tap('by_name')
  await expect.poll(answer).toBe('Answer: name')
  await page.setViewportSize({ width: 390, height: button.y + 60 })
  await page.getByTestId('menu').focus()
  await page.keyboard.press('Enter')
  await expect.poll(async () => (await menu.boundingBox())?.y).toBeLessThan(button.y)
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await expect.poll(answer).toBe('Answer: date')
})

test('a sheet grows and shrinks in the hand, and closes when it is dragged to its least size or left', async () => {
  await open('routes')
  const sheet = page.getByTestId('sheet_content')
  const top = async () => (await sheet.boundingBox())?.y ?? -1
  /** Half of the navigator's height. */
  const isOpen = () => expect.poll(top).toBeCloseTo(442, -1)
  await tap('sheet')
  await isOpen()
  await drag([195, 465], [195, 265])
  expect(await top()).toBeCloseTo(250, -2)
  const rows = page.getByTestId('rows')
  await drag([195, 800], [195, 300])
  expect(await top()).toBeCloseTo(120, -1)
  expect(await rows.evaluate(({ scrollTop }) => scrollTop)).toBeGreaterThan(200)
  await page.reload()
  await expect.poll(top).toBeCloseTo(120, -1)
  await drag([195, 140], [195, 400])
  expect(await top()).toBeCloseTo(375, -2)
  expect(await answer()).toBe('Answer: nothing yet')
  await drag([195, 420], [195, 800])
  await expect.poll(answer).toBe('Answer: none')
  await expect.poll(() => sheet.count()).toBe(0)
  for (const leave of [() => page.mouse.click(195, 100), () => page.keyboard.press('Escape')]) {
    await tap('sheet')
    await isOpen()
    await tap('second_sheet')
    await expect.poll(() => sheet.count()).toBe(2)
    await leave()
    await expect.poll(() => sheet.count()).toBe(1)
    await tap('done')
    await expect.poll(answer).toBe('Answer: done')
    await expect.poll(() => sheet.count()).toBe(0)
  }
})

test('a sheet follows the size that its content asks for until it is dragged', async () => {
  await open('sheets')
  const top = async () => Math.round((await page.getByTestId('sized').boundingBox())?.y ?? -1)
  await tap('sized_sheet')
  await expect.poll(top).toBeCloseTo(579, -1)
  await tap('grow')
  await expect.poll(top).toBeCloseTo(425, -1)
  await drag([195, 600], [195, 500])
  const dragged = await top()
  expect(dragged).toBeLessThan(400)
  await tap('grow')
  await page.waitForTimeout(200)
  expect(await top()).toBe(dragged)
  await page.keyboard.press('Escape')
})

test('a sheet of its own height goes back when it is let go early, and closes when thrown or dragged half away', async () => {
  await open('sheets')
  for (const [button, id, header] of [
    ['plain_sheet', 'plain', 600],
    ['full_sheet', 'full', 70],
  ] as const) {
    const sheet = page.getByTestId(id)
    const top = async () => (await sheet.boundingBox())?.y
    await tap(button)
    await page.waitForTimeout(400)
    const before = await top()
    await drag([195, header], [195, header + 60])
    await expect.poll(top).toBe(before)
    await drag([195, header], [195, header + 200], id === 'full')
    await expect.poll(() => sheet.count()).toBe(0)
  }
})

test('what floats leaves the rest usable', async () => {
  await open('floating')
  for (const id of ['float', 'message', 'balloon']) await tap(id)
  await page.getByText('This is what the button is for').waitFor()
  await tap('message_action')
  await expect.poll(() => page.getByTestId('message_bar').count()).toBe(0)
  await tap('balloon')
  await expect.poll(() => page.getByText('This is what the button is for').count()).toBe(0)
  await tap('remove_floating')
  await expect.poll(() => page.getByTestId('floating_box').count()).toBe(0)
})
