/*
 * Runs the playlist and folder behaviours against a sample library, through the drawers, modals
 * and toasts that a user would meet. Each test starts a behaviour without awaiting it, answers
 * what appears on the mounted page, and then checks the toasts and what the playlist manager
 * holds. Time is virtual and moves only when a test advances it, so a drawer or toast has to be
 * given time before it is looked for. The clock, the core, the screen and the view context are
 * module variables that are set up anew for every test.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import { S } from '#src/l10n/s.ts'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { LibrarySampleCore } from '#src/ui/objects/testing/library_sample_core.ts'
import { SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { mountPage } from '#src/ui/toasts/testing/mount_page.tsx'
import type { MountedView } from '#toolkit/testing/mount.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { CommonPlaylistManagementBehaviors as does } from './playlist_management.tsx'

givenTestApp()
let time: VirtualClock
let screen: MountedView
let context!: ViewContext
let core: LibrarySampleCore

/**
 * Exists to hand out a view context: rendering it stores the context that the tests pass to the
 * behaviours, so it must be mounted before a test reads the variable.
 */
const Page = () => {
  context = useViewContext()
  return <View ref={context.ref} />
}

beforeEach(() => {
  // Installed before the core and the page are made, so that whatever they schedule falls under
  // the virtual clock.
  time = new VirtualClock().install()
  core = new LibrarySampleCore()
  // Permissive by default, so that a test which finds a folder refused knows it is not for lack of
  // a permission. Id and name start out equal, which lets tests tap a folder by its id until it is
  // renamed.
  const folder = (playlistFolderId: string, fields: Partial<PlaylistFolderData> = {}) =>
    new PlaylistFolderData({
      playlistFolderId,
      name: playlistFolderId,
      parentId: 'root',
      canEdit: true,
      canAddContent: true,
      allowSubFolders: true,
      ...fields,
    })
  core.store
    .box(PlaylistFolderData)
    .putMany([
      folder('root', { parentId: undefined }),
      folder('Old'),
      folder('New'),
      folder('Qobuz', { folderType: 'qobuz' }),
    ])
  const playlist = (playlistId: string, fields: Partial<PlaylistData> = {}) =>
    new PlaylistData({ playlistId, name: playlistId, parentId: 'Old', canEdit: true, ...fields })
  const items = ['a', 'b'].map(trackId => ({ trackId, playlistItemId: trackId }))
  // Jazz holds its tracks a and b locally. Far is of a service's type and has no items, so its
  // tracks must be asked of the server before it can be copied.
  core.store.box(PlaylistData).putMany([playlist('Jazz', { items }), playlist('Far', { type: 'tidal' })])
  screen = mountPage(<Page />, views => <SampleCoreScope core={core}>{views}</SampleCoreScope>)
})
afterEach(async () => {
  // The clock goes back first, so that unmounting and the awaited disposal don't depend on time
  // that nobody advances any more.
  time.restore()
  screen.unmount()
  await core[Symbol.asyncDispose]()
})

/**
 * Drops leading characters that are not letters, digits or underscores, such as an icon's glyph or
 * spaces, and keeps the end as it is. That is why a trailing space shows up in an expected text.
 */
const toasts = async () => {
  await time.advance(300)
  return screen.allById('toast_bar').map(({ text }) => text.replace(/^\W+/u, ''))
}
/**
 * Waits before the tap and not after it. What the tap brings about needs a further wait, which the
 * next tap or a call of toasts supplies.
 */
const tap = async (where: string) => {
  await time.advance(300)
  await screen.tap(where)
}
const mayConfirm = () => screen.byId('drawer_confirm').props.disabled !== true
const called = (name: string): Playlist | undefined =>
  core.playlistManager.browsePlaylists().find(playlist => playlist.name === name)
const trackIdsOf = (playlist: Playlist | undefined) => playlist?.items.map(({ trackId }) => trackId)

// Tapping the new-playlist action ends the folder browser, so adding settles before any name has
// been given. A blank name leaves the modal open, and so does submitting the field; the confirm
// button is what makes the playlist. Of ' Mine ' the leading space is dropped and the trailing one
// kept.
test('a playlist is made of the tracks that were to be added', async () => {
  const adding = does.addToPlaylistWithFolderBrowser('unknown', context, core, ['c', 'd'])
  await tap('New playlist')
  await adding
  await time.advance(300)
  await screen.type('string_input', '  ')
  await tap('string_input_confirm')
  expect(screen.allById('string_input_modal')).toHaveLength(1)
  await screen.type('string_input', ' Mine ')
  await screen.submit('string_input')
  expect(screen.allById('string_input_modal')).toHaveLength(1)
  await tap('string_input_confirm')
  expect(await toasts()).toEqual(['Added to Mine '])
  expect(trackIdsOf(called('Mine '))).toEqual(['c', 'd'])
})

// Jazz starts with a and b. Cancelling adds nothing, duplicates_new adds what is not there yet,
// and duplicates_all adds everything again. In the last row c is repeated within the request
// itself and goes in once.
test.each([
  [['a'], 'duplicates_cancel', ['a', 'b']],
  [['a', 'c'], 'duplicates_new', ['a', 'b', 'c']],
  [['a', 'b'], 'duplicates_all', ['a', 'b', 'a', 'b']],
  [['c', 'c'], 'duplicates_new', ['a', 'b', 'c']],
])(
  'of the tracks %j, a playlist with a and b gets what the user wants: %s',
  async (ids, answer, expected) => {
    const adding = does.addToPlaylistWithFolderBrowser('unknown', context, core, ids)
    await tap('Jazz')
    await tap(answer)
    await adding
    expect(trackIdsOf(called('Jazz'))).toEqual(expected)
    // More than two tracks means that something was added to the original two; only then is a
    // toast expected.
    expect(await toasts()).toEqual(expected.length > 2 ? ['Added to Jazz'] : [])
  },
)

test('folders are made, renamed and moved, but not into themselves', async () => {
  const { playlistManager } = core
  const s = S.of(context)
  void does.createNewFolderWithModal(context, core, 'Old')
  await time.advance(300)
  expect(screen.text).toMatch(/All playlists\W*Old\W*New folder/u)
  await screen.type('string_input', 'Inner')
  await tap('string_input_confirm')
  // Found by name, since its id is generated, and kept as an object for the check of its parent at
  // the end.
  const inner = playlistManager
    .getPlaylistFolder('Old')!
    .children.find(child => child.getName(s) === 'Inner')!
  // The rename changes the name alone. The folder is still addressed by the id Old, but has to be
  // tapped as Older from here on.
  void does.renameFolderWithModal(context, core, 'Old')
  await time.advance(300)
  await screen.type('string_input', 'Older')
  await tap('string_input_confirm')
  void does.moveFolderWithFolderBrowser(context, core, 'Old')
  await time.advance(300)
  // The first answer is for the folder where the browser opens, the current parent. Then come the
  // folder itself, its child, the parent again, and New, the only one where confirming is
  // possible.
  const answers = [mayConfirm()]
  for (const folder of ['Older', 'Inner', 'All playlists', 'New']) {
    await tap(folder)
    answers.push(mayConfirm())
  }
  expect(answers).toEqual([false, false, false, false, true])
  await tap('drawer_confirm')
  // Inner still has Old as its parent: a folder takes its children along without their own parent
  // changing.
  expect([playlistManager.getPlaylistFolder('Old')!.parentId, inner.parentId]).toEqual(['New', 'Old'])
})

test("a playlist that moves to a service's folder leaves nothing behind if the service has all of it", async () => {
  // Opens the browser in Old, goes up to the root and from there into the service's folder, then
  // confirms. It gives the toasts that are showing once the move has settled.
  const move = async (name: string) => {
    const moving = does.movePlaylistWithFolderBrowser(context, core, 'Old', name)
    await time.advance(300)
    // It is there already.
    expect(mayConfirm()).toBe(false)
    await tap('All playlists')
    await tap('playlist_folder_shortcut')
    await tap('drawer_confirm')
    await moving
    return toasts()
  }
  // The stub returns this same object on every call, so setting b later on is enough to change the
  // next answer.
  const matches: Record<string, unknown> = { a: 'A', b: null }
  core.api.matchTracks = async () => ({ data: matches })
  // Only a is matched, so 2 - 1 = 1 track is reported and the original is kept beside the copy.
  expect(await move('Jazz')).toEqual(['1 track could not be matched. The playlist will be copied instead.'])
  expect(called('Jazz')).toBeDefined()
  matches.b = 'B'
  // Gives the toast of the previous move time to go, so that the next list holds only what the
  // next move shows.
  await time.advance(10_000)
  expect(await move('Jazz')).toEqual([])
  // The manager may have forgotten the deleted playlist or may still hold it marked as deleted;
  // either will do. The new copy is called Jazz (1).
  expect(core.playlistManager.getPlaylist('Jazz')?.isDeleted ?? true).toBe(true)
  expect(trackIdsOf(called('Jazz (1)'))).toEqual(['A', 'B'])

  // Only the server knows the tracks of this one.
  core.api.getPlaylistTracks = async () => ({ data: [] })
  await time.advance(10_000)
  expect(await move('Far')).toEqual([expect.stringContaining('Something went wrong')])
  expect(called('Far')).toBeDefined()
  core.api.getPlaylistTracks = async () => ({ data: [new Track(core, trackMetadata('b'))] })
  await time.advance(10_000)
  expect(await move('Far')).toEqual([])
  expect([called('Far')?.parentId, trackIdsOf(called('Far'))]).toEqual(['Qobuz', ['B']])
})

test("a new playlist in a service's folder gets what the service has of the tracks", async () => {
  // The service has no counterpart for b, so the new playlist holds the single track A rather than
  // a gap or the original id.
  core.api.matchTracks = async () => ({ data: { a: 'A', b: null } })
  const making = does.createNewPlaylistWithModal(context, core, 'Qobuz', { trackIds: ['a', 'b'] })
  await time.advance(300)
  await screen.type('string_input', 'Mine')
  await screen.tap('string_input_confirm')
  await time.advance(300)
  const made = core.playlistManager.getPlaylist((await making) ?? '')
  expect([made?.parentId, made?.items.map(({ trackId }) => trackId)]).toEqual(['Qobuz', ['A']])
})

// The error must end in a toast and not in a rejection: awaiting the behaviour would otherwise
// fail the test. Without track ids it is the general message that shows, and any text with a word
// character in it passes.
test('a playlist that cannot be stored says what went wrong', async () => {
  core.playlistManager.createPlaylist = () => {
    throw new Error('no space left on device')
  }
  const making = does.createNewPlaylistWithModal(context, core, 'New')
  await time.advance(300)
  await screen.type('string_input', 'Mine')
  await screen.tap('string_input_confirm')
  await time.advance(300)
  await making
  expect(await toasts()).toEqual([expect.stringMatching(/\w/)])
})
