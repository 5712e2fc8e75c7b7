/*
 * Shows the values of one category in a sheet and lets them be chosen there. The sheet picks its
 * body by category: a searchable one gets a field and what the search finds, genres get a sort
 * menu and a tree, others the values already held in the focus state. A tap goes straight to the
 * cubit with toggleFilter, so the sheet has nothing to hand back when it closes. Search text, sort
 * and expanded genres are local to the components, while search results live in
 * cubit.categorySearch, outside the sheet, and are cleared before it opens.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { clock, type Timer } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { TextFilter } from '#common/text_filter.ts'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { FocusCloseIconButton } from '#src/design_system/controls/buttons/focus_controls.tsx'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { RoundProgressIndicator } from '#src/design_system/controls/indicators/round_progress_indicator.tsx'
import { TarnTextField } from '#src/design_system/controls/inputs/tarn_text_field.tsx'
import { PrimaryPopUpMenuButton } from '#src/design_system/controls/menus/popup_menus.tsx'
import { useColorTheme, useTextTheme } from '#src/design_system/themes/main_theme.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import { type Filterable, keyOfValue } from '#src/records/focus/filterable.ts'
import { categoryTraits, type FocusCategory } from '#src/records/focus/focus_filter_values.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { useInsets } from '#toolkit/views/safe_area.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { FilterValueItem } from './filter_value_item.tsx'
import { chosenFirst } from './focus_cubit.ts'
import { focusKey, useFocusCubit, useFocusState } from './focus_scope.tsx'
import { showFocusSheet } from './focus_sheet.tsx'
import { type GenreSortOption, genreRows, genreSortOptions } from './genre_tree.ts'
import { RangeFilterView } from './range_filter_view.tsx'

/** All values of one category. What is chosen here is chosen at once, however the sheet is left. */
export const FocusCategoryAllItemsDialog = {
  showAllItemsDialog(context: ViewContext, category: FocusCategory): void {
    // What was found in another category must never be seen in this one.
    context.read(focusKey)?.clearCategorySearch()
    const closed = showFocusSheet(
      context,
      route => <AllItems category={category} close={() => route.close()} />,
      { label: S.of(context)[category], lowerBy: 24 },
    )
    // Nobody waits for the sheet to close, as the choices are already in the cubit by then. The
    // text names the task for unawaited.
    unawaited(closed, 'all values of a category')
  },
}

/**
 * The icon at the top and the button at the bottom share the same close; neither confirms or takes
 * back anything.
 */
function AllItems({ category, close }: { category: FocusCategory; close: () => void }) {
  const s = useS()
  const { hairline } = useColorTheme()
  // Added to the 16 below the button, so that it stays clear of the screen's lower edge: an inset
  // of 34 gives a padding of 50.
  const { bottom } = useInsets()
  // Empty at first, so the first search of a searchable category is made with an empty text.
  const [searchText, setSearchText] = useState('')
  // Held here because the menu changes it and the list below reads it. It goes with the sheet: the
  // next one starts with the library's order again.
  const [sort, setSort] = useState<GenreSortOption>('byLibrary')
  const line = <View style={{ height: 1, backgroundColor: hairline }} />
  return (
    <>
      <View style={{ height: 56, alignItems: 'center', justifyContent: 'center' }}>
        <Text accessibilityRole="header" style={useTextTheme().focusSectionTitleText}>
          {s[category]}
        </Text>
        <View style={{ position: 'absolute', top: 16, end: 16 }}>
          <FocusCloseIconButton accessibilityLabel={s.close} onTap={close} />
        </View>
      </View>
      {line}
      {categoryTraits[category]?.isSearchable && <SearchField onSearchChanged={setSearchText} />}
      {category === 'genres' && <GenreSortMenu sort={sort} onSortChanged={setSort} />}
      {categoryTraits[category]?.isSearchable ? (
        <SearchResultsList category={category} searchText={searchText} />
      ) : category === 'genres' ? (
        <GenresList sort={sort} />
      ) : (
        <OfferedItems category={category} />
      )}
      {line}
      <View style={{ alignItems: 'center', paddingTop: 16, paddingBottom: 16 + bottom }}>
        <PrimaryButton automationId="focus_done" onTap={close} style={{ width: '50%' }}>
          {s.done}
        </PrimaryButton>
      </View>
    </>
  )
}

/** Tells of a text once a person has stopped typing. */
function SearchField({ onSearchChanged }: { onSearchChanged: (text: string) => void }) {
  // A ref, since a new timer is no reason to draw the field again.
  const timer = useRef<Timer>(undefined)
  // Without this a timer still running when the sheet closes would report its text after the field
  // is gone.
  useEffect(() => () => timer.current?.cancel(), [])
  return (
    <View style={{ padding: 16 }}>
      <TarnTextField
        automationId="focus_field"
        hintText={useS().focusFilterHint}
        prefixIcon={<Icon name="searchSelected" />}
        onChanged={text => {
          // Each change restarts the wait. With "ja" typed at 0 ms and "jaz" at 200 ms, the first
          // timer is cancelled and only "jaz" is reported, at 700 ms.
          timer.current?.cancel()
          timer.current = clock.after(500, () => onSearchChanged(text))
        }}
      />
    </View>
  )
}

interface GenreSortMenuProps {
  sort: GenreSortOption
  onSortChanged: (sort: GenreSortOption) => void
}

function GenreSortMenu({ sort, onSortChanged }: GenreSortMenuProps) {
  const s = useS()
  const titles = { byLibrary: s.sortByLibrary, alphabetically: s.sortAlphabetically }
  return (
    <View style={{ alignItems: 'flex-end', paddingHorizontal: 16, paddingVertical: 8 }}>
      <PrimaryPopUpMenuButton
        automationId="focus_sort"
        title={inCapitals(s.sortBy)}
        menuItems={genreSortOptions.map(option => ({ identifier: option, title: titles[option] }))}
        selectedItemIdentifier={sort}
        choiceHandler={identifier => {
          // Looking the identifier up among the known options gives it the type GenreSortOption.
          // An unknown one finds nothing: the sort stays as it is and the menu is given undefined.
          const option = genreSortOptions.find(each => each === identifier)
          if (option) onSortChanged(option)
          return option
        }}
      />
    </View>
  )
}

/** What the server finds. Each change of the focus changes the counts. */
function SearchResultsList({ category, searchText }: { category: FocusCategory; searchText: string }) {
  const cubit = useFocusCubit()
  const s = useS()
  const { fieldText } = useTextTheme()
  // The cubit keeps the outcome of a search here; searchCategoryItems below starts one and its
  // answer arrives through this state.
  const { results, error } = useStateOf(cubit.categorySearch)
  // Read only as a dependency of the effect below: when a tap changes the filters, the same text
  // is searched again and the rows get new counts.
  const focusFilter = useStateOf(cubit, state => state.focusFilter)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another focus is another search
  useEffect(() => cubit.searchCategoryItems(category, searchText), [cubit, category, searchText, focusFilter])
  // An empty array counts as results too, so a search that finds nothing shows an empty list and
  // not the progress indicator. Results also go before an error.
  if (results)
    return <ItemsList items={results} category={category} highlight={new TextFilter(searchText).pattern} />
  // Without results there are two cases: no error yet means that the answer is awaited, otherwise
  // the failure is told.
  return (
    <Centred>
      {error === undefined ? (
        <RoundProgressIndicator style={{ width: 32, height: 32 }} />
      ) : (
        <Text style={fieldText}>{s.somethingWentWrong}</Text>
      )}
    </Centred>
  )
}

const Centred = ({ children }: { children: ReactNode }) => (
  <View style={{ flex: 1, alignItems: 'center', justifyContent: 'center' }}>{children}</View>
)

const OfferedItems = ({ category }: { category: FocusCategory }) => (
  <ItemsList items={useFocusState().itemsByCategory.get(category) ?? []} category={category} />
)

interface ItemsListProps {
  items: readonly Filterable[]
  category: FocusCategory
  /**
   * Set for search results; the values a category offers by itself have nothing to highlight.
   */
  highlight?: RegExp | undefined
}

function ItemsList({ items, category, highlight }: ItemsListProps) {
  const cubit = useFocusCubit()
  // Worked out anew on each render, so a value that has just been chosen moves to the front of the
  // list.
  const ordered = chosenFirst(useFocusState(), category, items)
  return (
    <Rows
      count={ordered.length}
      render={index => {
        // The index stays below count, which is the length of this same array, so there is a
        // value.
        const value = ordered[index]!
        // A range has two ends to be typed and cannot be toggled by a tap, so it gets its own
        // view, with its type as the key.
        if (value.valueType === 'rangeFilterOption')
          return <RangeFilterView key={value.type} option={value} category={category} />
        return (
          <FilterValueItem
            key={keyOfValue(value)}
            value={value}
            category={category}
            highlight={highlight}
            onTap={() => cubit.toggleFilter({ category, value, excluded: false })}
          />
        )
      }}
    />
  )
}

/** Those below a genre are seen while it is expanded. */
function GenresList({ sort }: { sort: GenreSortOption }) {
  const s = useS()
  const cubit = useFocusCubit()
  // Holds the names of expanded genres. It starts empty, so at first the top level alone is seen.
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(new Set())
  // The tree arrives as a flat list, which a lazy list can draw by index. With Rock expanded, the
  // genres below it follow it directly with depth 1 and are indented by 16.
  const rows = genreRows(useFocusState(), sort, expanded)
  return (
    <Rows
      count={rows.length}
      render={index => {
        const { value, depth, hasSubGenres } = rows[index]!
        const { name } = value.value
        const isExpanded = expanded.has(name)
        // The key joins the parent's name and the genre's own, because a genre can be called like
        // its parent: a Rock below Rock would otherwise share its key. The icon's
        // symmetricDifference adds the name if it is absent and removes it if present, and returns
        // a new Set, without which React would see no change.
        return (
          <View
            key={`${value.value.parentGenre?.name} ${name}`}
            style={{ flexDirection: 'row', alignItems: 'center', paddingStart: depth * 16 }}
          >
            <View style={{ flex: 1 }}>
              <FilterValueItem
                value={value}
                category="genres"
                onTap={() => cubit.toggleFilter({ category: 'genres', value, excluded: false })}
              />
            </View>
            {hasSubGenres && (
              <InteractiveIcon
                automationId="focus_item_button"
                icon={isExpanded ? 'collapse' : 'expand'}
                size={32}
                accessibilityLabel={`${isExpanded ? s.showLess : s.showMore} ${name}`}
                onTap={() => setExpanded(expanded.symmetricDifference(new Set([name])))}
                style={{ marginEnd: 16 }}
              />
            )}
          </View>
        )
      }}
    />
  )
}

/**
 * Takes the height left between the two lines of the sheet. The estimate of 44 equals the minimum
 * height of a FilterValueItem row; rows with larger text may be higher.
 */
const Rows = (props: { count: number; render: (index: number) => ReactNode }) => (
  <ScrollView testID="focus_items_scroll" keyboardDismissMode="on-drag" style={{ flex: 1 }}>
    <LazyList {...props} estimatedRowExtent={44} />
  </ScrollView>
)
