import type { LockoutFacts } from './lockout.ts'

/**
 * Whether the lockout shows that server and application speak different versions, and when another synchronisation is
 * worth a try.
 */
export class SyncMismatch {
  static readonly none = new SyncMismatch()

  /** The last synchronisation said so. */
  readonly isShown: boolean
  /** The user has come back from being offline; the next answer counts. */
  readonly isLifted: boolean
  readonly #wantsRecheck: boolean
  readonly #wantsSyncAfterUpdate: boolean
  readonly #wasUsable: boolean

  private constructor({
    isShown = false,
    isLifted = false,
    wantsRecheck = false,
    wantsSyncAfterUpdate = false,
    wasUsable = false,
  } = {}) {
    this.isShown = isShown
    this.isLifted = isLifted
    this.#wantsRecheck = wantsRecheck
    this.#wantsSyncAfterUpdate = wantsSyncAfterUpdate
    this.#wasUsable = wasUsable
  }

  /** `isOnScreen`: the lockout is what the gate shows now. */
  after(
    previous: LockoutFacts | undefined,
    facts: LockoutFacts,
    { isOnScreen }: { isOnScreen: boolean },
  ): { next: SyncMismatch; syncsNow: boolean } {
    const { offlineMode, updateWatchEnded, serverRequestsSend, serverUsable } = facts
    const leftOffline = previous?.offlineMode === true && !offlineMode
    const wasUpdating = previous?.updateUnderWatch || this.#wantsSyncAfterUpdate
    const isUpdateOver = isOnScreen && updateWatchEnded && wasUpdating
    const wantsRecheck = this.#wantsRecheck || leftOffline
    const becameUsable = serverUsable && !this.#wasUsable
    const next = new SyncMismatch({
      isShown: this.isShown && !becameUsable,
      isLifted: (this.isLifted || leftOffline) && !becameUsable,
      wantsRecheck: wantsRecheck && !serverRequestsSend,
      wantsSyncAfterUpdate: isUpdateOver && !serverRequestsSend,
      wasUsable: serverUsable,
    })
    return { next, syncsNow: (isUpdateOver || wantsRecheck) && serverRequestsSend }
  }

  /** A synchronisation has told whether the versions match. */
  answered(isMismatch: boolean): SyncMismatch {
    return new SyncMismatch({
      isShown: isMismatch,
      wantsRecheck: this.#wantsRecheck,
      wantsSyncAfterUpdate: this.#wantsSyncAfterUpdate,
      wasUsable: this.#wasUsable,
    })
  }
}
