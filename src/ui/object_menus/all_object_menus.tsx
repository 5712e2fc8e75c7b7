/*
 * Puts together the list menu for each kind of library object out of rows made by item functions,
 * and opens it. Nearly all methods follow one path: a header, mostly the play section from
 * `playing`, then item rows between dividers, all passed to `show`. An item function may give
 * undefined, a future or a listenable instead of a plain row, so what appears depends on the state
 * of the object as well as on its kind. Track ids for playlists are passed as functions, which
 * leaves it to the row to ask for them. Nothing is kept between two openings.
 */
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { S } from '#src/l10n/s.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import { objectTypeOf, PlayBehavior } from '#src/library/objects/play_behavior.ts'
import { PlayableGenre } from '#src/library/objects/playable_genre.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { contentSourceOf } from '#src/records/content_source.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { DownloadableItemHeaderRow } from '#src/ui/downloads/downloadable_item_header_row.tsx'
import { divider, header } from '#src/ui/menus/common_list_menu_items.tsx'
import { ListMenu, type ListMenuEntry } from '#src/ui/menus/list_menu.tsx'
import type { ObjectMenus } from '#src/ui/menus/object_menus.ts'
import { TrackViewAllMenuHeaderRow } from '#src/ui/objects/tracks/track_result_sections.tsx'
import { TrackRow } from '#src/ui/objects/tracks/track_row.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import {
  cancelDownloadItem,
  downloadItem,
  removeDownloadItem,
  resumeDownloadItem,
  smartDownloadItems,
  transcodeItem,
  viewAllDownloadsItem,
} from './download_items.tsx'
import {
  addOrImproveArtistImageItem,
  addToLibraryItem,
  banItem,
  favoriteItem,
  listenLaterItem,
  removeOrDeleteAlbumFromLibraryItem,
} from './library_items.tsx'
import { headerOf } from './menu_headers.tsx'
import {
  goToAlbumItem,
  goToArtistItems,
  goToCompositionItem,
  goToFolderItem,
  shareLinkItem,
  viewCreditsItem,
  viewLyricsItem,
} from './navigation_items.tsx'
import { listMenuItemsForNewPlayBehavior } from './play_buttons.tsx'
import {
  addToPlaylistItem,
  idsOf,
  playlistManagementItems,
  removeFromPlaylistItem,
  saveDailyMixAsPlaylistItem,
} from './playlist_items.tsx'
import { RowObjectDrawer } from './row_object_drawer.tsx'
import {
  addToTagItem,
  addToTagItemForTracks,
  deleteTagItem,
  removeFromTagItem,
  renameTagItem,
} from './tag_items.tsx'

/**
 * The promise ends in `unawaited`, so a caller learns neither what was chosen nor when the menu
 * closed. An entry may be undefined where a row doesn't apply, which lets the lists below be
 * written without conditions around each row.
 */
const show = (context: ViewContext, entries: readonly ListMenuEntry[]): void =>
  unawaited(ListMenu.show(context, entries), 'a menu')

/** After the header: the ways to play what the menu is about. */
const playing = (context: ViewContext, behavior: PlayBehavior): ListMenuEntry[] => [
  divider,
  listMenuItemsForNewPlayBehavior(context, behavior),
]

/**
 * The ids in the playlist's own items are used first, in their order and with duplicates kept.
 * Only when there are no items are the tracks fetched, so a playlist that really is empty goes
 * through the fetch too.
 */
const trackIdsOf = async (playlist: Playlist): Promise<readonly string[]> =>
  playlist.items.length > 0 ? playlist.items.map(({ trackId }) => trackId) : idsOf(await playlist.getTracks())

/**
 * Reads the browse settings at the time of the call, so a later call follows a changed preference.
 */
async function fetchMixTrackIds({ api }: ObjectCore, mixId: string): Promise<readonly string[]> {
  const answer = await api.getMixTracks(mixId, di.get(PreferencesManager).browseSettings)
  // An answer without `data` becomes an empty list, so callers can't tell it from a mix without
  // tracks. A rejected request isn't caught here and goes on to whoever awaits the ids.
  return 'data' in answer ? idsOf(answer.data) : []
}

/**
 * `as const` keeps the names as literal types, without which `play` couldn't use a found name as a
 * key of `headerOf`. A name added here needs a header function of the same name.
 */
const kindsWithHeader = ['album', 'artist', 'playlist', 'mix'] as const

/** The whole menu of each kind of thing, from its header to its last entry. */
export const allObjectMenus: ObjectMenus = {
  // `tracks` serves the play section and the download row. `withinTag` is taken out for the row
  // that removes the album from that tag, and what is left in `way` goes only to the folder and
  // artist rows.
  album(context, album, { tracks = [], withinTag, ...way } = {}) {
    const { core } = album
    // Asks the album itself rather than using `tracks`, which is empty when the caller passes
    // none.
    const fetchTrackIds = async () => idsOf(await album.getTracks({ timeout: 3000 }))
    show(context, [
      headerOf.album(album),
      ...playing(context, new PlayBehavior(core, album, { tracks })),
      divider,
      addToLibraryItem(context, album),
      favoriteItem(context, album),
      shareLinkItem(context, album),
      listenLaterItem(context, album),
      downloadItem(context, album, tracks),
      ...smartDownloadItems(context, album),
      removeDownloadItem(context, album),
      addToPlaylistItem(context, core, contentSourceOf(album), fetchTrackIds),
      addToTagItem(context, album),
      removeFromTagItem(context, album, withinTag),
      divider,
      goToFolderItem(context, album, way),
      ...goToArtistItems(context, [album], way),
      banItem(context, album),
      removeOrDeleteAlbumFromLibraryItem(context, album),
    ])
  },

  // Shorter than the menu of an album: no row here concerns the library, favorites, playlists,
  // tags or downloads. Options other than `tracks` reach only the artist rows.
  liveShow(context, album, { tracks = [], ...way } = {}) {
    show(context, [
      headerOf.liveShow(album),
      ...playing(context, new PlayBehavior(album.core, album, { tracks })),
      divider,
      listenLaterItem(context, album),
      ...goToArtistItems(context, [album], way),
      banItem(context, album),
    ])
  },

  // The whole of `options` goes on to the credits and navigation rows, while the fields taken out
  // of it serve single rows and the play section.
  track(context, track, options = {}) {
    // The track's own credits are used only when the caller leaves the field undefined. An empty
    // list counts as given and is passed on as it is.
    const { withinTag, withinPlaylist, playlistItem, overrideCredits = track.state.credits } = options
    const { core } = track
    // Ties playing to the playlist the track was opened from. The id is that of the playlist's
    // entry, not of the track, and both fields are undefined outside a playlist.
    const behavior = new PlayBehavior(core, track, {
      playableContainer: withinPlaylist,
      sourcePlaylistItemId: playlistItem?.playlistItemId,
    })
    show(context, [
      headerOf.track(track),
      ...playing(context, behavior),
      divider,
      addToLibraryItem(context, track),
      favoriteItem(context, track),
      listenLaterItem(context, track),
      shareLinkItem(context, track),
      addToPlaylistItem(context, core, contentSourceOf(track), () => [track.id]),
      removeFromPlaylistItem(context, withinPlaylist, playlistItem),
      addToTagItem(context, track),
      removeFromTagItem(context, track, withinTag),
      divider,
      viewLyricsItem(context, track),
      viewCreditsItem(context, track, overrideCredits, options),
      goToAlbumItem(context, [track], options),
      goToCompositionItem(context, [track], options),
      goToFolderItem(context, track, options),
      ...goToArtistItems(context, [track], options),
      banItem(context, track),
    ])
  },

  tracks(context, tracks, options = {}) {
    // The first track supplies the core and the content source for the whole selection. Three
    // tracks give `first` and two others, and so the shared menu; a single one gets the fuller
    // menu of `track` with the same options.
    const [first, ...others] = tracks
    if (!first) return
    // Has to come after the check of `first`, because `others` is empty for an empty selection as
    // well.
    if (others.length === 0) return allObjectMenus.track(context, first, options)
    show(context, [
      headerOf.tracks(tracks),
      ...playing(context, PlayBehavior.fromTracks(first.core, tracks)),
      divider,
      addToPlaylistItem(context, first.core, contentSourceOf(first), () => idsOf(tracks)),
      addToTagItemForTracks(context, tracks),
      divider,
      goToAlbumItem(context, tracks, options),
      goToCompositionItem(context, tracks, options),
      ...goToArtistItems(context, tracks, options),
    ])
  },

  // The play section is about the first track, with the full list passed beside it, where `tracks`
  // builds its behavior from the list alone. An empty list opens nothing.
  viewAllTracks(context, tracks, titles = { title: '' }) {
    const [first] = tracks
    if (!first) return
    show(context, [
      header(<TrackViewAllMenuHeaderRow {...titles} />),
      ...playing(context, new PlayBehavior(first.core, first, { tracks })),
      divider,
      addToPlaylistItem(context, first.core, contentSourceOf(first), () => idsOf(tracks)),
    ])
  },

  // The row to the show is the one that albums use. With `displayGoToShowItem` false an undefined
  // entry takes its place.
  liveShowTrack(context, track, { displayGoToShowItem = true, ...way } = {}) {
    show(context, [
      headerOf.track(track),
      ...playing(context, new PlayBehavior(track.core, track)),
      divider,
      listenLaterItem(context, track),
      displayGoToShowItem ? goToAlbumItem(context, [track], way) : undefined,
      ...goToArtistItems(context, [track], way),
      banItem(context, track),
    ])
  },

  // There is no play section, so the divider that `playing` would have brought after the header is
  // written out here.
  composition(context, composition, way = {}) {
    show(context, [
      headerOf.composition(composition),
      divider,
      favoriteItem(context, composition),
      addToTagItem(context, composition),
      divider,
      ...goToArtistItems(context, [composition], way),
      banItem(context, composition),
    ])
  },

  // `tarnArtistId` comes from the caller, not from `artist`, and serves only the image row. It may
  // be undefined, which is left to that row to handle.
  artist(context, artist, { tarnArtistId, withinTag } = {}) {
    show(context, [
      headerOf.artist(artist),
      ...playing(context, new PlayBehavior(artist.core, artist)),
      divider,
      favoriteItem(context, artist),
      listenLaterItem(context, artist),
      shareLinkItem(context, artist),
      addToTagItem(context, artist),
      removeFromTagItem(context, artist, withinTag),
      divider,
      addOrImproveArtistImageItem(context, tarnArtistId),
      banItem(context, artist),
    ])
  },

  genre(context, genre) {
    // The core is read from the view context, so the menu must be opened from a view below one
    // that provides it. The genre is wrapped in a `PlayableGenre` before it is given to
    // `PlayBehavior`.
    const core = context.read(coreKey)!
    show(context, [
      headerOf.genre(genre),
      ...playing(context, new PlayBehavior(core, new PlayableGenre(core, genre))),
    ])
  },

  // Needs a core in the context just as `genre` does, but the station goes to `PlayBehavior`
  // without a wrapper.
  station(context, station) {
    show(context, [
      headerOf.station(station),
      ...playing(context, new PlayBehavior(context.read(coreKey)!, station)),
    ])
  },

  dailyMix(context, mix, { trackIds, canBePlayed = true } = {}) {
    const core = context.read(coreKey)!
    // Given ids win even when the list is empty, since `??` passes over only null and undefined.
    // Without them each call makes a request of its own, and both playlist rows below share this
    // function.
    const fetchTrackIds = () => trackIds ?? fetchMixTrackIds(core, mix.mixId)
    show(context, [
      headerOf.mix(mix),
      ...(canBePlayed ? playing(context, new PlayBehavior(core, mix)) : []),
      divider,
      addToPlaylistItem(context, core, 'unknown', fetchTrackIds),
      saveDailyMixAsPlaylistItem(context, core, mix, fetchTrackIds),
    ])
  },

  // The core comes from the playlist, so none is looked up in the context. How many management
  // rows follow at the end is decided by `playlistManagementItems`.
  playlist(context, playlist, { withinTag } = {}) {
    const { core } = playlist
    show(context, [
      headerOf.playlist(playlist),
      ...playing(context, new PlayBehavior(core, playlist)),
      divider,
      downloadItem(context, playlist),
      ...smartDownloadItems(context, playlist),
      addToPlaylistItem(context, core, contentSourceOf(playlist), () => trackIdsOf(playlist)),
      removeFromTagItem(context, playlist, withinTag),
      ...playlistManagementItems(context, playlist),
    ])
  },

  // Works from the playlist's entry without needing a track object, hence no header and no play
  // section: the one row takes the entry out of the playlist.
  goneTrack(context, playlist, item) {
    show(context, [removeFromPlaylistItem(context, playlist, item)])
  },

  // The same rows as for `playlist`, less those for tags and management, under a header of its
  // own.
  tarnEditorialPlaylist(context, playlist) {
    const { core } = playlist
    show(context, [
      headerOf.tarnEditorialPlaylist(playlist),
      ...playing(context, new PlayBehavior(core, playlist)),
      divider,
      downloadItem(context, playlist),
      ...smartDownloadItems(context, playlist),
      addToPlaylistItem(context, core, contentSourceOf(playlist), () => trackIdsOf(playlist)),
    ])
  },

  // Two tags may be involved: `tag` is what the menu is about, and `withinTag` is one that holds
  // it. Renaming and deleting act on the first, and removing takes the first out of the second.
  tag(context, tag, { withinTag } = {}) {
    show(context, [
      headerOf.tag(tag),
      divider,
      removeFromTagItem(context, tag, withinTag),
      renameTagItem(context, tag),
      deleteTagItem(context, tag),
    ])
  },

  download(context, object) {
    // Started once and used by two entries below, so the size estimates are asked for a single
    // time. One entry becomes the row, and the other is a placeholder that resolves to undefined
    // when the same promise is fulfilled.
    const transcoding = transcodeItem(context, object)
    show(context, [
      header(<DownloadableItemHeaderRow object={object} />),
      divider,
      ...smartDownloadItems(context, object),
      removeDownloadItem(context, object),
      resumeDownloadItem(context, object),
      cancelDownloadItem(context, object),
      { future: transcoding },
      viewAllDownloadsItem(context),
      // Keeps the menu as high as it may become.
      { future: transcoding.then(() => undefined), loadingItem: { type: 'placeholder' } },
    ])
  },

  unavailableTracks(context, tracks) {
    RowObjectDrawer.show(context, S.of(context).unavailableTracks, {
      count: tracks.length,
      // `count` is the length of the same array, so each index below it finds a track, which the
      // `!` relies on.
      rowBuilder: index => <TrackRow trackId={tracks[index]!.id} useContextMenu={false} />,
    })
  },

  play(context, object, tracks = []) {
    // The object takes precedence, and the first track stands in where there is none. With
    // neither, no menu opens.
    const target = object ?? tracks[0]
    if (!target) return
    // Stays undefined for a type outside the list, and the menu then has no header.
    const kind = kindsWithHeader.find(kind => kind === objectTypeOf(target))
    // The compiler can't link `kind` to the type of `target`, so the cast to `never` makes it fit
    // each header function. The lookup above is what really pairs the two.
    show(context, [
      kind && headerOf[kind](target as never),
      ...playing(context, new PlayBehavior(context.read(coreKey)!, target, { tracks })),
    ])
  },
}
