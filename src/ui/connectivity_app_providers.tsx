import type { ReactNode } from 'react'
import type { ConnectivityAppStart } from '#src/connectivity/launch/connectivity_app_start.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import { useStateOf, useValue } from '#toolkit/tree/follow.ts'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { carried } from '#toolkit/views/carried.tsx'

/** Where views find the connectivity of the application. */
export const appStartKey = carried(inheritedKey<ConnectivityAppStart>('app start'))
/** … and what is known about it, whichever start is the latest. */
export const connectivityKey = carried(inheritedKey<ConnectivityCubit>('connectivity'))

export function ConnectivityAppProviders({
  appStart,
  children,
}: {
  appStart: ConnectivityAppStart
  children?: ReactNode
}) {
  return (
    <Inherited of={appStartKey} value={appStart}>
      <Inherited of={connectivityKey} value={useValue(appStart.starts.controller)}>
        {children}
      </Inherited>
    </Inherited>
  )
}

export function useAppStart(): ConnectivityAppStart {
  const appStart = useInherited(appStartKey)
  if (!appStart) throw new Error('There are no ConnectivityAppProviders above this view')
  return appStart
}

/** What `select` finds in the facts about the connectivity; only when that is something else the view is rendered again. */
export const useConnectivity = <T,>(select: (facts: Facts) => T): T =>
  useStateOf(useInherited(connectivityKey)!, select)
