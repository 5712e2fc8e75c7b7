/*
 * Scrolls content that is wider than its element in an endless loop, and leaves content that fits
 * standing still. Size changes lead to layOut, which acts only when fitting turns into not fitting
 * or back; changed content or settings lead to restart, which first clears the copy and the
 * animation. Both share the record kept for the node, where a present copy means that the content
 * was found too wide.
 */
import { isCalm } from '../moves.ts'
import { defineElement, type ScreenNode } from '../nodes.ts'

interface Parts {
  track: HTMLElement
  content: HTMLElement
  copy?: HTMLElement
  run?: Animation
  changes: MutationObserver
}
const parts = new WeakMap<ScreenNode, Parts>()
const settings = ['speed', 'gap', 'delay', 'rest', 'fadeStart', 'fadeEnd', 'isRunning']

const sizes = new ResizeObserver(entries => {
  for (const dom of new Set(entries.map(({ target }) => target.closest('.e-marquee')))) {
    if (dom?.screenNode) layOut(dom.screenNode)
  }
})

defineElement('marquee', {
  tag: 'div',
  host(node) {
    const track = node.dom.appendChild(document.createElement('div'))
    const content = track.appendChild(document.createElement('div'))
    const changes = new MutationObserver(() => restart(node))
    parts.set(node, { track, content, changes })
    return content
  },
  update(node, changed) {
    if (!settings.some(name => name in changed)) return
    const { fadeStart = 0, fadeEnd = 0 } = node.props
    node.dom.style.setProperty('--fade-start', `${fadeStart}px`)
    node.dom.style.setProperty('--fade-end', `${fadeEnd}px`)
    if (node.dom.isConnected) restart(node)
  },
  attached(node) {
    const { content, changes } = parts.get(node)!
    sizes.observe(node.dom)
    sizes.observe(content)
    changes.observe(content, { childList: true, characterData: true, subtree: true })
  },
  removed(node) {
    const { track, content, changes, run } = parts.get(node)!
    sizes.unobserve(node.dom)
    sizes.unobserve(content)
    changes.disconnect()
    if (!run) return
    // Firefox keeps what leaves before its styles know that the motion has ended, and all that once stood around it.
    run.cancel()
    void getComputedStyle(track).translate
  },
})

function restart(node: ScreenNode): void {
  const own = parts.get(node)!
  own.copy?.remove()
  own.run?.cancel()
  own.copy = own.run = undefined
  layOut(node)
}

function layOut(node: ScreenNode): void {
  const own = parts.get(node)!
  const { track, content } = own
  const {
    speed,
    gap,
    delay,
    rest,
    fadeStart = 0,
    fadeEnd = 0,
    isRunning,
  } = node.props as Record<string, number>
  const isTooWide = content.offsetWidth + fadeStart! + fadeEnd! > node.dom.clientWidth
  // Nothing has tipped over, so a running animation goes on undisturbed. Content of 300 with fades
  // of 10 and 10 needs 320: it fits in 320 but not in 319.
  if (isTooWide === (own.copy !== undefined)) return
  // By then restart has dropped the copy, so the nested layOut returns at the check above and the
  // recursion ends.
  if (!isTooWide) return restart(node)
  const copy = content.cloneNode(true) as HTMLElement
  // A test id must still find one element, not the copy too.
  for (const dom of copy.querySelectorAll('[data-testid]')) dom.removeAttribute('data-testid')
  copy.ariaHidden = 'true'
  copy.inert = true
  copy.style.marginInlineStart = `${Math.max(gap!, fadeEnd!)}px`
  track.append(copy)
  own.copy = copy
  // The copy stays without motion, and marks the content as too wide all the same.
  if ((isRunning as unknown) === false || isCalm()) return
  const way = content.offsetWidth + fadeStart! + fadeEnd!
  // Milliseconds: 320 pixels at a speed of 50 take 6400. With a rest of 1600 a round lasts 8000
  // and the end is reached at offset 0.8, then held.
  const time = (way / speed!) * 1000
  const end = { translate: `${getComputedStyle(track).direction === 'rtl' ? way : -way}px` }
  own.run = track.animate([{ translate: '0px' }, { ...end, offset: time / (time + rest!) }, end], {
    delay,
    duration: time + rest!,
    iterations: Number.POSITIVE_INFINITY,
  })
}
