/*
 * Keeps a floating box at its anchor, which is another element or a rectangle of the window, and
 * within the box that it is positioned in. Attachment, changed properties, its own change of size
 * and a resized window each lead to place(). That works from sizes as laid out, so nothing is
 * placed before the element is in the document. The outcome goes to left and top, which are also
 * read back as the last position once there is no anchor to go by.
 */
import type { AnchorPoint, Arrow } from '../../anchor.ts'
import type { Rect } from '../../protocol.ts'
import { listenToEscape } from '../back.ts'
import { move } from '../moves.ts'
import { defineElement, nodeById, type ScreenNode, setAttribute } from '../nodes.ts'
import { keepWithin, placeBeside, placeOver, rectFrom } from '../placing.ts'

defineElement('anchored', {
  tag: 'div',
  create: node => setAttribute(node.dom, 'data-moves', true),
  update(node, changed) {
    if ('onEscape' in changed) listenToEscape(node, changed.onEscape === true)
    // Outside the document there are no sizes to measure; attached() does the placing then.
    if (!node.dom.isConnected) return
    place(node)
    if ('status' in changed) move(node, node.dom)
  },
  attached(node) {
    sizes.observe(node.dom)
    place(node)
    move(node, node.dom)
    // The keyboard starts at the first item of a menu that can take the focus. Without
    // preventScroll the browser might scroll what lies around to show it.
    const first = node.dom.querySelector<HTMLElement>('[role=menuitem][tabindex="0"]')
    if (node.props.accessibilityRole === 'menu') first?.focus({ preventScroll: true })
  },
  removed(node) {
    sizes.unobserve(node.dom)
    listenToEscape(node, false)
  },
})

const sizes = new ResizeObserver(entries => {
  for (const { target } of entries) if (target.screenNode) place(target.screenNode)
})

/** So long the phone may take to lay out its views anew for a window of another size. */
const framesToFollow = 60
let framesLeft = 0

function placeAll(): void {
  for (const dom of document.querySelectorAll('.e-anchored')) place(dom.screenNode!)
  if (--framesLeft > 0) requestAnimationFrame(placeAll)
}

// A loop that still runs only gets its count refilled, so a stream of resize events never starts a
// second one.
addEventListener('resize', () => {
  const isFollowing = framesLeft > 0
  framesLeft = framesToFollow
  if (!isFollowing) placeAll()
})

interface Anchoring {
  anchor?: Rect | number
  point?: AnchorPoint
  arrow?: Arrow
  footHeight?: number
  margin: number
}

/** It keeps within the box that it stands in: that of its navigator or layer. */
function place({ dom, props }: ScreenNode): void {
  const { anchor, point = 'bottomStart', arrow, footHeight = 0, margin } = props as unknown as Anchoring
  const room = dom.offsetParent?.getBoundingClientRect()
  const anchorDom = typeof anchor === 'number' ? nodeById(anchor)?.dom : undefined
  const inWindow = anchorDom?.getBoundingClientRect() ?? (anchor as Rect | undefined)
  if (!room) return
  const isRtl = getComputedStyle(anchorDom ?? dom).direction === 'rtl'
  const size = { width: dom.offsetWidth, height: dom.offsetHeight }
  // When its anchor has gone, as in a window that becomes wide, it stays where it is.
  let at = {
    x: keepWithin(Number.parseFloat(dom.style.left) || 0, size.width, room.width, margin),
    y: keepWithin(Number.parseFloat(dom.style.top) || 0, size.height, room.height, margin),
  }
  // The anchor of an element that has gone is still a bare number here, and a box without one has
  // undefined: both keep the position from above.
  if (typeof inWindow === 'object') {
    const { width, height } = inWindow
    const box = { x: inWindow.x - room.x, y: inWindow.y - room.y, width, height }
    if (arrow) {
      // The foot is measured from the window's lower edge, but the room begins at room.y: 800 high
      // with a foot of 50 and a room at 100 leaves 650.
      const free = { width: room.width, height: Math.min(room.height, innerHeight - footHeight - room.y) }
      const { isAbove, ...place } = placeBeside(box, size, free, margin, arrow.distance + arrow.length)
      at = place
      // The arrow's place counts from the box's own left edge: an anchor at 100, 40 wide, with the
      // box at 80 gives 40.
      pointAt(dom, box.x + width / 2 - at.x, isAbove, arrow)
    } else {
      const over = anchorDom ? rectFrom(box, point, isRtl) : box
      at = placeOver(over, size, room, margin, isRtl)
      // Scaling goes out from the side at the anchor: a box that begins left of it has its origin
      // at its right edge.
      dom.style.transformOrigin = `${at.x < over.x ? '100%' : '0'} ${at.y < over.y ? '100%' : '0'}`
    }
  }
  dom.style.left = `${at.x}px`
  dom.style.top = `${at.y}px`
}

function pointAt(dom: HTMLElement, x: number, isAbove: boolean, { length, width, color }: Arrow): void {
  dom.style.setProperty('--arrow-x', `${x}px`)
  dom.style.setProperty('--arrow-length', `${length}px`)
  dom.style.setProperty('--arrow-width', `${width}px`)
  dom.style.setProperty('--arrow-color', color ?? 'transparent')
  dom.dataset.arrow = isAbove ? 'down' : 'up'
}
