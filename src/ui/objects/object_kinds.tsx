import type { ReactNode } from 'react'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useTheme } from '#src/design_system/themes/theme.tsx'
import type { S } from '#src/l10n/s.ts'
import { albumBadgeTypes } from '#src/library/display/album_badges.ts'
import { artistSummary } from '#src/library/display/track_texts.ts'
import type { LibraryThings } from '#src/library/kinds/library_kinds.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { Station } from '#src/records/live_radio.ts'
import type { ListedObjectType } from '#src/records/model_object_type.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { albumBadgeSetConfigKey, badgeScopes } from './album_badge_set.tsx'
import { AlbumRow } from './albums/album_row.tsx'
import { AlbumTile } from './albums/album_tile.tsx'
import { ArtistRow } from './artists/artist_row.tsx'
import { ArtistTile } from './artists/artist_tiles.tsx'
import { CompositionRow, CompositionTile } from './compositions/composition_row.tsx'
import { GenreTile } from './discoveries/genre_tile.tsx'
import { GenreRow } from './discoveries/genre_views.tsx'
import { StationRow, StationTile } from './discoveries/station_views.tsx'
import type { DetailItemRowOptions } from './generic_detail_item_row.tsx'
import { PlaylistRow } from './playlists/playlist_row.tsx'
import { PlaylistTile } from './playlists/playlist_tile.tsx'
import { LiveShowRow, LiveShowTile, LiveShowTrackTile } from './shows/live_shows.tsx'
import { TagRow, TagTile } from './tag_views.tsx'
import { TrackRow } from './tracks/track_row.tsx'
import { TrackTile } from './tracks/track_tile.tsx'

/** What lists have side by side, by its kind. */
export interface ListedThings extends Pick<LibraryThings, Exclude<ListedObjectType, 'tag' | 'station'>> {
  tag: Tag
  station: Station
}
export type ListedThing = ListedThings[ListedObjectType]

/** What a list may ask of the row of anything. */
export interface ObjectRowOptions extends DetailItemRowOptions {
  /** Of the name, in place of the row's own. */
  titleKey?: string | undefined
  /** Of what can be on the phone. */
  showDownloadIcon?: boolean | undefined
  /** In place of what it is, for what was added to the library. */
  showDateAdded?: boolean | undefined
  /** Has a track say what it is as long as it can be played. */
  showAnnotation?: boolean | undefined
  /** The tag whose page the row stands on. */
  withinTag?: Tag | undefined
  /** Before it opens or plays. */
  onTap?: (() => void) | undefined
}

export interface ObjectTileOptions {
  size: number
  showDateAdded: boolean
}

interface ObjectKind<Thing> {
  /** "3 albums". */
  counted(s: S): (count: number) => string
  /** By what a search finds it in a list. */
  searchedTexts(thing: Thing): readonly string[]
  row(thing: Thing, options: ObjectRowOptions): ReactNode
  tile(thing: Thing, options: ObjectTileOptions): ReactNode
}

const own = {
  DownloadCompleteAlbumBadge: colorIds.accentDisabled,
  DownloadQueuedAlbumBadge: colorIds.accentDisabled,
  FavoriteAlbumBadge: colorIds.accentDisabled,
  SmartDownloadCompleteAlbumBadge: colorIds.downloaded,
}
/** The badges of tracks lie on their covers. */
const onCovers = {
  colors: { ...Object.fromEntries(albumBadgeTypes.map(type => [type, colorIds.white])), ...own },
}

/** In a light theme these colours would be white on white: badges look as those of albums there. */
function TrackBadges({ children }: { children: ReactNode }) {
  const isLight = useTheme()?.brightnessBias === 'light'
  return (
    <Inherited of={albumBadgeSetConfigKey} value={isLight ? badgeScopes.anything : onCovers}>
      {children}
    </Inherited>
  )
}

/** How each kind is shown, in the order in which lists have them. Its row and its tile know what they open, play and offer. */
export const objectKinds: { readonly [Type in ListedObjectType]: ObjectKind<ListedThings[Type]> } = {
  album: {
    counted: s => s.xAlbums,
    searchedTexts: ({ state }) => [state.title, state.albumArtist],
    row: (album, options) =>
      album.isLiveShow ? (
        <LiveShowRow
          automationId="live_show_row"
          {...options}
          show={album}
          mode={options.showType ? 'viewAll' : 'listenLater'}
        />
      ) : (
        <AlbumRow automationId="album_row" showDownloadIcon={false} {...options} album={album} />
      ),
    tile: ({ id, isLiveShow }, { size, showDateAdded }) =>
      isLiveShow ? (
        <LiveShowTile showId={id} size={size} showDateAdded={showDateAdded} />
      ) : (
        <AlbumTile
          albumId={id}
          size={size}
          tileFormat={showDateAdded ? 'albumNameAndAttributionAndDateAdded' : 'albumNameAndAttribution'}
        />
      ),
  },

  artist: {
    counted: s => s.xArtists,
    searchedTexts: ({ state }) => [state.name],
    row: (artist, options) => <ArtistRow automationId="artist_row" {...options} artist={artist} />,
    tile: ({ id }, { size }) => <ArtistTile artistId={id} size={size} displayObjectTypeCaption />,
  },

  track: {
    counted: s => s.xTracks,
    searchedTexts: ({ state }) => {
      const { title, album } = state
      return [title, album.title, album.albumArtist, ...artistSummary(state).map(({ name }) => name)]
    },
    row: ({ id }, options) => <TrackRow {...options} trackId={id} />,
    tile: (track, { size }) => (
      <TrackBadges>
        {track.state.album.showData ? (
          <LiveShowTrackTile track={track} size={size} />
        ) : (
          <TrackTile trackId={track.id} size={size} displayObjectTypeCaption />
        )}
      </TrackBadges>
    ),
  },

  composition: {
    counted: s => s.xCompositions,
    searchedTexts: ({ state }) => [state.title, ...state.composers.map(({ name }) => name)],
    row: ({ id }, options) => (
      <CompositionRow
        automationId="composition_row"
        {...options}
        compositionId={id}
        additionalDetailType="composer"
      />
    ),
    tile: ({ id }, { size }) => <CompositionTile compositionId={id} size={size} displayObjectTypeCaption />,
  },

  genre: {
    counted: s => s.xGenres,
    searchedTexts: ({ name, localizedName }) => [localizedName ?? name],
    row: (genre, options) => <GenreRow {...options} genre={genre} />,
    tile: (genre, { size }) => (
      <View style={{ width: size, height: size }}>
        <GenreTile genre={genre} width={size} height={size} />
      </View>
    ),
  },

  tag: {
    counted: s => s.xTags,
    searchedTexts: ({ name }) => [name],
    row: (tag, options) => <TagRow {...options} tag={tag} />,
    tile: (tag, { size }) => <TagTile tag={tag} size={size} />,
  },

  playlist: {
    counted: s => s.xPlaylists,
    searchedTexts: ({ name, data }) => [name, data.curatedBy ?? ''],
    row: (playlist, options) => (
      <PlaylistRow automationId="playlist_row" showDownloadIcon={false} {...options} playlist={playlist} />
    ),
    tile: (playlist, { size }) => <PlaylistTile playlist={playlist} size={size} displayObjectTypeCaption />,
  },

  station: {
    counted: s => s.xStations,
    searchedTexts: ({ name, location = '', frequency, band }) => [
      name,
      frequency && band ? `${location}, ${frequency} ${band}` : location,
    ],
    row: (station, options) => <StationRow {...options} station={station} useFixedWidth={false} />,
    tile: station => <StationTile station={station} />,
  },
}

export const listedTypes = Object.keys(objectKinds) as ListedObjectType[]

// By these the compiler sees that a thing is of its kind.

export const searchedTextsOf = <Type extends ListedObjectType>(
  type: Type,
  thing: ListedThings[Type],
): readonly string[] => objectKinds[type].searchedTexts(thing)

export const rowOf = <Type extends ListedObjectType>(
  type: Type,
  thing: ListedThings[Type],
  options: ObjectRowOptions,
): ReactNode => objectKinds[type].row(thing, options)

export const tileOf = <Type extends ListedObjectType>(
  type: Type,
  thing: ListedThings[Type],
  options: ObjectTileOptions,
): ReactNode => objectKinds[type].tile(thing, options)
