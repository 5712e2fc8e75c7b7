import type { Album } from '#src/library/objects/album.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Composition } from '#src/library/objects/composition.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'
import type { Genre } from '#src/records/genre_records.ts'
import type { Station } from '#src/records/live_radio.ts'
import type { Mix } from '#src/records/mix_records.ts'
import type { TrackCredit } from '#src/records/track_records.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import type { Navigator } from '#toolkit/views/navigator.tsx'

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
  /** The album on whose page the track stands, and whom that names for it. */
  fromAlbumId?: string | undefined
  overrideCredits?: readonly TrackCredit[] | undefined
  /** The playlist on whose page it stands, and which of its lines it is. */
  withinPlaylistId?: string | undefined
  playlistItem?: PlaylistItem | undefined
  /** Where pages open that the menu leads to. */
  navigator?: Navigator | undefined
  /** Told that such a page opens. */
  onNavigation?: (() => void) | undefined
}

/** Of several tracks at once, such as the parts of a work. */
export const TracksMenu = {
  show(_context: ViewContext, _tracks: readonly Track[], _options: TracksMenuOptions = {}): void {},
}

export interface TracksMenuOptions {
  fromAlbumId?: string | undefined
  /** The composition on whose page the recording stands that they are. */
  fromCompositionId?: string | undefined
}

export const LiveShowTrackMenu = {
  show(
    _context: ViewContext,
    _track: Track,
    _options: Pick<TrackMenuOptions, 'navigator' | 'onNavigation'> = {},
  ): void {},
}

export const CompositionMenu = {
  show(_context: ViewContext, _composition: Composition): void {},
}

/** The other versions of a disc, which is an album of its own. */
export const AlbumDiscVersionsDrawer = {
  show(_context: ViewContext, _albumId: string): void {},
}

export const ArtistMenu = {
  show(_context: ViewContext, _artist: Artist, _options: ArtistMenuOptions = {}): void {},
}

export interface ArtistMenuOptions {
  withinTag?: Tag | undefined
}

export const GenreMenu = {
  show(_context: ViewContext, _genre: Genre): void {},
}

export const StationMenu = {
  show(_context: ViewContext, _station: Station): void {},
}

export const DailyMixMenu = {
  show(_context: ViewContext, _mix: Mix): void {},
}

/** All ways to play something. */
export const PlayMenu = {
  show(_context: ViewContext, _object: Album | Artist | Track, _tracks: readonly Track[]): void {},
}
