/*
 * Runs the two metadata tasks directly, with no task runner, on a phone with a store of its own.
 * Most tests first collect the batches that the search emits and then hand them to the fetch, so
 * that a second search shows what the first fetch left to do. One development server serves the
 * whole run, so a change to its library outlives the test that makes it.
 */
import { from } from 'rxjs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { clock } from '#common/clock.ts'
import { profileIds } from '#dev_server/music_server/demo_people.ts'
import { type DevServer, startDevServer } from '#dev_server/start.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import { CoreObjectStateMigrator } from './core_object_state_migrator.ts'
import { fetchObjects, findObjectsToFetch } from './fetch_metadata.ts'
import { type IdBatch, idsOf } from './id_batch.ts'
import { SyncingPhone } from './testing/syncing_phone.ts'

let server: DevServer
beforeAll(async () => {
  server = await startDevServer()
})
afterAll(() => server.close())

/** The batches that are to be fetched now. */
async function findBatches(phone: SyncingPhone): Promise<IdBatch[]> {
  // Forgets what earlier steps emitted, since whatever is recorded from here on is taken for a
  // batch.
  phone.events.length = 0
  await findObjectsToFetch.run(phone.context)
  return phone.events.map(([, batch]) => batch as unknown as IdBatch)
}

test('what a synchronisation names is fetched once; what the server does not know, again after days', async () => {
  using phone = await SyncingPhone.signedIn(server)
  await phone.sync()
  const states = phone.store.box(CoreObjectState)
  const unknown = ['47:1:unheard-of', '47:1:asked-long-ago']
  // Neither id is in the server's library, so their states can only end as not found.
  states.putMany(unknown.map(objectId => new CoreObjectState({ objectId, persist: true })))
  const [batch, ...others] = await findBatches(phone)
  expect(others).toEqual([])
  const ids = idsOf(batch!)
  // Marked albums, and the tracks of playlists.
  const { albums, tracks } = server.musicServer.library
  expect(ids.filter(id => albums.has(id)).length).toBeGreaterThan(20)
  const trackId = phone.store.box(PlaylistData).getAll()[0]!.items[0]!.trackId
  expect(ids).toContain(trackId)

  // Emptied again, so that the `updatedObject` events compared below come from this fetch alone.
  phone.events.length = 0
  await fetchObjects.run(phone.context, batch!)
  expect(
    phone
      .told('updatedObject')
      .flatMap(({ objectIds }) => objectIds)
      .sort(),
  ).toEqual(ids.toSorted())
  const track = states.query({ objectId: trackId }).findUnique()
  expect(track).toMatchObject({ persist: true, trackAlbumId: tracks.get(trackId)?.albumId })
  // Nothing is due now: the known objects have their metadata, and the two unknown ones carry a
  // time of not being found that is only moments old.
  expect(await findBatches(phone)).toEqual([])

  const old = states.query({ objectId: unknown[1]! }).findUnique()!
  expect(old).toMatchObject({ metadata: undefined, notFoundTimestamp: expect.any(Date) })
  // Four days are more than the three that an unknown object rests. Only this one of the two is
  // set back, so the next search finds it and not the other.
  old.notFoundTimestamp = new Date(clock.now() - 4 * 24 * 3_600_000)
  states.put(old)
  expect((await findBatches(phone)).map(idsOf)).toEqual([[unknown[1]]])
})

test('a description that can not be read takes the place of none that can', async () => {
  using phone = await SyncingPhone.signedIn(server)
  const states = phone.store.box(CoreObjectState)
  const [album, other] = [...server.musicServer.library.albums.values()]
  const titles = [album!.title, other!.title]
  // Marks both albums as out of date, so that the search names them even when they have metadata,
  // and then gives the titles that are stored after the fetch.
  const fetchTitles = async () => {
    states.putMany(
      [album!, other!].map(({ id }) =>
        Object.assign(
          states.query({ objectId: id }).findUnique() ?? new CoreObjectState({ objectId: id, persist: true }),
          { needsUpdate: true },
        ),
      ),
    )
    for (const batch of await findBatches(phone)) await fetchObjects.run(phone.context, batch)
    return [album!, other!].map(({ id }) => states.query({ objectId: id }).findUnique()?.metadata?.['title'])
  }
  expect(await fetchTitles()).toEqual(titles)
  // A number as title makes the album's description unreadable, while the other album's new title
  // can be read. The first must keep its stored title and the second take the new one, though both
  // come in the same batch.
  Object.assign(album!, { title: 5 })
  other!.title = 'Renamed'
  expect(await fetchTitles()).toEqual([titles[0], 'Renamed'])
  // The server is shared, and later tests should find this album readable.
  Object.assign(album!, { title: titles[0] })
})

test('what is in the library or downloaded stays known, though anyone may say that there is no such thing', async () => {
  using phone = await SyncingPhone.signedIn(server)
  await phone.sync()
  const states = phone.store.box(CoreObjectState)
  // An album that isn't marked `outside`, so it is in the library that the phone has synchronised.
  const owned = [...server.musicServer.library.albums.values()].find(({ outside }) => !outside)!.id
  const [downloaded, gone, unasked] = ['46:1:downloaded', '47:1:gone', '47:1:unasked']
  phone.store
    .box(TrackDownloadEntity)
    .put(new TrackDownloadEntity({ trackId: downloaded, referencedBy: [], dbStatus: 'completed' }))
  const ids = [owned, downloaded, gone, unasked]
  // With the old states gone, the four below are the only ones that exist when the denials begin.
  for (const { id } of states.getAll()) states.remove(id)
  // All four start with metadata, and all but `unasked` are due.
  states.putMany(
    ids.map(
      objectId =>
        new CoreObjectState({ objectId, metadata: { title: 'Known' }, needsUpdate: objectId !== unasked }),
    ),
  )
  // The search also names objects of playlists, tags and recents, whose states were removed above,
  // so only the four ids count here.
  const wanted = async () => (await findBatches(phone)).flatMap(idsOf).filter(id => ids.includes(id))
  const denyAll = async () => {
    const parts = ids.map(id => {
      // A fragment with an empty body is how the server says that it doesn't know the object.
      const headers = { 'x-tarnhaus-fragment-type': ['object.album'], 'x-tarnhaus-fragment-id': [id] }
      return new ResponseFragment({}, { headers, body: new Uint8Array() })
    })
    const connectivity = { pages: { post: () => from(parts) } }
    // Each batch gets the denials of all four ids, whether it asked for them or not. This is how
    // `unasked` proves that a denial nobody requested changes nothing.
    for (const batch of await findBatches(phone))
      await fetchObjects.run({ ...phone.context, connectivity } as never, batch)
    return ids.filter(objectId => states.query({ objectId }).findUnique()?.metadata)
  }
  const letDaysPass = () => {
    const denied = states.getAll().filter(({ notFoundTimestamp }) => notFoundTimestamp)
    for (const state of denied) state.notFoundTimestamp = new Date(clock.now() - 4 * 24 * 3_600_000)
    states.putMany(denied)
  }
  // Only `gone` loses its metadata: the album is in the library, the track has a download, and the
  // denial of `unasked` is dropped.
  expect(await denyAll()).toEqual([owned, downloaded, unasked])
  // The two that were kept still need an update, but the fresh time of their denial holds them
  // back.
  expect(await wanted()).toEqual([])
  letDaysPass()
  expect(await wanted()).toEqual([owned, downloaded, gone])

  // Somebody has taken it out of the library on another phone.
  const removed = Object.values(profileIds).map(profileId => ({
    ...{ objectId: owned, objectType: 'album', marker: 'library', profileId },
  }))
  // Takes the library marker from each profile, since a marker left with one of them could still
  // keep the album known. Denied again, the album now loses its metadata, while the download still
  // protects the track.
  await phone.take({ markers: { added: [], removed } })
  expect(await denyAll()).toEqual([downloaded, unasked])
})

test('many objects are fetched in batches', async () => {
  using phone = new SyncingPhone()
  const objects = Array.from({ length: 2500 }, (_, index) => new CoreObjectState({ objectId: `47:${index}` }))
  phone.store.box(CoreObjectState).putMany(objects)
  expect((await findBatches(phone)).map(batch => idsOf(batch).length)).toEqual([1000, 1000, 500])
})

test('stored tracks of earlier versions get to know their album', async () => {
  using phone = new SyncingPhone()
  const states = phone.store.box(CoreObjectState)
  const metadata = { objectType: 'track', album: { albumId: 'a' } }
  const objects = Array.from(
    { length: 250 },
    (_, index) => new CoreObjectState({ objectId: `${index}`, metadata }),
  )
  // One track already has an album and one object is no track. Both must keep their `trackAlbumId`
  // as it was, and still get the new version.
  objects[7]!.trackAlbumId = 'known'
  objects[8]!.metadata = { objectType: 'album', album: { albumId: 'a' } }
  states.putMany(objects)
  await CoreObjectStateMigrator.migrate(phone.store, phone.context.logger)
  const albums = states.getAll().map(({ trackAlbumId, version }) => `${trackAlbumId} ${version}`)
  // Cuts out the two special rows at positions 7 and 8, so that the other 248 can be compared as
  // one value.
  expect(albums.splice(7, 2)).toEqual(['known 1', 'undefined 1'])
  expect(new Set(albums)).toEqual(new Set(['a 1']))
  expect(phone.lines.at(-1)).toBe('Completed CoreObjectState migrations. Total of 250 objects processed')
})
