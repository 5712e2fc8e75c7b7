import { EntityBinding } from './binding.ts'
import type { ChangeHub } from './changes.ts'
import type { Where } from './conditions.ts'
import { StoreError } from './errors.ts'
import type { EntityClass, EntityModel } from './model.ts'
import { Query, type QueryOptions } from './query.ts'
import { writeRecord } from './record_codec.ts'
import { columnValue, insertStatement, type Table, tableOf } from './schema.ts'
import type { Session, SqlValue } from './session.ts'
import type { ToOne } from './to_one.ts'

/** The records of one entity. Every read gives new objects. */
export class Box<T extends object> {
  /** For queries. */
  readonly binding: EntityBinding<T>
  readonly table: Table
  readonly session: Session
  readonly hub: ChangeHub
  readonly #source: BoxSource
  readonly #insert: string
  readonly #get: string
  readonly #remove: string

  constructor(source: BoxSource, session: Session, hub: ChangeHub, entity: EntityModel<T>) {
    this.#source = source
    this.session = session
    this.hub = hub
    this.binding = new EntityBinding(entity)
    this.table = tableOf(entity)
    this.#insert = insertStatement(this.table)
    this.#get = `SELECT record FROM ${this.table.name} WHERE id = ?`
    this.#remove = `DELETE FROM ${this.table.name} WHERE id = ?`
  }

  /** Stores the object and gives its id: a new one, also written into the object, when it has none (0). */
  put(object: T): number {
    return this.session.write(() => this.#put(object), !this.binding.hasRelations)
  }

  /** Puts all of them or none. */
  putMany(objects: readonly T[]): number[] {
    return this.session.write(() => objects.map(object => this.#put(object)))
  }

  /**
   * A put that is written soon, together with others; its id is there, and this thread sees it, at once. Refused where
   * there are relations.
   */
  putQueued(object: T): number {
    if (this.binding.hasRelations) {
      throw new StoreError(`${this.binding.entity.name} has relations and can't be queued`)
    }
    return this.session.queue(() => this.#put(object))
  }

  get(id: number): T | undefined {
    const row = this.session.selectFirst(this.#get, id)
    return row && this.read(row[0] as Uint8Array)
  }

  getAll(): T[] {
    return this.query().find()
  }

  /** Whether there was such a record. */
  remove(id: number): boolean {
    return this.session.write(() => this.#delete(this.#remove, [id]), true) > 0
  }

  /** How many of them there were. */
  removeMany(ids: readonly number[]): number {
    const sql = `DELETE FROM ${this.table.name} WHERE id IN (SELECT value FROM json_each(?))`
    return this.session.write(() => this.#delete(sql, [JSON.stringify(ids)]), true)
  }

  removeAll(): number {
    return this.session.write(() => this.#delete(`DELETE FROM ${this.table.name}`, []), true)
  }

  count(): number {
    return this.session.selectFirst(`SELECT count(*) FROM ${this.table.name}`)![0] as number
  }

  get isEmpty(): boolean {
    return !this.session.selectFirst(`SELECT 1 FROM ${this.table.name} LIMIT 1`)
  }

  query(where: Where<T> = {}, options: QueryOptions<T> = {}): Query<T> {
    return new Query(this, where, options)
  }

  idOf(object: T): number {
    return this.binding.idOf(object)
  }

  read(record: Uint8Array): T {
    return this.binding.read(record, this.#source)
  }

  #delete(sql: string, values: SqlValue[]): number {
    return this.session.change(this.binding.entity.id, sql, values)
  }

  #put(object: T): number {
    const { binding, table, session } = this
    for (const relation of binding.relationsOf(object)) this.#putTarget(relation)
    const values = binding.valuesOf(object)
    let id = values[0] as number
    if (id) session.usedId(table.name, id)
    else {
      id = session.newId(table.name, () => binding.setId(object, 0))
      values[0] = id
    }
    const columns = table.columns.map(column => columnValue(column, values[column.place]))
    session.change(binding.entity.id, this.#insert, [id, ...columns, writeRecord(binding.entity, values)])
    binding.setId(object, id)
    return id
  }

  #putTarget(relation: ToOne<object>): void {
    relation.attach(this.#source)
    if (relation.targetId === 0 && relation.target) this.#source.box(relation.targetType).put(relation.target)
  }
}

export interface BoxSource {
  box<T extends object>(type: EntityClass<T>): Box<T>
}
