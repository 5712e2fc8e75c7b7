/*
 * Draws genres as rows, tiles, grids and carousels, shows what the library has of a genre, and
 * supplies the tile and the grid for categories of radio stations. Records come in as props and
 * taps go out through Navigate or the genre's menu; no state is kept here between renders. Some
 * sections choose between a phone and a tablet layout by isWideScreen, with the same data for
 * both. The two library sections also write a filter into the shared preferences, which has to
 * happen before the browser opens.
 */
import { di } from '#common/service_locator.ts'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { UiLogPoint, UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { Artist } from '#src/library/objects/artist.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { FocusFilterValues } from '#src/records/focus/focus_filter_values.ts'
import { HistogramGenre } from '#src/records/focus/histogram_items.ts'
import type { Genre } from '#src/records/genre_records.ts'
import type { LiveRadioCategory } from '#src/records/live_radio.ts'
import type { AlbumId, ArtistId } from '#src/records/object_id.ts'
import type { GenresForYouGenre } from '#src/server_answers/sections/home_sections.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { WideScreenLayout } from '#src/ui/layout/wide_screen_layout.ts'
import { HighlightedCategoryHeadingText, HighlightedRowTitle } from '#src/ui/lists/highlighted_texts.tsx'
import { GenreMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { TabletOneRowSection } from '#src/ui/sections/tablet_sections.tsx'
import { TileGrid } from '#src/ui/sections/tile_grid.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { BadgeScope } from '../album_badge_set.tsx'
import { AlbumCarousel } from '../albums/album_carousels.tsx'
import { AlbumTile } from '../albums/album_tile.tsx'
import { ArtistCarousel, ArtistTile } from '../artists/artist_tiles.tsx'
import { CoreObjectWidget } from '../core_object_widget.tsx'
import { type DetailItemRowOptions, GenericDetailItemRow } from '../generic_detail_item_row.tsx'
import { GenreImage, GenreTile, genreName } from './genre_tile.tsx'
import { GenreTileGrid, TabletGenreTile } from './genre_tile_grid.tsx'

/**
 * The options of the row are handed on as they come, but what GenreRow sets after the spread, such
 * as typeText and image, wins over an option of the same name.
 */
export interface GenreRowProps extends DetailItemRowOptions {
  genre: Genre
  /** Of the name. */
  titleKey?: string | undefined
  /** Before its page opens. */
  onTap?: (() => void) | undefined
}

/** A genre in a list. */
export function GenreRow({ genre, titleKey, onTap, ...row }: GenreRowProps) {
  // Shared by the long press and the menu button, so that both open the same menu.
  const showMenu = (context: ViewContext) => GenreMenu.show(context, genre)
  return (
    <GenericDetailItemRow
      {...row}
      typeText={useS().genre}
      itemDescription={`Genre row (genre: ${genre.name})`}
      image={<GenreImage genre={genre} size={64} placeholderCacheUse="forceAnyPlaceholder" />}
      onTap={context => {
        // The caller's handler runs first and doesn't take the place of the navigation, unlike the
        // onTap of CategoryTile. An exception thrown in it would keep the page from opening.
        onTap?.()
        Navigate.genrePage(context, genre)
      }}
      onLongPress={showMenu}
      onContextMenuTap={showMenu}
    >
      <HighlightedRowTitle highlightValue text={genreName(genre)} automationId={titleKey} />
    </GenericDetailItemRow>
  )
}

/** The genres that a genre consists of; nothing when there are none. */
export function GenresGrid({ genres }: { genres: readonly Genre[] }) {
  // The hook comes before the early return because hooks have to run in the same order on each
  // render, and the list may go from empty to filled.
  const s = useS()
  if (genres.length === 0) return null
  return (
    <Section title={s.subgenres} childPadding={{ paddingStart: 16, paddingEnd: 16 }}>
      <View testID="genre_grid">
        <TileGrid
          itemCount={genres.length}
          childAspectRatio={1}
          spacing={8}
          itemBuilder={(index, { width }) => (
            <GenreTile genre={genres[index]!} width={width} height={width} />
          )}
        />
      </View>
    </Section>
  )
}

// — Genres for the listener —

/** Genres under a heading, each with the picture of an artist; nothing when there are none. */
export function GenresForYouSection({ genres }: { genres: readonly GenresForYouGenre[] }) {
  // These hooks stand above the check for an empty list for the same reason as in GenresGrid.
  const context = useViewContext()
  const s = useS()
  const padding = usePagePadding()
  if (genres.length === 0) return null
  return (
    <Section
      title={s.genresForYou}
      diagnosticName="Genres For You"
      sectionId="GenresForYou"
      childPadding={padding}
      headerItemInfo={{
        sectionId: 'genres_for_you',
        onPressed: () => Navigate.genreBrowser(context),
      }}
    >
      <GenresForYou genres={genres} />
    </Section>
  )
}

/**
 * Goes into the count of columns, the size of a tile and the gap drawn between tiles. The three
 * have to agree, or the row would not fit the width measured for it.
 */
const tabletGap = 24

/** On a wide screen, as many as stand beside each other. */
function GenresForYou({ genres }: { genres: readonly GenresForYouGenre[] }) {
  const { isWideScreen } = useAppUiConfiguration()
  // Both layouts draw their tiles through this. The phone grid covers all the genres and passes a
  // size in; the tablet row works the size out from the measured width. The key is the genre's
  // name, so names have to differ within the list.
  const tile = (genre: GenresForYouGenre, size: number) => (
    <GenresForYouTile key={genre.genre} genre={genre} size={size} />
  )
  if (!isWideScreen)
    return (
      <GenreTileGrid itemCount={genres.length} itemBuilder={(index, size) => tile(genres[index]!, size)} />
    )
  return (
    <Measured>
      {({ width }) => {
        // Has to be at least 1, since the next line divides by it. It also cuts the list: with 5
        // columns and 12 genres the last 7 are not drawn, while 3 genres keep the same tile size
        // and leave the rest of the row empty.
        const columns = WideScreenLayout.columnCountFor(4, width, 160, tabletGap)
        // The width that remains after the gaps is shared out evenly. At 1000 wide with 5 columns
        // the 4 gaps take 96, and a tile gets 904 / 5 = 180.8.
        const size = (width - (columns - 1) * tabletGap) / columns
        return (
          <View style={{ flexDirection: 'row', gap: tabletGap }}>
            {genres.slice(0, columns).map(genre => tile(genre, size))}
          </View>
        )
      }}
    </Measured>
  )
}

interface GenresForYouTileProps {
  genre: GenresForYouGenre
  size: number
}

/**
 * The picture comes in two steps: the tile stands without the artist's photo while the artist is
 * being fetched, then is drawn with it. With no artist it stays as it is. Each case ends in
 * PicturedGenreTile at the same size, so the tile keeps its extent when the artist arrives.
 */
function GenresForYouTile({ genre: { genre: name, localizedGenre, artists }, size }: GenresForYouTileProps) {
  // The entry has its name under genre and the translated name one level down, if at all. This
  // brings them into the form of a Genre, still without an imageUri.
  const genre = { name, localizedName: localizedGenre?.localizedName }
  // Only the first artist lends a picture. An empty list gives undefined, which the next line
  // catches before artistId is read.
  const [artist] = artists
  if (!artist) return <PicturedGenreTile genre={genre} size={size} />
  return (
    <CoreObjectWidget
      type="artist"
      objectId={artist.artistId}
      fetchOnDemand
      loadingBuilder={() => <PicturedGenreTile genre={genre} size={size} />}
      builder={found => <ArtistsGenreTile genre={genre} artist={found} size={size} />}
    />
  )
}

/**
 * A component of its own because useStateOf is a hook and there is an artist to read from only
 * once the fetch is done. The genre is copied to add imageUri, so the object passed in stays
 * unchanged.
 */
const ArtistsGenreTile = ({ genre, artist, size }: { genre: Genre; artist: Artist; size: number }) => (
  <PicturedGenreTile
    genre={{ ...genre, imageUri: useStateOf(artist, ({ photoUri }) => photoUri) }}
    size={size}
  />
)

/**
 * The hook runs ahead of the choice, on each render. Both tiles are square: the tablet one takes a
 * single extent, the other the same number as width and height.
 */
const PicturedGenreTile = ({ genre, size }: { genre: Genre; size: number }) =>
  useAppUiConfiguration().isWideScreen ? (
    <TabletGenreTile genre={genre} tileExtent={size} />
  ) : (
    <GenreTile genre={genre} width={size} height={size} />
  )

// — What a search finds —

export interface GenreCarouselProps {
  /**
   * Their names serve as keys in the carousel, so no two should be the same.
   */
  genres: readonly Genre[]
  title: string
}

/** Genres under a heading; nothing when there are none. */
const GenreCarousel = ({ genres, title }: GenreCarouselProps) =>
  genres.length === 0 ? null : (
    <Section title={title} titleAutomationId="search_result_section_title">
      <Carousel
        height={150}
        itemWidth={150}
        items={genres.map(genre => <GenreTile key={genre.name} genre={genre} width={150} height={150} />)}
      />
    </Section>
  )

export const GenreSearchResults = ({ genres }: { genres: readonly Genre[] }) => (
  <GenreCarousel genres={genres} title={useS().genres} />
)

// — What the library has of a genre —

function filterBy({ name, localizedName }: Genre): FocusFilterValues {
  // The filter takes a genre in the shape of a histogram entry, which has a count; none is at hand
  // here, so 0 fills the place. Only the two names are carried over, not the picture.
  const genre = HistogramGenre.parse({ count: 0, value: { name, localizedName } })
  // Without the const assertion the type of valueType would widen from this one literal to string.
  const value = { ...genre, valueType: 'histogramGenre' as const }
  // For a genre named Jazz this is a single filter on Jazz that doesn't exclude it. The key in
  // criteriaModes is the same as the category of the filter.
  return { filters: [{ category: 'genres', excluded: false, value }], criteriaModes: { genres: 'and' } }
}

export interface GenreArtistsInMyLibraryProps {
  genre: Genre
  artists: readonly ArtistId[]
}

export function GenreArtistsInMyLibrary({ genre, artists }: GenreArtistsInMyLibraryProps) {
  const context = useViewContext()
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  // One set of props for both layouts, so that the title and the tap on the heading can't drift
  // apart.
  const section = {
    title: s.artistsInMyLibrary,
    headerItemInfo: {
      sectionId: 'genre_artists_in_my_library',
      onPressed: () => {
        // The browser is opened without a filter as argument, so the filter has to be in the
        // preferences first. The assignment replaces what focusFilter held before, and nothing
        // here puts the old value back.
        di.get(PreferencesManager).artistBrowserPreferences.focusFilter = filterBy(genre)
        Navigate.artistBrowser(context)
      },
    },
  }
  return (
    <UiLogPoint sectionName="Artists in my Library (Genre)">
      {isWideScreen ? (
        <TabletOneRowSection
          {...section}
          itemIds={artists.map(({ artistId }) => artistId)}
          tileBuilder={(artistId, size) => <ArtistTile artistId={artistId} size={size} />}
        />
      ) : (
        <ArtistCarousel {...section} artists={artists} />
      )}
    </UiLogPoint>
  )
}

export interface GenreAlbumsInMyLibraryProps {
  genre: Genre
  albums: readonly AlbumId[]
}

/**
 * Built like GenreArtistsInMyLibrary, but with a BadgeScope around the choice of layout, so that
 * the album tiles stand in the library's scope whichever layout is drawn.
 */
export function GenreAlbumsInMyLibrary({ genre, albums }: GenreAlbumsInMyLibraryProps) {
  const context = useViewContext()
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  const section = {
    title: s.albumsInMyLibrary,
    headerItemInfo: {
      sectionId: 'genre_albums_in_my_library',
      onPressed: () => {
        // Only the album browser's filter is set; the artist browser has its own, which this
        // leaves alone. Here too the filter comes before the navigation.
        di.get(PreferencesManager).albumBrowserPreferences.focusFilter = filterBy(genre)
        Navigate.albumBrowser(context)
      },
    },
  }
  return (
    <UiLogPoint sectionName="Albums in my Library (Genre)">
      <BadgeScope of="library">
        {isWideScreen ? (
          <TabletOneRowSection
            {...section}
            itemIds={albums.map(({ albumId }) => albumId)}
            tileBuilder={(albumId, size) => (
              <AlbumTile albumId={albumId} size={size} tileFormat="albumNameAndAttribution" />
            )}
          />
        ) : (
          <AlbumCarousel {...section} albums={albums} />
        )}
      </BadgeScope>
    </UiLogPoint>
  )
}

// — Categories of radio stations —

interface CategoryTileProps {
  category: LiveRadioCategory
  /** As much as there is room for unless told otherwise. */
  width?: number
  height?: number
  /** In place of opening the stations of the category. */
  onTap?: (() => void) | undefined
}

/**
 * One box lies in another: the outer has the size, the round corners and a fixed grey, the inner
 * fills it with the theme's overlay colour and centres the name. Without width and height,
 * flexGrow alone makes the tile take up its place, as in TwoRowCategoryCarousel.
 */
export function CategoryTile({ category, width, height, onTap }: CategoryTileProps) {
  const backgroundColor = useThemeColor(colorIds.imageOverlay)
  return (
    <UiLogPointBuilder
      itemDescription={`Category tile (${category.name})`}
      builder={context => (
        <InteractionScaler
          automationId="category_tile"
          onTap={() => (onTap ? onTap() : Navigate.stationCategoryBrowser(context, category.categoryId))}
          style={{ flexGrow: 1 }}
        >
          <View
            style={{
              width,
              height,
              flexGrow: 1,
              borderRadius: 8,
              overflow: 'hidden',
              backgroundColor: '#c4c4c4',
            }}
          >
            <View
              style={{
                flexGrow: 1,
                alignItems: 'center',
                justifyContent: 'center',
                padding: 8,
                backgroundColor,
              }}
            >
              <HighlightedCategoryHeadingText
                text={category.name}
                standardColorId={colorIds.surface}
                alignment="center"
                wrapText
                maxTextLines={3}
              />
            </View>
          </View>
        </InteractionScaler>
      )}
    />
  )
}

/**
 * Width over height. The grid shapes its cells by it and the item builder divides by it, so both
 * need this one value for a tile to fill its cell.
 */
const categoryRatio = 78 / 53

export interface CategoryGridProps {
  categories: readonly LiveRadioCategory[]
  /** What to do for some of them, by their ids. */
  tapHandlers?: ReadonlyMap<string, () => void>
}

/**
 * A category without an entry in tapHandlers, or a grid without the map, passes undefined as
 * onTap, and CategoryTile then opens the stations of the category.
 */
export const CategoryGrid = ({ categories, tapHandlers }: CategoryGridProps) => (
  <TileGrid
    itemCount={categories.length}
    childAspectRatio={categoryRatio}
    itemBuilder={(index, { width }) => {
      const category = categories[index]!
      // A cell 156 wide gets a height of 156 / (78 / 53) = 106.
      const height = width / categoryRatio
      return (
        <CategoryTile
          category={category}
          width={width}
          height={height}
          onTap={tapHandlers?.get(category.categoryId)}
        />
      )
    }}
  />
)
