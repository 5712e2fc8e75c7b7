/*
 * Checks what a folder browser lists and what it takes as chosen. Before each test a small library
 * goes into the store of a sample core: a root with four folders, one of them of a streaming
 * service, a folder inside 'open', and playlists spread over them. Tests build panes on that core,
 * alone or through FolderBrowserState, drive them by opening, choosing and filtering, and read
 * back the listing and the choice.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import { LibrarySampleCore } from '../testing/library_sample_core.ts'
import {
  FolderBrowserPane,
  type FolderBrowserPaneOptions,
  FolderBrowserState,
} from './folder_browser_state.ts'

let time: VirtualClock
let core: LibrarySampleCore

beforeEach(() => {
  S.load(new Locale('en'))
  time = new VirtualClock().install()
  core = new LibrarySampleCore()
  // The name doubles as the id, so expected lists read as names. The fields are spread last, which
  // lets the root replace the default parent with undefined and not become its own child.
  const folder = (name: string, fields: Partial<PlaylistFolderData> = {}) =>
    new PlaylistFolderData({ playlistFolderId: name, name, parentId: 'root', ...fields })
  core.store
    .box(PlaylistFolderData)
    .putMany([
      folder('root', { parentId: undefined }),
      folder('open', { canAddContent: true }),
      folder('renamable', { canEdit: true }),
      folder('closed'),
      folder('tidal', { canAddContent: true, folderType: 'tidal' }),
      folder('inner', { parentId: 'open' }),
    ])
  // Editable unless told otherwise, which makes 'Fixed' the one playlist that an editable mask
  // leaves out.
  const playlist = (name: string, fields: Partial<PlaylistData> = {}) =>
    new PlaylistData({ playlistId: name, name, parentId: 'root', canEdit: true, ...fields })
  core.store
    .box(PlaylistData)
    .putMany([
      playlist('Old', { modificationTime: '2020-01-01T00:00:00Z' }),
      playlist('New', { modificationTime: '2024-01-01T00:00:00Z', parentId: 'inner' }),
      playlist('Far', { modificationTime: '2022-01-01T00:00:00Z', parentId: 'tidal' }),
      playlist('Fixed', { canEdit: undefined }),
    ])
})
afterEach(async () => {
  time.restore()
  await core[Symbol.asyncDispose]()
})

const ids = (things: readonly { objectId: string }[]) => things.map(({ objectId }) => objectId)

// Permissions in a mask are alternatives: with two of them 'open' passes by canAddContent and
// 'renamable' by canEdit. The smart playlist attribute is no permission but shuts out streaming
// folders, so alone it leaves the same three as an empty mask.
test.each<[FolderBrowserPaneOptions, string[], string[]]>([
  [{}, ['closed', 'open', 'renamable'], []],
  [{ folderAttributeMask: ['contentAdditionPermitted'] }, ['open'], ['tidal']],
  [{ folderAttributeMask: ['contentAdditionPermitted', 'editable'] }, ['open', 'renamable'], ['tidal']],
  [
    { folderAttributeMask: ['contentAdditionPermitted', 'smartPlaylistAdditionForbiddenIfStreamingType'] },
    ['open'],
    [],
  ],
  [
    { folderAttributeMask: ['smartPlaylistAdditionForbiddenIfStreamingType'] },
    ['closed', 'open', 'renamable'],
    [],
  ],
])('%j lists the folders %j, and %j of services', (options, folders, services) => {
  const pane = new FolderBrowserPane(core, options)
  expect([ids(pane.listing.folders), ids(pane.listing.serviceFolders)]).toEqual([folders, services])
  pane.dispose()
})

test('a playlist is chosen from any folder, and a folder by being in it', () => {
  const state = new FolderBrowserState(core, [
    { operationMode: 'browsePlaylists', playlistAttributeMask: ['editable'] },
    { operationMode: 'browseAllWithPlaylistSelection', folderAttributeMask: ['contentAdditionPermitted'] },
    {},
  ])
  const [recent, all, folders] = state.panes as [FolderBrowserPane, FolderBrowserPane, FolderBrowserPane]
  // Newest first, from whatever folder: 2024 lies in 'inner', 2022 in 'tidal' and 2020 in the
  // root.
  expect(ids(recent.listing.playlists)).toEqual(['New', 'Far', 'Old'])
  expect(state.choice).toEqual({ objectId: 'root', objectType: 'playlistFolder' })
  state.tabController.value = 1
  expect(all.choose(core.playlistManager.getPlaylist('Old')!)).toBe(true)
  expect([state.choice, state.chosenFolderId]).toEqual([
    { objectId: 'Old', objectType: 'playlist' },
    undefined,
  ])
  // Opening a folder drops the playlist chosen before, so the choice becomes the folder itself.
  expect(all.open(core.playlistManager.getPlaylistFolder('open')!)).toBe(true)
  expect(state.chosenFolderId).toBe('open')
  expect(folders.choose(core.playlistManager.getPlaylist('Old')!)).toBe(false)
  // One text filters all lists.
  state.filter('new')
  // The second pane is in 'open' and 'New' lies one folder deeper, so the filter also finds
  // playlists below the current folder.
  expect([recent, all].map(({ listing }) => ids(listing.playlists))).toEqual([['New'], ['New']])
  state.dispose()
})

test("a streaming service's folder can't be changed offline", () => {
  const pane = new FolderBrowserPane(core, { operationMode: 'browsePlaylists' })
  const { playlistManager, connectivity } = core
  const canChoose = () => ['Far', 'Old'].map(id => pane.isSelectable(playlistManager.getPlaylist(id)!))
  expect(canChoose()).toEqual([true, true])
  connectivity.isOffline = true
  expect(canChoose()).toEqual([false, true])
  expect(pane.open(playlistManager.getPlaylistFolder('tidal')!)).toBe(false)
  expect(pane.choice?.objectId).toBe('root')
  pane.dispose()
})

test('a folder that is deleted elsewhere leads back to the root', () => {
  const [open, late] = [{ initialFolderId: 'open' }, { initialFolderId: 'gone' }].map(
    options => new FolderBrowserPane(core, options),
  ) as [FolderBrowserPane, FolderBrowserPane]
  // No folder has the id 'gone', so that pane falls back to the root while it is being built.
  expect([open, late].map(({ choice }) => choice?.objectId)).toEqual(['open', 'root'])
  core.store.box(PlaylistFolderData).query({ playlistFolderId: 'open' }).remove()
  core.playlistManager.notifyRemovedPlaylistFolders(['open'])
  expect(open.choice?.objectId).toBe('root')
  for (const pane of [open, late]) pane.dispose()
})

test('folders in each other have a path that ends', () => {
  core.playlistManager.getPlaylistFolder('open')!.moveToFolder('inner')
  // Each of the two is now the other's parent. The path takes each folder once and stops before it
  // would repeat.
  expect(ids(core.playlistManager.getPlaylistFolder('inner')!.path)).toEqual(['open', 'inner'])
})
