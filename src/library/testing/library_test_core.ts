import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { JsonObject } from '#common/json_records.ts'
import { Store } from '#platform/object_store/store.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { getStoreModel } from '#src/database/store_model.ts'
import { MutationsManager } from '#src/library/edits/mutations_manager.ts'
import { getSyncMutationsPayload, removeOrphanedMutations } from '#src/library/edits/sync_mutations.ts'
import { TestCore } from '#src/library/objects/testing/test_core.ts'

/** A `Core` with a real store, and with synchronisations that a test carries out by itself. */
export class LibraryTestCore extends TestCore implements AsyncDisposable {
  readonly #store: Store
  /** How many synchronisations were asked for. They never come to an end, as without a connection. */
  syncs = 0
  override readonly mutationsManager = new MutationsManager(this)

  constructor(directory = mkdtempSync(join(tmpdir(), 'lumo-library-'))) {
    super()
    this.#store = Store.open(directory, getStoreModel())
    StoreBackgroundOpQueueManager.enable()
  }

  override get store(): Store {
    return this.#store
  }

  override sync(): Promise<void> {
    this.syncs++
    return new Promise(() => {})
  }

  /** Ends this one as a kill would, and gives one that starts with what is stored. */
  async restarted(): Promise<LibraryTestCore> {
    await StoreBackgroundOpQueueManager.disable()
    this.#store.close()
    const core = new LibraryTestCore(this.#store.directory)
    core.profileManager.selectedProfile = this.profileManager.selectedProfile
    await core.load()
    return core
  }

  async load(): Promise<void> {
    const { libraryManager, albumRatingManager, banManager, favoriteManager, listenLaterManager } = this
    const managers = [libraryManager, albumRatingManager, banManager, favoriteManager, listenLaterManager]
    await Promise.all(managers.map(manager => manager.init()))
  }

  /** Sends what is pending to a server that takes it all. `meanwhile` happens before it answers. */
  deliver(meanwhile: () => void = () => {}): readonly JsonObject[] {
    const mutations = this.store.box(PendingMutation)
    const { payloads, sent, unsendable } = getSyncMutationsPayload(mutations.getAll(), this.store)
    meanwhile()
    mutations.removeMany(sent.map(({ id }) => id))
    this.favoriteManager.clearPendingFavorites()
    this.libraryManager.clearPendingLibraryItems()
    this.banManager.clearPendingBans()
    this.albumRatingManager.clearPendingRatings()
    this.listenLaterManager.clearPendingItems()
    removeOrphanedMutations(unsendable, this.store)
    return payloads
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await StoreBackgroundOpQueueManager.disable()
    this.#store.close()
    rmSync(this.#store.directory, { recursive: true, force: true })
  }
}
