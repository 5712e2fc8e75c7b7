import type { Curve } from '../curves.ts'
import { type Transition, type TransitionProps, timeOf } from '../transitions.ts'
import type { ScreenNode } from './nodes.ts'

export const easingOf = (curve: Curve = 'linear') =>
  curve === 'linear' ? curve : `cubic-bezier(${curve.join()})`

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
 * Takes `dom` through the transition that the element is given, and tells the phone when it is there. It sets out from
 * how it looks now, so that leaving may begin while it is still coming or in a person's hand.
 */
export function move(node: ScreenNode, dom: HTMLElement): void {
  const { transition, status } = node.props as unknown as TransitionProps
  if (status !== 'forward' && status !== 'reverse') return
  const isComing = status === 'forward'
  const { away, leaveAway = away, curve, leaveCurve = curve } = transition
  const motion = dom.animate([keyframeOf(isComing ? away : leaveAway, isComing ? 0 : 1)], {
    duration: timeOf(transition, status),
    easing: easingOf(isComing ? curve : leaveCurve),
    fill: isComing ? 'none' : 'forwards',
  })
  motion.onfinish = () => node.emit('onMoved', status)
}
