import type { ReactNode } from 'react'
import { type ElementProps, element } from './basic.ts'

export interface FittedProps extends ElementProps {
  children?: ReactNode
  /** 'contain': all of it is seen; 'cover': nothing of the box stays free; 'scale-down': as 'contain', but never larger. */
  by?: 'contain' | 'cover' | 'scale-down'
  /** Which part of the content and of the box lie on each other; the middle unless told otherwise. `x` counts from the start. */
  at?: { x: number; y: number }
}

/** Scales its content to its box, which has a size of its own: the content is laid out as if there were no limit. */
export const Fitted = element<FittedProps>('fitted')

/** Room below the content, and none at all where the content has no height. */
export const InsetBelow = element<ElementProps & { inset: number; children?: ReactNode }>('inset_below')

/** Its children fill two columns in turn. The first one is as wide as its widest child, the second takes the rest. */
export const TwoColumns = element<ElementProps & { children?: ReactNode }>('two_columns')
