/*
 * Compares what the phone is told about layout with what the browser really lays out: the room of
 * a view, facts such as cut text, and which separators are seen. The window's size or the content
 * is changed in between, and the texts are polled because the answers take a trip to the phone and
 * back.
 */
import { expect, test } from 'vitest'
import { GalleryVisit } from './gallery_visit.ts'

const visit = new GalleryVisit()
/**
 * These can be taken off the visit because they are arrow functions bound to it. The page can't,
 * as each test gets a new one.
 */
const { open, id, textOf } = visit

test('views are built for the room that they have, all of them by one more commit', async () => {
  const commits: number[] = []
  // Only sockets opened from now on are reported, and the page already has one, hence the reload
  // below.
  visit.page.on('websocket', socket =>
    socket.on('framereceived', ({ payload }) => {
      const message = JSON.parse(String(payload))
      if (message.type === 'commit') commits.push(message.changes.length)
    }),
  )
  await visit.page.reload()
  await open('rooms')
  // Once this one has its size, the others are read in a single go. Infinity stands for a
  // direction in which nothing limits the view.
  await textOf('alone').toBe('340 x 40')
  const rooms = await visit.page
    .locator('.e-measured[data-testid]')
    .evaluateAll(all => Object.fromEntries(all.map(dom => [dom.dataset.testid, dom.textContent])))
  expect(rooms).toEqual({
    alone: '340 x 40',
    centred: '300 x 40',
    rest_of_row: expect.stringMatching(/^2\d\d(\.\d)? x 40$/),
    beside: 'Infinity x 40',
    below: '200 x Infinity',
    rest_of_column: expect.stringMatching(/^200 x \d\d$/),
    swapped: '340 x Infinity',
    placed: '300 x 30',
    in_scroller: '360 x Infinity',
    in_sideways: 'Infinity x 40',
    nested: '185 x Infinity',
  })
  // The first, the answer for all, and one more for those whose neighbours have changed by that.
  expect(commits.length).toBeLessThanOrEqual(3)
  // The window grows by 110, from 390 to 500. The scroller's view gets all of it, 360 + 110 = 470,
  // and the nested one half, 185 + 55 = 240.
  await visit.page.setViewportSize({ width: 500, height: 844 })
  await textOf('nested').toBe('240 x Infinity')
  await textOf('in_scroller').toBe('470 x Infinity')
  // Hiding the parent takes the view out of the layout, and that has to be told as a size of zero
  // too.
  await id('placed').evaluate(({ parentElement }) => {
    parentElement!.hidden = true
  })
  await textOf('placed').toBe('0 x 0')
})

test('the phone learns what only the layout knows', async () => {
  await open('layout_facts')
  await textOf('facts').toBe('whole, one line, seen 0')
  expect((await id('inset').boundingBox())!.height).toBe(0)
  const size = async (name: string) => {
    const { width, height } = (await id(name).boundingBox())!
    return [Math.round(width), Math.round(height)]
  }
  expect(await size('wide')).toEqual([358, 50])
  expect((await id('length').boundingBox())!.x).toBe((await id('label').boundingBox())!.x)
  await id('longer').click()
  await textOf('facts').toBe('cut, two lines, seen 0')
  expect((await id('inset').boundingBox())!.height).toBeGreaterThan(30)
  // Half of the 358 from before, so the longer text has changed the width as well as the height.
  expect(await size('wide')).toEqual([179, 60])
  const { x, y } = (await id('seen_in').boundingBox())!
  // A wheel turns what lies under the mouse, so the mouse has to be there first.
  await visit.page.mouse.move(x + 10, y + 10)
  await visit.page.mouse.wheel(0, 200)
  await textOf('facts').toBe('cut, two lines, seen 1')
})

test('separators are seen between items of one line only', async () => {
  await open('separated_items')
  const linesAt = async (width: number) => {
    await visit.page.setViewportSize({ width, height: 844 })
    return id('separated').evaluate(row => {
      // An item that starts at the row's left edge begins a new line. Separators that are hidden
      // are left out, so "\na|b|c\nd|e" means two lines with none seen between c and d.
      const left = row.getBoundingClientRect().left
      const seen = [...row.children].filter(item => getComputedStyle(item).visibility === 'visible')
      return seen
        .map(item => (item.getBoundingClientRect().left === left ? '\n' : '') + item.textContent)
        .join('')
    })
  }
  await expect.poll(() => linesAt(390)).toBe('\na|b|c\nd|e')
  // What comes after the first line has no room at its end.
  await expect.poll(() => linesAt(325)).toBe('\na|b|c\nd|e')
  await expect.poll(() => linesAt(600)).toBe('\na|b|c|d|e')
  // At this width each item has a line to itself, so no separator may be seen.
  await expect.poll(() => linesAt(110)).toBe('\na\nb\nc\nd\ne')
})
