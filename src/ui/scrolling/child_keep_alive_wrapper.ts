import type { ReactNode } from 'react'
import { useStaysBuilt } from '#toolkit/views/lazy_list.tsx'

/** An item of a long list that stays as it is when it is scrolled away. */
export function ChildKeepAliveWrapper({ children }: { children?: ReactNode }): ReactNode {
  useStaysBuilt()
  return children
}
