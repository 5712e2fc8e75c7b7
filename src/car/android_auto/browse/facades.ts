import type { Observable } from 'rxjs'
import type { DownloadsAvailability, PlaybackState } from '#platform/car/android_auto_api.ts'
import type { PlayWish } from '#src/library/kinds/play_from_library.ts'
import type { VoiceSearchResult } from '#src/server_answers/search_records.ts'
import type { ContinueOffer } from '../../continue_offer.ts'
import type { SortedKind } from '../../sorted_lists.ts'
import type { MediaSummary } from '../domain.ts'

// What the browse tree, the voice and the playing of rows need of the application. Whatever can't be had fails with a
// `SourceFailure`. Texts are read from `S.current` at each request, so they need no source.

type Summaries = readonly MediaSummary[]

/** A list that is short enough to be shown as it is. */
export interface LibraryItems {
  readonly items: Summaries
  readonly isAlphabetical: boolean
  /** What it is sorted by, for people. */
  readonly sortName: string
}

/** A list that is opened piece by piece. */
export interface LibraryChunks {
  readonly chunks: readonly LibraryChunk[]
}
export interface LibraryChunk {
  readonly label: string
  readonly offset: number
  readonly count: number
}

export type LibraryListing = LibraryItems | LibraryChunks

/** The lists of the library, and what is in its things. */
export interface LibrarySource {
  /** Those with the most albums first. */
  genres(): Promise<Summaries>
  /** In the order that the user has chosen for the car. */
  sortedList(kind: SortedKind): Promise<LibraryListing>
  chunk(kind: SortedKind, range: { readonly offset: number; readonly count: number }): Promise<LibraryListing>
  /** The playlists in the car's order, as many of those that the filter keeps as a list may have. */
  sortedPlaylists(filter: (playlists: Summaries) => Promise<Summaries>): Promise<LibraryItems>

  /** A section for each disc; a title only where there are several. */
  albumSections(albumId: string): Promise<readonly AlbumSection[]>
  artistSections(artistId: string): Promise<ArtistSections>
  albumsOfGenre(genre: string): Promise<Summaries>
  playlistTracks(kind: 'playlist' | 'tarnPlaylist', id: string): Promise<Summaries>
}

export interface AlbumSection {
  readonly title?: string | undefined
  readonly tracks: Summaries
}
export interface ArtistSections {
  readonly albums: Summaries
  readonly topTracks: Summaries
}

/** Composers and their works have no pages in the car. */
export type SearchSectionKind = 'topResult' | 'artists' | 'albums' | 'tracks' | 'playlists' | 'genres'

export interface SearchSection {
  readonly kind: SearchSectionKind
  readonly items: Summaries
}

export interface SearchSource {
  /** The sections in which something was found, in their order. Fails with "offline" or "searchUnavailable" when downloads must do. */
  search(query: string): Promise<readonly SearchSection[]>
}

export interface HomeSource {
  /** Without what the tile to continue listening stands for already, if it is shown beside it. */
  recentlyPlayed(limit: number, besideContinueListening: boolean): Promise<RecentlyPlayed>
  /** None when the user doesn't want to see it at home. */
  listenLater(limit: number): Promise<Summaries | undefined>
  discovery(limit: number, parts?: { readonly newReleases: boolean }): Promise<Discovery>
  continueListening(): ContinueOffer | undefined
  playContinueListening(signal?: AbortSignal): Promise<void>
  /** What was played or is to be heard later, or could be continued, may have changed. */
  readonly changes: Observable<unknown>
}
export interface RecentlyPlayed {
  readonly rows: Summaries
  readonly hasMore: boolean
}
export interface Discovery {
  readonly newReleases: Summaries
  readonly newReleasesHasMore: boolean
  readonly tarnPlaylists: Summaries
}

export interface DownloadsSource {
  /** Albums and playlists, the newest download first. */
  completedDownloads(): Promise<Summaries>
  availability(): Promise<DownloadsAvailability>
  /** Those of the albums, playlists … that have all their tracks on the phone. */
  fullyOfflineAmong(ids: readonly string[]): Promise<ReadonlySet<string>>
  /** Something about the downloads may have changed. */
  readonly changes: Observable<unknown>
}

export interface VoiceSearchSource {
  /** What the server finds for the words, the best first. */
  voiceSearch(words: string, rawQuery: string): Promise<readonly VoiceSearchResult[]>
}

/** The player, as far as the voice commands it. */
export interface CarPlayer {
  /** "stopped" when there is nothing to go on with. */
  readonly status: PlaybackState
  /** Fails with "playbackRejected" when nothing comes of it, as shuffling does. */
  play(wish: PlayWish): Promise<void>
  resume(): Promise<void>
  shuffleAll(kind: 'album'): Promise<void>
  shuffleDownloads(): Promise<void>
}
