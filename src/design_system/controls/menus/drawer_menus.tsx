import type { ReactNode } from 'react'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useThemeColor, useThemeSpec } from '#src/design_system/themes/theme.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import type { Route } from '#toolkit/views/navigator.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { DraggableSheet, showSheet } from '#toolkit/views/sheet.tsx'
import { AnimatedContentSwapper } from '../content_swapper.tsx'
import { PrimaryDrawer, type PrimaryDrawerOptions } from '../drawers/primary_drawer.tsx'
import { asWideAsScreen, SheetMaxWidthBox } from '../drawers/sheet_max_width.tsx'
import { InteractionHighlighter } from '../interaction_highlighter.tsx'
import { StandardSeparator } from '../separators.tsx'
import type { IdentifierMenuItemPair } from './menu_items.tsx'

export interface PrimaryDrawerMenuOptions
  extends Pick<PrimaryDrawerOptions, 'autoSizeToContent' | 'initialPixelHeight' | 'useWideSheetCloseButton'> {
  /** Asked whenever the menu is built, with a context inside the drawer. */
  itemsBuilder: (context: ViewContext) => readonly IdentifierMenuItemPair[]
  /** Does what an entry is for. Only true closes the menu. */
  selectionHandler: (identifier: string, auxInfo: unknown, context: ViewContext) => boolean
  /** Puts something around the list, or above it. */
  compositeContentWrapper?: (list: ReactNode) => ReactNode
  getMenuItemsPinnedAtBottom?: () => readonly IdentifierMenuItemPair[]
}

/**
 * A list of entries in a drawer as high as they are. A `PrimaryDrawerRebuildRequestNotification` from inside has it ask
 * for its entries anew.
 */
export class PrimaryDrawerMenu {
  readonly #options: PrimaryDrawerMenuOptions

  constructor(options: PrimaryDrawerMenuOptions) {
    this.#options = options
  }

  /** Settles with the identifier of the entry that closed the menu, or none. */
  show(context: ViewContext): Promise<string | undefined> {
    const { itemsBuilder, selectionHandler, compositeContentWrapper, ...options } = this.#options
    const { getMenuItemsPinnedAtBottom: pinned, ...drawerOptions } = options
    const select: Select = ({ identifier, auxInfo }, context) => {
      if (selectionHandler(identifier, auxInfo, context)) (context.route as Route<string>).close(identifier)
    }
    const content = () => {
      const list = <MenuList build={itemsBuilder} onSelect={select} />
      return compositeContentWrapper?.(list) ?? list
    }
    return new PrimaryDrawer<string>(content, {
      autoSizeToContent: true,
      presentsAsDialogWhenWide: true,
      ...drawerOptions,
      pinnedAtBottomBuilder: pinned && (() => <PinnedItems items={pinned()} onSelect={select} />),
    }).show(context)
  }
}

type Select = (item: IdentifierMenuItemPair, context: ViewContext) => void

function MenuList({
  build,
  onSelect,
}: {
  build: PrimaryDrawerMenuOptions['itemsBuilder']
  onSelect: Select
}) {
  const items = build(useViewContext())
  return (
    <ScrollView>
      <AnimatedContentSwapper rate="normal" alignment="fill" style={{ width: '100%' }}>
        <View key={items.length}>
          <MenuItems items={items} onSelect={onSelect} />
        </View>
      </AnimatedContentSwapper>
    </ScrollView>
  )
}

function PinnedItems(props: MenuItemsProps) {
  const backgroundColor = useThemeColor(colorIds.surface)
  if (props.items.length === 0) return null
  return (
    <View style={{ backgroundColor, paddingBottom: 16 }}>
      <StandardSeparator />
      <MenuItems {...props} />
    </View>
  )
}

interface MenuItemsProps {
  items: readonly IdentifierMenuItemPair[]
  onSelect: Select
}

/** Of more than these, as of somebody's thousands of tags, only those near the window exist. */
const mostAtOnce = 100

function MenuItems({ items, onSelect }: MenuItemsProps) {
  // Identifiers may be the same, and another number makes another list.
  const build = (index: number) => <MenuItem key={index} item={items[index]!} onSelect={onSelect} />
  if (items.length <= mostAtOnce) return items.map((_, index) => build(index))
  return <LazyList count={items.length} render={build} />
}

function MenuItem({ item, onSelect }: { item: IdentifierMenuItemPair; onSelect: Select }) {
  const context = useViewContext()
  const spec = useThemeSpec('drawerMenu', styleIds.drawerMenu.general)
  const padding = item.padding ?? { paddingHorizontal: 16, paddingVertical: 18 }
  const content = <View style={[spec?.entryTextStyle.style, padding]}>{item.item}</View>
  if (item.tappingEnabled === false) return <View testID={item.automationId}>{content}</View>
  return (
    <InteractionHighlighter
      automationId={item.automationId}
      defaultColor={spec?.backgroundColor}
      activatedColor={spec?.highlightColor}
      onTap={() => onSelect(item, context)}
    >
      {content}
    </InteractionHighlighter>
  )
}

/** Gives the icon of an entry the colour that icons have in these menus. */
export const DrawerMenuIcon = ({ children }: { children: ReactNode }) => (
  <View style={{ color: useThemeSpec('drawerMenu', styleIds.drawerMenu.general)?.iconColor }}>
    {children}
  </View>
)

export interface DrawerMenuOptions {
  /** Parts of the height that there is. */
  initialHeightFraction: number
  minHeightFraction: number
  /** As wide as the screen, with square corners. */
  fillsScreen?: boolean
  staysBelowStatusBar?: boolean
}

/** Any content in a sheet that can be dragged up to the whole height. */
export class DrawerMenu {
  readonly #builder: (drawer: Route) => ReactNode
  readonly #options: DrawerMenuOptions

  constructor(builder: (drawer: Route) => ReactNode, options: DrawerMenuOptions) {
    this.#builder = builder
    this.#options = options
  }

  /** Settles when the sheet is closed, in whatever way. */
  async show(context: ViewContext): Promise<void> {
    const { fillsScreen, staysBelowStatusBar } = this.#options
    const build = (route: Route) => <MenuSheet options={this.#options}>{this.#builder(route)}</MenuSheet>
    await showSheet(
      context,
      route => (fillsScreen ? build(route) : <SheetMaxWidthBox>{build(route)}</SheetMaxWidthBox>),
      { style: asWideAsScreen, usesSafeArea: staysBelowStatusBar },
    )
  }
}

function MenuSheet({ options, children }: { options: DrawerMenuOptions; children: ReactNode }) {
  const { fillsScreen, initialHeightFraction, minHeightFraction } = options
  const radius = fillsScreen ? 0 : 10
  const backgroundColor = useThemeSpec('drawerMenu', styleIds.drawerMenu.general)?.backgroundColor
  return (
    <DraggableSheet
      testID="sheet_content_column"
      first={initialHeightFraction}
      least={minHeightFraction}
      most={1}
      style={{ backgroundColor, borderTopStartRadius: radius, borderTopEndRadius: radius }}
    >
      {children}
    </DraggableSheet>
  )
}
