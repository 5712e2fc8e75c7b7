/*
 * Tells where the elements of the screen lie and what cuts them. A full report waits for the next
 * paint, then walks the screen in paint order and fills two lists: the clips, and a box for each
 * element that has a `screenNode`, which names its clip by index. The box of one node, asked for
 * by id, is measured at once.
 */
import type { BoxReport, FrameReport } from '../frame_report.ts'
import type { Rect } from '../protocol.ts'
import { nodeById } from './nodes.ts'
import { paintOrder } from './paint_order.ts'
import { pageCommands } from './screen.ts'

/** Settles when the next frame has been painted; while the page is hidden there is none. */
function framePainted(): Promise<void> {
  return new Promise(resolve => {
    // Callbacks of a frame run before it is drawn; a message posted from one arrives as a later
    // task, behind the painting.
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel()
      port1.onmessage = () => resolve()
      port2.postMessage(undefined)
    })
  })
}

pageCommands.nextFrame = framePainted

pageCommands.frame = async (): Promise<FrameReport> => {
  await framePainted()
  return reportFrame()
}

const rectOf = (dom: Element): Rect => {
  const { x, y, width, height } = dom.getBoundingClientRect()
  return { x, y, width, height }
}

pageCommands.rect = (id: number) => {
  const dom = nodeById(id)?.dom
  return dom ? rectOf(dom) : null
}

/**
 * Boxes that lie apart give a size of 0, not a negative one: 10 wide at x 0 and at x 30 would make
 * -20.
 */
function intersect(a: Rect, b: Rect): Rect {
  const x = Math.max(a.x, b.x)
  const y = Math.max(a.y, b.y)
  const width = Math.min(a.x + a.width, b.x + b.width) - x
  const height = Math.min(a.y + a.height, b.y + b.height) - y
  return { x, y, width: Math.max(0, width), height: Math.max(0, height) }
}

function reportFrame(): FrameReport {
  const clips: Rect[] = [{ x: 0, y: 0, width: innerWidth, height: innerHeight }]
  const root = document.getElementById('screen')!
  const clipsWithin = new Map<Element, number>([[root, 0]])
  const boxes: BoxReport[] = []
  // Paint order goes from an element to those in it, so the clip around each is known already.
  for (const dom of paintOrder(root)) {
    if (dom === root || !(dom instanceof HTMLElement)) continue
    const box = rectOf(dom)
    const style = getComputedStyle(dom)
    // The clip around an element cuts it; its own cuts only what is inside. `push` answers the new
    // length, so the index is one less.
    const clip = clipsWithin.get(dom.parentElement!)!
    const clipsContent =
      style.overflowX !== 'visible' || style.overflowY !== 'visible' || style.clipPath !== 'none'
    clipsWithin.set(dom, clipsContent ? clips.push(intersect(clips[clip]!, box)) - 1 : clip)
    const node = dom.screenNode
    if (!node) continue
    // `width` leaves out transforms, which `box` includes.
    boxes.push({
      id: node.id,
      box,
      width: dom.offsetWidth,
      clip,
      opacity: Number(style.opacity),
      takesTouches: style.pointerEvents !== 'none' && !dom.closest('[inert]'),
      isVisible: style.visibility === 'visible',
      ...(node.type === 'scroll' && { scroll: scrollOf(dom, node.props.horizontal === true) }),
    })
  }
  return { window: { width: innerWidth, height: innerHeight, pixelRatio: devicePixelRatio }, clips, boxes }
}

/**
 * `scrollLeft` is negative in right-to-left content. A length of 1000 in a window of 600 gives an
 * extent of 400.
 */
function scrollOf(dom: HTMLElement, isHorizontal: boolean) {
  const [offset, window, length] = isHorizontal
    ? [Math.abs(dom.scrollLeft), dom.clientWidth, dom.scrollWidth]
    : [dom.scrollTop, dom.clientHeight, dom.scrollHeight]
  return { isHorizontal, offset, window, extent: Math.max(0, length - window) }
}
