/*
 * Keeps the causes of waiting synchronisations in memory and adds a record to `SyncRecords.app` at
 * each step. Causes come in through `defer` or `queueWhileRunning`, and `start` gathers them into
 * one run. The run it returns goes to `end`, `endWithError` or `cancel`, which write the outcome
 * and the time taken.
 */
import { clock } from '#common/clock.ts'
import { TaskFailure, type TaskResult, TaskSuccess } from '#src/tasks/task_result.ts'
import type { SyncCause, SyncOutcome } from './sync_cause.ts'
import { SyncRecord, SyncRecords } from './sync_records.ts'

/** A run under way. */
export class SyncRun {
  readonly record: SyncRecord
  readonly #start = clock.elapsed()

  constructor(record: SyncRecord) {
    this.record = record
  }

  get elapsed(): number {
    return clock.elapsed() - this.#start
  }
}

/** Remembers why synchronisations are due, and writes down what becomes of them. */
export class SyncJournal {
  /** Those of all wishes that wait for a run. */
  readonly #pending = new Set<SyncCause>()
  /** Those among them that wait for the end of a hold. */
  readonly #deferred = new Set<SyncCause>()

  /**
   * A copy, so that a set handed out earlier doesn't empty when a run starts.
   */
  get pendingCauses(): Set<SyncCause> {
    return new Set(this.#pending)
  }

  get hasDeferred(): boolean {
    return this.#deferred.size > 0
  }

  /**
   * Empties only the deferred ones. The causes stay pending until `start`, so the next run names
   * them in any case.
   */
  takeDeferred(): Set<SyncCause> {
    const causes = new Set(this.#deferred)
    this.#deferred.clear()
    return causes
  }

  defer(causes: ReadonlySet<SyncCause>): void {
    for (const cause of causes) this.#deferred.add(cause)
    this.#hold(causes, 'deferred')
  }

  queueWhileRunning(causes: ReadonlySet<SyncCause>): void {
    this.#hold(causes, 'queuedWhileRunning')
  }

  /** The run serves everything that waits. */
  start(causes: ReadonlySet<SyncCause>): SyncRun {
    // Made before the sets are cleared, or the record would lack the causes that waited.
    const record = SyncRecord.now([...this.#pending, ...causes], 'running')
    this.#pending.clear()
    this.#deferred.clear()
    SyncRecords.app.add(record)
    return new SyncRun(record)
  }

  end({ record, elapsed }: SyncRun, result: TaskResult | undefined): void {
    // A missing result counts as failed too, but then without the text of an error.
    const outcome = result instanceof TaskSuccess ? 'succeeded' : 'failed'
    SyncRecords.app.add(
      record.ended(outcome, elapsed, result instanceof TaskFailure ? result.error : undefined),
    )
  }

  endWithError({ record, elapsed }: SyncRun, error: unknown): void {
    SyncRecords.app.add(record.ended('failed', elapsed, String(error)))
  }

  cancel({ record, elapsed }: SyncRun): void {
    SyncRecords.app.add(record.ended('cancelled', elapsed))
  }

  #hold(causes: ReadonlySet<SyncCause>, outcome: SyncOutcome): void {
    for (const cause of causes) this.#pending.add(cause)
    SyncRecords.app.add(SyncRecord.now(causes, outcome))
  }
}
