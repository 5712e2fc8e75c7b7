import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { z } from 'zod'
import { clock, type Timer } from '#common/clock.ts'
import { reportFailure } from '#common/failures.ts'

/** Readable only for its owner, since keys and tokens are in it, and never half written. */
function writeWhole(file: string, value: unknown): void {
  try {
    mkdirSync(dirname(file), { recursive: true, mode: 0o700 })
    writeFileSync(`${file}.new`, JSON.stringify(value), { mode: 0o600 })
    renameSync(`${file}.new`, file)
  } catch (error) {
    reportFailure(error, `Writing ${file}`)
  }
}

/** A value that outlives the process where there is a folder for it, written soon after each change. */
export class Stored<T> {
  readonly value: T
  readonly #file: string | undefined
  #timer: Timer | undefined

  constructor(folder: string | undefined, name: string, schema: z.ZodType<T>, initial: () => T) {
    this.#file = folder && join(folder, `${name}.json`)
    this.value = this.#read(schema) ?? initial()
  }

  changed(): void {
    if (this.#file && !this.#timer) this.#timer = clock.after(300, () => this.flush())
  }

  flush(): void {
    if (!this.#timer || !this.#file) return
    this.#timer.cancel()
    this.#timer = undefined
    writeWhole(this.#file, this.value)
  }

  #read(schema: z.ZodType<T>): T | undefined {
    if (!this.#file) return undefined
    let text: string
    try {
      text = readFileSync(this.#file, 'utf8')
    } catch {
      return undefined
    }
    try {
      return schema.parse(JSON.parse(text))
    } catch (error) {
      // Kept aside for whoever wants to know what was in it.
      reportFailure(error, `Reading ${this.#file}`)
      renameSync(this.#file, `${this.#file}.unreadable`)
      return undefined
    }
  }
}
