import { type ReactNode, useRef, useState } from 'react'
import { reportFailure } from '#common/failures.ts'
import type { TreeElement } from '../tree/tree_element.ts'
import { type ElementProps, element } from './basic.ts'

export interface PullToRefreshProps extends ElementProps {
  /** The scroller that is pulled, and what stands around it. */
  children: ReactNode
  /** The indicator turns until this settles. */
  onRefresh: () => Promise<unknown>
  /** Asked each time a pull begins; without a yes nothing shows. */
  mayRefresh?: () => boolean
  /** How far below the upper edge the indicator turns. */
  distance?: number
  strokeWidth?: number
  color?: string
  backgroundColor?: string
  /** What a screen reader says while it turns. */
  indicatorLabel?: string
}

interface PullElementProps extends Omit<PullToRefreshProps, 'onRefresh' | 'mayRefresh'> {
  isRefreshing: boolean
  onPull: () => void
  onRefresh: () => void
}
const PullElement = element<PullElementProps>('pull_to_refresh')

/** Pulled down from its start, the scroller inside refreshes. */
export function PullToRefresh({ onRefresh, mayRefresh, ...props }: PullToRefreshProps) {
  const own = useRef<TreeElement>(null)
  const [isRefreshing, setRefreshing] = useState(false)
  const refresh = async () => {
    setRefreshing(true)
    try {
      await onRefresh()
    } catch (error) {
      reportFailure(error, 'Refreshing')
    } finally {
      setRefreshing(false)
    }
  }
  return (
    <PullElement
      {...props}
      ref={own}
      isRefreshing={isRefreshing}
      onPull={() => {
        if (mayRefresh?.() ?? true) own.current?.command('allow')
      }}
      onRefresh={refresh}
    />
  )
}
