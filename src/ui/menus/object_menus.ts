import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

// The menus of library objects, which are still empty: they don't open.

export const AlbumMenu = {
  show(_context: ViewContext, _album: Album, _options: AlbumMenuOptions = {}): void {},
}

export interface AlbumMenuOptions {
  /** Where they are known. */
  tracks?: readonly Track[] | undefined
  /** The tag whose page the album stands on. */
  withinTag?: Tag | undefined
}

export const LiveShowMenu = {
  show(_context: ViewContext, _show: Album, _options: LiveShowMenuOptions = {}): void {},
}

export interface LiveShowMenuOptions {
  /** Whose page the show stands on. */
  fromArtistId?: string | undefined
}

export const TrackMenu = {
  show(_context: ViewContext, _track: Track, _options: TrackMenuOptions = {}): void {},
}

export interface TrackMenuOptions {
  withinTag?: Tag | undefined
}

export const LiveShowTrackMenu = {
  show(_context: ViewContext, _track: Track): void {},
}
