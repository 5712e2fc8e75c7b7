/*
 * Opens pages of the design system's gallery in a browser and uses their controls as a person
 * would, with mouse and keyboard. Each test opens one page by its name, finds elements by test id,
 * role or text, and then checks either the message that `heard` waits for or the element's box,
 * style and attributes. What is animated or has to pass through the phone is polled for, since it
 * isn't there at once. All tests share one visit, so each begins by opening the page it needs.
 */
import { expect, test } from 'vitest'
import { designSystemPages } from '#src/design_system/gallery/pages.ts'
import { GalleryVisit } from './gallery_visit.ts'

const visit = new GalleryVisit(designSystemPages)
const { open, id, heard, boxOf } = visit

test('a button shrinks while it is held, and tells a long press from a short one', async () => {
  await open('buttons')
  const button = id('Save_large_enabled')
  await button.click()
  await heard('Save pressed')
  // The pointer still rests on the button after the click, and a hovered button is higher than 48.
  // Away from it, the height at rest can be measured.
  await visit.page.mouse.move(0, 0)
  await expect.poll(async () => (await boxOf('Save_large_enabled')).height).toBeCloseTo(48)
  await button.hover()
  await visit.page.mouse.down()
  // Held, it shrinks to nine tenths: 48 * 0.9 = 43.2.
  await expect.poll(async () => (await boxOf('Save_large_enabled')).height).toBeCloseTo(48 * 0.9)
  await heard('Save held')
  await visit.page.mouse.up()
  // Released with the pointer still over it, the button goes to its hovered height, not back to
  // 48.
  await expect.poll(async () => (await boxOf('Save_large_enabled')).height).toBeGreaterThan(48)
  await id('Cancel_small_enabled').focus()
  await visit.page.keyboard.press('Enter')
  await heard('Cancel pressed')
  // Without `force`, Playwright would wait for the button to become enabled until time runs out.
  // The message expected afterwards is still the one from Cancel.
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
  // Leaves time for a change of size to show. Checked at once, the height would still be the one
  // at rest, even if the icon did answer to the row.
  await visit.page.waitForTimeout(400)
  expect(await height()).toBeCloseTo(rest)
  await more.hover()
  await visit.page.mouse.down()
  await expect.poll(height).toBeCloseTo(rest * 0.9)
  await visit.page.mouse.up()
})

test('switches and boxes have names, and are turned by their words too', async () => {
  await open('switches')
  const radio = visit.page.getByRole('switch', { name: 'Offline mode' }).first()
  expect(await radio.getAttribute('aria-checked')).toBe('true')
  // The click goes to the words, not to the switch, and has to turn it all the same.
  await visit.page.getByText('Offline mode').click()
  await expect.poll(() => radio.getAttribute('aria-checked')).toBe('false')
  const box = visit.page.getByRole('checkbox', { name: "Don't show me this again" })
  await box.click()
  await expect.poll(() => box.getAttribute('aria-checked')).toBe('true')
  await visit.page.getByText('show me this again').click()
  await expect.poll(() => box.getAttribute('aria-checked')).toBe('false')
})

test('a slider is dragged, and moved step by step with keys', async () => {
  await open('sliders')
  const { x, y, width, height } = await boxOf('seek_slider')
  await visit.page.mouse.move(x + width * 0.2, y + height / 2)
  await visit.page.mouse.down()
  // Moves in five steps, so the slider gets a course of moves as in a real drag. It is let go at
  // half its width, which is told as 120.
  await visit.page.mouse.move(x + width * 0.5, y + height / 2, { steps: 5 })
  await visit.page.mouse.up()
  await heard('to 120')
  await visit.page.getByRole('slider', { name: 'Quality' }).press('ArrowRight')
  await heard('step 0.75')
})

test('the selected tab comes into sight', async () => {
  await open('tabs and regions')
  await expect.poll(async () => (await boxOf('heading_Playlists')).x).toBeLessThan(300)
  await id('tab_Compositions').click()
  await heard('tab 3')
  expect(await id('tab_Compositions').getAttribute('aria-selected')).toBe('true')
  // The tab after the chosen one has to be in sight as well: its left edge must come within 300
  // pixels of the page's.
  await expect.poll(async () => (await boxOf('tab_Credits')).x).toBeLessThan(300)
})

test('a search marks what it finds; its field is cleared, then left', async () => {
  await open('text fields')
  const colorOf = (text: string) =>
    visit.page.getByText(text, { exact: true }).evaluate(node => getComputedStyle(node).color)
  await id('search').click()
  await visit.page.keyboard.type('cafe')
  // In this form the accent is a character of its own after the e. The plain 'cafe' has to mark
  // the whole word nevertheless, which is seen by its color.
  await expect.poll(() => colorOf('Café'.normalize('NFD'))).toBe('rgb(117, 116, 243)')
  await id('search_clear').click()
  await expect.poll(() => id('search').inputValue()).toBe('')
  expect(await id('search').evaluate(field => field === document.activeElement)).toBe(true)
  // The same button does two things: with text in the field it clears it and keeps the focus, and
  // with an empty field it gives the focus up.
  await id('search_clear').click()
  await expect.poll(() => id('search').evaluate(field => field === document.activeElement)).toBe(false)
  await id('name').focus()
  // As Safari tells of the key that has accepted a word of an input method.
  await id('name').dispatchEvent('keydown', { key: 'Enter', keyCode: 229 })
  // The key code 229 marks a key that the input method has used itself, so this Enter must not
  // submit or leave the field. The plain one after it submits.
  expect(await id('name').evaluate(field => field === document.activeElement)).toBe(true)
  await id('name').press('Enter')
  await heard('submitted Sunday morning')
})

test('parts of a text are links', async () => {
  await open('links and runs')
  await visit.page.getByRole('link', { name: 'privacy policy' }).click()
  await heard('privacy tapped')
  await id('add_enabled').click()
  await heard('add tapped')
  await id('add_disabled').click({ force: true })
  await id('more_info').click()
  await heard('more tapped')
})

test('only a text that is cut fades, or takes the room of all its lines', async () => {
  await open('texts')
  // Pairs each text with whether it has a mask, which is what makes it fade. Those that fit must
  // have none, though they are set to fade when cut.
  const masks = await visit.page
    .locator('[data-cut=fade]')
    .evaluateAll(texts => texts.map(text => [text.textContent, getComputedStyle(text).maskImage !== 'none']))
  const fitting = masks.filter(([text]) => !String(text).startsWith('Symphony'))
  expect(fitting).toEqual([...Array(2).fill(['Corin Ashgrove', false]), ['Finale', false]])
  expect(masks.filter(([text]) => String(text).startsWith('Symphony')).every(([, fades]) => fades)).toBe(true)
  // Whole words end the only line of a text that is wrapped, and a part of one that of another.
  const cuts = visit.page.locator('[data-cut=clip][data-lines=one]', { hasText: 'Symphony' })
  const spaces = await cuts.evaluateAll(texts => texts.map(text => getComputedStyle(text).whiteSpace))
  expect(spaces.slice(0, 2)).toEqual(['pre-wrap', 'pre'])
  await visit.page.setViewportSize({ width: 800, height: 844 })
  const heading = visit.page
    .locator('[data-lines=many][data-cut=tail]', { hasText: 'Corin Ashgrove' })
    .first()
  // The height of the element over that of one line, rounded because either may be a fraction. 800
  // pixels of width are enough for the heading to need a single line.
  const lines = () =>
    heading.evaluate(dom =>
      Math.round(dom.clientHeight / Number.parseFloat(getComputedStyle(dom).lineHeight)),
    )
  await expect.poll(lines).toBe(1)
  await visit.page.setViewportSize({ width: 390, height: 844 })
})

test('how a focus category matches is asked below its button, and above it near the lower edge', async () => {
  await open('focus')
  const menu = visit.page.getByRole('menu')
  const button = await boxOf('genres_criteria_mode')
  await id('genres_criteria_mode').click()
  await expect.poll(async () => (await menu.boundingBox())?.y).toBeCloseTo(button.y + button.height + 4)
  await visit.page.getByRole('menuitem', { name: 'Match any' }).click()
  await heard('any')
  await expect.poll(() => menu.count()).toBe(0)
  // Leaves 100 pixels from the button's top to the lower edge, too few for the menu to open below.
  // It then has its top 154 pixels above the button's.
  await visit.page.setViewportSize({ width: 390, height: Math.round(button.y + 100) })
  await id('genres_criteria_mode').click()
  await expect.poll(async () => (await menu.boundingBox())?.y).toBeCloseTo(button.y - 154)
  await visit.page.keyboard.press('Escape')
})

test('the bars of a track move while it plays, and sink to stubs when it is paused', async () => {
  await open('activity')
  const bars = id('changing_bars').locator('[class*=e-view]').last()
  // The bars are drawn as layers of one background, with a width and a height for each: '3px 12px,
  // 3px 8px' would give [12, 8].
  const heights = () =>
    bars.evaluate(dom => {
      const sizes = getComputedStyle(dom).backgroundSize.split(', ')
      return sizes.map(size => Number.parseFloat(size.split(' ')[1]!))
    })
  const before = await heights()
  await expect.poll(heights).not.toEqual(before)
  // The names just count the clicks: two steps on from the playing state, through loading, to
  // paused.
  for (const _ of ['loading', 'paused']) await id('next').click()
  await expect.poll(heights).toEqual([2, 2, 2])
  // Stubs of the right height could still be animated, so the animation itself has to be paused
  // too.
  await expect.poll(() => bars.evaluate(dom => dom.getAnimations()[0]?.playState)).toBe('paused')
})
