/*
 * Shows a row of tabs with a search icon and swaps both for a filter field. A tap on the icon
 * opens the `SearchFilter` kept here, `SwappableSearchFilterEditBox` follows that filter and makes
 * the swap, and the typed text goes to the caller, who does the filtering.
 */
import { useState } from 'react'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { type TabController, TabNavigationBar } from '#src/design_system/controls/tab_navigation_bar.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { View } from '#toolkit/views/basic.ts'
import { SwappableSearchFilterEditBox } from './search_edit_boxes.tsx'
import { SearchFilter } from './search_filter.ts'

export interface SearchableTabNavigationBarProps {
  /**
   * Held by the caller, so it outlives the tabs while the field is in their place.
   */
  controller: TabController
  titles: readonly string[]
  /** Told the text of the filter whenever it changes. */
  onChanged: (text: string) => void
  automationId?: string
}

const tabsRow = {
  flexDirection: 'row',
  justifyContent: 'space-between',
  alignItems: 'center',
} as const

/** Tabs with a magnifying glass, by which a filter field takes their place. */
export function SearchableTabNavigationBar({
  controller,
  titles,
  onChanged,
  automationId,
}: SearchableTabNavigationBarProps) {
  // Made lazily and once per mounted bar; a new filter at each render would lose the text and the
  // open state.
  const [filter] = useState(() => new SearchFilter())
  return (
    <SwappableSearchFilterEditBox filter={filter} onChanged={onChanged} automationId={automationId}>
      <View style={tabsRow}>
        <TabNavigationBar type="standard" alignsTitle controller={controller} titles={titles} />
        <InteractiveIcon icon="search" accessibilityLabel={useS().search} onTap={() => filter.open()} />
      </View>
    </SwappableSearchFilterEditBox>
  )
}
