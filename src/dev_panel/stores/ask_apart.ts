import { Store } from '#platform/object_store/store.ts'
import { callApart } from '#platform/threads/call_apart.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import type { StoreOperation } from '#src/database/store_background_op_queue.ts'
import { getStoreModel } from '#src/database/store_model.ts'

const answer = threadFunction(
  import.meta.url,
  'answer',
  async (operation: StoreOperation<unknown>, directory: string) => {
    const store = Store.attach(directory, getStoreModel())
    try {
      return await operation.run(store)
    } finally {
      store.close()
    }
  },
)

/** Asks an open store in a thread that lives only for it: what takes long here holds up no page that is read meanwhile. */
export const askApart = async <R>(store: Store, operation: StoreOperation<R>): Promise<R> =>
  (await callApart(answer, operation, store.directory)) as R
