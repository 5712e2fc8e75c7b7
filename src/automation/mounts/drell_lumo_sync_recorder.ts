import type { Subscription } from 'rxjs'
import { clock } from '#common/clock.ts'
import { type SyncRecord, SyncRecords } from '#src/core/sync/sync_records.ts'
import { type DrellLumoRouteMount, ok, type Routes } from '../server/route.ts'

const mostRecords = 50

/** Keeps what becomes of the library's synchronisations while a test runner is there. */
export class DrellLumoSyncRecorder implements DrellLumoRouteMount {
  readonly prefix = '/sync'
  #subscription: Subscription | undefined
  #since = new Date(clock.now())
  #records: SyncRecord[] = []
  #lastSuccess: SyncRecord | undefined

  readonly routes: Routes = {
    '/': { GET: { answer: () => ok(this.#snapshot) } },
    '/reset': {
      POST: {
        slot: 'action',
        answer: () => {
          this.#since = new Date(clock.now())
          this.#records = this.#records.filter(isRunning)
          return ok(this.#snapshot)
        },
      },
    },
  }

  start(): void {
    this.#since = new Date(clock.now())
    this.#subscription = SyncRecords.app.stream.subscribe(record => this.#keep(record))
  }

  stop(): void {
    this.#subscription?.unsubscribe()
    this.#records = []
    this.#lastSuccess = undefined
  }

  /** The end of a run takes the place of its beginning. */
  #keep(record: SyncRecord): void {
    if (record.outcome === 'succeeded') this.#lastSuccess = record
    const known = this.#records.findIndex(({ id }) => id === record.id)
    if (known >= 0) this.#records[known] = record
    else this.#records.push(record)
    if (this.#records.length <= mostRecords) return
    const oldest = this.#records.findIndex(record => !isRunning(record))
    if (oldest >= 0) this.#records.splice(oldest, 1)
  }

  get #snapshot() {
    return {
      since: this.#since,
      running: this.#records.some(isRunning),
      last_success: this.#lastSuccess?.toJson() ?? null,
      syncs: this.#records.map(record => record.toJson()),
    }
  }
}

const isRunning = ({ outcome }: SyncRecord) => outcome === 'running'
