import { isEqual } from '#common/equality.ts'
import { inheritedKey } from '../tree/inherited.tsx'

/**
 * What views leave for those that take their place: scroll offsets, a chosen tab, an entered text. Every route has a
 * store that ends with it.
 */
export class KeptValues {
  #entries: [key: unknown, value: unknown][] = []

  /** Keys are compared by value, so that a list such as `[MyPage, tabId]` makes a fine one. */
  read(key: unknown): unknown {
    return this.#entries.find(([other]) => isEqual(other, key))?.[1]
  }

  /** Writing none removes the value. */
  write(key: unknown, value: unknown): void {
    this.#entries = this.#entries.filter(([other]) => !isEqual(other, key))
    if (value !== undefined) this.#entries.push([key, value])
  }
}

/** The nearest store above: the route's, unless a view between gives another one. */
export const keptValuesKey = inheritedKey<KeptValues>('kept values')
