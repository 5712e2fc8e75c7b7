/*
 * Scrolls the gallery's lists, pages, tabs and pagers in a real browser while the program that
 * builds their rows runs in the test's own process. Input comes from the mouse, the wheel, swipes,
 * keys or scripts in the page, and the results are read from element boxes, scroll offsets and
 * status texts that the gallery writes. Many tests are about timing: rows come later than the
 * scrolling that needs them, and nothing that is seen may jump meanwhile. Each test opens its
 * gallery page afresh, by itself or in the beforeEach of its group.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { rootId } from '#toolkit/protocol.ts'
import { countPictures } from '#toolkit/tree/pictures.ts'
import { GalleryVisit } from './gallery_visit.ts'

const visit = new GalleryVisit()
const { open, id, textOf, swipe } = visit
/**
 * Undefined while the element is missing or not displayed, which a poll can wait out.
 */
const topOf = async (name: string) => (await id(name).boundingBox())?.y
/**
 * Counts the rows that exist in the document, also those outside the window.
 */
const rowCount = () => visit.page.locator('.e-lazy_row').count()

/** The phone runs on the same thread as this test. */
function keepPhoneBusy(milliseconds: number): void {
  // Spins instead of sleeping: a timer would leave the thread free, and the phone could go on
  // answering.
  const end = performance.now() + milliseconds
  while (performance.now() < end);
}

describe('a list of 25,000 rows', () => {
  beforeEach(() => open('long_list'))

  test('flung as fast as can be, it always shows rows, and only those near the window exist', async () => {
    // Gives the first row something to remember, which is looked for again after the flings.
    await id('row_0').click()
    await textOf('row_0').toContain('Tapped 1 times')
    for (const isBusy of [false, true]) {
      // Blocks the thread for 60 of every 90 ms, so that rows come late in the second round.
      const work = isBusy ? setInterval(() => keepPhoneBusy(60), 90) : undefined
      // The watch has to be running before the swipe starts; its result is awaited only
      // afterwards.
      const glide = visit.watchGlide()
      await swipe(200, 800, 0, -760, 38)
      expect(await glide).toBeLessThanOrEqual(0)
      // In the first round there is no timer, and clearInterval ignores undefined.
      clearInterval(work)
    }
    expect(await rowCount()).toBeLessThan(60)
    // The neighbour of the tapped row has been removed as usual, which shows that row_0 is an
    // exception.
    expect(await id('row_1').count()).toBe(0)
    // The tapped row has asked to stay, so it still knows of its tap.
    await visit.page.mouse.move(200, 400)
    // Far more than the way back, since scrolling stops at the top by itself.
    await visit.page.mouse.wheel(0, -100_000)
    await textOf('row_0').toContain('Tapped 1 times')
    await expect.poll(() => topOf('row_0')).toBeGreaterThan(0)
  })

  test('its thumb goes anywhere, and names the row in the middle', async () => {
    await visit.page.mouse.move(200, 400)
    // The thumb can't be taken before the list has moved.
    await visit.page.mouse.wheel(0, 300)
    const { x, y, width } = (await id('thumb').boundingBox())!
    // Takes the thumb 3 px inside its right edge and 30 px below its top.
    await visit.page.mouse.move(x + width - 3, y + 30)
    await visit.page.mouse.down()
    const way = visit.watchGlide()
    await visit.page.mouse.move(x + width - 3, 440, { steps: 5 })
    // Accepts rows 11,000 to 12,999, around the middle of the list, as 440 is a little below the
    // middle of the window.
    await textOf('thumb_label').toMatch(/^Title 1[12]\d{3}$/)
    expect(await way).toBeLessThanOrEqual(0)
    const label = await id('thumb_label').textContent()
    // On such a way there is only time for what is seen.
    await expect.poll(rowCount).toBeLessThan(17)
    await visit.page.mouse.up()
    // Once the thumb is let go, the rows beyond the edges of the window are built as well.
    await expect.poll(rowCount).toBeGreaterThan(20)
    await expect.poll(() => id('thumb_label').count()).toBe(0)
    // Drops the six characters of "Title ", so "Title 12034" leads to row_12034.
    expect(await id(`row_${label!.slice(6)}`).isVisible()).toBe(true)
  })

  test('its thumb takes the list along to where a quick finger lets it go', async () => {
    await visit.page.mouse.move(200, 400)
    await visit.page.mouse.wheel(0, 300)
    // Before the list has moved, the thumb can't be taken.
    await visit.page.locator('[data-shown] > .e-scroll_thumb').waitFor()
    const { x, y, width } = (await id('thumb').boundingBox())!
    // Sends the touch straight to the phone instead of through the browser's mouse, so that
    // several can be under way at once without waiting for each other.
    const touch = (kind: 'down' | 'move' | 'up', to: number) =>
      visit.tree.ask(rootId, 'touch', kind, 1, x + width - 3, to, 0)
    await touch('down', y + 30)
    // The rows of the first place are still being built when the finger is lifted at the second one.
    await Promise.all([touch('move', 300), touch('move', 840), touch('up', 840)])
    // The thumb was let go at 840, almost at the lower edge, which stands for the last row; rows
    // count from 0.
    await id('row_24999').waitFor()
  })

  test('pulled beyond its end, its rows stretch until it is let go', async () => {
    const last = id('row_24999')
    const [height, bottom] = [async () => (await last.boundingBox())!.height, 844]
    await visit.page.mouse.move(200, 400)
    // 25,000 rows of 64 px make 1,600,000 px, more than can be scrolled, so the list stops at its
    // end.
    await visit.page.mouse.wheel(0, 25_000 * 64)
    await last.waitFor()
    await expect.poll(height).toBe(64)
    await visit.page.mouse.down()
    // The list is at its end already, so these 300 px upwards can only stretch it.
    await visit.page.mouse.move(200, 100, { steps: 5 })
    await expect.poll(height).toBeGreaterThan(66)
    const box = (await last.boundingBox())!
    // The stretched row still ends at the lower edge of the window, within half a pixel; it grows
    // upwards and leaves no gap.
    expect(box.y + box.height).toBeCloseTo(bottom, 0)
    // Goes 40 px past the point where the pull began. The stretch must be gone while the button is
    // still held, not only after its release.
    await visit.page.mouse.move(200, 440, { steps: 5 })
    await expect.poll(height).toBe(64)
    await visit.page.mouse.up()
    expect(await rowCount()).toBeLessThan(60)
  })

  test('a page that comes later stands where the last one stood', async () => {
    await visit.page.mouse.move(200, 400)
    // 500 rows of 64 px are 32,000 px, so row_505 lies some five rows below the top and is in
    // sight.
    await visit.page.mouse.wheel(0, 64 * 500)
    await id('row_505').waitFor()
    const before = await topOf('row_505')
    await visit.page.reload()
    await expect.poll(() => topOf('row_505')).toBe(before)
  })
})

describe('the pieces of a page', () => {
  beforeEach(() => open('scroll_pieces'))

  test('headers stay, collapse on the way, and leave at the top', async () => {
    // Measures the parent of the filters, which is the part that collapses.
    const height = async () => (await id('filters').locator('..').boundingBox())!.height
    const full = await height()
    expect(full).toBeGreaterThan(60)
    await visit.page.mouse.move(200, 500)
    await visit.page.mouse.wheel(0, 1000)
    await expect.poll(height).toBe(48)
    // The collapsed header begins exactly where the bar above it ends.
    expect(await topOf('filters')).toBe((await topOf('bar'))! + (await id('bar').boundingBox())!.height)
    await id('to_top').click()
    await expect.poll(height).toBe(full)
    // Arriving at the top by the button isn't a pull, so nothing has been refreshed.
    await textOf('state').toBe('0 refreshes, at 0')
  })

  test('what the Tab key reaches comes wholly into sight, with a part of what it reaches next', async () => {
    await id('cover_1').focus()
    await visit.page.keyboard.press('Tab')
    // Tab goes from cover_1 to cover_2. The left edge of cover_3 then lies within the window's
    // width of 390, so a part of it shows.
    await expect.poll(async () => (await id('cover_3').boundingBox())!.x).toBeLessThan(390)
  })

  test('pulled from its start, and only from there, it refreshes', async () => {
    // 60 px are too short a pull; only the 300 px of the next swipe refresh, hence a count of 1.
    await swipe(200, 400, 0, 60, 200)
    await swipe(200, 400, 0, 300, 400)
    await textOf('state').toBe('1 refreshes, at 0')
    await visit.page.mouse.move(200, 500)
    await visit.page.mouse.wheel(0, 100)
    await textOf('state').toContain('at 100')
    // Starts at 100, not at the top. The 400 px bring the page back to 0, but the rest of the way
    // doesn't refresh, so the count stays at 1.
    await swipe(200, 300, 0, 400, 400)
    await textOf('state').toBe('1 refreshes, at 0')
  })

  test('what is seen keeps its place while rows that were never seen come in above', async () => {
    await visit.page.mouse.move(200, 500)
    // Jumps over the rows in between, so that those above have never been built or measured when
    // the wheel turns back.
    await visit.page.evaluate(() => document.querySelector('[data-testid=pieces]')!.scrollTo(0, 12_000))
    const places = () =>
      visit.page.evaluate(() => {
        const notes = document.querySelectorAll<HTMLElement>('[data-testid^=note_]')
        return Object.fromEntries(
          Array.from(notes, note => [note.dataset.testid!, note.getBoundingClientRect().top]),
        )
      })
    // Those from the top may still be there.
    const isThere = async () => Object.values(await places()).filter(top => top > 0).length > 5
    await expect.poll(isThere).toBe(true)
    // Twenty steps of 150 px go back 3000 px, through rows that come in for the first time.
    for (let step = 0; step < 20; step++) {
      const before = await places()
      await visit.page.mouse.wheel(0, -150)
      const moves = async () => {
        const after = await places()
        // Rows come and go with each step; only those that are there before and after can be
        // compared.
        const names = Object.keys(before).filter(name => name in after)
        // Rounds to multiples of 3, so 149 and 151 both give 150, but 148 gives 147. The Set
        // leaves one value if all rows moved alike; with no row in common it is empty, and the
        // poll goes on.
        return [...new Set(names.map(name => Math.round((after[name]! - before[name]!) / 3) * 3))]
      }
      await expect.poll(moves).toEqual([150])
    }
  })

  test('what is seen keeps its place while rows come into an empty part of the window', async () => {
    // The whole course runs inside the page, frame by frame, as calls from the test would come too
    // late to catch the moment before the rows fill in.
    const moves = await visit.page.evaluate(async () => {
      const frame = () => new Promise(requestAnimationFrame)
      const pieces = document.querySelector('[data-testid=pieces]')!
      const notes = () => [...document.querySelectorAll<HTMLElement>('[data-testid^=note_]')]
      const topOf = (note: HTMLElement) => note.getBoundingClientRect().top
      const isSeen = (note: HTMLElement) => topOf(note) > 150 && topOf(note) < 800
      pieces.scrollTo(0, 12_000)
      while (!notes().some(isSeen)) await frame()
      // Farther than the phone has built them, and not so far that none is seen any more.
      pieces.scrollBy(0, -550)
      // Taken right after the jump: a note that was at 200 now stands at 750 and counts, while one
      // from 300 is at 850 and doesn't.
      const seen = notes().filter(isSeen)
      const before = seen.map(topOf)
      // Goes on until a note has appeared at 100 or higher, which means that the empty part above
      // has been filled.
      while (notes().every(note => topOf(note) > 100)) await frame()
      await frame()
      return seen.map((note, index) => Math.round(topOf(note) - before[index]!))
    })
    // An empty list would give an empty Set and fail, so at least one note must have been seen. A
    // Set also turns the -0 that Math.round makes of -0.3 into 0.
    expect(new Set(moves)).toEqual(new Set([0]))
  })

  test('rows that were seen keep their length while they are away, although another one has changed', async () => {
    const length = () =>
      visit.page.evaluate(
        () => document.querySelector('[data-testid^=note_]')!.closest('.lazy-lines')!.clientHeight,
      )
    await visit.page.mouse.move(200, 500)
    await visit.page.mouse.wheel(0, 1500)
    const later = id('note_18')
    await later.waitFor()
    const before = await length()
    // Changes the row in the page alone; the added height has to find its way into the length of
    // the list.
    await later.evaluate(({ style }) => {
      style.height = '500px'
    })
    await expect.poll(length).toBeGreaterThan(before)
    const after = await length()
    await visit.page.mouse.wheel(0, -1500)
    // Only when the row has left the document does the length rest on what was remembered of it.
    await later.waitFor({ state: 'detached' })
    await visit.tree.nextFrame()
    expect(await length()).toBe(after)
  })

  test.each(['to_top', 'to_grid'])(
    'who scrolls on before the phone has answered a tap on %s stays',
    async way => {
      await id(way).waitFor()
      // Tap, wheel and scroll happen in one go within the page, so no answer to the tap can come
      // between them. The wheel event made by script doesn't scroll, which is why scrollTo
      // follows.
      await visit.page.evaluate(name => {
        const find = (id: string) => document.querySelector<HTMLElement>(`[data-testid=${id}]`)!
        find(name).click()
        find('pieces').dispatchEvent(new WheelEvent('wheel', { deltaY: 3000 }))
        find('pieces').scrollTo(0, 3000)
      }, way)
      // By then it would be elsewhere.
      await visit.page.waitForTimeout(400)
      // Any offset from 3000 to 3099 will do.
      await textOf('state').toMatch(/at 30\d\d$/)
    },
  )

  test('a key scrolls on from where a motion has come to', async () => {
    await visit.page.evaluate(() => {
      const pieces = document.querySelector<HTMLElement>('[data-testid=pieces]')!
      pieces.scrollTo(0, 12_000)
      let before = 12_000
      // Leaves the direction of the latest scroll event on the element, where a locator can wait
      // for it.
      pieces.addEventListener('scroll', () => {
        pieces.dataset.way = pieces.scrollTop > before ? 'down' : 'up'
        before = pieces.scrollTop
      })
    })
    await textOf('state').toMatch(/at 1\d{4}$/)
    await id('to_top').click()
    await visit.page.locator('[data-way=up]').waitFor()
    await visit.page.keyboard.press('PageDown')
    await visit.page.locator('[data-way=down]').waitFor()
  })

  test('a far view comes to the top, clear of the headers', async () => {
    await visit.page.mouse.move(200, 500)
    await visit.page.mouse.wheel(0, 100_000)
    await id('to_grid').click()
    // So the rows before it come when it has arrived.
    setTimeout(keepPhoneBusy, 50, 250)
    const filters = id('filters').locator('..')
    await expect
      .poll(async () => {
        // The distance from the lower edge of the filters to the heading. Both are read anew each
        // time, since the header changes its height on the way.
        const { y, height } = (await filters.boundingBox())!
        return (await topOf('grid_heading'))! - y - height
      })
      .toBeCloseTo(0, 0)
  })
})

test('lists under one header scroll once it has collapsed, and are swiped or chosen', async () => {
  await open('tabs')
  // Offsets of the page, the first list and the second one, in this order; undefined where one
  // isn't in the document.
  const offsets = () =>
    visit.page.evaluate(() =>
      ['page', 'list_0', 'list_1'].map(name => document.querySelector(`[data-testid=${name}]`)?.scrollTop),
    )
  await swipe(200, 700, 0, -212, 3000)
  await expect.poll(offsets).toEqual([200, 0, 0])
  // The page is at its limit of 200 already, so the same movement goes into the list.
  await swipe(200, 700, 0, -600, 60)
  await expect.poll(async () => (await offsets())[1]).toBeGreaterThan(500)
  await id('Tracks').click()
  await expect.poll(async () => (await id('list_1').boundingBox())?.x).toBe(0)
  // The second list stands at its top, so a pull downwards brings the header back first. The slow
  // 112 px take 100 off the 200; the first 12 don't count.
  await swipe(200, 300, 0, 112, 3000)
  await expect.poll(offsets).toEqual([100, expect.any(Number), 0])
  // One throw takes the header away and goes on in the list, and another one brings all back.
  await swipe(200, 700, 0, -300, 60)
  await expect.poll(async () => (await offsets())[2]).toBeGreaterThan(300)
  await expect.poll(async () => (await offsets())[0]).toBe(200)
  // One throw may not be enough for the way back through the list and then the header; more of
  // them do no harm at the top.
  for (let round = 0; round < 3; round++) await swipe(200, 200, 0, 600, 60)
  await expect.poll(offsets).toEqual([0, expect.any(Number), 0])
  await swipe(300, 500, -200, 0, 100)
  await expect.poll(async () => (await id('list_2').boundingBox())?.x).toBe(0)
})

test('covers that were flung past hold up neither those that are seen nor anything else', async () => {
  await open('covers')
  for (let round = 0; round < 4; round++) await visit.swipe(200, 800, 0, -760, 38)
  await expect
    .poll(() => visit.page.locator('.e-scroll').evaluate(({ scrollTop }) => scrollTop))
    .toBeGreaterThan(5000)
  // Waits until no picture is being loaded any more, so that the count of shown ones below is a
  // settled one.
  await expect.poll(() => countPictures(visit.tree)).toMatchObject({ loading: 0 })
  await visit.page.waitForTimeout(100)
  expect((await countPictures(visit.tree))!.shown).toBeGreaterThan(20)
  const requests = await visit.page.evaluate(
    () => performance.getEntriesByType('resource').filter(({ name }) => name.includes('/covers/')).length,
  )
  expect(requests).toBeLessThan(400)
})

test('covers that never come hold up no others', async () => {
  // The handler neither answers nor aborts, so these requests stay open. The pattern ends after a
  // single digit: it holds /covers/4 but not /covers/42, which makes five in all.
  await visit.page.route(/covers\/[0-4]$/, () => {})
  await open('covers')
  await expect.poll(() => countPictures(visit.tree)).toMatchObject({ loading: 5 })
  // Takes the handler away again, as the page is shared with the tests that follow.
  await visit.page.unrouteAll()
})

test.each([0, 300])(
  'a list is as long as its rows once these have come, scrolled by %i before',
  async way => {
    await open('late_rows')
    await visit.page.mouse.move(200, 500)
    // Comes before the rows are awaited, so the list may be scrolled while its length is still a
    // guess. With 0 nothing moves.
    await visit.page.mouse.wheel(0, way)
    await id('row').first().waitFor()
    // They are 112 high; nobody has seen most of them.
    await expect
      .poll(() => id('late_rows').evaluate(({ scrollHeight }) => scrollHeight / 300))
      .toBeGreaterThan(95)
  },
)

describe('a page that comes back', () => {
  beforeEach(() => open('restored'))

  test('goes where it stood once there is enough of it, and what follows it goes along', async () => {
    // There is nothing long enough to scroll yet, so the remembered offsets can't be reached.
    await textOf('offsets').toBe('At 0, and 0')
    await id('load').click()
    await textOf('offsets').toBe('At 1200, and 600')
    // Rows that nobody has seen since are as high as the others, not as high as they were thought to be.
    await expect.poll(() => id('late').evaluate(({ scrollHeight }) => scrollHeight)).toBe(30 * 136)
    // The rows before what is seen become lower by then.
    await id('load').click()
    // The second load lowers the rows from 136 to 100 px. The offsets must stay the same even so.
    await expect.poll(async () => (await id('row').first().boundingBox())!.height).toBe(100)
    await visit.tree.nextFrame()
    await textOf('offsets').toBe('At 1200, and 600')
  })

  test('stays where it is once a person has touched it', async () => {
    // This click is the touch: it comes before the content, so the load must no longer move the
    // page to 1200.
    await id('late').click()
    await id('load').click()
    // The offsets are 0 already; a late jump gets time to show itself.
    await visit.page.waitForTimeout(200)
    await textOf('offsets').toBe('At 0, and 0')
  })
})

test('a pager settles on pages by swipes and by code, and stays on its page in another size', async () => {
  await open('pager')
  await textOf('page').toBe('Page 2.00')
  // Short but fast, which is enough to go on from page 2 to page 3.
  await swipe(300, 200, -120, 0, 60)
  await textOf('settled').toBe('Settled on 3')
  // Neither fast nor far enough: it goes back.
  await swipe(200, 200, -60, 0, 900)
  await textOf('page').toBe('Page 3.00')
  // A wheel could stop anywhere.
  await visit.page.mouse.move(200, 200)
  // 100 px of wheel are less than what a page needs, yet the pager goes on to a whole page and
  // settles there once.
  await visit.page.mouse.wheel(100, 0)
  await textOf('settled').toBe('Settled on 3, 4')
  await textOf('page').toBe('Page 4.00')
  await visit.page.mouse.wheel(-100, 0)
  await textOf('settled').toBe('Settled on 3, 4, 3')
  await visit.page.setViewportSize({ width: 600, height: 844 })
  await expect.poll(async () => Math.round((await id('page_3').boundingBox())!.x)).toBe(8)
  // At the end there are fewer pages beside it than in the middle.
  await id('last_page').click()
  // Waits until page 3 has been removed, so the pager has really left it before the last page is
  // measured.
  await id('page_3').waitFor({ state: 'detached' })
  await visit.page.waitForTimeout(300)
  await expect.poll(async () => Math.round((await id('page_11').boundingBox())!.x)).toBe(68)
  // The browser itself steps back where the content seems too short for the wider window.
  await visit.page.setViewportSize({ width: 800, height: 844 })
  await expect.poll(async () => Math.round((await id('page_11').boundingBox())!.x)).toBe(88)
  await id('first_page').click()
  // Lists every page it has settled on, in order. The two changes of the window's size have added
  // nothing, and neither did the swipe that went back.
  await textOf('settled').toBe('Settled on 3, 4, 3, 11, 0')
})
