/*
 * Draws artists as round or square tiles and lines them up in carousels under a heading. A
 * carousel is given ids, and takes the height, width and builder that belong to its tile type. The
 * round tile hands its id on to the picture and to the caption separately, whereas the square one
 * resolves the artist once and shares it with both. Names are followed as state, so that a caption
 * keeps up with its artist. Search results and recommendations only choose the ids, the title and
 * the subtitles.
 */
import type { ReactNode } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint, UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { ArtistWithExtras } from '#src/records/artist_records.ts'
import type { ArtistId } from '#src/records/object_id.ts'
import type { ArtistsSearchResults } from '#src/server_answers/search_records.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { ArtistMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { compactTileCaptionsKey } from '#src/ui/sections/compact_tile_captions.ts'
import { Section, type SectionProps } from '#src/ui/sections/section.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { CarouselTile, type CarouselTileOptions } from '../carousel_tile.tsx'
import { CoreObjectWidget } from '../core_object_widget.tsx'
import { withObject } from '../with_object.ts'
import { ArtistImage, ArtistImageBlankPlaceholder } from './artist_image.tsx'

/** Of one of whom only the name is known, there is neither a page nor a menu. */
export const artistActions = {
  // The flag is read when the tap comes and not when the tile is drawn, so what counts is what is
  // known about the artist by then.
  open(context: ViewContext, { id, state }: Artist): void {
    if (!state.isNameOnly) Navigate.artistPage(context, id)
  },
  showMenu(context: ViewContext, artist: Artist): void {
    if (!artist.state.isNameOnly) ArtistMenu.show(context, artist)
  },
}

/**
 * The inherited options, such as the size, go on to CarouselTile as they are; only the automation
 * id is taken out as well, to get a default and to name the parts of the caption.
 */
export interface ArtistTileProps extends CarouselTileOptions {
  /**
   * The id is enough: the artist need not be loaded when the tile is built.
   */
  artistId: string
  /** Whether to ask the server for an artist whom the phone doesn't know. */
  fetchOnDemand?: boolean | undefined
  /** Under the name, such as what the artist did on an album. */
  subtitle?: string | undefined
  /**
   * Without effect where captions are compact, for there each text keeps to one line.
   */
  subtitleMaxLines?: number
  /** In place of opening the artist's page. */
  onTap?: ((context: ViewContext) => void) | undefined
}

/** An artist among others, as a round picture. One of whom only the name is known leads nowhere. */
export function ArtistTile({
  artistId,
  fetchOnDemand,
  subtitle,
  subtitleMaxLines,
  onTap,
  automationId = 'artist_tile',
  ...tile
}: ArtistTileProps) {
  // Needed for the two gestures, which look the artist up by id when they happen.
  const core = useCore()
  const s = useS()
  // Read without being taken out of the options, as CarouselTile needs it too. Half of it as
  // radius makes the highlight a circle: 75 for a size of 150.
  const { size } = tile
  // Works from the id, unlike artistActions.open, because the artist may not be cached yet. In
  // that case the optional chain gives undefined and the page opens; only a cached artist with the
  // flag set holds the tap back. An onTap from outside replaces this whole function, and with it
  // the check.
  const open = (context: ViewContext) => {
    if (!core.objects.cached('artist', artistId)?.state.isNameOnly) Navigate.artistPage(context, artistId)
  }
  return (
    <CarouselTile
      {...tile}
      automationId={automationId}
      typeText={s.artist}
      itemDescription={`Artist tile (${artistId})`}
      captionAlignment="center"
      highlightOverlayShape={{ borderRadius: size / 2 }}
      image={
        <ArtistImage
          artistId={artistId}
          fetchOnDemand={fetchOnDemand}
          shape="circular"
          size={size}
          placeholderCacheUse="forceAnyPlaceholder"
          fadeInErrorContent
        />
      }
      caption={
        <CoreObjectWidget
          type="artist"
          objectId={artistId}
          fetchOnDemand={fetchOnDemand}
          builder={artist => (
            <Caption
              artist={artist}
              subtitle={subtitle}
              subtitleMaxLines={subtitleMaxLines}
              automationId={automationId}
            />
          )}
        />
      }
      onTap={onTap ?? open}
      onLongPress={context =>
        withObject(core, 'artist', artistId, artist => artistActions.showMenu(context, artist))
      }
    />
  )
}

interface CaptionProps extends Pick<ArtistTileProps, 'subtitle' | 'subtitleMaxLines' | 'automationId'> {
  artist: Artist
}

/**
 * Hooks need a component to live in, so the builder in ArtistTile returns this one instead of
 * following the name itself.
 */
function Caption({ artist, subtitle, subtitleMaxLines, automationId }: CaptionProps) {
  const name = useStateOf(artist, ({ name }) => name)
  // It is the presence of the inherited value that counts, not what it holds: anything but
  // undefined makes the captions compact.
  const isCompact = useInherited(compactTileCaptionsKey) !== undefined
  // Gives the name and the subtitle the same rule for overflowing. The name asks for 2 lines and
  // gets up to two, or a single one with an ellipsis where captions are compact; there the number
  // passed in is ignored.
  const lines = (most: number | undefined) =>
    isCompact
      ? ({ wrapText: false, overflowType: 'ellipsis' } as const)
      : { maxTextLines: most, overflowType: 'ellipsis' as const }
  return (
    <>
      <BodyText
        {...lines(2)}
        bodyTextType="bodyText2"
        highlightValue
        alignment="center"
        automationId={derivedAutomationId(automationId, 'title')}
        style={{ maxWidth: '100%' }}
      >
        {name}
      </BodyText>
      {subtitle !== undefined && (
        <BodyText
          {...lines(subtitleMaxLines)}
          bodyTextType="bodyText3"
          alignment="center"
          automationId={derivedAutomationId(automationId, 'subtitle')}
          style={{ maxWidth: '100%', paddingTop: 2 }}
        >
          {subtitle}
        </BodyText>
      )}
    </>
  )
}

/**
 * The caption is part of the height: 260 less 62 leaves 198 for the photo. SquareTile draws by
 * these numbers and the carousel reserves room by them, so both have to read them from here.
 */
const squareTile = { width: 332, height: 260, captionHeight: 62 }

export interface SquareArtistTileProps {
  artistId: string
  fetchOnDemand?: boolean | undefined
}

/** An artist as a photo over a band with the name. */
const SquareArtistTile = ({ artistId, fetchOnDemand }: SquareArtistTileProps) => (
  <CoreObjectWidget
    type="artist"
    objectId={artistId}
    fetchOnDemand={fetchOnDemand}
    builder={artist => <SquareTile artist={artist} />}
  />
)

/**
 * Gets the artist already resolved, so the picture needs no second lookup by id and both gestures
 * can go through artistActions, which holds back for one of whom only the name is known.
 */
function SquareTile({ artist }: { artist: Artist }) {
  const name = useStateOf(artist, ({ name }) => name)
  const backgroundColor = useThemeColor(colorIds.card)
  const { width, height, captionHeight } = squareTile
  return (
    <UiLogPointBuilder
      itemDescription={`Artist tile (${artist.id})`}
      builder={context => (
        <InteractionScaler
          automationId="artist_tile"
          accessibilityLabel={name}
          onTap={() => artistActions.open(context, artist)}
          onLongPress={() => artistActions.showMenu(context, artist)}
        >
          <View style={{ width, height, borderRadius: 8, overflow: 'hidden', backgroundColor }}>
            <ArtistImage
              artist={artist}
              shape="rectangular"
              size={width}
              height={height - captionHeight}
              alignment="top"
              compactInitials
              placeholderCacheUse="forceAnyPlaceholder"
              loadingPlaceholder={<ArtistImageBlankPlaceholder />}
              fadeInErrorContent
            />
            <View style={{ height: captionHeight, justifyContent: 'center', paddingHorizontal: 16 }}>
              <SerifHeadingText headingType="heading5" wrapText={false} overflowType="ellipsis">
                {name}
              </SerifHeadingText>
            </View>
          </View>
        </InteractionScaler>
      )}
    />
  )
}

/**
 * What the carousel has to know of a tile before laying it out. The width of a round tile equals
 * the size its builder passes, 150, and the height of 194 leaves 44 beyond the picture for the
 * caption. Change the numbers of one entry together.
 */
const tileTypes = {
  round: {
    height: 194,
    width: 150,
    // The artist's id serves as the key among the tiles, so an id should occur only once in a
    // carousel.
    build: (artistId: string, fetchOnDemand: boolean) => (
      <ArtistTile key={artistId} artistId={artistId} fetchOnDemand={fetchOnDemand} size={150} />
    ),
  },
  square: {
    height: squareTile.height,
    width: squareTile.width,
    build: (artistId: string, fetchOnDemand: boolean) => (
      <SquareArtistTile key={artistId} artistId={artistId} fetchOnDemand={fetchOnDemand} />
    ),
  },
}
/**
 * Taken from the table, so a new entry there is at once a permitted tileType.
 */
export type ArtistTileType = keyof typeof tileTypes

/**
 * The carousel itself is the content of the section, which is why neither children nor tabs can be
 * passed; the other section options go through.
 */
export interface ArtistCarouselProps extends Omit<SectionProps, 'children' | 'tabs'> {
  artists: readonly ArtistId[]
  tileType?: ArtistTileType
  fetchOnDemand?: boolean
  automationId?: string
}

/** Artists under a heading; nothing when there are none. */
export function ArtistCarousel({
  artists,
  tileType = 'round',
  fetchOnDemand = false,
  automationId,
  ...section
}: ArtistCarouselProps) {
  // Leaves before the section is built, since otherwise a heading would stand over an empty row.
  if (artists.length === 0) return null
  const { height, width, build } = tileTypes[tileType]
  return (
    <Section {...section}>
      <Carousel
        height={height}
        itemWidth={width}
        automationId={automationId}
        items={artists.map(({ artistId }) => build(artistId, fetchOnDemand))}
      />
    </Section>
  )
}

export interface ArtistSearchResultsProps {
  results: ArtistsSearchResults
  /** Shows what was found in the library. */
  isLibrary?: boolean
}

/**
 * Shows one of the two lists and never mixes them. If the chosen one is empty, ArtistCarousel
 * draws nothing, heading included.
 */
export const ArtistSearchResults = ({ results, isLibrary = false }: ArtistSearchResultsProps) => (
  <UiLogPoint sectionName="Artist Search Results">
    <ArtistCarousel
      artists={isLibrary ? results.libraryArtists : results.artists}
      title={useS().artists}
      titleAutomationId="search_result_section_title"
    />
  </UiLogPoint>
)

/** Why somebody may like an artist: "If you like A, B and C". */
export const touchstonesText = (s: S, { touchstones = [] }: ArtistWithExtras): string | undefined =>
  touchstones.length > 0
    ? s.ifYouLikeX(GeneralDisplayFormatters.grammaticallyDelimitedStringList(touchstones))
    : undefined

/**
 * The touchstones of each artist become the subtitle of the tile; an artist without them gets
 * undefined, and so no subtitle at all.
 */
export interface RecommendedArtistsProps {
  artists: readonly ArtistWithExtras[]
  title: string
}

/** Artists, and for whom they are. */
export function RecommendedArtists({ artists, title }: RecommendedArtistsProps): ReactNode {
  // Taken once here, because touchstonesText is a plain function called for each artist in the
  // loop. The row below is 240 high, 46 more than round tiles get in ArtistCarousel, since a
  // subtitle of up to three lines may stand under the name.
  const s = useS()
  return (
    <Section title={title}>
      <Carousel
        height={240}
        itemWidth={150}
        items={artists.map(artist => (
          <ArtistTile
            key={artist.artistId}
            artistId={artist.artistId}
            size={150}
            subtitle={touchstonesText(s, artist)}
            subtitleMaxLines={3}
          />
        ))}
      />
    </Section>
  )
}
