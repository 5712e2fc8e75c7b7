import type { Rect, WireProps } from '../protocol.ts'
import { afterCommit, type ScreenNode } from './nodes.ts'
import { observeSizes } from './sizes.ts'

/**
 * What only the layout knows of an element: its box (`onLayout`), whether its content is cut (`onOverflow`), how much of
 * it is seen (`onVisible`). Each is told when it is new.
 */
const facts = { onLayout: boxOf, onOverflow: isCut } as const
type Fact = keyof typeof facts
const names = Object.keys(facts) as Fact[]

const told = new WeakMap<ScreenNode, Partial<Record<Fact, string>>>()
const waiting = new Set<ScreenNode>()

export function updateMeasuring(node: ScreenNode, changed: WireProps): void {
  if ('onVisible' in changed) {
    if (changed.onVisible) visible.observe(node.dom)
    else visible.unobserve(node.dom)
  }
  if (!names.some(name => name in changed)) return
  if (names.some(name => node.props[name])) {
    sizes.observe(node.dom)
    // A text that changes may be cut, and its box still as large as before.
    if (node.props.onOverflow)
      contents.observe(node.dom, { childList: true, characterData: true, subtree: true })
    lookSoon(node)
  } else sizes.unobserve(node.dom)
}

const sizes = observeSizes(entries => {
  for (const { target } of entries) if (target.screenNode) lookSoon(target.screenNode)
})
const contents = new MutationObserver(changes => {
  for (const { target } of changes) {
    for (let dom: Node | null = target; dom; dom = dom.parentNode) {
      if (dom.screenNode?.props.onOverflow) lookSoon(dom.screenNode)
    }
  }
})
const visible = new IntersectionObserver(
  entries => {
    for (const { target, isIntersecting, intersectionRatio } of entries) {
      target.screenNode?.emit('onVisible', isIntersecting ? intersectionRatio : 0)
    }
  },
  { threshold: [0, 0.001, 0.25, 0.5, 0.75, 1] },
)

function lookSoon(node: ScreenNode): void {
  waiting.add(node)
  afterCommit(look)
}

function look(): void {
  for (const node of waiting) {
    waiting.delete(node)
    if (!node.dom.isConnected) continue
    const before = told.get(node) ?? {}
    told.set(node, before)
    for (const name of names) {
      if (!node.props[name]) continue
      const fact = facts[name](node.dom)
      const text = JSON.stringify(fact)
      if (before[name] === text) continue
      before[name] = text
      node.emit(name, fact)
    }
  }
}

/** Its place is that in the window; its size doesn't change while a motion makes it seem larger. */
function boxOf(dom: HTMLElement): Rect & WireProps {
  const { x, y, width, height } = dom.getBoundingClientRect()
  const style = getComputedStyle(dom)
  const own = { width: Number.parseFloat(style.width), height: Number.parseFloat(style.height) }
  return { x, y, width: own.width || width, height: own.height || height }
}

function isTooSmall({ scrollWidth, clientWidth, scrollHeight, clientHeight }: HTMLElement): boolean {
  return scrollWidth > clientWidth || scrollHeight > clientHeight + 1
}

/** A text that is cut keeps to its box, so that the views around it don't overflow. */
function isCut(dom: HTMLElement): boolean {
  return isTooSmall(dom) || [...dom.querySelectorAll<HTMLElement>('[data-lines]')].some(isTooSmall)
}
