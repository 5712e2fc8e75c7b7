import type { ReactNode } from 'react'
import { type ElementProps, element } from './basic.ts'

/** Room below the content, and none at all where the content has no height. */
export const InsetBelow = element<ElementProps & { inset: number; children?: ReactNode }>('inset_below')
