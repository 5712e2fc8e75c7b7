/*
 * Checks the stored records against a real store, which is made afresh for each test and disposed
 * of after it. A table of objects is put, read back and sent through the thread codec, to show
 * that values and classes survive both ways. Further tests cover keys and lookups, relations,
 * pages with long parts, and a second handle on an open store. The last groups set stored text
 * straight on new objects, to tell what is refused from what is replaced by a fallback.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { StoreAlreadyOpenError, UniqueViolationError } from '#platform/object_store/errors.ts'
import type { EntityClass } from '#platform/object_store/model.ts'
import { Store } from '#platform/object_store/store.ts'
import { pack, unpack } from '#platform/threads/codec.ts'
import { MutationType } from '#src/records/edits/mutation_type.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import { BackgroundImageCachingRecord } from './background_image_caching_record.ts'
import { BugReportEntity } from './bug_report_entity.ts'
import { CachedMultipartPage } from './cached_multipart_page.ts'
import { CoreObjectState } from './core_object_state.ts'
import { DeviceSettings } from './device_settings.ts'
import { DownloadableEntity } from './downloadable_entity.ts'
import { DSPPreset } from './dsp_preset.ts'
import { EqualizerPreset } from './equalizer_preset.ts'
import { ListenLaterItem } from './listen_later_item.ts'
import { LocationData } from './location_data.ts'
import { LongPagePart } from './long_page_part.ts'
import { AlbumRating, BannedItem, Favorite, LibraryItem } from './marks.ts'
import { Message } from './message.ts'
import { openStore } from './open_store.ts'
import { PageCacheRebuildGeneration } from './page_cache_rebuild_generation.ts'
import { PendingCloudMutation } from './pending_cloud_mutation.ts'
import { PendingMessageAction } from './pending_message_action.ts'
import { PendingMutation } from './pending_mutation.ts'
import { PlaylistData } from './playlist_data.ts'
import { PlaylistFolderData } from './playlist_folder_data.ts'
import { Profile } from './profile.ts'
import { RecentData } from './recent_data.ts'
import { getStoreModel } from './store_model.ts'
import { CachedMultipartPageNotFound, CachedMultipartPages, storeLongPage } from './stored_page.ts'
import { TagData } from './tag_data.ts'
import { temporaryStore } from './testing/temporary_store.ts'
import { CloudSyncToken, LastToldEdit, Token } from './tokens.ts'
import { TrackDownloadEntity } from './track_download_entity.ts'

/**
 * Both are set only when a test begins. The tables of cases are built earlier, while the tests are
 * being collected, so nothing in them may touch the store.
 */
let opened: ReturnType<typeof temporaryStore>
let store: Store

beforeEach(() => {
  opened = temporaryStore()
  store = opened.store
})
// The arrow delays the lookup: `opened` is still undefined when the hook is registered. The
// dispose method is called by hand because a `using` declaration would end with its own block, not
// with the test.
afterEach(() => opened[Symbol.dispose]())

/**
 * The object's constructor picks the box, so it must be an instance of an entity class. `put`
 * returns the id under which `get` then finds the record; tests below also read `id` from the
 * object itself after a put.
 */
function storedAgain<T extends object>(object: T): T {
  const box = store.box(object.constructor as EntityClass<T>)
  return box.get(box.put(object))!
}

test('ids and uids are unique, and the last ones given out are the highest', () => {
  const { entities, lastEntity, lastIndex } = getStoreModel()
  // A property without an index yields an empty list, which `flatMap` drops, so only real indexes
  // remain.
  const indexes = entities.flatMap(({ properties }) => properties.flatMap(({ index }) => index ?? []))
  // Uids are pooled over entities, properties and indexes: a property may not share one with an
  // index either. A repeated uid makes the set smaller than the list, as with three uids of which
  // two are equal: 2 against 3.
  const uids = [...entities, ...entities.flatMap(({ properties }) => properties), ...indexes].map(
    ({ uid }) => uid,
  )
  expect(new Set(uids).size).toBe(uids.length)
  // Index ids are unique across the whole model, whereas property ids, checked in the loop below,
  // are so only within their entity.
  expect(new Set(indexes.map(({ id }) => id)).size).toBe(indexes.length)
  expect(Math.max(...entities.map(({ id }) => id))).toBeLessThanOrEqual(lastEntity.id)
  expect(Math.max(...indexes.map(({ id }) => id))).toBeLessThanOrEqual(lastIndex.id)
  for (const { properties, lastProperty } of entities) {
    const ids = properties.map(({ id }) => id)
    // Comparing with the sorted, deduplicated list demands rising ids: 1, 3 passes, but 1, 3, 2
    // and 1, 2, 2 fail. The comparator is needed because a plain sort compares as text and would
    // put 10 before 2.
    expect(ids).toEqual([...new Set(ids)].sort((a, b) => a - b))
    // The ids are known to rise by now, so the last one is the highest.
    expect(ids.at(-1)).toBeLessThanOrEqual(lastProperty.id)
  }
})

/**
 * The quarter of a second matters: a store that kept dates in whole seconds would give back
 * another time, and the comparison would fail.
 */
const noon = new Date('2031-05-04T12:00:00.250Z')
/**
 * `as const` keeps the operators as literal types, but also makes the arrays readonly. The message
 * in the table therefore puts the parts into new arrays.
 */
const rule = {
  op: 'or',
  rules: [
    { op: '>=', field: 'tarnVersion', value: '1.10' },
    { op: 'and', rules: [] },
  ],
} as const

// Each with everything it can hold, and with the least.
const objects: object[] = [
  new Profile({ profileId: 'p', name: 'Ana Ruiz', imageUri: '' }),
  new Profile({ profileId: 'p', name: '' }),
  new TagData({
    tagId: 't',
    name: 'Fjord',
    profileId: 'p',
    imageUris: ['a', 'b'],
    itemCount: 2,
    items: [
      { objectType: 'album', objectId: 'a1', imageUri: 'a' },
      { objectType: 'track', objectId: 't1' },
    ],
    modificationTime: 'm',
    creationTime: 'c',
    expansion: {
      albumIds: ['a1'],
      artistIds: [],
      composerIds: [],
      trackIds: ['t1', 't2'],
      compositionIds: [],
    },
  }),
  new TagData({ tagId: 't', name: '' }),
  new CoreObjectState({
    objectId: 'o',
    needsUpdate: true,
    persist: true,
    metadata: { objectType: 'track', album: { albumId: 'a' }, gain: -0.5 },
    notFoundTimestamp: noon,
    trackAlbumId: 'a',
    version: 1,
  }),
  new CoreObjectState({ objectId: 'o' }),
  new Favorite({ profileId: 'p', objectId: 'o' }),
  new LibraryItem({ objectId: 'o' }),
  new BannedItem({ profileId: 'p', objectId: 'o' }),
  new AlbumRating({ profileId: 'p', objectId: 'o', rating: 0 }),
  new AlbumRating({ objectId: 'o', rating: undefined }),
  new ListenLaterItem({
    objectId: 'o',
    objectType: 'album',
    profileId: 'p',
    timestamp: noon,
    status: 'played',
  }),
  new RecentData({
    recentId: 'r',
    type: 'play',
    time: 1500,
    profileId: 'p',
    recent: { count: 3, text: null },
  }),
  new RecentData({ recentId: 'r', type: 'play', time: 0 }),
  new PlaylistData({
    playlistId: 'p',
    name: 'Evening',
    profileId: 'p',
    curatedBy: 'Mo',
    imageUris: ['i'],
    coverImageUri: 'c',
    type: 'unheard of',
    itemCount: 2,
    lengthSeconds: 400,
    canEdit: true,
    canDelete: false,
    isDownloadSupported: true,
    modificationTime: 'm',
    items: [{ playlistItemId: '1', trackId: 't1' }, { trackId: 't1' }],
    parentId: 'f',
    focusFilterBlob: '{}',
  }),
  Object.assign(new PlaylistData({ playlistId: 'p', name: '' }), {
    canEdit: undefined,
    canDelete: undefined,
  }),
  new PlaylistFolderData({ playlistFolderId: 'f', name: 'root', folderType: 'kkbox', canAddContent: true }),
  new PlaylistFolderData({
    playlistFolderId: 'f',
    name: 'a',
    parentId: 'b',
    isVisible: false,
    modificationTime: '1',
  }),
  new PendingMutation({
    objectId: 'o',
    objectType: 'playlist',
    profileId: 'p',
    mutationType: 'createPlaylist',
    items: [{ playlistItemId: 'local:1', trackId: 't' }],
    itemsBefore: [],
    parentId: 'f',
    focusFilterBlob: 'b',
    name: 'n',
    newProfileId: 'q',
    rating: 0,
    contentLocation: { locationId: 'l', relativePath: 'a/b' },
  }),
  new PendingMutation({
    objectId: 't',
    objectType: 'track',
    profileId: 'p',
    mutationType: 'playHistory',
    type: 'longNav',
    text: 't',
    localizedName: 'l',
    extraData: {},
    items: [],
    playedSeconds: 0,
    lengthSeconds: 7,
    contextType: 'album',
    contextId: 'a',
    playedHow: 'manual',
    format: 'Flac',
    startedAt: 's',
    endedAt: 'e',
    ranges: [{ start: 0, end: 6.5 }],
    item: { objectType: 'track', objectId: 't' },
    downloadMode: 'smart',
    downloadQuality: 'cd',
    downloadSizeBytes: 2 ** 40,
    removalReason: 'r',
  }),
  ...MutationType.options.map(
    mutationType => new PendingMutation({ objectId: '', objectType: '', profileId: 'p', mutationType }),
  ),
  new Token({ token: '' }),
  new CloudSyncToken({ token: 'c' }),
  new LastToldEdit({ id: 1, editId: 7 }),
  new LocationData({ locationId: 'l', name: 'NAS', isAvailable: false, unavailableReason: 'off' }),
  new PendingCloudMutation({
    profileId: 'p',
    mutationType: 'updateDSPPreset',
    dspPresetId: 'd',
    dspPresetData: { name: 'n' },
  }),
  new PendingCloudMutation({ profileId: 'p', mutationType: 'removeEqualizerPreset', equalizerPresetId: 'e' }),
  new EqualizerPreset({
    equalizerPresetId: 'e',
    name: 'Warm',
    profileId: 'p',
    version: 1,
    equalizerSettings: { isEnabled: true, gainDb: -1.5, bands: [] },
  }),
  new DeviceSettings({
    audioOutputDeviceId: 'd',
    profileId: 'p',
    maxPCMSampleRate: 192_000,
    maxDSDSampleRate: 2_822_400,
    mqa: { mqaCapabilities: 'fullDecoder', enableMqaDecoder: false },
    dsdPlaybackStrategy: 'dop',
  }),
  new DeviceSettings({ audioOutputDeviceId: 'd', profileId: 'p' }),
  new TrackDownloadEntity({
    trackId: 't',
    referencedBy: ['a', 'p'],
    dbStatus: 'completed',
    filePath: 'f',
    fileSize: 10,
    downloadedSize: 9,
    playbackInfo: { playbackTrackId: 't', trackGainDb: -7, sourceSignalPath: [{ format: 'Flac' }] },
    contentType: 'OggFlac',
    originalContentType: 'Flac',
    completedAt: 'c',
    requestContext: 'smart',
    quality: 'lossyHigh',
    dbDownloadedTrackFormat: 'Flac',
    dbDownloadedTrackSampleRate: 44_100,
    dbDownloadedTrackBitsPerSample: 16,
    dbDownloadedTrackBitRate: 900_000,
    dbDownloadedTrackChannels: 2,
    dbDownloadedTrackMqaOsr: 0,
  }),
  new TrackDownloadEntity({ trackId: 't', referencedBy: [], dbStatus: 'pending' }),
  new DownloadableEntity({
    objectId: 'a',
    objectType: 'album',
    dbStatus: 'paused',
    requestedTrackIds: ['t'],
    desiredDownloadQualityLevel: 'original',
    completedAt: 'c',
    requestContext: 'manual',
  }),
  new DownloadableEntity({ objectId: 'a', objectType: 'album', dbStatus: 'pending' }),
  new BackgroundImageCachingRecord({
    url: 'u',
    key: 'k',
    fileExtension: 'jpg',
    filePath: 'f',
    eTag: 'e',
    validTill: noon,
  }),
  new BackgroundImageCachingRecord({ url: 'u', key: 'k', fileExtension: '', filePath: 'f' }),
  new CachedMultipartPage({ key: 'k', fragments: [], rebuildGeneration: 3, headers: { age: ['1'] } }),
  new LongPagePart({ key: 'k page.a', digest: 'd', text: '{"a":1}' }),
  new Message({
    id: 'm',
    userId: 'u',
    type: 'hero',
    template: { title: 't', body: 'b', ctaUrl: 'https://example.com' },
    createdAt: new Date(-1),
    expiresAt: noon,
    tags: ['x'],
    status: 'seen',
    userData: { a: [1] },
    rules: { op: rule.op, rules: [rule.rules[0], { op: 'and', rules: [] }] },
  }),
  new Message({ id: 'm', userId: 'u', type: 'inbox', template: { title: '', body: '' }, createdAt: noon }),
  new BugReportEntity({ type: 'performance', payload: { message: 'slow' } }),
  new BugReportEntity({ type: undefined, payload: undefined }),
]

// The cases are titled by class name, so a class that is listed twice, once full and once sparse,
// shows up under the same title twice.
describe('what is stored comes back, also in another thread', () => {
  test.each(objects.map(object => [object.constructor.name, object]))('%s', async (_, object) => {
    const again = storedAgain(object)
    expect(again).toEqual(object)
    // `toEqual` ignores the class of an object and properties that are undefined, so the class
    // needs a check of its own.
    expect(again.constructor).toBe(object.constructor)
    // `structuredClone` does what posting a message to a thread does: it drops the prototype of a
    // class instance. The packed form must therefore say which class it was, and `unpack` must
    // restore it.
    const { value } = await unpack(structuredClone(pack(again)))
    expect(value).toEqual(object)
    expect((value as object).constructor).toBe(object.constructor)
  })
})

test('a page keeps its fragments and the headers of each, and is found by its key', async () => {
  // The ä takes two bytes in UTF-8, so a mix-up of characters and bytes on the way would show.
  const fragment = new ResponseFragment(
    { date: ['today'] },
    { headers: { 'x-tarnhaus-fragment-type': ['page.a'] }, body: Buffer.from('{"ä":1}') },
  )
  const page = new CachedMultipartPage({
    key: 'k',
    fragments: [fragment, new ResponseFragment({}, undefined)],
    rebuildGeneration: 1,
  })
  // Put directly, without `storeLongPage`, so the body stays within the page's own record.
  store.box(CachedMultipartPage).put(page)
  // Unless the queue manager has been enabled, its call rejects here. `storedPage` swallows that
  // and reads the page in this thread instead, so the test needs no worker.
  const [first, second] = (await CachedMultipartPages.fromKey('k', store)).fragments
  // The fragment was made without the cache mark; it gets that on the way back from the store.
  expect(first).toMatchObject({ responseHeaders: { date: ['today'] }, isFromCache: true })
  expect(first?.entity?.headers).toEqual({ 'x-tarnhaus-fragment-type': ['page.a'] })
  expect(Buffer.from(first!.entity!.body).toString()).toBe('{"ä":1}')
  // A fragment that never had an entity must not come back with an empty one.
  expect(second?.entity).toBeUndefined()
  // 50,000 letters of two bytes each, with the two quotes of JSON, make 100,002 bytes, just over
  // the limit of 100,000 from which a body becomes a record of its own. Counted in characters it
  // would be 50,002 and stay in the page.
  const long = 'ü'.repeat(50_000)
  const headers = { 'x-tarnhaus-fragment-type': ['page.b'] }
  // The page's record gets an empty body with the length and digest of the real one, while the
  // text goes into a `LongPagePart`, in the same transaction.
  storeLongPage.run(
    'long',
    [new ResponseFragment({}, { headers, body: Buffer.from(JSON.stringify(long)) })],
    1,
    store,
  )
  const [part] = (await CachedMultipartPages.fromKey('long', store)).fragments
  // Each access to `body` queries the store for the part, so it has to happen while the store is
  // open. Comparing to a boolean keeps a failure from printing the whole long text.
  expect(JSON.parse(Buffer.from(part!.entity!.body).toString()) === long).toBe(true)
  // The key `l` is the start of `long`, which is stored: a key has to match as a whole.
  await expect(CachedMultipartPages.fromKey('l', store)).rejects.toThrow(CachedMultipartPageNotFound)
})

test('a natural key replaces, a unique address refuses, and a profile may come twice', () => {
  // Both favourites get the key `p-o`, so the second takes the place of the first. `toMatchObject`
  // also compares the length of an array, which proves that one record is left.
  store.box(Favorite).putMany([1, 2].map(() => new Favorite({ profileId: 'p', objectId: 'o' })))
  expect(store.box(Favorite).getAll()).toMatchObject([{ key: 'p-o' }])
  store.box(Profile).putMany([1, 2].map(() => new Profile({ profileId: 'p', name: 'Ana' })))
  // `profileId` isn't such a key: two profiles with the same one are two records.
  expect(store.box(Profile).count()).toBe(2)
  const images = store.box(BackgroundImageCachingRecord)
  const image = (url: string, key: string) =>
    new BackgroundImageCachingRecord({ url, key, fileExtension: '', filePath: '' })
  images.put(image('a', '1'))
  // The address `a` belongs to the record with key `1`. A record with another key may not take it,
  // and the put throws instead of replacing.
  expect(() => images.put(image('a', '2'))).toThrow(UniqueViolationError)
  // The same key with a new address is a replacement, so the record with address `a` is gone and
  // one remains.
  images.put(image('b', '1'))
  expect(images.getAll()).toMatchObject([{ url: 'b', key: '1' }])
})

test('marks are found by profile and object, locations by their own id', () => {
  const mark = { profileId: 'p', objectId: 'o' }
  const [favorites, items, bans] = [store.box(Favorite), store.box(LibraryItem), store.box(BannedItem)]
  favorites.put(new Favorite(mark))
  items.put(new LibraryItem(mark))
  bans.put(new BannedItem(mark))
  // These lookups throw when nothing is found, so callers get a record or an error and needn't
  // check for undefined. The expected texts differ: a favourite's names profile and object apart,
  // the other two name the joined key.
  expect([Favorite.get('p', 'o', favorites), LibraryItem.get('p', 'o', items)]).toMatchObject([mark, mark])
  expect(BannedItem.get('p', 'o', bans)).toMatchObject(mark)
  expect(() => Favorite.get('q', 'o', favorites)).toThrow('Favorite for q o not found')
  expect(() => LibraryItem.get('q', 'o', items)).toThrow('Library item with key q-o not found')
  expect(() => BannedItem.get('p', 'q', bans)).toThrow('Banned item with key p-q not found')
  const locations = store.box(LocationData)
  locations.put(new LocationData({ locationId: 'l', name: 'NAS', isAvailable: true }))
  expect(LocationData.fromLocationId('l', locations).name).toBe('NAS')
  expect(() => LocationData.fromLocationId('m', locations)).toThrow('Location with id m not found')
})

test('the rebuild generation is stored under the id that it is given', () => {
  // The caller chooses the id here, and `put` has to return that same one.
  expect(
    store.box(PageCacheRebuildGeneration).put(new PageCacheRebuildGeneration({ id: 1, generation: 7 })),
  ).toBe(1)
  expect(store.box(PageCacheRebuildGeneration).get(1)?.generation).toBe(7)
})

test('a preset stores the equaliser that it brings, and shows none once that is gone', () => {
  const preset = new DSPPreset({ dspPresetId: 'd', name: 'Car', profileId: 'p', order: 0, icon: 'car2' })
  // An order of 0 must survive as a number, and `isVirtual` is false without having been given.
  expect(storedAgain(preset)).toMatchObject({ icon: 'car2', order: 0, isVirtual: false })
  expect(storedAgain(preset).equalizerPreset.target).toBeUndefined()
  const equalizer = new EqualizerPreset({ equalizerPresetId: 'e', name: 'Warm', profileId: 'p' })
  // The equaliser is never put by itself. Putting the preset stores it as well and gives it the id
  // that the query below needs, so the order of these steps matters.
  preset.equalizerPreset.target = equalizer
  expect(storedAgain(preset).equalizerPreset.target).toEqual(equalizer)
  // The relation is queried by the id of its target. The preset has been put three times by now
  // and still counts once.
  expect(store.box(DSPPreset).query({ equalizerPreset: equalizer.id }).count()).toBe(1)
  // Removing the equaliser leaves the preset's reference pointing at nothing, which must read as
  // undefined and not fail.
  store.box(EqualizerPreset).remove(equalizer.id)
  expect(store.box(DSPPreset).get(preset.id)?.equalizerPreset.target).toBeUndefined()
})

test('edits are found by the whole text of their folder', () => {
  // The path comes before the location here, but after it in the stored text. The query compares
  // that text as a whole, so the order of its fields has to be fixed, however the object was
  // written.
  const contentLocation = { relativePath: 'a "b"/ü', locationId: 'l' }
  const edit = new PendingMutation({
    objectId: '',
    objectType: '',
    profileId: 'p',
    mutationType: 'banFolder',
    contentLocation,
  })
  store.box(PendingMutation).put(edit)
  // The doubled backslashes leave one in the string, which is how JSON escapes the quotes. The ü
  // stays as it is.
  const text = '{"locationId":"l","relativePath":"a \\"b\\"/ü"}'
  expect(
    store.box(PendingMutation).query({ dbContentLocation: text, dbMutationType: 'banFolder' }).findIds(),
  ).toEqual([edit.id])
})

test('recents are found and removed by their own id', () => {
  const box = store.box(RecentData)
  // The time is one and a half seconds after the epoch, hence the 1500 expected below. The null
  // profile becomes undefined on the record, while `recent` keeps it as it came.
  const recent = { recentId: 'r', time: '1970-01-01T00:00:01.500Z', type: 'play', profileId: null, count: 1 }
  box.put(RecentData.fromRecent(recent))
  expect(RecentData.fromRecentId('r', box)).toMatchObject({
    time: 1500,
    profileId: undefined,
    recent,
  })
  RecentData.removeRecent('r', box)
  // The second removal finds nothing and must pass quietly.
  RecentData.removeRecent('r', box)
  expect(() => RecentData.fromRecentId('r', box)).toThrow('Recent with id r not found')
  // An unreadable time is refused during conversion, before there is a record to put.
  expect(() => RecentData.fromRecent({ ...recent, time: 'yesterday' })).toThrow(RangeError)
})

test('what the user did to a message is stored at once', () => {
  const box = store.box(PendingMessageAction)
  // The box is handed in because these two methods put the action themselves; the test makes no
  // put of its own.
  const deletion = PendingMessageAction.deletionAction(box, { messageId: 'm', userId: 'u' })
  const engagement = PendingMessageAction.engagementAction(box, {
    messageId: 'm',
    userId: 'u',
    status: 'seen',
  })
  expect(box.getAll()).toEqual([deletion, engagement])
})

// Making these objects without arguments must succeed, as it happens while the table is built. The
// refusal comes from `put`.
test.each([
  ['an edit', new PendingMutation()],
  ['a preset edit', new PendingCloudMutation()],
  ['a download', new TrackDownloadEntity()],
  ['a message', new Message()],
  ['a message action', new PendingMessageAction()],
])('%s that lacks its kind is not stored', (_, object) => {
  const box = store.box(object.constructor as EntityClass<object>)
  expect(() => box.put(object)).toThrow()
  // The refused put must leave nothing behind.
  expect(box.isEmpty).toBe(true)
})

describe('a stored form that this version does not know', () => {
  // Each row has a class, a stored property, its text and what the error must mention. A content
  // location without its path, for instance, has to complain of `relativePath`.
  test.each([
    [PendingMutation, 'dbMutationType', '', /^Unsupported type type: $/],
    [PendingMutation, 'dbType', 'longNav', /^unsupported recent mutation type, received: longNav$/],
    [PendingMutation, 'dbContentLocation', '{"locationId":"l"}', /relativePath/],
    [TagData, 'dbItems', '', /JSON/],
    [PlaylistData, 'dbItems', '[{}]', /trackId/],
    [PlaylistFolderData, 'dbFolderType', '', /custom/],
    [CoreObjectState, 'dbMetadata', '[]', /JSON object/],
    [DownloadableEntity, 'dbDesiredDownloadQualityLevel', 'hifi', /lossyHigh/],
    [Message, 'dbTemplate', '', /JSON/],
    [Message, 'dbStatus', 'read', /engaged/],
    [DSPPreset, 'dbIcon', 'genericBluetooth', /bluetooth/],
  ])('%o refuses %s %j', (type, name, text, message) => {
    // `Object.assign` sets the property as an assignment would, so a setter runs and can refuse
    // the text at once. No store is involved.
    expect(() => Object.assign(new type(), { [name]: text })).toThrow(message)
  })

  // The counterpart: here an unknown or incomplete text gives way to a fallback. An empty action
  // type reads as `deletion`, headers of `null` as an empty object, and an item without its id as
  // none.
  test.each([
    [PendingMutation, 'dbItem', 'null', 'item', undefined],
    [PendingMutation, 'dbItem', '{"objectType":"track"}', 'item', undefined],
    [PendingMessageAction, 'dbType', '', 'type', 'deletion'],
    [DeviceSettings, 'dbDSDPlaybackStrategy', 'magic', 'dsdPlaybackStrategy', undefined],
    [BugReportEntity, 'dbType', 'praise', 'type', undefined],
    [CachedMultipartPage, 'dbHeaders', 'null', 'headers', {}],
    [Message, 'dbUserData', 'null', 'userData', undefined],
  ])('%o takes %s %j', (type, name, text, member, value) => {
    expect(Object.assign(new type(), { [name]: text })).toHaveProperty(member, value)
  })
})

test('an open store can only be attached to', async () => {
  // The store opened before the test still holds this directory, so a second opening has to
  // reject.
  await expect(openStore(store.directory)).rejects.toThrow(StoreAlreadyOpenError)
  const attached = Store.attach(store.directory, getStoreModel())
  store.box(Token).put(new Token({ token: 'x' }))
  // The token was written through the first handle after the second was attached, so this shows
  // that both see the same data.
  expect(attached.box(Token).getAll()).toMatchObject([{ token: 'x' }])
  // The hook disposes only of what `temporaryStore` made, so this handle is closed here, before
  // that happens.
  attached.close()
})
