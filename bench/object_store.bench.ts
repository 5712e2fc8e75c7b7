/*
 * Compares the object store with plain SQLite at writing, reading and finding the same 100,000
 * records. `makeSides` fills the store once, reads the rows that it has written, and puts them
 * into a second database with the same table definition. The benchmarks share these two sides, so
 * what one of them leaves behind is what the next one finds. The yardstick gets finished rows and
 * returns raw ones, so the ratio shows what the turning of objects into records and back costs.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import type { Box } from '#platform/object_store/box.ts'
import { type EntityModel, PropertyFlag, PropertyType } from '#platform/object_store/model.ts'
import { Store } from '#platform/object_store/store.ts'
import type { Benchmark } from './benchmark.ts'

class ObjectState {
  id = 0
  objectId = ''
  needsUpdate = false
  persist = false
  metadata: string | undefined
  notFoundAt: Date | undefined
  albumId: string | undefined
  version: number | undefined
}

/**
 * Adding 10 gives each id used here two digits: 0 ends in 10, 8 in 18 and 20 in 30. The entity,
 * its properties and its index thus have different uids of the same length. They are text because
 * numbers of this size are no longer exact.
 */
const uid = (id: number) => `82634132642711789${id + 10}`
const property = (id: number, name: keyof ObjectState, type: PropertyType, more = {}) => ({
  id,
  uid: uid(id),
  name,
  type,
  ...more,
})
const entity: EntityModel<ObjectState> = {
  name: 'ObjectState',
  type: ObjectState,
  id: 1,
  uid: uid(0),
  lastProperty: { id: 8, uid: uid(8) },
  properties: [
    property(1, 'id', PropertyType.integer, { flags: PropertyFlag.id }),
    property(2, 'objectId', PropertyType.text, {
      flags: PropertyFlag.hashIndex | PropertyFlag.unique | PropertyFlag.replaceOnConflict,
    }),
    property(3, 'needsUpdate', PropertyType.boolean, { queried: true }),
    property(4, 'persist', PropertyType.boolean),
    property(5, 'metadata', PropertyType.text, { optional: true, queried: 'presence' }),
    property(6, 'notFoundAt', PropertyType.date, { optional: true, queried: true }),
    property(7, 'albumId', PropertyType.text, { optional: true, queried: true }),
    property(8, 'version', PropertyType.integer, { optional: true }),
  ],
}
const model = { lastEntity: { id: 1, uid: uid(0) }, lastIndex: { id: 1, uid: uid(20) }, entities: [entity] }

const count = 100_000
const perCommit = 2000
/**
 * 7919 and 100,000 have no common factor, so each place comes up exactly once, but far from the
 * one before: 0, 7919, 15838, and after 95028 comes 2947. Reading in this order doesn't profit
 * from neighbouring records.
 */
const places = Array.from({ length: count }, (_, index) => (index * 7919) % count)

function objectState(index: number): ObjectState {
  const state = new ObjectState()
  state.objectId = `track:${index}`
  // True for one in a hundred, which makes the 1,000 records that the last benchmark looks for.
  state.needsUpdate = index % 100 === 0
  state.persist = true
  state.albumId = `album:${index % 9000}`
  state.version = 1
  state.metadata = JSON.stringify({
    objectType: 'track',
    title: `Über den Wolken ${index}`,
    album: { albumId: state.albumId, title: 'Live', imageUri: `image/${index % 9000}` },
    artists: [{ artistId: `artist:${index % 700}`, name: 'Various Artists' }],
    length: 200 + (index % 100),
    genres: ['Chanson', 'Folk'],
  })
  return state
}

/** The shortest of five runs each, by turns, so that whatever else the machine does counts little. */
function compare(ours: () => void, yardstick: () => void): { ours: number; yardstick: number } {
  const shortest = { ours: Number.POSITIVE_INFINITY, yardstick: Number.POSITIVE_INFINITY }
  const measure = (side: keyof typeof shortest, run: () => void) => {
    const start = performance.now()
    run()
    // Starting from infinity, the first run always counts, and later ones only if they are
    // shorter. `run` has to do its work synchronously, or the clock would stop too early.
    shortest[side] = Math.min(shortest[side], performance.now() - start)
  }
  for (let round = 0; round < 5; round++) {
    measure('ours', ours)
    measure('yardstick', yardstick)
  }
  return shortest
}

type Row = (string | number | null | Uint8Array)[]

function insertRows(raw: DatabaseSync, rows: readonly Row[]): void {
  const insert = raw.prepare(`INSERT INTO entity_1 VALUES (${rows[0]!.map(() => '?').join(', ')})`)
  // 100,000 rows in transactions of 2,000 make 50 commits. The count has to be a multiple of the
  // batch, since the inner loop doesn't check for the end of the rows.
  for (let start = 0; start < count; start += perCommit) {
    raw.exec('BEGIN')
    for (let index = start; index < start + perCommit; index++) insert.run(...rows[index]!)
    raw.exec('COMMIT')
  }
}

const forAll = (get: (place: number) => unknown) => () => {
  for (const place of places) get(place)
}

function putObjects(box: Box<ObjectState>, objects: readonly ObjectState[]): void {
  // The same batches as in `insertRows`, so that both sides commit equally often.
  for (let start = 0; start < count; start += perCommit) box.putMany(objects.slice(start, start + perCommit))
}

function makeSides() {
  const directory = mkdtempSync(join(tmpdir(), 'lumo-bench-'))
  // The folder has to last as long as the process, because all benchmarks of this file go on using
  // the two databases in it.
  process.once('exit', () => rmSync(directory, { recursive: true, force: true }))
  const box = Store.open(join(directory, 'ours'), model).box(ObjectState)
  const objects = Array.from({ length: count }, (_, index) => objectState(index))
  putObjects(box, objects)

  const file = new DatabaseSync(join(directory, 'ours/data.db'), { readOnly: true })
  const select = file.prepare('SELECT * FROM entity_1')
  // Arrays keep the order of the columns, which is what the INSERT without column names relies on.
  select.setReturnArrays(true)
  const rows = select.all() as unknown as Row[]
  // The statement that created the store's table. Running it in the other database gives that one
  // the same columns and constraints.
  const definition = file.prepare("SELECT sql FROM sqlite_schema WHERE name = 'entity_1'").get()?.['sql']
  file.close()

  const raw = new DatabaseSync(join(directory, 'raw.db'))
  raw.exec(`PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; ${definition}`)
  insertRows(raw, rows)
  return { box, objects, raw, rows }
}

let made: ReturnType<typeof makeSides> | undefined
/** The store, and a plain database with the same tables and rows, which gets its records ready-made. */
const sides = () => (made ??= makeSides())

export const benchmarks: Benchmark[] = [
  {
    name: 'object store: put 100,000 records',
    limit: 2.5,
    async run() {
      const { box, objects, raw, rows } = sides()
      return compare(
        () => {
          box.removeAll()
          // An id of 0 marks an object as new. Putting it then gives it an id again, which the
          // benchmark by id reads from the object.
          for (const object of objects) object.id = 0
          putObjects(box, objects)
        },
        () => {
          raw.exec('DELETE FROM entity_1')
          insertRows(raw, rows)
        },
      )
    },
  },
  {
    name: 'object store: get 100,000 records by id',
    limit: 2.5,
    async run() {
      const { box, objects, raw } = sides()
      // The copied rows kept the ids of the store's first filling, which count from 1 in the order
      // of the objects. Place 0 is therefore asked for as id 1.
      const select = raw.prepare('SELECT record FROM entity_1 WHERE id = ?')
      return compare(
        forAll(place => box.get(objects[place]!.id)),
        forAll(place => select.get(place + 1)),
      )
    },
  },
  {
    name: 'object store: get 100,000 records by unique key',
    limit: 2.5,
    async run() {
      const { box, raw } = sides()
      // `property_2` is the column of `objectId`, the property with id 2 in the model.
      const select = raw.prepare('SELECT record FROM entity_1 WHERE property_2 = ?')
      return compare(
        forAll(place => box.query({ objectId: `track:${place}` }).findUnique()),
        forAll(place => select.get(`track:${place}`)),
      )
    },
  },
  {
    name: 'object store: find 1,000 of 100,000 records',
    limit: 2.5,
    async run() {
      const { box, raw } = sides()
      // No record has a `notFoundAt`, so this second condition excludes nothing and all 1,000
      // marked ones are found. The SQL below asks the same, with 1 for true.
      const query = box.query({ needsUpdate: true, notFoundAt: undefined })
      const select = raw.prepare('SELECT record FROM entity_1 WHERE property_3 = ? AND property_6 IS NULL')
      return compare(
        () => query.find(),
        () => select.all(1),
      )
    },
  },
]
