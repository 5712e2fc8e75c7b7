import { useRef } from 'react'
import { LazyList, type LazyListProps, type LazyRange } from '#toolkit/views/lazy_list.tsx'
import { useRevivedEnteredState } from './revived_page_scroll_offset.tsx'

/**
 * For a list whose rows have several heights. On a page that is built anew, the same ones are seen as before, although
 * nobody has measured those above them. `name` tells the lists of one page apart.
 */
export function useRevivedRows(name: string): Pick<LazyListProps, 'initialRows' | 'onRows'> {
  const rows = useRef<LazyRange>(undefined)
  const initialRows = useRevivedEnteredState(`rows of ${name}`, () => rows.current)
  rows.current ??= initialRows
  return {
    initialRows,
    onRows: latest => {
      rows.current = latest
    },
  }
}

export const RevivedList = ({ name, ...list }: LazyListProps & { name: string }) => (
  <LazyList {...list} {...useRevivedRows(name)} />
)
