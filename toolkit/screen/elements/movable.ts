/*
 * Lets a finger drag an element about inside its positioned parent, less the margins. The place
 * lives in the node's props: each step of a pan rewrites it, show turns it into a translation, and
 * the end of the pan reports it.
 */
import { claimGestures, type Point } from '../gestures.ts'
import { defineElement, type ScreenNode } from '../nodes.ts'
import { observeSizes } from '../sizes.ts'

interface Margins {
  top?: number
  right?: number
  bottom?: number
  left?: number
}

/** A person moves it about within the view around it; the phone hears where it was left. */
defineElement('movable', {
  tag: 'div',
  create(node) {
    claimGestures(node.dom, {
      pan: {
        axis: 'both',
        onMove(step) {
          const { x, y } = placeOf(node)
          // The bounded place is stored, so a finger that went past the edge moves it again as
          // soon as it turns back.
          node.props.place = within(node, { x: x + step.x, y: y + step.y })
          show(node)
        },
        onEnd: () => node.emitOwned('onMoved', placeOf(node)),
        onCancel: () => node.emitOwned('onMoved', placeOf(node)),
      },
    })
  },
  update(node, changed) {
    if ('place' in changed || 'margins' in changed) show(node)
  },
  attached(node) {
    const around = node.dom.parentElement!
    around.setAttribute('data-positioned', '')
    rooms.observe(around)
  },
})

/** When there is less room than before, it comes back in. */
const rooms = observeSizes(entries => {
  for (const { target } of entries) {
    for (const { screenNode } of target.children) if (screenNode?.type === 'movable') show(screenNode)
  }
})

const placeOf = (node: ScreenNode) => node.props.place as Point & Record<string, number>

function within({ dom, props }: ScreenNode, { x, y }: Point) {
  const around = dom.offsetParent
  // Without a layout, as when detached or hidden, there is nothing to measure against.
  if (!around) return { x, y }
  const { top = 0, right = 0, bottom = 0, left = 0 } = (props.margins ?? {}) as Margins
  const most = {
    x: around.clientWidth - right - dom.offsetWidth,
    y: around.clientHeight - bottom - dom.offsetHeight,
  }
  // In a view 400 wide with a right margin of 10, an element of 100 stops at x 290. Where the room
  // is too small, the left and top margins win.
  return { x: Math.max(left, Math.min(x, most.x)), y: Math.max(top, Math.min(y, most.y)) }
}

function show(node: ScreenNode): void {
  // Only what is shown is bounded here; the stored place stays, so it returns there when the room
  // grows again.
  const { x, y } = within(node, placeOf(node))
  node.dom.style.translate = `${x}px ${y}px`
}
