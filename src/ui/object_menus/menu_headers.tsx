import type { ReactNode } from 'react'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Composition } from '#src/library/objects/composition.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { Genre } from '#src/records/genre_records.ts'
import type { Station } from '#src/records/live_radio.ts'
import type { Mix } from '#src/records/mix_records.ts'
import { header } from '#src/ui/menus/common_list_menu_items.tsx'
import type { ListMenuItem } from '#src/ui/menus/list_menu.tsx'
import { BadgeScope } from '#src/ui/objects/album_badge_set.tsx'
import { AlbumRow } from '#src/ui/objects/albums/album_row.tsx'
import { ArtistRow } from '#src/ui/objects/artists/artist_row.tsx'
import { CompositionRow } from '#src/ui/objects/compositions/composition_row.tsx'
import { GenreRow } from '#src/ui/objects/discoveries/genre_views.tsx'
import { MixRow } from '#src/ui/objects/discoveries/mix_views.tsx'
import { StationRow } from '#src/ui/objects/discoveries/station_views.tsx'
import { TarnEditorialPlaylistRow } from '#src/ui/objects/playlists/editorial_playlists.tsx'
import { PlaylistRow } from '#src/ui/objects/playlists/playlist_row.tsx'
import { LiveShowRow } from '#src/ui/objects/shows/live_shows.tsx'
import { TagRow } from '#src/ui/objects/tag_views.tsx'
import { TracksRow } from '#src/ui/objects/tracks/track_result_sections.tsx'
import { TrackRow } from '#src/ui/objects/tracks/track_row.tsx'

/** The row only shows what the menu is about. */
const only = { isInteractive: false, useContextMenu: false } as const
const textStandardColorId = colorIds.primaryText

const plainly = (row: ReactNode): ListMenuItem => header(<BadgeScope of="nothing">{row}</BadgeScope>)

/** Shows at the top of a menu what it is about. */
export const headerOf = {
  album: (album: Album) =>
    plainly(<AlbumRow {...only} {...{ album, textStandardColorId }} showDownloadIcon={false} />),
  liveShow: (show: Album) => plainly(<LiveShowRow {...only} {...{ show, textStandardColorId }} />),
  track: ({ id }: Track) =>
    plainly(<TrackRow {...only} {...{ textStandardColorId }} trackId={id} enablePlayingIndicator={false} />),
  tracks: (tracks: readonly Track[]) => plainly(<TracksRow {...only} tracks={tracks} />),
  artist: (artist: Artist) =>
    header(<ArtistRow {...only} artist={artist} textColorId={textStandardColorId} />),
  playlist: (playlist: Playlist) =>
    playlist.fromKkbox
      ? headerOf.tarnEditorialPlaylist(playlist)
      : plainly(
          <PlaylistRow
            {...only}
            playlist={playlist}
            showDownloadIcon={false}
            parentFolderIndicator="inlineWithSummary"
          />,
        ),
  tarnEditorialPlaylist: ({ data }: Playlist) =>
    plainly(<TarnEditorialPlaylistRow {...only} {...{ textStandardColorId }} playlist={data} />),
  tag: (tag: Tag) => header(<TagRow {...only} {...{ tag, textStandardColorId }} />),
  composition: ({ id }: Composition) =>
    header(<CompositionRow {...only} compositionId={id} additionalDetailType="composer" />),
  genre: (genre: Genre) => header(<GenreRow {...only} genre={genre} />),
  station: (station: Station) => header(<StationRow {...only} station={station} useFixedWidth={false} />),
  mix: (mix: Mix) => header(<MixRow mix={mix} />),
}
