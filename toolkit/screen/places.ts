import type { Place } from '../place.ts'
import type { Rect } from '../protocol.ts'
import { afterPainting } from './after_painting.ts'
import type { Point } from './gestures.ts'
import { isTapWaiting } from './gestures_contest.ts'
import { touchedAt } from './gestures_input.ts'
import { nodeAt, nodeById } from './nodes.ts'
import { pageCommands } from './screen.ts'
import { scrollerOf } from './scroller.ts'

/** Settles when the next frame has been painted, and the phone has heard of all taps. */
pageCommands.nextFrame = () =>
  new Promise<void>(resolve => {
    const onFrame = () => {
      if (isTapWaiting()) return void requestAnimationFrame(onFrame)
      afterPainting(resolve)
    }
    requestAnimationFrame(onFrame)
  })

pageCommands.places = (ids: number[]): (Place | undefined)[] => {
  // By the element that clips, what it leaves of the window.
  const clips = new Map<Element, Rect>()
  return ids.map(id => placeOf(id, clips))
}

/** The element that would get a touch there. */
pageCommands.touched = (x: number, y: number): number | undefined => nodeAt(touchedAt({ x, y }) ?? null)?.id

/** Boxes that only touch the edge of a window may reach into it by a hair. */
const leastSeen = 0.5

function placeOf(id: number, clips: Map<Element, Rect>): Place | undefined {
  const node = nodeById(id)
  if (!node) return undefined
  const { dom } = node
  const box = rectOf(dom)
  const seen = intersect(box, clipAround(dom, clips))
  const isHidden = !dom.checkVisibility({ opacityProperty: true, visibilityProperty: true })
  if (Math.min(seen.width, seen.height) < leastSeen) return { box, isHidden, isCovered: false }
  return {
    box,
    seen,
    isHidden,
    isCovered: !isHidden && isCovered(dom, seen),
    scroll: scrollerOf(node)?.place,
  }
}

const rectOf = (dom: Element): Rect => {
  const { x, y, width, height } = dom.getBoundingClientRect()
  return { x, y, width, height }
}

function intersect(a: Rect, b: Rect): Rect {
  const [x, y] = [Math.max(a.x, b.x), Math.max(a.y, b.y)]
  const [right, bottom] = [Math.min(a.x + a.width, b.x + b.width), Math.min(a.y + a.height, b.y + b.height)]
  return { x, y, width: right - x, height: bottom - y }
}

function clipAround({ parentElement }: Element, clips: Map<Element, Rect>): Rect {
  if (!parentElement) return { x: 0, y: 0, width: innerWidth, height: innerHeight }
  const known = clips.get(parentElement)
  if (known) return known
  const around = clipAround(parentElement, clips)
  const { overflowX, overflowY, clipPath } = getComputedStyle(parentElement)
  const clipsContent = overflowX !== 'visible' || overflowY !== 'visible' || clipPath !== 'none'
  const clip = clipsContent ? intersect(around, rectOf(parentElement)) : around
  clips.set(parentElement, clip)
  return clip
}

function isCovered(dom: Element, seen: Rect): boolean {
  const touched = touchedAt(pointOf(seen))
  if (!touched || dom.contains(touched) || touched.contains(dom)) return false
  // A dialog keeps all touches from what lies beneath it.
  const dialog = touched.closest('.e-route[data-barrier]')
  if (dialog && !dialog.contains(dom)) return true
  // What lets touches through, such as a picture behind a page, loses none to what is above.
  return getComputedStyle(dom).pointerEvents !== 'none' && !isFreeSomewhere(dom, seen)
}

const pointOf = ({ x, y, width, height }: Rect, acrossX = 0.5, acrossY = 0.5): Point => ({
  x: x + width * acrossX,
  y: y + height * acrossY,
})

const ways = [0.5, 0.25, 0.75]

/** Whether a touch reaches it, if not in its middle: a link that goes over two lines may have a hole there. */
function isFreeSomewhere(dom: Element, seen: Rect): boolean {
  return [...dom.getClientRects()]
    .map(part => intersect(part, seen))
    .filter(({ width, height }) => Math.min(width, height) >= leastSeen)
    .flatMap(part => ways.flatMap(y => ways.map(x => pointOf(part, x, y))))
    .some(point => dom.contains(touchedAt(point) ?? null))
}
