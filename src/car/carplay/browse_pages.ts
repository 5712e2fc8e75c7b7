import type { Album as LibraryAlbum } from '#src/library/objects/album.ts'
import type { Track as LibraryTrack } from '#src/library/objects/track.ts'
import type { Album, Artist, Genre, Track } from './media_items.ts'

// What the car's screens of a genre and an artist show. They have the names of the phone's pages, but nothing else of them.

const kept = <T>(items: readonly T[]): readonly T[] => Object.freeze([...items])

export class GenrePage {
  readonly genre: Genre
  readonly libraryAlbums: readonly Album[]
  readonly recommendedAlbums: readonly Album[]

  constructor({ genre, libraryAlbums, recommendedAlbums }: GenrePage) {
    this.genre = genre
    this.libraryAlbums = kept(libraryAlbums)
    this.recommendedAlbums = kept(recommendedAlbums)
  }
}

export class ArtistPage {
  readonly artist: Artist
  readonly popularTracks: readonly Track[]
  readonly libraryAlbums: readonly Album[]
  readonly recommendedAlbums: readonly Album[]
  /** Whether there is anything to play. */
  readonly hasPlayableContent: boolean

  constructor({ artist, popularTracks, libraryAlbums, recommendedAlbums, hasPlayableContent }: ArtistPage) {
    this.artist = artist
    this.popularTracks = kept(popularTracks)
    this.libraryAlbums = kept(libraryAlbums)
    this.recommendedAlbums = kept(recommendedAlbums)
    this.hasPlayableContent = hasPlayableContent
  }
}

/** Of tracks it counts what the server says, even where they can't be reached now. */
export const hasPlayableContent = (
  popularTracks: readonly { readonly state: Pick<LibraryTrack['state'], 'isAvailableForPlayback'> }[],
  albums: Iterable<Pick<LibraryAlbum, 'isAvailableForPlayback'>>,
): boolean =>
  popularTracks.some(({ state }) => state.isAvailableForPlayback) ||
  Iterator.from(albums).some(({ isAvailableForPlayback }) => isAvailableForPlayback)
