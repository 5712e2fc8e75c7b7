/*
 * Hands the `ConnectivityCubit` it is given to the views below under `connectivityKey`; it neither
 * makes nor closes the cubit, whose life is up to the caller.
 */
import type { ReactNode } from 'react'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import { Inherited, inheritedKey } from '#toolkit/tree/inherited.tsx'

/** Where views find what is known about connectivity. */
export const connectivityKey = inheritedKey<ConnectivityCubit>('connectivity')

export function ConnectivityScope({
  controller,
  children,
}: {
  controller: ConnectivityCubit
  children?: ReactNode
}) {
  return (
    <Inherited of={connectivityKey} value={controller}>
      {children}
    </Inherited>
  )
}
