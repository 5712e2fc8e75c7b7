import { Subject } from 'rxjs'
import { clock, withTimeout } from '#common/clock.ts'
import { isEqual } from '#common/equality.ts'
import { unawaited } from '#common/failures.ts'
import type { RowData } from '#platform/car/carplay_api.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { ShelfName } from './shelves.ts'

const log = Loggers.carPlayV2

type Rows = readonly RowData[]
type Reads = ReadonlyMap<ShelfName, ShelfRead>

// In milliseconds from the moment when a shelf was asked for.
/** Then the screen is drawn without it. */
const patience = 5000
/** If no shelf at all has come by then, there is no screen. */
const lastPatience = 8000
/** Then it is of no use for another screen. */
const shelfLife = 60_000

class ShelfRead {
  readonly ended: Promise<void>
  isEnded = false
  /** None when they couldn't be had. */
  rows: Rows | undefined
  readonly #startedAt = clock.elapsed()

  constructor(name: ShelfName, load: () => Promise<Rows>) {
    this.ended = this.#read(name, load)
  }

  get isUsable(): boolean {
    return (!this.isEnded || this.rows !== undefined) && this.#age < shelfLife
  }

  async waitUntil(age: number): Promise<void> {
    await withTimeout(this.ended, age - this.#age).catch(() => {})
  }

  get #age(): number {
    return clock.elapsed() - this.#startedAt
  }

  async #read(name: ShelfName, load: () => Promise<Rows>): Promise<void> {
    try {
      this.rows = await load()
    } catch (error) {
      if (this.#age < patience) log.info(`home: ${name} failed, drawing Home without it: ${error}`)
      else log.fine(`home: late ${name} failed: ${error}`)
    }
    this.isEnded = true
  }
}

/**
 * Reads the shelves of the home screen, none of which holds up the others. A screen is drawn with what a late one had before,
 * and again once it has come; for that one, whatever has been read is good enough.
 */
export class LateShelves {
  readonly arrivals = new Subject<void>()
  /** Of the present screen, until the last one has come. */
  #reads = new Map<ShelfName, ShelfRead>()
  #shown = new Map<ShelfName, Rows>()

  async read(loads: ReadonlyMap<ShelfName, () => Promise<Rows>>): Promise<ReadonlyMap<ShelfName, Rows>> {
    const known = this.#reads
    for (const [name, load] of loads)
      if (!known.get(name)?.isUsable) known.set(name, new ShelfRead(name, load))
    const reads: Reads = new Map([...loads.keys()].map(name => [name, known.get(name)!]))

    await Promise.all([...reads.values()].map(read => read.waitUntil(patience)))
    if (isEmpty(this.#rowsOf(reads)))
      await Promise.all([...reads.values()].map(read => read.waitUntil(lastPatience)))

    const rows = this.#rowsOf(reads)
    const missing = [...reads].filter(([, { isEnded }]) => !isEnded)
    if (known === this.#reads) {
      this.#shown = rows
      if (missing.length === 0) this.#reads = new Map()
      for (const [name, read] of missing) {
        log.info(`home: ${name} missed its budget, drawing Home without it`)
        unawaited(this.#follow(name, read), `a late shelf: ${name}`)
      }
    }
    if (isEmpty(rows) && reads.values().some(read => !read.rows)) {
      const namesOf = (those: typeof missing) => those.map(([name]) => name).join(', ')
      const failed = [...reads].filter(([, read]) => read.isEnded && !read.rows)
      throw new Error(`home: no rows; failed (${namesOf(failed)}), still reading (${namesOf(missing)})`)
    }
    return rows
  }

  /** What they have is others now. */
  refresh(): void {
    this.#reads = new Map()
  }

  /** What they have is somebody else's now. */
  forget(): void {
    this.refresh()
    this.#shown = new Map()
  }

  #rowsOf(reads: Reads): Map<ShelfName, Rows> {
    return new Map(
      [...reads].map(([name, read]) => [name, (read.isEnded ? read.rows : this.#shown.get(name)) ?? []]),
    )
  }

  async #follow(name: ShelfName, read: ShelfRead): Promise<void> {
    await read.ended
    if (this.#reads.get(name) !== read) return
    const rows = read.rows ?? []
    const isNews = !isEqual(rows, this.#shown.get(name) ?? [])
    this.#shown.set(name, rows)
    if (isNews) this.arrivals.next()
  }
}

const isEmpty = (shelves: ReadonlyMap<ShelfName, Rows>): boolean =>
  shelves.values().every(rows => rows.length === 0)
