import type { DownloadedItem } from '#src/downloads/download_queries.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { ListenLaterObject } from '#src/library/objects/behaviours.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { PlaylistBrowseSpec } from '#src/library/playlists/playlist_lookup.ts'
import type { AlbumDiscs } from '#src/records/album_discs.ts'
import type { Genre, GenreFull } from '#src/records/genre_records.ts'
import type { Mix } from '#src/records/mix_records.ts'
import type { TrackListingRow } from '#src/records/track_records.ts'
import type { Recent } from '#src/server_answers/recent.ts'
import type { CarLibraryCore } from './car_library_core.ts'

export interface CarPlayAlbumPage {
  readonly tracks: readonly Track[]
  readonly trackRows: readonly TrackListingRow[]
  readonly discs?: AlbumDiscs | undefined
}

export interface CarPlayArtistPage {
  readonly popularTracks: readonly Track[]
  readonly libraryAlbums: readonly Album[]
  readonly recommendedAlbums: readonly Album[]
}

export interface GenreDetails {
  /** As it was asked for, where the server tells no more. */
  readonly genre: Genre | GenreFull
  readonly libraryAlbums: readonly Album[]
  readonly recommendedAlbums: readonly Album[]
}

export interface LibraryAlbumsOptions {
  readonly count?: number
  /** The newest or the most played first; without it, as the phone's own album browser is sorted. */
  readonly sort?: 'dateAdded' | 'mostPlayed'
  readonly requireIsDownloaded?: boolean
}

const later = (): never => {
  throw new Error('CarPlayRepository is being written')
}

/** Reads the library for cars and voices: pages, objects, lists and pictures. Keeps nothing itself. */
export class CarPlayRepository {
  readonly core: CarLibraryCore

  constructor(core: CarLibraryCore) {
    this.core = core
  }

  // — Pages —

  getLibraryAlbumIds = async (_options: LibraryAlbumsOptions = {}): Promise<readonly string[]> => later()
  /** Those with the most albums first. */
  getSearchPage = async (_count?: number): Promise<{ readonly genres: readonly Genre[] }> => later()
  getGenreDetails = async (_genre: Genre): Promise<GenreDetails> => later()
  getArtistPage = async (
    _artist: Artist,
    _counts: {
      popularTracksCount?: number
      albumsInMyLibraryCount?: number
      recommendedAlbumsCount?: number
    } = {},
  ): Promise<CarPlayArtistPage> => later()
  getArtistPopularTracks = async (_artist: Artist, _count = 12): Promise<readonly Track[]> => later()
  getAlbumPage = async (_album: Album): Promise<CarPlayAlbumPage> => later()
  getAlbumPageWithDiscs = async (_album: Album): Promise<CarPlayAlbumPage> => later()
  getMixTracks = async (_mix: Mix): Promise<readonly Track[]> => later()
  getEditorialPlaylistTracks = async (_playlist: Playlist): Promise<readonly Track[]> => later()

  // — Objects and lists —

  getAlbum = async (_id: string): Promise<Album | undefined> => later()
  getArtist = async (_id: string): Promise<Artist | undefined> => later()
  getTrack = async (_id: string): Promise<Track | undefined> => later()
  getPlaylist = async (_id: string): Promise<Playlist | undefined> => later()
  browsePlaylists = (_spec: PlaylistBrowseSpec): readonly Playlist[] => later()
  getPlaylists = async (
    _spec: PlaylistBrowseSpec,
    _count: number,
    _requireIsDownloaded: boolean,
  ): Promise<readonly Playlist[]> => later()
  /** Those that are still to be heard. */
  getListenLaterItems = async (): Promise<readonly ListenLaterObject[]> => later()
  getRecentlyPlayed = async (): Promise<readonly Recent[]> => later()
  getRecentlyAddedAlbums = async (_count: number): Promise<readonly Album[]> => later()
  getDownloads = async (
    _count: number,
    _options: { newestFirst?: boolean } = {},
  ): Promise<readonly DownloadedItem[]> => later()
  hasDownloadedAlbums = (): boolean => later()
  hasDownloadedPlaylists = (): boolean => later()
  get phoneLibraryHasItems(): boolean {
    return later()
  }

  // — Pictures, as encoded images; none where there is none —

  getImageData = async (
    _imageUri: string | undefined,
    _size: number,
    _options: { aspectRatio?: string } = {},
  ): Promise<Uint8Array | undefined> => later()
  getAlbumImageData = async (_album: Album, _size: number): Promise<Uint8Array | undefined> => later()
  getArtistImageData = async (_artist: Artist, _size: number): Promise<Uint8Array | undefined> => later()
  getGenreImageData = async (_genre: Genre, _size: number): Promise<Uint8Array | undefined> => later()
  getDailyMixImageData = async (_mix: Mix, _size: number): Promise<Uint8Array | undefined> => later()
  getTarnEditorialPlaylistCoverAtSize = async (
    _playlist: Playlist,
    _size: number,
  ): Promise<Uint8Array | undefined> => later()
  /** Always there. */
  getPlaylistImageData = async (_playlist: Playlist, _size: number): Promise<Uint8Array> => later()
}
