/*
 * Draws radio stations as rows and tiles and gathers them in carousels, search results and
 * sections with a button that leads to more; categories get a carousel too. StationRow is the
 * piece that the station carousels share, and they adjust its width, menu button and automation
 * ids through props. The line on place and frequency comes from placeOf, which rows and tiles call
 * with different units. Taps on a station open its page and long presses its menu, both by way of
 * the station record itself.
 */
import type { ReactNode } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { MultiRowScrollView } from '#src/design_system/controls/tiles/tile_grids.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { LiveRadioCategory, Station } from '#src/records/live_radio.ts'
import { usePageMargins } from '#src/ui/layout/page_margin.tsx'
import { HighlightedBrowserBodyText, HighlightedRowTitle } from '#src/ui/lists/highlighted_texts.tsx'
import { StationMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { GenericTileImage } from '#src/ui/pictures/tile_images.tsx'
import { Carousel, TwoRowAttributionCardScrollView } from '#src/ui/scrolling/carousel.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Cover, type CoverProps } from '../albums/album_image.tsx'
import { CarouselTile, type CarouselTileOptions } from '../carousel_tile.tsx'
import { type DetailItemRowOptions, GenericDetailItemRow } from '../generic_detail_item_row.tsx'
import { CategoryTile } from './genre_views.tsx'

/** Where a station comes from, and where on the dial it is: "Boulder, 88.5 FM". */
const placeOf = ({ location, frequency, band }: Station, unit = band): string =>
  [location, frequency && unit && `${frequency} ${unit}`].filter(Boolean).join(', ')

/** In which tiles give the frequency; of other bands they say nothing. */
const units: Readonly<Record<string, string>> = { FM: 'MHz', DAB: 'DAB' }

/**
 * Rows and tiles both put this last, under their texts, and leave it to the badge to decide
 * whether it shows.
 */
export function AdFreeBadge({ station }: { station: Station }) {
  const s = useS()
  const backgroundColor = useThemeColor(colorIds.tint)
  // Compares with false outright, so a station for which the value is missing gets no badge: not
  // knowing about advertising isn't taken as being free of it. The check follows the hooks, which
  // have to run on each render.
  if (station.hasAdvertising !== false) return null
  return (
    <View
      style={{
        alignSelf: 'flex-start',
        marginTop: 2,
        paddingHorizontal: 6,
        paddingVertical: 4,
        backgroundColor,
      }}
    >
      <BodyText bodyTextType="bodyText3">{s.adFree}</BodyText>
    </View>
  )
}

/**
 * With a size the box is a square of that extent; without one it takes the room that its parent
 * has, by flex. Callers may override fit, but the default of contain keeps a wide or tall logo
 * from being cropped.
 */
export interface StationTileImageProps extends Pick<CoverProps, 'fit' | 'placeholderCacheUse' | 'size'> {
  station: Station
}

/** The sign of a station, all of which is seen. */
export const StationTileImage = ({ station, fit = 'contain', ...cover }: StationTileImageProps) => (
  <View
    style={[
      { borderRadius: 8, overflow: 'hidden' },
      cover.size === undefined ? { flex: 1 } : { width: cover.size, height: cover.size },
    ]}
  >
    <Cover
      {...cover}
      fit={fit}
      uri={station.imageUri}
      loadingPlaceholder={null}
      placeholder={
        <GenericTileImage>
          <TarnImage image="stationIcon" style={{ width: '100%', height: '100%', color: '#9a9a9a' }} />
        </GenericTileImage>
      }
    />
  </View>
)

/**
 * As in GenreRow, what the component sets itself comes after the spread and wins over an option of
 * the same name.
 */
export interface StationRowProps extends DetailItemRowOptions {
  station: Station
  /** Of the name, in place of the row's own. */
  titleKey?: string | undefined
  /** Otherwise the texts take the room that there is. */
  useFixedWidth?: boolean
  /** Before its page opens. */
  onTap?: (() => void) | undefined
}

/** A radio station in a list. */
export function StationRow({ station, titleKey, useFixedWidth = true, onTap, ...row }: StationRowProps) {
  // Names the texts after the row, so that a test can tell them apart. The || operator, unlike ??,
  // also replaces an empty id with station_row. A titleKey takes the place of the derived id for
  // the title only; the subtitle keeps its own.
  const part = (name: string) => derivedAutomationId(row.automationId || 'station_row', name)
  // The long press and the menu button both lead here. Carousels turn the button off with
  // useContextMenu, which leaves the long press.
  const showMenu = (context: ViewContext) => StationMenu.show(context, station)
  return (
    <GenericDetailItemRow
      {...row}
      typeText={useS().station}
      detailWidth={useFixedWidth ? 225 : undefined}
      itemDescription={`Live radio row (station name: ${station.name})`}
      image={<StationTileImage station={station} size={64} placeholderCacheUse="forceAnyPlaceholder" />}
      onTap={context => {
        // Runs ahead of the navigation and in addition to it, so a caller can finish its own work
        // before the page changes.
        onTap?.()
        Navigate.stationPage(context, station)
      }}
      onLongPress={showMenu}
      onContextMenuTap={showMenu}
    >
      <HighlightedRowTitle highlightValue text={station.name} automationId={titleKey ?? part('title')} />
      <HighlightedBrowserBodyText
        bodyTextType="bodyText2"
        text={placeOf(station)}
        automationId={part('subtitle')}
      />
      <AdFreeBadge station={station} />
    </GenericDetailItemRow>
  )
}

/** A radio station among others. */
export function StationTile({
  station,
  automationId = 'station_tile',
  size = 145,
}: Partial<CarouselTileOptions> & { station: Station }) {
  // Shared by name and place, which differ in how they are cut: the name stays on one line, the
  // place may take two.
  const text = { bodyTextType: 'bodyText2', colorId: colorIds.sectionTitle } as const
  // For the place below, the tile looks its unit up by band: an FM station reads "Boulder, 88.5
  // MHz", where a row has "Boulder, 88.5 FM". The fallback for other bands must not be undefined,
  // because that would bring back placeOf's default, the band itself, and with it the frequency.
  const part = (name: string) => derivedAutomationId(automationId, name)
  return (
    <CarouselTile
      size={size}
      automationId={automationId}
      typeText={useS().station}
      itemDescription={`Live radio tile (station name: ${station.name})`}
      image={<StationTileImage station={station} size={size} placeholderCacheUse="forceAnyPlaceholder" />}
      caption={
        <>
          <BodyText
            {...text}
            highlightValue
            wrapText={false}
            overflowType="ellipsis"
            automationId={part('title')}
            style={{ maxWidth: '100%' }}
          >
            {station.name}
          </BodyText>
          <BodyText
            {...text}
            maxTextLines={2}
            overflowType="ellipsis"
            automationId={part('subtitle')}
            style={{ maxWidth: '100%' }}
          >
            {placeOf(station, units[station.band ?? ''] ?? '')}
          </BodyText>
          <AdFreeBadge station={station} />
        </>
      }
      onTap={context => Navigate.stationPage(context, station)}
      onLongPress={context => StationMenu.show(context, station)}
    />
  )
}

// — Under a heading —

export interface StationCarouselProps {
  /**
   * Their stationId is the key of each row, so a station should occur only once in the list.
   */
  stations: readonly Station[]
  /** Home has more room for them. */
  isHome?: boolean
  storageId?: string
  /**
   * Applied to each row alike, so all the rows of a carousel share these ids.
   */
  row?: Pick<StationRowProps, 'automationId' | 'titleKey'>
}

/**
 * The item width of 289 equals the 64 of a row's picture plus the 225 that StationRow gives its
 * texts by default, so a change to one of the three calls for a look at the others. The rows go
 * without a menu button.
 */
export const StationCarousel = ({ stations, isHome = false, storageId, row }: StationCarouselProps) => (
  <Carousel
    height={isHome ? 88 : 74}
    itemWidth={289}
    itemSpacing={24}
    storageId={storageId}
    items={stations.map(station => (
      <StationRow key={station.stationId} {...row} station={station} useContextMenu={false} />
    ))}
  />
)

export interface StationSectionProps {
  stations: readonly Station[]
  title: string
}

/**
 * Draws its heading even for an empty list, unlike StationSearchResults, so leaving the section
 * out is up to the caller.
 */
export const StationSection = ({ stations, title }: StationSectionProps) => (
  <Section title={title}>
    <StationCarousel stations={stations} />
  </Section>
)

/** Nothing when none was found. */
export const StationSearchResults = ({ stations }: { stations: readonly Station[] }) => {
  // Read before the check for an empty list, so that the hook runs on each render even if stations
  // turn up later.
  const s = useS()
  if (stations.length === 0) return null
  return (
    <Section
      title={s.liveRadio}
      titleAutomationId="search_result_section_title"
      diagnosticName="Radio Station Search Results"
    >
      <StationCarousel
        stations={stations}
        row={{ automationId: 'search_result_row', titleKey: 'search_result_row_title' }}
      />
    </Section>
  )
}

/**
 * A component, not a helper that returns a button, since it calls a hook and is drawn only under a
 * condition.
 */
const MoreButton = ({ onTap }: { onTap: () => void }): ReactNode => (
  <SecondaryButton sizeCategory="small" onTap={onTap}>
    {inCapitals(useS().more)}
  </SecondaryButton>
)

export interface TwoRowStationCarouselProps extends StationSectionProps {
  /** Whether a button leads to all of them. */
  hasMore?: boolean
}

/**
 * Unlike StationCarousel, this turns off the fixed text width, so the rows take the width that the
 * scroll view gives them. When hasMore is false the heading receives false as its item, which
 * draws nothing.
 */
export function TwoRowStationCarousel({ stations, title, hasMore = false }: TwoRowStationCarouselProps) {
  const context = useViewContext()
  // Hands over the title and the very list shown here, so the page starts from these stations. The
  // button for categories differs: it passes only the id of the parent.
  const more = () => Navigate.viewAllStationsPage(context, { pageTitle: title, stationList: stations })
  return (
    <Section title={title} headerItem={hasMore && <MoreButton onTap={more} />}>
      <TwoRowAttributionCardScrollView>
        {stations.map(station => (
          <StationRow
            key={station.stationId}
            station={station}
            useContextMenu={false}
            useFixedWidth={false}
          />
        ))}
      </TwoRowAttributionCardScrollView>
    </Section>
  )
}

export interface TwoRowCategoryCarouselProps {
  /**
   * They are drawn by CategoryTile without an onTap, so a tap opens the stations of the category.
   */
  categories: readonly LiveRadioCategory[]
  /** The category that they belong to; a button then leads to all of them. */
  parentId?: string | undefined
}

/**
 * The tiles get neither width nor height and fill their cells. The height of 228 is room for two
 * rows of 106 with a gap of 16 between them. The ratio of 106 / 156 is the inverse of the one in
 * CategoryGrid, as 156 / 106 equals 78 / 53, so tiles have the same shape in both places.
 */
export function TwoRowCategoryCarousel({ categories, parentId }: TwoRowCategoryCarouselProps) {
  const context = useViewContext()
  // Only the margin at the start is used, as the scroll view's own padding, so that the first tile
  // lines up with the page while later ones can scroll past the edge.
  const { start } = usePageMargins()
  return (
    <Section
      title={useS().categories}
      headerItem={
        parentId !== undefined && (
          <MoreButton onTap={() => Navigate.viewAllStationCategories(context, parentId)} />
        )
      }
    >
      <View style={{ height: 228 }}>
        <MultiRowScrollView
          startPadding={start}
          mainAxisSpacing={16}
          crossAxisSpacing={16}
          childAspectRatio={106 / 156}
        >
          {categories.map(category => (
            <CategoryTile key={category.categoryId} category={category} />
          ))}
        </MultiRowScrollView>
      </View>
    </Section>
  )
}
