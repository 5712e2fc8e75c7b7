import { isField } from './focus.ts'
import { claimsAt, type Point, type Touch } from './gestures.ts'
import { Contest, secondTapWithin } from './gestures_contest.ts'
import { pageCommands } from './screen.ts'

const contests = new Map<number, Contest>()

interface Place extends Point {
  id: number
  time: number
}

function touchAt({ id, x, y, time }: Place, target: Element, isMouse: boolean): Touch {
  return { id, isMouse, target, x, y, time, start: { x, y }, startTime: time }
}

const within = (value: number, from: number, to: number) => Math.min(Math.max(value, from + 0.5), to - 0.5)

/** A touch beside a small control, but on the touch target around it, is one on the control's nearest point. */
function handOn(target: Element, { x, y }: Point): Element {
  const control = target.matches('.e-touch_target') && target.firstElementChild
  if (!control) return target
  const { left, right, top, bottom } = control.getBoundingClientRect()
  return document.elementFromPoint(within(x, left, right), within(y, top, bottom)) ?? target
}

/** What a touch there is for. */
export function touchedAt(point: Point): Element | undefined {
  const under = document.elementFromPoint(point.x, point.y)
  return under ? handOn(under, point) : undefined
}

function down(place: Place, target: Element, isMouse: boolean): void {
  contests.get(place.id)?.cancel()
  contests.set(place.id, new Contest(touchAt(place, target, isMouse), claimsAt(target)))
}

function move({ id, x, y, time }: Place): void {
  contests.get(id)?.move(x, y, time)
}

function up({ id, x, y, time }: Place): void {
  const contest = contests.get(id)
  contests.delete(id)
  contest?.up(x, y, time)
}

function cancel({ id }: { id: number }): void {
  const contest = contests.get(id)
  contests.delete(id)
  contest?.cancel()
}

/** What a person has tapped last. */
let lastTap: Place | undefined
/** Two taps that are no further apart are on the same spot. */
const spotSize = 40

/** When the same spot was tapped a moment ago, so that this touch may be the second half of a double tap. */
export function tappedBefore({ start, startTime }: Touch): number | undefined {
  if (!lastTap || startTime - lastTap.time > secondTapWithin) return undefined
  return Math.hypot(start.x - lastTap.x, start.y - lastTap.y) > spotSize ? undefined : lastTap.time
}

const placeOf = (event: PointerEvent): Place => ({
  id: event.pointerId,
  x: event.clientX,
  y: event.clientY,
  time: event.timeStamp,
})

export function followPointers(): void {
  const listen = <K extends keyof WindowEventMap>(name: K, listener: (event: WindowEventMap[K]) => void) =>
    addEventListener(name, listener, { capture: true })

  listen('pointerdown', event => {
    if (event.button !== 0) return
    const place = placeOf(event)
    down(place, handOn(event.target as Element, place), event.pointerType === 'mouse')
  })
  listen('pointermove', event => {
    // A mouse may have been released where the page doesn't hear of it.
    if (event.buttons === 0) cancel({ id: event.pointerId })
    else move(placeOf(event))
  })
  listen('pointerup', event => {
    if (event.button !== 0) return
    lastTap = placeOf(event)
    up(lastTap)
  })
  listen('pointercancel', event => cancel({ id: event.pointerId }))
  listen('dragstart', event => event.preventDefault())
  listen('contextmenu', openMenu)
}

/** The right button and the menu key do what a long press does; fields keep the browser's own menu. */
function openMenu(event: MouseEvent): void {
  const target = event.target as Element
  if (isField(target)) return
  event.preventDefault()
  const { pointerType } = event as PointerEvent
  if (pointerType === 'touch') return
  const touch = touchAt({ id: 0, x: event.clientX, y: event.clientY, time: event.timeStamp }, target, true)
  claimsAt(target)
    .find(({ tap }) => tap?.onLongPress)
    ?.tap?.onLongPress?.(touch)
}

/**
 * A touch made by the phone: it takes the same road as a person's. `time` counts from when it went down, so that a path
 * has the speed that it was meant to have.
 */
pageCommands.touch = (
  kind: 'down' | 'move' | 'up' | 'cancel',
  id: number,
  x: number,
  y: number,
  time: number,
) => {
  const start = contests.get(id)?.touch.startTime
  if (kind === 'down') {
    const target = touchedAt({ x, y })
    if (target) down({ id, x, y, time: performance.now() }, target, false)
  } else if (start !== undefined) {
    const place = { id, x, y, time: start + time }
    if (kind === 'move') move(place)
    else if (kind === 'up') up(place)
    else cancel(place)
  }
}
