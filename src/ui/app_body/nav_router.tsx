/*
 * Turns a route name and its data into a page route. The name is looked up first among the item
 * kinds and then among the tabs, and each group has its own table of page builders. For an item
 * kind the data must be a NavTargetInfo, and some kinds check its id as well; the settings and the
 * tabs do without. The result carries a build function, so the page is made only when that
 * function is called, and it is then wrapped in the application's background. A name or data that
 * doesn't fit gives undefined instead of a route.
 */
import type { ReactNode } from 'react'
import { Logger } from '#src/logging/logger.ts'
import { Kestid } from '#src/records/kestid.ts'
import { AppBackground } from '#src/ui/backgrounds/app_background_color.tsx'
import { DownloadBrowserPage } from '#src/ui/browsers/download_browser_page.tsx'
import { FolderBrowserPage } from '#src/ui/browsers/folder_browser_page.tsx'
import { GenreBrowserPage } from '#src/ui/browsers/genre_browser_page.tsx'
import { LibraryBrowserPage } from '#src/ui/browsers/library_browser_page.tsx'
import type { LibraryBrowserKind } from '#src/ui/browsers/library_browsers.ts'
import { LibraryStationBrowserPage } from '#src/ui/browsers/library_station_browser_page.tsx'
import { PlaylistBrowserPage } from '#src/ui/browsers/playlist_browser_page.tsx'
import { TagBrowserPage } from '#src/ui/browsers/tag_browser_page.tsx'
import { HomePage } from '#src/ui/home/home_page.tsx'
import { MessagePage } from '#src/ui/home/message_page.tsx'
import { ViewAllListenLaterItemsPage } from '#src/ui/my_library/listen_later_page.tsx'
import { MyLibraryPage } from '#src/ui/my_library/my_library_page.tsx'
import { ViewAllRecentActivityPage } from '#src/ui/my_library/recent_activity_page.tsx'
import { TagPage } from '#src/ui/my_library/tag_page.tsx'
import {
  ViewAllAlbumsPage,
  ViewAllArtistsPage,
  ViewAllCompositionsPage,
  ViewAllPlaylistsPage,
  ViewAllTracksPage,
} from '#src/ui/my_library/view_all_library_pages.tsx'
import { MusicAppPageRoute } from '#src/ui/navigation/music_app_page_route.ts'
import { type NavTab, navTabs, rootRouteOf } from '#src/ui/navigation/nav_tabs.ts'
import { NavTargetInfo } from '#src/ui/navigation/nav_target_info.ts'
import { NavigationItemTargetType } from '#src/ui/navigation/navigation_item_target_type.ts'
import type { DataOf } from '#src/ui/navigation/page_data.ts'
import { AlbumPage } from '#src/ui/object_pages/albums/album_page.tsx'
import { ArtistPage } from '#src/ui/object_pages/artists/artist_page.tsx'
import { InfluencesPage } from '#src/ui/object_pages/artists/influences_page.tsx'
import { CompositionPage } from '#src/ui/object_pages/compositions/composition_page.tsx'
import { FolderDetailsPage } from '#src/ui/object_pages/folders/folder_details_page.tsx'
import { GenrePage } from '#src/ui/object_pages/genres/genre_page.tsx'
import { MixDetailPage } from '#src/ui/object_pages/mixes/mix_page.tsx'
import { PlaylistDetailPage } from '#src/ui/object_pages/playlists/playlist_detail_page.tsx'
import { EditorialPlaylistPage } from '#src/ui/object_pages/playlists/playlist_page.tsx'
import { LiveShowPage } from '#src/ui/object_pages/shows/show_page.tsx'
import {
  LiveRadioCategoryPage,
  LiveRadioPage,
  ViewAllCategoriesPage,
  ViewAllStationsPage,
} from '#src/ui/radio/radio_pages.tsx'
import { StationPage } from '#src/ui/radio/station_page.tsx'
import { SearchPage } from '#src/ui/search/search_page.tsx'
import { KKBoxLandingPage } from '#src/ui/services/kkbox/kkbox_landing_page.tsx'
import { ViewAllNugsArtistsPage } from '#src/ui/services/nugs/nugs_artists_page.tsx'
import { NugsLandingPage } from '#src/ui/services/nugs/nugs_landing_page.tsx'
import { QobuzLandingPage } from '#src/ui/services/qobuz/qobuz_landing_page.tsx'
import { ViewAllShowsPage, ViewAllShowsSearchResultsPage } from '#src/ui/services/show_lists.tsx'
import { TidalGenrePage, TidalMoodPage } from '#src/ui/services/tidal/tidal_chip_pages.tsx'
import { TidalLandingPage } from '#src/ui/services/tidal/tidal_landing_page.tsx'
import {
  ViewAllEditorialPlaylistsPage,
  ViewAllMixesPage,
  ViewAllStreamingAlbumsPage,
  ViewAllStreamingArtistsPage,
  ViewAllStreamingPlaylistsPage,
  ViewAllStreamingTracksPage,
} from '#src/ui/services/view_all_streaming_pages.tsx'
import { DspDashboardPage } from '#src/ui/settings/dsp_dashboard_page.tsx'
import { ContentLocalizationPreferencesPage } from '#src/ui/settings/languages/content_localization_preferences_page.tsx'
import { LocalizationLanguagePreferencesPage } from '#src/ui/settings/languages/localization_language_preferences_page.tsx'
import { SettingsPage } from '#src/ui/settings/settings_page.tsx'
import { SmartDownloadSettingsPage } from '#src/ui/settings/smart_downloads/smart_download_settings_page.tsx'
import type { RouteRequest } from '#toolkit/views/navigator.tsx'

/** `data` is what `Navigate` gives it. */
type Page<Kind = unknown> = (itemId: string, data: DataOf<Kind>) => ReactNode

/** With the tag that it is filtered by at first. */
const libraryBrowser = (kind: LibraryBrowserKind) => (_: string, initialTagId: string | undefined) => (
  <LibraryBrowserPage kind={kind} initialTagId={initialTagId} />
)

/**
 * The mapped type asks for an entry for each NavigationItemTargetType, so a new kind doesn't
 * compile until it has a page here. A builder gets the item id and the extra data; an underscore
 * marks an id that it has no use for. The extra data may be undefined, as generateRoute checks the
 * id but not the data, so a builder has to cope with that by a default, by passing it on, or by
 * building nothing.
 */
const pages: { readonly [Kind in NavigationItemTargetType]: Page<Kind> } = {
  settings: () => <SettingsPage />,
  languageLocalizationPreferences: () => <LocalizationLanguagePreferencesPage />,
  contentLocalizationPreferences: () => <ContentLocalizationPreferencesPage />,
  // The id has already passed the check in acceptedIds, since generateRoute makes no route for an
  // album otherwise.
  album: albumId => <AlbumPage albumId={albumId} />,
  show: albumId => <LiveShowPage albumId={albumId} />,
  artist: (artistId, initialPane) => <ArtistPage artistId={artistId} initialPane={initialPane} />,
  // Here the item id is the genre's name. Without extra data the genre is made from it alone: the
  // id 'Jazz' gives { name: 'Jazz' }.
  genre: (name, genre = { name }) => <GenrePage genre={genre} />,
  composition: compositionId => <CompositionPage compositionId={compositionId} />,
  playlist: (playlistId, playlist) => <PlaylistDetailPage playlistId={playlistId} playlist={playlist} />,
  // This page can't do without its data. If there is none the builder gives undefined, and the
  // route shows the bare background. The other entries with the same check behave alike.
  editorialPlaylist: (_, data) => data && <EditorialPlaylistPage data={data} />,
  viewAllEditorialPlaylists: (_, playlists = []) => <ViewAllEditorialPlaylistsPage playlists={playlists} />,
  viewAllPlaylists: (_, data) => data && <ViewAllPlaylistsPage data={data} />,
  station: (_, station) => station && <StationPage station={station} />,
  tag: tagId => <TagPage tagId={tagId} />,
  allAlbums: (_, data) => <ViewAllAlbumsPage data={data} />,
  allShows: (_, data) => data && <ViewAllShowsPage data={data} />,
  allShowsSearchResults: (_, data) => data && <ViewAllShowsSearchResultsPage data={data} />,
  allArtists: (_, data) => <ViewAllArtistsPage data={data} />,
  allNugsArtists: (_, data) => <ViewAllNugsArtistsPage data={data} />,
  allTracks: (_, data) => <ViewAllTracksPage data={data} />,
  allCompositions: (_, data) => <ViewAllCompositionsPage data={data} />,
  allRecentActivity: (_, data) => <ViewAllRecentActivityPage data={data} />,
  allListenLaterItems: () => <ViewAllListenLaterItemsPage />,
  stationBrowser: () => <LiveRadioPage />,
  stationCategoryBrowser: categoryId => <LiveRadioCategoryPage categoryId={categoryId} />,
  viewAllStationCategories: categoryId => <ViewAllCategoriesPage categoryId={categoryId} />,
  // The default gives the page an empty list and title, so it needn't deal with missing data
  // itself.
  viewAllStations: (_, data = { pageTitle: '', stationList: [] }) => <ViewAllStationsPage data={data} />,
  albumBrowser: (_, data) => (
    <LibraryBrowserPage
      kind="album"
      downloadablesOnly={data?.downloadablesOnly}
      initialTagId={data?.initialFilteredTagId}
    />
  ),
  artistBrowser: libraryBrowser('artist'),
  // Not made with libraryBrowser, because its extra data is an object with badges to leave out and
  // not a tag id.
  trackBrowser: (_, data) => <LibraryBrowserPage kind="track" excludedBadges={data?.excludedBadges} />,
  composerBrowser: libraryBrowser('composer'),
  compositionBrowser: libraryBrowser('composition'),
  genreBrowser: () => <GenreBrowserPage />,
  libraryStationBrowser: () => <LibraryStationBrowserPage />,
  // An empty id becomes undefined, so the page sees one form of "no folder" and not two.
  playlistBrowser: folderId => <PlaylistBrowserPage folderId={folderId || undefined} />,
  tagBrowser: () => <TagBrowserPage />,
  // The fallback sort holds only when there is no data at all. Data whose initialSort is undefined
  // passes that undefined on.
  downloadBrowser: (_, data) => (
    <DownloadBrowserPage initialSort={data ? data.initialSort : 'dateDownloaded'} />
  ),
  mix: (mixId, info = { title: undefined }) => <MixDetailPage mixId={mixId} info={info} />,
  influences: (artistId, data = { relationships: [], artistName: undefined }) => (
    <InfluencesPage artistId={artistId} data={data} />
  ),
  messages: () => <MessagePage />,
  smartDownloadSettings: () => <SmartDownloadSettingsPage />,
  folderBrowser: () => <FolderBrowserPage />,
  folderDetails: (_, location = { locationId: '', relativePath: '' }) => (
    <FolderDetailsPage location={location} />
  ),
  qobuzLandingPage: () => <QobuzLandingPage />,
  tidalLandingPage: () => <TidalLandingPage />,
  // The item id serves as the path of the genre, and the title is only an extra that may be
  // missing.
  tidalLandingGenrePage: (path, data) => <TidalGenrePage path={path} name={data?.title} />,
  tidalLandingMoodPage: (path, data) => <TidalMoodPage path={path} name={data?.title} />,
  viewAllMixes: (_, data) => data && <ViewAllMixesPage data={data} />,
  viewAllStreamingAlbums: (_, data) => data && <ViewAllStreamingAlbumsPage data={data} />,
  viewAllStreamingTracks: (_, data) => data && <ViewAllStreamingTracksPage data={data} />,
  viewAllStreamingPlaylists: (_, data) => data && <ViewAllStreamingPlaylistsPage data={data} />,
  viewAllStreamingArtists: (_, data) => data && <ViewAllStreamingArtistsPage data={data} />,
  kkboxLandingPage: () => <KKBoxLandingPage />,
  nugsLandingPage: () => <NugsLandingPage />,
}

/**
 * Keyed by the tab's key, so a key added to NavTab has to get a page here too. These builders use
 * neither id nor data.
 */
const tabPages: Readonly<Record<NavTab['key'], Page>> = {
  home: () => <HomePage />,
  search: () => <SearchPage />,
  my_music: () => <MyLibraryPage />,
  dsp_dashboard: () => <DspDashboardPage />,
}

/** Pages that there are only for ids of their kind. */
const acceptedIds: { readonly [Kind in NavigationItemTargetType]?: (itemId: string) => boolean } = {
  album: Kestid.isAlbum,
  show: Kestid.isAlbum,
  artist: Kestid.isArtist,
  composition: Kestid.isComposition,
}

const logger = Logger.named('Nav')

/**
 * Extra data is untyped by now, and the cast only quiets the type checker. Nothing checks at run
 * time that the data has the shape the page expects, so whoever opens a page must send what its
 * kind asks for.
 */
const buildPage = (page: Page, { itemId, extraData }: NavTargetInfo): ReactNode => (
  <AppBackground>{page(itemId, extraData as undefined)}</AppBackground>
)

/** Makes the pages of the main application, which are opened by name. */
export const NavRouter = {
  /** None when no page goes by this name, or when the data is no good for it. */
  generateRoute({ name, data }: RouteRequest): MusicAppPageRoute | undefined {
    logger.info(`generateRoute(${name}`)
    // Item kinds go before tabs: a name that is known here is never looked up among the tabs, even
    // if its data is then refused.
    const target = NavigationItemTargetType.fromString(name)
    if (!target) return tabRoute(name, data)
    // The checker can't tell which kind the target is, and so not which data its builder takes.
    // The cast drops that link between kind and data.
    const page = pages[target] as Page
    // Anything that is not a NavTargetInfo counts as no item. For a kind without an entry in
    // acceptedIds the optional call gives undefined, which ?? turns into true, so any id will do.
    // A refusal is false, which ?? leaves as it is: '/albumDetails' with an artist's id is
    // refused, and so is '/albumDetails' without data, because info is undefined.
    const info = data instanceof NavTargetInfo ? data : undefined
    // The settings are the same whoever asks for them.
    const isAccepted = target === 'settings' || (info && (acceptedIds[target]?.(info.itemId) ?? true))
    if (!isAccepted) {
      // With an item the log gets its id, in quotes so that an empty one can still be seen;
      // otherwise it gets just the type of what came, such as "undefined".
      logger.warning(`invalid args received: ${info ? JSON.stringify(info.itemId) : typeof data}`)
      return undefined
    }
    // The route keeps the data as it came, while the page is built from the checked item. Only the
    // settings can get here without one, and they get an empty NavTargetInfo so that buildPage has
    // something to take apart.
    return new MusicAppPageRoute({ name, data, build: () => buildPage(page, info ?? new NavTargetInfo()) })
  },
}

/**
 * Finds a tab by its root route. Data is kept on the route but doesn't reach the page, and it is
 * not checked either.
 */
function tabRoute(name: string, data: unknown): MusicAppPageRoute | undefined {
  // The name must match with its slash: the tab with the key 'home' answers to '/home' and not to
  // 'home'.
  const tab = navTabs.find(other => rootRouteOf(other) === name)
  if (!tab) return undefined
  // Runs when the route builds its page, so this log line tells of a page that is built and not of
  // a route that is asked for.
  const build = () => {
    logger.info(`build page ${tab.key}`)
    return buildPage(tabPages[tab.key], new NavTargetInfo())
  }
  return new MusicAppPageRoute({ name, data, build })
}
