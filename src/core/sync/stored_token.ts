import type { EntityClass } from '#platform/object_store/model.ts'
import type { Store } from '#platform/object_store/store.ts'

interface TokenRow {
  token: string
}

/** Up to where the phone and a service know the same. There is one row, or none before the first synchronisation. */
export const StoredToken = {
  get: (type: EntityClass<TokenRow>, store: Store): string | undefined =>
    store.box(type).query().findFirst()?.token,

  update(type: EntityClass<TokenRow>, store: Store, token: string): void {
    const box = store.box(type)
    const row = box.query().findFirst() ?? new type()
    row.token = token
    box.put(row)
  },
}
