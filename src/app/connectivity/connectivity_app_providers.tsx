/*
 * Puts one `ConnectivityAppStart` into the view tree under `appStartKey` and wraps the children in
 * a `ConnectivityRootScope` fed from its `starts`, so that views below can reach both.
 */
import type { ReactNode } from 'react'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { carried } from '#toolkit/views/carried.tsx'
import type { ConnectivityAppStart } from './connectivity_app_start.ts'
import { ConnectivityRootScope } from './connectivity_root_scope.tsx'

/** Where views find the connectivity of the application. */
export const appStartKey = carried(inheritedKey<ConnectivityAppStart>('app start'))

export function ConnectivityAppProviders({
  appStart,
  children,
}: {
  appStart: ConnectivityAppStart
  children?: ReactNode
}) {
  return (
    <Inherited of={appStartKey} value={appStart}>
      <ConnectivityRootScope starts={appStart.starts}>{children}</ConnectivityRootScope>
    </Inherited>
  )
}

export function useAppStart(): ConnectivityAppStart {
  const appStart = useInherited(appStartKey)
  // Failing here spares callers a check for undefined and shows a misplaced view at once.
  if (!appStart) throw new Error('There are no ConnectivityAppProviders above this view')
  return appStart
}
