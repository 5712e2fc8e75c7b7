import type { Album } from '#src/library/objects/album.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Composition } from '#src/library/objects/composition.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'
import type { Genre } from '#src/records/genre_records.ts'
import type { Station } from '#src/records/live_radio.ts'
import type { Mix } from '#src/records/mix_records.ts'
import type { ListedObjectType } from '#src/records/model_object_type.ts'
import type { TrackCredit } from '#src/records/track_records.ts'
import { inheritedKey } from '#toolkit/tree/inherited.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { carried } from '#toolkit/views/carried.tsx'
import type { Navigator } from '#toolkit/views/navigator.tsx'

// The menus of library objects, as rows and tiles open them. Menus show rows in turn: what is in them comes from above.

export interface MenuNavigation {
  /** Where pages open that the menu leads to. */
  navigator?: Navigator | undefined
}

export interface MenuWithinTag {
  /** The tag whose page the object stands on. */
  withinTag?: Tag | undefined
}

export interface AlbumMenuOptions extends MenuNavigation, MenuWithinTag {
  /** Where they are known. */
  tracks?: readonly Track[] | undefined
}

export interface LiveShowMenuOptions extends MenuNavigation {
  /** Whose page the show stands on. */
  fromArtistId?: string | undefined
  /** Where they are known. */
  tracks?: readonly Track[] | undefined
}

export interface TracksMenuOptions extends MenuNavigation {
  /** The album on whose page they stand. */
  fromAlbumId?: string | undefined
  /** The composition on whose page the recording stands that they are. */
  fromCompositionId?: string | undefined
}

export interface TrackMenuOptions extends TracksMenuOptions, MenuWithinTag {
  /** Whom the page of the album names for it. */
  overrideCredits?: readonly TrackCredit[] | undefined
  /** The playlist on whose page it stands, and which of its lines it is. */
  withinPlaylist?: Playlist | undefined
  playlistItem?: PlaylistItem | undefined
}

export interface LiveShowTrackMenuOptions extends MenuNavigation {
  /** True unless told otherwise, as on the page of the show. */
  displayGoToShowItem?: boolean | undefined
}

export interface ArtistMenuOptions extends MenuWithinTag {
  /** Under which everybody can give the maker a picture. */
  tarnArtistId?: string | undefined
}

export interface ViewAllTracksMenuOptions {
  title: string
  /** What it is a list of, above the title. */
  superTitle?: string | undefined
}

export interface DailyMixMenuOptions {
  /** Where they are known. */
  trackIds?: readonly string[] | undefined
  /** Whether it can be played from there, as usual. */
  canBePlayed?: boolean | undefined
}

/** What each kind of menu is about, and what may be known besides. */
interface Menus {
  album: [Album, AlbumMenuOptions]
  liveShow: [Album, LiveShowMenuOptions]
  track: [Track, TrackMenuOptions]
  tracks: [readonly Track[], TracksMenuOptions]
  /** All that a page lists. */
  viewAllTracks: [readonly Track[], ViewAllTracksMenuOptions]
  liveShowTrack: [Track, LiveShowTrackMenuOptions]
  composition: [Composition, MenuNavigation]
  artist: [Artist, ArtistMenuOptions]
  genre: [Genre, undefined]
  station: [Station, undefined]
  dailyMix: [Mix, DailyMixMenuOptions]
  playlist: [Playlist, MenuWithinTag]
  /** Of a line whose track nobody has any more. */
  goneTrack: [Playlist, PlaylistItem]
  tarnEditorialPlaylist: [Playlist, undefined]
  tag: [Tag, MenuWithinTag]
  /** What can be done about the download of an object. */
  download: [Album | Playlist, undefined]
  /** Only lists them: those that a download will lack. */
  unavailableTracks: [readonly Track[], undefined]
  /** With its tracks, where they are known; of tracks alone, the first stands for them. */
  play: [Album | Artist | Track | Playlist | Mix | undefined, readonly Track[]]
}
/** Whatever lists show has a menu. */
type MenuKind = ListedObjectType | keyof Menus

export type ObjectMenus = {
  readonly [Kind in MenuKind]: (
    context: ViewContext,
    target: Menus[Kind][0],
    options: Menus[Kind][1] | undefined,
  ) => void
}

/** The main application gives it. Where there is none, no menu opens. */
export const objectMenusKey = carried(inheritedKey<ObjectMenus>('menus of objects'))

const menuOf = <Kind extends MenuKind>(kind: Kind) => ({
  show(context: ViewContext, target: Menus[Kind][0], options?: Menus[Kind][1]): void {
    context.read(objectMenusKey)?.[kind](context, target, options)
  },
})

export const AlbumMenu = menuOf('album')
export const LiveShowMenu = menuOf('liveShow')
export const TrackMenu = menuOf('track')
/** Of several tracks at once, such as the parts of a work. */
export const TracksMenu = menuOf('tracks')
export const ViewAllTracksMenu = menuOf('viewAllTracks')
export const LiveShowTrackMenu = menuOf('liveShowTrack')
export const CompositionMenu = menuOf('composition')
export const ArtistMenu = menuOf('artist')
export const PlaylistMenu = menuOf('playlist')
export const GoneTrackMenu = menuOf('goneTrack')
/** Of a playlist that the maker's editors have written. */
export const TarnEditorialPlaylistMenu = menuOf('tarnEditorialPlaylist')
export const TagMenu = menuOf('tag')
export const GenreMenu = menuOf('genre')
export const StationMenu = menuOf('station')
export const DailyMixMenu = menuOf('dailyMix')
export const DownloadMenu = menuOf('download')
export const UnavailableTracksDrawer = menuOf('unavailableTracks')
/** All ways to play something. */
export const PlayMenu = menuOf('play')
