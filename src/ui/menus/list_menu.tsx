import { type ReactNode, useEffect, useRef } from 'react'
import { type Listenable, ValueNotifier } from '#common/change_notifier.ts'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { PrimaryDrawerRebuildRequestNotification } from '#src/design_system/controls/drawers/primary_drawer.tsx'
import { useIsWide } from '#src/design_system/controls/drawers/sheet_max_width.tsx'
import { DrawerMenuIcon, PrimaryDrawerMenu } from '#src/design_system/controls/menus/drawer_menus.tsx'
import type { IdentifierMenuItemPair } from '#src/design_system/controls/menus/menu_items.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { Insets } from '#src/design_system/themes/theme_specs.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { usePromised } from '#src/ui/layout/following.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { screenKey, useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/** Answers whether the menu closes. It is given a context inside the menu. */
export type ItemSelectionHandler = (drawer: ViewContext) => boolean

/** One line of a menu. A tap on a row or a header without a handler closes the menu. */
export interface ListMenuItem {
  /**
   * A `switch` stands in line with the rows, and acts by itself; so does a `view`, which takes the whole width. A
   * `placeholder` keeps room for a row that may come.
   */
  type: 'row' | 'header' | 'divider' | 'placeholder' | 'switch' | 'view'
  title?: string
  /** Takes the title's place when it is known. */
  laterTitle?: Promise<string | undefined>
  /** Above the title. */
  caption?: string
  icon?: ReactNode
  /** Of the title and the icon. */
  colorId?: string | undefined
  /** Has the title written in bold, as those of headers are. */
  highlightValue?: boolean
  /** Has the distances of a `switch`: for the other lines of menus with those. */
  isRoomy?: boolean
  /** At the end of the line. */
  trailing?: ReactNode
  /** What stands there in place of all that. */
  content?: ReactNode
  /** It begins where other lines have their icons. */
  isInLineWithIcons?: boolean
  automationId?: string
  itemEnabled?: boolean
  onSelected?: ItemSelectionHandler
  onDisabledSelected?: ItemSelectionHandler
}

/** An entry about which somebody has to be asked first. It isn't there when the answer is none, or doesn't come. */
export interface ListMenuItemWithFuture {
  future: Promise<ListMenuItem | undefined>
  /** Stands there until then. */
  loadingItem?: ListMenuItem
}

/** An entry that comes and goes while the menu is open. */
export interface ListMenuItemWithListenable {
  listenable: Listenable
  build: () => ListMenuItem | undefined
}

export type ListMenuEntry = ListMenuItem | ListMenuItemWithFuture | ListMenuItemWithListenable | undefined

interface ListMenuOptions {
  /** Has the menu ask for its entries again. */
  listenable?: Listenable
  /** Those that stay at its foot while the others are scrolled. */
  pinnedItemsBuilder?: () => readonly ListMenuItem[]
  /** Of the screen; as high as its entries unless told otherwise. */
  initialHeightFraction?: number
}

/** The menus of things: a drawer with entries that do something. */
export const ListMenu = {
  /** Settles with what the menu was closed with: the entry's name, or none when somebody has left it. */
  async show(context: ViewContext, entries: readonly ListMenuEntry[]): Promise<string | undefined> {
    const items = new ValueNotifier(entries.map(itemNow))
    using ends = new DisposableStack()
    for (const [index, entry] of entries.entries()) {
      const put = (item?: ListMenuItem) => {
        if (item !== items.value[index]) items.value = items.value.with(index, item)
      }
      if (entry && 'future' in entry) entry.future.then(put, () => put())
      if (!entry || !('listenable' in entry)) continue
      const { listenable, build } = entry
      const follow = () => put(build())
      listenable.addListener(follow)
      ends.defer(() => listenable.removeListener(follow))
    }
    return await ListMenu.showWithListMenuItemsBuilder(context, () => items.value, { listenable: items })
  },

  showWithListMenuItemsBuilder(
    context: ViewContext,
    itemsBuilder: () => readonly (ListMenuItem | undefined)[],
    { listenable, pinnedItemsBuilder, initialHeightFraction }: ListMenuOptions = {},
  ): Promise<string | undefined> {
    const { height = 0 } = context.read(screenKey)?.window.value ?? {}
    return new PrimaryDrawerMenu({
      useWideSheetCloseButton: true,
      ...(initialHeightFraction && {
        autoSizeToContent: false,
        initialPixelHeight: initialHeightFraction * height,
      }),
      itemsBuilder: () =>
        itemsBuilder()
          .filter(item => item !== undefined)
          .map(pairOf),
      ...(pinnedItemsBuilder && { getMenuItemsPinnedAtBottom: () => pinnedItemsBuilder().map(pairOf) }),
      selectionHandler: (_, item, drawer) => {
        const { itemEnabled = true, onSelected, onDisabledSelected } = item as ListMenuItem
        return (itemEnabled ? onSelected : onDisabledSelected)?.(drawer) ?? true
      },
      ...(listenable && {
        compositeContentWrapper: list => (
          <PrimaryMenuRebuildRequestWrapper listenable={listenable}>{list}</PrimaryMenuRebuildRequestWrapper>
        ),
      }),
    }).show(context)
  },
}

function itemNow(entry: ListMenuEntry): ListMenuItem | undefined {
  if (entry && 'future' in entry) return entry.loadingItem
  return entry && 'listenable' in entry ? entry.build() : entry
}

const insets = (paddingStart: number, vertical: number, paddingEnd: number): Insets => ({
  paddingStart,
  paddingTop: vertical,
  paddingEnd,
  paddingBottom: vertical,
})

function paddingOf(
  { type, icon, isInLineWithIcons = Boolean(icon), isRoomy }: ListMenuItem,
  isWide: boolean,
): Insets | undefined {
  const side = isWide ? 24 : 16
  if (type === 'switch') return insets(16, 0, 16)
  if (type !== 'row' && type !== 'header') return undefined
  const isHeader = type === 'header'
  if (isRoomy) return insets(16, 18, isHeader ? 56 : 16)
  if (isWide) return isHeader ? insets(side, 24, 56) : insets(side, 15, side)
  return insets(isInLineWithIcons ? 6 : side, 15, isHeader ? 40 : side)
}

const pairOf = (item: ListMenuItem): IdentifierMenuItemPair => ({
  identifier: item.automationId ?? '',
  ...(item.automationId && { automationId: item.automationId }),
  auxInfo: item,
  tappingEnabled: item.type === 'row' || item.type === 'header',
  padding: insets(0, 0, 0),
  item: <Entry item={item} />,
})

function Entry({ item }: { item: ListMenuItem }) {
  const isWide = useIsWide()
  return <View style={paddingOf(item, isWide)}>{drawn(item)}</View>
}

function drawn(item: ListMenuItem): ReactNode {
  if (item.type === 'divider') return <StandardSeparator />
  if (item.type === 'placeholder') return <View style={{ height: 54 }} />
  return item.content ?? <StandardRow item={item} />
}

function StandardRow({ item }: { item: ListMenuItem }) {
  const { type, title = '', laterTitle, caption, icon, trailing, itemEnabled = true, colorId } = item
  const isHeader = type === 'header'
  const { highlightValue = isHeader || caption !== undefined, isRoomy = false } = item
  const color = useThemeColor(itemEnabled ? colorId : colorIds.disabledTitle)
  const titleOf = (text: string) => (
    <BodyText
      key={text}
      bodyTextType={caption === undefined ? 'bodyText1' : 'bodyText2'}
      highlightValue={highlightValue}
      colorId={itemEnabled ? (colorId ?? colorIds.primaryText) : colorIds.disabledTitle}
      wrapText={isHeader}
      overflowType="ellipsis"
    >
      {text}
    </BodyText>
  )
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center' }}>
      {icon && (
        <IconRegion color={color} isRoomy={isRoomy}>
          {icon}
        </IconRegion>
      )}
      <View style={{ flex: 1, minWidth: 0 }}>
        {caption !== undefined && (
          <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText}>
            {inCapitals(caption)}
          </BodyText>
        )}
        {laterTitle ? <LaterText text={laterTitle} meanwhile={title} build={titleOf} /> : titleOf(title)}
      </View>
      {trailing}
    </View>
  )
}

interface LaterTextProps {
  text: Promise<string | undefined>
  meanwhile: string
  build: (text: string) => ReactNode
}

const LaterText = ({ text, meanwhile, build }: LaterTextProps) => (
  <AnimatedContentSwapper alignment="topStart">
    {build(usePromised(() => text, text) ?? meanwhile)}
  </AnimatedContentSwapper>
)

interface IconRegionProps {
  color?: string | undefined
  isRoomy?: boolean
  children: ReactNode
}

/** The column of the icons. On a wide screen they stand nearer to its start. The larger ones make no row higher. */
export function IconRegion({ color, isRoomy = false, children }: IconRegionProps) {
  const isWide = useIsWide()
  const tinted = color ? (
    <View style={{ color }}>{children}</View>
  ) : (
    <DrawerMenuIcon>{children}</DrawerMenuIcon>
  )
  if (isRoomy) return <View style={{ marginEnd: 16 }}>{tinted}</View>
  return (
    <View style={{ width: 32, height: 24, justifyContent: 'center', marginEnd: isWide ? 0 : 8 }}>
      <View style={{ width: isWide ? 16 : 32, alignItems: 'center' }}>{tinted}</View>
    </View>
  )
}

interface PrimaryMenuRebuildRequestWrapperProps {
  listenable: Listenable
  children: ReactNode
}

/** Has the menu around it ask for its entries again whenever `listenable` changes. */
function PrimaryMenuRebuildRequestWrapper({ listenable, children }: PrimaryMenuRebuildRequestWrapperProps) {
  const context = useViewContext()
  useListenable(listenable)
  const { version } = listenable
  const shown = useRef(version)
  useEffect(() => {
    if (shown.current === version) return
    shown.current = version
    context.notify(new PrimaryDrawerRebuildRequestNotification())
  }, [context, version])
  return children
}
