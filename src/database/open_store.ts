import { Store } from '#platform/object_store/store.ts'
import { getStoreModel } from './store_model.ts'

/** In kilobytes. */
const maximumSize = 4 * 1024 * 1024

/**
 * Opens the phone's one store. Fails with a `StoreAlreadyOpenError` when a thread has it open: then attach to it. Fails
 * with a `StoreSchemaError`, and leaves the file as it was, when that contradicts the model.
 */
export async function openStore(directory: string): Promise<Store> {
  return Store.open(directory, getStoreModel(), { maximumSize })
}
