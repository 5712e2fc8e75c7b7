/*
 * Runs whole download flows against a local track server, with a new store and media folder in a
 * temporary directory for each test. What the flow sends out is gathered in one list, and the
 * tests poll that list, the folder, the store's records and the server's transfers until the
 * expected state is there. A flow exists only once it has been started, so whatever a test puts
 * into the store or folder before that looks like the remains of an earlier worker. Some tests
 * start several workers in turn on the same store, and the gathered reports then run on across all
 * of them.
 */
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { of, Subject } from 'rxjs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { toJson } from '#common/json_records.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { Store } from '#platform/object_store/store.ts'
import type { ConnectivityStatus } from '#src/connectivity/network/answers/screen_answer.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { getStoreModel } from '#src/database/store_model.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { isTrackDownloaded } from '#src/database/track_files.ts'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { TrackMetadata } from '#src/records/metadata.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import { plainReader, startDownloading } from '../testing/downloading.ts'
import { contentOf, TrackServer } from '../testing/track_server.ts'
import type { DownloadFlowController, DownloadFlowOptions } from './download_flow_controller.ts'
import type { DownloadReports } from './download_worker_messages.ts'
import { removeDownloadedItems } from './removal.ts'

let home: string
let store: Store
let server: TrackServer
let flow: DownloadFlowController
let status: ConnectivityStatus
let statusChanges: Subject<ConnectivityStatus>
/**
 * Pairs of a report's type and its first argument, in the order in which they were sent.
 */
let reports: [keyof DownloadReports, unknown][]
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'lumo-flow-'))
  mkdirSync(join(home, 'media'))
  store = Store.open(join(home, 'store'), getStoreModel())
  // Albums one and two share track b, which is why fetching both takes three transfers and not
  // four. Track d belongs to three alone, so its presence shows whether that album was fetched.
  server = new TrackServer({ one: ['a', 'b'], two: ['b', 'c'], three: ['d'] })
  status = 'available'
  statusChanges = new Subject()
  reports = []
})
afterEach(async () => {
  // The flow ends first and its transfers are awaited before the store closes and the folder goes,
  // since a transfer that still ran would need both.
  flow.dispose()
  await flow.cancelDownloadOfTracks()
  server.close()
  store.close()
  rmSync(home, { recursive: true })
})

/**
 * Options from a test are spread last in here, so they take the place of the store and reader that
 * are set by default. A second call in the same test replaces the flow, so the earlier one has to
 * be disposed of beforehand.
 */
async function start(options: Partial<DownloadFlowOptions> = {}) {
  const address = await server.start()
  const note = (type: keyof DownloadReports, ...payload: unknown[]) => void reports.push([type, payload[0]])
  // The value of status is copied at this moment, so assigning the variable later affects just the
  // next start. The subject is shared, and what it emits reaches the running flow.
  const reader = Object.assign(plainReader(address), { status, statusChanges })
  flow = await startDownloading(home, address, note, { store, reader, ...options })
  return address
}
/**
 * Without overwriting, a request is dropped if one that covers it still waits.
 */
const request = (objectId: string, requestContext = 'manual') =>
  flow.downloadItem({ item: { objectId, objectType: 'album' }, requestContext, overwriteExisting: false })
const told = <K extends keyof DownloadReports>(type: K) =>
  reports.filter(([kind]) => kind === type).map(([, payload]) => payload as DownloadReports[K])
/**
 * An item that is finished twice is listed twice, so the polls below can tell a second completion
 * from the first.
 */
const completed = () => told('item_download_complete').map(({ item }) => item.objectId)
const files = () => readdirSync(join(home, 'media')).sort()
/**
 * Undefined as long as the item has no record, which lets a poll wait for the record to appear.
 */
const statusOf = (objectId: string) => store.box(DownloadableEntity).query({ objectId }).findFirst()?.dbStatus

test('items share their tracks, and give them up one after the other', async () => {
  await start()
  request('one')
  request('two')
  // The first request for two is still on its way to its record, so this one is covered by it and
  // brings no third completion.
  request('two')
  await expect.poll(completed).toEqual(['one', 'two'])
  expect([server.transfers.toSorted(), files()]).toEqual([
    ['a', 'b', 'c'],
    ['a', 'b', 'c'],
  ])
  // Each album counts both of its tracks, so the bytes of b are in both sums although they came
  // over the network once. The expected numbers rely on a, b and c having contents of equal
  // length.
  const sizes = told('item_download_complete').map(({ size }) => size)
  expect(sizes).toEqual([contentOf('a').length * 2, contentOf('a').length * 2])

  const remove = (itemIds: string[]) =>
    removeDownloadedItems({
      itemIds,
      removalReason: 'manual',
      mediaDir: join(home, 'media'),
      store,
      profileId: () => 'me',
      cancelTransfers: ids => flow.cancelDownloadOfTracks(ids),
    })
  // Just a goes with album one, since two still refers to b. Album two is named as affected
  // because of that shared track, and the unknown id is passed over without an error.
  expect(await remove(['one', 'unknown'])).toEqual({
    items: [{ objectId: 'one', objectType: 'album' }],
    trackIds: ['a'],
    affectedItemIds: ['one', 'two'],
  })
  expect(files()).toEqual(['b', 'c'])
  await remove(['two'])
  // With its last item gone, a track loses its record as well as its file.
  expect([files(), store.box(TrackDownloadEntity).count()]).toEqual([[], 0])
  // One mutation for each item that was really removed: the unknown id has left none.
  const mutations = store.box(PendingMutation).getAll()
  expect(mutations.map(edit => [edit.objectId, edit.mutationType, edit.removalReason])).toEqual([
    ['one', 'downloadRemoved', 'manual'],
    ['two', 'downloadRemoved', 'manual'],
  ])
})

test('a pause puts back what is under way, and says its reason once', async () => {
  // Keeps both transfers open long enough for the pause to meet them under way.
  server.pause = 20
  await start({ initialPauseFacts: { freeDiskSpace: 1, wifiOnlyDownloads: true } })
  request('one')
  await expect.poll(() => server.transfers.length).toBe(2)
  // With music playing, it has gone on while the application wasn't on the screen.
  flow.handleAppBackgrounded(false)
  // No move to the background was reported before, so this is no return from it and the record
  // isn't set to pending.
  expect(statusOf('one')).toBe('inProgress')
  flow.setPauseFacts({ isUserPaused: true })
  // A second reason while the flow is paused already brings no further report.
  flow.setPauseFacts({ thermalStatus: 'critical' })
  await expect.poll(files).toEqual([])
  expect(statusOf('one')).toBe('enqueued')
  // The user's pause ends, but the critical temperature still holds the flow, so there is no word
  // of an end to the pause yet.
  flow.setPauseFacts({ isUserPaused: false })
  expect(told('pause_state_notification')).toEqual([
    // Whoever still thinks that they are paused has to hear that they aren't.
    { isPaused: false, reason: undefined },
    { isPaused: true, reason: 'userPaused' },
  ])
  // Severe is still acceptable to this flow, so the last reason falls away and the album starts
  // over from its enqueued state.
  flow.setPauseFacts({ thermalStatus: 'severe' })
  await expect.poll(completed).toEqual(['one'])
  expect(told('pause_state_notification').at(-1)).toEqual({ isPaused: false, reason: undefined })
})

test('the queue is told of with all that waits, and with what is under way also after a short pause', async () => {
  server.pause = 1000
  // Installed before the start, because the controller sets up its timer in the constructor and
  // that timer has to run on virtual time.
  const time = new VirtualClock(Date.now()).install()
  try {
    await start()
    request('one')
    await expect.poll(() => server.transfers.length).toBe(2)
    await time.advance(1000)
    // The short pause gives up both transfers and the end of it begins them again, which makes two
    // and two, four in all.
    flow.setPauseFacts({ isUserPaused: true })
    flow.setPauseFacts({ isUserPaused: false })
    await expect.poll(() => server.transfers.length).toBe(4)
    await time.advance(1000)
    const queue = () => told('download_queue_items').at(-1)
    expect(queue()).toEqual({ currentItemId: 'one', queuedItemIds: [] })
    request('three')
    await expect.poll(queue).toEqual({ currentItemId: 'one', queuedItemIds: ['three'] })
    await flow.cancelAll()
    // Also with what waits for another try.
    server.pause = 0
    // The first attempt is refused, which moves the request from those in progress to those that
    // wait for a retry.
    server.troubles.push('refused')
    request('two')
    // Moves the clock in small steps, so that the poll can catch the time between the refusal and
    // the next attempt.
    const next = () => time.advance(100).then(queue)
    await expect.poll(next).toEqual({ currentItemId: undefined, queuedItemIds: ['two'] })
  } finally {
    // Also when an expectation fails, or the tests after this one would run on the virtual clock.
    time.restore()
  }
})

test('cancelling smart downloads leaves those that the user has asked for', async () => {
  server.pause = 20
  await start()
  request('one')
  // Downloads go one item at a time, so three still waits behind one when the smart downloads are
  // cancelled.
  request('three', 'smart')
  await expect.poll(() => server.transfers.length).toBe(2)
  await flow.cancelAll('smart')
  await expect.poll(completed).toEqual(['one'])
  expect(flow.hasDownloadWork).toBe(false)
  expect(server.transfers).not.toContain('d')

  request('two')
  // Without a context the user's own request goes too. Album one was complete, so its two files
  // stay, and c has not arrived.
  await flow.cancelAll()
  expect([flow.hasDownloadWork, files()]).toEqual([false, ['a', 'b']])
})

test('an item that is wanted again while it downloads is finished by its last turn', async () => {
  server.pause = 20
  await start()
  request('one')
  request('three')
  await expect.poll(() => server.transfers.length).toBe(2)
  // An item in progress doesn't cover a new request, so one is queued again behind three. Its
  // first turn then ends without a completion report.
  request('one')
  // Not before the others, as if nothing more were to come.
  await expect.poll(completed).toEqual(['three', 'one'])
  // The transfers are a, b and d: the second turn of one finds its files there and fetches
  // nothing.
  expect([server.transfers.length, statusOf('one')]).toEqual([3, 'completed'])
})

test('what is asked for during a pause is noted down, and stays what the user wants', async () => {
  await start({ initialPauseFacts: { freeDiskSpace: 1, isUserPaused: true } })
  // A smart request doesn't cover the user's, so one is asked for in both contexts and two in the
  // smart one alone.
  request('one', 'smart')
  request('one')
  request('two', 'smart')
  // Records are written during a pause as well. Just the later stages stand still.
  await expect.poll(() => [statusOf('one'), statusOf('two')]).toEqual(['pending', 'pending'])
  await flow.cancelAll('smart')
  flow.setPauseFacts({ isUserPaused: false })
  await expect.poll(completed).toEqual(['one'])
  // Asking again on behalf of smart downloads must not take the item away from the user: the
  // record keeps its manual context.
  request('one', 'smart')
  await expect.poll(completed).toEqual(['one', 'one'])
  const item = store.box(DownloadableEntity).query({ objectId: 'one' }).findFirst()
  // Track c belongs to two alone, so its absence shows that the cancelled album was not fetched.
  expect([item?.requestContext, server.transfers.includes('c')]).toEqual(['manual', false])
})

test('a track that came to a downloaded playlist before the application ended is fetched by the next worker', async () => {
  const tracks = ['a', 'b']
  const items = tracks.map(trackId => ({ trackId, playlistItemId: undefined }))
  store.box(PlaylistData).put(new PlaylistData({ playlistId: 'mix', name: 'Mix', items }))
  store.box(CoreObjectState).putMany(
    tracks.map(objectId => {
      const metadata = toJson(TrackMetadata, trackMetadata(objectId, { isDownloadSupported: true }))
      return new CoreObjectState({ objectId, metadata })
    }),
  )
  // The playlist holds a and b, but its record has asked for a alone and counts as completed: the
  // state left behind when the application ends too early.
  const mix = {
    objectId: 'mix',
    objectType: 'playlist' as const,
    requestedTrackIds: ['a'],
    dbStatus: 'completed',
  }
  store.box(DownloadableEntity).put(new DownloadableEntity(mix))
  store
    .box(TrackDownloadEntity)
    .put(
      new TrackDownloadEntity({ trackId: 'a', referencedBy: ['mix'], dbStatus: 'completed', quality: 'cd' }),
    )
  writeFileSync(join(home, 'media', 'a'), '')
  await start()
  await expect.poll(completed).toEqual(['mix'])
  // Nobody has requested anything here. The worker found the growth by itself, and took the file
  // of a as it was.
  expect(server.transfers).toEqual(['b'])
})

test('a playlist whose tracks nobody knows yet, as after a login, has them all before it is complete', async () => {
  const items = ['a', 'b', 'book'].map(trackId => ({ trackId, playlistItemId: undefined }))
  store.box(PlaylistData).put(new PlaylistData({ playlistId: 'mix', name: 'Mix', items }))
  // The last id is no longer among the playlist's items, and must not keep the playlist from
  // becoming complete.
  const requestedTrackIds = ['a', 'b', 'no longer in it']
  const mix = { objectId: 'mix', objectType: 'playlist' as const, requestedTrackIds, dbStatus: 'completed' }
  store.box(DownloadableEntity).put(new DownloadableEntity(mix))
  // Answers as the server's page would, with one fragment for each track. The book is marked as
  // not downloadable, so no file is expected for it.
  const partOf = (id: string) => {
    const metadata = toJson(TrackMetadata, trackMetadata(id, { isDownloadSupported: id !== 'book' }))
    const headers = { 'x-tarnhaus-fragment-type': ['object.track'], 'x-tarnhaus-fragment-id': [id] }
    return new ResponseFragment({}, { headers, body: Buffer.from(JSON.stringify(metadata)) })
  }
  const pages = { post: () => of(...items.map(({ trackId }) => partOf(trackId))) }
  const address = await server.start()
  // The reader needs the server's address before it can be built, so this test does for itself
  // what the start helper does elsewhere.
  const reader = Object.assign(plainReader(address), { pages })
  flow = await startDownloading(home, address, (type, ...payload) => void reports.push([type, payload[0]]), {
    ...{ store, reader },
  })
  await expect.poll(completed).toEqual(['mix'])
  expect(files()).toEqual(['a', 'b'])
})

test('a track that leaves its item while the others are still noted down is wanted by nobody', async () => {
  // One track more than the hundred that are to stay, so exactly the last one leaves.
  const tracks = Array.from({ length: 101 }, (_, index) => `${index}`)
  server = new TrackServer({ mix: tracks })
  await start()
  const items = store.box(DownloadableEntity)
  const leaving = items
    .query({ objectId: 'mix' })
    .watch()
    .subscribe(query => {
      const item = query.findFirst()
      // Waits until all 101 ids are in the record. Writing the shorter list wakes this
      // subscription again, and the same check then ends it there instead of writing for ever.
      if (item?.requestedTrackIds.length !== tracks.length) return
      items.put(Object.assign(item, { requestedTrackIds: tracks.slice(0, 100) }))
    })
  request('mix')
  await expect.poll(completed).toEqual(['mix'])
  leaving.unsubscribe()
  // A record for the track that left would still stand at pending, since no item is there to fetch
  // it for.
  expect(store.box(TrackDownloadEntity).query({ dbStatus: 'pending' }).values('trackId')).toEqual([])
})

test('smart downloads let the others go first', async () => {
  server.pause = 20
  await start()
  request('one', 'smart')
  request('three', 'smart')
  await expect.poll(() => server.transfers.length).toBe(2)
  // Album three has waited longer, but two is the user's and overtakes it. Album one is under way
  // and still ends first.
  request('two')
  await expect.poll(completed).toEqual(['one', 'two', 'three'])
})

test('albums that smart downloads had chosen come also when the user asks for all of them', async () => {
  await start({ initialPauseFacts: { freeDiskSpace: 1, isUserPaused: true } })
  // Both smart requests come before both manual ones, so each of the user's requests meets a smart
  // one for the same album.
  for (const context of ['smart', 'manual']) for (const album of ['one', 'three']) request(album, context)
  await expect.poll(() => [statusOf('one'), statusOf('three')]).toEqual(['pending', 'pending'])
  await flow.cancelAll('smart')
  flow.setPauseFacts({ isUserPaused: false })
  await expect.poll(completed).toEqual(['one', 'three'])
})

test('a smart download that is cancelled is not in progress, though another album brings tracks that it shares', async () => {
  server.pause = 100
  await start()
  request('two', 'smart')
  await expect.poll(() => server.transfers.length).toBe(2)
  // The pause puts two back in the queue, so that one, which the user wants, has its turn first.
  // As it brings b, the record of two also reads as in progress while its request merely waits.
  flow.setPauseFacts({ isUserPaused: true })
  request('one')
  flow.setPauseFacts({ isUserPaused: false })
  await expect.poll(() => statusOf('two')).toBe('inProgress')
  await flow.cancelAll('smart')
  expect(statusOf('two')).toBe('enqueued')
})

test('a smart download that comes in another quality goes on when others are cancelled', async () => {
  await start()
  request('one', 'smart')
  await expect.poll(completed).toEqual(['one'])
  server.pause = 20
  flow.quality = 'original'
  // Its files are there in the former quality, so this is a conversion, which cancelling smart
  // downloads must leave alone. Album three has no files yet and is dropped.
  request('one', 'smart')
  request('three', 'smart')
  await expect.poll(() => server.transfers.length).toBe(4)
  await flow.cancelAll('smart')
  await expect.poll(completed).toEqual(['one', 'one'])
  expect([flow.hasDownloadWork, server.transfers.includes('d')]).toEqual([false, false])
})

test('an album is complete at its first turn when the user asks for it after smart downloads', async () => {
  await start({ initialPauseFacts: { freeDiskSpace: 1, isUserPaused: true } })
  for (const context of ['smart', 'manual']) for (const album of ['one', 'three']) request(album, context)
  // One report for each request that got its record: two albums in two contexts. The smart ones
  // left the queue as the manual ones came in, hence two waiting and none of them smart.
  await expect.poll(() => told('download_queue_state').length).toBe(4)
  expect(told('download_queue_state').at(-1)).toEqual({ queuedRequests: 2, queuedSmartRequests: 0 })
  flow.setPauseFacts({ isUserPaused: false })
  // A smart request still waiting for the same album would hold back the completion until a second
  // turn.
  await expect.poll(completed).toEqual(['one', 'three'])
})

test('another quality replaces the files, and a whole file that was not noted down is not fetched again', async () => {
  await start()
  request('one')
  await expect.poll(completed).toEqual(['one'])
  flow.quality = 'original'
  request('one')
  await expect.poll(completed).toEqual(['one', 'one'])
  expect(server.transfers.toSorted()).toEqual(['a', 'a', 'b', 'b'])
  expect(told('mark_item_with_download_status').map(({ status }) => status)).toContain('waitingToConvert')
  expect(
    store
      .box(TrackDownloadEntity)
      .getAll()
      .map(({ quality }) => quality),
  ).toEqual(['original', 'original'])

  // As if the process had ended before the record was written.
  const track = store.box(TrackDownloadEntity).query({ trackId: 'a' }).findFirst()!
  // The file is whole, but the record says that it has yet to come.
  store.box(TrackDownloadEntity).put(Object.assign(track, { dbStatus: 'enqueued' }))
  request('one')
  await expect.poll(completed).toEqual(['one', 'one', 'one'])
  expect(server.transfers).toHaveLength(4)
})

test('a downloaded album keeps its music when something that shares it is given up while it comes in another quality', async () => {
  await start()
  request('one')
  await expect.poll(completed).toEqual(['one'])
  server.pause = 20
  flow.quality = 'original'
  request('two')
  // Tracks a and b came first, now b and c are under way. Since b is shared, album one is in
  // conversion too.
  await expect.poll(() => server.transfers.length).toBe(4)
  expect(statusOf('one')).toBe('conversionInProgress')
  const { affectedItemIds } = await removeDownloadedItems({
    itemIds: ['two'],
    removalReason: 'manual',
    mediaDir: join(home, 'media'),
    store,
    profileId: () => 'me',
    cancelTransfers: async (trackIds, itemIds) => {
      // The items leave their queues before the transfers stop, so that no queue begins the same
      // transfers again.
      await flow.cancelItems(itemIds)
      await flow.cancelDownloadOfTracks(trackIds)
    },
  })
  // The former file of b stayed in place while the new one was coming, so album one can still be
  // played in full.
  expect([files(), isTrackDownloaded.run(join(home, 'media'), 'b', store)]).toEqual([['a', 'b'], true])
  flow.fetchMissingTracks(affectedItemIds)
  await expect.poll(completed).toEqual(['one', 'one'])
  expect([files(), statusOf('one')]).toEqual([['a', 'b'], 'completed'])
})

test('an item fails after five attempts, and begins anew only when it is requested again', async () => {
  // Album three has a single track, so each attempt makes one transfer and uses up one refusal.
  // After five of them the server answers properly again.
  server.troubles.push(...Array(5).fill('refused'))
  await start()
  const time = new VirtualClock(Date.now()).install()
  try {
    request('three')
    // Each poll moves the clock on by 500, past the waits between the attempts.
    await expect.poll(() => time.advance(500).then(() => statusOf('three'))).toBe('failed')
  } finally {
    time.restore()
  }
  expect(told('item_download_failed')).toHaveLength(1)
  expect(server.transfers).toHaveLength(5)
  // A connection that comes back is no reason to try a failed item again.
  statusChanges.next('available')
  expect(statusOf('three')).toBe('failed')
  request('three')
  await expect.poll(completed).toEqual(['three'])
})

test('files that no record knows are removed at the start, unless they are noted down elsewhere', async () => {
  const write = (...names: string[]) => {
    for (const name of names) writeFileSync(join(home, 'media', name), '')
  }
  write('left', 'temp-left', '.removing')
  // As long as this file is there, stray files in the media folder may still belong to what it
  // lists, so the first worker leaves all three.
  writeFileSync(join(home, 'persisted_downloads.json'), '{}')
  await start()
  expect(files()).toEqual(['.removing', 'left', 'temp-left'])
  // The first worker has to be gone before a second one starts on the same folder, now without the
  // list.
  flow.dispose()
  server.close()
  rmSync(join(home, 'persisted_downloads.json'))
  await start()
  expect(files()).toEqual(['.removing'])
  expect(readFileSync(join(home, 'media', '.removing'), 'utf8')).toBe('')
})

test('downloaded tracks whose files are gone or cut short come again, but not while their card is out', async () => {
  const media = join(home, 'media')
  await start()
  request('one')
  request('two')
  await expect.poll(completed).toEqual(['one', 'two'])
  rmSync(join(media, 'a'))
  truncateSync(join(media, 'c'), 100)
  flow.dispose()
  server.close()
  // Without its media folder, the worker can't tell lost files from a card that is out, and has to
  // leave the records as they are.
  renameSync(media, join(home, 'card'))
  await start()
  // That nothing happens can't be polled for, so the worker gets some real time in which it could
  // go wrong.
  await wait(50)
  flow.dispose()
  server.close()
  expect([statusOf('one'), server.transfers.toSorted()]).toEqual(['completed', ['a', 'b', 'c']])
  renameSync(join(home, 'card'), media)
  // What is left of an album stays listed until the rest can be fetched.
  status = 'offline'
  await start()
  await wait(50)
  expect([statusOf('one'), statusOf('two')]).toEqual(['completed', 'completed'])
  statusChanges.next('available')
  await expect.poll(() => completed().toSorted()).toEqual(['one', 'one', 'two', 'two'])
  // Tracks a and c came a second time, and b did not, as its file was still whole.
  expect(server.transfers.toSorted()).toEqual(['a', 'a', 'b', 'c', 'c'])
  // The cut file was made whole with the right bytes, not merely to the right length.
  expect(readFileSync(join(media, 'c')).equals(contentOf('c'))).toBe(true)
})
