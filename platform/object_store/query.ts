import { filter, map, type Observable, Subject, takeUntil } from 'rxjs'
import type { AnyTest, Where } from './conditions.ts'
import type { EntityTable } from './entity_table.ts'
import { NonUniqueResultError, StoreClosedError, StoreError } from './errors.ts'
import { PropertyFlag, PropertyType } from './model.ts'
import { type Column, isIndexed } from './schema.ts'
import type { SqlValue } from './session.ts'

export type Direction = 'ascending' | 'descending'

export interface QueryOptions<T> {
  /** The first member named orders first; equal ones stand in the order of their ids, as all do without this. */
  orderBy?: { readonly [P in keyof T]?: Direction }
  offset?: number
  limit?: number
}

/** A question to one box, to be asked as often as needed. It sees the store as it is at each asking. */
export class Query<T extends object> {
  offset: number
  limit: number | undefined
  readonly #table: EntityTable<T>
  readonly #condition: string
  readonly #values: SqlValue[] = []
  readonly #order: string
  readonly #closed = new Subject<void>()
  #isClosed = false

  constructor(table: EntityTable<T>, where: Where<T>, { orderBy = {}, offset = 0, limit }: QueryOptions<T>) {
    this.#table = table
    this.#condition = this.#sqlOf(where)
    this.#order = [
      ...Object.entries(orderBy).map(([member, direction]) => {
        return `${this.#columnOf(member).name} ${direction === 'descending' ? 'DESC' : 'ASC'}`
      }),
      'id',
    ].join(', ')
    this.offset = offset
    this.limit = limit
  }

  find(): T[] {
    return this.#select('record', this.limit).map(([record]) => this.#table.read(record))
  }

  findFirst(): T | undefined {
    this.#checkOpen()
    const [sql, values] = this.#sql('record', Math.min(this.limit ?? 1, 1))
    const row = this.#table.session.selectFirst(sql, ...values)
    return row && this.#table.read(row[0])
  }

  /** The only match, or none. */
  findUnique(): T | undefined {
    const rows = this.#select('record', Math.min(this.limit ?? 2, 2))
    if (rows.length > 1) throw new NonUniqueResultError(`Several ${this.#table.entity.name} match, not one`)
    return rows[0] && this.#table.read(rows[0][0])
  }

  findIds(): number[] {
    return this.#select('id', this.limit).map(([id]) => id as number)
  }

  count(): number {
    this.#checkOpen()
    const [sql, values] = this.#sql('id', this.limit)
    return this.#table.session.select(`SELECT count(*) FROM (${sql})`, values)[0]![0] as number
  }

  /** Removes all matches and tells how many. */
  remove(): number {
    this.#checkOpen()
    const [sql, values] = this.#sql('id', this.limit)
    return this.#table.change(`DELETE FROM ${this.#table.name} WHERE id IN (${sql})`, ...values)
  }

  /** The values of one text property over the matches that have it. */
  values(member: keyof T & string): string[] {
    const { name, property } = this.#columnOf(member)
    // The index alone has them all. In the table, large records lie between them, but SQLite prefers it for its order.
    const isInIndex = this.#condition === 'TRUE' && this.#order === 'id' && property && isIndexed(property)
    const rows = this.#select(name, this.limit, isInIndex ? '+id' : undefined)
    return rows.flatMap(([value]) => (value === null ? [] : [value as string]))
  }

  /** Gives this query whenever something of its entity has changed, by whatever thread, until it is closed. */
  watch(): Observable<this> {
    this.#checkOpen()
    return this.#table.hub.changes.pipe(
      filter(entities => entities.has(this.#table.entity.id)),
      map(() => this),
      takeUntil(this.#closed),
    )
  }

  close(): void {
    this.#isClosed = true
    this.#closed.next()
    this.#closed.complete()
  }

  [Symbol.dispose](): void {
    this.close()
  }

  #checkOpen(): void {
    if (this.#isClosed) throw new StoreClosedError('The query is closed')
  }

  #select(what: string, limit: number | undefined, order?: string): unknown[][] {
    this.#checkOpen()
    return this.#table.session.select(...this.#sql(what, limit, order))
  }

  #sql(what: string, limit: number | undefined, order = this.#order): [string, SqlValue[]] {
    const { name } = this.#table
    const sql = `SELECT ${what} FROM ${name} WHERE ${this.#condition} ORDER BY ${order}`
    // SQLite would sooner sort all records than use an index, if it knew that only one of them is wanted.
    const isOrdered = this.#order !== 'id'
    if (this.offset > 0 || (limit !== undefined && (limit > 2 || isOrdered))) {
      return [`${sql} LIMIT ? OFFSET ?`, [...this.#values, limit ?? -1, this.offset]]
    }
    // For one or two records, binding the limit would take a quarter of the time.
    return [limit === undefined ? sql : `${sql} LIMIT ${Math.trunc(limit)}`, this.#values]
  }

  #columnOf(member: string): Column | { name: 'id'; property: undefined } {
    if (member === this.#table.binding.idName) return { name: 'id', property: undefined }
    const column = this.#table.layout.columns.find(
      ({ property }) => property.name === member || property.relation === member,
    )
    if (!column)
      throw new StoreError(`${this.#table.entity.name}.${member} isn't marked as queried in the model`)
    return column
  }

  #sqlOf(where: Where<T>): string {
    if ('anyOf' in where) return where.anyOf.map(part => `(${this.#sqlOf(part)})`).join(' OR ') || 'FALSE'
    if ('allOf' in where) return where.allOf.map(part => `(${this.#sqlOf(part)})`).join(' AND ') || 'TRUE'
    const tests = Object.entries(where)
    const named = tests.find(([member, test]) => isOneOf(test) && this.#isUnique(member))
    return (
      tests
        .map(([member, test]) => {
          const sql = this.#testSql(member, test)
          // Where records are named, SQLite would still sooner go through all that have the same status, say, if there is
          // an index for that. A plus sign keeps it from doing so.
          return named && member !== named[0] ? `+(${sql})` : sql
        })
        .join(' AND ') || 'TRUE'
    )
  }

  #isUnique(member: string): boolean {
    const { property } = this.#columnOf(member)
    return !property || ((property.flags ?? 0) & PropertyFlag.unique) !== 0
  }

  #testSql(member: string, test: unknown): string {
    const { name, property } = this.#columnOf(member)
    if (test === undefined) return `${name} IS NULL`
    if (property?.queried === 'presence') {
      throw new StoreError(`Queries can only ask whether ${this.#table.entity.name}.${member} is there`)
    }
    const bind = (value: unknown) =>
      this.#values.push(bound(value, property?.type ?? PropertyType.integer, member))
    if (typeof test !== 'object' || test === null || test instanceof Date) {
      bind(test)
      return `${name} = ?`
    }
    const { test: kind, value } = test as AnyTest
    switch (kind) {
      case 'oneOf':
        this.#values.push(JSON.stringify(value))
        return `${name} IN (SELECT value FROM json_each(?))`
      case 'differs':
        bind(value)
        return `${name} IS NOT ?`
      case 'contains':
        bind(value.toLowerCase())
        return `contains(${name}, ?)`
      case 'startsWith':
        bind(value)
        bind(`${value}\u{10ffff}`)
        return `${name} >= ? AND ${name} < ?`
      case 'atLeast':
        bind(value)
        return `${name} >= ?`
      case 'lessThan':
        bind(value)
        return `${name} < ?`
      case 'greaterThan':
        bind(value)
        return `${name} > ?`
      case 'includes':
        this.#values.push(value)
        return `EXISTS (SELECT 1 FROM json_each(${name}) WHERE value = ?)`
    }
  }
}

const isOneOf = (test: unknown) => (test as AnyTest | undefined)?.test === 'oneOf'

function bound(value: unknown, type: PropertyType, member: string): SqlValue {
  if (type === PropertyType.text ? typeof value === 'string' : typeof value === 'number')
    return value as SqlValue
  if (type === PropertyType.boolean && typeof value === 'boolean') return value ? 1 : 0
  if (type === PropertyType.date && value instanceof Date) return value.getTime()
  throw new TypeError(`${member} can't be compared with ${typeof value}`)
}
