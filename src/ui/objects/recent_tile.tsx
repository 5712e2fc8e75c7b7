import { colorIds } from '#src/design_system/themes/colors.ts'
import { TagNotFound } from '#src/library/tags/stored_tags.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { TagManager } from '#src/library/tags/tag_manager.ts'
import type { Recent } from '#src/server_answers/recent.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { albumBadgeTypes } from '#src/ui/navigation/album_badges.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { albumBadgeSetConfigKey } from './album_badge_set.tsx'
import { AlbumTile } from './albums/album_tile.tsx'
import { ArtistTile } from './artists/artist_tiles.tsx'
import { TextTile } from './carousel_tile.tsx'
import { CompositionTile } from './compositions/composition_row.tsx'
import { CoreObjectWidget } from './core_object_widget.tsx'
import { GenreTile } from './discoveries/genre_tile.tsx'
import { StationTile } from './discoveries/station_views.tsx'
import { PlaylistTile } from './playlists/playlist_tile.tsx'
import { LiveShowTile, LiveShowTrackTile } from './shows/live_shows.tsx'
import { TagTile } from './tag_views.tsx'
import { TrackTile } from './tracks/track_tile.tsx'

export type RecentTileContext = 'played' | 'added'

export interface RecentTileProps {
  recent: Recent
  size: number
  /** What the list is of. */
  tileContext: RecentTileContext
  /** Shows the album of a track that comes with one. */
  preferAlbum?: boolean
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

/** It may have been deleted since. */
function findTag(tags: TagManager, tagId: string): Tag | undefined {
  try {
    return tags.getTag(tagId)
  } catch (error) {
    if (error instanceof TagNotFound) return undefined
    throw error
  }
}

/** Something that was played or added of late, as the tile of whatever it is. */
export function RecentTile({ recent, size, tileContext, preferAlbum = false }: RecentTileProps) {
  const { playlistManager, tagManager } = useCore()
  const { track, album, artist, tag, playlist, genre, station, composition } = recent
  const wasAdded = tileContext === 'added'
  if (track && !(preferAlbum && album)) {
    return (
      <Inherited of={albumBadgeSetConfigKey} value={onCovers}>
        <CoreObjectWidget
          type="track"
          objectId={track.trackId}
          fetchOnDemand
          builder={found =>
            found.state.album.showData ? (
              <LiveShowTrackTile track={found} size={size} />
            ) : (
              <TrackTile trackId={found.id} size={size} displayObjectTypeCaption />
            )
          }
        />
      </Inherited>
    )
  }
  if (album) {
    return (
      <CoreObjectWidget
        type="album"
        objectId={album.albumId}
        fetchOnDemand
        builder={({ id, isLiveShow }) =>
          isLiveShow ? (
            <LiveShowTile showId={id} size={size} showDateAdded={wasAdded} />
          ) : (
            <AlbumTile
              albumId={id}
              size={size}
              tileFormat={wasAdded ? 'albumNameAndAttributionAndDateAdded' : 'albumNameAndAttribution'}
            />
          )
        }
      />
    )
  }
  if (artist)
    return <ArtistTile artistId={artist.artistId} size={size} displayObjectTypeCaption fetchOnDemand />
  if (tag) {
    const known = findTag(tagManager, tag.tagId)
    return known ? <TagTile tag={known} size={size} /> : null
  }
  if (playlist) {
    const known = playlistManager.getPlaylist(playlist.playlistId)
    return known ? <PlaylistTile playlist={known} size={size} displayObjectTypeCaption /> : null
  }
  if (genre) {
    return (
      <View style={{ width: size, height: size }}>
        <GenreTile genre={genre} width={size} height={size} />
      </View>
    )
  }
  if (station) return <StationTile station={station} />
  if (composition)
    return <CompositionTile compositionId={composition.compositionId} size={size} displayObjectTypeCaption />
  return <TextTile text="unknown" size={150} />
}
