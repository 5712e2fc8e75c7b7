import { type SyncResult, WaitingSyncs } from './waiting_syncs.ts'

interface GatedRun {
  run(): Promise<SyncResult>
  /** Runs afterwards for all who came meanwhile, if any did. */
  followUp(): Promise<SyncResult>
  ended(): void
}

/** Lets one run through at a time. */
export class SyncRunGate {
  readonly #waiting = new WaitingSyncs()
  #runs = 0

  get isRunning(): boolean {
    return this.#runs > 0
  }

  async run({ run, followUp, ended }: GatedRun): Promise<SyncResult> {
    this.#runs++
    try {
      return await run()
    } finally {
      this.#runs--
      if (!this.isRunning) {
        ended()
        if (this.#waiting.areThere) this.#waiting.serve(followUp)
      }
    }
  }

  waitForFollowUp(): Promise<SyncResult> {
    return this.#waiting.wait()
  }
}
