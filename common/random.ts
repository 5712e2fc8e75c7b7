import { randomUUID } from 'node:crypto'

/** All chance in the application comes from here, so that a test can repeat it. Keys and secrets do not: see boxes.ts. */
export interface RandomSource {
  /** At least 0 and below 1. */
  next(): number
  /** A version-4 UUID in lower case. */
  uuid(): string
}

export const realRandom: RandomSource = {
  next: Math.random,
  uuid: () => randomUUID(),
}

let current = realRandom

export const random = {
  next: () => current.next(),
  uuid: () => current.uuid(),
  /** A whole number of at least 0 and below `limit`. */
  below: (limit: number) => Math.floor(current.next() * limit),
  /** A new array with the same items in another order. */
  shuffled<T>(items: readonly T[]): T[] {
    const result = [...items]
    for (let last = result.length - 1; last > 0; last--) {
      const other = random.below(last + 1)
      ;[result[last], result[other]] = [result[other] as T, result[last] as T]
    }
    return result
  },
}

export function replaceRandom(next: RandomSource | undefined): void {
  current = next ?? realRandom
}
