/*
 * Checks how the controls of the gallery take fingers, mouse and keys. Hand sends raw input
 * through the browser's DevTools protocol, touch() and drag() make gestures of it, and the tests
 * wait for the log and the values that the gallery shows. The first group runs once with a finger
 * and once with a mouse. The visit is shared, so each test begins by opening the part of the
 * gallery it needs.
 */
import type { CDPSession, Locator } from 'playwright-core'
import { beforeEach, describe, expect, test } from 'vitest'
import { GalleryVisit } from './gallery_visit.ts'

const visit = new GalleryVisit(undefined, { hasTouch: true })
const { open, id, textOf, heard } = visit
const pause = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))

/**
 * Names of the protocol: first for the mouse, then for a finger.
 */
const events = {
  down: ['mousePressed', 'touchStart'],
  move: ['mouseMoved', 'touchMove'],
  up: ['mouseReleased', 'touchEnd'],
} as const

/**
 * A hand at the screen: a finger, or a mouse with its button held down. It moves by a clock of its own, so that it is as
 * fast as it was meant to be on a busy machine too.
 */
class Hand {
  readonly #session: CDPSession
  readonly #isMouse: boolean
  /**
   * In milliseconds. Each event adds 10 and rest() adds its own, whatever time really passes.
   */
  #time = 0
  /**
   * Kept for up(), since a mouse is released at a place too.
   */
  #place = { x: 0, y: 0 }

  constructor(session: CDPSession, isMouse: boolean) {
    this.#session = session
    this.#isMouse = isMouse
  }

  down(x: number, y: number): Promise<void> {
    // The clock catches up with the real one but never goes back: a drag with its rest takes 12 ×
    // 10 + 100 = 220 milliseconds by this clock, and may be sent in less.
    this.#time = Math.max(this.#time, Date.now())
    this.#place = { x, y }
    return this.#tell('down')
  }

  move(x: number, y: number): Promise<void> {
    this.#place = { x, y }
    return this.#tell('move')
  }

  up(): Promise<void> {
    return this.#tell('up')
  }

  /**
   * Doesn't wait, but makes the next event seem later. Whatever depends on a timer in the page
   * needs pause() instead.
   */
  rest(milliseconds: number): void {
    this.#time += milliseconds
  }

  async #tell(what: keyof typeof events): Promise<void> {
    this.#time += 10
    // The protocol counts in seconds.
    const timestamp = this.#time / 1000
    const [mouse, touch] = events[what]
    if (this.#isMouse) {
      // The mask tells which buttons are still down: 1 is the left one, and none is left at the
      // release.
      const button = { button: 'left', buttons: what === 'up' ? 0 : 1, clickCount: 1 } as const
      await this.#session.send('Input.dispatchMouseEvent', {
        type: mouse,
        timestamp,
        ...this.#place,
        ...button,
      })
    } else {
      // The protocol wants no points at the end of a touch.
      const touchPoints = what === 'up' ? [] : [this.#place]
      await this.#session.send('Input.dispatchTouchEvent', { type: touch, timestamp, touchPoints })
    }
  }
}

async function centre(target: Locator) {
  const { x, y, width, height } = (await target.boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

/**
 * Ten equal moves, 10 milliseconds apart: a dx of 120 makes 12 pixels each. The rest before the
 * release decides how it ends: after 100 the thing is laid down, after 0 it is flung.
 */
async function drag(hand: Hand, target: Locator, dx: number, dy: number, rest = 100): Promise<void> {
  const { x, y } = await centre(target)
  await hand.down(x, y)
  for (let step = 1; step <= 10; step++) await hand.move(x + (dx * step) / 10, y + (dy * step) / 10)
  hand.rest(rest)
  await hand.up()
}

describe.each(['finger', 'mouse'] as const)('with a %s', kind => {
  let hand: Hand
  beforeEach(async () => {
    hand = new Hand(await visit.context.newCDPSession(visit.page), kind === 'mouse')
  })

  // The time is really waited for, while the two events stay 10 milliseconds apart by their
  // stamps.
  async function touch(target: Locator, time = 0): Promise<void> {
    const { x, y } = await centre(target)
    await hand.down(x, y)
    await pause(time)
    await hand.up()
  }

  test('taps, long presses and double taps reach the control that they mean, and no other', async () => {
    await open('presses')
    await touch(visit.page.getByRole('link', { name: 'a link' }))
    const { x, y } = await centre(id('target'))
    await hand.down(x + 20, y - 20)
    await hand.up()
    await heard(/^link, small$/)
    await touch(id('inner'))
    await touch(id('row'))
    // A tap here was the button's, but a long press goes to the row around it.
    await touch(id('inner'), 600)
    await touch(id('disabled'))
    await touch(id('handle'))
    // The single tap has to be settled before the next two, or the first of these could make a
    // double tap with it.
    await heard(/^button, row, row held, once$/)
    await touch(id('handle'))
    await touch(id('handle'))
    // Adds nothing to the log, which still ends with 'twice'.
    await touch(id('outer').getByText('Disabled'), 600)
    await heard(/^row, row held, once, twice$/)
  })

  test('a handle follows the hand, and a floating button stays within its bounds', async () => {
    await open('drags')
    await drag(hand, id('locus'), 120, 50)
    // The handle starts at 60, 60, so 120 and 50 bring it to 180, 110.
    await textOf('handle_place').toBe('180, 110')
    await heard(/released, laid down$|laid down, released$/)
    await drag(hand, id('locus'), -100, 0, 0)
    await heard(/flung/)
    await drag(hand, id('movable'), 300, -300)
    await textOf('movable_place').toBe('294, 8')
    await touch(id('movable'))
    await heard(/floating/)
  })

  test('rows go to another place by their handles, and away when swiped, if their owner agrees', async () => {
    await open('rows')
    await drag(hand, id('handle_Prelude'), 0, 110)
    await heard(/^0 to 3$/)
    await drag(hand, id('handle_Fugue'), 0, -500)
    await heard(/^0 to 3, 7 to 0$/)
    // Both go equally far, but only Gigue leaves; Aria has to slide back to its old x of 16.
    await drag(hand, id('row_Aria'), 250, 0)
    await drag(hand, id('row_Gigue'), -250, 0)
    await heard(/swiped to the end, swiped to the start$/)
    await expect.poll(() => id('row_Gigue').count()).toBe(0)
    expect(await visit.page.locator('[data-testid^=row_]').allTextContents()).toEqual(
      ['Fugue', 'Allemande', 'Courante', 'Prelude', 'Sarabande', 'Minuet', 'Aria'].map(name => `≡${name}`),
    )
    await expect.poll(async () => (await id('row_Aria').boundingBox())!.x).toBe(16)
  })

  test('a lifted row scrolls a long list on, and a drag on the list takes the focus from a field', async () => {
    await open('long_order')
    const { x, y } = await centre(id('handle_2'))
    await hand.down(x, y)
    await hand.move(x, y + 100)
    await hand.move(x, 840)
    // The hand holds still low on the screen, and the list has this time to scroll on under it.
    // Back at 400, the row gets a place well inside the list.
    await pause(1500)
    await hand.move(x, 400)
    await pause(400)
    await hand.up()
    await expect.poll(() => id('handle_2').count()).toBe(1)
    const place = await visit.page
      .locator('[data-testid^=place_]', { has: id('handle_2') })
      .getAttribute('data-testid')
    // The number in the id of the surrounding place is the row's new position, which was 2.
    expect(Number(place!.slice('place_'.length))).toBeGreaterThan(15)
    expect(Math.abs((await centre(id('handle_2'))).y - 400)).toBeLessThan(60)

    const filter = visit.page.getByRole('textbox', { name: 'Filter' })
    await filter.focus()
    // The parent of the handle is dragged by its middle, so this moves the list and lifts no row.
    await drag(hand, id('handle_0').locator('..'), 0, 60)
    expect(await filter.evaluate(field => field === document.activeElement)).toBe(false)
  })

  test('a slider follows the hand, and shows what its owner makes of it', async () => {
    await open('values')
    await drag(hand, id('level'), 100, 0)
    await textOf('level_value').toBe('0.79')
    await heard(/^from 0.5, to 0.79$/)
    // The hand moves as far as before, but the owner keeps its value of 2.
    await drag(hand, id('refusing'), 100, 0)
    await expect.poll(() => visit.page.getByRole('slider', { name: 'Refusing' }).inputValue()).toBe('2')
    await touch(id('switch'))
    await touch(id('stubborn'))
    await touch(id('checkbox'))
    const isOn = (role: 'switch' | 'checkbox', name: string) =>
      visit.page.getByRole(role, { name }).getAttribute('aria-checked')
    await expect.poll(() => isOn('switch', 'Radio')).toBe('true')
    await expect.poll(() => isOn('checkbox', 'Downloads')).toBe('true')
    // No poll is needed: the checkbox was tapped later and has already changed.
    expect(await isOn('switch', 'Stubborn')).toBe('false')
  })

  test('a field keeps the focus while other controls are used, and loses it to a tap on nothing', async () => {
    await open('fields')
    const name = visit.page.getByRole('textbox', { name: 'Name' })
    const hasFocus = () => name.evaluate(field => field === document.activeElement)
    await touch(name)
    await expect.poll(hasFocus).toBe(true)
    await touch(id('clear'))
    await expect.poll(() => name.inputValue()).toBe('')
    await touch(id('keeping'))
    expect(await hasFocus()).toBe(true)
    await touch(id('nothing'))
    await expect.poll(hasFocus).toBe(false)
    // The whole log: had 'clear' or 'keeping' taken the focus even for a moment, there would be
    // more entries.
    await heard(/^focused, left$/)
  })
})

test('touches that the phone makes take the same road', async () => {
  await open('drags')
  const { x, y } = await centre(id('locus'))
  const touch = (kind: string, way: number, time: number) =>
    visit.tree.root.command('touch', kind, 1_000_000, x + way, y, time)
  touch('down', 0, 0)
  // Place and time grow together up to the release, with no rest, so the handle goes from 60 to
  // 120 and is flung.
  for (const time of [20, 40, 60]) touch('move', time, time)
  touch('up', 60, 60)
  await textOf('handle_place').toBe('120, 60')
  await heard(/flung/)
})

test('the right mouse button does what a long press does', async () => {
  await open('presses')
  await id('row').getByText('A row').click({ button: 'right' })
  await heard(/^row held$/)
})

describe('a field', () => {
  test('keeps all that is typed while the phone is busy, until the phone sets it', async () => {
    await open('fields')
    const name = visit.page.getByRole('textbox', { name: 'Name' })
    await id('select').click()
    const selected = () =>
      name.evaluate((field: HTMLInputElement) => field.selectionEnd! - field.selectionStart!)
    // With all of the old name selected, the typing replaces it.
    await expect.poll(selected).toBe('Aria'.length)
    await name.focus()
    // Blocks this process for 300 milliseconds in the midst of the typing: 19 characters, 5
    // milliseconds apart, take about 95, and this begins after 20.
    const busy = setTimeout(() => {
      const end = performance.now() + 300
      while (performance.now() < end);
    }, 20)
    await name.pressSequentially('Goldberg Variations', { delay: 5 })
    clearTimeout(busy)
    await expect.poll(() => name.inputValue()).toBe('Goldberg Variations')
    await name.press('Enter')
    await heard(/submitted Goldberg Variations, left$/)
  })

  test('lets nothing in that its rules refuse', async () => {
    await open('fields')
    const year = visit.page.getByRole('textbox', { name: 'Year' })
    // The x is refused and 197 gets in; then 1974 and 1972 are refused, though 1975 is accepted
    // below. So the rule looks at the value and not just at its length.
    await year.pressSequentially('1x9742')
    expect(await year.inputValue()).toBe('197')
    await year.press('5')
    expect(await year.inputValue()).toBe('1975')
  })

  test('takes the digits of any keyboard, and nothing that it refuses from an input method either', async () => {
    await open('fields')
    const year = visit.page.getByRole('textbox', { name: 'Year' })
    await year.focus()
    for (const digit of '٢٠') await visit.page.keyboard.insertText(digit)
    expect(await year.inputValue()).toBe('20')
    const session = await visit.context.newCDPSession(visit.page)
    // Text that is still being composed shows even if it will be refused, as in 20年. Only the
    // insertion that ends the composition puts it to the rules: 年 disappears, and the wide digits
    // １２ become 12.
    const compose = async (text: string) => {
      const [selectionStart, selectionEnd] = [text.length, text.length]
      await session.send('Input.imeSetComposition', { text, selectionStart, selectionEnd })
      expect(await year.inputValue()).toBe(`20${text}`)
      await visit.page.keyboard.insertText(text)
    }
    await compose('年')
    expect(await year.inputValue()).toBe('20')
    await compose('１２')
    expect(await year.inputValue()).toBe('2012')
  })
})

test('keys reach every control: arrows go to the nearest and stop at the edge', async () => {
  await open('presses')
  await id('row').focus()
  // Enter presses the row, down and up lead back to it, right leads to the button, and Space
  // presses that.
  for (const key of ['Enter', 'ArrowDown', 'ArrowUp', 'ArrowRight', 'Space'])
    await visit.page.keyboard.press(key)
  await heard(/^row, button$/)
  // More presses than needed: at the topmost control the focus stays and doesn't wrap round.
  for (let presses = 0; presses < 5; presses++) await visit.page.keyboard.press('ArrowUp')
  expect(await id('gallery_back').evaluate(back => back === document.activeElement)).toBe(true)
})
