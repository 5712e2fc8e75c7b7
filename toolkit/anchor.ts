/** A corner or the middle of an edge; start and end follow the writing direction. */
export type AnchorPoint = 'topStart' | 'topCenter' | 'topEnd' | 'bottomStart' | 'bottomCenter' | 'bottomEnd'

/** Points from a box to what it is about. */
export type Arrow = {
  length: number
  /** At its base. */
  width: number
  color?: string
  /** Between its tip and what it points at. */
  distance: number
}
