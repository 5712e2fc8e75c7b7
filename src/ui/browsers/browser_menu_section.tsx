/*
 * Lays out the row of controls under a browser's title and turns presses into calls to the browser
 * that owns the list. Filter and sort values come in as props and changes go out through
 * callbacks; the buttons keep no copy of their own here. The frame around the browser supplies
 * automation ids and the scroller, which is sent back to the top after a choice in the sort menu.
 * Favourites, downloads and tags share one toggle button, though for tags a press opens a menu
 * instead of switching anything.
 */
import { type ReactNode, useMemo } from 'react'
import { PrimaryToggleIconButton } from '#src/design_system/controls/buttons/toggle_buttons.tsx'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import type {
  IdentifierMenuItemPair,
  IdentifierMenuTitlePair,
  SortIndicatorOrientation,
} from '#src/design_system/controls/menus/menu_items.tsx'
import { PrimaryPopUpMenuButton, type Sorting } from '#src/design_system/controls/menus/popup_menus.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Tag } from '#src/library/tags/tag.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { CommonFocusButton } from '#src/ui/focus/common_focus_button.tsx'
import type { FocusCubit } from '#src/ui/focus/focus_cubit.ts'
import { pageAccentKey } from '#src/ui/pages/base_page.tsx'
import { TabletTouchTarget } from '#src/ui/sections/tablet_pieces.tsx'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { useListenable, useStateOf } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import type { Style } from '#toolkit/views/style.ts'
import { useBrowserFrame } from './browser_page.tsx'
import { FocusOnTagsMenu } from './focus_on_tags_menu.tsx'

// The buttons below the title of a browser: filters on one side, the sort on the other.

const row = { flexDirection: 'row', alignItems: 'center', gap: 8 } as const

export interface BrowserSortMenu extends Pick<Sorting, 'upArrow' | 'downArrow'> {
  items: readonly IdentifierMenuTitlePair[]
  /** Below the others; they don't sort. */
  customItems?: readonly (IdentifierMenuItemPair & { onChosen: () => void })[]
  selected: string
  isAscending: boolean
  /**
   * Gets identifiers that match none of the `customItems`; those call their own `onChosen`
   * instead.
   */
  onSortChosen: (identifier: string) => void
  onDirectionChosen: (isAscending: boolean) => void
  constraints?: Pick<Style, 'minWidth'>
}

/** Sorts a list by one of these. */
export const sortMenuOf = (
  list: { sort: string; sortIsAscending: boolean },
  items: BrowserSortMenu['items'],
): BrowserSortMenu => ({
  items,
  selected: list.sort,
  isAscending: list.sortIsAscending,
  // The callbacks write to the list itself, while `selected` and `isAscending` are read once, when
  // `sortMenuOf` is called. The menu must therefore be made anew after a change, or it goes on
  // showing the old sort.
  onSortChosen: sort => {
    list.sort = sort
  },
  onDirectionChosen: isAscending => {
    list.sortIsAscending = isAscending
  },
})

export interface BrowserHeadingMenuSectionProps {
  /** Usually `BrowserFilterButtons`. */
  leading?: ReactNode
  /** That takes all the room which the sort button leaves. */
  isLeadingExpanded?: boolean
  /** There is no sort button without it. */
  sort?: BrowserSortMenu | undefined
  /**
   * Called even when there is no `sort`; it then wraps an empty switcher.
   */
  wrapSortButton?: ((button: ReactNode) => ReactNode) | undefined
}

/**
 * The switcher stays in place without a sort, so that the button can fade in and out when `sort`
 * comes or goes. The minimum height keeps the row from collapsing meanwhile.
 */
export const BrowserHeadingMenuSection = ({
  leading,
  isLeadingExpanded,
  sort,
  wrapSortButton = button => button,
}: BrowserHeadingMenuSectionProps) => (
  <View style={[row, { justifyContent: 'space-between', minHeight: 32 }]}>
    <View style={isLeadingExpanded && { flex: 1 }}>{leading}</View>
    <View style={{ flexShrink: 1 }}>
      {wrapSortButton(<CrossFadeSwitcher rate="slow">{sort && <SortButton {...sort} />}</CrossFadeSwitcher>)}
    </View>
  </View>
)

/**
 * Ascending is the arrow up; `sortChangeHandler` below makes the reverse step and must agree with
 * this.
 */
const orientationOf = (isAscending: boolean): SortIndicatorOrientation => (isAscending ? 'up' : 'down')

function SortButton({
  items,
  customItems = [],
  selected,
  isAscending,
  onSortChosen,
  onDirectionChosen,
  constraints,
  ...arrows
}: BrowserSortMenu) {
  const { id, scroller } = useBrowserFrame()
  const accent = useInherited(pageAccentKey)
  // The accent can change its colour id while remaining the same object, so the button has to
  // listen to it to be redrawn with the new background.
  useListenable(accent)
  const backgroundColor = useThemeColor(accent?.backgroundColorId)
  return (
    <UiLogPoint itemDescription="Sort popup menu">
      <TabletTouchTarget>
        <PrimaryPopUpMenuButton
          automationId={id('sort')}
          title={inCapitals(useS().sortBy)}
          menuItems={customItems.length > 0 ? [...items, 'separator', ...customItems] : items}
          selectedItemIdentifier={selected}
          overrideBackgroundColor={backgroundColor}
          menuConstraints={constraints}
          choiceHandler={identifier => {
            // Custom items are looked up first, so one that shared its identifier with a sort
            // would take that sort's place. Identifiers must be distinct across both lists.
            const custom = customItems.find(item => item.identifier === identifier)
            if (custom) custom.onChosen()
            else onSortChosen(identifier)
            // Follows the callback, so the list has been told of the choice before it jumps to its
            // start.
            scroller.jumpTo(0)
            // The returned identifier is the one to be marked as selected. A custom item is an
            // action, not a sort: if `title` is selected and a custom item is chosen, `title` is
            // returned and stays marked.
            return custom ? selected : identifier
          }}
          sorting={{
            ...arrows,
            sortOrientation: orientationOf(isAscending),
            sortChangeHandler: orientation => {
              onDirectionChosen(orientation === 'up')
              scroller.jumpTo(0)
              return orientation
            },
          }}
        />
      </TabletTouchTarget>
    </UiLogPoint>
  )
}

// — Filters —

interface FilterToggle {
  isActive: boolean
  /** False while it would leave nothing. */
  isEnabled: boolean
  /**
   * Receives the state asked for, not the present one. The owner has to pass a new `isActive` for
   * the button to change.
   */
  onChanged: (isActive: boolean) => void
}

export interface BrowserFilterButtonsProps {
  focus?: { cubit: FocusCubit; onPressed: () => void } | undefined
  favorites?: FilterToggle
  /**
   * There is no `isEnabled` here, unlike for the other filters: the tag button finds that out from
   * the profile's tags.
   */
  tags?: { selected: readonly Tag[]; onChanged: (tags: readonly Tag[]) => void }
  downloads?: FilterToggle | undefined
}

/** The filters of a browser; each is there if it is given. */
export function BrowserFilterButtons({ focus, favorites, tags, downloads }: BrowserFilterButtonsProps) {
  const { id } = useBrowserFrame()
  const s = useS()
  return (
    <View style={row}>
      {focus && <FocusButton {...focus} />}
      {favorites && (
        <FilterButton
          {...favorites}
          name="Favorite button"
          label={s.favorites}
          automationId={id('filter_favorites')}
          icons={['favorite', 'notFavorite']}
        />
      )}
      {tags && <BrowserTagButton {...tags} automationId={id('filter_tags')} />}
      {downloads && (
        <FilterButton
          {...downloads}
          name="Download button"
          label={s.downloads}
          automationId={id('filter_downloads')}
          icons={['download', 'download']}
        />
      )}
    </View>
  )
}

interface FilterButtonProps extends FilterToggle {
  name: string
  label: string
  automationId: string | undefined
  /** While it filters, and while it doesn't. */
  icons: readonly [IconName, IconName]
}

/**
 * Fully steered by its props. With `isActive` true and `isEnabled` false it can still be pressed;
 * with both false it is disabled.
 */
const FilterButton = ({
  isActive,
  isEnabled,
  onChanged,
  name,
  label,
  automationId,
  icons,
}: FilterButtonProps) => (
  <UiLogPoint itemDescription={name}>
    <TabletTouchTarget>
      <PrimaryToggleIconButton
        sizeCategory="small"
        automationId={automationId}
        accessibilityLabel={label}
        // A filter that has come to leave nothing must still be switched off.
        enabledState={isEnabled || isActive ? 'enabled' : 'disabled'}
        initialActivationState={isActive ? 'activated' : 'deactivated'}
        // What it then shows is what the browser does.
        stateChangeValidator={requested => {
          // The answer below is the present state, not the requested one, so a press alone never
          // flips the button. It flips when the owner renders it with another `isActive`, which
          // also suits an owner that turns the request down.
          onChanged(requested === 'activated')
          return isActive ? 'activated' : 'deactivated'
        }}
        deactivatedChild={<Icon name={icons[1]} />}
      >
        <Icon name={icons[0]} />
      </PrimaryToggleIconButton>
    </TabletTouchTarget>
  </UiLogPoint>
)

export interface BrowserTagButtonProps {
  selected: readonly Tag[]
  onChanged: (tags: readonly Tag[]) => void
  automationId: string | undefined
}

/** Lets a person choose by which tags a browser is filtered. It can be pressed once the profile has any. */
function BrowserTagButton({ selected, onChanged, automationId }: BrowserTagButtonProps) {
  const context = useViewContext()
  const s = useS()
  const { tagManager, profileManager } = useCore()
  // Renders again when the tag manager reports a change; the `version` read below then makes the
  // memo look for tags anew. Both are needed, as a memo is only checked during a render.
  useListenable(tagManager)
  const profileId = profileManager.selectedProfile?.profileId ?? ''
  const { version } = tagManager
  // biome-ignore lint/correctness/useExhaustiveDependencies: the manager's version stands for its tags
  const hasTags = useMemo(
    () => tagManager.browseTags({ profileId }).length > 0,
    [tagManager, profileId, version],
  )
  // Depends on the selection alone. If the profile's last tag disappears while some are still
  // selected, the button stays active and thus enabled, so that the menu can be opened to clear
  // them.
  const isActive = selected.length > 0
  return (
    <FilterButton
      name="Tag button"
      label={s.tags}
      automationId={automationId}
      icons={['tag', 'tag']}
      isActive={isActive}
      isEnabled={hasTags}
      onChanged={() => FocusOnTagsMenu.show(context, { selected, onChanged })}
    />
  )
}

function FocusButton({ cubit, onPressed }: NonNullable<BrowserFilterButtonsProps['focus']>) {
  const { id } = useBrowserFrame()
  const { connectivity } = useCore()
  // The number of filters settles everything the button shows: with 2 it is active, enabled even
  // offline, and given the count 2. With 0 it is inactive, disabled offline, and given `undefined`
  // instead of a zero.
  const count = useStateOf(cubit, ({ focusFilter }) => focusFilter.filters.length)
  return (
    <CommonFocusButton
      automationId={id('focus')}
      // Without the server, a focus can only be given up.
      isEnabled={count > 0 || !connectivity.showsOfflineContent}
      isActive={count > 0}
      activeFilterCount={count || undefined}
      onPressed={onPressed}
    />
  )
}
