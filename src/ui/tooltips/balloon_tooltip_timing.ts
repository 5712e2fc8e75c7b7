interface TooltipBalloon {
  readonly isOpen: boolean
  open(): void
  close(): void
}

/** What may be in the way of a balloon. */
export interface TooltipSurroundings {
  /** Whether the control's page is at the front. */
  readonly isPageSeen: boolean
  /** Whether something scrolls that the control stands in. */
  readonly isScrolling: boolean
  /** How much of the control is seen, from 0 to 1. */
  readonly visiblePart: number
}

/** Opens a balloon while it is wanted, and has it step aside while something is in its way. */
export class BalloonTooltipTiming {
  readonly #balloon: TooltipBalloon
  readonly #shouldShow: () => boolean
  #surroundings: TooltipSurroundings = { isPageSeen: true, isScrolling: false, visiblePart: 0 }
  #isWanted = false

  /** `shouldShow` is asked each time before it opens. */
  constructor(balloon: TooltipBalloon, shouldShow: () => boolean) {
    this.#balloon = balloon
    this.#shouldShow = shouldShow
  }

  /** Now, or as soon as nothing is in the way. */
  show(): void {
    this.#isWanted = true
    this.#update()
  }

  /** Until it is asked for again. */
  hide(): void {
    this.#isWanted = false
    this.#update()
  }

  changed(surroundings: Partial<TooltipSurroundings>): void {
    this.#surroundings = { ...this.#surroundings, ...surroundings }
    this.#update()
  }

  #update(): void {
    const { isPageSeen, isScrolling, visiblePart } = this.#surroundings
    const { isOpen } = this.#balloon
    // It comes only when its control is seen whole, and then bears that half of it is covered.
    const isSeen = isOpen ? visiblePart >= 0.5 : visiblePart > 0.99
    const mayBeOpen = this.#isWanted && isPageSeen && !isScrolling && isSeen
    if (isOpen && !mayBeOpen) this.#balloon.close()
    if (!isOpen && mayBeOpen && this.#shouldShow()) this.#balloon.open()
  }
}
