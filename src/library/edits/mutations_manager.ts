import type { Store } from '#platform/object_store/store.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { Loggers } from '#src/logging/logging_category.ts'

export interface EditOptions {
  /** Whether a synchronisation follows at once; it does unless this is false. */
  sync?: boolean
}

interface SyncingCore {
  readonly store: Store
  sync(options: { cause: 'edit' }): Promise<unknown>
}

/** Lists show only edits that are stored. */
const isOfList = ({ mutationType }: PendingMutation) => /Playlist|Tag/.test(mutationType)

/** Takes the edits of the library that are made on the phone, and sees to it that the server hears of them. */
export class MutationsManager {
  readonly #core: SyncingCore
  /** Edits that found no room on the disk, oldest first. */
  readonly #unstored: PendingMutation[] = []

  constructor(core: SyncingCore) {
    this.#core = core
  }

  /**
   * The edit is stored when this returns, so that it survives whatever comes and the next edit can build on it. Resolves
   * after the synchronisation that follows, and so not before there is a connection. An edit of a list that can't be stored
   * fails at once, so that nobody is told that it was made.
   */
  handleMutation(mutation: PendingMutation, { sync = true }: EditOptions = {}): Promise<void> {
    Loggers.mutationsManager.fine(
      () => `handleMutation: dbMutationType=${mutation.dbMutationType} id=${mutation.id} sync=${sync}`,
    )
    if (isOfList(mutation)) this.#core.store.box(PendingMutation).put(mutation)
    else {
      this.#unstored.push(mutation)
      this.storeEdits()
    }
    return sync ? this.#core.sync({ cause: 'edit' }).then(() => {}) : Promise.resolve()
  }

  /** What can't be stored now shows all the same, and waits for the next time. */
  storeEdits(): void {
    try {
      while (this.#unstored.length > 0) {
        this.#core.store.box(PendingMutation).put(this.#unstored[0]!)
        this.#unstored.shift()
      }
    } catch (error) {
      Loggers.mutationsManager.severe(`can't store ${this.#unstored.length} edits: ${error}`)
    }
  }
}
