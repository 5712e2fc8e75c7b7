/*
 * Derives the SQLite table of each entity from the model and brings a file from the model it was
 * last written with to the one wanted now. The file keeps its model as JSON text in a table of its
 * own; equal text means that nothing is to be done. Otherwise ids, uids and types are checked
 * first, and only then are tables dropped, created or rebuilt, and the new text stored. Layout,
 * column values and insert statement depend on one order of columns and must change together.
 */
import { absentValue } from './binding.ts'
import type { Connection } from './connection.ts'
import { StoreSchemaError } from './errors.ts'
import {
  type EntityModel,
  type IdUid,
  PropertyFlag,
  type PropertyModel,
  PropertyType,
  type StoreModel,
} from './model.ts'
import { RecordCodec, type StoredValue } from './record_codec.ts'

/**
 * Any one of these flags gives a property a column, even if it isn't marked as queried.
 */
const indexed = PropertyFlag.valueIndex | PropertyFlag.hashIndex | PropertyFlag.unique
export const isIndexed = ({ flags = 0 }: PropertyModel): boolean => (flags & indexed) !== 0

/** A queried property beside the record. */
export interface Column {
  readonly property: PropertyModel
  /** Its place among the model's properties. */
  readonly place: number
  /**
   * Made from the id, not from the property's name, so a renamed property keeps its column.
   */
  readonly name: string
}

/** The table of an entity: id, one column for each queried property, and the record, last, so that scans skip it. */
export interface TableLayout {
  readonly name: string
  readonly columns: readonly Column[]
  readonly definition: string
  readonly indexes: readonly string[]
}

/**
 * The definition and index texts are stored in the file and compared with it later, so even a
 * change of wording here makes existing tables be rebuilt. Entity 3 with an indexed property 5
 * gives the table entity_3, the column property_5 and the index entity_3_property_5.
 */
export function tableLayoutOf({ id, properties }: EntityModel): TableLayout {
  const name = `entity_${id}`
  // The property at place 0 gets no column, since the table begins with its own id.
  const columns = properties.flatMap((property, place): Column[] =>
    place > 0 && (property.queried || (property.flags ?? 0) & indexed)
      ? [{ property, place, name: `property_${property.id}` }]
      : [],
  )
  const definitions = columns.map(column => {
    const flags = column.property.flags ?? 0
    const { type, queried } = column.property
    const isText = type === PropertyType.text || type === PropertyType.texts
    // For presence a text column holds only 1 or NULL, hence INTEGER; lists of texts are stored as
    // JSON, hence TEXT.
    const kind = isText && queried !== 'presence' ? 'TEXT' : 'INTEGER'
    if (!(flags & PropertyFlag.unique)) return `${column.name} ${kind}`
    // With REPLACE, a new row removes the older one that has the same value; with ABORT, the
    // statement fails and the older row stays.
    return `${column.name} ${kind} UNIQUE ON CONFLICT ${flags & PropertyFlag.replaceOnConflict ? 'REPLACE' : 'ABORT'}`
  })
  // Inserting an id that exists replaces its row. AUTOINCREMENT makes SQLite keep the highest id
  // ever used in sqlite_sequence, from which new ids are counted.
  const all = [
    'id INTEGER PRIMARY KEY ON CONFLICT REPLACE AUTOINCREMENT',
    ...definitions,
    'record BLOB NOT NULL',
  ]
  // Unique columns get no index of their own here, because SQLite makes one for the constraint.
  // Without any index flag, only a property queried often gets one.
  return {
    name,
    columns,
    definition: `(${all.join(', ')})`,
    indexes: columns
      .filter(({ property: { flags = 0, queried } }) =>
        flags & indexed ? !(flags & PropertyFlag.unique) : queried === 'often',
      )
      .map(column => `CREATE INDEX ${name}_${column.name} ON ${name} (${column.name})`),
  }
}

/**
 * Gives what goes into the column, in the form that queries compare with: booleans as 1 or 0,
 * lists as JSON for json_each, and null for what is absent.
 */
export function columnValue({ property }: Column, value: StoredValue): string | number | null {
  // A property that came later must be found by the value that old records read as. Unique ones would all be the same.
  if (value === undefined && !((property.flags ?? 0) & PropertyFlag.unique)) value = absentValue(property)
  if (value === undefined) return null
  if (property.queried === 'presence') return 1
  if (typeof value === 'boolean') return value ? 1 : 0
  return typeof value === 'object' ? JSON.stringify(value) : value
}

/**
 * Names are stored, but the checks go by id and uid. After a mere renaming the text differs, yet
 * the definitions don't, so only the stored model is written anew.
 */
interface StoredEntity extends IdUid {
  readonly lastProperty: IdUid
  readonly properties: readonly (IdUid & { name: string; type: number; index?: IdUid | undefined })[]
  readonly definition: string
  readonly indexes: readonly string[]
}

interface StoredModel {
  readonly lastEntity: IdUid
  readonly lastIndex: IdUid
  readonly entities: readonly StoredEntity[]
}

/**
 * Leaves out whatever else the object carries, so that the JSON text depends on these two alone.
 */
const idUid = ({ id, uid }: IdUid): IdUid => ({ id, uid })

/**
 * The order of the members counts, since the result is compared as text.
 */
function storedFormOf(model: StoreModel): StoredModel {
  return {
    lastEntity: idUid(model.lastEntity),
    lastIndex: idUid(model.lastIndex),
    entities: model.entities.map(entity => {
      const { definition, indexes } = tableLayoutOf(entity)
      const { id, uid, lastProperty, properties } = entity
      return {
        id,
        uid,
        lastProperty: idUid(lastProperty),
        properties: properties.map(property => ({
          id: property.id,
          uid: property.uid,
          name: property.name,
          type: property.type,
          index: property.index && idUid(property.index),
        })),
        definition,
        indexes,
      }
    }),
  }
}

function readStoredModel(connection: Connection): string | undefined {
  // A new file has no such table yet, and selecting from it would fail.
  const exists = connection.statement("SELECT 1 FROM sqlite_schema WHERE name = 'model'").get()
  if (!exists) return undefined
  return (connection.statement('SELECT json FROM model').get() as unknown as [string] | undefined)?.[0]
}

/** Fails unless the file has exactly this model. */
export function checkSameModel(connection: Connection, model: StoreModel): void {
  if (readStoredModel(connection) !== JSON.stringify(storedFormOf(model))) {
    throw new StoreSchemaError('The store is open with another model')
  }
}

/** Brings the file to this model, inside the transaction that is open. */
export function applyModel(connection: Connection, model: StoreModel): void {
  const wanted = storedFormOf(model)
  const json = JSON.stringify(wanted)
  const storedJson = readStoredModel(connection)
  if (storedJson === json) return
  // For a new file, last ids of 0 let any wanted model pass as newer.
  const stored: StoredModel = storedJson
    ? JSON.parse(storedJson)
    : { lastEntity: { id: 0, uid: '0' }, lastIndex: { id: 0, uid: '0' }, entities: [] }
  // Must come before the first change to a table, as it throws for a model that doesn't fit the
  // file.
  checkAgainst(stored, wanted)

  const { database } = connection
  for (const old of stored.entities) {
    // An entity that the model no longer has loses its records and indexes with its table.
    if (!wanted.entities.some(({ id }) => id === old.id)) database.exec(`DROP TABLE entity_${old.id}`)
  }
  for (const [place, entity] of model.entities.entries()) {
    const old = stored.entities.find(({ id }) => id === entity.id)
    const { definition, indexes } = wanted.entities[place]!
    // A change of the indexes alone also rebuilds the table, which gets rid of the old ones.
    if (old && old.definition === definition && String(old.indexes) === String(indexes)) continue
    if (old) rebuildTable(connection, entity)
    else database.exec(`CREATE TABLE entity_${entity.id} ${definition}`)
    // Only after the rebuilding: until the old table is dropped, its indexes still hold their
    // names.
    for (const index of indexes) database.exec(index)
  }
  database.exec('CREATE TABLE IF NOT EXISTS model (json TEXT NOT NULL); DELETE FROM model')
  connection.statement('INSERT INTO model VALUES (?)').run(json)
}

function checkAgainst(stored: StoredModel, wanted: StoredModel): void {
  checkLast('entity', stored.lastEntity, wanted.lastEntity)
  checkLast('index', stored.lastIndex, wanted.lastIndex)
  // Taken from all entities together, because index ids are counted for the whole file.
  const oldIndexes = stored.entities.flatMap(({ properties }) =>
    properties.flatMap(({ index }) => index ?? []),
  )
  for (const entity of wanted.entities) {
    checkIdentity('Entity', entity, stored.entities)
    const old = stored.entities.find(({ id }) => id === entity.id)
    if (!old) continue
    checkLast(`property of entity ${entity.id}`, old.lastProperty, entity.lastProperty)
    for (const property of entity.properties) {
      checkIdentity(`Property ${property.name} of entity ${entity.id}`, property, old.properties)
      if (property.index) checkIdentity(`The index of ${property.name}`, property.index, oldIndexes)
      // Old records hold the value in the form of its old type, and the codec would misread them
      // by the new one.
      const oldType = old.properties.find(({ id }) => id === property.id)?.type
      if (oldType !== undefined && oldType !== property.type) {
        throw new StoreSchemaError(
          `Property ${property.name} of entity ${entity.id} has another type in the file`,
        )
      }
    }
  }
}

/**
 * With 7 as the last id in the file, a model ending at 6 is refused, one ending at 8 passes, and
 * one ending at 7 passes only with the same uid.
 */
function checkLast(what: string, stored: IdUid, wanted: IdUid): void {
  if (stored.id > wanted.id) {
    throw new StoreSchemaError(
      `The file is newer than this application: its last ${what} is ${stored.id}, not ${wanted.id}`,
    )
  }
  if (stored.id === wanted.id && stored.uid !== wanted.uid) {
    throw new StoreSchemaError(`The last ${what} has uid ${stored.uid} in the file, not ${wanted.uid}`)
  }
}

function checkIdentity(what: string, { id, uid }: IdUid, stored: readonly IdUid[]): void {
  // True where just one of the two agrees. Both equal is the same thing, both different is another
  // thing, and either is fine.
  const other = stored.find(old => (old.id === id) !== (old.uid === uid))
  if (other) {
    throw new StoreSchemaError(
      `${what} has id ${id} and uid ${uid}, but the file has id ${other.id} with uid ${other.uid}`,
    )
  }
}

/** Other properties are queried now: their columns are filled from the records. */
function rebuildTable(connection: Connection, entity: EntityModel): void {
  const { database } = connection
  const { name, columns, definition } = tableLayoutOf(entity)
  // Renaming takes the table's row in sqlite_sequence along. It has to be moved back before the
  // old table is dropped, which would delete it. If id 90 was used once but 80 is the highest
  // left, the next id is then still 91.
  database.exec(`ALTER TABLE ${name} RENAME TO old_${name}; CREATE TABLE ${name} ${definition}`)
  const codec = new RecordCodec(entity)
  const insert = database.prepare(insertStatement({ name, columns }))
  // By ascending id, so where a column newly replaces on conflict, the record with the highest id
  // stays.
  for (const { id, record } of database.prepare(`SELECT id, record FROM old_${name} ORDER BY id`).iterate()) {
    const values = codec.read(record as Uint8Array)
    // The record's bytes are copied as they are; only the columns are worked out anew.
    insert.run(
      id as number,
      ...columns.map(column => columnValue(column, values[column.place])),
      record as Uint8Array,
    )
  }
  // Ids of removed records stay used up.
  database.exec(`
    DELETE FROM sqlite_sequence WHERE name = '${name}';
    UPDATE sqlite_sequence SET name = '${name}' WHERE name = 'old_${name}';
    DROP TABLE old_${name}`)
}

/**
 * Values are bound by position: id, columns, record. Two columns make four question marks.
 */
export const insertStatement = ({ name, columns }: Pick<TableLayout, 'name' | 'columns'>): string =>
  `INSERT INTO ${name} VALUES (?${', ?'.repeat(columns.length + 1)})`
