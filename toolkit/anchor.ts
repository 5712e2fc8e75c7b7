/** A corner or the middle of an edge; start and end follow the writing direction. */
export type AnchorPoint = 'topStart' | 'topCenter' | 'topEnd' | 'bottomStart' | 'bottomCenter' | 'bottomEnd'

/** Where something smaller lies in something larger, or what of it stays in its place while it grows. */
export type Alignment = AnchorPoint | 'centerStart' | 'center' | 'centerEnd'

/** Points from a box to what it is about. */
export type Arrow = {
  length: number
  /** At its base. */
  width: number
  color?: string
  /** Between its tip and what it points at. */
  distance: number
}
