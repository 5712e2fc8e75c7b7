/*
 * Pads the outer box by the inset while the inner one, which holds the content, has a height. An
 * update or a resize of the inner box decides it anew.
 */
import { defineElement, nodeAt, type ScreenNode } from '../nodes.ts'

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
  // The inner box is measured, since the outer one's height includes the padding.
  attached: ({ host }) => sizes.observe(host),
  removed: ({ host }) => sizes.unobserve(host),
})

const sizes = new ResizeObserver(entries => {
  for (const { target } of entries) keepRoom(nodeAt(target)!)
})

function keepRoom({ dom, host, props }: ScreenNode): void {
  dom.style.paddingBottom = host.clientHeight > 0 ? `${props.inset}px` : ''
}
