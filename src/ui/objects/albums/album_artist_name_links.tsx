/*
 * Shows artists' names as one text in which some runs are links. AlbumArtistNameLinks and
 * ArtistsCollaborationLinks both turn an album's state into a list of pieces and hand it to
 * ArtistNameLinks. There a piece with an artistId becomes a run that opens the artist's page, and
 * a piece without one stays plain text.
 */
import {
  MultiRunStyledText,
  type MultiRunStyledTextProps,
} from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import {
  artistLinksOfCredit,
  hasArtistLinks,
  markedArtistLinks,
  type NamePiece,
} from '#src/library/display/album_artist_links.ts'
import type { Album } from '#src/library/objects/album.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'

export interface ArtistNameLinksProps {
  pieces: readonly NamePiece[]
  /** One of `textThemeIds`. */
  textThemeId?: string | undefined
  /** Of what isn't a link. */
  colorId?: string
  wrapText?: boolean
  alignment?: MultiRunStyledTextProps['alignment']
  automationId?: string
}

/** A text in which each artist is a link to the artist's page. */
export function ArtistNameLinks({
  pieces,
  textThemeId = textThemeIds.body('bodyText1'),
  colorId = colorIds.title,
  wrapText = true,
  alignment,
  automationId,
}: ArtistNameLinksProps) {
  // Comes before the early return so that the hook runs on each render, with pieces or without.
  const context = useViewContext()
  if (pieces.length === 0) return null
  // Called while rendering, this merely makes the tap handler of one name. On a tap the input is
  // reported first, then the page is opened.
  const open = (name: string, artistId: string) => () => {
    reportInput(context, `AlbumArtistNameLink (${name} / ${artistId})`, 'tap')
    Navigate.artistPage(context, artistId)
  }
  return (
    <MultiRunStyledText
      wrapText={wrapText}
      alignment={alignment}
      maxTextLines={3}
      automationId={automationId}
      styleRunSpecs={pieces.map(({ text, artistId }) =>
        artistId === undefined
          ? { text, textThemeId, colorId }
          : { text, textThemeId, linkThemeId: styleIds.textLink.standard, onTap: open(text, artistId) },
      )}
    />
  )
}

export interface AlbumArtistNameLinksProps {
  album: Album
  /** As the album's page has it, where the server says itself what is a link. */
  albumArtistWithLinks: string | undefined
  textThemeId?: string
}

/** Whom an album is by. */
export function AlbumArtistNameLinks({
  album,
  albumArtistWithLinks,
  textThemeId,
}: AlbumArtistNameLinksProps) {
  const { albumArtist, mainArtists } = useStateOf(album)
  // The server's marked text is used if it holds links. Otherwise the pieces are made from the
  // album's credit and its main artists.
  const pieces = hasArtistLinks(albumArtistWithLinks)
    ? markedArtistLinks(albumArtistWithLinks)
    : artistLinksOfCredit(albumArtist, mainArtists)
  return <ArtistNameLinks pieces={pieces} textThemeId={textThemeId} wrapText={false} />
}

/** Those of an album's artists whom its credit doesn't name, such as the players on a collection. */
export function ArtistsCollaborationLinks({ album }: { album: Album }) {
  const { albumArtist, mainArtists } = useStateOf(album)
  // Plain pieces of the credit put undefined into the set, which does no harm, as it equals no
  // artist's id.
  const named = new Set(artistLinksOfCredit(albumArtist, mainArtists).map(({ artistId }) => artistId))
  // Artists marked isNameOnly are left out even when the credit doesn't name them.
  const others = mainArtists.filter(({ artistId, isNameOnly }) => !isNameOnly && !named.has(artistId))
  // The comma goes before each artist but the first and has no artistId, so it isn't a link: two
  // artists A and B give "A", ", ", "B". If nobody is left, the list is empty and ArtistNameLinks
  // draws nothing.
  const pieces = others.flatMap(({ name: text, artistId }, index) => [
    ...(index > 0 ? [{ text: ', ' }] : []),
    { text, artistId },
  ])
  return <ArtistNameLinks pieces={pieces} automationId="artists_collaboration_links" />
}
