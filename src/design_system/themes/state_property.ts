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
