import { type Observable, Subject } from 'rxjs'
import { clock } from '#common/clock.ts'
import { type SyncCause, type SyncOutcome, syncCauses, syncOutcomes } from './sync_cause.ts'

let lastId = 0

/** What the journal says of one wish to synchronise, or of one run. */
export class SyncRecord {
  /** The end of a run has that of its beginning. */
  readonly id: number
  readonly causes: ReadonlySet<SyncCause>
  readonly outcome: SyncOutcome
  /** For the end of a run too, when it began. */
  readonly at: Date
  /** Milliseconds, at the end of a run. */
  readonly duration: number | undefined
  readonly error: string | undefined

  private constructor(fields: Pick<SyncRecord, 'id' | 'causes' | 'outcome' | 'at'> & Partial<SyncRecord>) {
    this.id = fields.id
    this.causes = fields.causes
    this.outcome = fields.outcome
    this.at = fields.at
    this.duration = fields.duration
    this.error = fields.error
  }

  static now(causes: Iterable<SyncCause>, outcome: SyncOutcome): SyncRecord {
    return new SyncRecord({ id: ++lastId, causes: new Set(causes), outcome, at: new Date(clock.now()) })
  }

  ended(outcome: SyncOutcome, duration: number, error?: string): SyncRecord {
    const { id, causes, at } = this
    return new SyncRecord({ id, causes, at, outcome, duration, ...(error !== undefined && { error }) })
  }

  toJson() {
    const { id, causes, outcome, at, duration, error } = this
    return {
      id,
      causes: [...causes].map(cause => syncCauses[cause]),
      outcome: syncOutcomes[outcome],
      at: at.toISOString(),
      duration_ms: duration === undefined ? null : Math.trunc(duration),
      error: error ?? null,
    }
  }
}

/** All records of the application, for whoever listens when they are made. */
export class SyncRecords {
  static readonly app = new SyncRecords()
  readonly #records = new Subject<SyncRecord>()
  readonly stream: Observable<SyncRecord> = this.#records.asObservable()

  add(record: SyncRecord): void {
    this.#records.next(record)
  }
}
