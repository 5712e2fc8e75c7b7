import type { ReactNode } from 'react'
import { type ElementProps, element } from './basic.ts'

export interface MarqueeProps extends ElementProps {
  /** In one line. */
  children?: ReactNode
  /** Pixels a second. */
  speed: number
  /** Between the end of the content and its beginning, which follows; at least `fadeEnd`. */
  gap: number
  /** Milliseconds before it first runs. */
  delay: number
  /** Milliseconds that it rests after each run. */
  rest: number
  /** So many pixels at either side fade out, and stay free while it stands still. */
  fadeStart?: number
  fadeEnd?: number
  /** While this is false, content that is too wide stays at its beginning. */
  isRunning?: boolean
}

/** Content that fits stands still in the middle; any wider one passes by, again and again. New content starts anew. */
export const Marquee = element<MarqueeProps>('marquee')
