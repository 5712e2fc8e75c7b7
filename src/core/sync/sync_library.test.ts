/*
 * Puts whole synchronisations through a `SyncingPhone` and checks what the store then holds and
 * which events were told. Most tests hand over an invented answer with `take`, and a few set
 * `answer` to choose each response. The last one talks to a development server and opens a store
 * on disk with a limited size. Several tests synchronise twice on one phone, because the second
 * answer only means something against what the first has stored.
 */
import { mkdtempSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { startDevServer } from '#dev_server/start.ts'
import { Store } from '#platform/object_store/store.ts'
import { ServerResponse } from '#src/connectivity/services/server_response.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { ListenLaterItem } from '#src/database/listen_later_item.ts'
import { LocationData } from '#src/database/location_data.ts'
import { Favorite } from '#src/database/marks.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { Profile } from '#src/database/profile.ts'
import { getStoreModel } from '#src/database/store_model.ts'
import { TagData } from '#src/database/tag_data.ts'
import { Token } from '#src/database/tokens.ts'
import { syncFailureReasonOf } from './sync_failure_reason.ts'
import { SyncingPhone } from './testing/syncing_phone.ts'

/**
 * Spread into a section to supply the lists that a test doesn't name, since a section of tags with
 * a list too few is refused. Marks have no `updated`, so they are written out.
 */
const none = { added: [], updated: [], removed: [] }
/**
 * The name equals the id, so a list of names shows which playlists are left. `parentId` is the
 * folder that `updatePlaylistFoldersCache` is expected to name.
 */
const playlist = (playlistId: string, parentId: string, trackIds: string[] = []) => ({
  playlistId,
  name: playlistId,
  parentId,
  items: trackIds.map(trackId => ({ trackId })),
})
/**
 * Type, marker and profile are the same for each, which lets several of them share one event.
 */
const favorite = (objectId: string) => ({
  objectType: 'album',
  objectId,
  marker: 'favorite',
  profileId: 'me',
})

// The first answer fills an empty store. The second changes, moves and removes what the first has
// brought, and also names things that the phone has never had.
test('each change is stored, and told once it is', async () => {
  using phone = new SyncingPhone()
  const { store } = phone
  const later = { objectId: 'a', objectType: 'album', profileId: 'me', timestamp: '2026-01-02T03:04:05Z' }
  await phone.take({
    token: '1',
    profiles: { ...none, added: [{ profileId: 'me', name: 'Ada' }] },
    markers: { added: [favorite('a'), favorite('b')], removed: [] },
    listenLaterItems: { added: [later] },
    tags: { ...none, added: [{ tagId: 't', name: 'old' }] },
    playlists: { ...none, added: [playlist('moved', 'A', ['1', '2']), playlist('gone', 'C')] },
  })
  // The marks differ only in their ids, so one event carries both.
  expect(phone.told('addFavorite')).toEqual([{ profileId: 'me', objectType: 'album', objectIds: ['a', 'b'] }])
  expect(phone.told('tagsChanged')).toEqual([{ tagIds: ['t'] }])
  expect(phone.told('updatePlaylistFoldersCache')).toEqual([['A', 'C']])

  // Gives the playlist a download entry before its tracks go from 1, 2 to 2, 3. The event expected
  // below then has 3 as added and 1 as removed.
  store
    .box(DownloadableEntity)
    .put(new DownloadableEntity({ objectId: 'moved', objectType: 'playlist', dbStatus: 'x' }))
  await phone.take({
    token: '2',
    // The server repeats itself when the phone has not taken its last answer.
    profiles: { ...none, added: [{ profileId: 'me', name: 'Ada L.' }] },
    markers: { added: [], removed: [favorite('a'), favorite('never marked')] },
    listenLaterItems: { updated: [{ ...later, status: 'played' }] },
    tags: {
      ...none,
      updated: [
        { tagId: 't', name: 'new' },
        { tagId: 'unheard of', name: 'x' },
      ],
      removed: ['no'],
    },
    playlists: { ...none, updated: [playlist('moved', 'B', ['2', '3'])], removed: ['gone', 'unknown'] },
    somethingNew: { added: [1] },
  })
  // The mark that was never stored isn't told as removed. Unknown tags and playlists are told all
  // the same, as the next expectations show.
  expect(phone.told('removeFavorite')).toEqual([{ profileId: 'me', objectType: 'album', objectIds: ['a'] }])
  expect(phone.told('tagsChanged')).toEqual([{ tagIds: ['t', 'unheard of', 'no'] }])
  // One playlist went from A to B and the other lay in C, so the folder that was left has to be
  // named as well as the new one.
  expect(phone.told('updatePlaylistFoldersCache')).toEqual([['A', 'B', 'C']])
  expect(phone.told('removedPlaylists')).toEqual([['gone', 'unknown']])
  expect(phone.told('downloadedPlaylistTracksChanged')).toEqual([
    { playlistId: 'moved', addedTracks: ['3'], removedTracks: ['1'] },
  ])
  const names = <T extends { name: string }>(objects: T[]) => objects.map(({ name }) => name)
  // Profile `me` was added twice and is there once, with the later name. The unknown section
  // `somethingNew` has not made the answer fail.
  expect(names(store.box(Profile).getAll())).toEqual(['Ada L.'])
  // An update for a tag that isn't stored adds it.
  expect(names(store.box(TagData).getAll())).toEqual(['new', 'x'])
  expect(names(store.box(PlaylistData).getAll())).toEqual(['moved'])
  expect(store.box(Favorite).getAll()).toMatchObject([{ objectId: 'b' }])
  expect(store.box(ListenLaterItem).getAll()).toMatchObject([{ status: 'played' }])
  // The new token replaces the old one, so there is never a second row to choose from.
  expect(store.box(Token).getAll()).toMatchObject([{ token: '2' }])
})

test('a reset keeps what the server does not speak of', async () => {
  using phone = new SyncingPhone()
  const { store } = phone
  const location = { locationId: 'l', name: 'Music', isAvailable: true }
  const filled = {
    token: '1',
    markers: { added: [favorite('a')], removed: [] },
    playlists: { ...none, added: [playlist('p', 'A')] },
    locations: { ...none, added: [location] },
  }
  await phone.take(filled)
  // Says nothing of locations, so the stored one has to survive while marks and playlists go.
  await phone.take({ reset: true })
  const counts = [Favorite, PlaylistData, Token, LocationData].map(type => store.box<object>(type).count())
  // In the order of the list above: no favourite, no playlist, no token, one location. The token
  // is gone because this answer brought none.
  expect(counts).toEqual([0, 0, 0, 1])
  await phone.take(filled)
  // Here the section for locations is present though its lists are empty. That is enough to clear
  // the stored one.
  await phone.take({ reset: true, token: '2', locations: none })
  expect(store.box(LocationData).count()).toBe(0)
})

// Whoever is selected and not yet among them would be taken for somebody whom the server has taken off.
test('profiles that come in pieces are told of when all are stored', async () => {
  using phone = new SyncingPhone()
  const toldBefore: number[] = []
  const pieces = [
    { token: '1', isPartial: true, profiles: { ...none, added: [{ profileId: 'joss', name: 'Joss' }] } },
    { token: '2', isPartial: true, profiles: { ...none, added: [{ profileId: 'ada', name: 'Ada' }] } },
    { token: '3' },
  ]
  // `push` returns the new length, so the first call gives 1 and picks piece 0. Each call also
  // notes how many times `profilesChanged` had been told before that request.
  phone.answer = async () => pieces[toldBefore.push(phone.told('profilesChanged').length) - 1]
  await phone.sync()
  // Nothing was told before any of the three requests, and once at the end, although the last
  // piece has no profiles itself.
  expect([toldBefore, phone.told('profilesChanged').length]).toEqual([[0, 0, 0], 1])
})

test('a reset that was cut off at its beginning goes on with the next answer', async () => {
  using phone = new SyncingPhone()
  const { store } = phone
  const old = { objectId: 'a', objectType: 'album', profileId: 'me', timestamp: '2030-01-01T00:00:00Z' }
  await phone.take({
    token: '1',
    listenLaterItems: { added: [old] },
    markers: { added: [favorite('a')], removed: [] },
  })
  // The token goes first.
  store.box(Token).removeAll()
  // The answer doesn't mention a reset. The missing token alone makes it count as a whole library,
  // so the old entry and the old mark have to go, even though it has no section for marks.
  await phone.take({ token: '2', listenLaterItems: { added: [] } })
  expect([store.box(ListenLaterItem).count(), store.box(Favorite).count()]).toEqual([0, 0])
})

test('folders hear of a playlist that was moved though the synchronisation has failed after it', async () => {
  using phone = new SyncingPhone()
  const { store } = phone
  await phone.take({ token: '1', playlists: { ...none, added: [playlist('jazz', 'A')] } })
  const answer = {
    token: '2',
    playlists: { ...none, updated: [playlist('jazz', 'B')] },
    recents: {
      added: [{ recentId: 'r', time: '2030-01-01T00:00:00Z', type: 'play', count: 1 }],
      removed: [],
    },
  }
  // Kept before the spy takes its place, so that the first transaction can still write.
  const write = store.runInTransaction.bind(store)
  // The first transaction writes, the second throws, and later ones reach the real method again.
  // So the move of the playlist is stored when the recents fail, and the second attempt can
  // succeed.
  vi.spyOn(store, 'runInTransaction')
    .mockImplementationOnce(write)
    .mockImplementationOnce(() => {
      throw new Error('database or disk is full')
    })
  await expect(phone.take(answer)).rejects.toThrow('full')
  // Gathered over both attempts, since it doesn't matter which of them tells of a folder. The set
  // below ignores repeats. The second attempt alone could not know of A, because the playlist is
  // already stored in B.
  const folderIds = phone.told('updatePlaylistFoldersCache').flat()
  await phone.take(answer)
  folderIds.push(...phone.told('updatePlaylistFoldersCache').flat())
  expect(new Set(folderIds)).toEqual(new Set(['A', 'B']))
})

test.each<[string, object]>([
  ['asks for an update', { status: 'ClientUpdateRequired', isPartial: true }],
  ['has a list too few', { tags: { added: [], updated: [] } }],
  ['has a section that is none', { playlists: [] }],
  ['has a token that is none', { token: 5 }],
  [
    'has a mark of an unknown kind',
    { markers: { added: [{ ...favorite('a'), marker: 'Favorite' }], removed: [] } },
  ],
  [
    'has a folder of an unknown kind',
    {
      playlistFolders: {
        ...none,
        added: [{ playlistFolderId: 'f', name: 'New', folderType: 'new service' }],
      },
    },
  ],
])('an answer that %s changes nothing', async (_, answer) => {
  using phone = new SyncingPhone()
  const { store } = phone
  // An edit that waits to be sent, to see whether the answer settles it.
  const edit = new PendingMutation({
    objectId: 'a',
    objectType: 'album',
    profileId: 'me',
    mutationType: 'favorite',
  })
  store.box(PendingMutation).put(edit)
  const profiles = { ...none, added: [{ profileId: 'me', name: 'Ada' }] }
  // `answer` is spread last, so its fields replace the good ones: the case with `token: 5` loses
  // the token `'1'`. The profile stays valid in each case and must still not be stored.
  await expect(phone.take({ token: '1', profiles, ...answer })).rejects.toThrow()
  expect([store.box(Token).count(), store.box(Profile).count()]).toEqual([0, 0])
  // Told again, what the server has taken would undo what others have done since.
  expect(store.box(PendingMutation).count()).toBe('status' in answer ? 1 : 0)
  // Only the first case has a status. Its edit stays, while an answer without a status counts as
  // ok and has its edit removed.
  if ('status' in answer) expect(phone.told('syncResponseStatus')).toEqual(['clientUpdateRequired'])
})

test.each([
  ['text/html', '<h1>Welcome to the hotel</h1>'],
  ['text/plain; charset=utf-8', '{"reset":true,"token":"2"}'],
])('%s, which anyone could have written, changes nothing', async (type, body) => {
  // The second body would be a proper reset if its content type were JSON, so the type has to be
  // what decides.
  using phone = new SyncingPhone()
  const { store } = phone
  await phone.take({ token: '1', markers: { added: [favorite('a')], removed: [] } })
  store.box(PendingMutation).put(new PendingMutation({ ...favorite('b'), mutationType: 'favorite' }))
  phone.answer = async () => new ServerResponse(200, { 'content-type': type }, Buffer.from(body))
  await expect(phone.sync()).rejects.toThrow('anyone could have written')
  // The edit still waits and the favourite is still there, so the answer neither settled the edit
  // nor reset the library.
  expect([PendingMutation, Favorite].map(kind => store.box<object>(kind).count())).toEqual([1, 1])
})

test('a recent without a time holds up nothing else', async () => {
  using phone = new SyncingPhone()
  const recents = { added: [{ recentId: 'r', time: 'lately', type: 'play', count: 1 }], removed: [] }
  // `lately` can't be read as a time. The favourite in the same answer has to be stored
  // nevertheless.
  await phone.take({ token: '1', markers: { added: [favorite('a')], removed: [] }, recents })
  expect(phone.store.box(Favorite).getAll()).toMatchObject([{ objectId: 'a' }])
})

test('something of a new kind on the listen-later list holds up nothing else', async () => {
  using phone = new SyncingPhone()
  const podcast = {
    objectId: 'p',
    objectType: 'podcast',
    profileId: 'me',
    timestamp: '2030-01-01T00:00:00Z',
  }
  // In all three lists, so that adding, updating and removing each have to get past the unknown
  // type.
  const listenLaterItems = { added: [podcast], updated: [podcast], removed: [podcast] }
  await phone.take({ token: '1', markers: { added: [favorite('a')], removed: [] }, listenLaterItems })
  expect(phone.store.box(Favorite).getAll()).toMatchObject([{ objectId: 'a' }])
})

test('a full disk fails the synchronisation, and the next one goes on', async () => {
  const server = await startDevServer()
  const directory = mkdtempSync(join(tmpdir(), 'lumo-full-'))
  using phone = await SyncingPhone.signedIn(server)
  // Opens the same directory anew with the given limit. The action is awaited inside the `try`, or
  // the store would close while it is still running, and `finally` closes it after a failure too,
  // so that the next call can open it.
  const withStore = async (maximumSize: number, action: () => unknown) => {
    phone.seenStore = Store.open(directory, getStoreModel(), { maximumSize })
    try {
      await action()
    } finally {
      phone.seenStore.close()
    }
  }
  // Creates the data file with ample room, so that its size can be read once it is closed.
  await withStore(100_000, () => {})
  // From bytes to the unit of `maximumSize`. A file of 40960 bytes gives 40, and the limit below
  // is then 48, too little for the library of the server.
  const size = statSync(join(directory, 'data.db')).size / 1024
  // The error becomes text, as `syncFailureReasonOf` expects. Had the synchronisation succeeded,
  // the text would be `undefined` and the reason `other`, so the test would fail.
  const failure = await withStore(size + 8, () => phone.sync()).catch(String)
  expect(syncFailureReasonOf(`${failure}`)).toBe('insufficientStorage')
  // The same directory with ample room: the playlists must be complete, whatever the failed
  // attempt had stored.
  await withStore(100_000, async () => {
    await phone.sync()
    expect(phone.seenStore.box(PlaylistData).count()).toBe(
      server.musicServer.userData.all.playlists.values.length,
    )
  })
  await server.close()
  rmSync(directory, { recursive: true })
})
