import {
  type IdentifierMenuItemPair,
  PrimarySortableStringMenuItem,
  type SortIndicatorOrientation,
} from '#src/design_system/controls/menus/menu_items.tsx'

/** One way to sort, in the menu of a section of a page. */
export interface SortMenuItemInfo {
  /** What the menu tells when it is chosen. */
  identifier: string
  title: string
  orientation: SortIndicatorOrientation
  /** Turns the order round; the arrow then points as it answers. */
  onInverted: () => SortIndicatorOrientation
  isSelected: boolean
}

export const menuItemsFromSortItemInfo = (infos: readonly SortMenuItemInfo[]): IdentifierMenuItemPair[] =>
  infos.map(({ identifier, title, orientation, onInverted, isSelected }) => ({
    identifier,
    title,
    item: (
      <PrimarySortableStringMenuItem
        label={title}
        sortOrientation={orientation}
        sortTapHandler={onInverted}
        isSelected={isSelected}
      />
    ),
  }))
