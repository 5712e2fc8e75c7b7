/** Where values stand on a track that has more room for small ones. */
export class LogarithmicScale {
  readonly #low: number
  readonly #range: number
  readonly #factor: number

  /** The bounds in either order. The larger the factor, the more room have the smallest values. */
  constructor(bounds: readonly [number, number], factor = 1) {
    this.#low = Math.min(...bounds)
    this.#range = Math.max(...bounds) - this.#low
    this.#factor = Math.max(1, factor)
  }

  /** From 0 to 1. */
  placeOf(value: number): number {
    if (this.#range <= 0) return 0
    const part = Math.min(1, Math.max(0, (value - this.#low) / this.#range))
    return Math.log1p(this.#factor * part) / Math.log1p(this.#factor)
  }

  valueAt(place: number): number {
    return this.#low + (this.#range * Math.expm1(place * Math.log1p(this.#factor))) / this.#factor
  }
}
