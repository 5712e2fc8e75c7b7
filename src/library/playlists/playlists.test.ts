/*
 * Plays a phone and its server against the playlist manager, mostly from the small folder tree
 * that givenFolders stores. Edits go through the manager or the playlist objects it hands out, and
 * core.deliver() passes on the pending mutations and returns them. Records put straight into the
 * store's boxes are the server's news, which shows once the manager has been told by notifyChanged
 * or updatePlaylistFolderChildrenCacheFor. A restarted core has to rebuild the same picture from
 * what was kept.
 */
import { expect, test, vi } from 'vitest'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import type { Playlist } from './playlist.ts'
import type { PlaylistFolderChild } from './playlist_folder.ts'
import type { PlaylistFolderBrowseSpec } from './playlist_lookup.ts'

const s = { xsPlaylists: (name: string) => `${name}'s playlists` }
const modificationTime = '2030-01-01T00:00:00.000Z'

/** A root with the folders "Old", "New" and "TIDAL", and the playlist "Jazz" with one track in "Old". */
function givenFolders(core = new LibraryTestCore()) {
  // The given fields are spread last, so they win over the defaults, even when they are undefined
  // as for the parent of the root.
  const folder = (playlistFolderId: string, name: string, fields: Partial<PlaylistFolderData> = {}) =>
    new PlaylistFolderData({
      playlistFolderId,
      name,
      parentId: 'root',
      canEdit: true,
      canAddContent: true,
      modificationTime,
      ...fields,
    })
  // The root needs both the name "root" and no parent, as StoredPlaylistFolders.root finds it by
  // these two.
  core.store
    .box(PlaylistFolderData)
    .putMany([
      folder('root', 'root', { parentId: undefined }),
      folder('old', 'Old'),
      folder('new', 'New'),
      folder('tidal', 'TIDAL', { folderType: 'tidal', canEdit: false }),
    ])
  // The id of the entry, not that of the track, is what removeItem takes later.
  const items = [{ playlistItemId: '1', trackId: 'a' }]
  core.store
    .box(PlaylistData)
    .put(new PlaylistData({ playlistId: 'jazz', name: 'Jazz', parentId: 'old', items, modificationTime }))
  const { playlistManager } = core
  // The playlist object is fetched once, before any edit, so tests that go on using it also check
  // that changes reach an object already handed out.
  return {
    core,
    playlistManager,
    jazz: playlistManager.getPlaylist('jazz')!,
    /** The names of what is in a folder. */
    listed: (playlistFolderId: string, spec: PlaylistFolderBrowseSpec = {}) =>
      names(playlistManager.browsePlaylistFolder({ playlistFolderId, ...spec }, s)),
  }
}

const names = (children: readonly PlaylistFolderChild[]) => children.map(child => child.getName(s))
const trackIds = ({ items }: Playlist) => items.map(({ trackId }) => trackId)

test('each edit of a playlist builds on the one before, and all survive a kill', async () => {
  const { core: first, jazz } = givenFolders()
  await using _ = first
  // The entries go from a to a b, then a b c d, then b c d without entry 1, and end as d c b. An
  // edit that started from the stored list instead of the last result would lose some of these
  // steps.
  jazz.addItems(['b'])
  jazz.addItems(['c', 'd'])
  jazz.removeItem('1')
  jazz.reorderItems(jazz.items.toReversed())
  jazz.changeName('Blues')
  expect([trackIds(jazz), jazz.name]).toEqual([['d', 'c', 'b'], 'Blues'])

  // Nothing has been delivered yet, so the restarted core can know the edits only from what was
  // kept of them.
  await using core = await first.restarted()
  const again = core.playlistManager.getPlaylist('jazz')!
  expect([trackIds(again), again.name]).toEqual([['d', 'c', 'b'], 'Blues'])
  // An expected array must match in length too: the five edits go out as a single mutation with
  // the final name and the three remaining entries.
  expect(core.deliver()).toMatchObject([
    { mutationType: 'editPlaylist', name: { newName: 'Blues' }, items: { newItems: { length: 3 } } },
  ])
})

test('an edit made before the answer to the last one is stored loses nothing', async () => {
  const { core, playlistManager, jazz } = givenFolders()
  await using _ = core
  // One playlist is stored by the server and the other exists only as a creation on the phone;
  // both have to behave alike.
  const made = playlistManager.getPlaylist(playlistManager.createPlaylist('Mine'))!
  for (const playlist of [jazz, made]) playlist.addItems(['b'])
  // The first edit is now delivered, but the box still holds the record from before it. The next
  // edit must therefore build on b although no stored record has it.
  core.deliver()
  expect(playlistManager.getPlaylist(made.objectId)).toBe(made)
  for (const playlist of [jazz, made]) playlist.addItems(['c'])
  expect([trackIds(jazz), trackIds(made)]).toEqual([
    ['a', 'b', 'c'],
    ['b', 'c'],
  ])
  const stored = core.store.box(PlaylistData)
  stored.put(new PlaylistData({ playlistId: 'jazz', name: 'Cool', items: [], modificationTime }))
  // With the second edit delivered as well, no edit is waiting, so the stored record now counts in
  // full: its empty list and its name replace what the phone showed.
  core.deliver()
  playlistManager.notifyChanged(['jazz'])
  expect([trackIds(jazz), jazz.name]).toEqual([[], 'Cool'])
})

test('a page that only counts the entries of a playlist leaves them as they are', async () => {
  const { core, playlistManager } = givenFolders()
  await using _ = core
  // Such a page carries a count and a cover but no entries, which must not be mistaken for an
  // empty playlist.
  const ofPage = (coverImageUri: string) =>
    playlistManager.getOrCreatePlaylist(
      new PlaylistData({ playlistId: 'jazz', name: 'Jazz', itemCount: 1, coverImageUri }),
    )
  const jazz = ofPage('1')
  // The second page gives the same object and its newer cover, while the entries still come from
  // the stored record.
  expect([ofPage('2') === jazz, jazz.data.coverImageUri, trackIds(jazz)]).toEqual([true, '2', ['a']])
  await using later = await core.restarted()
  // The restarted manager is asked with a bare count first, so the track has to be found in the
  // store rather than in an earlier object.
  const unknown = new PlaylistData({ playlistId: 'jazz', name: 'Jazz', itemCount: 1 })
  expect(trackIds(later.playlistManager.getOrCreatePlaylist(unknown))).toEqual(['a'])
})

test('an old page or recent turns no playlist back into what it was', async () => {
  const { core: first } = givenFolders()
  await using _ = first
  await using core = await first.restarted()
  const items = [{ playlistItemId: '0', trackId: 'old' }]
  // This record bears no modification time, while the stored one does. Name and entries stay as
  // stored, and only the cover is taken over, which the stored record lacks.
  const old = new PlaylistData({ playlistId: 'jazz', name: 'Old', items, coverImageUri: 'cover' })
  const playlist = core.playlistManager.getOrCreatePlaylist(old)
  expect([playlist.name, trackIds(playlist), playlist.data.coverImageUri]).toEqual(['Jazz', ['a'], 'cover'])
  expect(core.playlistManager.getPlaylist('jazz')).toBe(playlist)
})

test('a playlist that is moved, made or deleted shows so in its folders', async () => {
  const { core, playlistManager, jazz, listed } = givenFolders()
  await using _ = core
  expect([listed('old'), listed('new')]).toEqual([['Jazz'], []])
  jazz.moveToFolder('new')
  // The new playlist takes its entries from one that has just left the folder, so "old" ends up
  // with "Mine" alone.
  const made = playlistManager.createPlaylist('Mine', { parentFolderId: 'old', items: jazz.items })
  expect([listed('old'), listed('new')]).toEqual([['Mine'], ['Jazz']])
  expect(playlistManager.getPlaylist('jazz')).toBe(jazz)

  // "Sub" is itself still undelivered when it is moved and filled, so an id made on the phone must
  // work as a parent like one from the server.
  const folderId = playlistManager.createPlaylistFolder('Sub', 'old')
  playlistManager.getPlaylistFolder(folderId)!.moveToFolder('new')
  playlistManager.getPlaylist(made)!.moveToFolder(folderId)
  expect([listed('old'), listed('new'), listed(folderId)]).toEqual([[], ['Sub', 'Jazz'], ['Mine']])
  // Descendants come depth first: "Mine" stands right after "Sub", which holds it, and before
  // "Jazz".
  expect(names(playlistManager.getPlaylistFolder('new')!.descendants)).toEqual(['Sub', 'Mine', 'Jazz'])

  playlistManager.getPlaylist(made)!.delete()
  jazz.delete()
  expect([listed('new'), names(playlistManager.browsePlaylists())]).toEqual([['Sub'], []])
  await using later = await core.restarted()
  expect(names(later.playlistManager.browsePlaylists())).toEqual([])
  // "Mine" was made and deleted before any delivery, so its creation is no longer sent, though its
  // deletion is. The move of "Sub" brings no mutation of its own either.
  expect(later.deliver().map(({ mutationType }) => mutationType)).toEqual([
    'deletePlaylist',
    'deletePlaylist',
    'createPlaylistFolder',
  ])
})

test('what the server stores anew shows in the same objects', async () => {
  const { core, playlistManager, jazz, listed } = givenFolders()
  await using _ = core
  // The cache is filled before the store changes, so the listings below are right only if the
  // update reaches what is cached.
  await playlistManager.playlistFolderChildrenCache.warmCache()
  let news = 0
  jazz.addListener(() => news++)
  const stored = core.store.box(PlaylistData)
  stored.put(new PlaylistData({ playlistId: 'jazz', name: 'Cool', parentId: 'new', modificationTime }))
  // An id that no playlist has must do no harm, and the listener hears of the change to "Jazz"
  // exactly once.
  playlistManager.notifyChanged(['jazz', 'gone'])
  // Both folders are named because the playlist has left one and entered the other.
  playlistManager.updatePlaylistFolderChildrenCacheFor(['old', 'new'])
  expect([jazz.name, news, listed('old'), listed('new')]).toEqual(['Cool', 1, [], ['Cool']])

  const made = playlistManager.getPlaylist(playlistManager.createPlaylist('Mine'))!
  stored.removeAll()
  playlistManager.notifyChanged(['jazz', made.objectId])
  // A playlist missing from the store counts as deleted only if the server had it: "Mine" is still
  // a waiting creation and stays.
  expect([jazz.isDeleted, made.isDeleted]).toEqual([true, false])
})

test('what this phone has moved and another one deleted is in no folder any more', async () => {
  const { core, playlistManager, jazz, listed } = givenFolders()
  await using _ = core
  jazz.moveToFolder('new')
  expect(listed('new')).toEqual(['Jazz'])
  // Once delivered, the move is no longer a waiting edit, but the stored record still has "old" as
  // the parent.
  core.deliver()
  core.store.box(PlaylistData).removeAll()
  playlistManager.notifyChanged(['jazz'])
  // Only "old" is named, the last parent the store knew. The playlist must vanish from "new" all
  // the same, where only the phone had put it.
  playlistManager.updatePlaylistFolderChildrenCacheFor(['old'])
  expect(listed('new')).toEqual([])
})

// What the server has after two phones have changed the folders without hearing of each other.
test('what has no way up to the root any more is listed there', async () => {
  const { core, playlistManager, listed } = givenFolders()
  await using _ = core
  await playlistManager.playlistFolderChildrenCache.warmCache()
  const folders = core.store.box(PlaylistFolderData)
  const putInto = (playlistFolderId: string, parentId: string) =>
    folders.put(new PlaylistFolderData({ playlistFolderId, name: playlistFolderId, parentId, canEdit: true }))
  // Each has put its folder into that of the other.
  putInto('old', 'new')
  // Now each folder is the parent of the other, and following parents upwards would never end.
  putInto('new', 'old')
  playlistManager.updatePlaylistFolderChildrenCacheFor(['old', 'new'])
  // The loop is cut at one place: "Old" is listed in the root and holds "New", which in turn lists
  // nothing, so each folder shows up once.
  expect([listed('root'), listed('old'), listed('new')]).toEqual([['TIDAL', 'Old'], ['New', 'Jazz'], []])
  // One has deleted the folder that the other has filled.
  folders.query({ playlistFolderId: 'old' }).remove()
  // "New" and "Jazz" both name the deleted folder as their parent, so both move up to the root.
  playlistManager.updatePlaylistFolderChildrenCacheFor(['old'])
  expect(listed('root')).toEqual(['TIDAL', 'New', 'Jazz'])
})

test('a synchronisation that brings many folders has each read a few times, not once for every other', async () => {
  const { core, playlistManager, listed } = givenFolders()
  await using _ = core
  const folderIds = Array.from({ length: 60 }, (_, index) => `folder ${index}`)
  const folders = folderIds.map(
    playlistFolderId =>
      new PlaylistFolderData({ playlistFolderId, name: playlistFolderId, parentId: 'root' }),
  )
  core.store.box(PlaylistFolderData).putMany(folders)
  // Calls of this setter serve as the measure of how often folder records are read.
  const reads = vi.spyOn(PlaylistFolderData.prototype, 'dbFolderType', 'set')
  playlistManager.updatePlaylistFolderChildrenCacheFor(['root', ...folderIds])
  // The 60 new folders join "Old", "New" and "TIDAL".
  expect(listed('root')).toHaveLength(63)
  // The limit is 600 for 60 folders, whereas reading each one for every other would take about
  // 3600.
  expect(reads.mock.calls.length).toBeLessThan(10 * folderIds.length)
})

// This filter ignores case and matches inside a word, but accents count: "AFÉ" finds "Café Noir"
// and "cafe" doesn't. "sund" finds nothing because the second renaming replaced "Sunday".
test.each([
  ['cafe', []],
  ['AFÉ', ['Café Noir']],
  ['mond', ['Monday']],
  ['sund', []],
])('"%s" finds the playlists %j, as they are called now', async (filter, expected) => {
  const { core, playlistManager, jazz } = givenFolders()
  await using _ = core
  jazz.changeName('Sunday')
  jazz.changeName('Monday')
  playlistManager.createPlaylist('Café Noir')
  expect(names(playlistManager.browsePlaylists({ filter }))).toEqual(expected)
})

test('lists stand in their order and leave out what is hidden', async () => {
  const { core, listed, playlistManager } = givenFolders()
  await using _ = core
  const put = (name: string, fields: Partial<PlaylistData>) =>
    core.store
      .box(PlaylistData)
      .put(new PlaylistData({ playlistId: name, name, parentId: 'root', ...fields }))
  put('The Wall', { itemCount: 3, modificationTime: '2031' })
  // Without a modification time, this one has to come last by date in both directions.
  put('2019 Favourites', { itemCount: 1 })
  put('Élan', { itemCount: 2, modificationTime: '2030' })
  const folders = core.store.box(PlaylistFolderData)
  const hidden = { playlistFolderId: 'h', parentId: 'root', isVisible: false }
  folders.put(new PlaylistFolderData({ name: 'Hidden', ...hidden }))
  // Its folder is hidden, so it is absent from the listings of the root, yet a search still finds
  // it.
  core.store.box(PlaylistData).put(new PlaylistData({ playlistId: 'x', name: 'Elande', parentId: 'h' }))
  // Folders stay in front in this order, whatever the ordering or direction of the playlists
  // behind them.
  const first = ['TIDAL', 'New', 'Old']
  const byName = ['2019 Favourites', 'Élan', 'The Wall']
  expect(listed('root')).toEqual([...first, ...byName])
  expect(listed('root', { returnType: 'foldersOnly' })).toEqual(first)
  expect(listed('root', { returnType: 'playlistsOnly' })).toEqual(byName)
  expect(listed('root', { ordering: 'trackCount', isAscending: false })).toEqual([
    ...first,
    'The Wall',
    'Élan',
    '2019 Favourites',
  ])
  for (const [isAscending, expected] of [
    [true, ['Élan', 'The Wall', '2019 Favourites']],
    [false, ['The Wall', 'Élan', '2019 Favourites']],
  ] as const) {
    expect(listed('root', { ordering: 'dateModified', isAscending })).toEqual([...first, ...expected])
  }
  // Unlike the filter of browsePlaylists, this one passes over accents, and it looks into folders
  // below the root.
  expect(names(playlistManager.browsePlaylistFolder({ filter: 'elan' }, s))).toEqual(['Élan', 'Elande'])
  playlistManager.createPlaylist('walled in')
  expect(names(playlistManager.browsePlaylists({ filter: 'WALL' }))).toEqual(['The Wall', 'walled in'])
  // The six are "Jazz", the three in the root, "Elande" in the hidden folder and "walled in",
  // which is not delivered yet.
  expect(playlistManager.browsePlaylists()).toHaveLength(6)
  // A percent sign is looked for as it stands and doesn't match everything.
  expect(playlistManager.browsePlaylists({ filter: '%' })).toEqual([])
})

// A free name is kept, number and all. Otherwise the number is dropped and one above the highest
// in use is taken: "road trip (4)" leads to 5 regardless of case, while "Road Trips" doesn't
// count. Signs with a meaning in patterns are taken literally.
test.each([
  ['Road Trip', [], 'Road Trip'],
  ['Road Trip', ['Road Trip'], 'Road Trip (1)'],
  ['Road Trip', ['Road Trip', 'road trip (4)', 'Road Trips'], 'Road Trip (5)'],
  ['Road Trip (2)', ['Road Trip'], 'Road Trip (1)'],
  ['Road Trip (2)', ['Jazz'], 'Road Trip (2)'],
  ['What? (live) *', ['What? (live) *'], 'What? (live) * (1)'],
])('a copy of "%s" beside %j is called "%s"', async (name, siblings, expected) => {
  const { core, playlistManager } = givenFolders()
  await using _ = core
  for (const sibling of siblings) playlistManager.createPlaylist(sibling, { parentFolderId: 'new' })
  expect(playlistManager.resolvePlaylistNameForCopy(name, 'new')).toBe(expected)
})

test("what goes into a service's folder is first found in its catalogue", async () => {
  const { core, playlistManager, jazz } = givenFolders()
  await using _ = core
  // The catalogue has no match for "b", so of the three tracks two arrive in the copy.
  core.api.matchTracks = async (service, ids) => ({
    data: Object.fromEntries(ids.map(id => [id, id === 'b' ? null : `${service} ${id}`])),
  })
  jazz.addItems(['b', 'c'])
  const copying = playlistManager.copyPlaylistTo(jazz, 'tidal')
  // Whether matching is needed is known at once, before the result is awaited.
  expect(copying.matchingRequired).toBe(true)
  const { playlistId, ...counts } = await copying.result
  const copy = playlistManager.getPlaylist(playlistId!)!
  expect([counts, trackIds(copy), copy.name, copy.parentId]).toEqual([
    { matchingRequired: true, trackCount: 3, tracksMatched: 2 },
    ['tidal a', 'tidal c'],
    'Jazz',
    'tidal',
  ])

  const cancelling = new AbortController()
  const adding = playlistManager.addToPlaylist('unknown', copy, ['d'], cancelling.signal)
  // Cancelling comes after the call but before its result is awaited, which must then reject
  // instead of adding anything.
  cancelling.abort()
  await expect(adding.result).rejects.toMatchObject({ name: 'TrackMatchingCancelledException' })
  core.api.matchTracks = async () => ({ error: new Error('offline') })
  await expect(playlistManager.addToPlaylist('qobuz', copy, ['d']).result).rejects.toThrow('offline')
  // Neither the cancelled nor the failed attempt has left a track behind.
  expect(copy.items).toHaveLength(2)

  // Tracks of the folder's own service need no matching and are in the playlist as soon as the
  // call returns.
  const direct = playlistManager.addToPlaylist('tidal', copy, ['d'])
  expect([direct.matchingRequired, trackIds(copy)]).toEqual([false, ['tidal a', 'tidal c', 'd']])
})

test.each(['gone', undefined])('a playlist in the folder %s takes tracks', async parentId => {
  // No folders are stored here, not even a root, so the lookup of the parent finds nothing in
  // either case. The tracks go in unmatched and all count as matched.
  const core = new LibraryTestCore()
  await using _ = core
  core.store.box(PlaylistData).put(new PlaylistData({ playlistId: 'jazz', name: 'Jazz', parentId }))
  const jazz = core.playlistManager.getPlaylist('jazz')!
  const { tracksMatched } = await core.playlistManager.addToPlaylist('unknown', jazz, ['a', 'b']).result
  expect([tracksMatched, trackIds(jazz)]).toEqual([2, ['a', 'b']])
})
