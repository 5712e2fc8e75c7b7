import { EntityBinding } from './binding.ts'
import type { ChangeHub } from './changes.ts'
import type { EntityModel } from './model.ts'
import { type TableLayout, tableLayoutOf } from './schema.ts'
import type { Session, SqlValue } from './session.ts'
import type { TargetSource } from './to_one.ts'

/** What a box and its queries share: the entity's table in the file, as one handle sees it. */
export class EntityTable<T extends object> {
  readonly entity: EntityModel<T>
  readonly binding: EntityBinding<T>
  readonly layout: TableLayout
  readonly session: Session
  readonly hub: ChangeHub
  readonly #source: TargetSource

  constructor(entity: EntityModel<T>, session: Session, hub: ChangeHub, source: TargetSource) {
    this.entity = entity
    this.binding = new EntityBinding(entity)
    this.layout = tableLayoutOf(entity)
    this.session = session
    this.hub = hub
    this.#source = source
  }

  get name(): string {
    return this.layout.name
  }

  read(record: unknown): T {
    return this.binding.read(record as Uint8Array, this.#source)
  }

  /** Runs a statement that changes records, and gives how many. */
  change(sql: string, ...values: SqlValue[]): number {
    return this.session.write(() => this.session.change(this.entity.id, sql, values), true)
  }
}
