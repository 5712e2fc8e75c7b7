/*
 * Lets a finger pull an indicator down and tells `onRefresh` when it lets go far enough along.
 * `#start` decides whether a touch counts, the gesture hooks feed vertical steps to `#take`, and
 * `#show` turns the sum in `#pulled` into a position. The first step taken emits `onPull`; until
 * the `allow` command arrives, the indicator stays up and letting go tells nothing. While
 * `isRefreshing` is set, it rests at its turning place instead.
 */
import { claimGestures, type Point, type Touch } from '../gestures.ts'
import { defineElement, type ScreenNode, setAttribute } from '../nodes.ts'
import { scrollerAround } from '../scroller.ts'

/** A finger goes so many times as far as the indicator comes down. */
const resistance = 1.5
const size = 40
/** Beyond its place, it still follows for so many pixels. */
const slack = 24

const pulls = new WeakMap<ScreenNode, Pull>()

defineElement('pull_to_refresh', {
  tag: 'div',
  create: node => pulls.set(node, new Pull(node)),
  update: node => pulls.get(node)!.update(),
  commands: { allow: node => pulls.get(node)!.allow() },
})

interface PullProps {
  distance?: number
  strokeWidth?: number
  color?: string
  backgroundColor?: string
  isRefreshing?: boolean
  indicatorLabel?: string
}

/** Comes down with a finger that pulls the content beyond its start, and turns while the phone refreshes. */
class Pull {
  readonly #node: ScreenNode
  readonly #indicator = document.createElement('div')
  #isAtStart = false
  #isAsked = false
  #isAllowed = false
  /**
   * Counted in pixels of the finger, not of the indicator, so it must be divided by `resistance`
   * before it is shown.
   */
  #pulled = 0

  constructor(node: ScreenNode) {
    this.#node = node
    this.#indicator.className = 'pull-indicator'
    this.#indicator.innerHTML =
      '<svg viewBox="0 0 40 40"><circle cx="20" cy="20" r="9" pathLength="100"/></svg>'
    node.dom.append(this.#indicator)
    const take = (step: Point): Point => ({ x: step.x, y: this.#take(step.y) })
    claimGestures(node.dom, {
      partner: {
        axis: 'vertical',
        onStart: touch => this.#start(touch),
        // Going back up uses up the pull first; `take` hands on only what is left of the step.
        before: step => (step.y < 0 && this.#pulled > 0 ? take(step) : step),
        after: rest => (rest.y > 0 && this.#isAtStart ? take(rest) : rest),
        onEnd: () => void this.#end(),
      },
    })
  }

  get #props(): PullProps {
    return this.#node.props as PullProps
  }

  /** How far down it turns. */
  get #way(): number {
    return (this.#props.distance ?? 40) + size
  }

  update(): void {
    const {
      strokeWidth = 2.5,
      color = 'currentColor',
      backgroundColor = 'canvas',
      isRefreshing,
      indicatorLabel,
    } = this.#props
    const { style } = this.#indicator
    style.setProperty('--stroke', String(strokeWidth))
    style.color = color
    style.backgroundColor = backgroundColor
    setAttribute(this.#indicator, 'data-turns', isRefreshing)
    setAttribute(this.#indicator, 'role', isRefreshing && 'progressbar')
    setAttribute(this.#indicator, 'aria-label', isRefreshing && indicatorLabel)
    this.#show()
  }

  allow(): void {
    this.#isAllowed = true
    this.#show()
  }

  /** Only the outermost scroller inside counts, and only from its start. */
  #start({ target }: Touch): void {
    const scroller = scrollerAround(target, false)
    const outer = scroller && scrollerAround(scroller.dom.parentNode, false)
    const isOutermost = scroller !== undefined && !(outer && this.#node.dom.contains(outer.dom))
    // An offset below 1 still counts as the start, so a fraction of a pixel doesn't block the
    // pull.
    this.#isAtStart = isOutermost && scroller.state.offset < 1 && !this.#props.isRefreshing
    this.#isAsked = false
    this.#isAllowed = false
  }

  #take(pixels: number): number {
    if (!this.#isAsked) {
      this.#isAsked = true
      this.#node.emit('onPull')
    }
    const wanted = this.#pulled + pixels
    // Without a `distance` the way is 80, so the pull ends at (80 + 24) * 1.5 = 156.
    this.#pulled = Math.min(Math.max(0, wanted), (this.#way + slack) * resistance)
    this.#show()
    // Returns what the pull didn't use: at 10 pulled, a step of -30 leaves 0 pulled and returns
    // -20. Downwards it returns 0, even for pixels beyond the limit.
    return Math.min(0, wanted)
  }

  async #end(): Promise<void> {
    const isFarEnough = this.#isAllowed && this.#pulled >= this.#way * resistance
    // `#pulled` is reset only after the answer, so the indicator doesn't jump up in between.
    if (isFarEnough) await this.#node.tell('onRefresh')
    this.#pulled = 0
    this.#isAllowed = false
    this.#show()
  }

  #show(): void {
    const { isRefreshing } = this.#props
    const down = isRefreshing ? this.#way : this.#isAllowed ? this.#pulled / resistance : 0
    setAttribute(this.#indicator, 'data-held', this.#pulled > 0)
    this.#indicator.style.translate = `0 ${down}px`
    this.#indicator.style.setProperty('--part', String(Math.min(1, down / this.#way)))
  }
}
