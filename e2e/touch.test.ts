import type { Browser, BrowserContext, Locator, Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { startGallery } from '#toolkit/gallery/start_gallery.tsx'
import { launchBrowser } from './browser.ts'

let gallery: Awaited<ReturnType<typeof startGallery>>
let browser: Browser
let context: BrowserContext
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
  context = await browser.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true })
  page = await context.newPage()
  await page.goto(gallery.address)
})
afterEach(async () => {
  await page.getByTestId('gallery_back').click()
  await context.close()
})

const open = (name: string) => page.getByTestId(`gallery_${name}`).click()
const id = (name: string) => page.getByTestId(name)
const expectText = (name: string, text: string | RegExp) =>
  expect.poll(() => id(name).textContent(), { timeout: 5000 }).toMatch(text)
const pause = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))

/** A hand at the screen: a finger, or a mouse with its button held down. */
interface Hand {
  down(x: number, y: number): Promise<unknown>
  move(x: number, y: number): Promise<unknown>
  up(): Promise<unknown>
}

const mouse = async (): Promise<Hand> => ({
  async down(x, y) {
    await page.mouse.move(x, y)
    await page.mouse.down()
  },
  move: (x, y) => page.mouse.move(x, y),
  up: () => page.mouse.up(),
})

async function finger(): Promise<Hand> {
  const session = await context.newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints })
  return {
    down: (x, y) => touch('touchStart', { x, y }),
    move: (x, y) => touch('touchMove', { x, y }),
    up: () => touch('touchEnd'),
  }
}

async function centre(target: Locator) {
  const { x, y, width, height } = (await target.boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

async function drag(hand: Hand, target: Locator, dx: number, dy: number, rest = 100): Promise<void> {
  const { x, y } = await centre(target)
  await hand.down(x, y)
  for (let step = 1; step <= 10; step++) await hand.move(x + (dx * step) / 10, y + (dy * step) / 10)
  await pause(rest)
  await hand.up()
}

const hands = { finger, mouse }

describe.each(['finger', 'mouse'] as const)('with a %s', kind => {
  let hand: Hand
  beforeEach(async () => {
    hand = await hands[kind]()
  })

  async function touch(target: Locator, time = 0): Promise<void> {
    const { x, y } = await centre(target)
    await hand.down(x, y)
    await pause(time)
    await hand.up()
  }

  test('taps, long presses and double taps reach the control that they mean, and no other', async () => {
    await open('presses')
    await touch(page.getByRole('link', { name: 'a link' }))
    const { x, y } = await centre(id('target'))
    await hand.down(x + 20, y - 20)
    await hand.up()
    await expectText('heard', /^link, small$/)
    await touch(id('inner'))
    await touch(id('row'))
    await touch(id('inner'), 600)
    await touch(id('disabled'))
    await touch(id('handle'))
    await expectText('heard', /^button, row, row held, once$/)
    await touch(id('handle'))
    await touch(id('handle'))
    await touch(id('outer').getByText('Disabled'), 600)
    await expectText('heard', /^row, row held, once, twice$/)
  })

  test('a handle follows the hand, and a floating button stays within its bounds', async () => {
    await open('drags')
    await drag(hand, id('locus'), 120, 50)
    await expectText('handle_place', /^180, 110$/)
    await expectText('heard', /released, laid down$|laid down, released$/)
    await drag(hand, id('locus'), -100, 0, 0)
    await expectText('heard', /flung/)
    await drag(hand, id('movable'), 300, -300)
    await expectText('movable_place', /^294, 8$/)
    await touch(id('movable'))
    await expectText('heard', /floating/)
  })

  test('rows go to another place by their handles, and away when swiped, if their owner agrees', async () => {
    await open('rows')
    await drag(hand, id('handle_Prelude'), 0, 110)
    await expectText('heard', /^0 to 3$/)
    await drag(hand, id('handle_Fugue'), 0, -500)
    await expectText('heard', /^0 to 3, 7 to 0$/)
    await drag(hand, id('row_Aria'), 250, 0)
    await drag(hand, id('row_Gigue'), -250, 0)
    await expectText('heard', /swiped to the end, swiped to the start$/)
    await expect.poll(() => id('row_Gigue').count(), { timeout: 5000 }).toBe(0)
    expect(await page.locator('[data-testid^=row_]').allTextContents()).toEqual(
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
    await pause(1500)
    await hand.move(x, 400)
    await pause(400)
    await hand.up()
    await expect.poll(() => id('handle_2').count()).toBe(1)
    const place = await page
      .locator('[data-testid^=place_]', { has: id('handle_2') })
      .getAttribute('data-testid')
    expect(Number(place!.slice('place_'.length))).toBeGreaterThan(15)
    expect(Math.abs((await centre(id('handle_2'))).y - 400)).toBeLessThan(60)

    const filter = page.getByRole('textbox', { name: 'Filter' })
    await filter.focus()
    await drag(hand, id('handle_0').locator('..'), 0, 60)
    expect(await filter.evaluate(field => field === document.activeElement)).toBe(false)
  })

  test('a slider follows the hand, and shows what its owner makes of it', async () => {
    await open('values')
    await drag(hand, id('level'), 100, 0)
    await expectText('level_value', /^0.79$/)
    await expectText('heard', /^from 0.5, to 0.79$/)
    await drag(hand, id('refusing'), 100, 0)
    await expect.poll(() => page.getByRole('slider', { name: 'Refusing' }).inputValue()).toBe('2')
    await touch(id('switch'))
    await touch(id('stubborn'))
    await touch(id('checkbox'))
    const isOn = (role: 'switch' | 'checkbox', name: string) =>
      page.getByRole(role, { name }).getAttribute('aria-checked')
    await expect.poll(() => isOn('switch', 'Radio')).toBe('true')
    await expect.poll(() => isOn('checkbox', 'Downloads')).toBe('true')
    expect(await isOn('switch', 'Stubborn')).toBe('false')
  })

  test('a field keeps the focus while other controls are used, and loses it to a tap on nothing', async () => {
    await open('fields')
    const name = page.getByRole('textbox', { name: 'Name' })
    const hasFocus = () => name.evaluate(field => field === document.activeElement)
    await touch(name)
    await expect.poll(hasFocus).toBe(true)
    await touch(id('clear'))
    await expect.poll(() => name.inputValue()).toBe('')
    await touch(id('keeping'))
    expect(await hasFocus()).toBe(true)
    await touch(id('nothing'))
    await expect.poll(hasFocus).toBe(false)
    await expectText('heard', /^focused, left$/)
  })
})

test('touches that the phone makes take the same road', async () => {
  await open('drags')
  const { x, y } = await centre(id('locus'))
  const touch = (kind: string, way: number, time: number) =>
    gallery.tree.root.command('touch', kind, 1_000_000, x + way, y, time)
  touch('down', 0, 0)
  for (const time of [20, 40, 60]) touch('move', time, time)
  touch('up', 60, 60)
  await expectText('handle_place', /^120, 60$/)
  await expectText('heard', /flung/)
})

test('the right mouse button does what a long press does', async () => {
  await open('presses')
  await id('row').getByText('A row').click({ button: 'right' })
  await expectText('heard', /^row held$/)
})

describe('a field', () => {
  test('keeps all that is typed while the phone is busy, until the phone sets it', async () => {
    await open('fields')
    const name = page.getByRole('textbox', { name: 'Name' })
    await id('select').click()
    await name.focus()
    const busy = setTimeout(() => {
      const end = performance.now() + 300
      while (performance.now() < end);
    }, 20)
    await name.pressSequentially('Goldberg Variations', { delay: 5 })
    clearTimeout(busy)
    await expect.poll(() => name.inputValue()).toBe('Goldberg Variations')
    await name.press('Enter')
    await expectText('heard', /submitted Goldberg Variations, left$/)
  })

  test('lets nothing in that its rules refuse', async () => {
    await open('fields')
    const year = page.getByRole('textbox', { name: 'Year' })
    await year.pressSequentially('1x9742')
    expect(await year.inputValue()).toBe('197')
    await year.press('5')
    expect(await year.inputValue()).toBe('1975')
  })
})

test('keys reach every control: arrows go to the nearest and stop at the edge', async () => {
  await open('presses')
  await id('row').focus()
  for (const key of ['Enter', 'ArrowDown', 'ArrowUp', 'ArrowRight', 'Space']) await page.keyboard.press(key)
  await expectText('heard', /^row, button$/)
  for (let presses = 0; presses < 5; presses++) await page.keyboard.press('ArrowUp')
  expect(await id('gallery_back').evaluate(back => back === document.activeElement)).toBe(true)
})
