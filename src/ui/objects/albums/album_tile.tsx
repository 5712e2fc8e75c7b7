/*
 * Draws an album as a tile: its cover, and below that a caption whose lines depend on a named
 * format. The tile starts from an id alone, and the cover and the caption each look the album up
 * by it, so neither waits for the other. `formats` turns the name into a small record, from which
 * `Caption` decides on the label, the title's length, the artist and the rating. A value inherited
 * under `compactTileCaptionsKey` overrules the record on the length of the title. A tap needs just
 * the id, whereas a long press has to get hold of the album before its menu can open.
 */
import { RatingIndicator } from '#src/design_system/controls/indicators/rating_displays.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { addedDaysAgoText } from '#src/library/display/added_days_ago.ts'
import { GeneralDisplayValueTranslators } from '#src/library/display/general_display_formatters.ts'
import type { Album, AlbumState } from '#src/library/objects/album.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { AlbumMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { compactTileCaptionsKey } from '#src/ui/sections/compact_tile_captions.ts'
import { useListenable, useStateOf } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { CarouselTile, type CarouselTileOptions } from '../carousel_tile.tsx'
import { CoreObjectWidget } from '../core_object_widget.tsx'
import { withObject } from '../with_object.ts'
import { AlbumImage } from './album_image.tsx'
import { releaseDateText } from './album_row.tsx'

/**
 * A field that is left out means that the line is missing too, except for the title, which is
 * there in all formats and then may take two lines.
 */
interface Format {
  /** Above the title. */
  label?: (s: S, state: AlbumState) => string | undefined
  /** As automation calls it: "album_tile_label" unless told otherwise. */
  labelPart?: 'value'
  isTitleOnOneLine?: boolean
  hasArtist?: boolean
  hasRating?: boolean
}

/**
 * Takes the strings only to fit the signature of `label`. It gives a string in every case, so the
 * formats that use it keep their label element even for an album without a date.
 */
const releaseDate = (_: S, state: AlbumState) => releaseDateText(state)

/** What stands below the covers. */
const formats = {
  albumNameAndAttribution: { hasArtist: true },
  albumDateNameAndAttribution: { label: releaseDate, isTitleOnOneLine: true, hasArtist: true },
  albumNameAndAttributionAndDateAdded: {
    label: (s, { importDate }) => addedDaysAgoText(s, importDate),
    labelPart: 'value',
    hasArtist: true,
  },
  albumNameAndDate: { label: releaseDate },
  albumTypeAndNameAndDate: {
    // The filter drops an empty date together with its dot: "Album • July 4, 2019", but just
    // "Album" when there is no date.
    label: (s, state) => [s.album, releaseDateText(state)].filter(Boolean).join(' • '),
  },
  detail: { label: releaseDate, hasArtist: true, hasRating: true },
} satisfies Record<string, Format>
/**
 * `satisfies` checks the table without widening its keys, so this union follows it: an entry added
 * there is a valid `tileFormat` at once.
 */
export type AlbumTileFormat = keyof typeof formats

export interface AlbumTileProps extends CarouselTileOptions {
  albumId: string
  tileFormat: AlbumTileFormat
  /** Of the title and the artist; not in the detailed format. */
  captionColorId?: string | undefined
  /** Whether to ask the server for an album that the phone doesn't know. */
  fetchOnDemand?: boolean | undefined
}

/** An album among others, as its cover. */
export function AlbumTile({
  albumId,
  tileFormat,
  captionColorId,
  fetchOnDemand,
  automationId = 'album_tile',
  ...tile
}: AlbumTileProps) {
  // For the long press, which looks the album up when it happens rather than while drawing.
  const core = useCore()
  const s = useS()
  // `tile.size` is both the edge of the cover and the width of the caption, so the texts end where
  // the picture does.
  return (
    <CarouselTile
      {...tile}
      automationId={automationId}
      typeText={s.album}
      itemDescription={`Album tile (${albumId})`}
      image={
        <AlbumImage
          albumId={albumId}
          size={tile.size}
          resCacheLookupType="tryHigherResImage"
          badgeDisplayRow="both"
          badgeInset={8}
          dropShadow
        />
      }
      caption={
        <CoreObjectWidget
          type="album"
          objectId={albumId}
          fetchOnDemand={fetchOnDemand}
          builder={album => (
            <Caption
              album={album}
              format={formats[tileFormat]}
              colorId={tileFormat === 'detail' ? undefined : captionColorId}
              width={tile.size}
            />
          )}
        />
      }
      onTap={context => Navigate.albumPage(context, albumId)}
      onLongPress={context => withObject(core, 'album', albumId, album => AlbumMenu.show(context, album))}
    />
  )
}

interface CaptionProps {
  album: Album
  format: Format
  /**
   * `undefined` picks the color of section titles, by way of the default in `Caption`; the
   * detailed format relies on that.
   */
  colorId: string | undefined
  width: number
}

function Caption({ album, format, colorId = colorIds.sectionTitle, width }: CaptionProps) {
  const s = useS()
  const state = useStateOf(album)
  // A number of lines and not a flag; `undefined` means that nothing above the tile has asked for
  // compact captions.
  const compactLines = useInherited(compactTileCaptionsKey)
  // Only `undefined` leaves the label out below. An empty string still draws its element, with the
  // margin.
  const label = format.label?.(s, state)
  // The inherited number goes first: if it is 1, even a format with room for two lines gets one.
  // Without it, `isTitleOnOneLine` gives 1 and anything else 2. The title wraps only when the
  // result is above 1.
  const titleLines = compactLines ?? (format.isTitleOnOneLine ? 1 : 2)
  // A title of two lines in an ordinary section is clipped, all others end in dots. The artist has
  // a rule of its own: it fades, unless the captions are compact.
  const hasDots = compactLines !== undefined || format.isTitleOnOneLine
  return (
    <View style={{ width, overflow: 'hidden' }}>
      {label !== undefined && (
        <BodyText
          bodyTextType="bodyText3"
          colorId={colorIds.caption}
          wrapText={false}
          overflowType="ellipsis"
          automationId={`album_tile_${format.labelPart ?? 'label'}`}
          style={{ marginBottom: format.hasRating ? 0 : 4 }}
        >
          {label}
        </BodyText>
      )}
      <BodyText
        bodyTextType="bodyText2"
        highlightValue
        colorId={colorId}
        wrapText={titleLines > 1}
        maxTextLines={titleLines}
        overflowType={hasDots ? 'ellipsis' : 'clip'}
        automationId="album_tile_title"
        style={{ marginBottom: format.hasArtist ? 2 : 0 }}
      >
        {state.title}
      </BodyText>
      {format.hasArtist && (
        <BodyText
          bodyTextType="bodyText2"
          colorId={colorId}
          wrapText={false}
          overflowType={compactLines === undefined ? 'fade' : 'ellipsis'}
          automationId="album_tile_artist"
        >
          {state.albumArtist}
        </BodyText>
      )}
      {format.hasRating && <Rating album={album} />}
    </View>
  )
}

/**
 * Kept apart from `Caption` so that only formats with a rating listen to the album for it, as a
 * hook can't be called conditionally. The rating comes from the object itself, hence the
 * listening. An album that the user hasn't rated shows 0, since there is no page rating here to
 * fall back on as in `AlbumRating`.
 */
function Rating({ album }: { album: Album }) {
  useListenable(album)
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center' }}>
      <BodyText bodyTextType="bodyText3" colorId={colorIds.caption} style={{ marginHorizontal: 5 }}>
        |
      </BodyText>
      <RatingIndicator
        rating={GeneralDisplayValueTranslators.ratingValueToUiRatingMagnitude(album.rating ?? 0)}
      />
    </View>
  )
}
