/**
 * How far the lines of a long list reach: those that have been seen as they were measured, all others as estimated.
 * A line is a row of a list, or of a grid with all its columns. However many there are, nothing here goes through all.
 */
export class LineExtents {
  #count = 0
  /** For all lines that nobody has measured. */
  estimate: number
  readonly #measured = new Map<number, number>()
  /**
   * Sums of what was measured, and how many lines that are, as binary indexed trees: the entry at `i`, counted from 1,
   * has those of as many lines up to there as the lowest bit of `i` says.
   */
  #sums = new Float64Array(0)
  #counts = new Int32Array(0)

  constructor(estimate: number) {
    this.estimate = estimate
  }

  get count(): number {
    return this.#count
  }

  set count(count: number) {
    this.#count = count
    if (this.#measured.size > 0) this.#makeRoom()
  }

  #makeRoom(): void {
    if (this.count < this.#sums.length) return
    this.#sums = new Float64Array(this.count * 2)
    this.#counts = new Int32Array(this.count * 2)
    for (const [line, extent] of this.#measured) this.#add(line, extent, 1)
  }

  /** Says whether the line had another extent when it was measured before. */
  measure(line: number, extent: number): boolean {
    const before = this.#measured.get(line)
    if (line >= this.count || before === extent) return false
    this.#makeRoom()
    this.#measured.set(line, extent)
    this.#add(line, extent - (before ?? 0), before === undefined ? 1 : 0)
    return before !== undefined
  }

  #add(line: number, extent: number, count: number): void {
    for (let place = line + 1; place < this.#sums.length; place += place & -place) {
      this.#sums[place]! += extent
      this.#counts[place]! += count
    }
  }

  /** Forgets what was measured from this line on. */
  forget(from = 0): void {
    for (const [line, extent] of this.#measured) {
      if (line < from) continue
      this.#measured.delete(line)
      this.#add(line, -extent, -1)
    }
  }

  /** Takes the middle one of these for typical of all lines that nobody has measured. */
  estimateBy(extents: readonly number[]): void {
    this.estimate = extents.toSorted((a, b) => a - b)[extents.length >> 1] ?? this.estimate
  }

  areMeasuredBefore(line: number): boolean {
    let measured = 0
    for (let place = line; place > 0; place -= place & -place) measured += this.#counts[place] ?? 0
    return measured === line
  }

  /** Where the line begins; for the line after the last one, the whole length. */
  startOf(line: number): number {
    const lines = Math.max(0, Math.min(line, this.count))
    let sum = 0
    let measured = 0
    if (this.#measured.size > 0) {
      for (let place = lines; place > 0; place -= place & -place) {
        sum += this.#sums[place]!
        measured += this.#counts[place]!
      }
    }
    return sum + (lines - measured) * this.estimate
  }

  /** The line at this place, the nearest one beyond the ends. */
  lineAt(place: number): number {
    let low = 0
    let high = Math.max(0, this.count - 1)
    while (low < high) {
      const middle = (low + high) >> 1
      if (this.startOf(middle + 1) > place) high = middle
      else low = middle + 1
    }
    return low
  }
}
