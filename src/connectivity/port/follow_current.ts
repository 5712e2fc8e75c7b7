import type { ValueListenable } from '#common/change_notifier.ts'

/** Hands on the present value and each that takes its place. Gives a function that stops it. */
export function followCurrent<T>(current: ValueListenable<T>, onValue: (value: T) => void): () => void {
  const listener = () => onValue(current.value)
  current.addListener(listener)
  listener()
  return () => current.removeListener(listener)
}
