import type { Observable } from 'rxjs'
import type {
  FavoriteState,
  PlayTarget,
  RadioMode,
  RepeatMode,
  ShuffleMode,
} from '#platform/car/carplay_api.ts'
import type { CarChunk } from '#src/car_library/car_lists.ts'
import type { LibraryKind } from '#src/library/kinds/library_kinds.ts'
import type { CarConnections } from '../connection.ts'
import type { ContinueOffer } from '../continue_offer.ts'
import type { SortedKind } from '../sorted_lists.ts'

// What the car's screens need of the application. Whatever can't be had fails. Texts are read from `S.current` at each
// request, so they need no source.

/** A thing of the library, as far as a row shows it. */
export interface MediaItem {
  readonly kind: Exclude<LibraryKind, 'station' | 'composition'>
  /** Of the library object; a genre's name. */
  readonly id: string
  readonly title: string
  /** Whose it is, whom it features, how many tracks it has. */
  readonly subtitle?: string | undefined
  /** Of a track, whose picture is the album's. */
  readonly albumId?: string | undefined
  /** In a playlist, of which some tracks may be missing here. */
  readonly place?: number
  readonly isPlayable: boolean
  readonly isDownloaded: boolean
  readonly isExplicit: boolean
}
type Items = readonly MediaItem[]

/** A list that is short enough to be shown as it is, or the parts of one that isn't. */
export type LibraryListing = { readonly items: Items } | LibrarySections
export interface LibrarySections {
  /** What the whole list is sorted by. */
  readonly sortKey: string
  readonly sections: readonly CarChunk[]
}

/** Names a part of a list. */
export interface LibrarySectionPage {
  readonly sortKey: string
  readonly offset: number
  readonly count: number
  readonly label: string
}

export interface LibrarySource {
  hasLibraryAlbums(): Promise<boolean>
  hasLibraryArtists(): Promise<boolean>
  hasPlaylists(): Promise<boolean>
  /** In the order that the user has chosen for cars. */
  listing(kind: SortedKind, limit: number): Promise<LibraryListing>
  /** A part of it: smaller parts, or what is in it. */
  section(kind: SortedKind, page: LibrarySectionPage, limit: number): Promise<LibraryListing>
  /** What of them is on the phone: the latest albums first, playlists in the user's order. */
  downloaded(kind: 'album' | 'playlist', limit: number): Promise<Items>

  albumDetail(albumId: string): Promise<AlbumDetail>
  playlistDetail(playlistId: string, limit: number): Promise<PlaylistDetail>

  /** Of its things, or of the playlists. */
  readonly changes: Observable<LibraryChange>
}

export type LibraryChange = 'library' | 'playlists'

export interface AlbumDetail {
  readonly title: string
  readonly performances: readonly Performance[]
}
/** The tracks of a disc, or those of a work that follow each other. */
export interface Performance {
  readonly kind: 'disc' | 'work'
  readonly title: string
  readonly tracks: Items
}
export interface TrackList {
  readonly title: string
  readonly tracks: Items
}
export interface PlaylistDetail extends TrackList {
  /** Of a playlist that has more than those. */
  readonly allTracks?: (() => Promise<Items>) | undefined
}

/** What there is to find beside the library's lists. */
export interface BrowseSource {
  recentlyAdded(count: number): Promise<Items>
  /** Albums, artists and playlists; without what the offer to continue listening stands for, if it is shown beside them. */
  recentlyPlayed(count: number, besideContinueListening: boolean): Promise<Items>
  /** Albums, artists and tracks. */
  listenLater(): Promise<Items>
  dailyMixes(count: number): Promise<Items>
  newReleases(count: number): Promise<Items>
  playlistsByTarn(): Promise<Items>
  continueListening(): ContinueOffer | undefined
  /** The user's choice. */
  readonly showListenLaterOnHome: boolean
  /** Of what was played last, is to be listened to later or could be continued. */
  readonly changes: Observable<unknown>

  searchGenres(): Promise<Items>
  artistPage(artistId: string): Promise<ArtistPage>
  genrePage(genre: string): Promise<GenrePage>
  mixDetail(mixId: string): Promise<TrackList>
  tarnPlaylistDetail(playlistId: string): Promise<TrackList>
}

export interface ArtistPage {
  readonly name: string
  readonly canPlay: boolean
  readonly popularTracks: Items
  readonly libraryAlbums: Items
  readonly recommendedAlbums: Items
}
export interface GenrePage {
  readonly name: string
  readonly libraryAlbums: Items
  readonly recommendedAlbums: Items
}

export interface DownloadsSource {
  /** Albums and playlists, the newest download first. */
  completedDownloads(count: number): Promise<Items>
  /** However far they have come. */
  hasDownloadedAlbums(): Promise<boolean>
  hasDownloadedPlaylists(): Promise<boolean>
  /** Those of the albums, playlists … that have all their tracks on the phone. */
  fullyOfflineAmong(ids: readonly string[]): Promise<ReadonlySet<string>>
  readonly changes: Observable<unknown>
}

// — What plays —

export interface TransportSnapshot {
  readonly shuffleMode: ShuffleMode
  readonly repeatMode: RepeatMode
  readonly favorite: FavoriteState
  readonly radioMode: RadioMode
  readonly hasQueue: boolean
  /** Of the playing track. */
  readonly albumLink?: NowPlayingLink | undefined
  readonly artistLink?: NowPlayingLink | undefined
}
export interface NowPlayingLink {
  readonly id: string
  readonly name: string
}

export interface QueueSnapshot {
  readonly current?: MediaItem | undefined
  readonly upcoming: readonly QueueEntry[]
}
export interface QueueEntry {
  readonly transportItemId: string
  readonly track: MediaItem
}

export interface TransportSource {
  readonly current: TransportSnapshot
  /** What plays, or who it is about, may have changed. */
  readonly changes: Observable<unknown>
  readonly queueChanges: Observable<unknown>
  /** What the driver is to know of music that doesn't play. */
  readonly playbackErrors: Observable<string>
  queue(limit: number): Promise<QueueSnapshot>

  /** Fails when nothing comes of it. After the signal, nothing begins to play any more. */
  play(target: PlayTarget, signal: AbortSignal): Promise<void>
  resume(): void
  setShuffle(isOn: boolean): void
  setRepeatMode(mode: RepeatMode): void
  setFavorite(isFavorite: boolean): void
  setRadio(isOn: boolean): void
}

/** All that the car's screens are made of. */
export interface CarPlaySources {
  readonly library: LibrarySource
  readonly browse: BrowseSource
  readonly downloads: DownloadsSource
  readonly transport: TransportSource
  readonly connections: Pick<CarConnections, 'current' | 'isLoading' | 'changes'>
}
