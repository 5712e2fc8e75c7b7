/*
 * Follows one pointer and hands what it does to a single winner among the claims under it. Going
 * down, it may be taken at once; otherwise a tap, a long press and the pans stay possible together
 * until movement, time or the lift settles it. Starting a pan ends the tap, and a long press drops
 * the pans, so no touch counts twice. Contests share one thing, the tap that waits for a second,
 * which is why a new touch must first settle or adopt it.
 */
import type { Axis, Claims, PanClaim, PanPartner, Point, TapClaim, Touch } from './gestures.ts'

const longPressAfter = 500
export const secondTapWithin = 300
/** A finger trembles more than a mouse. */
const tapSlop = 18
const panSlop = { touch: 12, mouse: 5 }
/** Velocity is that of the last stretch of the way, and none after a rest. */
const velocityWindow = 100
const restAfter = 60

const still: Point = { x: 0, y: 0 }
const distance = ({ x, y }: Point) => Math.hypot(x, y)
const along = (axis: Axis, { x, y }: Point): Point => ({
  x: axis === 'vertical' ? 0 : x,
  y: axis === 'horizontal' ? 0 : y,
})
/**
 * A way that is exactly diagonal counts as vertical.
 */
const isAlong = (axis: Axis, way: Point) =>
  axis === 'both' || (Math.abs(way.x) > Math.abs(way.y) ? 'horizontal' : 'vertical') === axis
const meet = (a: Axis, b: Axis) => a === b || a === 'both' || b === 'both'
const listOf = <T>(value: T | T[] | undefined): T[] =>
  value === undefined ? [] : Array.isArray(value) ? value : [value]

/** A tap that waits whether a second one makes a double tap of it. */
let waitingTap: { claim: TapClaim; touch: Touch; timer: ReturnType<typeof setTimeout> } | undefined

export const isTapWaiting = (): boolean => waitingTap !== undefined

/**
 * Emptied before the handler runs, so that the tap can't be delivered twice.
 */
function deliverWaitingTap(): void {
  if (!waitingTap) return
  const { claim, touch, timer } = waitingTap
  waitingTap = undefined
  clearTimeout(timer)
  claim.onTap?.(touch)
}

/** One pointer from its way down to its way up, and who gets what it does. `claims` are those under it, innermost first. */
export class Contest {
  readonly touch: Touch
  readonly #claims: Claims[]
  #pans: PanClaim[]
  #tapper: TapClaim | undefined
  #holder: TapClaim | undefined
  #holdTimer: ReturnType<typeof setTimeout> | undefined
  #winner: PanClaim | undefined
  #partners: PanPartner[] = []
  #way: { x: number; y: number; time: number }[]

  constructor(touch: Touch, claims: Claims[]) {
    this.touch = touch
    this.#claims = claims
    this.#way = [{ x: touch.x, y: touch.y, time: touch.time }]
    const isSelecting = touch.isMouse && claims.some(({ selectsText }) => selectsText)
    // A pan that comes first moves ahead of those inside it; within both groups the order stays
    // innermost first, which every later search relies on.
    const pans = isSelecting ? [] : claims.flatMap(({ pan }) => listOf(pan))
    const first = pans.filter(pan => pan.comesFirst?.(touch))
    this.#pans = [...first, ...pans.filter(pan => !first.includes(pan))]
    for (const { pointers } of claims) pointers?.onDown?.(touch)
    // Taken at once, the touch never reaches `#startTap`, so no tap claim hears of it, not even
    // `onDown`.
    const taking = this.#pans.find(pan => pan.takesDown?.(touch))
    if (taking) this.#startPan(taking)
    else if (!claims.some(({ refusesTap }) => refusesTap?.(touch))) this.#startTap()
  }

  move(x: number, y: number, time: number): void {
    const { touch } = this
    // A busy page may hear of what the finger does next before its own timer.
    if (this.#holder && time - touch.startTime >= longPressAfter) this.#hold()
    const step = { x: x - touch.x, y: y - touch.y }
    touch.time = time
    if (step.x === 0 && step.y === 0) return
    touch.x = x
    touch.y = y
    this.#way.push({ x, y, time })
    // One point older than the window may stay as the start of the stretch; two are kept at least.
    while (this.#way.length > 2 && time - this.#way[1]!.time > velocityWindow) this.#way.shift()
    for (const { pointers } of this.#claims) pointers?.onMove?.(touch)
    if (this.#winner) this.#movePan(along(this.#winner.axis, step))
    else this.#decide()
  }

  /**
   * The last place goes through `move` first, so a lift can still start a pan, or turn out to be a
   * long press by its time.
   */
  up(x: number, y: number, time: number): void {
    this.move(x, y, time)
    const { touch } = this
    for (const { pointers } of this.#claims) pointers?.onUp?.(touch)
    if (this.#winner) this.#endPan(this.#winner)
    else this.#tap()
  }

  cancel(): void {
    const { touch } = this
    for (const { pointers } of this.#claims) pointers?.onCancel?.(touch)
    this.#endTap()
    if (!this.#winner) return
    this.#winner.onCancel?.(touch)
    for (const partner of this.#partners) partner.onEnd?.()
  }

  // — Taps —

  #startTap(): void {
    const taps = this.#claims.flatMap(({ tap }) => listOf(tap))
    this.#tapper = taps.find(({ onTap, onDoubleTap }) => onTap || onDoubleTap)
    this.#holder = taps.find(({ onLongPress }) => onLongPress)
    // A claim with only a long press is told of down and up as well.
    this.#tapper ??= this.#holder
    // A second touch on the same claim stops the timer but leaves the first tap waiting, so this
    // touch may last longer than the 300 ms. `#tap` then makes a double tap of the two, or
    // `#endTap` delivers the first alone.
    if (waitingTap?.claim === this.#tapper) clearTimeout(waitingTap?.timer)
    else deliverWaitingTap()
    if (this.#holder) this.#holdTimer = setTimeout(() => this.#hold(), longPressAfter)
    this.#tapper?.onDown?.(this.touch)
  }

  /** Nothing short comes of this touch any more. */
  #endTap(): void {
    clearTimeout(this.#holdTimer)
    const tapper = this.#tapper
    // Cleared before `onUp` is told, so that a later call, as from `cancel` after a long press,
    // reaches nobody.
    this.#tapper = undefined
    this.#holder = undefined
    tapper?.onUp?.(this.touch)
    if (waitingTap?.claim === tapper) deliverWaitingTap()
  }

  /**
   * A pan that takes the hold wins without any movement. Otherwise the pans are dropped, so that
   * moving on after the long press scrolls nothing.
   */
  #hold(): void {
    const handle = this.#pans.find(pan => pan.takesHold?.(this.touch))
    if (handle) return this.#startPan(handle)
    const holder = this.#holder
    this.#pans = []
    this.#endTap()
    holder?.onLongPress?.(this.touch)
  }

  #tap(): void {
    const { touch } = this
    const tapper = this.#tapper
    clearTimeout(this.#holdTimer)
    tapper?.onUp?.(touch)
    if (waitingTap && waitingTap.claim === tapper) {
      clearTimeout(waitingTap.timer)
      waitingTap = undefined
      tapper.onDoubleTap?.(touch)
    } else if (tapper?.onDoubleTap) {
      waitingTap = { claim: tapper, touch, timer: setTimeout(deliverWaitingTap, secondTapWithin) }
    } else {
      tapper?.onTap?.(touch)
    }
  }

  // — Pans —

  /** Who wants what the pointer has done so far? */
  #decide(): void {
    const { touch } = this
    const way = { x: touch.x - touch.start.x, y: touch.y - touch.start.y }
    const slopOf = (pan: PanClaim) => pan.slop ?? (touch.isMouse ? panSlop.mouse : panSlop.touch)
    // Across its axis a claim wins only where nobody wants that direction.
    const candidates = this.#pans.some(({ axis }) => isAlong(axis, way))
      ? this.#pans.filter(({ axis }) => isAlong(axis, way))
      : this.#pans
    // Only the part along the claim's axis is held against its slop, and must exceed it. One that
    // refuses the way stays in the list and is asked again at the next movement.
    const winner = candidates.find(
      pan => distance(along(pan.axis, way)) > slopOf(pan) && pan.accepts?.(way, touch) !== false,
    )
    if (winner) {
      this.#startPan(winner)
      const gone = along(winner.axis, way)
      // The slop is taken off so that the content doesn't jump: a way of 22 with a slop of 12
      // moves it by 10.
      const rest = 1 - slopOf(winner) / distance(gone)
      this.#movePan({ x: gone.x * rest, y: gone.y * rest })
    } else if (distance(way) > tapSlop) {
      this.#endTap()
    }
  }

  #startPan(winner: PanClaim): void {
    this.#endTap()
    this.#winner = winner
    // Partners are those of elements further out than the winner's own, if their axis meets its
    // axis.
    const place = this.#claims.findIndex(({ pan }) => listOf(pan).includes(winner))
    this.#partners = this.#claims
      .slice(place + 1)
      .flatMap(({ partner }) => (partner && meet(partner.axis, winner.axis) ? [partner] : []))
    for (const partner of this.#partners) partner.onStart?.(this.touch)
    winner.onStart?.(this.touch)
  }

  /**
   * The step passes inwards through the partners to the winner, and what is left of it outwards
   * again until nothing remains. A partner without `before` lets the step through whole.
   */
  #movePan(step: Point): void {
    const { touch } = this
    for (const partner of this.#partners.toReversed()) step = partner.before?.(step, touch) ?? step
    let rest = this.#winner!.onMove(step, touch) ?? still
    for (const partner of this.#partners) {
      if (rest.x === 0 && rest.y === 0) break
      if (partner.after) rest = partner.after(rest, touch) ?? still
    }
    if (rest.x !== 0 || rest.y !== 0) this.#winner!.onRest?.(rest, touch)
  }

  #endPan(winner: PanClaim): void {
    const { touch } = this
    const waiting = this.#partners.toReversed()
    // Each partner is removed as it is asked, so a later `goOn` continues with the next one
    // inwards and finally the winner. The partners' `onEnd` doesn't wait for that: it follows at
    // once, even while one still holds the velocity.
    const goOn = (velocity: Point): void => {
      const partner = waiting.shift()
      if (!partner) winner.onEnd?.(velocity, touch)
      else if (!partner.takesEnd?.(velocity, goOn)) goOn(velocity)
    }
    goOn(along(winner.axis, this.#velocity()))
    for (const partner of this.#partners) partner.onEnd?.()
  }

  /**
   * A lift in the same place adds no point but does advance `touch.time`, and that gap shows the
   * rest. The search always finds a point, at worst the last one itself; then no time has passed
   * and the answer is 0 instead of a division by it.
   */
  #velocity(): Point {
    const last = this.#way.at(-1)!
    if (this.touch.time - last.time >= restAfter) return still
    const first = this.#way.find(({ time }) => last.time - time <= velocityWindow)!
    const seconds = (last.time - first.time) / 1000
    return seconds > 0 ? { x: (last.x - first.x) / seconds, y: (last.y - first.y) / seconds } : still
  }
}
