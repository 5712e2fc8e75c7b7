import type { ReactNode } from 'react'
import { useValue } from '#toolkit/tree/follow.ts'
import { ConnectivityScope } from '../connectivity_scope.tsx'
import type { ConnectivityRootStarts } from './root_starts.ts'

/** Gives the views below what is known about connectivity, whichever start is the latest. */
export function ConnectivityRootScope({
  starts,
  children,
}: {
  starts: ConnectivityRootStarts
  children?: ReactNode
}) {
  return <ConnectivityScope controller={useValue(starts.controller)}>{children}</ConnectivityScope>
}
