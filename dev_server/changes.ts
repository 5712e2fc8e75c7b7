import { z } from 'zod'

interface Entry<T> {
  created: number
  changed: number
  value: T
  removed?: boolean
}
export type Entries<T> = Record<string, Entry<T>>

export const entriesSchema = <T>(value: z.ZodType<T>): z.ZodType<Entries<T>> =>
  z.record(
    z.string(),
    z.object({ created: z.number(), changed: z.number(), value, removed: z.boolean().optional() }),
  ) as unknown as z.ZodType<Entries<T>>

export interface Span {
  /** The asker knows everything up to here. */
  known: number
  /** And has been told of the changes up to here, where an answer is given in pieces. */
  told: number
  until: number
}

/**
 * Records by id that remember when they came, changed and went, so that each phone can be told only what is new since
 * its last answer. Removed ones stay behind as a note for phones that haven't heard yet.
 */
export class Changes<T> {
  readonly #entries: Entries<T>
  readonly #next: () => number

  /** `next` counts a change and gives its number; several collections share one count. */
  constructor(entries: Entries<T>, next: () => number) {
    this.#entries = entries
    this.#next = next
  }

  #entry(id: string): Entry<T> | undefined {
    return Object.hasOwn(this.#entries, id) ? this.#entries[id] : undefined
  }

  get(id: string): T | undefined {
    const entry = this.#entry(id)
    return entry && !entry.removed ? entry.value : undefined
  }

  get values(): T[] {
    return Object.values(this.#entries).flatMap(({ value, removed }) => (removed ? [] : [value]))
  }

  set(id: string, value: T): void {
    const changed = this.#next()
    const old = this.#entry(id)
    this.#entries[id] = { created: old && !old.removed ? old.created : changed, changed, value }
  }

  remove(id: string): void {
    const entry = this.#entry(id)
    if (entry && !entry.removed) Object.assign(entry, { changed: this.#next(), removed: true })
  }

  within({ known, told, until }: Span): { added: T[]; updated: T[]; removed: T[] } {
    const result = { added: [] as T[], updated: [] as T[], removed: [] as T[] }
    for (const { created, changed, value, removed } of Object.values(this.#entries)) {
      if (changed <= told || changed > until) continue
      if (removed) result.removed.push(value)
      else if (created > known) result.added.push(value)
      else result.updated.push(value)
    }
    return result
  }
}
