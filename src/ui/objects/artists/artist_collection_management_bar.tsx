/*
 * Builds the bar above a list: toggle buttons for the offered filters on one side, and on the
 * other a menu that joins views, sort orders and an optional toggle. Filters act directly on the
 * `filters` object, while choices in the menu go to `onSelected`. In both cases the answer that
 * comes back, not the tap itself, decides what is shown as active.
 */
import { type ReactNode, useState } from 'react'
import { PrimaryToggleIconButton } from '#src/design_system/controls/buttons/toggle_buttons.tsx'
import {
  type BaseMenuItemInfo,
  type IdentifierMenuItemPair,
  PrimaryStringMenuItem,
} from '#src/design_system/controls/menus/menu_items.tsx'
import { PrimaryPopUpMenuButton } from '#src/design_system/controls/menus/popup_menus.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { BrowserGroupFilters, FilteredGroup } from '#src/ui/lists/albums_recordings_browser_state.ts'
import { menuItemsFromSortItemInfo, type SortMenuItemInfo } from '#src/ui/menus/sort_menu_items.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { CompletePerformancesToggle } from './complete_performances_toggle.tsx'

/** One of the lists that the bar switches between. */
export interface CollectionBarViewItemInfo {
  /**
   * Views and sort orders share one menu, and `onSelected` receives nothing but the identifier, so
   * a view and a sort order must not have the same one.
   */
  identifier: string
  title: string
  icon: ReactNode
  isSelected: boolean
}

export interface ArtistCollectionManagementBarProps {
  filters: BrowserGroupFilters
  /** What they filter. */
  groups: readonly FilteredGroup[]
  viewItems?: readonly CollectionBarViewItemInfo[]
  sortItems?: readonly SortMenuItemInfo[]
  completeWorksFilter?:
    | { title: string; isActive: boolean; onChanged: (isActive: boolean) => void }
    | undefined
  /**
   * Read only at the first render, as the initial value of a state; a later change of this prop
   * does not move the selection.
   */
  initialSelection: string
  /** What the menu's button reads. */
  menuTitle: string
  /**
   * Returns the identifier to mark as selected, which may differ from the one chosen.
   */
  onSelected: (identifier: string) => string
}

/**
 * `as const` keeps the literal types, so that `filters[filter]` and `s[label]` are checked against
 * real keys.
 */
const filterButtons = [
  { filter: 'inLibraryOnly', icon: 'library', label: 'library' },
  { filter: 'favoritesOnly', icon: 'favorite', label: 'favorites' },
] as const

/** Above a list of an artist's or a composition's things: how it is filtered and sorted, and which list it is. */
export function ArtistCollectionManagementBar({
  filters,
  groups,
  viewItems = [],
  sortItems = [],
  completeWorksFilter,
  initialSelection,
  menuTitle,
  onSelected,
}: ArtistCollectionManagementBarProps) {
  const s = useS()
  const [selected, setSelected] = useState(initialSelection)
  const items: BaseMenuItemInfo[] = []
  // A heading is added only along with its items, so an empty group leaves no trace in the menu.
  if (viewItems.length > 0) items.push(heading(s.view), ...viewItems.map(viewItem))
  if (sortItems.length > 0) items.push(heading(s.sortBy), ...menuItemsFromSortItemInfo(sortItems))
  // The toggle reports the requested value to the caller and then accepts it unconditionally.
  if (completeWorksFilter) {
    const { title, isActive, onChanged } = completeWorksFilter
    const toggle = (
      <CompletePerformancesToggle
        title={title}
        value={isActive}
        valueChangeHandler={requested => {
          onChanged(requested)
          return requested
        }}
      />
    )
    // Tapping is off for the row as a whole: it is not a choice, and the toggle inside handles its
    // own change.
    items.push('separator', { identifier: 'CompletePerformances', tappingEnabled: false, item: toggle })
  }
  // A filter that is not offered for these groups gets no button. The validator of a button
  // performs the toggle itself, and the button takes the state that `toggle` returns.
  return (
    <View
      style={{
        flexDirection: 'row',
        alignItems: 'center',
        gap: 8,
        paddingHorizontal: 16,
        paddingVertical: 24,
      }}
    >
      {filterButtons
        .filter(({ filter }) => filters.isOffered(filter, groups))
        .map(({ filter, icon, label }) => (
          <PrimaryToggleIconButton
            key={filter}
            sizeCategory="small"
            accessibilityLabel={s[label]}
            initialActivationState={filters[filter] ? 'activated' : 'deactivated'}
            stateChangeValidator={() => (filters.toggle(filter) ? 'activated' : 'deactivated')}
          >
            <Icon name={icon} />
          </PrimaryToggleIconButton>
        ))}
      <View style={{ flex: 1, minWidth: 0, alignItems: 'flex-end' }}>
        <PrimaryPopUpMenuButton
          menuItems={items}
          selectedItemIdentifier={selected}
          selectedTitle={menuTitle}
          choiceHandler={identifier => {
            // The answer goes both into the state, for the next render, and back to the button, so
            // the two agree even if the caller keeps another selection.
            const answer = onSelected(identifier)
            setSelected(answer)
            return answer
          }}
        />
      </View>
    </View>
  )
}

/**
 * A heading is an item of the menu like the others, but with tapping switched off.
 */
const heading = (text: string): IdentifierMenuItemPair => ({
  identifier: '',
  tappingEnabled: false,
  item: (
    <BodyText bodyTextType="bodyText3" colorId={colorIds.tertiaryText}>
      {inCapitals(text)}
    </BodyText>
  ),
})

/**
 * The mark comes from the item's own `isSelected` and not from the bar's state, so the caller has
 * to pass updated items after a change of view.
 */
const viewItem = ({
  identifier,
  title,
  icon,
  isSelected,
}: CollectionBarViewItemInfo): IdentifierMenuItemPair => ({
  identifier,
  title,
  item: (
    <PrimaryStringMenuItem
      label={title}
      leadingIcon={icon}
      iconInsets={{ paddingTop: 0, paddingBottom: 0, paddingStart: 0, paddingEnd: 16 }}
      isSelected={isSelected}
    />
  ),
})
