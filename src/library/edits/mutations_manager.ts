import type { Store } from '#platform/object_store/store.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { Loggers } from '#src/logging/logging_category.ts'

interface SyncingCore {
  readonly store: Store
  sync(options: { cause: 'edit' }): Promise<unknown>
}

/** Takes the edits of the library that are made on the phone, and sees to it that the server hears of them. */
export class MutationsManager {
  readonly #core: SyncingCore

  constructor(core: SyncingCore) {
    this.#core = core
  }

  /**
   * The edit is stored when this returns, so that it survives whatever comes and the next edit can build on it. Resolves
   * after the synchronisation that follows, and so not before there is a connection.
   */
  async handleMutation(mutation: PendingMutation, { sync = true }: { sync?: boolean } = {}): Promise<void> {
    Loggers.mutationsManager.fine(
      () => `handleMutation: dbMutationType=${mutation.dbMutationType} id=${mutation.id} sync=${sync}`,
    )
    this.#core.store.box(PendingMutation).put(mutation)
    if (sync) await this.#core.sync({ cause: 'edit' })
  }
}
