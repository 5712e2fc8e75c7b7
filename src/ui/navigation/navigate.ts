/*
 * Turns a request for a page into a named route with a NavTargetInfo and pushes it onto a stack of
 * pages. The openers choose the target, the item id and the data, and leave the rest to `go`,
 * which asks `isAllowed`, picks a navigator, pushes the route and then clears what covers the
 * pages. Nothing is stored here: where the user is comes from NavigationConfig at the time of the
 * call. The data reaches the page unchanged as `extraData`, so its shape has to be the one that
 * the page for that target reads.
 */
import type { PlaylistData } from '#src/database/playlist_data.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { Logger } from '#src/logging/logger.ts'
import type { FolderContentLocation } from '#src/records/folder_content_location.ts'
import type { Genre } from '#src/records/genre_records.ts'
import { Kestid } from '#src/records/kestid.ts'
import type { Station } from '#src/records/live_radio.ts'
import type { Mix } from '#src/records/mix_records.ts'
import type { AlbumId, ArtistId, TrackId } from '#src/records/object_id.ts'
import type { ArtistRelationshipsData } from '#src/server_answers/sections/artist_sections.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import type { Navigator, Route } from '#toolkit/views/navigator.tsx'
import { NavTargetInfo } from './nav_target_info.ts'
import { NavigationConfig } from './navigation_config.ts'
import { type NavigationItemTargetType, routeNames } from './navigation_item_target_type.ts'
import type * as data from './page_data.ts'

const logger = Logger.named('Nav')

interface GoOptions {
  /** Where the page opens; the nearest navigator with pages unless told otherwise. */
  navigator?: Navigator | undefined
}

/**
 * The type of `data` follows from the target, so the compiler ties what is handed over to the page
 * that is asked for.
 */
interface Target<T extends NavigationItemTargetType> extends GoOptions {
  itemId?: string
  data?: data.DataOf<T>
}

/** A second one of the same item on top of the first would be pointless. */
const pagesOfItems: readonly NavigationItemTargetType[] = ['album', 'show', 'artist', 'playlist']

/**
 * Only the top route of the main application counts, and only for the targets listed above. With
 * '/albumDetails' of item 'a1' on top, asking for album 'a1' gives false, while album 'a2' gives
 * true. A genre that is already on top may be opened again. The same album further down the stack
 * doesn't matter either.
 */
function isAllowed(target: NavigationItemTargetType | undefined, itemId: string): boolean {
  if (!target) return false
  // Both are getters that look at the top route at this moment. Without a navigator they give
  // undefined, which equals no route name, so the target is allowed.
  const { currentRouteName, currentRouteItemId } = NavigationConfig
  const isThere = currentRouteName === routeNames[target] && currentRouteItemId === itemId
  return !(isThere && pagesOfItems.includes(target))
}

/**
 * Pages are pushed by name, whereas dialogs, menus and sheets have none; a route without a name is
 * therefore taken for something that lies over a page.
 */
const isNamed = ({ name }: Route) => name !== undefined

/** Closes what lies over the pages, such as the player: it would hide the one that is wanted. */
function showPages(pages: Navigator | undefined): void {
  // The player and its like lie on the root navigator, above the one with the pages. If the pages
  // are on the root themselves, or there is no navigator, the two sides are equal and nothing is
  // closed.
  if (pages !== pages?.root) pages?.root.popUntil(isNamed)
}

/** Says whether the page was asked for. */
function go<T extends NavigationItemTargetType>(
  context: ViewContext,
  target: T,
  { itemId = '', data, navigator }: Target<T> = {},
): boolean {
  // An `itemId` that is passed as undefined becomes the empty string through the default above, so
  // the comparison and the page get a string in either case.
  const name = routeNames[target]
  // A function, so that the current route is looked up only when a line is logged. An example of
  // its text is '/albumDetails:a1 -> /albumDetails:a1'; null stands for a missing name or id.
  const way = () => {
    const { currentRouteName = null, currentRouteItemId = null } = NavigationConfig
    return `${currentRouteName}:${currentRouteItemId} -> ${name}:${itemId}`
  }
  // The wanted page is on top of its stack already but may be hidden by the player, so the
  // covering routes are closed even though nothing is pushed. The navigator of the main
  // application is used because its top route is the one that was compared.
  if (!isAllowed(target, itemId)) {
    logger.warning(`Disallowed navigation attempt: ${way()}`)
    showPages(NavigationConfig.navigatorKey.current)
    return false
  }
  // The context is needed only to find a navigator. A caller that names one can therefore still
  // open a page after its own view has gone.
  if (!navigator && !context.mounted) {
    logger.severe(`Failed navigation attempt due to unmounted context: ${way()}`)
    return false
  }
  const nearest = navigator ?? context.navigator
  // A navigator without `generateRoute` can't make a page from a name, as may be the case for one
  // inside a sheet. The request then goes to the navigator of the main application, and back to
  // the nearest one only if that doesn't exist.
  const pages = nearest?.generateRoute ? nearest : (NavigationConfig.navigatorKey.current ?? nearest)
  // The promise is dropped on purpose: the result tells that the page was asked for, not that it
  // was closed again.
  void pages?.pushNamed(name, new NavTargetInfo(itemId, data))
  showPages(pages)
  return true
}

/**
 * Opens pages: the one way for all views. Each call says whether it did; it doesn't when the same page of the same item is
 * there already, or when the view that asks has gone.
 */
export const Navigate = {
  /** Whether a call would open this page of this item. */
  allowedToNavigateToTargetForTypeAndItemId: isAllowed,

  // — Library objects —

  albumPage: (context: ViewContext, albumId: string, options?: GoOptions) =>
    go(context, 'album', { ...options, itemId: albumId }),

  showPage: (context: ViewContext, showId: string, options?: GoOptions) =>
    go(context, 'show', { ...options, itemId: showId }),

  // The pane is taken out of the options and travels as data, while the rest still carries the
  // navigator. It plays no part in the comparison: asking for another pane of the artist on top
  // gives false and leaves the page as it is.
  artistPage: (
    context: ViewContext,
    artistId: string,
    {
      initialPane = 'overview',
      ...options
    }: GoOptions & { initialPane?: data.ArtistPagePaneType | undefined } = {},
  ) => go(context, 'artist', { ...options, itemId: artistId, data: initialPane }),

  compositionPage: (context: ViewContext, compositionId: string, options?: GoOptions) =>
    go(context, 'composition', { ...options, itemId: compositionId }),

  /** The page that shows the object; false for an id of any other kind. */
  pageForObjectType(context: ViewContext, objectId: string): boolean {
    // The kinds are tried in turn and the first match decides. False can also mean that the artist
    // or album is on top already, so it doesn't prove that the id is of another kind.
    if (Kestid.isArtist(objectId)) return Navigate.artistPage(context, objectId)
    if (Kestid.isAlbum(objectId)) return Navigate.albumPage(context, objectId)
    return Kestid.isComposition(objectId) && Navigate.compositionPage(context, objectId)
  },

  // A `playlistId` of the caller's replaces the object's own as the item id, and so as what is
  // compared with the page on top; the playlist itself is still handed over as data.
  playlistDetailsPage: (
    context: ViewContext,
    playlist: Playlist,
    { playlistId = playlist.objectId, ...options }: GoOptions & { playlistId?: string | undefined } = {},
  ) => go(context, 'playlist', { ...options, itemId: playlistId, data: playlist }),

  editorialPlaylistPage: (context: ViewContext, playlist: PlaylistData) =>
    go(context, 'editorialPlaylist', { data: playlist }),

  stationPage: (context: ViewContext, station: Station, options?: GoOptions) =>
    go(context, 'station', { ...options, data: station }),

  tagPage: (context: ViewContext, tagId: string) => go(context, 'tag', { itemId: tagId }),

  // The name serves as the item id; the page gets the whole genre as its data.
  genrePage: (context: ViewContext, genre: Genre) =>
    go(context, 'genre', { itemId: genre.name, data: genre }),

  mixDetailsPage: (context: ViewContext, mixId: string, info: data.MixDetailsAuxInfo) =>
    go(context, 'mix', { itemId: mixId, data: info }),

  influencesDetail: (context: ViewContext, artistId: string, relationships: ArtistRelationshipsData) =>
    go(context, 'influences', { itemId: artistId, data: relationships }),

  folderDetails: (context: ViewContext, location: FolderContentLocation, options?: GoOptions) =>
    go(context, 'folderDetails', { ...options, data: location }),

  // — Browsers —

  folderBrowser: (context: ViewContext) => go(context, 'folderBrowser'),

  // Without a folder the item id ends up as the empty string.
  playlistBrowser: (context: ViewContext, folderId?: string, options?: GoOptions) =>
    go(context, 'playlistBrowser', { ...options, itemId: folderId }),

  // The defaults are filled in here, so the page gets an object with a definite
  // `downloadablesOnly` even when the call has no second argument.
  albumBrowser: (
    context: ViewContext,
    { downloadablesOnly = false, initialFilteredTagId }: Partial<data.AlbumBrowserData> = {},
  ) => go(context, 'albumBrowser', { data: { downloadablesOnly, initialFilteredTagId } }),

  // The tag is the data itself, a bare string and not the item id. The browsers of composers and
  // compositions do the same, whereas the one of albums wraps it in an object.
  artistBrowser: (context: ViewContext, initialFilteredTagId?: string) =>
    go(context, 'artistBrowser', { data: initialFilteredTagId }),

  composerBrowser: (context: ViewContext, initialFilteredTagId?: string) =>
    go(context, 'composerBrowser', { data: initialFilteredTagId }),

  compositionBrowser: (context: ViewContext, initialFilteredTagId?: string) =>
    go(context, 'compositionBrowser', { data: initialFilteredTagId }),

  // Each call makes a set of its own, so no two pages share one.
  trackBrowser: (context: ViewContext) =>
    go(context, 'trackBrowser', {
      data: { excludedBadges: new Set(['LyricsAlbumBadge', 'LibraryAlbumBadge']) },
    }),

  tagBrowser: (context: ViewContext) => go(context, 'tagBrowser'),

  downloadBrowser: (context: ViewContext, initialSort?: string) =>
    go(context, 'downloadBrowser', { data: { initialSort } }),

  genreBrowser: (context: ViewContext) => go(context, 'genreBrowser'),
  libraryStationBrowser: (context: ViewContext) => go(context, 'libraryStationBrowser'),
  stationBrowser: (context: ViewContext) => go(context, 'stationBrowser'),

  stationCategoryBrowser: (context: ViewContext, category: string) =>
    go(context, 'stationCategoryBrowser', { itemId: category }),

  viewAllStationCategories: (context: ViewContext, categoryId: string) =>
    go(context, 'viewAllStationCategories', { itemId: categoryId }),

  // `data` names both the parameter and the imported types: in a type it means the import, in the
  // object literal the parameter.
  viewAllStationsPage: (context: ViewContext, data: data.ViewAllStationsData) =>
    go(context, 'viewAllStations', { data }),

  // — All of something —

  viewAllAlbums: (
    context: ViewContext,
    albumsData: data.ViewAllAlbumsData,
    initialTab?: data.ViewAllAlbumsPageData['initialTab'],
  ) => go(context, 'allAlbums', { data: { albumsData, initialTab } }),

  viewAllArtists: (context: ViewContext, data: data.ViewAllArtistsData) =>
    go(context, 'allArtists', { data }),
  viewAllTracks: (context: ViewContext, data: data.ViewAllTracksData) => go(context, 'allTracks', { data }),
  viewAllCompositions: (context: ViewContext, data: data.ViewAllCompositionsData) =>
    go(context, 'allCompositions', { data }),
  viewAllPlaylists: (context: ViewContext, data: data.ViewAllPlaylistsData) =>
    go(context, 'viewAllPlaylists', { data }),
  viewAllShows: (context: ViewContext, data: data.ViewAllShowsData) => go(context, 'allShows', { data }),
  viewAllShowsSearchResults: (context: ViewContext, data: data.ViewAllShowsSearchResultsData) =>
    go(context, 'allShowsSearchResults', { data }),
  viewAllNugsArtists: (context: ViewContext, data: data.ViewAllNugsArtistsData) =>
    go(context, 'allNugsArtists', { data }),
  viewAllEditorialPlaylistPage: (context: ViewContext, data: readonly PlaylistData[]) =>
    go(context, 'viewAllEditorialPlaylists', { data }),
  viewAllListenLater: (context: ViewContext) => go(context, 'allListenLaterItems'),
  viewAllRecentActivity: (context: ViewContext, data: data.ViewAllRecentActivityPageData) =>
    go(context, 'allRecentActivity', { data }),
  viewAllMixes: (context: ViewContext, data: data.ViewAllStreamingData<Mix>) =>
    go(context, 'viewAllMixes', { data }),
  viewAllStreamingAlbums: (context: ViewContext, data: data.ViewAllStreamingData<AlbumId>) =>
    go(context, 'viewAllStreamingAlbums', { data }),
  viewAllStreamingTracks: (context: ViewContext, data: data.ViewAllStreamingData<TrackId>) =>
    go(context, 'viewAllStreamingTracks', { data }),
  viewAllStreamingArtists: (context: ViewContext, data: data.ViewAllStreamingData<ArtistId>) =>
    go(context, 'viewAllStreamingArtists', { data }),
  viewAllStreamingPlaylists: (context: ViewContext, data: data.ViewAllStreamingPlaylistsData) =>
    go(context, 'viewAllStreamingPlaylists', { data }),

  // — Streaming services —

  tidalLandingPage: (context: ViewContext) => go(context, 'tidalLandingPage'),
  qobuzLandingPage: (context: ViewContext) => go(context, 'qobuzLandingPage'),
  kkboxLandingPage: (context: ViewContext) => go(context, 'kkboxLandingPage'),
  nugsLandingPage: (context: ViewContext) => go(context, 'nugsLandingPage'),
  // The path is the item id, which tells pages of the same target apart in the log.
  tidalGenrePage: (context: ViewContext, page: data.TidalPageData) =>
    go(context, 'tidalLandingGenrePage', { itemId: page.path, data: page }),
  tidalMoodPage: (context: ViewContext, page: data.TidalPageData) =>
    go(context, 'tidalLandingMoodPage', { itemId: page.path, data: page }),

  // — The application's own —

  settings: (context: ViewContext) => go(context, 'settings'),
  // The options hold nothing but the navigator, so they can serve as the target's details
  // unchanged; undefined falls back to the empty default in `go`.
  languageLocalizationPreferences: (context: ViewContext, options?: GoOptions) =>
    go(context, 'languageLocalizationPreferences', options),
  contentLocalizationPreferences: (context: ViewContext, options?: GoOptions) =>
    go(context, 'contentLocalizationPreferences', options),
  smartDownloadSettings: (context: ViewContext, options?: GoOptions) =>
    go(context, 'smartDownloadSettings', options),
  messages: (context: ViewContext, options?: GoOptions) => go(context, 'messages', options),

  /** Closes the dialogs, menus and sheets above the last page. */
  popAllUnnamedRoutes: ({ navigator }: ViewContext): void => navigator?.popUntil(isNamed),
}
