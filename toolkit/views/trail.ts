import type { ReactNode } from 'react'
import type { Curve } from '../curves.ts'
import { type ElementProps, element } from './basic.ts'

export interface TrailProps extends ElementProps {
  children?: ReactNode
  /** Changes whenever the view may stand elsewhere. */
  place: string
  /** Shorter ways leave no trail. */
  least: number
  /** Copies for each pixel of the way. */
  density: number
  /** How much the copy at the old place is blurred, in pixels; the one at the new place is sharp. */
  blur: number
  /** Of the whole trail at its beginning; the copy at the old place has `faintest` of that. */
  opacity: number
  faintest: number
  /** Milliseconds until it has faded. */
  duration: number
  curve?: Curve
  isEnabled?: boolean
}

/** A view that leaves a fading trail from its old place to its new one when it jumps. */
export const Trail = element<TrailProps>('trail')
