/*
 * Draws the pages for browsing live radio, from the entrance down to the full list of one
 * section's stations. Each page gives `BaseBrowserPage` a factory for its state, and the views
 * inside get that state with `usePageState`. There are two kinds of filter: distance and languages
 * go through `choose`, which loads the page again, whereas typed text only narrows the lists that
 * are already there. The entrance hands the same narrowed lists to a phone layout or to a wide
 * one. The full list of stations makes no request, as its stations come with the navigation.
 */
import { filterTextOf } from '#common/text_filter.ts'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { TileGridView } from '#src/design_system/controls/tiles/tile_grids.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { LiveRadioCategory, Station } from '#src/records/live_radio.ts'
import {
  BaseBrowserPage,
  BrowserBody,
  BrowserRows,
  type EnteredFilters,
  useBrowserPlaceholder,
} from '#src/ui/browsers/browser_page.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import type { ViewAllStationsData } from '#src/ui/navigation/page_data.ts'
import { CategoryGrid, CategoryTile } from '#src/ui/objects/discoveries/genre_views.tsx'
import {
  StationRow,
  StationTile,
  TwoRowCategoryCarousel,
  TwoRowStationCarousel,
} from '#src/ui/objects/discoveries/station_views.tsx'
import { NullPageState } from '#src/ui/page_states/page_state.ts'
import { usePageState } from '#src/ui/pages/base_page.tsx'
import { Section, SectionMoreButton } from '#src/ui/sections/section.tsx'
import { TabletSection, TabletTileRowSection } from '#src/ui/sections/tablet_sections.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import {
  LiveRadioCategoryPageState,
  LiveRadioPageState,
  type StationChoice,
  withNameLike,
} from './radio_page_state.ts'
import { StationFilterMenu } from './station_filter_menu.tsx'

/**
 * Reads the choice of distance and languages from a state and puts it into one. `restore` passes
 * over a choice in which nothing is set, because `choose` reloads in any case and the state has
 * already begun to load when it was made. `{ maxDistance: undefined }` is thus ignored, while `{
 * maxDistance: 50 }` causes a second request.
 */
const enteredFilters: EnteredFilters<LiveRadioPageState, StationChoice> = {
  read: state => state.choice,
  restore: (state, choice) => {
    if (Object.values(choice).some(value => value !== undefined)) state.choose(choice)
  },
}

/**
 * Common to the four pages and the rows of the wide layout: the local stations get
 * `live_radio_local_stations`, and their button `live_radio_local_stations_more`.
 */
const automationIdPrefix = 'live_radio'

/** The way into live radio: stations near by and elsewhere, and their categories. */
export const LiveRadioPage = () => (
  <BaseBrowserPage
    pageLabel="Live radio"
    automationIdPrefix={automationIdPrefix}
    createPageState={core => new LiveRadioPageState(core)}
    enteredFilters={enteredFilters}
  >
    <LiveRadio />
  </BaseBrowserPage>
)

/** The stations of one category. */
export const LiveRadioCategoryPage = ({ categoryId }: { categoryId: string }) => (
  <BaseBrowserPage
    pageLabel="Live radio category"
    automationIdPrefix={automationIdPrefix}
    createPageState={core => new LiveRadioCategoryPageState(core, categoryId)}
    enteredFilters={enteredFilters}
  >
    <CategoryStations />
  </BaseBrowserPage>
)

/** All categories within one. */
export const ViewAllCategoriesPage = ({ categoryId }: { categoryId: string }) => (
  <BaseBrowserPage
    pageLabel="View all - categories"
    automationIdPrefix={automationIdPrefix}
    createPageState={core => new LiveRadioCategoryPageState(core, categoryId)}
  >
    <AllCategories />
  </BaseBrowserPage>
)

/**
 * Taking the two getters apart evaluates them during this render, with the overrides of the state
 * at hand: for a category `isNotEmpty` is true in every case, so only `hasFilterMatches` can vary
 * there. It calls hooks itself and so has to run on every render.
 */
const usePlaceholder = ({ isNotEmpty, hasFilterMatches }: LiveRadioPageState) =>
  useBrowserPlaceholder({
    isNotEmpty,
    hasFilterMatches,
    noContent: { icon: 'radio', description: useS().noLiveRadioStationsExist },
  })

/** Opens the menu by which the server's stations are chosen. */
function FilterButton({ state }: { state: LiveRadioPageState }) {
  const s = useS()
  const context = useViewContext()
  // The choice is read at the tap and not at the last render, so the menu starts from what
  // currently holds.
  const showMenu = () => {
    const { maxDistance, requireLanguages = [] } = state.choice
    StationFilterMenu.show(context, {
      radius: maxDistance,
      // `choose` merges, so a new radius keeps the languages. An undefined radius overwrites the
      // earlier one and thereby lifts the limit.
      onRadiusChanged: radius => state.choose({ maxDistance: radius }),
      // One that was chosen can be taken back, whatever the server offers by now.
      languages: [...new Set([...state.languages, ...requireLanguages])],
      selectedLanguages: new Set(requireLanguages),
      // An empty set becomes `undefined`, which stands for no demand on the language; an empty
      // list would be sent as a filter of its own.
      onLanguagesChanged: languages =>
        state.choose({ requireLanguages: languages.size > 0 ? [...languages] : undefined }),
    })
  }
  return (
    <UiLogPoint itemDescription="Station filter button">
      <View ref={context.ref}>
        <InteractiveIcon
          icon="website"
          size={24}
          hitAreaPadding={{ padding: 10 }}
          automationId="live_radio_filter"
          accessibilityLabel={s.filter}
          onTap={showMenu}
        />
      </View>
    </UiLogPoint>
  )
}

function LiveRadio() {
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  // The `!` holds as long as this view stands inside a page whose `createPageState` makes a
  // `LiveRadioPageState`.
  const state = usePageState(LiveRadioPageState)!
  const lists: Lists = {
    recent: state.stationsOf('recently_played'),
    local: state.stationsOf('local_stations'),
    popular: state.stationsOf('popular_stations'),
    categories: state.categories,
  }
  return (
    <BrowserBody
      title={s.liveRadio}
      trailing={<FilterButton state={state} />}
      placeholder={usePlaceholder(state)}
    >
      {isWideScreen ? <LiveRadioTabletSections {...lists} /> : <PhoneSections {...lists} />}
    </BrowserBody>
  )
}

/**
 * What is left after the text filter. An empty list may therefore mean that nothing came or that
 * nothing matches, and the layouts drop the section in both cases.
 */
interface Lists {
  recent: readonly Station[]
  local: readonly Station[]
  popular: readonly Station[]
  categories: readonly LiveRadioCategory[]
}

/**
 * An empty list yields `false`, which React renders as nothing, so callers need no check of their
 * own.
 */
const StationSection = ({
  stations,
  ...section
}: {
  stations: readonly Station[]
  title: string
  hasMore?: boolean
}) => stations.length > 0 && <TwoRowStationCarousel {...section} stations={stations} />

/** The last one stands for all that have no place here. */
function useLastCategory(): ReadonlyMap<string, () => void> {
  const context = useViewContext()
  // This id comes from the unfiltered categories. Were it taken from the filtered ones, a search
  // that leaves only Jazz would make Jazz lead to all categories instead of its stations.
  const id = usePageState(LiveRadioPageState)?.lastCategoryId
  // The map has one entry at most. With the ids "jazz", "rock" and "all" sent in this order, only
  // "all" gets a handler; a lookup for the others gives `undefined`. Before the categories have
  // come the map is empty.
  return new Map(id === undefined ? [] : [[id, () => Navigate.viewAllStationCategories(context, id)]])
}

function PhoneSections({ recent, local, popular, categories }: Lists) {
  const s = useS()
  const padding = usePagePadding()
  const tapHandlers = useLastCategory()
  return (
    <>
      <StationSection stations={recent} title={s.recentlyPlayed} />
      <StationSection stations={local} title={s.localStations} hasMore />
      {categories.length > 0 && (
        <Section title={s.categories}>
          <View style={padding}>
            <CategoryGrid categories={categories} tapHandlers={tapHandlers} />
          </View>
        </Section>
      )}
      <StationSection stations={popular} title={s.popularStations} hasMore />
    </>
  )
}

function CategoryStations() {
  const s = useS()
  const state = usePageState(LiveRadioCategoryPageState)!
  // `categories` is narrowed by the filter text, `category` isn't: the page keeps its title
  // whatever is searched for.
  const { category, categories } = state
  // Until `category_info` has come, the title falls back to the general one for live radio and the
  // carousel has no `parentId`.
  return (
    <BrowserBody
      title={category?.name ?? s.liveRadio}
      trailing={<FilterButton state={state} />}
      placeholder={usePlaceholder(state)}
    >
      <StationSection stations={state.stationsOf('local_stations')} title={s.localStations} />
      {categories.length > 0 && (
        <View testID="categories">
          <TwoRowCategoryCarousel categories={categories} parentId={category?.categoryId} />
        </View>
      )}
      <StationSection stations={state.stationsOf('stations')} title={s.stations} hasMore />
    </BrowserBody>
  )
}

/**
 * Uses the same kind of state as the page of one category but draws only the categories. The grid
 * gets no tap handlers here, so the last category isn't treated differently from the rest.
 */
function AllCategories() {
  const s = useS()
  const padding = usePagePadding()
  const state = usePageState(LiveRadioCategoryPageState)!
  return (
    <BrowserBody title={s.categories} placeholder={usePlaceholder(state)}>
      <View style={padding}>
        <CategoryGrid categories={state.categories} />
      </View>
    </BrowserBody>
  )
}

// — All stations of a section —

/** They are there already; the filter text chooses among them. */
class ViewAllStationsPageState extends NullPageState {
  #textFilter: string | undefined
  /**
   * Stays whole while the filter text changes, so that deleting the text brings every station
   * back.
   */
  readonly #all: readonly Station[]

  /**
   * The list is taken as it was handed over; nothing is loaded for it.
   */
  constructor(stations: readonly Station[]) {
    super('View all - stations')
    this.#all = stations
  }

  get textFilter(): string | undefined {
    return this.#textFilter
  }

  set textFilter(typed: string | undefined) {
    // The typed text is normalised before it is compared, so input that comes to the same filter
    // text, such as an added space at the end, doesn't make the listeners redraw.
    const text = filterTextOf(typed)
    if (text === this.textFilter) return
    this.#textFilter = text
    this.notifyListeners()
  }

  /**
   * Worked out anew at each read. Without a filter text `withNameLike` looks for an empty string,
   * which every name contains, so all stations stay.
   */
  get stations(): readonly Station[] {
    return withNameLike(this.#all, this.#textFilter)
  }
}

/**
 * The state is built from the list in the page's data. As there is no request to repeat,
 * interactive refresh is switched off.
 */
export const ViewAllStationsPage = ({ data: { pageTitle, stationList } }: { data: ViewAllStationsData }) => (
  <BaseBrowserPage
    pageLabel="View all - stations"
    automationIdPrefix={automationIdPrefix}
    createPageState={() => new ViewAllStationsPageState(stationList)}
    isSupportingInteractiveRefresh={false}
  >
    <AllStations title={pageTitle} />
  </BaseBrowserPage>
)

function AllStations({ title }: { title: string }) {
  const { stations, textFilter } = usePageState(ViewAllStationsPageState)!
  // An empty list counts as a search without result only when there is a filter text. With no text
  // it means that the section has no stations, and `noContent` describes that.
  const placeholder = useBrowserPlaceholder({
    hasFilterMatches: textFilter === undefined || stations.length > 0,
    noContent: { icon: 'radio', description: useS().noStations },
  })
  // The rows have a fixed height and look up their station by index; an index without a station
  // draws nothing instead of failing on a missing record.
  return (
    <BrowserBody title={title} placeholder={placeholder}>
      <BrowserRows
        itemCount={stations.length}
        rowHeight={80}
        renderRow={index => stations[index] && <StationRow station={stations[index]} useFixedWidth={false} />}
      />
    </BrowserBody>
  )
}

// — On wide screens —

/** From this width on, categories have room beside the stations. */
const roomForBoth = 900

/**
 * Recent and local stations take the full width. Below them, popular stations and categories share
 * a row if there is room and neither is empty. With a `pageMargin` of 24, a measured width of 948
 * leaves exactly 900 and puts them side by side; at 947 they are stacked.
 */
function LiveRadioTabletSections({ recent, local, popular, categories }: Lists) {
  const s = useS()
  const { pageMargin } = useAppUiConfiguration()
  const row = { narrowColumns: 4, wideColumns: 8 }
  // Both arrangements below use this, so title, name and More button can't differ between them.
  const popularRow = { stations: popular, title: s.popularStations, name: 'popular_stations', hasMore: true }
  // Side by side, the row itself keeps the page margin, so both sections get a `sidePadding` of 0;
  // otherwise the margin would count twice. The space is split 2 to 1: of 900, the gap of 32
  // leaves 868, about 579 for the stations and 289 for the categories.
  return (
    <>
      <StationTiles {...row} stations={recent} title={s.recentlyPlayed} name="recently_played" />
      <StationTiles {...row} stations={local} title={s.localStations} name="local_stations" hasMore />
      <Measured>
        {({ width }) =>
          width - 2 * pageMargin >= roomForBoth && popular.length > 0 && categories.length > 0 ? (
            <View style={{ flexDirection: 'row', paddingHorizontal: pageMargin, gap: 32 }}>
              <View style={{ flex: 2 }}>
                <StationTiles {...popularRow} narrowColumns={4} wideColumns={4} sidePadding={0} />
              </View>
              <View style={{ flex: 1 }}>
                <Categories categories={categories} columns={2} sidePadding={0} />
              </View>
            </View>
          ) : (
            <>
              <StationTiles {...popularRow} narrowColumns={4} wideColumns={4} />
              <Categories categories={categories} columns={4} />
            </>
          )
        }
      </Measured>
    </>
  )
}

interface StationTilesProps {
  stations: readonly Station[]
  title: string
  /** Of the section, in automation ids. */
  name: string
  /** Whether a button leads to all of them. */
  hasMore?: boolean
  narrowColumns: number
  wideColumns: number
  /**
   * Zero where a surrounding row already keeps the page margin.
   */
  sidePadding?: number
}

/**
 * `row` gathers the column counts and the padding and passes them on untouched. The More button
 * hands over `stations` as they are shown, so while a text is searched for, the next page starts
 * from the matches only.
 */
function StationTiles({ stations, title, name, hasMore = false, ...row }: StationTilesProps) {
  const context = useViewContext()
  const id = `${automationIdPrefix}_${name}`
  return (
    <TabletTileRowSection
      {...row}
      title={title}
      rowAutomationId={id}
      itemCount={stations.length}
      itemBuilder={(index, size) => <StationTile station={stations[index]!} size={size} />}
      moreButton={
        hasMore && (
          <SectionMoreButton
            logName={`More button (${title})`}
            automationId={`${id}_more`}
            onTap={() => Navigate.viewAllStationsPage(context, { pageTitle: title, stationList: stations })}
          />
        )
      }
    />
  )
}

interface CategoriesProps {
  categories: readonly LiveRadioCategory[]
  columns: number
  sidePadding?: number
}

function Categories({ categories, columns, ...section }: CategoriesProps) {
  const s = useS()
  // Stands before the early return because hooks have to run in the same order on every render.
  const tapHandlers = useLastCategory()
  // The stacked arrangement passes the categories on without checking them, so the heading of an
  // empty section is prevented here.
  if (categories.length === 0) return null
  return (
    <TabletSection {...section} title={s.categories}>
      <View testID="live_radio_categories">
        <TileGridView
          columns={columns}
          horizontalSpacing={16}
          verticalSpacing={16}
          tiles={categories.map(category => (
            <CategoryTile
              key={category.categoryId}
              category={category}
              height={88}
              onTap={tapHandlers.get(category.categoryId)}
            />
          ))}
        />
      </View>
    </TabletSection>
  )
}
