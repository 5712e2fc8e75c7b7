import { threadFunction } from '#platform/threads/codec.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { GenIsolateClient } from './gen_isolate_client.ts'
import { StoreIsolate } from './store_isolate.ts'

class MutationsRepoIsolate extends StoreIsolate {
  put(mutation: PendingMutation): void {
    this.store.box(PendingMutation).put(mutation)
  }
}

const makeRepo = threadFunction(
  import.meta.url,
  'makeRepo',
  (storeDirectory: string) => new MutationsRepoIsolate(storeDirectory),
)

/** Keeps library edits until a synchronisation delivers them, in a thread of its own. */
export class MutationsRepo extends GenIsolateClient<MutationsRepoIsolate, [storeDirectory: string]> {
  constructor() {
    super(makeRepo)
  }

  /** Resolves when the mutation is stored. It gets its id there alone. */
  storePendingMutation(mutation: PendingMutation): Promise<void> {
    return this.dispatchCall('put', mutation)
  }
}
