/*
 * Checks what a delivery makes of stored edits: how many records, in which order, and which edits
 * remain afterwards. Most cases go through `told`, which sets up a stored playlist, folder and tag
 * under one id, puts in the edits and returns what was delivered. The later tests fill the store
 * themselves, because they are about several objects at once.
 */
import { expect, test } from 'vitest'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import { TagData } from '#src/database/tag_data.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import type { MutationType } from '#src/records/edits/mutation_type.ts'

type Fields = Partial<PendingMutation>
/**
 * Edit records require one, so without it the renamed and refilled objects below would never be
 * told of.
 */
const modificationTime = '2030-01-01T00:00:00.000Z'

/** What the server hears of these edits of one object; in the order in which they were made, at 1, 2, 3 … */
async function told(objectType: string, edits: [MutationType, Fields?][]) {
  // Each call has a store of its own, so no case sees the edits of another.
  await using core = new LibraryTestCore()
  const items = [{ playlistItemId: '12', trackId: 'a' }]
  // All three share the id `x`; the type of the edits decides which of them is meant.
  core.store
    .box(PlaylistData)
    .put(new PlaylistData({ playlistId: 'x', name: 'Jazz', parentId: 'root', items, modificationTime }))
  core.store
    .box(PlaylistFolderData)
    .put(new PlaylistFolderData({ playlistFolderId: 'x', name: 'Jazz', parentId: 'root', modificationTime }))
  core.store.box(TagData).put(new TagData({ tagId: 'x', name: 'Jazz', modificationTime }))
  const mutations = edits.map(([mutationType, fields], index) => {
    // The timestamp is the position in the list, so the expected records show whose time was
    // taken: 1 for a creation, that of the last edit for a change.
    const edit = { objectId: 'x', objectType, profileId: 'me', timestamp: `${index + 1}`, mutationType }
    return new PendingMutation({ ...edit, ...fields })
  })
  core.store.box(PendingMutation).putMany(mutations)
  const payloads = core.deliver()
  // Edits that were folded into another's record must go as well, or they would be told again.
  expect(core.store.box(PendingMutation).count()).toBe(0)
  return payloads
}

/**
 * The phone's own number means nothing to the server. It is removed before sending, and the
 * missing key is written as null, which gives `sent`.
 */
const local = { playlistItemId: 'local:1', trackId: 'b' }
const sent = { playlistItemId: null, trackId: 'b' }
const tagged = { objectType: 'album', objectId: 'b', imageUri: undefined }
/**
 * Spread first, so that a case can override the parts that did change. Folders don't use it, since
 * their record has no profile or items.
 */
const unchanged = { modificationTime, name: null, profileId: null, items: null }

// Each case must give exactly one record. In the third, the name goes from Jazz to Blues and back,
// so it isn't sent, whereas the parent is sent although it is `root` before and after: moves
// aren't compared with what is stored. In the tag case only the newest list counts, and `oldItems`
// is empty because the stored tag has no items.
test.each<[string, string, [MutationType, Fields?][], object]>([
  [
    'a playlist made on the phone, as it is by now',
    'playlist',
    [
      ['createPlaylist', { name: 'A', items: [], parentId: 'root', focusFilterBlob: 'rock' }],
      ['changePlaylistName', { name: 'B' }],
      ['updatePlaylistItems', { items: [local] }],
      ['changePlaylistParent', { parentId: 'folder' }],
    ],
    {
      timestamp: '1',
      playlistId: 'x',
      name: 'B',
      items: [sent],
      profileId: 'me',
      parentId: 'folder',
      focusFilterBlob: 'rock',
      mutationType: 'createPlaylist',
    },
  ],
  [
    'a playlist that came and went',
    'playlist',
    [['createPlaylist', { name: 'A', items: [] }], ['deletePlaylist']],
    { timestamp: '2', playlistId: 'x', mutationType: 'deletePlaylist' },
  ],
  [
    'what has changed of a playlist',
    'playlist',
    [
      ['changePlaylistName', { name: 'Blues' }],
      ['updatePlaylistItems', { items: [local] }],
      ['changePlaylistName', { name: 'Jazz' }],
      ['changePlaylistParent', { parentId: 'root' }],
    ],
    {
      ...unchanged,
      timestamp: '4',
      playlistId: 'x',
      items: { oldItems: [{ playlistItemId: '12', trackId: 'a' }], newItems: [sent] },
      parentId: { oldParentId: 'root', newParentId: 'root' },
      mutationType: 'editPlaylist',
    },
  ],
  [
    'a folder made on the phone',
    'playlistFolder',
    [
      ['createPlaylistFolder', { name: 'A', parentId: 'root' }],
      ['changePlaylistFolderParent', { parentId: 'folder' }],
      ['changePlaylistFolderName', { name: 'B' }],
    ],
    {
      timestamp: '1',
      playlistFolderId: 'x',
      name: 'B',
      parentId: 'folder',
      mutationType: 'createPlaylistFolder',
    },
  ],
  [
    'a folder that has its old name again',
    'playlistFolder',
    [
      ['changePlaylistFolderName', { name: 'B' }],
      ['changePlaylistFolderName', { name: 'Jazz' }],
    ],
    {
      timestamp: '2',
      modificationTime,
      playlistFolderId: 'x',
      name: null,
      parentId: null,
      mutationType: 'editPlaylistFolder',
    },
  ],
  [
    'a tag whose items were changed twice',
    'tag',
    [
      ['updateTagItems', { items: [] }],
      ['updateTagItems', { items: [tagged] }],
      ['changeTagName', { name: 'Blues' }],
    ],
    {
      ...unchanged,
      timestamp: '3',
      tagId: 'x',
      name: { oldName: 'Jazz', newName: 'Blues' },
      items: { oldItems: [], newItems: [{ ...tagged, imageUri: null }] },
      mutationType: 'editTag',
    },
  ],
  [
    'a play, which has no end yet',
    'track',
    [['playHistory', { playedSeconds: 12, playedHow: 'manual', ranges: [{ start: 0, end: 12.5 }] }]],
    {
      timestamp: '1',
      profileId: 'me',
      trackId: 'x',
      playedSeconds: 12,
      lengthSeconds: null,
      contextType: null,
      contextId: null,
      playedHow: 'manual',
      format: null,
      startedAt: null,
      endedAt: null,
      ranges: [{ start: 0, end: 12.5 }],
      mutationType: 'playHistory',
    },
  ],
])('the server hears of %s', async (_, objectType, edits, expected) =>
  expect(await told(objectType, edits)).toEqual([expected]),
)

test('what is edited in between waits for its turn', async () => {
  await using core = new LibraryTestCore()
  const edit = (objectId: string, mutationType: MutationType, objectType = 'track') =>
    new PendingMutation({ objectId, objectType, profileId: 'me', mutationType })
  // The edits of the two objects alternate, so that grouping them by object changes their order.
  core.store
    .box(PendingMutation)
    .putMany([
      edit('a', 'removeListenLaterItem'),
      edit('b', 'unBan', 'artist'),
      edit('a', 'favorite'),
      edit('b', 'addToLibrary', 'artist'),
    ])
  const payloads = core.deliver()
  // Objects come in the order of their first edit. For `a` the marker precedes the removal that
  // was stored before it, while the two markers of `b` keep their order.
  expect(payloads.map(({ objectId, mutationType }) => [objectId, mutationType])).toEqual([
    ['a', 'addMarker'],
    ['a', 'removeListenLaterItem'],
    ['b', 'removeMarker'],
    ['b', 'addMarker'],
  ])
})

test('an edit that cannot be told holds up no other, and goes when its object is gone', async () => {
  await using core = new LibraryTestCore()
  // It lacks a `modificationTime`, which the edit record requires.
  core.store.box(PlaylistData).put(new PlaylistData({ playlistId: 'untimed', name: 'Not quite there' }))
  const rename = (objectId: string) =>
    new PendingMutation({
      objectId,
      objectType: 'playlist',
      profileId: 'me',
      name: 'New',
      mutationType: 'changePlaylistName',
    })
  const favorite = { objectId: 't', objectType: 'track', profileId: 'me', mutationType: 'favorite' } as const
  const mutations = core.store.box(PendingMutation)
  // The two that can't be told are stored first, so the favourite gets through only if they don't
  // block it.
  mutations.putMany([rename('gone'), rename('untimed'), new PendingMutation(favorite)])
  expect(core.deliver()).toMatchObject([{ objectId: 't', marker: 'favorite' }])
  // The edit of `gone` is dropped, as no stored playlist belongs to it. That of `untimed` stays,
  // since its playlist exists and may still get its time.
  expect(mutations.getAll()).toMatchObject([{ objectId: 'untimed' }])
})

test('the last marks of each storage folder and profile', async () => {
  await using core = new LibraryTestCore()
  // Folders are told apart by their location, so all these edits can share the same object id and
  // type.
  const mark = (relativePath: string, profileId: string, mutationType: MutationType) =>
    new PendingMutation({
      objectId: '',
      objectType: '',
      profileId,
      mutationType,
      contentLocation: { locationId: 'nas', relativePath },
    })
  // For `me`, jazz is marked, unmarked and marked again, and only the last counts. Rock has a
  // favourite and a ban, which don't replace each other. The ban of jazz by `you` leaves the
  // favourite of `me` alone.
  core.store
    .box(PendingMutation)
    .putMany([
      mark('jazz', 'me', 'favoriteFolder'),
      mark('rock', 'me', 'favoriteFolder'),
      mark('jazz', 'you', 'banFolder'),
      mark('jazz', 'me', 'unFavoriteFolder'),
      mark('rock', 'me', 'banFolder'),
      mark('jazz', 'me', 'favoriteFolder'),
    ])
  // Six marks give four records, with those of one folder and profile side by side.
  expect(core.deliver()).toMatchObject([
    { contentLocation: { relativePath: 'jazz' }, profileId: 'me', isFavorite: true },
    { contentLocation: { relativePath: 'rock' }, profileId: 'me', isFavorite: true },
    { contentLocation: { relativePath: 'rock' }, profileId: 'me', isBanned: true },
    { contentLocation: { relativePath: 'jazz' }, profileId: 'you', isBanned: true },
  ])
})
