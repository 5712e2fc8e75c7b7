/*
 * Turns the gestures on an area into events for the phone, with places measured from a frame
 * around it. The claims are built from the handlers and drag props that are set, and built anew
 * when one of these changes. Touch moves and drags go out through emitLive, the other events
 * through emit. A second, hidden element listens everywhere and tells when a touch is released.
 */
import {
  type Axis,
  type Claims,
  claimEverywhere,
  claimGestures,
  type Point,
  type Touch,
} from '../gestures.ts'
import { defineElement, nodeAt, type ScreenNode } from '../nodes.ts'

defineElement('touch_area', {
  tag: 'div',
  update(node, changed) {
    if (Object.keys(changed).some(name => name.startsWith('on') || name.startsWith('drag'))) claim(node)
  },
})

/** Places are told in the coordinates of the nearest view around that calls itself the frame, else of the area. */
function frameOf(area: ScreenNode): Element {
  let node: ScreenNode | undefined = area
  while (node && !node.props.isTouchFrame) node = nodeAt(node.dom.parentNode)
  return (node ?? area).dom
}

function placeIn(area: ScreenNode, touch: Touch, moved: Point) {
  const { x, y, width, height } = frameOf(area).getBoundingClientRect()
  return {
    pointer: touch.id,
    x: touch.x - x,
    y: touch.y - y,
    width,
    height,
    pageX: touch.x,
    pageY: touch.y,
    dx: moved.x,
    dy: moved.y,
  }
}

function claim(node: ScreenNode): void {
  const { props } = node
  const claims: Claims = {}
  const tell = (name: string) => (touch: Touch) => {
    // Taps and touches count their way from where the touch began; a drag adds up the steps it is
    // given from its own start.
    const moved = { x: touch.x - touch.start.x, y: touch.y - touch.start.y }
    if (name === 'onTouchMove') node.emitLive(name, placeIn(node, touch, moved))
    else node.emit(name, placeIn(node, touch, moved))
  }
  if (props.onTap || props.onTapDown) claims.tap = { onDown: tell('onTapDown'), onTap: tell('onTap') }
  if (props.onTouchDown || props.onTouchMove || props.onTouchUp || props.onTouchCancel) {
    claims.pointers = {
      onDown: tell('onTouchDown'),
      onMove: tell('onTouchMove'),
      onUp: tell('onTouchUp'),
      onCancel: tell('onTouchCancel'),
    }
  }
  if (props.dragAxis) {
    let moved = { x: 0, y: 0 }
    const edge = props.dragEdge as number | undefined
    // With a dragEdge of 40 and the area's top at 100, a touch that began at 130 is at the edge,
    // one at 150 is not. Without a dragEdge none is, and the pan accepts touches anywhere in the
    // area but does not come first.
    const isAtEdge = ({ start }: Touch) =>
      edge !== undefined && start.y - node.dom.getBoundingClientRect().top <= edge
    claims.pan = {
      axis: props.dragAxis as Axis,
      comesFirst: isAtEdge,
      accepts: (_, touch) => edge === undefined || isAtEdge(touch),
      onStart(touch) {
        moved = { x: 0, y: 0 }
        node.emit('onDragStart', placeIn(node, touch, moved))
      },
      onMove(step, touch) {
        moved = { x: moved.x + step.x, y: moved.y + step.y }
        node.emitLive('onDrag', placeIn(node, touch, moved))
      },
      onEnd({ x: vx, y: vy }, touch) {
        node.emit('onDragEnd', { ...placeIn(node, touch, moved), vx, vy })
      },
      onCancel: () => node.emit('onDragCancel'),
    }
  }
  claimGestures(node.dom, claims)
}

defineElement('touch_target', { tag: 'div' })

const watches = new WeakMap<ScreenNode, () => void>()

defineElement('touch_watch', {
  tag: 'div',
  create(node) {
    node.dom.hidden = true
    // The time origin turns a time counted from the start of the page into one counted from the
    // epoch.
    const onUp = (touch: Touch) => node.emit('onRelease', performance.timeOrigin + touch.time)
    watches.set(node, claimEverywhere({ pointers: { onUp } }))
  },
  removed: node => watches.get(node)?.(),
})
