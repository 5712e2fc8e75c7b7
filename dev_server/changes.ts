import { z } from 'zod'

interface Entry<T> {
  created: number
  changed: number
  /** Absent once it has been removed. */
  value?: T
}

/** Counts every change, so that each phone can be told only what is new since its last answer. */
export const changesSchema = <T extends z.ZodType>(value: T) =>
  z.record(
    z.string(),
    z.object({ created: z.number(), changed: z.number(), value: value.optional() }),
  ) as unknown as z.ZodType<Record<string, Entry<z.infer<T>>>>

/** Records by id that remember when they came, changed and went. */
export class Changes<T> {
  readonly #entries: Record<string, Entry<T>>
  readonly #next: () => number

  /** `next` counts one change and gives its number; several collections may share one count. */
  constructor(entries: Record<string, Entry<T>>, next: () => number) {
    this.#entries = entries
    this.#next = next
  }

  get(id: string): T | undefined {
    return Object.hasOwn(this.#entries, id) ? this.#entries[id]?.value : undefined
  }

  has(id: string): boolean {
    return this.get(id) !== undefined
  }

  get values(): T[] {
    return Object.values(this.#entries).flatMap(({ value }) => (value === undefined ? [] : [value]))
  }

  set(id: string, value: T): void {
    const changed = this.#next()
    const old = Object.hasOwn(this.#entries, id) ? this.#entries[id] : undefined
    this.#entries[id] = { created: old?.value === undefined ? changed : old.created, changed, value }
  }

  remove(id: string): void {
    const entry = Object.hasOwn(this.#entries, id) ? this.#entries[id] : undefined
    if (entry?.value !== undefined) this.#entries[id] = { created: entry.created, changed: this.#next() }
  }

  since(revision: number): { added: T[]; updated: T[]; removed: string[] } {
    const added: T[] = []
    const updated: T[] = []
    const removed: string[] = []
    for (const [id, { created, changed, value }] of Object.entries(this.#entries)) {
      if (changed <= revision) continue
      // What came and went in between is told as removed: one phone may have seen it in a partial answer.
      if (value === undefined) removed.push(id)
      else if (created > revision) added.push(value)
      else updated.push(value)
    }
    return { added, updated, removed }
  }
}
