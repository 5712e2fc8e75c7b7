import type { Where } from '#platform/object_store/conditions.ts'
import type { EntityClass } from '#platform/object_store/model.ts'
import type { Store } from '#platform/object_store/store.ts'

/** Changes a record as it is now, whatever other threads have made of it. None when it has gone. */
export function changeRecord<T extends object>(
  store: Store,
  type: EntityClass<T>,
  where: Where<T>,
  change: (record: T) => void,
): T | undefined {
  return store.runInTransaction('write', () => {
    const box = store.box(type)
    const record = box.query(where).findFirst()
    if (!record) return undefined
    change(record)
    box.put(record)
    return record
  })
}
