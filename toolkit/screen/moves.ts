import type { Curve } from '../curves.ts'
import { type Transition, type TransitionProps, timeOf } from '../transitions.ts'
import type { ScreenNode } from './nodes.ts'

export const easingOf = (curve: Curve = 'linear') =>
  curve === 'linear' ? curve : `cubic-bezier(${curve.join()})`

const lessMotion = matchMedia('(prefers-reduced-motion: reduce)')

/** Whether things that move make this person sick: they fade in their place, or are there at once. */
export const isCalm = (): boolean => lessMotion.matches

const lengthOf = (value: number | string = 0) => (typeof value === 'number' ? `${value}px` : value)

function keyframeOf(away: Transition['away'], offset: 0 | 1): Keyframe {
  const { opacity, translateX, translateY, scale, blur, progress } = away
  const keyframe: Keyframe = { offset }
  if (blur !== undefined) keyframe.filter = `blur(${blur}px)`
  if (progress !== undefined) keyframe['--progress'] = progress
  if (opacity !== undefined) keyframe.opacity = opacity
  if (scale !== undefined) keyframe.scale = scale
  if (translateX !== undefined || translateY !== undefined) {
    keyframe.translate = `${lengthOf(translateX)} ${lengthOf(translateY)}`
  }
  return keyframe
}

/**
 * Browsers blur only all around. A drawing's filter can do it sideways, but has no values in between, so each step has
 * one of its own.
 */
function blurXSteps(most: number, isComing: boolean): Keyframe[] {
  const steps = Math.ceil(most)
  return Array.from({ length: steps + 1 }, (_, step) => {
    const offset = step / steps
    return { offset, filter: blurXFilter(Math.round(most * (isComing ? 1 - offset : offset))) }
  })
}

const blurFilters = new Map<number, string>()

function blurXFilter(pixels: number): string {
  if (pixels === 0) return 'none'
  const known = blurFilters.get(pixels)
  if (known) return known
  const name = `blur-x-${pixels}`
  const filter =
    `<filter id="${name}" x="-100%" width="300%" color-interpolation-filters="sRGB">` +
    `<feGaussianBlur stdDeviation="${pixels} 0"/></filter>`
  const svg = `<svg width="0" height="0" style="position: absolute">${filter}</svg>`
  document.body.insertAdjacentHTML('beforeend', svg)
  blurFilters.set(pixels, `url(#${name})`)
  return `url(#${name})`
}

/** What has left keeps its last look until it is taken away. */
const departures = new WeakMap<ScreenNode, Animation>()

const isSafari = navigator.vendor.startsWith('Apple')

/**
 * Safari keeps what has moved, and all that once stood around it, as long as its motion has a timeline. Chromium does so
 * when it has none.
 */
function letGo(motion: Animation | undefined): void {
  // Older ones can't take it away, and don't mind this.
  if (isSafari && motion) Reflect.set(motion, 'timeline', null)
}

/** Called when the element goes. */
export const endMove = (node: ScreenNode): void => letGo(departures.get(node))

/**
 * Takes `dom` through the transition that the element is given, and tells the phone when it is there. It sets out from
 * how it looks now, so that leaving may begin while it is still coming or in a person's hand.
 */
export function move(node: ScreenNode, dom: HTMLElement): void {
  const { transition, status } = node.props as unknown as TransitionProps
  if (status !== 'forward' && status !== 'reverse') return
  const isComing = status === 'forward'
  const { away, leaveAway = away, curve, leaveCurve = curve } = transition
  const usual = isComing ? away : leaveAway
  const look = isCalm() ? { opacity: usual.opacity ?? 0 } : usual
  const blurred = look.blurX ? blurXSteps(look.blurX, isComing) : []
  const keyframes = [...blurred, keyframeOf(look, isComing ? 0 : 1)].sort((a, b) => a.offset! - b.offset!)
  const motion = dom.animate(keyframes, {
    duration: timeOf(transition, status),
    easing: easingOf(isComing ? curve : leaveCurve),
    fill: isComing ? 'none' : 'forwards',
  })
  if (!isComing) departures.set(node, motion)
  motion.onfinish = () => {
    if (isComing) letGo(motion)
    node.emit('onMoved', status)
  }
}
