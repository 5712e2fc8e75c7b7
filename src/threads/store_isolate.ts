import { Store } from '#platform/object_store/store.ts'
import { getStoreModel } from '#src/database/store_model.ts'
import { GenIsolate } from './gen_isolate.ts'

/** A worker with a handle of its own on a store that some thread has open. */
export abstract class StoreIsolate extends GenIsolate {
  protected readonly store: Store

  constructor(storeDirectory: string) {
    super()
    this.store = Store.attach(storeDirectory, getStoreModel())
  }

  override async terminate(): Promise<void> {
    await this.store.awaitQueueCompletion()
    this.store.close()
  }
}
