import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { AlbumKind, ReleaseEnd } from './album_filters.ts'
import type { ReleaseYears } from './release_years.ts'
import type { MediaSearch } from './siri_intent.ts'

/** What somebody has asked for, in the words that were heard, and what everyday phrases among them mean. */
export class SpokenWish {
  /** Whatever was named without saying what it is; empty like the next where nothing was. */
  name = ''
  artistName = ''
  albumName = ''
  genreNames: readonly string[] = []
  moodNames: readonly string[] = []
  /** "music", "album", "artist", "track", "playlist", "unknown" or another word of the assistant. */
  mediaType: string | undefined
  /** "popular", "best", "newest", "oldest", "recommended", "unknown" or another one. */
  sortOrder: string | undefined
  /** The user's own library, or what is playing. */
  reference: MediaSearch['reference']

  releaseYears: ReleaseYears | undefined
  isHiRes = false
  albumKind: AlbumKind | undefined
  isFavorites = false
  mostPlayed: 'tracks' | 'albums' | undefined
  /** How many of an artist's top songs. */
  topSongsCount: number | undefined
  isTopSongsOfArtist = false
  /** In milliseconds; how long ago an album may have entered the library. */
  addedWithin: number | undefined
  /** The user's own. */
  playlist: Playlist | undefined
  /** How it was called before a phrase was taken for one of the above, for when that finds nothing. */
  nameBeforeFilter: string | undefined

  get isEmpty(): boolean {
    return !this.name && !this.isNarrowed
  }

  /** Anything but a name was heard. */
  get isNarrowed(): boolean {
    const { albumName, artistName, genreNames, moodNames } = this
    return artistName !== '' || albumName !== '' || genreNames.length > 0 || moodNames.length > 0
  }

  get isArtistOnly(): boolean {
    const { albumName, artistName, genreNames, moodNames, name } = this
    return artistName !== '' && !name && !albumName && genreNames.length === 0 && moodNames.length === 0
  }

  get asksForTopSongs(): boolean {
    const { isTopSongsOfArtist, sortOrder, topSongsCount } = this
    return (
      sortOrder === 'popular' || sortOrder === 'best' || topSongsCount !== undefined || isTopSongsOfArtist
    )
  }

  get releaseEnd(): ReleaseEnd | undefined {
    return this.sortOrder === 'newest' || this.sortOrder === 'oldest' ? this.sortOrder : undefined
  }

  /** The name was a phrase, which is now said by the fields. */
  filterInsteadOfName(rest = ''): void {
    this.nameBeforeFilter = this.name
    this.name = rest
  }

  /** It was a name after all. False where there was no phrase. */
  nameInsteadOfFilter(): boolean {
    if (this.nameBeforeFilter === undefined) return false
    this.name = this.nameBeforeFilter
    this.albumKind = undefined
    this.mostPlayed = undefined
    this.isFavorites = false
    this.isHiRes = false
    return true
  }
}
