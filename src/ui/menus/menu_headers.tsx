/*
 * Builds the row that heads a menu, with one builder in `headerOf` for each kind of object. Every
 * builder ends in `header`, which turns the row into a menu item. Most rows are the ones lists
 * use, with taps and nested menus switched off; compositions, genres, stations and mixes share
 * NamedRow instead. `plainly` stands between some rows and `header` and hands an empty badge set
 * down the tree.
 */
import type { ReactNode } from 'react'
import { BodyText } from '#src/design_system/controls/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { mixImageUri, mixTitle } from '#src/library/display/mix_texts.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Composition } from '#src/library/objects/composition.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { Genre } from '#src/records/genre_records.ts'
import type { Station } from '#src/records/live_radio.ts'
import type { Mix } from '#src/records/mix_records.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { albumBadgeSetConfigKey } from '#src/ui/objects/album_badge_set.tsx'
import { AlbumRow } from '#src/ui/objects/album_row.tsx'
import { ArtistRow } from '#src/ui/objects/artist_row.tsx'
import { TarnEditorialPlaylistRow } from '#src/ui/objects/editorial_playlists.tsx'
import { GenericDetailItemRow } from '#src/ui/objects/generic_detail_item_row.tsx'
import { LiveShowRow } from '#src/ui/objects/live_shows.tsx'
import { PlaylistRow } from '#src/ui/objects/playlist_row.tsx'
import { TagRow } from '#src/ui/objects/tag_views.tsx'
import { TracksRow } from '#src/ui/objects/track_result_sections.tsx'
import { TrackRow } from '#src/ui/objects/track_row.tsx'
import { UriImage } from '#src/ui/scaffold/uri_image.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { header } from './common_list_menu_items.tsx'
import type { ListMenuItem } from './list_menu.tsx'

/** The row only shows what the menu is about. */
const only = { isInteractive: false, useContextMenu: false } as const
/**
 * Named after the prop that most of the rows take, so that it goes in by shorthand; ArtistRow gets
 * the same colour as `textColorId`.
 */
const textStandardColorId = colorIds.primaryText
/**
 * One object for all headers, so the inherited value keeps its identity from one render to the
 * next.
 */
const noBadges = { includedBadgeTypes: new Set<never>() }

/**
 * The badge set is inherited rather than passed as a prop, so it reaches whatever reads the key at
 * any depth below the row.
 */
const plainly = (row: ReactNode): ListMenuItem =>
  header(
    <Inherited of={albumBadgeSetConfigKey} value={noBadges}>
      {row}
    </Inherited>,
  )

/**
 * Without a name the title is an empty text. `detail` and `imageUri` are tested for truth, so an
 * empty string counts as none, just as undefined does.
 */
interface NamedRowProps {
  name: string | undefined
  detail?: string | undefined
  imageUri?: string | undefined
}

/**
 * A component and not a plain function because it calls `useCore`: the builders below run outside
 * rendering, where hooks can't be used.
 */
function NamedRow({ name, detail, imageUri }: NamedRowProps) {
  const core = useCore()
  // `overflow` clips the picture to the rounded corners; equal sides fit the 1by1 picture asked
  // for below.
  const style = { width: 64, height: 64, borderRadius: 8, overflow: 'hidden' } as const
  return (
    <GenericDetailItemRow
      {...only}
      image={imageUri && <UriImage core={core} uri={imageUri} aspectRatio="1by1" style={style} />}
      onTap={() => {}}
    >
      <BodyText bodyTextType="bodyText1" highlightValue>
        {name ?? ''}
      </BodyText>
      {detail && (
        <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText}>
          {detail}
        </BodyText>
      )}
    </GenericDetailItemRow>
  )
}

/** Shows at the top of a menu what it is about. */
export const headerOf = {
  album: (album: Album) =>
    plainly(<AlbumRow {...only} {...{ album, textStandardColorId }} showDownloadIcon={false} />),
  liveShow: (show: Album) => plainly(<LiveShowRow {...only} {...{ show, textStandardColorId }} />),
  // Only the id goes on, so the row has to find the track by itself.
  track: ({ id }: Track) =>
    plainly(<TrackRow {...only} {...{ textStandardColorId }} trackId={id} enablePlayingIndicator={false} />),
  tracks: (tracks: readonly Track[]) => plainly(<TracksRow {...only} tracks={tracks} />),
  artist: (artist: Artist) =>
    header(<ArtistRow {...only} artist={artist} textColorId={textStandardColorId} />),
  // Playlists with `fromKkbox` set take the editorial row. Naming `headerOf` inside itself works
  // because the lookup waits until the builder is called.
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
  // Composers A and B give the detail "A, B"; with no composers the join gives an empty string,
  // and NamedRow leaves the line out. The texts are read here once, so the header doesn't follow
  // later changes of the state.
  composition: ({ state }: Composition) =>
    header(
      <NamedRow
        name={state.title}
        detail={state.composers.map(({ name }) => name).join(', ')}
        imageUri={state.imageUri}
      />,
    ),
  // Falls back to `name` only where `localizedName` is null or undefined.
  genre: ({ name, localizedName, imageUri }: Genre) =>
    header(<NamedRow name={localizedName ?? name} imageUri={imageUri} />),
  station: ({ name, location, imageUri }: Station) =>
    header(<NamedRow name={name} detail={location} imageUri={imageUri} />),
  mix: (mix: Mix) => header(<NamedRow name={mixTitle(mix)} imageUri={mixImageUri(mix)} />),
}
