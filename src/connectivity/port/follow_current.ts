import type { ValueListenable } from '#common/change_notifier.ts'
import { isEqual } from '#common/equality.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'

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
