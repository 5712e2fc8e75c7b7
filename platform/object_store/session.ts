/*
 * Runs the transactions of one connection and keeps what belongs to them in memory: changed
 * entities, last ids and the steps to undo. A session is idle, reading, writing, or gathering
 * queued writes that a microtask commits. Sessions that share a hub see through it which of them
 * is writing, so that queued writes are committed before another one reads or begins to write.
 * Changes are announced only after the commit.
 */
import { reportFailure } from '#common/failures.ts'
import type { ChangeHub } from './changes.ts'
import { type Connection, isDamaged } from './connection.ts'
import { noteDamage } from './data_file.ts'
import { StoreClosedError, StoreError, UniqueViolationError } from './errors.ts'

export type SqlValue = string | number | null | Uint8Array

const uniqueViolation = 2067
/**
 * With 2000 writes queued, the next call commits them and begins a new transaction.
 */
const mostQueued = 2000

/** The transactions of one handle. */
export class Session {
  readonly #connection: Connection
  readonly #hub: ChangeHub
  #isClosed = false
  #transaction: 'none' | 'read' | 'write' | 'queue' = 'none'
  /**
   * The depth of nesting, which names the savepoints; names are used again, so there are few
   * different statements.
   */
  #nested = 0
  #queued = 0
  readonly #changed = new Set<number>()
  /** Undoes in memory what the transaction did there, when it is undone in the file. */
  #undo: (() => void)[] = []
  /**
   * Valid only during one transaction, since others may add records after it.
   */
  readonly #lastIds = new Map<string, number>()
  /** After it SQLite has undone everything, and what came now would be written for itself. */
  #fatalError: unknown

  constructor(connection: Connection, hub: ChangeHub) {
    this.#connection = connection
    this.#hub = hub
  }

  get isClosed(): boolean {
    return this.#isClosed
  }

  /** Inside a write transaction, not only with queued writes to commit. */
  get isWriting(): boolean {
    return this.#transaction === 'write'
  }

  close(): void {
    if (this.#transaction === 'read' || this.#transaction === 'write') {
      throw new StoreError("A store can't be closed inside a transaction")
    }
    // Also throws if the session is closed already. If the commit fails, the session stays open.
    this.finishQueue()
    this.#isClosed = true
    this.#hub.leave()
    this.#connection.close()
  }

  read<R>(action: () => R): R {
    if (this.#transaction === 'read' || this.#transaction === 'write') return synchronous(action())
    // SQLite can't begin a transaction inside the one that the queue holds open.
    this.finishQueue()
    this.#connection.statement('BEGIN').run()
    this.#transaction = 'read'
    try {
      return synchronous(action())
    } finally {
      this.#transaction = 'none'
      this.#connection.statement('COMMIT').run()
    }
  }

  /** An action of one statement needs no savepoint inside another transaction: it is done whole or not at all. */
  write<R>(action: () => R, isOneStatement = false): R {
    if (this.#transaction === 'write') return isOneStatement ? action() : this.#writeNested(action)
    if (this.#transaction === 'read') throw new StoreError("A read transaction can't write")
    this.finishQueue()
    // Outside the try block: if beginning fails, there is nothing to roll back.
    this.#begin('write')
    try {
      // A promise counts as a failure, so what the action did before its first await is rolled
      // back.
      const result = synchronous(action())
      this.#commit()
      return result
    } catch (error) {
      this.#rollBack()
      throw error
    }
  }

  #writeNested<R>(action: () => R): R {
    // With three steps noted before and two added by the action, a failure undoes the fifth, then
    // the fourth, and leaves three to the outer transaction.
    const done = this.#undo.length
    const savepoint = `nested_${++this.#nested}`
    this.#connection.statement(`SAVEPOINT ${savepoint}`).run()
    try {
      const result = synchronous(action())
      this.#connection.statement(`RELEASE ${savepoint}`).run()
      return result
    } catch (error) {
      this.#undoFrom(done)
      // After a fatal error the savepoint is gone, and rolling back to it would fail and hide the
      // first error.
      if (!this.#fatalError) {
        this.#connection.statement(`ROLLBACK TO ${savepoint}`).run()
        // Rolling back to a savepoint leaves it in place, so it must be released too.
        this.#connection.statement(`RELEASE ${savepoint}`).run()
      }
      throw error
    } finally {
      this.#nested--
    }
  }

  /** Writes at once, but commits together with the other queued writes of this go. */
  queue<R>(action: () => R): R {
    // Inside a write this joins the open transaction; inside a read it throws.
    if (this.#transaction === 'read' || this.#transaction === 'write') return this.write(action, true)
    if (this.#queued >= mostQueued) this.finishQueue()
    if (this.#transaction === 'none') {
      this.#begin('queue')
      // Runs once the present synchronous code is done. If the queue was committed before that, it
      // finds nothing to do.
      queueMicrotask(() => {
        try {
          if (!this.#isClosed) this.finishQueue()
        } catch (error) {
          reportFailure(error, 'writing queued records')
        }
      })
    }
    this.#queued++
    try {
      return action()
    } catch (error) {
      // Any other failure leaves the earlier queued writes to be committed.
      if (this.#fatalError) this.#rollBack()
      throw error
    }
  }

  finishQueue(): void {
    this.checkOpen()
    // An explicit write transaction is left alone; only its own call may end it.
    if (this.#transaction !== 'queue') return
    try {
      this.#commit()
    } catch (error) {
      this.#rollBack()
      throw error
    }
  }

  select(sql: string, values: readonly SqlValue[] = []): unknown[][] {
    this.#checkReadable()
    try {
      return this.#connection.statement(sql).all(...values) as unknown as unknown[][]
    } catch (error) {
      throw this.#noted(error)
    }
  }

  selectFirst(sql: string, ...values: SqlValue[]): unknown[] | undefined {
    this.#checkReadable()
    try {
      return this.#connection.statement(sql).get(...values) as unknown as unknown[] | undefined
    } catch (error) {
      throw this.#noted(error)
    }
  }

  /** Inside a write; gives the number of rows removed or written. */
  change(entityId: number, sql: string, values: readonly SqlValue[] = []): number {
    if (this.#fatalError) throw this.#fatalError
    try {
      const { changes } = this.#connection.statement(sql).run(...values)
      if (changes) this.#changed.add(entityId)
      return Number(changes)
    } catch (error) {
      // SQLite has given up the whole transaction by itself. This is kept before the error is
      // sorted, so that later changes and the commit fail with it.
      if (!this.#connection.database.isTransaction) this.#fatalError = error
      if ((error as { errcode?: number }).errcode !== uniqueViolation) throw this.#noted(error)
      throw new UniqueViolationError((error as Error).message, { cause: error })
    }
  }

  /** Inside a write: an id that no record of this table ever had. `undo` runs if nothing comes of it. */
  newId(table: string, undo: () => void): number {
    // SQLite's count is read only once per transaction. If it is 41, the calls give 42, 43 and so
    // on, even before any record is inserted.
    const id = this.#lastId(table) + 1
    this.#lastIds.set(table, id)
    this.#undo.push(undo)
    return id
  }

  /** A record got this id from the application. */
  usedId(table: string, id: number): void {
    const last = this.#lastIds.get(table)
    // Without a last id in memory nothing is needed, as SQLite raises its own count on inserting.
    // With 42 there, 100 makes the next id 101, while 10 changes nothing.
    if (last !== undefined && id > last) this.#lastIds.set(table, id)
  }

  #lastId(table: string): number {
    return (
      this.#lastIds.get(table) ??
      (this.selectFirst('SELECT seq FROM sqlite_sequence WHERE name = ?', table)?.[0] as
        | number
        | undefined) ??
      0
    )
  }

  checkOpen(): void {
    if (this.#isClosed) throw new StoreClosedError('The store is closed')
  }

  #noted(error: unknown): unknown {
    // Gives the error back instead of throwing it, so that the callers' throw stays visible.
    if (isDamaged(error)) noteDamage(this.#hub.directory)
    return error
  }

  #checkReadable(): void {
    this.checkOpen()
    // What this thread has queued it sees at once, through whichever handle.
    const { writer } = this.#hub
    if (writer && writer !== this && !writer.isWriting) writer.finishQueue()
  }

  #begin(transaction: 'write' | 'queue'): void {
    this.checkOpen()
    const other = this.#hub.writer
    if (other?.isWriting) throw new StoreError('Another handle of this thread is inside a write transaction')
    // SQLite lets only one connection write at a time, and the other handle's queue couldn't
    // finish while this thread waits for it.
    other?.finishQueue()
    this.#connection.beginWrite()
    this.#transaction = transaction
    this.#hub.writer = this
  }

  #commit(): void {
    if (this.#fatalError) throw this.#fatalError
    this.#connection.commitWrite()
    // Before the end of the transaction is noted, which empties the set.
    if (this.#changed.size > 0) this.#hub.announce(this.#changed)
    this.#undo = []
    this.#end()
  }

  #rollBack(): void {
    // Memory is put right before the file, so the session is idle again even if the last step
    // throws.
    this.#undoFrom(0)
    this.#end()
    this.#connection.rollBack()
  }

  #end(): void {
    this.#transaction = 'none'
    this.#hub.writer = undefined
    this.#queued = 0
    this.#changed.clear()
    this.#lastIds.clear()
    this.#fatalError = undefined
  }

  #undoFrom(start: number): void {
    // Latest first, and taken off the list, so that no step runs twice.
    for (const undo of this.#undo.splice(start).reverse()) undo()
  }
}

function synchronous<R>(result: R): R {
  if (typeof (result as { then?: unknown } | undefined)?.then === 'function') {
    throw new StoreError('A transaction takes a synchronous function')
  }
  return result
}
