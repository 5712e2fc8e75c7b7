import type { Curve } from '../curves.ts'
import { pinnedHeightBefore } from './elements/pinned.ts'
import { nodeById } from './nodes.ts'
import { pageCommands } from './screen.ts'
import { type Scroller, scrollerAround } from './scroller.ts'

/** Where the scroller has to stand for `dom` to be at this part of its window, clear of pinned headers. */
function offsetFor(scroller: Scroller, dom: Element, at: number): number {
  const window = scroller.dom.getBoundingClientRect()
  const own = dom.getBoundingClientRect()
  const { offset } = scroller.state
  if (scroller.isHorizontal) {
    const isRtl = getComputedStyle(scroller.dom).direction === 'rtl'
    const start = isRtl ? window.right - own.right : own.left - window.left
    return offset + start - (window.width - own.width) * at
  }
  const pinned = pinnedHeightBefore(scroller, dom)
  return offset + own.top - window.top - pinned - (window.height - pinned - own.height) * at
}

/**
 * Moves all scrollers around an element, the innermost first, until it is seen at this part of each window. `known` has
 * how often a person had begun to scroll each of them, when the phone ordered this; without it, nobody goes before.
 */
pageCommands.bringIntoView = async (
  id: number,
  at: number,
  duration: number,
  curve: Curve,
  known?: number[],
) => {
  const dom = nodeById(id)?.dom
  const ends: Promise<boolean>[] = []
  let index = 0
  for (let scroller = scrollerAround(dom ?? null); dom && scroller; index++) {
    const own = scroller
    if (own.obey(known?.[index] ?? Number.POSITIVE_INFINITY))
      ends.push(
        new Promise(resolve => own.animateTo(() => offsetFor(own, dom, at), duration, curve, resolve)),
      )
    scroller = scrollerAround(own.dom.parentNode)
  }
  await Promise.all(ends)
}
