import { Store } from '#platform/object_store/store.ts'
import { GenIsolate } from '#src/threads/gen_isolate.ts'

/** A worker with a handle of its own on a store that some thread has open. */
export abstract class StoreIsolate extends GenIsolate {
  readonly #storeDirectory: string
  protected store!: Store

  constructor(storeDirectory: string) {
    super()
    this.#storeDirectory = storeDirectory
  }

  override async init(): Promise<void> {
    // Only now: some stored records are read by such workers, so their modules need this one first.
    const { getStoreModel } = await import('#src/database/store_model.ts')
    this.store = Store.attach(this.#storeDirectory, getStoreModel())
  }

  override async terminate(): Promise<void> {
    await this.store.awaitQueueCompletion()
    this.store.close()
  }
}
