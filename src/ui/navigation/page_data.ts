import type { StateHolder } from '#common/state_holder.ts'
import type { PlaylistData } from '#src/database/playlist_data.ts'
import type { AlbumBadgeType } from '#src/library/display/album_badges.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { AlbumWithExtras } from '#src/records/album_records.ts'
import type { ContentSource } from '#src/records/content_source.ts'
import type { FolderContentLocation } from '#src/records/folder_content_location.ts'
import type { Genre } from '#src/records/genre_records.ts'
import type { Station } from '#src/records/live_radio.ts'
import type { Mix } from '#src/records/mix_records.ts'
import type { AlbumId, ArtistId, CompositionId, TrackId } from '#src/records/object_id.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import type { Recent } from '#src/server_answers/recent.ts'
import type {
  LiveShowSearchResultsData,
  LiveShowSong,
  LiveShowVenue,
} from '#src/server_answers/search_records.ts'
import type { ArtistRelationshipsData } from '#src/server_answers/sections/artist_sections.ts'
import type { NugsArtist } from '#src/server_answers/sections/show_sections.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

export type ArtistPagePaneType = 'overview' | 'info' | 'discography' | 'shows' | 'compositions'

// — Browsers of the library —

export interface AlbumBrowserData {
  readonly downloadablesOnly: boolean
  readonly initialFilteredTagId: string | undefined
}

export interface TrackBrowserData {
  /** Badges that its rows leave out. */
  readonly excludedBadges: ReadonlySet<AlbumBadgeType> | undefined
}

export interface DownloadBrowserData {
  readonly initialSort: string | undefined
}

// — All of what another page shows the beginning of —

interface Titled {
  readonly title: string | undefined
  /** Above the title. */
  readonly overline?: string | undefined
}

export interface ViewAllTracksData extends Titled {
  readonly trackIds: readonly string[]
  readonly playAction?: PlayAction | undefined
}

export interface ViewAllArtistsData extends Titled {
  readonly artistIds: readonly string[]
}

export interface ViewAllCompositionsData extends Titled {
  readonly compositions: readonly CompositionId[]
}

export interface ViewAllAlbumsData extends Titled {
  readonly albums: readonly AlbumWithExtras[]
  /** Albums and singles in one list. */
  readonly isSingleList?: boolean
  readonly allowedBadges?: ReadonlySet<string> | undefined
  readonly showsDate?: boolean
}

export interface ViewAllAlbumsPageData {
  readonly albumsData: ViewAllAlbumsData
  readonly initialTab: 'albums' | 'singles' | undefined
}

export interface ViewAllPlaylistsData extends Titled {
  readonly playlists: readonly PlaylistData[]
  readonly contentSource: ContentSource
}

export interface ViewAllStationsData {
  readonly pageTitle: string
  readonly stationList: readonly Station[]
}

/** What was played and added of late, as the opener follows it. */
export type RecentActivity = StateHolder<{
  readonly recentlyPlayed: readonly Recent[]
  readonly recentlyAdded: readonly Recent[]
}>

export interface ViewAllRecentActivityPageData {
  readonly recentActivity: RecentActivity
  readonly initialTab: 'played' | 'added' | undefined
}

// — Live shows —

export type ViewAllShowsType =
  | 'fansAlsoListenedTo'
  | 'recentlyAdded'
  | 'mostPopularReleases'
  | 'recommendedShows'
  | 'myShows'
  | 'artistShowsByYear'
  | 'venueShows'
  | 'songShows'

export interface ViewAllShowsData {
  readonly type: ViewAllShowsType
  readonly loader: () => Promise<readonly AlbumId[]>
  readonly venue?: LiveShowVenue
  readonly song?: LiveShowSong
  readonly year?: number
  readonly artistName?: string
}

export interface ViewAllShowsSearchResultsData {
  readonly results: LiveShowSearchResultsData
  readonly initialTab: 'songs' | 'venues'
}

export type ViewAllNugsArtistsType =
  'followedArtists' | 'artistsYouMightLike' | 'featuredArtists' | 'browseArtists' | 'browseByYear'

export interface ViewAllNugsArtistsData {
  readonly type: ViewAllNugsArtistsType
  readonly loader: () => Promise<readonly NugsArtist[]>
  readonly year?: number
  /** In place of opening the artist's shows. It gets the list's own place: whoever opened the list may have gone. */
  readonly onArtistTap?: (context: ViewContext, artist: NugsArtist) => void
}

// — Streaming services —

/** A list that is loaded when its page is opened. */
export interface ViewAllStreamingData<T> {
  readonly loader: () => Promise<readonly T[]>
  readonly title: string
  /** The brand's name. */
  readonly serviceName: string
}

export interface ViewAllStreamingPlaylistsData extends ViewAllStreamingData<PlaylistData> {
  readonly contentSource: ContentSource
}

/** A page of the service by its path there. */
export interface TidalPageData {
  readonly path: string
  readonly title: string
}

export interface MixDetailsAuxInfo {
  readonly title: string | undefined
}

/** What the page of each kind is given besides an item's id; those that aren't here are given nothing. */
export interface PageData {
  artist: ArtistPagePaneType
  genre: Genre
  playlist: Playlist
  editorialPlaylist: PlaylistData
  viewAllEditorialPlaylists: readonly PlaylistData[]
  viewAllPlaylists: ViewAllPlaylistsData
  station: Station
  allAlbums: ViewAllAlbumsPageData
  allShows: ViewAllShowsData
  allShowsSearchResults: ViewAllShowsSearchResultsData
  allArtists: ViewAllArtistsData
  allNugsArtists: ViewAllNugsArtistsData
  allTracks: ViewAllTracksData
  allCompositions: ViewAllCompositionsData
  allRecentActivity: ViewAllRecentActivityPageData
  viewAllStations: ViewAllStationsData
  albumBrowser: AlbumBrowserData
  /** The tag that it is filtered by at first, as for the next two. */
  artistBrowser: string
  composerBrowser: string
  compositionBrowser: string
  trackBrowser: TrackBrowserData
  downloadBrowser: DownloadBrowserData
  mix: MixDetailsAuxInfo
  influences: ArtistRelationshipsData
  folderDetails: FolderContentLocation
  tidalLandingGenrePage: TidalPageData
  tidalLandingMoodPage: TidalPageData
  viewAllMixes: ViewAllStreamingData<Mix>
  viewAllStreamingAlbums: ViewAllStreamingData<AlbumId>
  viewAllStreamingTracks: ViewAllStreamingData<TrackId>
  viewAllStreamingArtists: ViewAllStreamingData<ArtistId>
  viewAllStreamingPlaylists: ViewAllStreamingPlaylistsData
}

/** What the page of this kind is given besides an item's id. */
export type DataOf<Kind> = Kind extends keyof PageData ? PageData[Kind] | undefined : undefined
