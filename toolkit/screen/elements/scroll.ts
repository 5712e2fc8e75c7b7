/*
 * Connects a `scroll` element to a `Scroller` of its own, which does the moving. The scroller is
 * made with the element, but observing sizes, registering its handle and following another
 * scroller begin only when the element is attached, and `removed` undoes them. After that, prop
 * changes renew these ties through `tie`, and commands go straight to the scroller. A follower is
 * brought into line by `keepUp`, both when the other one scrolls and when its own box or content
 * changes size.
 */
import type { Curve } from '../../curves.ts'
import type { WireProps } from '../../protocol.ts'
import type { ScrollStart, ScrollTarget } from '../../scroll_report.ts'
import { afterCommit, defineElement, nodeAt, type ScreenNode, setAttribute } from '../nodes.ts'
import { addScroller, followScroll, scrollerBy } from '../scroll.ts'
import { Scroller } from '../scroller.ts'
import { classOf } from '../style_sheet.ts'

interface Ties {
  scroller: Scroller
  leaveHandle?: () => void
  unfollow?: () => void
}
const ties = new WeakMap<ScreenNode, Ties>()
const tiesOf = (node: ScreenNode) => ties.get(node)!

const sizes = new ResizeObserver(entries => {
  // The box and its content are both observed and lead to the same node; the set lets a node that
  // reports both be laid out once.
  for (const node of new Set(entries.map(({ target }) => nodeAt(target)!))) {
    tiesOf(node).scroller.layOut()
    // Content that has grown may now reach an offset that was out of reach before.
    keepUp(node)
  }
})

defineElement('scroll', {
  tag: 'div',
  role: ({ props }) => (props.accessibilityLabel ? 'group' : undefined),
  host({ dom }) {
    const content = document.createElement('div')
    dom.appendChild(content)
    return content
  },
  create: node => ties.set(node, { scroller: new Scroller(node) }),
  update(node, changed) {
    // The second condition gives the content its class the first time, even if no style was sent.
    if ('contentContainerStyle' in changed || !node.host.className) {
      node.host.className = `scroll-content ${classOf(node.props.contentContainerStyle)}`
    }
    if ('horizontal' in changed || 'accessibilityLabel' in changed) {
      const { accessibilityLabel, horizontal } = node.props
      setAttribute(node.dom, 'data-sideways', horizontal)
      // The browser would take the focus to any scroller without controls; only one with a name says what it is.
      setAttribute(node.dom, 'tabindex', accessibilityLabel ? 0 : horizontal ? -1 : undefined)
    }
    if ('keepsPlace' in changed) setAttribute(node.dom, 'data-keeps-place', node.props.keepsPlace)
    // Only an explicit false holds it still; a missing prop leaves scrolling on.
    if ('scrollEnabled' in changed) setAttribute(node.dom, 'data-still', node.props.scrollEnabled === false)
    // Until it is attached nothing is tied here; `attached` then passes the full props as if they
    // had just changed.
    if (node.dom.isConnected) tie(node, changed)
  },
  attached(node) {
    const { scroller } = tiesOf(node)
    sizes.observe(node.dom)
    sizes.observe(node.host)
    tie(node, node.props)
    scroller.layOut()
    afterCommit(() => scroller.startAt((node.props.startsAt ?? {}) as ScrollStart))
  },
  stay: node => tiesOf(node).scroller.stay(),
  removed(node) {
    const { scroller, leaveHandle, unfollow } = tiesOf(node)
    scroller.stop()
    sizes.unobserve(node.dom)
    sizes.unobserve(node.host)
    unfollow?.()
    leaveHandle?.()
  },
  commands: {
    jumpTo(node, command, known, target) {
      const { scroller } = tiesOf(node)
      // If the scroller doesn't obey, the command ends here without moving anything.
      if (!scroller.obey(known as number, command as number)) return
      scroller.jumpTo(scroller.offsetOf(target as ScrollTarget))
    },
    animateTo(node, command, known, target, duration, curve) {
      const { scroller } = tiesOf(node)
      if (!scroller.obey(known as number, command as number)) return
      // Passed as a function, so the scroller can work out the target afresh instead of relying on
      // an offset from the start.
      const offset = () => scroller.offsetOf(target as ScrollTarget)
      scroller.animateTo(offset, duration as number, curve as unknown as Curve, arrived =>
        node.emit('onArrive', { command, arrived }),
      )
    },
    pullBy: (node, pixels) => tiesOf(node).scroller.pullBy(pixels as number),
    stop: node => tiesOf(node).scroller.stop(),
    restore: (node, offset, limit) => tiesOf(node).scroller.restore(offset as number, limit as number),
  },
})

function tie(node: ScreenNode, changed: WireProps): void {
  const own = tiesOf(node)
  if ('handle' in changed) {
    // The former registration goes first, or the scroller would remain known by its old handle.
    own.leaveHandle?.()
    own.leaveHandle = addScroller(node.props.handle as number, own.scroller)
  }
  if ('follows' in changed) {
    own.unfollow?.()
    const { handle } = followed(node)
    // The callback reads the props when it runs, so it doesn't hold on to an old factor.
    own.unfollow = handle === undefined ? undefined : followScroll(handle, () => keepUp(node))
  }
}

const followed = ({ props }: ScreenNode) => (props.follows ?? {}) as { handle?: number; factor?: number }

/** Goes where the other scroller's offset says, as far as its own content reaches by now. */
function keepUp(node: ScreenNode): void {
  const { handle, factor = 1 } = followed(node)
  // With a factor of 0.5, an offset of 300 over there becomes 150 here; if no scroller has that
  // handle, it goes to 0.
  if (handle !== undefined) tiesOf(node).scroller.jumpTo((scrollerBy(handle)?.state.offset ?? 0) * factor)
}
