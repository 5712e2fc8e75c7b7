/**
 * The one recogniser of touches. Elements claim gestures on their DOM nodes; when a pointer goes down, all claims from
 * its target outwards compete for it, and one wins: the innermost that wants what the pointer turns out to do. A mouse
 * with its main button down is a finger like any other; wheel and keys stay with the browser.
 *
 * `gestures_contest.ts` decides who wins, `gestures_input.ts` feeds it.
 */

export interface Point {
  x: number
  y: number
}

export type Axis = 'horizontal' | 'vertical' | 'both'

/** A pointer that is down. Places are in the window; subtract the element's box for its own. */
export interface Touch extends Point {
  readonly id: number
  readonly isMouse: boolean
  /** Where and when it went down, and the innermost DOM node there. */
  readonly start: Point
  readonly startTime: number
  readonly target: Element
  /** Milliseconds, on the clock of the page's events. */
  time: number
}

/** A short touch that stays in its place. The innermost claim with the handler in question gets it. */
export interface TapClaim {
  /** The pointer is down and may yet tap here; `onUp` always follows. */
  onDown?(touch: Touch): void
  /** It was lifted, or became something else. What it was, if anything, is told right after. */
  onUp?(touch: Touch): void
  onTap?(touch: Touch): void
  /** After half a second; nothing else comes of this touch then. */
  onLongPress?(touch: Touch): void
  /** Makes a single tap wait for a moment whether a second one follows. */
  onDoubleTap?(touch: Touch): void
}

/** A touch that moves along an axis: scrolling, dragging, swiping. */
export interface PanClaim {
  axis: Axis
  /** How far the pointer moves before it counts; 0 starts with the first movement. */
  slop?: number
  /**
   * Asked when a pointer goes down, before anything is decided: true takes it at once, so that no tap comes of it.
   * A scroller that still runs stops this way.
   */
  takesDown?(touch: Touch): boolean
  /** Asked at the same time: true puts it ahead of the claims inside, as a swipe from the edge of a page. */
  comesFirst?(touch: Touch): boolean
  /** Asked when the touch has rested for so long that it becomes a long press of what lies around: true takes it instead. */
  takesHold?(touch: Touch): boolean
  /** Asked with the way that the pointer has gone; a scroller at its end may say no, and the next one around is asked. */
  accepts?(way: Point, touch: Touch): boolean
  onStart?(touch: Touch): void
  /** Answers what it leaves of the step, for the partners around it; nothing when it took it all. */
  onMove(step: Point, touch: Touch): Point | void
  /** The part of a step that neither it nor any partner took. */
  onRest?(rest: Point, touch: Touch): void
  /** Pixels a second; 0 after a rest of 100 ms. */
  onEnd?(velocity: Point, touch: Touch): void
  onCancel?(touch: Touch): void
}

/** Moves together with what pans inside it, as a sheet does with its scroller, without winning the pan. */
export interface PanPartner {
  axis: Axis
  onStart?(touch: Touch): void
  /** Before the winner moves, outermost first: answers what it leaves of the step. */
  before?(step: Point, touch: Touch): Point
  /** What the winner left, innermost first: answers what it leaves, nothing when it took it all. */
  after?(rest: Point, touch: Touch): Point | void
  /**
   * The pan has ended, outermost first. True: this one moves on by itself, and the winner gets its end when `goOn` is
   * called with the velocity that is left.
   */
  takesEnd?(velocity: Point, goOn: (velocity: Point) => void): boolean
  /** The pointer is gone, whether the pan ended or was cancelled. */
  onEnd?(): void
}

/** Hears of every pointer that goes down inside, whoever wins it. */
export interface PointerClaim {
  onDown?(touch: Touch): void
  onMove?(touch: Touch): void
  onUp?(touch: Touch): void
  onCancel?(touch: Touch): void
}

export interface Claims {
  tap?: TapClaim
  pan?: PanClaim | PanClaim[]
  partner?: PanPartner
  pointers?: PointerClaim
  /** Asked when a pointer goes down: true keeps its taps from all that is inside. */
  refusesTap?(touch: Touch): boolean
  /** A mouse selects text here, so that no pan comes of it. */
  selectsText?: boolean
}

declare global {
  // On the node itself, as `screenNode` is.
  interface Node {
    claims?: Claims | (() => Claims)
  }
}

/**
 * Says what the element wants of touches from now on, in place of what it said before. Those that are down stay as they
 * are. Given a function, it is asked when the first touch comes: most elements never get one.
 */
export function claimGestures(dom: HTMLElement, claims: Claims | (() => Claims) | undefined): void {
  dom.claims = claims
}

const everywhere = new Set<Claims>()

/** Claims on the whole window, behind those of all elements. Answers how to end them. */
export function claimEverywhere(claims: Claims): () => void {
  everywhere.add(claims)
  return () => everywhere.delete(claims)
}

/** All claims on what lies under `target`, the innermost first. */
export function claimsAt(target: Element): Claims[] {
  const found: Claims[] = []
  for (let dom: Node | null = target; dom; dom = dom.parentNode) {
    if (typeof dom.claims === 'function') dom.claims = dom.claims()
    if (dom.claims) found.push(dom.claims)
  }
  return [...found, ...everywhere]
}
