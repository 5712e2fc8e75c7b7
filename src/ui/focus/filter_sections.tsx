/*
 * Draws the scrolling page of the focus: the chosen filters first, then one collapsible section
 * for each category of the focus state. A tap on a value first tells the page through onChoice and
 * then changes the cubit. That order matters, because followChoice measures where the section
 * stands before the change and again after it, and scrolls when the content above has pushed it.
 * Long categories show a few values and open FocusCategoryAllItemsDialog for the rest.
 */
import { useState } from 'react'
import { delay } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { FocusSectionTitle } from '#src/design_system/controls/buttons/focus_controls.tsx'
import { useColorTheme, useTextTheme } from '#src/design_system/themes/main_theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { type Filterable, keyOfValue } from '#src/records/focus/filterable.ts'
import { categoryTraits, type FocusCategory } from '#src/records/focus/focus_filter_values.ts'
import { easeOut } from '#toolkit/curves.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, Text, View } from '#toolkit/views/basic.ts'
import type { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { FocusCategoryAllItemsDialog } from './all_items_dialog.tsx'
import { FilterValueItem } from './filter_value_item.tsx'
import { chosenFirst } from './focus_cubit.ts'
import { useFocusCubit, useFocusDialogLayout, useFocusState } from './focus_scope.tsx'
import { CategoryDivider, RangeFilterView } from './range_filter_view.tsx'
import { SelectedFiltersSliver } from './selected_filters.tsx'

/** So many values of a category are seen without asking for more. */
const shownAtFirst = 3

interface FilterSectionsViewProps {
  automationId: string
  /**
   * Given to the ScrollView as its handle and read by followChoice, which needs the extent of this
   * very page.
   */
  scroller: ScrollHandle
}

/** What has been chosen, and all categories with what they offer. */
export function FilterSectionsView({ automationId, scroller }: FilterSectionsViewProps) {
  // The sections stand in the order of this map. The filters decide whether 80 of empty space is
  // added at the end of the page.
  const { itemsByCategory, focusFilter } = useFocusState()
  const { selectedFiltersGap } = useFocusDialogLayout()
  // Marks the top of the content with an empty view. Its place scrolls along with the sections, so
  // a distance from it does not depend on the scroll offset.
  const start = useViewContext()
  return (
    <ScrollView
      testID={derivedAutomationId(automationId, 'scroll')}
      handle={scroller}
      keepsPlace
      keyboardDismissMode="on-drag"
      style={{ flex: 1 }}
    >
      <View ref={start.ref} />
      <SelectedFiltersSliver />
      <View style={{ height: selectedFiltersGap }} />
      {[...itemsByCategory].map(([category, items]) => (
        <FocusCategorySection
          key={category}
          category={category}
          items={items}
          onChoice={section => unawaited(followChoice(section, start, scroller), 'following a choice')}
        />
      ))}
      {focusFilter.filters.length > 0 && <View style={{ height: 80 }} />}
    </ScrollView>
  )
}

/** Somebody chooses in this section: it comes to the top, if what is above it becomes higher or lower by that. */
async function followChoice(section: ViewContext, start: ViewContext, scroller: ScrollHandle): Promise<void> {
  // Whatever the offset is: the page changes it at the same moment, so that what is seen stays in its place.
  const placeInList = async () => {
    // Both are measured together, as scrolling between two separate measurements would falsify the
    // distance.
    const [own, first] = await Promise.all([section.rect(), start.rect()])
    // Undefined if either view cannot be measured. A section at y 300 with the start at -200 gives
    // 500; after scrolling by 100 they are at 200 and -300, which is 500 again.
    return own && first && own.y - first.y
  }
  // Runs synchronously within onChoice, so this is still the extent from before the choice.
  const extent = scroller.position?.maxExtent
  const before = await placeInList()
  // Leaves time for the choice to be drawn; measured at once, the page would still have its old
  // layout.
  await delay(150)
  // An unchanged extent is taken to mean that nothing has moved, which spares the second
  // measurement.
  if (before === undefined || scroller.position?.maxExtent === extent) return
  // The extent alone is not enough: the space at the end of the page changes it as well, without
  // moving any section. If the distance goes from 500 to 548 the section is brought into view, if
  // it stays 500 the page is left alone.
  const after = await placeInList()
  if (after !== undefined && after !== before) await section.bringIntoView({ duration: 200, curve: easeOut })
}

interface FocusCategorySectionProps {
  category: FocusCategory
  items: readonly Filterable[]
  /** Told before each, with the section's place. */
  onChoice: (section: ViewContext) => void
}

function FocusCategorySection({ category, items, onChoice }: FocusCategorySectionProps) {
  // Its ref sits on the outermost view of the section, so what followChoice measures and scrolls
  // to includes the title.
  const context = useViewContext()
  const s = useS()
  const cubit = useFocusCubit()
  const { focusFilter } = useFocusState()
  const { sectionInset, showsTitleIcon } = useFocusDialogLayout()
  const [isExpanded, setIsExpanded] = useState(true)
  // Without a criteria mode this is no object, and spreading it into the title below adds no
  // props. A category whose mode was never set counts as 'and', that is, match all.
  const mode = categoryTraits[category]?.hasCriteriaMode && {
    matchAll: (focusFilter.criteriaModes[category] ?? 'and') === 'and',
    onCriteriaModeChanged: (matchAll: boolean) => cubit.setCriteriaMode(category, matchAll ? 'and' : 'or'),
  }
  // Release date alone has a second title, used where the layout shows no icon beside titles.
  const title = category === 'releaseDate' && !showsTitleIcon ? s.focusYearTitle : s[category]
  return (
    <View ref={context.ref}>
      <Pressable
        testID="focus_category"
        accessibilityRole="button"
        accessibilityState={{ expanded: isExpanded }}
        onPress={() => setIsExpanded(!isExpanded)}
        style={{ paddingHorizontal: sectionInset, paddingVertical: 12 }}
      >
        <FocusSectionTitle
          {...mode}
          automationId="focus_category_button"
          title={title}
          expanded={isExpanded}
          modeHeader={s.focusCriteriaModeHeader}
          matchAllLabel={s.focusCriteriaMatchAll}
          matchAnyLabel={s.focusCriteriaMatchAny}
        />
      </Pressable>
      {isExpanded && <CategoryItems category={category} items={items} onChoice={() => onChoice(context)} />}
      <CategoryDivider />
    </View>
  )
}

interface CategoryItemsProps extends Omit<FocusCategorySectionProps, 'onChoice'> {
  /** Told before each. */
  onChoice: () => void
}

function CategoryItems({ category, items, onChoice }: CategoryItemsProps) {
  const context = useViewContext()
  const s = useS()
  const cubit = useFocusCubit()
  const state = useFocusState()
  const { mutedInk } = useColorTheme()
  const { fieldText } = useTextTheme()
  const { sectionInset, listItemIndent } = useFocusDialogLayout()
  // A category without traits gets both defaults: a shortened list, drawn as rows.
  const { showsAllOptions = false, isChipItemView = false } = categoryTraits[category] ?? {}
  // This return has to stay below the hooks above, since React needs the same hooks on each render
  // and items may become empty or filled later.
  if (items.length === 0) {
    return (
      <Text style={[fieldText, { paddingHorizontal: sectionInset, paddingBottom: 16, color: mutedInk }]}>
        {s.focusNoCategoryItems(s[category])}
      </Text>
    )
  }
  // Chosen values go first so that the cut cannot hide them behind the button. If the fourth of
  // five is chosen, the fourth, first and second are seen. A category that shows all its options
  // keeps their order, and nothing jumps on a tap.
  const shown = showsAllOptions ? items : chosenFirst(state, category, items).slice(0, shownAtFirst)
  const views = shown.map(value =>
    value.valueType === 'rangeFilterOption' ? (
      <RangeFilterView key={value.type} option={value} category={category} onChoice={onChoice} />
    ) : (
      <FilterValueItem
        key={keyOfValue(value)}
        value={value}
        category={category}
        indent={isChipItemView ? 0 : listItemIndent}
        onTap={() => {
          // Has to come before the toggle, because the place of the section is measured as it was
          // before the choice.
          onChoice()
          cubit.toggleFilter({ category, value, excluded: false })
        }}
      />
    ),
  )
  return (
    <View ref={context.ref} style={{ paddingBottom: 12 }}>
      {isChipItemView ? (
        <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 8, paddingHorizontal: sectionInset }}>
          {views}
        </View>
      ) : (
        views
      )}
      {!showsAllOptions && items.length > shownAtFirst && (
        <ViewMoreButton onTap={() => FocusCategoryAllItemsDialog.showAllItemsDialog(context, category)} />
      )}
    </View>
  )
}

function ViewMoreButton({ onTap }: { onTap: () => void }) {
  const { sectionInset } = useFocusDialogLayout()
  const { focusAccent } = useColorTheme()
  return (
    <Pressable
      testID="focus_more"
      accessibilityRole="button"
      onPress={onTap}
      pressedStyle={{ opacity: 0.5 }}
      style={{ paddingHorizontal: sectionInset, paddingVertical: 12 }}
    >
      <Text style={[useTextTheme().fieldText, { fontWeight: 700, color: focusAccent }]}>
        {useS().focusViewMore}
      </Text>
    </Pressable>
  )
}
