/*
 * Gallery pages are opened one after another in a browser with forced colours, and the tests look
 * at what is left to see. Some controls are judged by their pixels, others by computed styles,
 * where a difference between two states is enough. Within a test, each page is left before the
 * next one is opened.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas'
import type { Locator } from 'playwright-core'
import { createElement } from 'react'
import { expect, test } from 'vitest'
import { phoneControl } from '#platform/phone.ts'
import { designSystemPages } from '#src/design_system/gallery/pages.ts'
import { PhoneHomeScreen } from '#src/ui/app_body/phone_home_screen.tsx'
import { focusPages } from '#src/ui/focus/gallery.tsx'
import { GalleryVisit } from './gallery_visit.ts'

const homeScreen = {
  name: 'home screen',
  // Without JSX, as this is a plain .ts file.
  render: () => createElement(PhoneHomeScreen, null),
}

// As contrast themes of Windows do it.
const visit = new GalleryVisit([...designSystemPages, ...focusPages, homeScreen], {
  forcedColors: 'active',
  colorScheme: 'dark',
})

/** How much of it isn't as dark as the ground, from 0 to 1. */
async function drawnPart(element: Locator): Promise<number> {
  const picture = await loadImage(await element.screenshot({ animations: 'disabled' }))
  const canvas = createCanvas(picture.width, picture.height).getContext('2d')
  canvas.drawImage(picture, 0, 0)
  // Pixels come as four bytes, red, green, blue and alpha, so the places 1, 5, 9 and so on are the
  // greens. If 250 of 1000 are above 100, the result is 0.25.
  const greens = canvas.getImageData(0, 0, picture.width, picture.height).data.filter((_, at) => at % 4 === 1)
  return greens.filter(green => green > 100).length / greens.length
}

test('where the system forces its colours, controls show how they stand', async () => {
  const { page, open, leave } = visit
  await open('switches')
  // The first switch has a text in it.
  for (const control of [page.getByRole('switch').nth(1), page.getByRole('checkbox').first()]) {
    // The control has to start switched on, since the click is taken to switch it off.
    const on = await drawnPart(control)
    await control.click()
    // Takes the pointer away, so that the second picture doesn't show the control hovered.
    await page.mouse.move(0, 0)
    const off = await drawnPart(control)
    expect(off).toBeGreaterThan(0.1)
    // The state of being on must add more than a hundredth of the area, beyond the outline that
    // both share.
    expect(on).toBeGreaterThan(off + 0.01)
  }
  await leave()
  await open('sliders')
  expect(await drawnPart(page.locator('.e-slider').first())).toBeGreaterThan(0.03)
  await leave()
  await open('tabs and regions')
  // In the order of the array: first the selected tab, then one that isn't.
  const [selected, other] = [true, false].map(selected => page.getByRole('tab', { selected }).first())
  const lineOf = (tab: Locator | undefined) =>
    tab!.locator('.e-text').evaluate(dom => getComputedStyle(dom).textDecorationLine)
  expect(await lineOf(selected)).not.toBe(await lineOf(other))
  await leave()
  await open('activity')
  expect(
    await drawnPart(page.getByRole('button', { name: /Apply/ }).locator('.e-view').last()),
  ).toBeGreaterThan(0)
  await leave()
  await open('buttons')
  // The values are those of "disabled", so false gives the button that is on.
  const [on, off] = [false, true].map(disabled =>
    page.getByRole('button', { name: 'Save', disabled }).first(),
  )
  const colorOf = (button: Locator | undefined) =>
    button!.locator('.e-text').evaluate(dom => getComputedStyle(dom).color)
  expect(await colorOf(off)).not.toBe(await colorOf(on))
  await leave()
  // A low drawer leaves the page around it in sight.
  await open('drawers')
  await page.getByText('Of a track').click()
  await page.locator('.draggable-part').waitFor()
  const ground = page.locator('.e-sheet').last()
  // An alpha of 0: the sheet around the drawer paints nothing over the page.
  expect(await ground.evaluate(dom => getComputedStyle(dom).backgroundColor)).toBe('rgba(0, 0, 0, 0)')
})

test('where the system forces its colours, values that could be chosen say how many items have them', async () => {
  const { id, open } = visit
  await open('focusing')
  await id('albums_focus').click()
  const value = id('focus_item').filter({ hasText: 'Lantern' })
  await value.waitFor()
  // This looks once without waiting, hence the wait for the value before it.
  expect(await value.getByText('(24)').isVisible()).toBe(true)
})

test('where the system forces its colours, the application isn’t seen through the phone’s home screen', async () => {
  const { id, open } = visit
  await open('home screen')
  // The lifecycle is shared by the whole test process, so it is set back to resumed at the end.
  phoneControl.lifecycle.report('paused')
  const ground = id('phone_open_app').locator('..')
  // Fully opaque black. A transparent ground would be given as rgba with an alpha below 1.
  expect(await ground.evaluate(dom => getComputedStyle(dom).backgroundColor)).toBe('rgb(0, 0, 0)')
  phoneControl.lifecycle.report('resumed')
})
