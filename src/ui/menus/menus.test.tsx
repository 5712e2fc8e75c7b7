/*
 * Opens menus on a mounted test page and checks what they offer and what their entries do to the
 * library. Before each test the clock, the sample core and the page are made anew, and the page
 * leaves its view context in `context`, from which the menus are shown. Timers run on a virtual
 * clock, so a test has to advance it before it can see a menu open, close or react. Rows are then
 * found by test id or text, and results are read from the core, its managers or the toasts.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ChangeNotifier, ValueNotifier } from '#common/change_notifier.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { Core } from '#src/core/core.ts'
import { DeviceSettings } from '#src/database/device_settings.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { TagData } from '#src/database/tag_data.ts'
import type { DSPPresetsManager } from '#src/dsp/dsp_presets_manager.ts'
import { Album } from '#src/library/objects/album.ts'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { Track } from '#src/library/objects/track.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import { AudioOutputDeviceExtraData } from '#src/records/sound/audio_output_device_extra_data.ts'
import { newDSPSettings } from '#src/records/sound/dsp_settings.ts'
import { allObjectMenus } from '#src/ui/object_menus/all_object_menus.tsx'
import { LibrarySampleCore } from '#src/ui/objects/testing/library_sample_core.ts'
import { SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { FixedSampleRateItemsDrawerMenu } from '#src/ui/sound/functions/fixed_sample_rate_items_drawer_menu.tsx'
import { mountPage } from '#src/ui/toasts/testing/mount_page.tsx'
import type { MountedView } from '#toolkit/testing/mount.tsx'
import { useValue } from '#toolkit/tree/follow.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { usePlaceOf, useViewContext, ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import type { TextController } from '#toolkit/views/text_input.tsx'
import { libraryManagementToggle } from './library_management_toggle.tsx'
import {
  AlbumMenu,
  DownloadMenu,
  GoneTrackMenu,
  objectMenusKey,
  PlaylistMenu,
  TagMenu,
  TrackMenu,
  TracksMenu,
  ViewAllTracksMenu,
} from './object_menus.ts'

givenTestApp()
let time: VirtualClock
let screen: MountedView
/**
 * Page fills this in while it renders, so it can be used only after `mountPage` has run.
 */
let context!: ViewContext
let core: LibrarySampleCore

/**
 * Lives as long as the module and isn't reset between tests: who sets it has to put undefined
 * back.
 */
const row = new ValueNotifier<ViewContext | undefined>(undefined)
/**
 * Stands for a list row whose context the test made itself, so the test can open a menu from it
 * and then take the row away.
 */
const Row = ({ context }: { context: ViewContext }) => {
  usePlaceOf(context)
  return <View ref={context.ref} />
}
const Page = () => {
  context = useViewContext()
  const inRow = useValue(row)
  return <View ref={context.ref}>{inRow && <Row context={inRow} />}</View>
}

// The clock comes first, so that timers which the core and the page start are already virtual. The
// store is filled before the page mounts.
beforeEach(() => {
  time = new VirtualClock().install()
  core = new LibrarySampleCore()
  // Ids double as names here, so 'Car' finds the tag in the manager as well as on the screen.
  core.store.box(TagData).putMany(['Car', 'Sea', 'Old'].map(id => new TagData({ tagId: id, name: id })))
  // `fields` come last and win over the defaults. Only 'Mine' is given `canDelete`, and only 'Far'
  // a service as its type.
  const playlist = (playlistId: string, fields: Partial<PlaylistData>) =>
    new PlaylistData({ playlistId, name: playlistId, canEdit: true, ...fields })
  core.store
    .box(PlaylistData)
    .putMany([playlist('Mine', { canDelete: true }), playlist('Far', { type: 'tidal' })])
  // The menus have to be inherited here: `show` does nothing where `objectMenusKey` has no value.
  screen = mountPage(<Page />, views => (
    <SampleCoreScope core={core}>
      <Inherited of={objectMenusKey} value={allObjectMenus}>
        {views}
      </Inherited>
    </SampleCoreScope>
  ))
})
// Real time returns first; otherwise a timer that the disposal waits for would stand still on a
// clock nobody advances.
afterEach(async () => {
  time.restore()
  screen.unmount()
  await core[Symbol.asyncDispose]()
})

/**
 * Waits on both sides: before, so that a sheet still opening is there to be tapped, and after, so
 * that what the tap started has come up. Calls can therefore follow each other directly, but can't
 * make a double tap.
 */
const tap = async (where: string) => {
  await time.advance(400)
  await screen.tap(where)
  await time.advance(400)
}
/** What the open menu offers, without "menu_item_". */
const offers = async () => {
  await time.advance(400)
  // The prefix has ten characters, so `menu_item_queue` becomes `queue`. Rows keep the order in
  // which they are found, so the expectations fix the order too; no rows give an empty string.
  return screen
    .allById(/^menu_item_/)
    .map(({ props }) => String(props.testID).slice(10))
    .join(' ')
}
const local = { source: 'Local', contentSource: 'Local' }

/**
 * Local unless `fields` say otherwise, as they are spread last. It needs the core of the running
 * test, so it can't be called while the file loads.
 */
const trackOf = (id: string, fields: object = {}) =>
  new Track(core, trackMetadata(id, { ...local, ...fields }))
/**
 * Unlike `trackOf`, adds no source by itself: tests pass `local` where they need it.
 */
const albumOf = (fields: object = {}) => new Album(core, albumMetadata('album', fields))

const playing = 'play_now add_next queue start_radio'

// The menus are opened by functions because the table is built while the file loads, when
// `context` and `core` are still unset.
test.each<[string, () => void, string]>([
  [
    'an album that is not in the library',
    () => AlbumMenu.show(context, albumOf({ contentSource: 'TIDAL' })),
    `${playing} add_to_library listen_later_add add_to_playlist ban_album`,
  ],
  [
    'a favourite album of the user, on the page of a tag',
    () => {
      // Being in the library and a favourite turns `add_to_library` into `remove_from_favorites`;
      // `withinTag` brings `remove_from_tag`.
      const album = albumOf(local)
      album.addToLibrary()
      album.markAsFavorite()
      AlbumMenu.show(context, album, { withinTag: core.tagManager.getTag('Car') })
    },
    `${playing} remove_from_favorites listen_later_add add_to_playlist add_to_tag remove_from_tag ban_album permanently_delete_from_library`,
  ],
  [
    'a track on the page of its album, which is not there to be played',
    () => {
      // Being unavailable takes away all four entries of `playing`, `hasLyrics` adds
      // `view_lyrics`, and coming from the album's page drops `go_to_album_name`, which the next
      // case has.
      const track = trackOf('a', { hasLyrics: true, isAvailableForPlayback: false })
      TrackMenu.show(context, track, { fromAlbumId: 'album' })
    },
    'add_to_library favorite listen_later_add add_to_playlist view_lyrics view_credits ban_track',
  ],
  [
    'a line of a playlist',
    () => {
      // Both are passed together: the playlist to take something out of, and the item that says
      // which line.
      const playlistItem = { trackId: 'a', playlistItemId: '1' }
      const withinPlaylist = core.playlistManager.getPlaylist('Mine')
      TrackMenu.show(context, trackOf('a'), { withinPlaylist, playlistItem })
    },
    `${playing} add_to_library favorite listen_later_add add_to_playlist remove_from_playlist view_credits go_to_album_name ban_track`,
  ],
  [
    'a line whose track is gone',
    () => {
      // There is no Track to pass, so the playlist is the target and the line takes the place of
      // the options.
      const playlistItem = { trackId: 'gone', playlistItemId: '1' }
      GoneTrackMenu.show(context, core.playlistManager.getPlaylist('Mine')!, playlistItem)
    },
    'remove_from_playlist',
  ],
  [
    'several tracks of one album',
    () => TracksMenu.show(context, [trackOf('a'), trackOf('b')]),
    'add_to_playlist add_to_tag go_to_album_name',
  ],
  [
    'all tracks that a page lists',
    () => ViewAllTracksMenu.show(context, [trackOf('a'), trackOf('b')], { title: 'All tracks' }),
    'play_now add_next queue add_to_playlist',
  ],
  ['no tracks', () => ViewAllTracksMenu.show(context, [], { title: 'All tracks' }), ''],
  [
    "a service's playlist",
    () => PlaylistMenu.show(context, core.playlistManager.getPlaylist('Far')!),
    'add_to_playlist copy_playlist rename_playlist',
  ],
  ['a tag', () => TagMenu.show(context, core.tagManager.getTag('Car')), 'rename_tag delete_tag'],
])('the menu of %s', async (_, open, entries) => {
  open()
  expect(await offers()).toBe(entries)
})

test('the best known people come first, and the folder where it belongs once the server has told it', async () => {
  // Held back by the test, so that the menu can be looked at before the server has answered.
  const { promise, resolve } = Promise.withResolvers<object>()
  Object.assign(core.api, { getFolderLocationForAlbum: () => promise })
  const artist = (artistId: string, artistPopularity?: number) => ({
    artistId,
    name: artistId,
    artistPopularity,
  })
  // Sorted by falling popularity: Al with 0.9, Cy with 0.4, then Bo, who has none. Bo is listed
  // twice but must appear once.
  const mainArtists = [artist('Bo'), artist('Cy', 0.4), artist('Al', 0.9), artist('Bo')]
  AlbumMenu.show(context, albumOf({ ...local, mainArtists }))
  const titles = () =>
    screen.all(({ type, text }) => type === 'text' && text.startsWith('Go to')).map(({ text }) => text)
  await time.advance(400)
  expect(titles()).toEqual(['Go to Al', 'Go to Cy', 'Go to Bo'])
  // The folder entry joins the menu that is already open, above the artists.
  resolve({ data: { locationId: 'disk', relativePath: 'Blue' } })
  await time.advance(1000)
  expect(titles()).toEqual(['Go to folder', 'Go to Al', 'Go to Cy', 'Go to Bo'])
})

test('an open menu offers to resume a download as long as it is paused', async () => {
  // Reports a running manual download whatever the key, so that `isPaused` alone decides what the
  // menu offers.
  const downloadDataCache = Object.assign(new ChangeNotifier(), {
    getKeyCachedData: () => ({ downloadStatus: 'downloading', requestContextType: 'manual' }),
    requestNotifyDownloadStatus: () => {},
  })
  const { downloadManager } = core
  // Later sources win: the fields of the real manager are copied first, then the cache and
  // `isPaused` replace its own.
  const downloads = Object.assign(new ChangeNotifier(), downloadManager, {
    downloadDataCache,
    isPaused: false,
  })
  // Has to happen before the menu opens, so that it listens to this manager.
  Object.assign(core, { downloadManager: downloads })
  DownloadMenu.show(context, albumOf())
  const seen: string[] = [await offers()]
  for (const isPaused of [true, false]) {
    // Setting the field tells nobody; the menu learns of it through `notifyListeners`.
    downloads.isPaused = isPaused
    downloads.notifyListeners()
    seen.push(await offers())
  }
  expect(seen.map(offered => offered.includes('resume_download'))).toEqual([false, true, false])
  await screen.back()
  await time.advance(1000)
  // A closed menu must have taken its listener off again.
  expect(downloads.hasListeners).toBe(false)
})

test('what was chosen for several tracks goes for all of them, and what others did meanwhile stays', async () => {
  const tracks = ['a', 'b'].map(id => trackOf(id))
  // `map` gives an array of unknown length; as a tuple it can be taken apart into three tags.
  const [car, sea, old] = ['Car', 'Sea', 'Old'].map(id => core.tagManager.getTag(id)) as [Tag, Tag, Tag]
  // Car holds one of the two tracks and Old both. Only Old shows as checked, since a tag counts as
  // on when all the tracks have it.
  car.addItem({ ...tracks[0]!.toObjectId(), imageUri: undefined })
  old.addItems(tracks.map(track => ({ ...track.toObjectId(), imageUri: undefined })))
  TracksMenu.show(context, tracks)
  await tap('menu_item_add_to_tag')
  const isOn = (tag: string) => screen.byId(`tag_${tag}`).props.accessibilityState
  expect(['Car', 'Old', 'Sea'].map(isOn)).toEqual([false, true, false].map(checked => ({ checked })))
  // `reset` undoes the first taps on Car and Sea. What remains is Car switched on and Old switched
  // off.
  for (const tag of ['tag_Car', 'tag_Sea', 'reset', 'tag_Car', 'tag_Old']) await tap(tag)
  // Changed from elsewhere while the sheet is open. Sea ends without a choice of its own, so x
  // must survive: Car holds a and b, Sea x, Old nothing.
  sea.addItem({ objectType: 'album', objectId: 'x', imageUri: undefined })
  await screen.back()
  await time.advance(400)
  const itemsOf = (tag: Tag) => tag.items.map(({ objectId }) => objectId)
  expect([car, sea, old].map(itemsOf)).toEqual([['a', 'b'], ['x'], []])
  expect(screen.has('Tags saved')).toBe(true)
})

test('music that was asked for in a menu plays when the menu has gone, and once after two quick taps', async () => {
  TrackMenu.show(context, trackOf('a'))
  await time.advance(400)
  // Looked up once, so that both taps reach the same button. `Promise.all` starts the second
  // without waiting for the first to finish.
  const button = screen.byId('menu_item_queue')
  await Promise.all([screen.tap(button), screen.tap(button)])
  await time.advance(400)
  expect(screen.allById('sheet')).toEqual([])
  expect(screen.has('Added to queue')).toBe(true)
  expect(core.played.map(([command, , action]) => [command, action])).toEqual([['playTracks', 'queue']])
})

test("a line of one of the maker's playlists plays as a part of it, and can't be taken out", async () => {
  // Not in the store: `getOrCreatePlaylist` makes the playlist from this data.
  const data = new PlaylistData({ playlistId: 'Editorial', name: 'Editorial', type: 'tarnEditorial' })
  const withinPlaylist = core.playlistManager.getOrCreatePlaylist(data)
  const playlistItem = { trackId: 'a', playlistItemId: '1' }
  TrackMenu.show(context, trackOf('a'), { withinPlaylist, playlistItem })
  expect(await offers()).not.toContain('remove_from_playlist')
  await tap('menu_item_play_now')
  // The playlist is named as the source and the line by its item id. `toMatchObject` lets the
  // closing `{}` stand for any object.
  expect(core.played).toMatchObject([
    ['playTracks', 'Editorial', 'playNow', 'playlist', [{ sourcePlaylistItemId: '1' }], {}],
  ])
})

test('what another phone has banned meanwhile stays banned for who bans it here as well', async () => {
  const track = trackOf('a')
  TrackMenu.show(context, track)
  await time.advance(400)
  // Banned behind the back of the open menu, which still offers `ban_track`. The tap has to ban,
  // not toggle, or it would lift this ban.
  core.banManager.banItem(track.profileId, track.toObjectId())
  await tap('menu_item_ban_track')
  expect(track.isBanned).toBe(true)
})

test('a track can still go into a playlist when its row has gone, as when the music goes on', async () => {
  // Page mounts a Row for this context, and the menu is opened from there instead of from the
  // page.
  row.value = new ViewContext()
  await time.advance(400)
  TrackMenu.show(row.value, trackOf('a'))
  await time.advance(400)
  // Unmounts the row under the open menu. The sheet with the playlists opens only after that, so
  // it can't depend on the row still being there.
  row.value = undefined
  await tap('menu_item_add_to_playlist')
  await tap('Mine')
  expect(core.playlistManager.getPlaylist('Mine')?.items.map(({ trackId }) => trackId)).toEqual(['a'])
})

test('a playlist is deleted once that is confirmed', async () => {
  PlaylistMenu.show(context, core.playlistManager.getPlaylist('Mine')!)
  // This only brings up the question; the playlist goes after `prompt_confirm`.
  await tap('menu_item_delete_playlist')
  expect(screen.has('Are you sure you want to delete Mine?')).toBe(true)
  await tap('prompt_confirm')
  expect(screen.has('Mine was deleted')).toBe(true)
  expect(core.playlistManager.browsePlaylists().map(({ name }) => name)).toEqual(['Far'])
})

test('a rate can be chosen that the output device takes', async () => {
  const formats = [48_000, 384_000].map(sampleRate => ({
    sample_type: 'pcm',
    sample_rate: sampleRate,
    bits_per_sample: 24,
    channels: 2,
  }))
  const deviceExtraData = AudioOutputDeviceExtraData.fromJson({ formats })
  const settings = { audioOutputDeviceId: 'dac', profileId: 'me', deviceExtraData }
  // Has just the members this test needs, hence the cast through unknown below.
  const manager = Object.assign(new ChangeNotifier(), {
    selectedPreset: { dspSettings: newDSPSettings() },
    deviceSettings: new DeviceSettings({ ...settings, dsdPlaybackStrategy: 'convertToPCM' }),
    // Stores nothing and only notifies, so the chosen rate is read at the end from the settings
    // that `selectedPreset` holds.
    updatePreset: () => manager.notifyListeners(),
  })
  FixedSampleRateItemsDrawerMenu.show(context, { dspPresetsManager: manager as unknown as DSPPresetsManager })
  await time.advance(400)
  expect(screen.has('Your current device supports sample rates up to 384 kHz')).toBe(true)
  const rates = () => screen.allById('dsp_fixed_sample_rate_item').map(({ text }) => text)
  expect([rates().length, rates().at(-1)]).toEqual([10, '768 kHz'])
  // With this strategy the open menu grows from 10 rows to 15 and ends with DSD1024 instead of 768
  // kHz, once it has been notified.
  manager.deviceSettings.dsdPlaybackStrategy = 'dop'
  manager.notifyListeners()
  await time.advance(400)
  expect([rates().length, rates().at(-1)]).toEqual([15, 'DSD1024'])
  await tap('96 kHz')
  expect(manager.selectedPreset.dspSettings.sampleRateConversion.sampleRate).toBe(96_000)
  expect(screen.allById('sheet')).toEqual([])
})

test('a double tap that adds an album to the library, or lifts its ban, makes it no favourite', async () => {
  const album = albumOf(local)
  // Builds the toggle anew for each press, so that it starts from the state the album has by then.
  const press = () =>
    libraryManagementToggle(context, { connectivity: { isOnline: true } } as Core, album)!.onToggle!(
      'activated',
      '',
    )
  // The first round starts outside the library, the second with a ban. Each time the first press
  // adds the album or lifts the ban, and the second, 150 ms later, must do nothing more.
  for (const prepare of [() => {}, () => album.markAsBanned()]) {
    prepare()
    press()
    await time.advance(150)
    press()
    expect([album.isInLibrary, album.isBanned, album.isFavorite]).toEqual([true, false, false])
    await time.advance(400)
  }
  // The 400 ms that ended the last round set this press apart from the double tap, so it counts
  // and makes the album a favourite.
  press()
  expect(album.isFavorite).toBe(true)
})

test.each([
  ['a tag', () => TagMenu.show(context, core.tagManager.getTag('Car')), 'rename_tag'],
  [
    'a playlist',
    () => PlaylistMenu.show(context, core.playlistManager.getPlaylist('Mine')!),
    'rename_playlist',
  ],
])('who renames %s begins with an empty field', async (_, open, entry) => {
  open()
  await tap(`menu_item_${entry}`)
  // The text is held by the controller that the field gets as `content`, so it is read there. The
  // old name must not be filled in.
  expect(String((screen.byId('string_input').props.content as TextController).text)).toBe('')
})
