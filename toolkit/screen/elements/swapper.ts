/*
 * Lays out views that take each other's place, and starts the motion of each one. A swapped view
 * moves as soon as it is attached, and again when its status changes while it is in the document.
 * When that status turns to reverse, keyboard focus inside it goes on to the last of its siblings.
 */
import type { Alignment } from '../../anchor.ts'
import { focusable } from '../focus.ts'
import { move } from '../moves.ts'
import { afterCommit, defineElement } from '../nodes.ts'
import { partsOf } from './resizing.ts'

const places = new Map([
  [0, 'start'],
  [0.5, 'center'],
  [1, 'end'],
])

defineElement('swapper', {
  tag: 'div',
  update({ dom, props }, changed) {
    if (!('alignment' in changed)) return
    const { x, y } = partsOf(props.alignment as Alignment)
    // The vertical place comes first in place-items: x 0.5 and y 1 give 'end center'.
    dom.style.placeItems = props.alignment === 'fill' ? 'stretch' : `${places.get(y)} ${places.get(x)}`
  },
})

defineElement('swapped', {
  tag: 'div',
  update(node, changed) {
    if (!node.dom.isConnected || !('status' in changed)) return
    move(node, node.dom)
    if (changed.status === 'reverse') afterCommit(() => handOnFocus(node.dom))
  },
  attached: node => move(node, node.dom),
})

/** Who has pressed a button by a key, and another one takes its place, goes on with that. */
function handOnFocus(leaving: HTMLElement): void {
  if (!leaving.contains(document.activeElement) || !document.activeElement!.matches(':focus-visible')) return
  leaving.parentElement?.lastElementChild?.querySelector<HTMLElement>(focusable)?.focus()
}
