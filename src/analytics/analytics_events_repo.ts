/*
 * Keeps three tables in one SQLite file: waiting events, user ids and super properties. `init` has
 * to come first, because the queries go through `#run` or `#all`, and these take the connection
 * from `#open`, which throws without one. Properties are written as typed JSON text and read with
 * `readStoredJson`, which turns date texts back into dates.
 */
import { join } from 'node:path'
import { typedJsonText } from '#common/typed_json.ts'
import { directories } from '#platform/files/files.ts'
import { type Connection, openExpendable, retrying } from '#platform/object_store/connection.ts'
import {
  AnalyticsEvent,
  type AnalyticsProperties,
  type AnalyticsProperty,
  readStoredJson,
} from './analytics_event.ts'

const mostEvents = 100

export class AnalyticsEventsRepoNotInitializedException extends Error {
  override name = 'AnalyticsEventsRepoNotInitializedException'
}

/** Events that wait to be sent, with the facts that go with every event. Times are UTC texts, so text order is time order. */
export class AnalyticsEventsRepo {
  /**
   * Unset before `init` and again after `dispose`, so a disposed repo can be opened anew.
   */
  #connection: Connection | undefined

  /** The first call counts. What a damaged file held is given up. */
  init({ dbName = 'analytics.db' } = {}): void {
    this.#connection ??= openExpendable(join(directories.database, dbName), schema)
  }

  storeEvent(event: AnalyticsEvent): void {
    const { lastInsertRowid } = this.#run(
      'INSERT INTO events(type, timestamp, properties, user_ids) VALUES(?, ?, ?, ?)',
      event.type,
      event.timestamp.toISOString(),
      typedJsonText(event.properties),
      JSON.stringify(event.userIds),
    )
    // Gives the event its row number, by which `removeEventsById` finds it.
    event.eventId = Number(lastInsertRowid)
  }

  /** The oldest, at most 100. */
  getEvents(): AnalyticsEvent[] {
    // Reading removes nothing: the same events come back until they are deleted.
    const sql = 'SELECT id, type, timestamp, properties, user_ids FROM events ORDER BY timestamp LIMIT ?'
    // Rows are arrays in the order of the selected columns, so the query, the tuple type and the
    // destructuring have to change together.
    return this.#all<[number, string, string, string, string]>(sql, mostEvents).map(
      ([eventId, type, timestamp, properties, userIds]) =>
        new AnalyticsEvent(type, {
          eventId,
          timestamp: new Date(timestamp),
          properties: readStoredJson(properties) as AnalyticsProperties,
          userIds: JSON.parse(userIds),
        }),
    )
  }

  eventsCount(): number {
    return this.#all<[number]>('SELECT COUNT(*) FROM events')[0]?.[0] ?? 0
  }

  removeEventsById(ids: readonly number[]): void {
    // The ids travel as one JSON array, so the statement stays the same for any number of them:
    // `[3,5]` deletes rows 3 and 5, `[]` none.
    this.#run('DELETE FROM events WHERE id IN (SELECT value FROM json_each(?))', JSON.stringify(ids))
  }

  removeEventsOlderThan(date: Date): void {
    // An event exactly as old as the limit stays.
    this.#run('DELETE FROM events WHERE timestamp < ?', date.toISOString())
  }

  /** Newest first. */
  getUserIds(): string[] {
    // A new row gets a number above those present, so descending ids put the newest first.
    return this.#all<[string]>('SELECT user_id FROM user_ids ORDER BY id DESC').map(([userId]) => userId)
  }

  addUserId(userId: string): void {
    // A known id keeps its row and thereby its place in the order.
    this.#run('INSERT INTO user_ids(user_id) VALUES(?) ON CONFLICT(user_id) DO NOTHING', userId)
  }

  removeUserId(userId: string): void {
    this.#run('DELETE FROM user_ids WHERE user_id = ?', userId)
  }

  getSuperProperties(): AnalyticsProperties {
    // NULL stands for a property set to `undefined`; its key comes back with that value.
    const rows = this.#all<[string, string | null]>('SELECT key, value FROM super_properties')
    return Object.fromEntries(
      rows.map(([key, value]) => [
        key,
        value === null ? undefined : (readStoredJson(value) as AnalyticsProperty),
      ]),
    )
  }

  setSuperProperty(key: string, value: AnalyticsProperty): void {
    this.#run(
      'INSERT INTO super_properties(key, value) VALUES (?, ?) ON CONFLICT(key) DO UPDATE SET value = excluded.value',
      key,
      value === undefined ? null : typedJsonText(value),
    )
  }

  dispose(): void {
    this.#connection?.close()
    this.#connection = undefined
  }

  get #open(): Connection {
    if (!this.#connection)
      throw new AnalyticsEventsRepoNotInitializedException('The store of the events is not open')
    return this.#connection
  }

  #run(sql: string, ...values: (string | number | null)[]) {
    // `#open` is read inside the callback, so each attempt asks for the connection again.
    return retrying(() => this.#open.statement(sql).run(...values))
  }

  /**
   * The cast isn't checked at run time: `Row` has to match the columns of the query.
   */
  #all<Row>(sql: string, ...values: number[]): Row[] {
    return retrying(() => this.#open.statement(sql).all(...values)) as Row[]
  }
}

/**
 * `IF NOT EXISTS` lets this run on a file that has the tables already. The UNIQUE constraints are
 * what the `ON CONFLICT` clauses above depend on, and the index on `timestamp` serves both reading
 * the oldest and deleting by age.
 */
const schema = `
  CREATE TABLE IF NOT EXISTS super_properties (
    id INTEGER PRIMARY KEY, key TEXT NOT NULL, value TEXT, CONSTRAINT idx_key UNIQUE (key));
  CREATE TABLE IF NOT EXISTS user_ids (
    id INTEGER PRIMARY KEY, user_id TEXT NOT NULL, CONSTRAINT idx_user_id UNIQUE (user_id));
  CREATE TABLE IF NOT EXISTS events (
    id INTEGER PRIMARY KEY, type TEXT NOT NULL, timestamp TEXT NOT NULL, properties TEXT, user_ids TEXT);
  CREATE INDEX IF NOT EXISTS idx_timestamp ON events (timestamp);
  PRAGMA user_version = 1`
