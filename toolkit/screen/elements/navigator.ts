import { type TransitionProps, timeOf } from '../../transitions.ts'
import { listenToBack } from '../back.ts'
import { claimGestures, type PanClaim, type Touch } from '../gestures.ts'
import { secondTapWithin } from '../gestures_contest.ts'
import { tappedBefore } from '../gestures_input.ts'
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
  cameAt: number
  /** What had the focus when the route came. */
  focusBefore: Element | null
  /** Whether that could be seen, as when keys move it. */
  wasFocusSeen: boolean
  /** Set while a finger moves the route, and until it has slid to where that left it. */
  isSwiped?: boolean
  slide?: Animation
}
const parts = new WeakMap<ScreenNode, RouteParts>()
const shown = new Set<RouteParts>()
/** When the latest menu, sheet or the like began to go. */
let dialogLeftAt = 0

defineElement('route', {
  tag: 'div',
  host(node) {
    const barrier = node.dom.appendChild(document.createElement('div'))
    barrier.className = 'route-barrier'
    const stage = node.dom.appendChild(document.createElement('div'))
    stage.className = 'route-stage'
    stage.tabIndex = -1
    const focusBefore = document.activeElement
    const wasFocusSeen = focusBefore?.matches(':focus-visible') ?? false
    const own = { barrier, cameAt: performance.now(), focusBefore, wasFocusSeen }
    parts.set(node, own)
    shown.add(own)
    // What has opened a page, or closed a menu, may have been tapped twice: the second tap doesn't mean what lies there now.
    claimGestures(stage, {
      refusesTap: touch => (tappedBefore(touch) ?? Infinity) < Math.max(own.cameAt, dialogLeftAt),
    })
    new MutationObserver(() => letGo(node.dom)).observe(stage, { childList: true })
    return stage
  },
  update(node, changed) {
    const { dom, props } = node
    if ('isCovered' in changed) setAttribute(dom, 'data-covered', props.isCovered)
    if ('isInert' in changed) dom.inert = props.isInert === true
    if ('accessibilityRole' in changed) {
      setAttribute(dom, 'aria-modal', props.accessibilityRole === 'dialog' && 'true')
    }
    if ('swipesBack' in changed) claimSwipe(node)
    if (!dom.isConnected) return
    if ('barrier' in changed || 'onBarrierPress' in changed) showBarrier(node)
    if ('status' in changed) moveRoute(node)
    if (changed.status !== 'reverse') return
    if (props.barrier) dialogLeftAt = performance.now()
    giveFocusBack(node)
  },
  attached(node) {
    nameDialog(node)
    showBarrier(node)
    moveRoute(node)
    if (node.props.status === 'forward' && !node.host.contains(document.activeElement)) {
      node.host.focus({ preventScroll: true })
    }
  },
  removed(node) {
    shown.delete(parts.get(node)!)
    giveFocusBack(node)
  },
})

/** What is taken out of a covered route stays in the browser's memory, with its pictures, until that is laid out again. */
function letGo(route: HTMLElement): void {
  if (!route.hasAttribute('data-covered')) return
  route.style.contentVisibility = 'visible'
  route.getBoundingClientRect()
  route.style.contentVisibility = ''
}

let titles = 0

/** Where nobody has named it, a dialog goes by its first heading, else by its first text, whenever that comes. */
function nameDialog({ dom, host, props }: ScreenNode): void {
  if (props.accessibilityRole !== 'dialog' || props.accessibilityLabel) return
  let title: Element | null = null
  const look = () => {
    if (title?.isConnected) return
    title = host.querySelector('[role=heading]') ?? host.querySelector('.e-text')
    if (title) title.id ||= `title_${++titles}`
    setAttribute(dom, 'aria-labelledby', title?.id)
  }
  look()
  new MutationObserver(look).observe(host, { childList: true, subtree: true })
}

function showBarrier(node: ScreenNode): void {
  const { barrier } = parts.get(node)!
  const look = node.props.barrier as { color?: string; blur?: number } | undefined
  setAttribute(node.dom, 'data-barrier', look !== undefined)
  barrier.hidden = !look
  barrier.style.backgroundColor = look?.color ?? ''
  barrier.style.backdropFilter = look?.blur ? `blur(${look.blur}px)` : ''
  const onTap = () => {
    // Sooner it is the second tap on what has opened the route.
    if (performance.now() - parts.get(node)!.cameAt > secondTapWithin) node.emit('onBarrierPress')
  }
  claimGestures(barrier, node.props.onBarrierPress ? { tap: { onTap } } : undefined)
}

/** The barrier fades while the route, or the part of it that moves by itself, comes and goes in its own way. */
function moveRoute(node: ScreenNode): void {
  const { barrier } = parts.get(node)!
  const { transition, status } = node.props as unknown as TransitionProps
  if (status !== 'forward' && status !== 'reverse') return
  const isComing = status === 'forward'
  if (parts.get(node)!.isSwiped && !isComing) return void slideTo(node, node.dom.clientWidth * signOf(node))
  barrier.animate([{ opacity: 0, offset: isComing ? 0 : 1 }], {
    duration: timeOf(transition, status),
    fill: isComing ? 'none' : 'forwards',
  })
  move(node, node.host.querySelector<HTMLElement>(':scope > [data-moves]') ?? node.host)
}

// — A finger from the edge —

/** Where reading begins, a strip of this width. */
const edgeWidth = 24
/** Pixels a second. */
const throwSpeed = 500

const signOf = ({ dom }: ScreenNode) => (getComputedStyle(dom).direction === 'rtl' ? -1 : 1)

function isFromEdge({ dom }: ScreenNode, { start }: Touch): boolean {
  const { left, right } = dom.getBoundingClientRect()
  return getComputedStyle(dom).direction === 'rtl' ? start.x > right - edgeWidth : start.x < left + edgeWidth
}

/** Half way or thrown it asks the phone, whose guards may refuse; then it goes back to its place. */
function claimSwipe(node: ScreenNode): void {
  let place = 0
  const pan: PanClaim = {
    axis: 'horizontal',
    comesFirst: touch => isFromEdge(node, touch),
    accepts: (way, touch) =>
      node.props.status === 'completed' && isFromEdge(node, touch) && way.x * signOf(node) > 0,
    onStart() {
      place = 0
      parts.get(node)!.isSwiped = true
      setAttribute(node.host, 'data-swiped', true)
      node.emit('onSwipeStart')
    },
    onMove(step) {
      place += step.x
      const shown = Math.max(0, place * signOf(node)) * signOf(node)
      node.host.style.translate = `${shown}px`
    },
    async onEnd({ x }) {
      const speed = x * signOf(node)
      const isFar = place * signOf(node) > node.dom.clientWidth / 2
      if (speed > throwSpeed || (isFar && speed > -throwSpeed)) await node.tell('onSwipedBack')
      if (node.props.status === 'completed') await slideTo(node, 0)
    },
    onCancel: () => void slideTo(node, 0),
  }
  claimGestures(node.dom, node.props.swipesBack ? { pan } : undefined)
}

/** The phone may let it go while it is already on its way back. */
async function slideTo(node: ScreenNode, place: number): Promise<void> {
  const { host } = node
  const own = parts.get(node)!
  const from = getComputedStyle(host).translate
  host.style.translate = `${place}px`
  const motion = host.animate([{ translate: from, offset: 0 }], { duration: 200, easing: 'ease-out' })
  own.slide = motion
  await motion.finished
  if (own.slide !== motion) return
  if (node.props.status === 'reverse') return node.emit('onMoved', 'reverse')
  host.style.translate = ''
  setAttribute(host, 'data-swiped', false)
  own.isSwiped = false
  node.emit('onSwipeEnd')
}

/** What lies beneath can take the focus only once the whole commit has been applied. */
function giveFocusBack(node: ScreenNode): void {
  const { focusBefore, wasFocusSeen: focusVisible } = parts.get(node)!
  parts.get(node)!.focusBefore = null
  if (!(focusBefore instanceof HTMLElement)) return
  queueMicrotask(() => {
    const { activeElement } = document
    const isFree = !activeElement || activeElement === document.body || node.dom.contains(activeElement)
    if (isFree && focusBefore.isConnected) focusBefore.focus({ preventScroll: true, focusVisible })
    // What a menu has opened outlives it, and gives the focus back to where the menu would.
    for (const other of shown) {
      if (node.dom.contains(other.focusBefore))
        Object.assign(other, { focusBefore, wasFocusSeen: focusVisible })
    }
  })
}
