import { runApart } from './apart.ts'
import type { Where } from './conditions.ts'
import type { EntityTable } from './entity_table.ts'
import { StoreError } from './errors.ts'
import type { EntityClass } from './model.ts'
import { Query, type QueryOptions } from './query.ts'
import { columnValue, insertStatement } from './schema.ts'
import type { ToOne } from './to_one.ts'

export interface BoxSource {
  box<T extends object>(type: EntityClass<T>): Box<T>
}

/** The records of one entity. Every read gives new objects. */
export class Box<T extends object> {
  readonly #source: BoxSource
  readonly #table: EntityTable<T>
  readonly #insert: string
  readonly #get: string

  constructor(source: BoxSource, table: EntityTable<T>) {
    this.#source = source
    this.#table = table
    this.#insert = insertStatement(table.layout)
    this.#get = `SELECT record FROM ${table.name} WHERE id = ?`
  }

  /** Stores the object and gives its id: a new one, also written into the object, when it has none (0). */
  put(object: T): number {
    return this.#table.session.write(() => this.#put(object), !this.#table.binding.hasRelations)
  }

  /** Puts all of them or none. */
  putMany(objects: readonly T[]): number[] {
    return this.#table.session.write(() => objects.map(object => this.#put(object)))
  }

  /**
   * A put that is written soon, together with others; its id is there, and this thread sees it, at once. Refused where
   * there are relations.
   */
  putQueued(object: T): number {
    const { binding, entity, session } = this.#table
    if (binding.hasRelations) throw new StoreError(`${entity.name} has relations and can't be queued`)
    return session.queue(() => this.#put(object))
  }

  get(id: number): T | undefined {
    const row = this.#table.session.selectFirst(this.#get, id)
    return row && this.#table.read(row[0])
  }

  getAll(): T[] {
    return this.query().find()
  }

  /** Whether there was such a record. */
  remove(id: number): boolean {
    return this.#table.change(`DELETE FROM ${this.#table.name} WHERE id = ?`, id) > 0
  }

  /** Gives how many of them there were. */
  removeMany(ids: readonly number[]): number {
    return this.#table.change(
      `DELETE FROM ${this.#table.name} WHERE id IN (SELECT value FROM json_each(?))`,
      JSON.stringify(ids),
    )
  }

  removeAll(): number {
    return this.#table.change(`DELETE FROM ${this.#table.name}`)
  }

  /** The same in another thread, for boxes that may hold very much. */
  removeAllAsync(): Promise<number> {
    const { session, hub, name, entity } = this.#table
    session.finishQueue()
    return runApart({ directory: hub.directory, sql: `DELETE FROM ${name}`, changes: entity.id })
  }

  count(): number {
    return this.#table.session.selectFirst(`SELECT count(*) FROM ${this.#table.name}`)![0] as number
  }

  get isEmpty(): boolean {
    return !this.#table.session.selectFirst(`SELECT 1 FROM ${this.#table.name} LIMIT 1`)
  }

  query(where: Where<T> = {}, options: QueryOptions<T> = {}): Query<T> {
    return new Query(this.#table, where, options)
  }

  idOf(object: T): number {
    return this.#table.binding.idOf(object)
  }

  #put(object: T): number {
    const { binding, entity, layout, session, name } = this.#table
    for (const relation of binding.relationsOf(object)) this.#putTarget(relation)
    const values = binding.valuesOf(object)
    let id = values[0] as number
    if (id) {
      session.usedId(name, id)
    } else {
      id = session.newId(name, () => binding.setId(object, 0))
      values[0] = id
    }
    const columns = layout.columns.map(column => columnValue(column, values[column.place]))
    session.change(entity.id, this.#insert, [id, ...columns, binding.codec.write(values)])
    binding.setId(object, id)
    return id
  }

  #putTarget(relation: ToOne<object>): void {
    relation.attach(this.#source)
    if (relation.targetId === 0 && relation.target) this.#source.box(relation.targetType).put(relation.target)
  }
}
