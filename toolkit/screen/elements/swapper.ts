import type { Alignment } from '../../anchor.ts'
import { move } from '../moves.ts'
import { defineElement } from '../nodes.ts'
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
    dom.style.placeItems = props.alignment === 'fill' ? 'stretch' : `${places.get(y)} ${places.get(x)}`
  },
})

defineElement('swapped', {
  tag: 'div',
  update(node, changed) {
    if (node.dom.isConnected && 'status' in changed) move(node, node.dom)
  },
  attached: node => move(node, node.dom),
})
