/*
 * Defines boxes that are laid out by the measured size of their content. Those for the inset and
 * for fitting put their children into an inner host element and observe it from attachment to
 * removal, so they also follow content that grows without any change to their own properties.
 */
import { afterCommit, defineElement, nodeAt, type ScreenNode } from '../nodes.ts'

defineElement('two_columns', { tag: 'div' })

/** Keeps room below its content, but none where that has no height. */
defineElement('inset_below', {
  tag: 'div',
  host({ dom }) {
    const content = document.createElement('div')
    content.className = 'e-view'
    dom.appendChild(content)
    return content
  },
  update: keepRoom,
  attached: ({ host }) => contentSizes.observe(host),
  removed: ({ host }) => contentSizes.unobserve(host),
})

const contentSizes = new ResizeObserver(entries => {
  for (const { target } of entries) keepRoom(nodeAt(target)!)
})

/**
 * The padding goes on the outer element and the height is read from the inner one, so the inset
 * never counts as content.
 */
function keepRoom({ dom, host, props }: ScreenNode): void {
  dom.style.paddingBottom = host.clientHeight > 0 ? `${props.inset}px` : ''
}

/** Lays its content out as large as that wants to be, and scales it to its own box. */
defineElement('fitted', {
  tag: 'div',
  host({ dom }) {
    const content = document.createElement('div')
    content.className = 'fitted-content'
    dom.appendChild(content)
    return content
  },
  update: node => afterCommit(() => scale(node)),
  attached({ dom, host }) {
    fittedSizes.observe(dom)
    fittedSizes.observe(host)
  },
  removed({ dom, host }) {
    fittedSizes.unobserve(dom)
    fittedSizes.unobserve(host)
  },
})

const fittedSizes = new ResizeObserver(entries => {
  // When a box and its content change together, both entries lead to the same node, and the set
  // has it scaled once.
  for (const node of new Set(entries.map(({ target }) => nodeAt(target)!))) scale(node)
})

interface FittedProps {
  by?: 'contain' | 'cover' | 'scale-down'
  at?: { x: number; y: number }
}

function scale({ dom, host, props }: ScreenNode): void {
  const { by = 'contain', at = { x: 0.5, y: 0.5 } } = props as FittedProps
  const [x, y] = [dom.clientWidth / host.offsetWidth, dom.clientHeight / host.offsetHeight]
  // Content without a width or height gives Infinity or NaN; the former transform stays then.
  if (!Number.isFinite(x) || !Number.isFinite(y)) return
  // A box of 300 by 200 around content of 100 by 100 has the ratios 3 and 2: "cover" takes 3,
  // "contain" 2, and "scale-down" stops at 1.
  const factor =
    by === 'cover' ? Math.max(x, y) : Math.min(x, y, by === 'contain' ? Number.POSITIVE_INFINITY : 1)
  const isRtl = getComputedStyle(dom).direction === 'rtl'
  // `at.x` counts from the side where writing starts: 0 leaves the spare width on the right, or on
  // the left in right-to-left writing. With "cover" the spare width can be negative, and the
  // content then reaches beyond the box.
  const left = (dom.clientWidth - host.offsetWidth * factor) * (isRtl ? 1 - at.x : at.x)
  const top = (dom.clientHeight - host.offsetHeight * factor) * at.y
  host.style.transform = `translate(${left}px, ${top}px) scale(${factor})`
}
