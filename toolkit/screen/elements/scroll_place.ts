/*
 * Tells the phone where a view stands in the scroller around it. Once attached, a Place looks up
 * that scroller, and after the commit it joins the scroller's pieces and measures for the first
 * time. Each update takes both rectangles afresh and passes them to the probe, to onMove and to
 * onPlace, as far as the props ask for these. The last two go through one memory of what was told,
 * so a payload that has not changed is not sent again.
 */
import type { Json, Rect } from '../../protocol.ts'
import { afterCommit, defineElement, type ScreenNode } from '../nodes.ts'
import { type Scroller, scrollerAround } from '../scroller.ts'
import { pinnedHeightBefore } from './pinned.ts'

const places = new WeakMap<ScreenNode, Place>()

/** A view that wants to know where it stands in its scroller. */
defineElement('scroll_place', {
  tag: 'div',
  create: node => places.set(node, new Place(node)),
  attached: node => places.get(node)!.attach(),
  removed: node => places.get(node)!.detach(),
})

const rectOf = (dom: Element) => {
  const { x, y, width, height } = dom.getBoundingClientRect()
  return { x, y, width, height }
}

class Place {
  readonly #node: ScreenNode
  #scroller: Scroller | undefined
  #isAtProbe = false
  /** By event, what the phone has been told. */
  readonly #told = new Map<string, string>()

  constructor(node: ScreenNode) {
    this.#node = node
  }

  /** The nearest scroller, unless the phone names another one. */
  #findScroller(): Scroller | undefined {
    const { within } = this.#node.props
    let scroller = scrollerAround(this.#node.dom)
    while (scroller && within !== undefined && scroller.node.props.handle !== within) {
      scroller = scrollerAround(scroller.dom.parentNode)
    }
    return scroller
  }

  attach(): void {
    this.#scroller = this.#findScroller()
    // Until then, what is around it may still have no width.
    afterCommit(() => {
      this.#scroller?.pieces.add(this)
      this.update()
    })
  }

  detach(): void {
    this.#scroller?.pieces.delete(this)
  }

  update(): void {
    const { dom, props } = this.#node
    const scroller = this.#scroller
    if (!scroller || !dom.isConnected) return
    const own = rectOf(dom)
    const window = rectOf(scroller.dom)
    if (props.probe) this.#probe(props.probe as { x: number; y: number }, own, window)
    if (props.onMove) this.#tell('onMove', { own, scroller: window })
    if (props.onPlace) this.#tell('onPlace', this.#placeIn(scroller, own, window))
  }

  /**
   * The probe is a point given in fractions of the scroller's window. With a window at y 100 and
   * 600 high, 0.5 means 400; a view at 350 has it 50 below its top.
   */
  #probe(probe: { x: number; y: number }, own: Rect, window: Rect): void {
    const x = window.x + window.width * probe.x - own.x
    const y = window.y + window.height * probe.y - own.y
    // The far edges are left out, so two views that touch never both hold the point.
    const isAtProbe = x >= 0 && x < own.width && y >= 0 && y < own.height
    if (isAtProbe && !this.#isAtProbe) this.#node.emit('onProbe')
    this.#isAtProbe = isAtProbe
  }

  #placeIn(scroller: Scroller, own: Rect, window: Rect): Json {
    // Pulled beyond its end, the scroller shows it farther away than it is.
    const from = (scroller.isHorizontal ? own.x - window.x : own.y - window.y) / scroller.stretch
    const pinned = pinnedHeightBefore(scroller, this.#node.dom)
    return {
      before: from + scroller.state.offset,
      across: scroller.isHorizontal ? window.height : window.width,
      pinned,
      covered: Math.min(Math.max(0, pinned - from), pinned),
    }
  }

  #tell(name: string, payload: Json): void {
    const text = JSON.stringify(payload)
    if (this.#told.get(name) === text) return
    this.#told.set(name, text)
    this.#node.emitLive(name, payload)
  }
}
