/*
 * Draws the row that tells what a box of picks grew from: an image, a prefix line and a name.
 * seedOf reduces the box to a kind and an id, DailyPicksHeader has the matching object loaded by
 * CoreObjectWidget, and both the artist and the album branch end in DailyPicksHeaderRow, which
 * does the layout, the colours and the presses. While an object loads, or when a box has no seed,
 * a blank as high as the image is drawn.
 */
import type { ReactNode } from 'react'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { reported } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Album } from '#src/library/objects/album.ts'
import type { DailyPicksBox } from '#src/server_answers/sections/home_sections.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { AlbumMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { AlbumImage } from '#src/ui/objects/albums/album_image.tsx'
import { ArtistImage } from '#src/ui/objects/artists/artist_image.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { isNewRelease, stripEntityLinks } from './daily_picks_treatment.ts'

/** On the dark band above the cards, or on a page. */
export type DailyPicksHeaderPlacement = 'onBand' | 'onPage'

/**
 * For newReleaseArtist the id is that of an album, not of an artist: the artist is known only once
 * that album is loaded. Look at the kind before handing the id on.
 */
type Seed = { readonly kind: 'artist' | 'newReleaseArtist' | 'album'; readonly id: string }

/** What the picks grew from. */
function seedOf(box: DailyPicksBox): Seed | undefined {
  // The order decides: a seed artist wins over everything, then comes a new release, then a plain
  // seed album. A new release without seedAlbum takes the first of its albums, so with the albums
  // x and y it gives newReleaseArtist with the id of x. If nothing fits, the result is undefined.
  const { seedArtist, seedAlbum, albums } = box
  if (seedArtist) return { kind: 'artist', id: seedArtist.artistId }
  const newAlbum = isNewRelease(box) ? (seedAlbum ?? albums[0]) : undefined
  if (newAlbum) return { kind: 'newReleaseArtist', id: newAlbum.albumId }
  return seedAlbum && { kind: 'album', id: seedAlbum.albumId }
}

/**
 * Follows the same rules as the header itself, so a caller that asks first can leave the header
 * out instead of getting the blank.
 */
export const namesSeedOf = (box: DailyPicksBox): boolean => seedOf(box) !== undefined

interface HeaderProps {
  placement: DailyPicksHeaderPlacement
}

const imageSize = 38
const Empty = () => <View style={{ height: imageSize }} />

/** Says because of whom or what these albums were picked. */
export function DailyPicksHeader({ box, placement }: HeaderProps & { box: DailyPicksBox }) {
  const seed = seedOf(box)
  if (!seed) return <Empty />
  if (seed.kind === 'artist') return <ArtistHeader artistId={seed.id} placement={placement} />
  return (
    <CoreObjectWidget
      type="album"
      objectId={seed.id}
      loadingBuilder={Empty}
      builder={album => {
        // The first main artist stands for a new release. The list is empty for a plain album seed
        // and may be so for a release too; artist is then undefined and the album is shown
        // instead.
        const [artist] = seed.kind === 'newReleaseArtist' ? album.mainArtists : []
        return artist ? (
          <ArtistRow {...artist} placement={placement} />
        ) : (
          <AlbumHeader album={album} placement={placement} />
        )
      }}
    />
  )
}

const ArtistHeader = ({ artistId, placement }: HeaderProps & { artistId: string }) => (
  <CoreObjectWidget
    type="artist"
    objectId={artistId}
    loadingBuilder={Empty}
    builder={({ state: { name, isNameOnly } }) => (
      <ArtistRow artistId={artistId} name={name} isNameOnly={isNameOnly} placement={placement} />
    )}
  />
)

/**
 * An artist that isNameOnly gets no onTap, so no artist page is opened for it.
 */
function ArtistRow({
  artistId,
  name,
  isNameOnly,
  placement,
}: HeaderProps & { artistId: string; name: string; isNameOnly: boolean }) {
  const context = useViewContext()
  return (
    <DailyPicksHeaderRow
      image={<ArtistImage artistId={artistId} shape="circular" size={imageSize} compactInitials />}
      text={name}
      onTap={isNameOnly ? undefined : () => Navigate.artistPage(context, artistId)}
      placement={placement}
    />
  )
}

function AlbumHeader({ album, placement }: HeaderProps & { album: Album }) {
  const context = useViewContext()
  const s = useS()
  return (
    <DailyPicksHeaderRow
      image={<AlbumImage album={album} size={imageSize} />}
      text={s.dailyPicksHeaderSource(album.title, stripEntityLinks(album.albumArtist))}
      onTap={() => Navigate.albumPage(context, album.id)}
      onLongPress={() => AlbumMenu.show(context, album)}
      placement={placement}
    />
  )
}

interface DailyPicksHeaderRowProps extends HeaderProps {
  image: ReactNode
  text: string
  onTap?: (() => void) | undefined
  onLongPress?: () => void
}

/**
 * Whether onTap is given also decides the test id, the role and the focus: without it the row is
 * plain text. The label joins prefix and text for screen readers, and the two visible texts are
 * hidden from them so that nothing is read twice.
 */
function DailyPicksHeaderRow({ image, text, onTap, onLongPress, placement }: DailyPicksHeaderRowProps) {
  const context = useViewContext()
  const s = useS()
  const { pageMargin } = useAppUiConfiguration()
  const colorId = placement === 'onBand' ? colorIds.white : colorIds.title
  // Without an act this is undefined, so Pressable gets no handler at all rather than one that
  // does nothing.
  const press = (what: string, act: (() => void) | undefined) =>
    act && reported(context, 'Daily picks header', what, act)
  return (
    <Pressable
      ref={context.ref}
      testID={onTap && 'dailypicks_header'}
      accessibilityRole={onTap ? 'button' : 'text'}
      accessibilityLabel={`${s.dailyPicksHeaderPrefix} ${text}`}
      focusable={onTap !== undefined}
      onPress={press('pressed', onTap)}
      onLongPress={press('long pressed', onLongPress)}
      style={{
        height: 70,
        flexDirection: 'row',
        alignItems: 'center',
        gap: 8,
        paddingHorizontal: placement === 'onBand' ? 16 : pageMargin,
      }}
    >
      <View style={{ width: imageSize, height: imageSize }}>{image}</View>
      <View accessibilityHidden style={{ flex: 1 }}>
        <BodyText
          bodyTextType="bodyText3"
          colorId={colorId}
          wrapText={false}
          overflowType="ellipsis"
          automationId="dailypicks_header_title"
        >
          {s.dailyPicksHeaderPrefix}
        </BodyText>
        <BodyText
          bodyTextType="bodyText2"
          highlightValue
          colorId={colorId}
          maxTextLines={2}
          overflowType="ellipsis"
          automationId="dailypicks_header_subtitle"
        >
          {text}
        </BodyText>
      </View>
    </Pressable>
  )
}
