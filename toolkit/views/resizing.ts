import type { ReactNode } from 'react'
import type { Alignment } from '../anchor.ts'
import { type ElementProps, element } from './basic.ts'

export interface ResizingProps extends ElementProps {
  children?: ReactNode
  /**
   * The sides that go over to the new size of the content, in the time and curve of `motion`. It must not stretch along
   * them: its width with `alignSelf`, its height as a child of a column that isn't flexible.
   */
  resizes?: 'height' | 'width' | 'both' | 'none'
  /** It takes only so much of its own height or width as its `progress` says, and cuts the rest. */
  unfolds?: 'height' | 'width'
  /** What of the content stays in its place meanwhile; 'topStart' unless told otherwise. */
  anchor?: Alignment
}

/** A column as large as its content that takes its time to become so. Margins belong on a view around it. */
export const Resizing = element<ResizingProps>('resizing')
