import type { Loop, Motion, ScrollProgress } from '../motion.ts'
import type { Json, WireProps } from '../protocol.ts'
import { easingOf, endMove, isCalm } from './moves.ts'
import { afterCommit, type ScreenNode } from './nodes.ts'
import { followScroll } from './scroll.ts'
import { classOf, cssNameOf } from './style_sheet.ts'

/** The number from which styles are worked out; it is known to all elements below the one that sets it. */
export const progressName = '--progress'
CSS.registerProperty({ name: progressName, syntax: '<number>', inherits: true, initialValue: '1' })

interface Moved {
  /** What `className` stands for. */
  style?: Json
  motion?: Json
  className: string
  /** The properties that its last style named, since what a new one leaves out moves too. */
  names: string[]
  /** Counts its motions. */
  count: number
  loop?: Animation
  unfollow?: () => void
}
const moved = new WeakMap<ScreenNode, Moved>()

function movedOf(node: ScreenNode): Moved {
  const own = moved.get(node) ?? { className: '', names: [], count: 0 }
  moved.set(node, own)
  return own
}

const motionOf = ({ props }: ScreenNode) => props.motion as unknown as Motion | undefined

const fades = /opacity|color|filter/

/** The class by which the browser moves the element to the style that it is being given. */
export function motionClass(node: ScreenNode): string {
  const { style, motion, scrollProgress } = node.props
  const own = movedOf(node)
  if (own.style === style && own.motion === motion) return own.className
  const names = Object.keys((style ?? {}) as WireProps).map(cssNameOf)
  if (scrollProgress) names.push(progressName)
  const { duration, curve, delay = 0 } = motionOf(node)!
  const moving = [...new Set([...own.names, ...names])].filter(name => !isCalm() || fades.test(name))
  const className = classOf({
    transitionProperty: moving.sort().join() || 'none',
    transitionDuration: `${duration}ms`,
    transitionTimingFunction: easingOf(curve),
    transitionDelay: `${delay}ms`,
  })
  Object.assign(own, { style, motion, names, className })
  return className
}

export function updateMotion(node: ScreenNode, changed: WireProps): void {
  if ('loop' in changed) runLoop(node, node.props.loop as Loop | undefined)
  if ('scrollProgress' in changed) followScroller(node)
  const motion = motionOf(node)
  if (!motion || !('style' in changed)) return
  if (motion.from && !node.dom.isConnected) appear(node)
  if (node.props.onMotionEnd) afterCommit(() => void tellEnd(node))
}

/** Called when the element goes. */
export function endMotion(node: ScreenNode): void {
  const own = moved.get(node)
  endMove(node)
  own?.unfollow?.()
  // The document keeps what moves forever, and all that once stood around it. Firefox does so, too, with what ends while
  // it is still there.
  const loop = own?.loop
  if (loop) afterCommit(() => loop.cancel())
}

// — Appearing —

let appearing: ScreenNode[] = []

function appear(node: ScreenNode): void {
  if (appearing.push(node) === 1) afterCommit(startAppearing)
}

/** The browser moves only what it has seen in another style before. */
function startAppearing(): void {
  const nodes = appearing
  appearing = []
  const from = (node: ScreenNode) =>
    classOf({ ...motionOf(node)!.from, transitionProperty: 'none' } as WireProps, 'coming')
  const tops = nodes.map(({ dom }) => dom.getBoundingClientRect().top)
  for (const node of nodes) node.dom.classList.add(from(node))
  document.body.getBoundingClientRect()
  nodes.forEach((node, index) => {
    const { duration, slowing } = motionOf(node)!
    node.dom.classList.remove(from(node))
    if (!slowing) return
    const time = duration * (1 + Math.max(0, tops[index]!) / innerHeight) ** slowing
    node.dom.style.transitionDuration = `${Math.trunc(time)}ms`
    void motionsOf(node).then(() => node.dom.style.removeProperty('transition-duration'))
  })
}

const motionsOf = ({ dom }: ScreenNode) =>
  Promise.allSettled(
    dom.getAnimations().flatMap(motion => (motion instanceof CSSTransition ? [motion.finished] : [])),
  )

async function tellEnd(node: ScreenNode): Promise<void> {
  const own = movedOf(node)
  const count = ++own.count
  await motionsOf(node)
  if (own.count === count) node.emit('onMotionEnd', node.props.motionNumber)
}

// — Loops —

function runLoop(node: ScreenNode, loop: Loop | undefined): void {
  const own = movedOf(node)
  const before = own.loop
  if (!loop) {
    before?.cancel()
    own.loop = undefined
    return
  }
  const { duration, curve, steps = 1, alternates, rounds, isRunning = true } = loop
  const keyframes = Array.from({ length: steps + 1 }, (_, step) => ({
    [progressName]: step / steps,
    easing: easingOf(curve),
  }))
  const timing: OptionalEffectTiming = {
    duration,
    iterations: rounds ?? Number.POSITIVE_INFINITY,
    direction: alternates ? 'alternate' : 'normal',
  }
  if (before) {
    const effect = before.effect as KeyframeEffect
    effect.setKeyframes(keyframes)
    effect.updateTiming(timing)
  }
  own.loop = before ?? node.dom.animate(keyframes, timing)
  if (isRunning) own.loop.play()
  else own.loop.pause()
}

// — Scrollers —

function followScroller(node: ScreenNode): void {
  const own = movedOf(node)
  own.unfollow?.()
  own.unfollow = undefined
  const follow = node.props.scrollProgress as ScrollProgress | undefined
  if (!follow) {
    node.dom.style.removeProperty(progressName)
    return
  }
  const { by, from = 0, to, inPages, without = 0 } = follow
  own.unfollow = followScroll(by, state => {
    const place = inPages ? state?.page : state?.offset
    const progress = place === undefined ? without : Math.min(1, Math.max(0, (place - from) / (to - from)))
    node.dom.style.setProperty(progressName, String(progress))
  })
}
