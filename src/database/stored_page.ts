import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { CachedMultipartPage } from './cached_multipart_page.ts'
import { StoreBackgroundOpQueueManager } from './store_background_op_queue_manager.ts'

/** For any thread that has the store open. */
export const findPage = threadFunction(import.meta.url, 'findPage', (key: string, store: Store) =>
  store.box(CachedMultipartPage).query({ key }).findFirst(),
)

/** The page of that key, if there is one. It is read in the background where that is possible. */
export async function storedPage(key: string, store: Store): Promise<CachedMultipartPage | undefined> {
  const read = StoreBackgroundOpQueueManager.executeOperation(store, findPage.with(key), 'generalQueryOp')
  return (await read.catch(() => undefined)) ?? findPage.run(key, store)
}
