/*
 * Checks the library pages, and the lists they are made of, against sample cores filled by hand.
 * Most tests mount a view through `open`, change a store, a preference or a manager, wait with
 * `settle` until the follow-up work is done, and then compare what the screen shows. Where a
 * `LibrarySampleCore` is used, `await using` disposes of it at the end of its scope, so a screen
 * opened on it is unmounted before that. Two tests mount nothing: one drives the page state with
 * promises settled by hand, the other calls the functions for recent entries directly.
 */
import { beforeEach, expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { StateHolder } from '#common/state_holder.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { Core } from '#src/core/core.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { TagData } from '#src/database/tag_data.ts'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Locale } from '#src/l10n/locale.ts'
import { Localizations } from '#src/l10n/localizations.tsx'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { Recent } from '#src/server_answers/recent.ts'
import { appUiConfigurationKey, uiConfigurationFor } from '#src/ui/layout/app_ui_configuration.ts'
import { PlaylistDetailPage } from '#src/ui/object_pages/playlists/playlist_detail_page.tsx'
import { PlaylistSearchResults } from '#src/ui/objects/playlists/playlist_tile.tsx'
import { RecentTile, useKnownRecents } from '#src/ui/objects/recent_tile.tsx'
import { LibrarySampleCore } from '#src/ui/objects/testing/library_sample_core.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { mountOnNavigator } from '#toolkit/testing/mount.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { ViewAllListenLaterItemsPage } from './listen_later_page.tsx'
import { ListenLaterPageState } from './listen_later_page_state.ts'
import { MyLibraryPage } from './my_library_page.tsx'
import { ViewAllRecentActivityPage } from './recent_activity_page.tsx'
import { filteredRecents, inflateRecents, type RecentEntry } from './recent_entries.tsx'
import { TagPage } from './tag_page.tsx'
import { ViewAllAlbumsPage, ViewAllTracksPage } from './view_all_library_pages.tsx'

givenTestApp()
let preferences: PreferencesManager
// Looked up again for each test, since the locator may hold another manager by then.
beforeEach(() => {
  preferences = di.get(PreferencesManager)
})

/**
 * Wraps the page in what it reads from the tree: theme, texts and core. The locale is fixed to
 * English because tests compare English words such as 'Unavailable'.
 */
async function open(core: SampleCore | LibrarySampleCore, page: React.ReactNode) {
  const { screen } = mountOnNavigator(
    <MainThemeProvider data={new LightThemeData()}>
      <Localizations locale={new Locale('en')}>
        <SampleCoreScope core={core}>{page}</SampleCoreScope>
      </Localizations>
    </MainThemeProvider>,
  )
  // Lets the work that mounting has started finish, so callers can look at the screen straight
  // away.
  await settle()
  return screen
}

test('the library has a tile for downloads as long as there is something to download', async () => {
  // Set before the page opens, so that the first look is without the tile. The later change
  // happens while the page is mounted and shows that it follows the preference.
  preferences.downloadsPreferences.hasDownloadableAlbums = false
  const screen = await open(new SampleCore(), <MyLibraryPage />)
  // A function rather than a value, because each call has to read the screen as it is then.
  const tiles = () => screen.allById('library_tile_title').map(({ text }) => text)
  const always = ['Albums', 'Artists', 'Tracks', 'Composers', 'Compositions', 'Playlists', 'Tags', 'Folders']
  expect(tiles()).toEqual(always)
  preferences.downloadsPreferences.hasDownloadableAlbums = true
  await settle()
  expect(tiles()).toEqual([...always, 'Downloads'])
})

test('a tap in a searched list plays on through what was found', async () => {
  const core = new SampleCore()
  const played: string[][] = []
  // Records the ids instead of playing. The `void` drops the new length that `push` returns.
  core.player.playTracks = (_source, _action, _type, tracks) =>
    void played.push(tracks.map(({ track }) => track.id))
  const titles = ['Red River', 'Blue Hill', 'Green River', 'River Bed']
  // The title serves as the id too, which is why played ids can be compared with titles further
  // down.
  for (const title of titles) await core.objects.storeObject('track', trackMetadata(title, { title }))
  // No track is stored under 'gone', so five ids give only four rows.
  const data = { title: 'All', trackIds: ['gone', ...titles] }
  const screen = await open(core, <ViewAllTracksPage data={data} />)
  const rows = () => screen.allById('track_row_title').map(({ text }) => text)
  expect(rows()).toEqual(titles)
  await screen.tap('view_all_button')
  await screen.type('view_all_field', 'river')
  // 'river' in small letters finds all three titles with 'River', at the start or at the end, and
  // keeps their order.
  expect(rows()).toEqual(['Red River', 'Green River', 'River Bed'])
  await screen.tap(screen.allById('track_row')[1]!)
  // Index 1 among the three found rows is 'Green River'. Playing goes on from there to the end of
  // what was found, so neither 'Red River' before it nor 'Blue Hill', which the search dropped, is
  // played.
  expect(played).toEqual([['Green River', 'River Bed']])
})

test('albums and singles have tabs, which a search leaves alone', async () => {
  const core = new SampleCore()
  await core.objects.storeObject('album', albumMetadata('long', { title: 'Long', albumType: 'Main' }))
  await core.objects.storeObject('album', albumMetadata('short', { title: 'Short', albumType: 'Single' }))
  const albumsData = { title: 'New', albums: [{ albumId: 'long' }, { albumId: 'short' }] }
  const screen = await open(core, <ViewAllAlbumsPage data={{ albumsData, initialTab: 'singles' }} />)
  const rows = () => screen.allById('album_row_title').map(({ text }) => text)
  expect(rows()).toEqual(['Short'])
  await screen.tap('view_all_button')
  await screen.type('view_all_field', 'long')
  // The only match is an album in the other tab. The page stays on the singles and shows nothing
  // rather than changing the tab by itself.
  expect(rows()).toEqual([])
  await screen.tap('view_all_albums_tab_albums')
  // The search text still holds after the change of tab.
  expect(rows()).toEqual(['Long'])

  // With `isSingleList` both kinds stand in one list in the order given, and `initialTab` hides
  // nothing.
  const single = await open(
    core,
    <ViewAllAlbumsPage data={{ albumsData: { ...albumsData, isSingleList: true }, initialTab: 'singles' }} />,
  )
  expect(single.allById('album_row_title').map(({ text }) => text)).toEqual(['Long', 'Short'])
})

test('a playlist that a server sends again and again is asked for once', async () => {
  await using core = new LibrarySampleCore()
  const syncs: unknown[] = []
  // Makes a new object at each call, so the events carry equal contents but never the same
  // instance.
  const jazz = () => new PlaylistData({ playlistId: 'jazz', name: 'Jazz' })
  core.store.box(PlaylistData).put(jazz())
  // Replaced before the page opens, so that syncs asked for while it loads are recorded as well.
  Object.assign(core, { sync: async (reason: unknown) => syncs.push(reason) })
  const screen = await open(core, <PlaylistDetailPage playlistId="jazz" />)
  expect(screen.has('Jazz')).toBe(true)
  // The last payload is a plain string where playlist data is expected; the page must get through
  // that too.
  for (const data of [jazz(), jazz(), 'nonsense']) {
    bus.emit(new Event('playlist.changed.jazz', data))
    await settle()
  }
  // Three events were sent, yet the whole run ends with two syncs. A sync for every event would
  // give at least three.
  expect(syncs).toEqual([{ cause: 'pageLoad' }, { cause: 'pageLoad' }])
  screen.unmount()
})

test('a line of a playlist whose track is gone says so, and can be taken out', async () => {
  await using core = new LibrarySampleCore()
  for (const id of ['a', 'b']) await core.objects.storeObject('track', trackMetadata(id, { title: id }))
  // The track id is reused as the item id. 'gone' has a line in the playlist but no stored track.
  const items = ['a', 'gone', 'b'].map(trackId => ({ trackId, playlistItemId: trackId }))
  core.store
    .box(PlaylistData)
    .put(new PlaylistData({ playlistId: 'jazz', name: 'Jazz', canEdit: true, items }))
  const screen = await open(core, <PlaylistDetailPage playlistId="jazz" />)
  const lines = screen.all(({ type }) => type === 'reorder_item').map(({ text }) => text)
  // The missing track keeps its place in the middle. The texts are compared by what they contain,
  // as a row may hold more than its title.
  expect(lines).toEqual(['a', 'Unavailable', 'b'].map(text => expect.stringContaining(text)))
  expect(screen.allById('gone_track_row_more')).toHaveLength(1)
  screen.unmount()
  // The same playlist again, now under the configuration for a window of 1180 by 820, where the
  // rows have drag handles. All three lines get one, including the line whose track is gone.
  const tablet = await open(
    core,
    <Inherited of={appUiConfigurationKey} value={uiConfigurationFor({ width: 1180, height: 820 })}>
      <PlaylistDetailPage playlistId="jazz" />
    </Inherited>,
  )
  expect(tablet.allById('track_row_drag_handle')).toHaveLength(3)
  expect(tablet.allById('gone_track_row_more')).toHaveLength(1)
  tablet.unmount()
})

/**
 * Stands outside the test because the table below needs it as well: its views are created when the
 * module loads, before there is a core. The search results therefore hold an instance of their
 * own, apart from the one put into the store.
 */
const jazz = () => new PlaylistData({ playlistId: 'jazz', name: 'Jazz' })
test.each([
  ['the open page of its tag', <TagPage key="tag" tagId="car" />],
  ['what a search has found', <PlaylistSearchResults key="search" playlists={[jazz()]} />],
])('a playlist that is deleted leaves %s', async (_, view) => {
  await using core = new LibrarySampleCore()
  core.store.box(PlaylistData).put(jazz())
  // Ties the playlist to the tag, so that the tag's page has something to lose.
  const items = [{ objectType: 'playlist', objectId: 'jazz', imageUri: undefined }]
  core.store.box(TagData).put(new TagData({ tagId: 'car', name: 'Car', items, itemCount: 1 }))
  const screen = await open(core, view)
  expect(screen.has('Jazz')).toBe(true)
  // The first look after this checks that deleting through the manager is enough for the view to
  // drop the playlist, even one it was handed directly.
  core.playlistManager.getPlaylist('jazz')!.delete()
  await settle()
  expect(screen.has('Jazz')).toBe(false)
  // The server has heard of it.
  core.store.box(PlaylistData).query({ playlistId: 'jazz' }).remove()
  // The record was taken out of the box directly, past the manager, so its listeners have to be
  // told by hand. The playlist must not come back now that no record of its deletion is left in
  // the store.
  core.playlistManager.notifyChanged()
  await settle()
  expect(screen.has('Jazz')).toBe(false)
  screen.unmount()
})

test('a playlist or a tag that is deleted leaves the recent activity, on its page and at home', async () => {
  const recent = { time: '2030-01-01T00:00:00Z', type: 'play', count: 1 }
  // One recent each for a playlist, a tag and a genre. Only the first two refer to something that
  // the test stores and later deletes.
  const recents = [
    { ...recent, recentId: 'p', playlist: { playlistId: 'jazz' } },
    { ...recent, recentId: 't', tag: { tagId: 'car' } },
    { ...recent, recentId: 'g', genre: { name: 'Folk', parentGenre: undefined } },
  ] as unknown as Recent[]
  const recentActivity = new StateHolder({ recentlyPlayed: recents, recentlyAdded: [] }) as never
  // A component of its own, because `useKnownRecents` is a hook and can only run while something
  // renders.
  const Tiles = () =>
    useKnownRecents(recents).map(each => (
      <RecentTile key={each.recentId} recent={each} size={150} tileContext="played" />
    ))
  const views = [
    <ViewAllRecentActivityPage key="page" data={{ recentActivity, initialTab: 'played' }} />,
    <Tiles key="home" />,
  ]
  for (const view of views) {
    // A new core for each view: the deletions made for the first would leave the second with
    // nothing to show. It is disposed of at the end of each round of the loop.
    await using core = new LibrarySampleCore()
    core.store.box(PlaylistData).put(new PlaylistData({ playlistId: 'jazz', name: 'Jazz' }))
    core.store.box(TagData).put(new TagData({ tagId: 'car', name: 'Car', items: [], itemCount: 0 }))
    const screen = await open(core, view)
    // Filters a fixed list of names, so the result tells which are on the screen, not in which
    // order they stand.
    const shown = () => ['Jazz', 'Car', 'Folk'].filter(name => screen.has(name))
    expect(shown()).toEqual(['Jazz', 'Car', 'Folk'])
    core.playlistManager.getPlaylist('jazz')!.delete()
    core.tagManager.findTag('car')!.delete()
    await settle()
    // The genre stays, as nothing of it was deleted.
    expect(shown()).toEqual(['Folk'])
    screen.unmount()
  }
})

test('what changes while the list is read is read as well, and a failure ends nothing', async () => {
  // One promise for each expected read, settled by hand so that the test decides what happens
  // while a read is under way.
  const answers = [
    Promise.withResolvers<string[]>(),
    Promise.withResolvers<string[]>(),
    Promise.withResolvers<string[]>(),
  ]
  let asked = 0
  // Does nothing until the state registers its listener; from then on a call stands for a change
  // of the list.
  let tell = () => {}
  const listenLaterManager = {
    addListener: (listener: () => void) => (tell = listener),
    removeListener: () => {},
    listenLaterObjects: () => answers[asked++]!.promise,
  }
  // The constructor itself starts the first read, so `asked` is 1 before anything is told.
  const state = new ListenLaterPageState({
    listenLaterManager,
    profile: { profileId: 'ada' },
  } as unknown as Core)
  // Comes while the first read is pending, so it must not be lost: once 'old' arrives, the list is
  // read a second time.
  tell()
  answers[0]!.resolve(['old'])
  await settle()
  // The second read is still open here, yet the content of the first already counts as received.
  expect([asked, state.primaryContentReceived]).toEqual([2, true])
  answers[1]!.reject(new Error('The store is busy'))
  await settle()
  // Starts a third read, which only works if the failed one has left the state ready to load
  // again.
  tell()
  answers[2]!.resolve(['new'])
  await settle()
  expect(state.items).toEqual(['new'])
})

test('recents have the albums of tracks, and nothing that is gone, and are found by their names', async () => {
  await using core = new LibrarySampleCore()
  const credits = [{ role: 'Voice', type: 'MainPerformer', artist: { artistId: 'ada', name: 'Ada' } }]
  await core.objects.storeObject('track', trackMetadata('river', { title: 'River', credits }))
  await core.objects.storeObject('album', albumMetadata('water', { title: 'The Blue Hour' }))
  // Spread into all six entries, which differ only in what they refer to.
  const recent = { recentId: 'r', time: '2030-01-01T00:00:00Z', type: 'play', count: 1 }
  const entries = await inflateRecents(core as unknown as Core, [
    { ...recent, tag: { tagId: 'gone' } as never },
    { ...recent, playlist: { playlistId: 'gone' } as never },
    { ...recent, text: 'a search' },
    { ...recent, track: { trackId: 'river' }, album: { albumId: 'water' } },
    { ...recent, genre: { name: 'Jazz', parentGenre: undefined } },
    { ...recent, track: { trackId: 'river' } },
  ])
  const namesOf = (found: readonly RecentEntry[]) => found.map(({ texts }) => texts()[0])
  // Six go in and three come out: the deleted tag, the deleted playlist and the plain text search
  // drop out. The track that comes with an album goes by the album's name, and the track alone by
  // its own.
  expect(namesOf(entries)).toEqual(['The Blue Hour', 'Jazz', 'River'])
  // 'hour the' stands nowhere in the title in that order, so the words must be found one by one.
  for (const text of ['the blue', 'hour the'])
    expect(namesOf(filteredRecents(entries, text))).toEqual(['The Blue Hour'])
  // Who plays on a track is no name of it.
  expect(filteredRecents(entries, 'ada')).toEqual([])
})

test('who searches what is to be heard later, and finds nothing, is not told that all has been heard', async () => {
  await using core = new LibrarySampleCore()
  const profile = core.profileManager.selectedProfile!
  // The page state reads `profile` from the core itself and would show an empty list without one.
  Object.assign(core, { profile })
  await core.objects.storeObject('album', albumMetadata('water', { title: 'Water' }))
  core.listenLaterManager.pendingAddToListenLater('water', 'album', profile.profileId)
  const screen = await open(core, <ViewAllListenLaterItemsPage />)
  // Two answers in a fixed order: whether the album is there, and whether the hint is.
  const shown = () => ['Water', "You're all caught up"].map(text => screen.has(text))
  expect(shown()).toEqual([true, false])
  await screen.tap('view_all_button')
  await screen.type('view_all_field', 'fire')
  // The search leaves no row, but the album is still unplayed, so the hint stays away too.
  expect(shown()).toEqual([false, false])
  screen.unmount()
})
