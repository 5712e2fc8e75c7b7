import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { EntityBinding } from './binding.ts'
import type { EntityModel } from './model.ts'
import { tableLayoutOf } from './schema.ts'
import type { Store } from './store.ts'

/** Copies what can still be read of these entities from a damaged store that nobody has open. */
export function rescueRecords(directory: string, into: Store, entities: readonly EntityModel[]): void {
  const file = new DatabaseSync(join(directory, 'data.db'))
  try {
    for (const entity of entities) into.box(entity.type).putMany(readableRecords(file, entity, into))
  } finally {
    file.close()
  }
}

function readableRecords(file: DatabaseSync, entity: EntityModel, source: Store): object[] {
  const binding = new EntityBinding(entity)
  const found = new Map<unknown, object>()
  // From either end up to what is damaged.
  for (const order of ['ASC', 'DESC']) {
    try {
      const rows = file.prepare(`SELECT id, record FROM ${tableLayoutOf(entity).name} ORDER BY id ${order}`)
      for (const { id, record } of rows.iterate()) {
        if (found.has(id)) break
        found.set(id, binding.read(record as Uint8Array, source))
      }
    } catch {
      // There is no more to be had from this end.
    }
  }
  return [...found.values()]
}
