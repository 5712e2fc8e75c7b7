import { sortedBy } from '#common/sorted_by.ts'
import { claimEverywhere } from './gestures.ts'
import { nodeAt, type ScreenNode } from './nodes.ts'
import { pageCommands } from './screen.ts'
import { scrollerAround } from './scroller.ts'

/** Whether a person types there. */
export const isField = (target: EventTarget | null): boolean =>
  target instanceof HTMLTextAreaElement || (target instanceof HTMLInputElement && target.type !== 'range')

/** Safari tells of the key that accepts a word only after the word is done; only this code then says whom it was for. */
export const isForInputMethod = ({ isComposing, keyCode }: KeyboardEvent): boolean =>
  isComposing || keyCode === 229

/** Closes the keyboard. A button keeps the focus, so that what it opens can give it back. */
export function dropFocus(): void {
  const { activeElement } = document
  if (isField(activeElement)) (activeElement as HTMLElement).blur()
}

pageCommands.dropFocus = dropFocus

function keepsFocus(target: Element): boolean {
  let node: ScreenNode | undefined = nodeAt(target)
  while (node && !node.props.keepsFocus) node = nodeAt(node.dom.parentNode)
  return node !== undefined
}

export function followFocus(): void {
  // As on a phone, a field stays focused while other controls are used; only a tap on nothing takes the focus away.
  addEventListener(
    'mousedown',
    event => {
      if (isField(document.activeElement) && !isField(event.target)) event.preventDefault()
    },
    { capture: true },
  )
  claimEverywhere({
    tap: {
      onTap({ target }) {
        if (isField(document.activeElement) && !keepsFocus(target)) dropFocus()
      },
    },
  })
  addEventListener('keydown', setOut)
  addEventListener('keydown', travel)
  addEventListener('focusout', goBackFromLost)
  addEventListener('focusin', ({ target }) => {
    if (!(target instanceof HTMLElement) || !target.matches(':focus-visible')) return
    // One that has gone with its page would keep all of that in memory.
    const others = visited.filter(
      ({ control, list }) => control !== target && (control.isConnected || list?.isConnected),
    )
    if (!isField(target)) visited = [...others, visitOf(target)].slice(-30)
    const isByKey = isTravelling
    // By then the browser has scrolled to it.
    requestAnimationFrame(() => {
      showWhole(target)
      if (isByKey) showHeight(target)
      uncover(target)
      keepRingInSight(target)
    })
  })
}

interface Visit {
  readonly control: HTMLElement
  /** What it scrolls with. */
  readonly list: HTMLElement | undefined
  /** Where it was when the keyboard went on. */
  place: Point
}

interface Point {
  readonly x: number
  readonly y: number
}

/** Controls that the keyboard has come to, the latest last. */
let visited: Visit[] = []

const visitOf = (control: HTMLElement): Visit => ({
  control,
  list: scrollerAround(control, false)?.dom,
  place: middleOf(control),
})

/**
 * When a control goes with its line, the keyboard goes on with what has taken its place in the list. When it goes with
 * its panel, it goes on from the one before it, or from what has taken the place of that meanwhile.
 */
function goBackFromLost({ target, relatedTarget }: FocusEvent): void {
  const visit = visited.at(-1)
  if (!visit || target !== visit.control) return
  visit.place = middleOf(visit.control)
  if (relatedTarget) return
  requestAnimationFrame(() => {
    if (visit.control.isConnected || document.activeElement !== document.body) return
    for (const { control, list, place } of visited.toReversed()) {
      const next = isReachable(control) ? control : list?.isConnected && nearestTo(place, list)
      if (next) return next.focus({ preventScroll: true })
    }
  })
}

function middleOf(control: Element): Point {
  const { x, y } = sidesOf(control)
  return { x: x.middle, y: y.middle }
}

function nearestTo(place: Point, within: HTMLElement): HTMLElement | undefined {
  const controls = [...within.querySelectorAll<HTMLElement>(focusable)].filter(isReachable)
  return sortedBy(controls, control => {
    const { x, y } = middleOf(control)
    return Math.hypot(x - place.x, y - place.y)
  })[0]
}

/** Wider than what lies between tiles, so that the next one shows and is built: it can be reached then. */
const peek = 24

/** In a row that scrolls sideways, the browser leaves a control as it is that is seen in part. */
function showWhole(control: HTMLElement): void {
  const row = scrollerAround(control, true)
  if (!row || row.node.props.pageFraction === 1) return
  const { left, right, width } = control.getBoundingClientRect()
  const window = row.dom.getBoundingClientRect()
  if (width > window.width || (left >= window.left && right <= window.right)) return
  // It may still be on its way to the control before.
  row.stop()
  if (right > window.right) row.dom.scrollLeft += Math.min(right - window.right + peek, left - window.left)
  else row.dom.scrollLeft -= Math.min(window.left - left + peek, window.right - right)
}

/** Firefox leaves a control as it is that is seen in part, up and down too. */
function showHeight(control: HTMLElement): void {
  const page = scrollerAround(control, false)?.dom
  if (!page) return
  const window = page.getBoundingClientRect()
  const { top, bottom } = control.getBoundingClientRect()
  const [above, below] = [top - window.top, bottom - window.bottom]
  const way = Math.max(0, Math.min(above, below)) + Math.min(0, Math.max(above, below))
  if (Math.abs(way) >= 1) page.scrollTop += way
}

/** Scrolls a control out from under what lies over the upper or the lower end of its page. */
function uncover(control: HTMLElement): void {
  const scroller = scrollerAround(control, false)?.dom
  if (!scroller) return
  const page = scroller.getBoundingClientRect()
  const { left, width, top, bottom } = control.getBoundingClientRect()
  for (const edge of [top + 1, bottom - 1]) {
    const cover = coverAt(left + width / 2, edge, control)
    // What floats above the whole page, such as a hint at this control, goes along with it.
    if (!cover || (cover.top <= page.top && cover.bottom >= page.bottom)) continue
    const isAbove = cover.top + cover.bottom < page.top + page.bottom
    // Pages fade out towards what covers their lower end.
    scroller.scrollTop += isAbove ? top - cover.bottom : Math.min(bottom - cover.top + 24, top - page.top)
    return
  }
}

function coverAt(x: number, y: number, control: HTMLElement): DOMRect | undefined {
  let cover = document.elementFromPoint(x, y)
  if (!cover || control.contains(cover) || cover.contains(control)) return undefined
  while (cover.parentElement && !cover.parentElement.contains(control)) cover = cover.parentElement
  return cover.getBoundingClientRect()
}

/** The ring lies around a control; where something cuts it off, such as the edge of the screen, it lies within. */
function keepRingInSight(control: HTMLElement): void {
  const [usual, thickness, deepest] = [2, 2, -12]
  const box = control.getBoundingClientRect()
  const room = [box.left, innerWidth - box.right, box.top, innerHeight - box.bottom]
  for (let outer = control.parentElement; outer; outer = outer.parentElement) {
    if (getComputedStyle(outer).overflow === 'visible') continue
    const edge = outer.getBoundingClientRect()
    // What is scrolled comes into sight with its ring.
    if (outer.scrollWidth <= outer.clientWidth) room.push(box.left - edge.left, edge.right - box.right)
    if (outer.scrollHeight <= outer.clientHeight) room.push(box.top - edge.top, edge.bottom - box.bottom)
  }
  const offset = Math.max(deepest, Math.min(...room) - thickness)
  control.style.outlineOffset = offset < usual ? `${offset}px` : ''
}

type Direction = { axis: 'x' | 'y'; sign: 1 | -1 }

const directions: Record<string, Direction> = {
  ArrowRight: { axis: 'x', sign: 1 },
  ArrowLeft: { axis: 'x', sign: -1 },
  ArrowDown: { axis: 'y', sign: 1 },
  ArrowUp: { axis: 'y', sign: -1 },
}

export const focusable = '[tabindex="0"], input, textarea'

/** Whether a key takes the focus on just now. */
let isTravelling = false

function setOut({ key }: KeyboardEvent): void {
  if (key !== 'Tab' && !directions[key]) return
  isTravelling = true
  const passed = key === 'Tab' ? scrollersWithControls() : []
  for (const scroller of passed) scroller.tabIndex = -1
  setTimeout(() => {
    isTravelling = false
    for (const scroller of passed) scroller.removeAttribute('tabindex')
  })
}

/** The Tab key stops at what scrolls without controls; in Firefox it would stop at these, too. */
const scrollersWithControls = () =>
  [...document.querySelectorAll<HTMLElement>('.e-scroll:not([tabindex])')].filter(scroller =>
    [...scroller.querySelectorAll<HTMLElement>(focusable)].some(isReachable),
  )

/**
 * Arrow keys take the focus to the nearest control in their direction, and stop at the edges. What scrolls that way is
 * gone through to its end first, whatever lies over it.
 */
function travel(event: KeyboardEvent): void {
  const direction = directions[event.key]
  const from = document.activeElement
  if (!direction || event.defaultPrevented || event.altKey || event.ctrlKey || event.metaKey) return
  if (!from || from === document.body || isForInputMethod(event) || usesArrows(from, direction)) return
  const list = scrollerAround(from, direction.axis === 'x')?.dom
  const next = (list && nearest(from, direction, list)) ?? nearest(from, direction, document)
  if (!next) return
  event.preventDefault()
  next.focus()
}

/** A slider does, and a text, though one of a single line only to the sides. What scrolls without controls does so by them. */
const usesArrows = (control: Element, { axis }: Direction) =>
  control instanceof HTMLInputElement
    ? control.type === 'range' || axis === 'x'
    : isField(control) || scrollerAround(control, axis === 'x')?.dom === control

function nearest(from: Element, { axis, sign }: Direction, within: ParentNode): HTMLElement | undefined {
  const start = sidesOf(from)
  const across = axis === 'x' ? 'y' : 'x'
  let best: HTMLElement | undefined
  let least = Number.POSITIVE_INFINITY
  for (const candidate of within.querySelectorAll<HTMLElement>(focusable)) {
    if (candidate === from || !isReachable(candidate)) continue
    const sides = sidesOf(candidate)
    const ahead = (sides[axis].middle - start[axis].middle) * sign
    const aside = Math.max(0, sides[across].from - start[across].to, start[across].from - sides[across].to)
    // What lies more to the side than ahead belongs to another direction.
    if (ahead <= 0 || aside > ahead) continue
    const distance = ahead + aside * 2
    if (distance < least) {
      best = candidate
      least = distance
    }
  }
  return best
}

const isReachable = (element: HTMLElement) =>
  element.checkVisibility({ visibilityProperty: true }) &&
  !element.closest('[inert], [data-touches=none], [aria-disabled=true]')

function sidesOf(element: Element) {
  const { left, right, top, bottom } = element.getBoundingClientRect()
  return {
    x: { from: left, to: right, middle: (left + right) / 2 },
    y: { from: top, to: bottom, middle: (top + bottom) / 2 },
  }
}
