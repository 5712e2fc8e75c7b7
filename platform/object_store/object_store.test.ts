/*
 * Exercises `Store` against real files: records, transactions, queries, changed models, and other
 * threads and processes. Before each test a store is opened in a new temporary directory;
 * afterwards it is closed and the directory deleted. Tests that reopen the directory either assign
 * the new handle to the shared `store`, so that the cleanup closes it, or close their own. Some
 * leave `store` closed, so closing it twice has to be harmless. What survives a close, a refusal
 * or a kill is checked by opening the same directory again.
 */
import { execFileSync, spawn } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { firstValueFrom } from 'rxjs'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { callThread } from '../threads/call.ts'
import { Isolate } from '../threads/isolate.ts'
import { ReceivePort } from '../threads/port.ts'
import {
  allOf,
  anyOf,
  atLeast,
  before,
  contains,
  differs,
  greaterThan,
  includes,
  lessThan,
  oneOf,
  startsWith,
  type Where,
} from './conditions.ts'
import {
  NonUniqueResultError,
  StoreAlreadyOpenError,
  StoreClosedError,
  StoreError,
  StoreNotOpenError,
  StoreSchemaError,
  UniqueViolationError,
} from './errors.ts'
import { type EntityModel, PropertyFlag, type PropertyModel, PropertyType, type StoreModel } from './model.ts'
import { Store } from './store.ts'
import { albumsAtOnce } from './testing/crash_writer.ts'
import { Album, Artist, albumEntity, artistEntity, libraryModel } from './testing/library_model.ts'
import { openAndStay, putAlbum, stay } from './testing/store_work.ts'

let directory: string
let store: Store

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'store-'))
  store = Store.open(directory, libraryModel)
})

afterEach(() => {
  store.close()
  rmSync(directory, { recursive: true })
})

const album = (values: Partial<Album>): Album => Object.assign(new Album(), values)
const artist = (name: string): Artist => Object.assign(new Artist(), { name })

describe('records', () => {
  // The values are edge cases: a letter beyond ASCII, an empty text within a list, a date before
  // the epoch and a nested object.
  test('come back as new objects, as they were put', () => {
    const put = album({
      albumId: 'a',
      title: 'Ö',
      genres: [''],
      addedAt: new Date(-1),
      details: { tracks: [1] },
    })
    // `put` also writes the new id into the object it was given, which is why the record read back
    // can equal it.
    expect(store.box(Album).put(put)).toBe(put.id)
    const read = store.box(Album).get(put.id)
    expect(read).toEqual(put)
    expect(read).not.toBe(put)
  })

  test('get ids that no other ever had', () => {
    const box = store.box(Album)
    const [, second] = box.putMany([album({ albumId: 'a' }), album({ albumId: 'b' })])
    // An id given by the caller is taken as it is and moves the counter on: after 70 comes 71,
    // although 70 was removed and the store reopened in between.
    expect(box.put(album({ id: 70, albumId: 'c' }))).toBe(70)
    expect([box.remove(70), box.remove(70)]).toEqual([true, false])
    store.close()
    store = Store.open(directory, libraryModel)
    expect(store.box(Album).put(album({ albumId: 'd' }))).toBe(71)
    // Only ids that were there count: 2 and 71 go, 72 never existed.
    expect(store.box(Album).removeMany([second!, 71, 72])).toBe(2)
  })

  test('replace the one that has their natural key, or are refused', () => {
    const albums = store.box(Album)
    const [first] = albums.putMany([album({ albumId: 'a' }), album({ albumId: 'b' })])
    // The new object has no id of its own, so the old record with key 'a' is removed and this one
    // gets a fresh id.
    const later = albums.put(album({ albumId: 'a', title: 'new' }))
    expect(albums.get(first!)).toBeUndefined()
    // Both the record with its id and the one with its key make way.
    albums.put(album({ id: later, albumId: 'b' }))
    expect(albums.getAll().map(({ id, albumId }) => [id, albumId])).toEqual([[later, 'b']])

    const artists = store.box(Artist)
    const known = artist('Reinhard')
    artists.put(known)
    // 'Hannes' alone would be accepted, but `putMany` stores all or nothing, so the conflict of
    // the second artist takes the first one back too.
    expect(() => artists.putMany([artist('Hannes'), artist('Reinhard')])).toThrow(UniqueViolationError)
    expect(artists.getAll()).toEqual([known])
  })

  test('that can not be stored whole are refused', () => {
    const wrong = album({ albumId: 'a', year: 1.5 })
    expect(() => store.box(Album).put(wrong)).toThrow('Album.year')
    expect(store.box(Album).isEmpty).toBe(true)
  })

  test('lead to others, which are stored first', () => {
    const put = album({ albumId: 'a' })
    // The artist has no id yet. It must be stored before the album, whose record holds the
    // artist's id.
    put.artist.target = artist('Reinhard')
    store.box(Album).put(put)
    const { artist: relation } = store.box(Album).get(put.id)!
    expect(relation.targetId).toBe(put.artist.target.id)
    expect(relation.target).toEqual(put.artist.target)
    expect(store.box(Album).query({ artist: relation.targetId }).count()).toBe(1)
    // Removing a target leaves the albums that point to it; their relation then leads to
    // undefined.
    store.box(Artist).removeAll()
    expect(store.box(Album).get(put.id)!.artist.target).toBeUndefined()
    expect(() => store.box(Album).putQueued(put)).toThrow(StoreError)
  })
})

describe('transactions', () => {
  test('that fail leave nothing, in the objects neither', () => {
    const [a, b] = [artist('a'), artist('b')]
    expect(() =>
      store.runInTransaction('write', () => {
        store.box(Artist).put(a)
        throw new Error('no')
      }),
    ).toThrow('no')
    // The callback has already put the artist by the time its promise is seen, so refusing it must
    // also roll back, and set the id in the object to 0 again.
    expect(() => store.runInTransaction('write', async () => store.box(Artist).put(a))).toThrow('synchronous')
    expect([store.box(Artist).count(), a.id]).toEqual([0, 0])

    store.runInTransaction('write', () => {
      store.box(Artist).put(a)
      // A failing `putMany` inside a larger transaction undoes its own part alone: `b` was fine
      // but goes with the duplicate 'a' and gets its id 0 back, while the `a` put before stays and
      // is committed.
      expect(() => store.box(Artist).putMany([b, artist('a')])).toThrow(UniqueViolationError)
    })
    expect([store.box(Artist).getAll(), b.id]).toEqual([[a], 0])
  })

  test('that outgrow the file leave nothing, and the next one works', () => {
    store.close()
    // 200 kilobytes make 50 pages of 4096 bytes. Twenty titles of 20,000 characters need about
    // 400,000 bytes, while a single one fits.
    store = Store.open(directory, libraryModel, { maximumSize: 200 })
    const albums = Array.from({ length: 20 }, (_, index) =>
      album({ albumId: `${index}`, title: 'x'.repeat(20_000) }),
    )
    expect(() => store.box(Album).putMany(albums)).toThrow('full')
    expect([store.box(Album).count(), albums[0]!.id]).toEqual([0, 0])
    // Id 1 shows that the failed transaction used up no ids.
    expect(store.box(Album).put(albums[0]!)).toBe(1)
  })

  test('that read see one state, and write nothing', () => {
    const other = Store.attach(directory, libraryModel)
    store.runInTransaction('read', () => {
      expect(store.box(Artist).count()).toBe(0)
      // The other handle commits while the read transaction is open. The count there stays 0, and
      // becomes 1 only after it has ended.
      other.box(Artist).put(artist('a'))
      expect(store.box(Artist).count()).toBe(0)
      expect(() => store.box(Artist).removeAll()).toThrow(StoreError)
    })
    expect(store.box(Artist).count()).toBe(1)
    other.close()
  })

  test('of two handles in one thread never wait for each other', () => {
    const other = Store.attach(directory, libraryModel)
    // A queued put must show in the other handle's count at once, and must not block that handle's
    // own put.
    store.box(Artist).putQueued(artist('a'))
    expect(other.box(Artist).count()).toBe(1)
    store.box(Artist).putQueued(artist('b'))
    other.box(Artist).put(artist('c'))
    store.runInTransaction('write', () => {
      // Waiting would be pointless here: the write in the way can only finish on the very thread
      // that would be waiting. So the second handle fails at once.
      expect(() => other.box(Artist).put(artist('d'))).toThrow('Another handle')
    })
    other.close()
    expect(store.box(Artist).count()).toBe(3)
  })
})

describe('queries', () => {
  // Each album is there to trip up some condition: 'Ü' and 'ü' for case beyond English letters,
  // '%' and '_' for wildcards, a quote for SQL put together from text, and 'Folk Rock' as one
  // genre beside 'Folk' and 'Rock' as two.
  const albums = [
    album({ albumId: 'a', title: 'Über den Wolken', year: 1974, isLive: true, genres: ['Folk'] }),
    album({ albumId: 'b', title: '100% Live', year: 1980, addedAt: new Date(1000), details: {} }),
    album({ albumId: 'c', title: 'über alles', genres: ['Folk', 'Rock'], addedAt: new Date(2000) }),
    album({ albumId: 'd', title: "'; DROP TABLE entity_3; --", year: 1974, genres: ['Folk Rock'] }),
  ]
  // Each case gives the `albumId`s expected, in order, as one text: 'ac' means albums a and c.
  // `contains('_')` finds d alone, through "entity_3"; as a wildcard it would match every title.
  // Comparisons are strict: `before(new Date(2000))` leaves out c, which has exactly that time. A
  // missing year satisfies `differs(1974)`, so c is found with b. Empty `details` still count as
  // present, so b is not among those without. An empty condition matches everything, but `anyOf()`
  // without alternatives matches nothing.
  const cases: [string, Where<Album>][] = [
    ['abcd', {}],
    ['c', { title: 'über alles' }],
    ['', { title: 'Über alles' }],
    ['d', { title: albums[3]!.title }],
    ['ac', { title: contains('ÜBER') }],
    ['b', { title: contains('0%') }],
    ['d', { title: contains('_') }],
    ['a', { title: startsWith('Über') }],
    ['ac', { title: atLeast('Ü') }],
    ['bc', { albumId: oneOf(['b', 'c', "x') OR 1"]) }],
    ['c', { albumId: oneOf(['b', 'c']), year: undefined, isLive: false }],
    ['acd', { albumId: differs('b') }],
    ['bc', { year: differs(1974) }],
    ['c', { year: undefined }],
    ['ad', { year: lessThan(1980) }],
    ['b', { year: greaterThan(1974) }],
    ['a', { year: 1974, isLive: true }],
    ['bcd', { isLive: false }],
    ['b', { addedAt: before(new Date(2000)) }],
    ['c', { addedAt: new Date(2000) }],
    ['ac', { genres: includes('Folk') }],
    ['acd', { dbDetails: undefined }],
    ['ab', anyOf({ isLive: true }, { title: contains('live') })],
    ['bd', allOf(anyOf({ albumId: 'b' }, { albumId: 'd' }), { year: greaterThan(0) })],
    ['', anyOf()],
  ]

  test.each(cases)('find %j by %j', (found, where) => {
    // Putting writes ids into objects, so copies are put, and the shared albums stay fit for the
    // next case.
    store.box(Album).putMany(albums.map(values => album({ ...values, id: 0 })))
    const query = store.box(Album).query(where)
    expect(query.values('albumId').join('')).toBe(found)
    expect(query.count()).toBe(found.length)
  })

  test('order, skip, limit, remove and insist on one', () => {
    const box = store.box(Album)
    box.putMany(albums.map(values => album({ ...values, id: 0 })))
    expect(box.query().values('title')).toEqual(albums.map(({ title }) => title))
    // By year and then key, both descending, the order is b (1980), d and a (1974), then c, which
    // has no year. Skipping one and taking two gives d and a.
    const query = box.query(
      {},
      { orderBy: { year: 'descending', albumId: 'descending' }, offset: 1, limit: 2 },
    )
    expect(query.find().map(({ albumId }) => albumId)).toEqual(['d', 'a'])
    expect(query.findFirst()?.albumId).toBe('d')
    expect(() => box.query({ year: 1974 }).findUnique()).toThrow(NonUniqueResultError)
    // Removal keeps to the offset and limit as well: d and a go. They were the only albums of
    // 1974, so the next `findUnique` finds none instead of several.
    expect(query.remove()).toBe(2)
    expect(box.query({ year: 1974 }).findUnique()).toBeUndefined()
    // The cast gets past the compiler; the type of a value is checked at run time too.
    expect(() => box.query({ artist: 0, title: 3 as unknown as string })).toThrow(TypeError)
    query.close()
    expect(() => query.find()).toThrow(StoreClosedError)
  })
})

describe('the file', () => {
  test('opens on a full disk: whether anybody has it is asked without writing', () => {
    store.close()
    const program = `
      import { Store } from '${import.meta.dirname}/store.ts'
      console.log(Store.isOpen('${directory}'))`
    // The limit of 0 keeps the process from writing to any file, much as a full disk would. Its
    // answer comes through a pipe, which the limit doesn't touch. Bash passes the Node.js path as
    // `$0` and the program as `$1`.
    const command = 'ulimit -f 0; exec "$0" --input-type=module -e "$1"'
    const answer = execFileSync('bash', ['-c', command, process.execPath, program], { encoding: 'utf8' })
    expect(answer).toBe('false\n')
  })

  const changed = (changes: Partial<EntityModel<Album>>, last = libraryModel.lastEntity): StoreModel => ({
    lastEntity: last,
    lastIndex: libraryModel.lastIndex,
    entities: [artistEntity, { ...albumEntity, ...changes }],
  })
  // Finds the property by its present id, so `changes` may replace the id itself.
  const withProperty = (id: number, changes: Partial<PropertyModel>) =>
    changed({
      properties: albumEntity.properties.map(property =>
        property.id === id ? { ...property, ...changes } : property,
      ),
    })

  test.each([
    ['an older last entity', changed({}, { id: 2, uid: '5' })],
    ['an older last property', changed({ lastProperty: { id: 11, uid: '5' } })],
    ['another uid of an entity', changed({ uid: '5' })],
    ['another uid of a property', withProperty(3, { uid: '5' })],
    ['another id of a property', withProperty(3, { id: 6 })],
    ['another uid of an index', withProperty(3, { index: { id: 4, uid: '5' } })],
    ['another type of a property', withProperty(3, { type: PropertyType.integer })],
  ])('refuses a model with %s and stays as it was', (_, model) => {
    store.box(Album).put(album({ albumId: 'a' }))
    // Closing comes before reading: SQLite moves what is still in its write-ahead log into
    // `data.db` when the last connection closes, and only then can the bytes be compared.
    store.close()
    const path = join(store.directory, 'data.db')
    const content = readFileSync(path)
    expect(() => Store.open(directory, model)).toThrow(StoreSchemaError)
    expect(readFileSync(path).equals(content)).toBe(true)
    // A refused open must not leave the directory marked as in use, or the next open would fail.
    expect(Store.isOpen(directory)).toBe(false)
    store = Store.open(directory, libraryModel)
    expect(store.box(Album).count()).toBe(1)
  })

  test('takes over a renamed, a newly queried and a new property, and lets removed ones go', () => {
    class Disc {
      id = 0
      key = ''
      isLive = false
      discs = 1
    }
    const kept = album({ albumId: 'a', title: 'Live', isLive: true })
    store.box(Album).putMany([kept, album({ albumId: 'b' })])
    // Removes the highest id, so that the put further down shows it isn't given out again: the new
    // disc gets 3, not 2.
    store.box(Album).removeMany([2])
    store.close()
    const [id, albumId, , , isLive] = albumEntity.properties as [
      PropertyModel,
      PropertyModel,
      0,
      0,
      PropertyModel,
    ]
    const newUid = '7463076453019332020'
    // Entity and properties keep their ids and uids, by which the file recognises them under new
    // names. Properties left out here, and the artist entity, are dropped.
    const entity: EntityModel<Disc> = {
      ...albumEntity,
      name: 'Disc',
      type: Disc,
      lastProperty: { id: 13, uid: newUid },
      properties: [
        id,
        { ...albumId, name: 'key' },
        { ...isLive, flags: PropertyFlag.valueIndex },
        { id: 13, uid: newUid, name: 'discs', type: PropertyType.integer, queried: true },
      ],
    }
    const later = Store.open(directory, { ...libraryModel, entities: [entity] })
    // The old record lacks `discs`. As the property isn't optional, it is both found and read as
    // 0, not as the 1 that the class starts with.
    expect(later.box(Disc).query({ isLive: true, discs: 0 }).find()).toEqual([
      { id: 1, key: 'a', isLive: true, discs: 0 },
    ])
    expect(later.box(Disc).put(new Disc())).toBe(3)
    later.close()
    // The file now knows property 13, which the library model has never heard of, so that model
    // counts as the older one.
    expect(() => Store.open(directory, libraryModel)).toThrow('newer')
  })
})

describe('other threads', () => {
  test('attach, change what is watched, and keep the store open', async () => {
    expect(() => Store.open(directory, libraryModel)).toThrow(StoreAlreadyOpenError)
    const isolate = await Isolate.spawn(stay)
    const query = store.box(Album).query({ albumId: 'far' })
    // `firstValueFrom` subscribes right away, so the watch is in place before the other thread
    // puts the album.
    const change = firstValueFrom(query.watch())
    const id = await callThread(isolate.thread, putAlbum, directory, 'far')
    expect((await change).findUnique()?.id).toBe(id)
    store.close()
    // Attaching needs a handle that is open somewhere; it doesn't open the store itself.
    expect(() => Store.attach(directory, libraryModel)).toThrow(StoreNotOpenError)

    await callThread(isolate.thread, openAndStay, directory)
    expect(Store.isOpen(directory)).toBe(true)
    // The thread is killed without closing its store. Its end has to be awaited, since only then
    // is its hold on the directory sure to be gone.
    const ended = new ReceivePort()
    isolate.sendOnExit(ended.port, 'ended')
    isolate.kill()
    await firstValueFrom(ended.messages)
    expect(Store.isOpen(directory)).toBe(false)
    ended.close()
  })

  test('do the work that takes long', async () => {
    const box = store.box(Album)
    box.putMany([album({ albumId: 'a' }), album({ albumId: 'b' })])
    expect(await box.removeAllAsync()).toBe(2)
    expect(box.isEmpty).toBe(true)
  })

  test('may be killed at any moment: what had finished is there, and nothing by halves', async () => {
    const home = join(directory, 'killed')
    // All rounds share one directory, so each writer starts on what the last killed one left. The
    // kill comes at the 61st line at the earliest in the first round, then at the 68th, 75th and
    // 82nd.
    for (let round = 0; round < 4; round++) {
      const writer = spawn(process.execPath, [
        join(import.meta.dirname, 'testing/crash_writer.ts'),
        home,
        `${round}`,
      ])
      const finished: string[] = []
      const lines = createInterface(writer.stdout)
      lines.on('line', name => {
        finished.push(name)
        // Once all three write, and then each time a little later.
        if (new Set(finished.map(line => line[0])).size === 3 && finished.length > 60 + 7 * round)
          writer.kill('SIGKILL')
      })
      // The lines close when the writer's output ends, so every name it managed to print is in
      // `finished`.
      await new Promise(resolve => lines.on('close', resolve))
      const survivor = Store.open(home, libraryModel)
      const artists = survivor.box(Artist).getAll()
      // Without this, a writer that failed at its start would pass the checks below with nothing
      // in hand.
      expect(finished.length).toBeGreaterThan(60)
      // Only this direction can be asked: a write may have been committed just before the kill,
      // with its name not yet printed.
      expect(finished.filter(name => !artists.some(artist => artist.name === name))).toEqual([])
      // An artist and its albums belong to one transaction, so a single missing or surplus album
      // would show a write done by halves.
      expect(survivor.box(Album).count()).toBe(artists.length * albumsAtOnce)
      survivor.close()
    }
  })
})
