/**
 * How far the lines of a long list reach: those that have been seen as they were measured, all others as estimated.
 * A line is a row of a list, or of a grid with all its columns.
 */
export class LineExtents {
  #count = 0
  #estimate: number
  #measured = new Float64Array(0)
  #ends = new Float64Array(0)
  /** Ends before this line are right. */
  #valid = 0

  constructor(estimate: number) {
    this.#estimate = estimate
  }

  get count(): number {
    return this.#count
  }

  set count(count: number) {
    if (count > this.#measured.length) {
      const size = Math.max(count, this.#measured.length * 2)
      const measured = new Float64Array(size).fill(Number.NaN)
      measured.set(this.#measured)
      this.#measured = measured
      this.#ends = new Float64Array(size)
      this.#valid = 0
    }
    this.#count = count
    this.#valid = Math.min(this.#valid, count)
  }

  get estimate(): number {
    return this.#estimate
  }

  /** For all lines that nobody has measured. */
  set estimate(estimate: number) {
    if (estimate === this.#estimate) return
    this.#estimate = estimate
    this.#valid = 0
  }

  /** Says whether that is news. */
  measure(line: number, extent: number): boolean {
    if (line >= this.#count || this.#measured[line] === extent) return false
    this.#measured[line] = extent
    this.#valid = Math.min(this.#valid, line)
    return true
  }

  /** Forgets what was measured, as when the width has changed. */
  forget(): void {
    this.#measured.fill(Number.NaN)
    this.#valid = 0
  }

  /** Where the line begins; for the line after the last one, the whole length. */
  startOf(line: number): number {
    const last = Math.min(line, this.#count)
    if (last <= 0) return 0
    let end = this.#valid > 0 ? this.#ends[this.#valid - 1]! : 0
    for (; this.#valid < last; this.#valid++) {
      const extent = this.#measured[this.#valid]!
      end += Number.isNaN(extent) ? this.#estimate : extent
      this.#ends[this.#valid] = end
    }
    return this.#ends[last - 1]!
  }

  /** The line at this place, the nearest one beyond the ends. */
  lineAt(place: number): number {
    this.startOf(this.#count)
    let low = 0
    let high = Math.max(0, this.#count - 1)
    while (low < high) {
      const middle = (low + high) >> 1
      if (this.#ends[middle]! > place) high = middle
      else low = middle + 1
    }
    return low
  }
}
