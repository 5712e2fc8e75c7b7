import type { ReactNode } from 'react'
import type { Mark, Shape } from '../drawing.ts'
import { type ElementProps, element } from './basic.ts'

export interface DrawingProps extends ElementProps {
  /** From the lowest to the topmost. */
  marks: readonly Mark[]
}

/**
 * Lines, fills and texts in a box. They may reach beyond it. With `motion`, colours go over to new ones, and outlines
 * with as many steps of the same kinds as before go over to their new places.
 */
export const Drawing = element<DrawingProps>('drawing')

/** Shows of its content only what lies within the shape, and takes touches only there. */
export const Clip = element<ElementProps & { shape: Shape; children?: ReactNode }>('clip')

/**
 * Comes tile by tile while its `progress` goes from 0 to 1 for the first time, with so many tiles along its shorter
 * side. Those farthest from the start corner grow first.
 */
export const Tiles = element<ElementProps & { count: number; children?: ReactNode }>('tiles')
