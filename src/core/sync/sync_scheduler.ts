import type { SyncCause } from './sync_cause.ts'
import { SyncHold } from './sync_hold.ts'
import type { SyncJournal } from './sync_journal.ts'
import { SyncRunGate } from './sync_run_gate.ts'
import type { SyncResult } from './waiting_syncs.ts'

interface SyncRunner {
  readonly isShuttingDown: () => boolean
  readonly run: (causes: ReadonlySet<SyncCause>) => Promise<SyncResult>
  readonly ended: () => void
}

/** Makes as few runs as it can of all the wishes to synchronise, and never two at once. */
export class SyncScheduler {
  readonly #journal: SyncJournal
  readonly #runner: SyncRunner
  readonly #hold = new SyncHold()
  readonly #gate = new SyncRunGate()

  constructor(journal: SyncJournal, runner: SyncRunner) {
    this.#journal = journal
    this.#runner = runner
  }

  get isRunning(): boolean {
    return this.#gate.isRunning
  }

  /** Gives the result of the run that serves these causes, which may have to wait for their turn more than once. */
  async sync(causes: ReadonlySet<SyncCause>): Promise<SyncResult> {
    const { run, ended, isShuttingDown } = this.#runner
    if (isShuttingDown()) return undefined
    if (this.#hold.isHolding) {
      this.#journal.defer(causes)
      return this.#hold.waitForRelease()
    }
    if (this.#gate.isRunning) {
      this.#journal.queueWhileRunning(causes)
      return this.#gate.waitForFollowUp()
    }
    return this.#gate.run({
      run: () => run(causes),
      followUp: () => this.sync(this.#journal.pendingCauses),
      ended,
    })
  }

  hold(): void {
    this.#hold.hold(async () =>
      this.#journal.hasDeferred ? this.sync(this.#journal.takeDeferred()) : undefined,
    )
  }
}
