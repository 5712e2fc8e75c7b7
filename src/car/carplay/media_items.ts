import { isEqual } from '#common/equality.ts'

// What the car's screens know of the library. Some classes have the names of library objects, but nothing else of them:
// import this module as a whole, `import * as media from …`.

/** The last one marks artwork whose id is an image's address. */
export type MediaKind = 'album' | 'artist' | 'track' | 'playlist' | 'mix' | 'genre' | 'image'

type Fields<Item> = Omit<Item, 'kind' | 'equals'>

export abstract class MediaItem {
  abstract readonly kind: MediaKind
  /** Of the library object; a genre's name. */
  declare readonly id: string
  declare readonly title: string

  constructor(fields: Fields<MediaItem>) {
    Object.assign(this, fields)
  }

  equals(other: unknown): boolean {
    return other instanceof MediaItem && other.kind === this.kind && isEqual({ ...this }, { ...other })
  }
}

/** An album or an artist stays the same whatever else is told of it. */
abstract class LastingItem extends MediaItem {
  override equals(other: unknown): boolean {
    return (
      other instanceof LastingItem &&
      other.kind === this.kind &&
      other.id === this.id &&
      other.title === this.title
    )
  }
}

export class Album extends LastingItem {
  override readonly kind = 'album'
  declare readonly albumArtist: string
  declare readonly sortKey: string
  declare readonly isPlayable: boolean
  declare readonly isDownloaded: boolean
  declare readonly isExplicit: boolean

  constructor(fields: Fields<Album>) {
    super(fields)
  }
}

export class Artist extends LastingItem {
  override readonly kind = 'artist'
  declare readonly sortKey: string

  constructor(fields: Fields<Artist>) {
    super(fields)
  }
}

export class Track extends MediaItem {
  override readonly kind = 'track'
  declare readonly albumId: string
  declare readonly artistSummary: string
  declare readonly isPlayable: boolean
  declare readonly isDownloaded: boolean
  declare readonly isExplicit: boolean

  constructor(fields: Fields<Track>) {
    super(fields)
  }
}

export class Playlist extends MediaItem {
  override readonly kind = 'playlist'
  declare readonly itemCount: number
  declare readonly isDownloaded: boolean
  declare readonly curatedBy?: string | undefined

  constructor(fields: Fields<Playlist>) {
    super(fields)
  }
}

export class Mix extends MediaItem {
  override readonly kind = 'mix'
  /** Whom it features; may be empty. */
  declare readonly subtitle: string

  constructor(fields: Fields<Mix>) {
    super(fields)
  }
}

export class Genre extends MediaItem {
  override readonly kind = 'genre'
  /** 0 where nobody has counted. */
  declare readonly albumCount: number

  constructor({ albumCount = 0, ...fields }: Omit<Fields<Genre>, 'albumCount'> & { albumCount?: number }) {
    super({ ...fields, albumCount } as Fields<Genre>)
  }
}

/** A title without its article. */
export const sortKeyOf = (title: string): string => title.replace(/^(the|an?)\s+/i, '')

/** The tracks of one disc, or those of one work that follow each other. */
export type PerformanceKind = 'disc' | 'work'

/** A group of an album's tracks under one heading. */
export class Performance {
  readonly title: string
  readonly tracks: readonly Track[]
  readonly kind: PerformanceKind

  constructor(title: string, tracks: readonly Track[], kind: PerformanceKind) {
    this.title = title
    this.tracks = [...tracks]
    this.kind = kind
  }

  toString(): string {
    return `Performance("${this.title}", ${this.tracks.length} tracks)`
  }
}

export interface AlbumDetail {
  readonly album: Album
  readonly performances: readonly Performance[]
}
