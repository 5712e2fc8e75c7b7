import type { ValueListenable } from '#common/change_notifier.ts'
import { isEqual } from '#common/equality.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'

/** The connectivity of the application may fail to start and be started again, each time with a new controller. */
export interface RootStarts {
  readonly controller: ValueListenable<ConnectivityCubit>
  /** None runs, and another may still come. */
  readonly isRestartPending: boolean
  /** Starts it again if it has failed. */
  retry(): void
  /** Runs on the present controller, or on the next one when that has ended. */
  act(action: (controller: ConnectivityCubit) => void): void
}

/** Hands on the present value and each that takes its place. Gives a function that stops it. */
export function followCurrent<T>(current: ValueListenable<T>, onValue: (value: T) => void): () => void {
  const listener = () => onValue(current.value)
  current.addListener(listener)
  listener()
  return () => current.removeListener(listener)
}

/** For followers of the facts to whom nothing counts before the root has started, but its start does. */
export const startsOrChangesOnceStarted =
  (select: (facts: Facts) => unknown) =>
  (previous: Facts, current: Facts): boolean =>
    previous.rootStarted ? !isEqual(select(previous), select(current)) : current.rootStarted
