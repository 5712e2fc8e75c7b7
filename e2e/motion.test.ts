import { createCanvas, loadImage } from '@napi-rs/canvas'
import { expect, test } from 'vitest'
import type { FrameTimings } from '#toolkit/frame_timing.ts'
import { followFrameTimings } from '#toolkit/tree/frame_timings.ts'
import { pressActionKey, touch, typeText } from '#toolkit/tree/injected_input.ts'
import { takeScreenshot, takeSmallPicture } from '#toolkit/tree/screenshot.ts'
import type { TreeElement } from '#toolkit/tree/tree_element.ts'
import { GalleryVisit } from './gallery_visit.ts'

const visit = new GalleryVisit()
const { open, id, textOf, heard } = visit
const pause = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))
const styleOf = (name: string, property: string) =>
  id(name).evaluate((dom, property) => getComputedStyle(dom).getPropertyValue(property), property)
const elementOf = (name: string): TreeElement =>
  [...visit.tree.root.descendants()].find(({ props }) => props.testID === name)!
const placeOf = async (name: string) => (await visit.tree.places([elementOf(name)]))[0]!

/** All values that a style property takes while `action` makes it move, one for each frame. */
async function watch(name: string, property: string, action: () => Promise<unknown>): Promise<number[]> {
  await id(name).evaluate((dom, property) => {
    const values: number[] = []
    Object.assign(window, { values })
    const read = () => {
      values.push(Number.parseFloat(getComputedStyle(dom).getPropertyValue(property)))
      requestAnimationFrame(read)
    }
    read()
  }, property)
  await action()
  await pause(700)
  return visit.page.evaluate(() => [...new Set((window as unknown as { values: number[] }).values)])
}

test('styles go over to new ones, and the phone hears of the end', async () => {
  await open('moving')
  await id('row_2').waitFor()
  const widths = await watch('moving', 'width', () => id('move').click())
  expect(widths.length).toBeGreaterThan(4)
  expect([widths[0], widths.at(-1)]).toEqual([100, 300])
  expect(widths).toEqual(widths.toSorted((a, b) => a - b))
  await textOf('ends').toBe('1 ends')
  await expect.poll(() => styleOf('row_2', 'opacity')).toBe('1')
})

test('for whom motion makes sick, things fade but have their place and size at once', async () => {
  await visit.page.emulateMedia({ reducedMotion: 'reduce' })
  await open('moving')
  expect(await watch('moving', 'width', () => id('move').click())).toEqual([100, 300])
  expect((await watch('moving', 'opacity', () => id('move').click())).length).toBeGreaterThan(4)
  await textOf('ends').toBe('2 ends')
})

test('new content brings its size along, bit by bit', async () => {
  await open('swaps')
  const widths = await watch('swapper_fade', 'width', () => id('swap').click())
  expect(widths.length).toBeGreaterThan(4)
  expect(widths.at(-1)).toBeGreaterThan(widths[0]! + 50)
  await textOf('swapper_fade').toBe('A somewhat longer label (fade)')
})

test('a header follows its scroller', async () => {
  await open('header')
  expect(await styleOf('header', 'height')).toBe('120px')
  await id('scroller').hover()
  await visit.page.mouse.wheel(0, 75)
  await expect.poll(() => styleOf('header', 'height')).toBe('88px')
  await visit.page.mouse.wheel(0, 500)
  await expect.poll(() => styleOf('header', 'height')).toBe('56px')
})

test('only a title that is too long passes by', async () => {
  await open('loops')
  const placeOf = (name: string) =>
    id(name).evaluate(dom => dom.firstElementChild!.firstElementChild!.getBoundingClientRect().x)
  const [still, moving] = [await placeOf('still'), await placeOf('marquee')]
  await pause(900)
  expect(await placeOf('still')).toBe(still)
  expect(await placeOf('marquee')).toBeLessThan(moving - 10)
})

test.each([
  ['rtl', 'A title of many words, none of which is in Arabic'],
  ['ltr', 'שיר ישן וארוך מאוד, שאין לו די מקום בשורה הזאת'],
])('on a screen written %s, a title in another script begins with its first word', async (way, title) => {
  await visit.page.addStyleTag({ content: `#screen { direction: ${way} }` })
  await open('loops')
  const startOf = (title: string) =>
    id('marquee').evaluate(
      async (dom, { title, way }) => {
        const text = dom.querySelector('.e-text')!
        if (text.textContent !== title) text.textContent = title
        await new Promise(requestAnimationFrame)
        const [room, own] = [dom.getBoundingClientRect(), text.getBoundingClientRect()]
        return way === 'rtl' ? own.left - room.left : room.right - own.right
      },
      { title, way },
    )
  expect(await startOf(title)).toBe(16)
  await expect.poll(() => startOf(title)).toBeLessThan(0)
})

test('a picture tells its size, or why there is none', async () => {
  await open('pictures')
  await heard('200 x 94')
  await id('other').click()
  await heard('failed with 404')
})

test('the phone takes the picture that a person sees', async () => {
  await open('drawings')
  await pause(300)
  const read = async (png: Buffer) => {
    const picture = await loadImage(png)
    const context = createCanvas(picture.width, picture.height).getContext('2d')
    context.drawImage(picture, 0, 0)
    return context.getImageData(0, 0, picture.width, picture.height)
  }
  const seen = await read(await visit.page.screenshot())
  const taken = await read(await takeScreenshot(visit.tree))
  expect([taken.width, taken.height]).toEqual([seen.width, seen.height])
  const different = seen.data.filter((value, index) => Math.abs(value - taken.data[index]!) > 32)
  expect(different.length / seen.data.length).toBeLessThan(0.002)
  const small = (await takeSmallPicture(visit.tree, 422))!
  const { width, height } = await read(Buffer.from(small.jpeg, 'base64'))
  expect([small.width, small.height, width, height]).toEqual([195, 422, 195, 422])
})

test('an injected finger taps and scrolls; the frames that this makes are timed', async () => {
  const timings: FrameTimings[] = []
  const stop = followFrameTimings(visit.tree, batch => timings.push(batch))
  const { x, y } = (await placeOf('gallery_header')).box
  await touch(visit.tree, { kind: 'down', pointer: 1, x: x + 5, y: y + 5, time: 0 })
  await touch(visit.tree, { kind: 'up', pointer: 1, x: x + 5, y: y + 5, time: 0 })
  await id('scroller').waitFor()
  await touch(visit.tree, { kind: 'down', pointer: 2, x: 200, y: 700, time: 0 })
  for (let step = 1; step <= 10; step++) {
    await touch(visit.tree, { kind: 'move', pointer: 2, x: 200, y: 700 - step * 20, time: step * 20 })
  }
  await touch(visit.tree, { kind: 'up', pointer: 2, x: 200, y: 500, time: 400 })
  await expect.poll(async () => (await placeOf('scroller')).scroll?.offset).toBe(188)
  await expect.poll(() => timings.length).toBeGreaterThan(0)
  stop()
  const [frame] = timings[0]!.frames
  expect(frame!.total).toBeCloseTo(frame!.build + frame!.raster, 3)
})

test('after the next frame the phone knows what a tap was, also where a second one might follow', async () => {
  await open('presses')
  const { box } = await placeOf('handle')
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2]
  await touch(visit.tree, { kind: 'down', pointer: 1, x, y, time: 0 })
  await touch(visit.tree, { kind: 'up', pointer: 1, x, y, time: 0 })
  await visit.tree.nextFrame()
  expect(elementOf('heard').text).toBe('once')
})

test('text that the phone puts into a field counts as typed', async () => {
  await open('fields')
  const field = elementOf('name')
  expect(await typeText(field, 'Bourrée')).toBe(true)
  expect(await typeText(field, 'Gavotte\nGigue')).toBe(false)
  pressActionKey(field)
  await heard('Bourrée, submitted Bourrée')
})
