/** What holds for a control at the moment. `selected` also stands for "on" and "checked". */
export type StateFlag = 'disabled' | 'selected' | 'pressed' | 'focused' | 'hovered' | 'dragged'
export type StateFlags = ReadonlySet<StateFlag>

/** A value that depends on the state of a control. */
export type StateProperty<T> = (states: StateFlags) => T

export const noFlags: StateFlags = new Set()

export const always =
  <T>(value: T): StateProperty<T> =>
  () =>
    value

/** The value of the first flag that holds and has one, in the order in which they are written; else that of none. */
export function byState<T>(values: { [F in StateFlag]?: T }, otherwise: T): StateProperty<T> {
  const cases = Object.entries(values) as [StateFlag, T | undefined][]
  return states => cases.find(([flag, value]) => value !== undefined && states.has(flag))?.[1] ?? otherwise
}
