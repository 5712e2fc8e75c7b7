/*
 * Opens drawers, menus, a queue, panels, tiles and expanding texts in the gallery, and checks both
 * where they are and what they tell. A drawer reports how it was closed, with undefined when
 * nothing was chosen, so most of these tests end a gesture by waiting for that message. Positions
 * are polled for because sheets slide and lists scroll into place. The queue test builds on its
 * own changes, so its steps can't be put in another order.
 */
import { expect, test } from 'vitest'
import { designSystemPages } from '#src/design_system/gallery/pages.ts'
import { GalleryVisit } from './gallery_visit.ts'

const visit = new GalleryVisit(designSystemPages)
const { open, leave, id, heard, boxOf } = visit

test('a menu is as high as its entries, and goes with a choice, a tap beside it or a pull', async () => {
  await open('drawers')
  const height = async () => (await boxOf('sheet')).height
  await id('tags_menu').click()
  await expect.poll(async () => (await boxOf('new_tag')).y).toBeLessThan(800)
  const before = await height()
  await id('new_tag').click()
  // The sheet grows with its content: the new tag needs more than 40 pixels of additional height.
  await expect.poll(height).toBeGreaterThan(before + 40)
  await id('tag').last().click()
  await heard('tags: Tag 3')

  await id('track_menu').click()
  await id('download').click()
  expect(await id('sheet').count()).toBe(1)
  await visit.page.waitForTimeout(350)
  // A point above the sheet, so the tap falls beside it and closes it without a choice.
  await visit.page.mouse.click(200, 100)
  await heard('menu: undefined')

  await id('half_drawer').click()
  // A precision of -1 allows a difference of less than 5 pixels.
  await expect.poll(async () => (await boxOf('sheet')).y).toBeCloseTo(443, -1)
  // Waits for the sheet to come to rest, since a drag begun at a place it has already left would
  // miss it.
  const { y } = await visit.restingBox(id('sheet'))
  await visit.drag({ x: 150, y: y + 20 }, { x: 150, y: 820 })
  await expect.poll(() => id('sheet').count()).toBe(0)
  await heard('drawer: undefined')
})

test('above the keyboard of a small phone a drawer shows the field that is typed in', async () => {
  await visit.page.setViewportSize({ width: 320, height: 568 })
  await open('drawers')
  await id('prompt').click()
  await id('prompt_name').click()
  // The browser opens no keyboard of its own here, so the visible height is made 260 smaller and
  // the resize is announced by hand. Of 568 pixels 308 remain, and the field's lower edge has to
  // be above that.
  await visit.page.evaluate(() => {
    Object.defineProperty(visualViewport, 'height', { value: innerHeight - 260, configurable: true })
    visualViewport!.dispatchEvent(new Event('resize'))
  })
  await expect
    .poll(async () => {
      const { y, height } = await boxOf('prompt_name')
      return y + height
    })
    .toBeLessThan(308)
  await expect.poll(async () => (await boxOf('sheet')).y).toBeGreaterThan(40)
  await visit.page.keyboard.type('Sunday')
  await id('prompt_confirm').click()
  await heard('prompt: Sunday')
  await expect.poll(() => id('sheet').count()).toBe(0)
})

test('on a wide screen a menu is a card in the middle, which gives the focus back', async () => {
  await visit.page.setViewportSize({ width: 1024, height: 768 })
  await open('drawers')
  await id('long_menu').click()
  // The card is in the middle: 1024 - 150 - 724 leaves 150 on the right as well.
  await expect.poll(() => boxOf('sheet')).toMatchObject({ x: 150, width: 724 })
  const { y, height } = await boxOf('sheet')
  expect(768 - y - height).toBeCloseTo(48, 0)
  await visit.page.keyboard.press('Escape')
  await heard('menu: undefined')
  await expect.poll(() => id('long_menu').evaluate(button => button === document.activeElement)).toBe(true)
})

test('a sort menu turns its order around and stays, until something is chosen', async () => {
  await open('menus')
  await id('sort').click()
  await id('sort_direction').click()
  await heard('sorts up')
  // Can be clicked because turning the order has left the menu open.
  await id('sort_album_title').click()
  await heard('chose AlbumSort.albumTitle')
  await expect.poll(() => id('sort').textContent()).toContain('Album title')
  await id('disc').click()
  await expect.poll(() => visit.page.locator('[role=menuitem]:focus').textContent()).toBe('All discs')
  // The first entry has the focus, so two steps down lead from 'All discs' to the second disc.
  await visit.page.keyboard.press('ArrowDown')
  await visit.page.keyboard.press('ArrowDown')
  await visit.page.keyboard.press('Enter')
  await heard('chose 2')
})

test('the queue opens at the current entry, and is changed by dragging and swiping', async () => {
  await open('queue')
  const titles = () => id('queue_row_title').allTextContents()
  // Entries before the current one are in the page too, above the 'Now playing' heading. The first
  // row whose top is below the heading's is the current one.
  const seenFirst = async () => {
    const top = (await visit.page.getByText('Now playing', { exact: true }).boundingBox())!.y
    const rows = await id('queue_row').all()
    for (const row of rows) if ((await row.boundingBox())!.y > top) return row
    throw new Error('No row is seen')
  }
  const first = await seenFirst()
  await expect.poll(async () => Math.abs((await first.boundingBox())!.y - 190)).toBeLessThan(30)

  const { x, y } = (await first.boundingBox())!
  // Rows are 88 high, so this takes entry 24 from its middle down by two places. From 24, 25, 26,
  // 27 it becomes 25, 26, 24, 27.
  await visit.drag({ x: x + 43, y: y + 44 }, { x: x + 43, y: y + 44 + 2 * 88 })
  await heard('moved 24 before 27')
  // The box measured before still serves: 25 now lies where 24 was, and is swiped to the left.
  await visit.drag({ x: x + 250, y: y + 44 }, { x: x + 20, y: y + 44 })
  await heard('removed 25')
  await (await seenFirst()).focus()
  // With 25 gone the order is 26, 24, 27, so one place down puts 26 before 27. The focus goes
  // along with the row, and Delete then removes 26.
  await visit.page.keyboard.press('Alt+ArrowDown')
  await heard('moved 26 before 27')
  await visit.page.keyboard.press('Delete')
  await heard('removed 26')

  expect(await visit.page.getByText('Jump to now playing').count()).toBe(0)
  await visit.page.mouse.move(200, 500)
  await visit.page.mouse.wheel(0, -600)
  await visit.page.getByText('Jump to now playing').waitFor()
  const count = (await titles()).length
  await visit.page.getByText('Expand').last().click()
  await expect.poll(async () => (await titles()).length).toBeGreaterThan(count)
  // Further than the list is long, so it ends at its top, where the floating button must not cover
  // the first row.
  await visit.page.mouse.wheel(0, -100_000)
  const roomAboveRows = async () => {
    const [button, row] = [visit.page.getByText('Jump to now playing'), id('queue_row').first()]
    const { y, height } = (await button.boundingBox())!
    return (await row.boundingBox())!.y - y - height
  }
  await expect.poll(roomAboveRows).toBeGreaterThan(0)
  await visit.page.getByText('Jump to now playing').click()
  await expect.poll(() => visit.page.getByText('Jump to now playing').count()).toBe(0)
})

test('panels, cards and tiles take their taps, and what is cut can be seen', async () => {
  await open('panels')
  await visit.page.getByText('In their prime').click()
  await heard('opens the panel')
  await visit.page.getByRole('button', { name: 'PLAY TRACKS', exact: true }).first().click()
  await heard('plays the panel')
  await leave()

  await open('tiles and bars')
  await id('album').hover()
  await visit.page.mouse.down()
  await heard('tile held')
  await visit.page.mouse.up()
  await id('playlist').click()
  // The anchors keep the earlier 'tile held' from being taken for the tap.
  await heard(/^tile$/)
  await leave()

  await open('expansion')
  await expect.poll(() => visit.page.getByText('Show more').count()).toBe(2)
  const line = visit.page.getByText('16. Odo Verrin, tenor saxophone').first()
  // Matches either label, so the same button is found before and after it has changed its words.
  const top = async () =>
    (await visit.page
      .getByText(/^Show (more|less)$/)
      .first()
      .boundingBox())!.y
  const before = await top()
  await visit.page.getByText('Show more').first().click()
  await expect.poll(top).toBeGreaterThan(before + 200)
  await line.click()
  // There to be clicked because the tap on a line of the open text has not closed it.
  await visit.page.getByText('Show less').click()
  await expect.poll(top).toBeCloseTo(before, 0)
})
