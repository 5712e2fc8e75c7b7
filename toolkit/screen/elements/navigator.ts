import { type TransitionProps, timeOf } from '../../transitions.ts'
import { listenToBack } from '../back.ts'
import { claimGestures } from '../gestures.ts'
import { move } from '../moves.ts'
import { defineElement, type ScreenNode, setAttribute } from '../nodes.ts'

defineElement('navigator', {
  tag: 'div',
  update(node, changed) {
    if ('onBack' in changed) listenToBack(node, changed.onBack === true)
  },
  removed: node => listenToBack(node, false),
})

defineElement('dialog_place', { tag: 'div' })

interface RouteParts {
  barrier: HTMLElement
  /** What had the focus when the route came. */
  focusBefore: Element | null
}
const parts = new WeakMap<ScreenNode, RouteParts>()

defineElement('route', {
  tag: 'div',
  host(node) {
    const barrier = node.dom.appendChild(document.createElement('div'))
    barrier.className = 'route-barrier'
    const stage = node.dom.appendChild(document.createElement('div'))
    stage.className = 'route-stage'
    stage.tabIndex = -1
    parts.set(node, { barrier, focusBefore: document.activeElement })
    return stage
  },
  update(node, changed) {
    const { dom, props } = node
    if ('isCovered' in changed) setAttribute(dom, 'data-covered', props.isCovered)
    if ('isInert' in changed) dom.inert = props.isInert === true
    if ('accessibilityRole' in changed) {
      setAttribute(dom, 'aria-modal', props.accessibilityRole === 'dialog' && 'true')
    }
    if (!dom.isConnected) return
    if ('barrier' in changed || 'onBarrierPress' in changed) showBarrier(node)
    if ('status' in changed) moveRoute(node)
    if (changed.status === 'reverse') giveFocusBack(node)
  },
  attached(node) {
    showBarrier(node)
    moveRoute(node)
    if (node.props.status === 'forward' && !node.host.contains(document.activeElement)) {
      node.host.focus({ preventScroll: true })
    }
  },
  removed: giveFocusBack,
})

function showBarrier(node: ScreenNode): void {
  const { barrier } = parts.get(node)!
  const look = node.props.barrier as { color?: string; blur?: number } | undefined
  setAttribute(node.dom, 'data-barrier', look !== undefined)
  barrier.hidden = !look
  barrier.style.backgroundColor = look?.color ?? ''
  barrier.style.backdropFilter = look?.blur ? `blur(${look.blur}px)` : ''
  const onTap = () => node.emit('onBarrierPress')
  claimGestures(barrier, node.props.onBarrierPress ? { tap: { onTap } } : undefined)
}

/** The barrier fades while the route, or the part of it that moves by itself, comes and goes in its own way. */
function moveRoute(node: ScreenNode): void {
  const { barrier } = parts.get(node)!
  const { transition, status } = node.props as unknown as TransitionProps
  if (status !== 'forward' && status !== 'reverse') return
  const isComing = status === 'forward'
  barrier.animate([{ opacity: 0, offset: isComing ? 0 : 1 }], {
    duration: timeOf(transition, status),
    fill: isComing ? 'none' : 'forwards',
  })
  move(node, node.host.querySelector<HTMLElement>(':scope > [data-moves]') ?? node.host)
}

/** What lies beneath can take the focus only once the whole commit has been applied. */
function giveFocusBack(node: ScreenNode): void {
  const { focusBefore } = parts.get(node)!
  parts.get(node)!.focusBefore = null
  if (!(focusBefore instanceof HTMLElement)) return
  queueMicrotask(() => {
    const { activeElement } = document
    const isFree = !activeElement || activeElement === document.body || node.dom.contains(activeElement)
    if (isFree && focusBefore.isConnected) focusBefore.focus({ preventScroll: true })
  })
}
