/*
 * Drives the gallery's screens, dialogs, menus, sheets and floating parts in a real page through
 * Playwright, and checks what a person would find there after taps, keys, drags and steps back.
 * One visit is shared by all tests, and each test starts by opening the gallery page it needs. The
 * small helpers read or touch that one page. Most expectations are polled, because the page
 * answers an input some time later. Where nothing is supposed to happen, a test first waits a
 * fixed time, since a poll would pass at once on the old state.
 */
import { expect, test } from 'vitest'
import { pauseBetweenTaps } from './browser.ts'
import { GalleryVisit } from './gallery_visit.ts'

const visit = new GalleryVisit()
const { open } = visit

/**
 * An id can be in the document more than once, as when a second sheet lies on the first; the last
 * one in document order is taken.
 */
const tap = (id: string) => visit.page.getByTestId(id).last().click()
/**
 * Gives undefined where the focused element carries no test id.
 */
const focused = () => visit.page.evaluate(() => (document.activeElement as HTMLElement).dataset.testid)
const answer = () => visit.page.getByTestId('answer').textContent()

/** Drags with the mouse, and rests before letting go unless it throws. */
async function drag(from: [number, number], to: [number, number], throws = false): Promise<void> {
  await visit.page.mouse.move(...from)
  await visit.page.mouse.down()
  // Three steps are over sooner than eight, so the pointer is still fast when a throw is let go.
  await visit.page.mouse.move(...to, { steps: throws ? 3 : 8 })
  // The pointer stands still here, so that its speed has died down and the release doesn't count
  // as a throw.
  if (!throws) await visit.page.waitForTimeout(150)
  await visit.page.mouse.up()
}

/**
 * By default, getByRole passes over headings that are hidden from the accessibility tree.
 */
const headings = () => visit.page.getByRole('heading').allTextContents()
/**
 * Compares the whole list, so one heading too many fails as well. It returns a promise, which has
 * to be awaited to have an effect.
 */
const shows = (...texts: string[]) => expect.poll(headings).toEqual(texts)

const pause = () => pauseBetweenTaps(visit.page)

test('screens stack, and each way back asks the guard of the one it leaves', async () => {
  await open('routes')
  // The page opens on Screen 1, so the first push leads to Screen 2 and the last one to Screen 4.
  for (const depth of [2, 3, 4]) {
    await tap('push')
    await shows(`Screen ${depth}`)
    await pause()
  }
  await visit.page.goBack()
  await shows('Screen 3')
  // The first tap makes the guard refuse, and the one further down makes it agree again.
  await tap('guard')
  await visit.page.keyboard.press('Escape')
  // Screen 3 is showing already; without this wait the check would pass before a wrong step back
  // could be seen.
  await visit.page.waitForTimeout(300)
  await shows('Screen 3')
  await tap('guard')
  await visit.page.keyboard.press('Escape')
  await shows('Screen 2')
  // The stack outlives a reload: Screen 2 is still on top, and Screen 1 still lies under it for
  // the pop.
  await visit.page.reload()
  await shows('Screen 2')
  await tap('pop')
  await shows('Screen 1')
})

// Browsers step over entries that a page has added before anybody touched it again, and so out of the application.
test('a step back leaves the history of the browser as it was', async () => {
  await open('routes')
  await tap('push')
  await shows('Screen 2')
  // The key names a place in the browser's history, so an equal key means that the browser stands
  // at the same entry again, although the page shows another screen.
  const entry = () => visit.page.evaluate(() => navigation.currentEntry!.key)
  const before = await entry()
  await visit.page.goBack()
  await shows('Screen 1')
  await expect.poll(entry).toBe(before)
})

test('who touches the page has something to step back from, also where the browser has dropped the last step', async () => {
  await open('routes')
  await tap('push')
  const state = () => visit.page.evaluate(() => history.state)
  await expect.poll(state).toBe('here')
  // As on a busy page, when the next click comes before it.
  await visit.page.evaluate(() => {
    // With this, going forward by script does nothing, so the null after a step back stays long
    // enough to be seen, and it is the touch that has to bring 'here' back.
    history.forward = () => {}
  })
  // The second one as Alt+Left is let go.
  for (const touch of [() => visit.page.mouse.click(5, 5), () => visit.page.keyboard.press('Alt')]) {
    await visit.page.goBack()
    await expect.poll(state).toBe(null)
    await touch()
    await expect.poll(state).toBe('here')
  }
})

test('a finger from the edge takes a screen away, unless its guard refuses or it is let go early', async () => {
  await open('routes')
  await tap('push')
  await shows('Screen 2')
  await pause()
  await tap('push')
  await shows('Screen 3')
  await visit.page.waitForTimeout(400)
  // Follows the topmost screen by its own button. It is rounded, because positions during and
  // after a motion can be fractions of a pixel.
  const left = async () => Math.round((await visit.page.getByTestId('pop').last().boundingBox())!.x)
  // Measured only after the 400 ms above, when the screen has stopped moving in; later checks
  // compare with it exactly.
  const atRest = await left()
  await visit.page.mouse.move(10, 400)
  await visit.page.mouse.down()
  await visit.page.mouse.move(110, 400, { steps: 8 })
  // What lies beneath is painted meanwhile.
  await expect.poll(() => visit.page.locator('[data-covered]').count()).toBe(1)
  // The finger has gone 100 px, from 10 to 110. Asking for more than 80 leaves room for the first
  // pixels, which may pass before the drag is recognised.
  expect(await left()).toBeGreaterThan(atRest + 80)
  await visit.page.waitForTimeout(200)
  await visit.page.mouse.up()
  await expect.poll(left).toBe(atRest)
  await shows('Screen 3')
  // From here the guard refuses, so that even a swipe of 340 px brings the screen back to where it
  // was. The next tap on it lifts this, and the same way then closes the screen.
  await tap('guard')
  await visit.swipe(10, 400, 340, 0, 300)
  await expect.poll(left).toBe(atRest)
  await shows('Screen 3')
  await tap('guard')
  await visit.swipe(10, 400, 340, 0, 1500)
  await shows('Screen 2')
  // Not from elsewhere.
  await visit.swipe(100, 400, 250, 0, 300)
  await visit.page.waitForTimeout(300)
  await shows('Screen 2')
  // Only 60 px, but fast: speed is enough where distance is not. The slow drag of 100 px above was
  // let go at rest and went back.
  await visit.swipe(10, 400, 60, 0, 60)
  await shows('Screen 1')
})

async function clickBeside(): Promise<void> {
  // Without the pause, the click could pass for the second half of a double tap, which is ignored.
  await pause()
  await visit.page.mouse.click(195, 100)
}

test('a dialog takes the focus, keeps it, and gives it back', async () => {
  await open('routes')
  await visit.page.getByTestId('dialog').focus()
  await visit.page.keyboard.press('Enter')
  await visit.page.getByRole('dialog', { name: 'Question' }).waitFor()
  for (let round = 0; round < 3; round++) {
    await visit.page.keyboard.press('Tab')
    // Undefined stands for a focused element without a test id. Any other id, such as that of the
    // button beneath, would mean that the focus has left the dialog.
    expect(['yes', 'gallery_back', undefined]).toContain(await focused())
  }
  await clickBeside()
  await expect.poll(answer).toBe('Answer: none')
  await expect.poll(focused).toBe('dialog')
  // The second of two quick taps doesn't close it again.
  await visit.page.getByTestId('dialog').dblclick({ delay: 60 })
  // This tap can only succeed if the dialog is still open after the double click.
  await tap('yes')
  await expect.poll(answer).toBe('Answer: yes')
})

test('a menu hangs on its button, stays in the window, and is used by touch or keys', async () => {
  await open('routes')
  const button = (await visit.page.getByTestId('menu').boundingBox())!
  await tap('menu')
  const menu = visit.page.getByRole('menu')
  await menu.waitFor()
  await expect.poll(() => menu.boundingBox()).toMatchObject({ x: button.x, y: button.y + button.height })
  await tap('by_name')
  await expect.poll(answer).toBe('Answer: name')
  await expect.poll(() => menu.count()).toBe(0)
  // Leaves 60 px from the top of the button to the end of the window, too little for the menu
  // below it, so it has to open upwards.
  await visit.page.setViewportSize({ width: 390, height: button.y + 60 })
  await visit.page.getByTestId('menu').focus()
  await visit.page.keyboard.press('Enter')
  // While there is no menu the value is undefined, which fails the comparison and makes the poll
  // try again.
  await expect.poll(async () => (await menu.boundingBox())?.y).toBeLessThan(button.y)
  await visit.page.keyboard.press('ArrowDown')
  await visit.page.keyboard.press('Enter')
  await expect.poll(answer).toBe('Answer: date')
})

test('the second half of a double tap does nothing with what the first one has brought up or laid bare', async () => {
  await open('routes')
  await visit.page.getByTestId('push').dblclick({ delay: 60 })
  // Time for a second push to show itself, which would make it Screen 3.
  await visit.page.waitForTimeout(500)
  await shows('Screen 2')
  await tap('pop')
  await shows('Screen 1')
  // There is little room below the button, so that the menu lies over it.
  const { x, y } = (await visit.page.getByTestId('menu').boundingBox())!
  await visit.page.setViewportSize({ width: 390, height: y + 125 })
  // Both clicks hit the same point, 150 ms apart. The pause at the end keeps the next pair from
  // being taken as a continuation of this one.
  const tapTwice = async () => {
    await visit.page.mouse.click(x + 30, y + 20)
    await visit.page.waitForTimeout(150)
    await visit.page.mouse.click(x + 30, y + 20)
    await pause()
  }
  await tapTwice()
  // The first click has opened the menu over the button, and the second one fell on an item
  // without choosing it.
  expect(await answer()).toBe('Answer: nothing yet')
  await tapTwice()
  // Now the first click chooses the item at that point, and the second one falls on the button
  // that this lays bare, without opening the menu again.
  expect(await answer()).toBe('Answer: date')
  expect(await visit.page.getByRole('menu').count()).toBe(0)
})

test('a sheet grows and shrinks in the hand, and closes when it is dragged to its least size or left', async () => {
  await open('routes')
  const sheet = visit.page.getByTestId('sheet_content')
  // Gives -1 while there is no sheet, so that the comparisons get a number.
  const top = async () => (await sheet.boundingBox())?.y ?? -1
  /** Half of the navigator's height. */
  const isOpen = () => expect.poll(top).toBeCloseTo(442, -1)
  await tap('sheet')
  await isOpen()
  // 200 px upwards take the top from about 442 to about 242, which is within 50 of 250.
  await drag([195, 465], [195, 265])
  expect(await top()).toBeCloseTo(250, -2)
  const rows = visit.page.getByTestId('rows')
  // The drag starts on the content. Of its 500 px, about 130 raise the sheet from 250 to its limit
  // at 120, and the rest scrolls the rows, hence more than 200.
  await drag([195, 800], [195, 300])
  expect(await top()).toBeCloseTo(120, -1)
  expect(await rows.evaluate(({ scrollTop }) => scrollTop)).toBeGreaterThan(200)
  await visit.page.reload()
  await expect.poll(top).toBeCloseTo(120, -1)
  // 260 px down from 120 give about 380: smaller, but not yet small enough to close, so there is
  // no answer.
  await drag([195, 140], [195, 400])
  expect(await top()).toBeCloseTo(375, -2)
  expect(await answer()).toBe('Answer: nothing yet')
  await drag([195, 420], [195, 800])
  await expect.poll(answer).toBe('Answer: none')
  await expect.poll(() => sheet.count()).toBe(0)
  // Each way of leaving closes only the upper of two sheets; the lower one stays and can still
  // give its own answer.
  for (const leave of [clickBeside, () => visit.page.keyboard.press('Escape')]) {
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
  const top = async () => Math.round((await visit.page.getByTestId('sized').boundingBox())?.y ?? -1)
  await tap('sized_sheet')
  await expect.poll(top).toBeCloseTo(579, -1)
  await tap('grow')
  await expect.poll(top).toBeCloseTo(425, -1)
  await drag([195, 600], [195, 500])
  // The drag of 100 px starts from about 425, so a top below 400 shows that the sheet went with
  // the hand.
  const dragged = await top()
  expect(dragged).toBeLessThan(400)
  await tap('grow')
  // The top must not change, so there is nothing to poll for; a wrong change gets 200 ms to
  // appear.
  await visit.page.waitForTimeout(200)
  expect(await top()).toBe(dragged)
  await visit.page.keyboard.press('Escape')
})

test('a sheet of its own height goes back when it is let go early, and closes when thrown or dragged half away', async () => {
  await open('sheets')
  for (const [button, id, header] of [
    ['plain_sheet', 'plain', 600],
    ['full_sheet', 'full', 70],
  ] as const) {
    const sheet = visit.page.getByTestId(id)
    const top = async () => (await sheet.boundingBox())?.y
    await tap(button)
    // The position at rest, since the sheet has to come back to exactly this value after the short
    // drag.
    const before = (await visit.restingBox(sheet)).y
    await drag([195, header], [195, header + 60])
    await expect.poll(top).toBe(before)
    // The same 200 px close both: the plain sheet is let go at rest, more than half away, while
    // the full one is thrown.
    await drag([195, header], [195, header + 200], id === 'full')
    await expect.poll(() => sheet.count()).toBe(0)
  }
})

test('what floats leaves the rest usable', async () => {
  await open('floating')
  // Each tap after the first is made while the earlier ones still float, so none of them may cover
  // or block the buttons.
  for (const id of ['float', 'message', 'balloon']) await tap(id)
  await visit.page.getByText('This is what the button is for').waitFor()
  await tap('message_action')
  await expect.poll(() => visit.page.getByTestId('message_bar').count()).toBe(0)
  // Escape takes away the balloon; the floating box goes by its own button afterwards.
  await visit.page.keyboard.press('Escape')
  await expect.poll(() => visit.page.getByText('This is what the button is for').count()).toBe(0)
  await tap('remove_floating')
  await expect.poll(() => visit.page.getByTestId('floating_box').count()).toBe(0)
})
