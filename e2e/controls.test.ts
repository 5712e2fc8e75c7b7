import type { Browser, BrowserContext, Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { designSystemPages } from '#src/design_system/gallery/pages.ts'
import { startGallery } from '#toolkit/gallery/start_gallery.tsx'
import { launchBrowser } from './browser.ts'

let gallery: Awaited<ReturnType<typeof startGallery>>
let browser: Browser
let context: BrowserContext
let page: Page

beforeAll(async () => {
  gallery = await startGallery(0, designSystemPages)
  browser = await launchBrowser()
})
afterAll(async () => {
  await browser?.close()
  await gallery?.close()
})
beforeEach(async () => {
  context = await browser.newContext({ viewport: { width: 390, height: 844 } })
  page = await context.newPage()
  await page.goto(gallery.address)
})
afterEach(async () => {
  await page.getByTestId('gallery_back').click()
  await context.close()
})

/** By key, since the list still moves while its fonts load. */
const open = (name: string) => page.getByTestId(`gallery_${name}`).press('Enter')
const id = (name: string) => page.getByTestId(name)
const heard = (text: string | RegExp) => expect.poll(() => id('heard').textContent()).toMatch(text)
const boxOf = async (name: string) => (await id(name).boundingBox())!

test('a button shrinks while it is held, and tells a long press from a short one', async () => {
  await open('buttons')
  const button = id('Save_large_enabled')
  await button.click()
  await heard('Save pressed')
  await page.mouse.move(0, 0)
  await expect.poll(async () => (await boxOf('Save_large_enabled')).height).toBeCloseTo(48)
  await button.hover()
  await page.mouse.down()
  await expect.poll(async () => (await boxOf('Save_large_enabled')).height).toBeCloseTo(48 * 0.9)
  await heard('Save held')
  await page.mouse.up()
  await expect.poll(async () => (await boxOf('Save_large_enabled')).height).toBeGreaterThan(48)
  await id('Cancel_small_enabled').focus()
  await page.keyboard.press('Enter')
  await heard('Cancel pressed')
  await id('Delete_small_disabled').click({ force: true })
  await heard('Cancel pressed')
})

test('an icon in a region takes its own taps', async () => {
  await open('tabs and regions')
  await id('more_Albums').click()
  await heard('more about Albums')
  await id('card_Albums').click({ position: { x: 100, y: 30 } })
  await heard('Albums tapped')
})

test('an icon in a row answers to its own touches, and not to the row’s', async () => {
  await open('tracks')
  const more = id('track_row_more').first()
  const height = async () => (await more.boundingBox())!.height
  const rest = await height()
  await id('track_row')
    .first()
    .hover({ position: { x: 100, y: 20 } })
  await page.waitForTimeout(400)
  expect(await height()).toBeCloseTo(rest)
  await more.hover()
  await page.mouse.down()
  await expect.poll(height).toBeCloseTo(rest * 0.9)
  await page.mouse.up()
})

test('switches and boxes have names, and are turned by their words too', async () => {
  await open('switches')
  const radio = page.getByRole('switch', { name: 'Offline mode' }).first()
  expect(await radio.getAttribute('aria-checked')).toBe('true')
  await page.getByText('Offline mode').click()
  await expect.poll(() => radio.getAttribute('aria-checked')).toBe('false')
  const box = page.getByRole('checkbox', { name: "Don't show me this again" })
  await box.click()
  await expect.poll(() => box.getAttribute('aria-checked')).toBe('true')
  await page.getByText('show me this again').click()
  await expect.poll(() => box.getAttribute('aria-checked')).toBe('false')
})

test('a slider is dragged, and moved step by step with keys', async () => {
  await open('sliders')
  const { x, y, width, height } = await boxOf('seek_slider')
  await page.mouse.move(x + width * 0.2, y + height / 2)
  await page.mouse.down()
  await page.mouse.move(x + width * 0.5, y + height / 2, { steps: 5 })
  await page.mouse.up()
  await heard('to 120')
  await page.getByRole('slider', { name: 'Quality' }).press('ArrowRight')
  await heard('step 0.75')
})

test('the selected tab comes into sight', async () => {
  await open('tabs and regions')
  await expect.poll(async () => (await boxOf('heading_Playlists')).x).toBeLessThan(300)
  await id('tab_Compositions').click()
  await heard('tab 3')
  expect(await id('tab_Compositions').getAttribute('aria-selected')).toBe('true')
  await expect.poll(async () => (await boxOf('tab_Credits')).x).toBeLessThan(300)
})

test('a search marks what it finds; its field is cleared, then left', async () => {
  await open('text fields')
  const colorOf = (text: string) =>
    page.getByText(text, { exact: true }).evaluate(node => getComputedStyle(node).color)
  await id('search').click()
  await page.keyboard.type('cafe')
  await expect.poll(() => colorOf('Café'.normalize('NFD'))).toBe('rgb(117, 116, 243)')
  await id('search_clear').click()
  expect(await id('search').inputValue()).toBe('')
  expect(await id('search').evaluate(field => field === document.activeElement)).toBe(true)
  await id('search_clear').click()
  await expect.poll(() => id('search').evaluate(field => field === document.activeElement)).toBe(false)
  await id('name').press('Enter')
  await heard('submitted Sunday morning')
})

test('parts of a text are links', async () => {
  await open('links and runs')
  await page.getByRole('link', { name: 'privacy policy' }).click()
  await heard('privacy tapped')
  await id('add_enabled').click()
  await heard('add tapped')
  await id('add_disabled').click({ force: true })
  await id('more_info').click()
  await heard('more tapped')
})

test('only a text that is cut fades', async () => {
  await open('texts')
  const masks = await page
    .locator('[data-cut=fade]')
    .evaluateAll(texts => texts.map(text => [text.textContent, getComputedStyle(text).maskImage !== 'none']))
  expect(masks.filter(([text]) => text === 'Finale')).toEqual([['Finale', false]])
  expect(masks.filter(([text]) => String(text).startsWith('Symphony')).every(([, fades]) => fades)).toBe(true)
})

test('how a focus category matches is asked below its button, and above it near the lower edge', async () => {
  await open('focus')
  const menu = page.getByRole('menu')
  const button = await boxOf('genres_criteria_mode')
  await id('genres_criteria_mode').click()
  await expect.poll(async () => (await menu.boundingBox())?.y).toBeCloseTo(button.y + button.height + 4)
  await page.getByRole('menuitem', { name: 'Match any' }).click()
  await heard('any')
  await expect.poll(() => menu.count()).toBe(0)
  await page.setViewportSize({ width: 390, height: Math.round(button.y + 100) })
  await id('genres_criteria_mode').click()
  await expect.poll(async () => (await menu.boundingBox())?.y).toBeCloseTo(button.y - 154)
  await page.keyboard.press('Escape')
})

test('the bars of a track move while it plays, and sink to stubs when it is paused', async () => {
  await open('activity')
  const bars = id('changing_bars').locator('[class*=e-view]').last()
  const heights = () =>
    bars.evaluate(dom => {
      const sizes = getComputedStyle(dom).backgroundSize.split(', ')
      return sizes.map(size => Number.parseFloat(size.split(' ')[1]!))
    })
  const before = await heights()
  await expect.poll(heights).not.toEqual(before)
  for (const _ of ['loading', 'paused']) await id('next').click()
  await expect.poll(heights).toEqual([2, 2, 2])
  await expect.poll(() => bars.evaluate(dom => dom.getAnimations()[0]?.playState)).toBe('paused')
})
