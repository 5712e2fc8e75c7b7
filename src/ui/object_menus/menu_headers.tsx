/*
 * Makes the entry at the top of a menu that shows which thing the menu is about. Each kind of
 * thing has a builder that draws its usual row with taps and context menu switched off where the
 * row takes such flags, and wraps it as a header entry. Kinds that the common row lookup knows go
 * through one generic function; the others name their row themselves.
 */
import type { ReactNode } from 'react'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { Mix } from '#src/records/mix_records.ts'
import type { ListedObjectType } from '#src/records/model_object_type.ts'
import { header } from '#src/ui/menus/common_list_menu_items.tsx'
import type { ListMenuItem } from '#src/ui/menus/list_menu.tsx'
import { BadgeScope } from '#src/ui/objects/album_badge_set.tsx'
import { MixRow } from '#src/ui/objects/discoveries/mix_views.tsx'
import { type ListedThings, rowOf } from '#src/ui/objects/object_kinds.tsx'
import { TarnEditorialPlaylistRow } from '#src/ui/objects/playlists/editorial_playlists.tsx'
import { PlaylistRow } from '#src/ui/objects/playlists/playlist_row.tsx'
import { LiveShowRow } from '#src/ui/objects/shows/live_shows.tsx'
import { TagRow } from '#src/ui/objects/tag_views.tsx'
import { TracksRow } from '#src/ui/objects/tracks/track_result_sections.tsx'
import { TrackRow } from '#src/ui/objects/tracks/track_row.tsx'

/** The row only shows what the menu is about. */
const only = { isInteractive: false, useContextMenu: false } as const
/**
 * Named like the property of the rows, so that it can be spread into them in shorthand.
 */
const textStandardColorId = colorIds.primaryText

/**
 * The scope of "nothing" goes around the row, so it applies to whatever badges the row would look
 * up there. Tags and mixes go straight to the header without it.
 */
const plainly = (row: ReactNode): ListMenuItem => header(<BadgeScope of="nothing">{row}</BadgeScope>)

/**
 * Taking the type first ties the thing to it: rowOfKind('album') gives a function that accepts
 * only what is listed as an album.
 */
const rowOfKind =
  <Type extends ListedObjectType>(type: Type) =>
  (thing: ListedThings[Type]) =>
    plainly(rowOf(type, thing, only))

/** Shows at the top of a menu what it is about. */
export const headerOf = {
  album: rowOfKind('album'),
  artist: rowOfKind('artist'),
  composition: rowOfKind('composition'),
  genre: rowOfKind('genre'),
  station: rowOfKind('station'),
  // Takes an Album, as shows are albums, but draws the row for shows.
  liveShow: (show: Album) => plainly(<LiveShowRow {...only} show={show} />),
  // Passes on only the id, and the row finds the track by it.
  track: ({ id }: Track) =>
    plainly(<TrackRow {...only} {...{ textStandardColorId }} trackId={id} enablePlayingIndicator={false} />),
  tracks: (tracks: readonly Track[]) => plainly(<TracksRow {...only} tracks={tracks} />),
  // Playlists with this flag are handed to the editorial builder. Naming headerOf inside itself
  // works because the function runs only after the object is complete.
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
  // This row wants the plain data, not the Playlist around it.
  tarnEditorialPlaylist: ({ data }: Playlist) =>
    plainly(<TarnEditorialPlaylistRow {...only} {...{ textStandardColorId }} playlist={data} />),
  tag: (tag: Tag) => header(<TagRow {...only} {...{ tag, textStandardColorId }} />),
  mix: (mix: Mix) => header(<MixRow mix={mix} />),
}
