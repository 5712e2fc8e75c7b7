/*
 * Leaves a fading trail of copies behind a view that has jumped to another place. When its place
 * prop changes, follow measures it after the commit and compares that with the rectangle kept from
 * the time before. A jump that is long enough makes leaveTrail line up copies between the two.
 */
import type { Curve } from '../../curves.ts'
import { easingOf } from '../moves.ts'
import { afterCommit, defineElement, type ScreenNode } from '../nodes.ts'

const places = new WeakMap<ScreenNode, DOMRect>()

defineElement('trail', {
  tag: 'div',
  update(node, changed) {
    if ('place' in changed) afterCommit(() => follow(node))
  },
})

function follow(node: ScreenNode): void {
  const to = node.dom.getBoundingClientRect()
  // A view without size keeps its last real place for the next comparison.
  if (to.width === 0 || to.height === 0) return
  const from = places.get(node)
  // Stored even while trails are off, so that the first one after that starts from the latest
  // place.
  places.set(node, to)
  const { least, isEnabled } = node.props
  if (!from || isEnabled === false) return
  const way = {
    x: from.x + from.width / 2 - to.x - to.width / 2,
    y: from.y + from.height / 2 - to.y - to.height / 2,
  }
  const length = Math.hypot(way.x, way.y)
  if (length >= (least as number)) leaveTrail(node, way, length)
}

function leaveTrail({ dom, props }: ScreenNode, way: { x: number; y: number }, length: number): void {
  const { density, blur, opacity, faintest, duration, curve } = props as Record<string, number>
  const count = Math.trunc(length * density!)
  // A single copy would also make the division below one by zero.
  if (count <= 1) return
  const trail = document.createElement('div')
  trail.className = 'trail-copies'
  trail.inert = true
  trail.ariaHidden = 'true'
  for (let index = 0; index < count; index++) {
    const part = index / (count - 1)
    const copy = trail.appendChild(document.createElement('div'))
    // An earlier trail may still be fading in here and must not be copied along.
    for (const child of dom.children) if (!child.matches('.trail-copies')) copy.append(child.cloneNode(true))
    for (const named of copy.querySelectorAll('[data-testid]')) named.removeAttribute('data-testid')
    // With 5 copies over a way of 100, they stand at 100, 75, 50, 25 and 0 from the new place,
    // ever sharper and more opaque.
    copy.style.translate = `${way.x * (1 - part)}px ${way.y * (1 - part)}px`
    copy.style.filter = `blur(${blur! * (1 - part)}px)`
    copy.style.opacity = String(faintest! + (1 - faintest!) * part)
  }
  dom.append(trail)
  const easing = easingOf(curve as unknown as Curve | undefined)
  trail.animate([{ opacity }, { opacity: 0 }], { duration, easing }).onfinish = () => trail.remove()
}
