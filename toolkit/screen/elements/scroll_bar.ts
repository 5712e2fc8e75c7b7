import { claimGestures } from '../gestures.ts'
import { defineElement, nodeAt, type ScreenNode, setAttribute } from '../nodes.ts'
import { followScroll, type ScrollState, scrollerBy } from '../scroll.ts'

const fadesAfter = 600

const bars = new WeakMap<ScreenNode, Bar>()

defineElement('scroll_bar', {
  tag: 'div',
  create: node => bars.set(node, new Bar(node)),
  update(node, changed) {
    if ('handle' in changed) bars.get(node)!.follow()
    if ('isAlwaysVisible' in changed) setAttribute(node.dom, 'data-stays', node.props.isAlwaysVisible)
  },
  removed: node => bars.get(node)!.end(),
})

defineElement('scroll_thumb', {
  tag: 'div',
  attached: thumb => bars.get(nodeAt(thumb.dom.parentNode)!)!.takeThumb(thumb.dom),
})

/** Shows by its thumb how far a scroller has gone; the thumb can be dragged. */
class Bar {
  readonly #node: ScreenNode
  #thumb: HTMLElement | undefined
  #state: ScrollState | undefined
  #isHeld = false
  /** Whether the thumb has moved on since the list was last told to follow it. */
  #isAhead = false
  #following: Promise<void> | undefined
  #top = 0
  #timer: ReturnType<typeof setTimeout> | undefined
  #unfollow: (() => void) | undefined

  constructor(node: ScreenNode) {
    this.#node = node
  }

  get #handle(): number {
    return this.#node.props.handle as number
  }

  follow(): void {
    this.#unfollow?.()
    this.#unfollow = followScroll(this.#handle, state => this.#show(state))
  }

  end(): void {
    this.#unfollow?.()
    clearTimeout(this.#timer)
  }

  takeThumb(thumb: HTMLElement): void {
    this.#thumb = thumb
    this.#show(this.#state)
    const look = (isHeld: boolean) => {
      this.#isHeld = isHeld
      this.#node.emit(isHeld ? 'onDragStart' : 'onDragEnd')
      this.#stay()
    }
    const end = async () => {
      look(false)
      await this.#following
      if (this.#isHeld) return
      scrollerBy(this.#handle)?.release()
      this.#show(this.#state)
    }
    claimGestures(thumb, {
      pan: {
        axis: 'vertical',
        slop: 0,
        onStart: () => {
          scrollerBy(this.#handle)?.hold()
          look(true)
        },
        onMove: ({ y }) => {
          this.#top = Math.min(Math.max(0, this.#top + y), this.#track)
          thumb.style.translate = `0 ${this.#top}px`
          this.#isAhead = true
          this.#following ??= this.#follow()
        },
        onEnd: () => void end(),
        onCancel: () => void end(),
      },
    })
  }

  /** The list shows rows all the time, however fast the thumb is: it goes where they have been built. */
  async #follow(): Promise<void> {
    while (this.#isAhead) {
      this.#isAhead = false
      await scrollerBy(this.#handle)?.bringTo((this.#top / this.#track) * (this.#state?.extent ?? 0))
    }
    this.#following = undefined
  }

  /** How far the thumb can go. */
  get #track(): number {
    const { bottomMargin = 0 } = this.#node.props as { bottomMargin?: number }
    return Math.max(1, this.#node.dom.clientHeight - (this.#thumb?.offsetHeight ?? 0) - bottomMargin)
  }

  #show(state: ScrollState | undefined): void {
    const hasMoved = this.#state !== undefined && state !== undefined && state.offset !== this.#state.offset
    this.#state = state
    setAttribute(this.#node.dom, 'data-idle', !state || state.extent < 1)
    if (!this.#thumb || !state) return
    // Let go, the thumb stays where the finger has left it until the list is there, too.
    if (!this.#isHeld && !this.#following)
      this.#top = state.extent > 0 ? (state.offset / state.extent) * this.#track : 0
    this.#thumb.style.translate = `0 ${this.#top}px`
    if (hasMoved) this.#stay()
  }

  #stay(): void {
    clearTimeout(this.#timer)
    setAttribute(this.#node.dom, 'data-shown', true)
    this.#timer = setTimeout(() => setAttribute(this.#node.dom, 'data-shown', this.#isHeld), fadesAfter)
  }
}
