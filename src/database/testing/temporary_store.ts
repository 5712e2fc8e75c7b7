import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Store } from '#platform/object_store/store.ts'
import { getStoreModel } from '../store_model.ts'

/** An empty store with the application's model. `using` ends it and removes its directory. */
export function temporaryStore(): { readonly store: Store } & Disposable {
  const directory = mkdtempSync(join(tmpdir(), 'lumo-store-'))
  const store = Store.open(directory, getStoreModel())
  return {
    store,
    [Symbol.dispose]() {
      store.close()
      rmSync(directory, { recursive: true })
    },
  }
}
