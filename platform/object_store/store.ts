import { mkdirSync, realpathSync } from 'node:fs'
import { Box } from './box.ts'
import { ChangeHub } from './changes.ts'
import type { Connection } from './connection.ts'
import { hasDamageNote, openDataFile } from './data_file.ts'
import { EntityTable } from './entity_table.ts'
import { DamagedStoreError, StoreAlreadyOpenError, StoreError, StoreNotOpenError } from './errors.ts'
import type { EntityClass, StoreModel } from './model.ts'
import { Presence } from './presence.ts'
import { applyModel, checkSameModel } from './schema.ts'
import { Session } from './session.ts'

export interface StoreOptions {
  /** In kilobytes. A write that would go beyond it fails. */
  maximumSize?: number
}

/**
 * One thread's handle on a database of records in a directory. Everything is synchronous; other threads attach to the
 * same directory. Writers take turns, so a thread that writes much commits about every 2,000 records.
 */
export class Store {
  readonly directory: string
  readonly #presence: Presence
  readonly #connection: Connection
  readonly #session: Session
  readonly #boxes = new Map<EntityClass<object>, Box<object>>()

  /**
   * Opens or creates the store. Fails when any thread has it open, when the file contradicts the model, and when a part of it
   * could not be read the last time.
   */
  static open(directory: string, model: StoreModel, options: StoreOptions = {}): Store {
    mkdirSync(directory, { recursive: true })
    return new Store(directory, model, options, open)
  }

  /** Another handle on a store that some thread has open. */
  static attach(directory: string, model: StoreModel, options: StoreOptions = {}): Store {
    if (!Store.isOpen(directory)) throw new StoreNotOpenError(`No store is open in ${directory}`)
    return new Store(directory, model, options, attach)
  }

  /** Whether any thread has a store open there. */
  static isOpen(directory: string): boolean {
    return Presence.isAnybodyIn(directory)
  }

  private constructor(directory: string, model: StoreModel, options: StoreOptions, enter: typeof open) {
    this.directory = realpathSync(directory)
    const connection = openDataFile(this.directory, options.maximumSize)
    this.#presence = new Presence(this.directory)
    try {
      enter(connection, model, this.#presence, this.directory)
    } catch (error) {
      this.#presence.leave()
      connection.close()
      throw error
    }
    this.#connection = connection
    const hub = ChangeHub.join(this.directory)
    this.#session = new Session(connection, hub)
    for (const entity of model.entities) {
      this.#boxes.set(entity.type, new Box(this, new EntityTable(entity, this.#session, hub, this)))
    }
  }

  /** Whether all of its file can be read. Looks at every page, which takes its time. */
  isWhole(): boolean {
    return this.#connection.isWhole()
  }

  get isClosed(): boolean {
    return this.#session.isClosed
  }

  /** Ends this handle; those of others stay open. */
  close(): void {
    if (this.isClosed) return
    this.#session.close()
    this.#presence.leave()
  }

  box<T extends object>(type: EntityClass<T>): Box<T> {
    const box = this.#boxes.get(type)
    if (!box) throw new StoreError(`${type.name} is no entity of this store`)
    return box as unknown as Box<T>
  }

  /**
   * Runs a synchronous function. The writes of a write transaction become visible to others together when it returns;
   * when it throws there are none. The reads of a read transaction all see the same state.
   */
  runInTransaction<R>(mode: 'read' | 'write', action: () => R): R {
    return mode === 'write' ? this.#session.write(action) : this.#session.read(action)
  }

  /** Resolves when every put queued so far has been written. */
  async awaitQueueCompletion(): Promise<void> {
    this.#session.finishQueue()
  }
}

function open(connection: Connection, model: StoreModel, presence: Presence, directory: string): void {
  // The write lock also keeps two threads from opening at the same time.
  connection.beginWrite()
  try {
    if (Presence.isAnybodyIn(directory)) throw new StoreAlreadyOpenError(`${directory} is open already`)
    if (hasDamageNote(directory)) throw new DamagedStoreError(`A part of ${directory} can't be read`)
    applyModel(connection, model)
    presence.enter()
    connection.commitWrite()
  } catch (error) {
    connection.rollBack()
    throw error
  }
}

function attach(connection: Connection, model: StoreModel, presence: Presence): void {
  presence.enter()
  checkSameModel(connection, model)
}
