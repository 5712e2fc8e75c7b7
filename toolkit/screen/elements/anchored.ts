import type { AnchorPoint, Arrow } from '../../anchor.ts'
import type { Rect } from '../../protocol.ts'
import { move } from '../moves.ts'
import { defineElement, nodeById, type ScreenNode, setAttribute } from '../nodes.ts'
import { placeBelow, placeOver, rectFrom } from '../placing.ts'

defineElement('anchored', {
  tag: 'div',
  create: node => setAttribute(node.dom, 'data-moves', true),
  update(node, changed) {
    if (!node.dom.isConnected) return
    place(node)
    if ('status' in changed) move(node, node.dom)
  },
  attached(node) {
    sizes.observe(node.dom)
    place(node)
    move(node, node.dom)
    const first = node.dom.querySelector<HTMLElement>('[role=menuitem][tabindex="0"]')
    if (node.props.accessibilityRole === 'menu') first?.focus({ preventScroll: true })
  },
  removed: node => sizes.unobserve(node.dom),
})

const sizes = new ResizeObserver(entries => {
  for (const { target } of entries) if (target.screenNode) place(target.screenNode)
})

addEventListener('resize', () => {
  for (const dom of document.querySelectorAll('.e-anchored')) place(dom.screenNode!)
})

interface Anchoring {
  anchor?: Rect | number
  point?: AnchorPoint
  arrow?: Arrow
  margin: number
}

/** Its place is in the window, and it may be inside a box that isn't. */
function place({ dom, props }: ScreenNode): void {
  const { anchor, point = 'bottomStart', arrow, margin } = props as unknown as Anchoring
  const anchorDom = typeof anchor === 'number' ? nodeById(anchor)?.dom : undefined
  const box = anchorDom?.getBoundingClientRect() ?? (anchor as Rect | undefined)
  const isRtl = getComputedStyle(anchorDom ?? dom).direction === 'rtl'
  const size = { width: dom.offsetWidth, height: dom.offsetHeight }
  const room = { width: innerWidth, height: innerHeight }
  const around = dom.offsetParent?.getBoundingClientRect() ?? { x: 0, y: 0 }
  const put = ({ x, y }: { x: number; y: number }) => {
    dom.style.left = `${x - around.x}px`
    dom.style.top = `${y - around.y}px`
  }
  if (typeof box !== 'object') {
    put({ x: margin, y: margin })
  } else if (arrow) {
    const at = placeBelow(box, size, room, margin, arrow.distance + arrow.length)
    put(at)
    pointAt(dom, box.x + box.width / 2 - at.x, arrow)
  } else {
    const over = anchorDom ? rectFrom(box, point, isRtl) : box
    const at = placeOver(over, size, room, margin, isRtl)
    put(at)
    dom.style.transformOrigin = `${at.x < over.x ? '100%' : '0'} ${at.y < over.y ? '100%' : '0'}`
  }
}

function pointAt(dom: HTMLElement, x: number, { length, width, color }: Arrow): void {
  dom.style.setProperty('--arrow-x', `${x}px`)
  dom.style.setProperty('--arrow-length', `${length}px`)
  dom.style.setProperty('--arrow-width', `${width}px`)
  dom.style.setProperty('--arrow-color', color ?? 'transparent')
  dom.dataset.arrow = ''
}
