/*
 * Runs the upkeep of downloads against a real object store and real files, while the network and
 * the neighbouring services are small functions in the tests. Store and disposer are made anew
 * before each test. A test puts records, calls the code or emits an event on the bus, and then
 * looks at what was told, removed or kept. Later steps build on the state that earlier ones leave,
 * so their order within a test matters.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { NEVER } from 'rxjs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Store } from '#platform/object_store/store.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { BackgroundImageCachingRecord } from '#src/database/background_image_caching_record.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { openStore } from '#src/database/open_store.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { SyncPlaylistUpdateEvent } from '#src/events/events.ts'
import { UriImageCacheManager } from '#src/library/images/uri_image_cache_manager.ts'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { CoreDisposer } from '#src/logging/core_disposer.ts'
import type { DownloadItemRequest } from '#src/records/downloads/download_item_request.ts'
import { SmartDownloadRotation } from '../smart/smart_download_rotation.ts'
import { DownloadProgressNotifier } from '../status/download_progress_notifier.ts'
import { BackgroundImageCacheManager } from '../storage/background_image_cache_manager.ts'
import { coverKeyOf, DownloadedArtworkCacheManager, DownloadedCovers } from '../storage/downloaded_covers.ts'
import { DownloadPersistenceService } from './download_persistence.ts'
import { DownloadedPlaylists } from './downloaded_playlists.ts'

const app = givenTestApp()
let home: string
let store: Store
let disposer: CoreDisposer
beforeEach(async () => {
  home = process.env['LUMO_HOME']!
  store = await openStore(join(home, 'store'))
  disposer = new CoreDisposer(bus)
  StoreBackgroundOpQueueManager.enable()
})
afterEach(async () => {
  // The bus handlers of a test work on the store, so they are ended first and the store closes
  // last.
  await disposer.disposeAll()
  await StoreBackgroundOpQueueManager.disable()
  store.close()
})

/**
 * A second put for the same objectId has to replace the first record: when "a" goes from pending
 * to failed, a pending record left behind would keep the session open. Fields in "more" win over
 * the defaults, as they are spread last.
 */
const putItem = (objectId: string, dbStatus: string, more: Partial<DownloadableEntity> = {}) =>
  store
    .box(DownloadableEntity)
    .put(
      new DownloadableEntity({ objectId, objectType: 'album', dbStatus, requestContext: 'manual', ...more }),
    )

test('a session lasts until nothing is to come, and tells of new failures once', async () => {
  const notifier = new DownloadProgressNotifier(store)
  const told: unknown[] = []
  const onSummary = ({ payload }: Event) => told.push(payload)
  bus.addEventHandler('download.session.summary', onSummary)
  notifier.finishedSessions.subscribe(outcome => told.push(outcome))
  // The second round repeats the first with the same failure of "a". It was told in round one, so
  // the summaries count 1 and then 0.
  for (let round = 0; round < 2; round++) {
    putItem('a', 'pending')
    putItem('b', 'completed')
    // Two updates overlap on purpose. If each of them ended the session, the list of summaries
    // below would have more than one entry per round.
    await Promise.all([notifier.update(), notifier.update()])
    expect(notifier.session).toMatchObject({ totalCount: 2, completedCount: 1 })
    putItem('a', 'failed')
    await Promise.all([notifier.update(), notifier.update()])
    expect(notifier.session).toBeUndefined()
  }
  bus.removeEventHandler('download.session.summary', onSummary)
  // Both listeners push into the same list; what carries completedByPersonCount is set aside,
  // which leaves one entry per round to compare.
  expect(told.filter(said => !('completedByPersonCount' in (said as object)))).toEqual([
    { failedCount: 1 },
    { failedCount: 0 },
  ])
  notifier.dispose()
})

test('smart downloads that the server has dropped leave as the new ones come', async () => {
  const removed: string[] = []
  // The functions below read these variables at each call, so assigning to them later changes what
  // the rotation finds.
  let [pending, untold, updates] = [2, 0, 0]
  const rotation = new SmartDownloadRotation({
    countPending: async () => pending,
    countUntold: async () => untold,
    remove: async id => void removed.push(id),
    requestUpdate: async () => {
      updates++
      return 'noUpdatesExist' as const
    },
    isTornDown: () => false,
  })
  // With 2 pending, nothing may go yet. "b" is handed in twice but leaves once, as the final list
  // shows.
  for (const id of ['a', 'b', 'b', 'c']) await rotation.removeInTurn(id)
  // The end of a manual download releases nothing; the end of a smart one below lets exactly "a"
  // go.
  await rotation.onItemEnded('manual', 0)
  expect(removed).toEqual([])
  await rotation.onItemEnded('smart', 1)
  expect(removed).toEqual(['a'])
  await rotation.onItemEnded('smart', 0)
  // Once nothing is pending, there is nothing to wait for: handing in "d" leaves the queue empty,
  // in the order of arrival.
  pending = 0
  await rotation.removeInTurn('d')
  expect(removed).toEqual(['a', 'b', 'c', 'd'])
  // One untold item is enough to hold the request back, even at a count of 0. The 0 updates also
  // prove that no step before this asked for any.
  untold = 1
  await rotation.requestUpdateIfDue(0)
  expect(updates).toBe(0)
  untold = 0
  // Three zeros bring two requests, which is what one request per drop to 0 gives: the first 0,
  // and the one after the 1.
  for (const count of [0, 0, 1, 0]) await rotation.requestUpdateIfDue(count)
  expect(updates).toBe(2)
})

test.each([
  ['was cut off', true],
  ['is followed by a new store', false],
])('at the next start, the note of a logout that %s is forgotten: %s', async (_, isForgotten) => {
  const notes = new DownloadPersistenceService(join(home, 'media'), store)
  const owner = { serverId: 'server', userId: 'ada' }
  putItem('a', 'pending')
  expect(await notes.persistDownloads(owner)).toBe(true)
  // Emptying the box plays the new store. The note outlives clearLeftovers only then; with "a"
  // still in the store, the logout did not get to its end and the note goes.
  if (!isForgotten) store.box(DownloadableEntity).removeAll()
  await notes.clearLeftovers()
  expect(notes.hasPersistedDownloadsFor(owner)).toBe(!isForgotten)
})

test('a downloaded playlist follows its tracks, also those of which nothing is known yet', async () => {
  const media = join(home, 'media')
  mkdirSync(media)
  const requests: DownloadItemRequest[] = []
  // The instance is not kept in a variable: its constructor registers the bus handlers, and these
  // work until the disposer ends them.
  new DownloadedPlaylists({
    ...{ store, disposer, mediaDirectory: media },
    request: request => requests.push(request),
    removeItem: async () => {},
    cancelTransfers: async () => {},
    onTracksRemoved: () => {},
    onItemsChanged: () => {},
  })
  putItem('list', 'completed', { objectType: 'playlist', requestedTrackIds: ['own', 'shared'] })
  const tracks = store.box(TrackDownloadEntity)
  // "own" belongs to the playlist alone, so its record and file must go. "shared" is also held by
  // "album", so it only loses one reference.
  for (const [trackId, referencedBy] of [
    ['own', ['list']],
    ['shared', ['list', 'album']],
  ] as const) {
    tracks.put(new TrackDownloadEntity({ trackId, referencedBy: [...referencedBy], dbStatus: 'completed' }))
    writeFileSync(join(media, trackId), trackId)
  }
  const change = { playlistId: 'list', addedTracks: ['new'], removedTracks: ['own', 'shared'] }
  bus.emit(new SyncPlaylistUpdateEvent(change))
  // Emitting does not wait for the handler. Files are deleted after the records have changed, so
  // once "own" is gone the records can be checked at once.
  await vi.waitFor(() => expect(existsSync(join(media, 'own'))).toBe(false))
  expect(existsSync(join(media, 'shared'))).toBe(true)
  expect(tracks.getAll().map(({ trackId, referencedBy }) => [trackId, referencedBy])).toEqual([
    ['shared', ['album']],
  ])
  expect(requests).toEqual([])
  const metadata = { ...trackMetadata('new', { isDownloadSupported: true }) }
  // The state has to be in the store before the event, because the retry reads it from there and
  // not from the event.
  store.box(CoreObjectState).put(new CoreObjectState({ objectId: 'new', metadata }))
  bus.emit(new Event('core.reloadObjectState', { objectId: 'new', objectType: 'track' }))
  // Longer than the 500 by which the retry is debounced.
  await app.time.advance(600)
  expect(requests).toMatchObject([{ item: { objectId: 'list' }, overwriteExisting: true }])
})

test('covers from the background are taken over, and go with the last album that has them', async () => {
  // Whatever is fetched over these two managers fails, so a cover found later can only come from
  // the background files.
  const answer = { status: 500, header: () => undefined, bytes: new Uint8Array() }
  const artwork = new DownloadedArtworkCacheManager(async () => answer)
  const images = new UriImageCacheManager(async () => answer)
  const connectivity = {
    ...{ isOnline: true, networkType: 'wifi' as const, account: undefined, cacheScope: 'server' },
    ...{ statusChanges: NEVER, networkChanges: NEVER },
    imageUrlOf: (address: string) => address.replace('api:', 'http://server/'),
  }
  const covers = new DownloadedCovers({ store, connectivity }, { artwork, images })
  const states = store.box(CoreObjectState)
  // "a" and "b" share a cover and "c" has its own, which makes the last owner of a cover matter.
  for (const [objectId, imageUri] of [
    ['a', 'api:one'],
    ['b', 'api:one'],
    ['c', 'api:two'],
  ] as const) {
    putItem(objectId, 'completed')
    states.put(new CoreObjectState({ objectId, metadata: { imageUri } }))
  }
  const folder = join(home, 'img')
  const requests = {
    get: async (path: string) => ({
      ...{ status: 200, headers: { 'content-type': 'image/png' }, body: Buffer.from(path) },
    }),
  }
  const reader = { ...connectivity, requests } as never
  // The repeated address checks that caching the same image twice does no harm to the takeover.
  for (const uri of ['api:one', 'api:one', 'api:two'])
    await BackgroundImageCacheManager.cacheImage(reader, folder, uri, store)
  const signal = new AbortController().signal
  await BackgroundImageCacheManager.feedImageCacheWithImagesDownloadedInTheBackground(
    artwork,
    folder,
    store,
    signal,
  )
  expect(store.box(BackgroundImageCachingRecord).isEmpty).toBe(true)
  // The scope must equal the cacheScope above, or the key would miss covers that are there.
  const isThere = async (uri: string) =>
    (await images.getFileFromCache(coverKeyOf('server', uri)!)) !== undefined
  expect([await isThere('api:one'), await isThere('api:two')]).toEqual([true, true])

  const remove = async (objectId: string) => {
    // The record goes before the covers are looked at, so that the removed album no longer counts
    // as an owner. Its CoreObjectState stays.
    store.box(DownloadableEntity).query({ objectId }).remove()
    await covers.removeCoversOfRemovedAlbums([{ objectId, objectType: 'album' }])
  }
  await remove('a')
  expect(await isThere('api:one')).toBe(true)
  await remove('b')
  expect([await isThere('api:one'), await isThere('api:two')]).toEqual([false, true])
  // An answer that is no picture is never kept.
  states.put(new CoreObjectState({ objectId: 'd', metadata: { imageUri: 'api:three' } }))
  await expect(covers.cacheCover('d')).rejects.toThrow('500')
  covers.dispose()
  images.close()
})
