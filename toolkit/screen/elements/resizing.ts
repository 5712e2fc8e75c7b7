import type { Alignment } from '../../anchor.ts'
import type { Motion } from '../../motion.ts'
import { easingOf, isCalm } from '../moves.ts'
import { defineElement, type ScreenNode } from '../nodes.ts'

interface Growth {
  width: number
  height: number
  /** How much larger than its content it was when the motion began; below 0 while it grows. */
  dx: number
  dy: number
  motion?: Animation
}
const growths = new WeakMap<ScreenNode, Growth>()

// The box always has the size of its content. Only the room that it takes, its margins, moves; so the content is laid
// out once, and a new size shows by itself.
const sizes = new ResizeObserver(entries => {
  for (const { target } of entries) if (target.screenNode) resized(target.screenNode)
})

defineElement('resizing', {
  tag: 'div',
  attached: ({ dom }) => sizes.observe(dom),
  removed: ({ dom }) => sizes.unobserve(dom),
  update(node, changed) {
    if ('unfolds' in changed || 'anchor' in changed) fold(node)
  },
})

/** Whether something in `dom` is on its way to another size. */
export const isResizing = (dom: Element): boolean =>
  [...dom.querySelectorAll('.e-resizing')].some(resizing => resizing.getAnimations().length > 0)

/** How much of the room before it changes, as a part of all that does. */
export function partsOf(alignment: Alignment = 'topStart') {
  return {
    x: alignment.endsWith('Start') ? 0 : alignment.endsWith('End') ? 1 : 0.5,
    y: alignment.startsWith('top') ? 0 : alignment.startsWith('bottom') ? 1 : 0.5,
  }
}

function resized(node: ScreenNode): void {
  const { dom, props } = node
  const { offsetWidth: width, offsetHeight: height } = dom
  const before = growths.get(node)
  if (before?.width === width && before.height === height) return
  dom.style.setProperty('--own-width', `${width}px`)
  dom.style.setProperty('--own-height', `${height}px`)
  const growth: Growth = { width, height, dx: 0, dy: 0 }
  growths.set(node, growth)
  const motion = props.motion as unknown as Motion | undefined
  const resizes = props.resizes ?? 'height'
  if (!before || !motion || resizes === 'none' || isCalm()) return
  const rest = 1 - (before.motion?.effect?.getComputedTiming().progress ?? 1)
  before.motion?.cancel()
  if (resizes !== 'height') growth.dx = before.width + before.dx * rest - width
  if (resizes !== 'width') growth.dy = before.height + before.dy * rest - height
  if (growth.dx !== 0 || growth.dy !== 0) grow(node, growth, motion)
}

function grow({ dom, props }: ScreenNode, growth: Growth, { duration, curve, delay }: Motion): void {
  const { dx, dy, width } = growth
  const { x, y } = partsOf(props.anchor as Alignment | undefined)
  const isRtl = getComputedStyle(dom).direction === 'rtl'
  const [left, right] = isRtl ? [1 - x, x] : [x, 1 - x]
  const margins = {
    marginTop: dy * y,
    marginBottom: dy * (1 - y),
    marginLeft: dx * left,
    marginRight: dx * right,
  }
  const cut = (margin: number) => `${Math.max(0, -margin)}px`
  const { marginTop, marginRight, marginBottom, marginLeft } = margins
  const timing = { duration, delay, easing: easingOf(curve), fill: 'backwards' } as const
  const pixels = Object.fromEntries(Object.entries(margins).map(([name, margin]) => [name, `${margin}px`]))
  growth.motion = dom.animate([pixels, {}], timing)
  const cuts = [marginTop, marginRight, marginBottom, marginLeft].map(cut).join(' ')
  if (cuts !== '0px 0px 0px 0px') {
    dom.animate([{ clipPath: `inset(${cuts})` }, { clipPath: 'inset(0px 0px 0px 0px)' }], timing)
  }
  if (dx === 0) return
  // Less margin would let it grow beyond what its content needs now: `width`, which is rounded.
  dom.style.maxWidth = `${width + 1}px`
  growth.motion.onfinish = growth.motion.oncancel = () => dom.style.removeProperty('max-width')
}

function fold({ dom, props }: ScreenNode): void {
  const { unfolds } = props
  const { x, y } = partsOf(props.anchor as Alignment | undefined)
  const isHigh = unfolds === 'height'
  const part = isHigh ? y : x
  const away = `(1 - var(--progress)) * var(--own-${unfolds}, 0px)`
  const set = (name: string, value: string) => dom.style.setProperty(name, unfolds ? value : '')
  set(isHigh ? 'margin-top' : 'margin-inline-start', `calc(${away} * ${-part})`)
  set(isHigh ? 'margin-bottom' : 'margin-inline-end', `calc(${away} * ${part - 1})`)
  const [before, after] = [`calc(${away} * ${part})`, `calc(${away} * ${1 - part})`]
  set('clip-path', isHigh ? `inset(${before} 0 ${after} 0)` : `inset(0 ${after} 0 ${before})`)
}
