import type { DrellLumoSettingField } from '#src/automation/drell_lumo_settings.ts'
import { Logger } from '#src/logging/logger.ts'

/** A value in a store, whose writing may fail. */
export interface StoredValue<T> {
  read(): T
  write(value: T): Promise<void>
}

interface Pending {
  /** What the setting goes back to. */
  previous: unknown
  inFlight: number
  next: number
  /** The newest change that has reached the store. */
  committed: number
}

export const sectionLogger = Logger.named('DrellLumoServerSection')

/** One change of a setting, which can be taken back. Ends with `complete` or `run`. */
class DrellLumoRollback<T> {
  readonly #stored: StoredValue<T>
  readonly #value: T
  readonly #pending: Pending
  readonly #number: number
  #release: (() => void) | undefined

  constructor(stored: StoredValue<T>, value: T, pending: Pending, release: () => void) {
    this.#stored = stored
    this.#value = value
    this.#pending = pending
    this.#number = pending.next++
    this.#release = release
  }

  /** The change has reached the store. */
  readonly commit = (): void => {
    if (this.#pending.committed >= this.#number) return
    this.#pending.previous = this.#value
    this.#pending.committed = this.#number
  }

  complete(): void {
    this.#release?.()
    this.#release = undefined
  }

  /** Puts the value back that was there before, unless somebody else has changed it since. Says whether it did. */
  async run(): Promise<boolean> {
    try {
      const previous = this.#pending.previous as T
      if (this.#stored.read() !== this.#value || this.#value === previous) return false
      try {
        await this.#stored.write(previous)
      } catch (error) {
        sectionLogger.warning(`Drell server setting rollback not persisted: ${error}`)
      }
      return true
    } finally {
      this.complete()
    }
  }
}

/** Changes of one setting may overlap: all know the last value that was good. */
export class DrellLumoRollbacks {
  readonly #pending = new Map<DrellLumoSettingField, Pending>()

  begin<T>(field: DrellLumoSettingField, stored: StoredValue<T>, value: T): DrellLumoRollback<T> {
    const pending = this.#pending.get(field) ?? {
      previous: stored.read(),
      inFlight: 0,
      next: 0,
      committed: -1,
    }
    pending.inFlight++
    this.#pending.set(field, pending)
    return new DrellLumoRollback(stored, value, pending, () => {
      pending.inFlight--
      if (pending.inFlight === 0) this.#pending.delete(field)
    })
  }
}
