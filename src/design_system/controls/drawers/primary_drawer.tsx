import type { ReactNode } from 'react'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useThemeSpec } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { dropFocus } from '#toolkit/tree/focus.ts'
import { NotificationListener } from '#toolkit/tree/inherited.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { showDialog } from '#toolkit/views/dialog.tsx'
import type { AvailableSize } from '#toolkit/views/measured.tsx'
import { type Route, useBackGuard } from '#toolkit/views/navigator.tsx'
import { DraggableSheet, type SheetHandle, showSheet } from '#toolkit/views/sheet.tsx'
import type { Color } from '#toolkit/views/style.ts'
import { InteractiveIcon, type InteractiveIconProps } from '../buttons/interactive_icon.tsx'
import { asWideAsScreen, isWideIn, SheetMaxWidthBox, useIsWide, useSheetWidth } from './sheet_max_width.tsx'

/** Heights are parts of the screen's height, unless they are in pixels. */
export interface DrawerHeights {
  /** As high as its content, which may then shrink but have no `flex`; wins over the other first heights. */
  autoSizeToContent?: boolean
  /** Wins over `initialPixelHeight`. Without any first height it is half the screen. */
  initialFractionHeight?: number
  initialPixelHeight?: number
  maxHeightFraction?: number
  /** Fades the last pixels of the content; true unless told otherwise. */
  useFadeRegion?: boolean
  /** Keeps clear of the window's lower inset; true unless told otherwise. */
  useSafeArea?: boolean
}

export interface PrimaryDrawerOptions extends DrawerHeights {
  backgroundColor?: Color
  closeButtonAutomationId?: string
  /** About how high the content will be in this room, in pixels. */
  contentHeightEstimator?: (context: ViewContext, room: AvailableSize) => number
  draggableScrollableController?: SheetHandle
  /** False: what is tapped while the drawer still comes up doesn't close it, as by the second half of a double tap. */
  isDismissibleWhileAnimating?: boolean
  /** Stays below the content while that scrolls. */
  pinnedAtBottomBuilder?: () => ReactNode
  /** On a wide screen it is a card in the middle. */
  presentsAsDialogWhenWide?: boolean
  useCloseButton?: boolean
  /** A larger one on a wide screen. */
  useWideSheetCloseButton?: boolean
}

/** Rises from inside a drawer to have its content built anew. */
export class PrimaryDrawerRebuildRequestNotification {}

/** So much of the content's end fades where the drawer has a fade region. */
export const drawerFadeHeight = 16

/** Rises from the bottom of the screen with any content; menus, prompts and pickers are shown in one. */
export class PrimaryDrawer<T = void> {
  readonly #contentBuilder: (drawer: Route<T>) => ReactNode
  readonly #options: PrimaryDrawerOptions

  constructor(contentBuilder: (drawer: Route<T>) => ReactNode, options: PrimaryDrawerOptions = {}) {
    this.#contentBuilder = contentBuilder
    this.#options = options
  }

  /** Settles with the value that the drawer is closed with, or none when a person leaves it. */
  show(context: ViewContext): Promise<T | undefined> {
    dropFocus(context)
    const options = this.#options
    if (options.presentsAsDialogWhenWide && isWideIn(context)) {
      return showDialog<T>(context, route => (
        <Rebuildable route={route as Route}>
          <DialogCard options={options} close={() => route.close()}>
            {this.#contentBuilder(route)}
          </DialogCard>
        </Rebuildable>
      ))
    }
    const sheet = (route: Route<T>) => (
      <Rebuildable route={route as Route}>
        <Sheet options={options} route={route as Route}>
          {this.#contentBuilder(route)}
        </Sheet>
      </Rebuildable>
    )
    return showSheet<T>(context, sheet, { style: asWideAsScreen })
  }
}

const Rebuildable = ({ route, children }: { route: Route; children: ReactNode }) => (
  <NotificationListener
    of={PrimaryDrawerRebuildRequestNotification}
    onNotification={() => {
      route.rebuild()
      return true
    }}
  >
    {children}
  </NotificationListener>
)

interface FrameProps {
  options: PrimaryDrawerOptions
  close: () => void
  children: ReactNode
}

const useDrawerSpec = () => useThemeSpec('drawer', styleIds.drawer.general)
const column = { flexGrow: 1, flexShrink: 1 } as const

/** The content with the close button in its corner, and what is pinned below it. */
function DrawerColumn({ options, close, children }: FrameProps) {
  const { pinnedAtBottomBuilder, useCloseButton = true } = options
  return (
    <View testID="sheet_content_column" style={column}>
      <View style={column}>
        {children}
        {useCloseButton && <CloseButton options={options} close={close} />}
      </View>
      {pinnedAtBottomBuilder && <View testID="sheet_pinned_content_column">{pinnedAtBottomBuilder()}</View>}
    </View>
  )
}

function CloseButton({ options, close }: Pick<FrameProps, 'options' | 'close'>) {
  const isLarge = useIsWide() && options.useWideSheetCloseButton
  return (
    <PrimaryDrawerCloseButton
      automationId={options.closeButtonAutomationId}
      onTap={close}
      size={isLarge ? 35 : undefined}
      hitAreaPadding={isLarge ? { padding: 14.5 } : { paddingHorizontal: 8, paddingVertical: 15 }}
      style={{ position: 'absolute', top: 0, end: 0 }}
    />
  )
}

export function PrimaryDrawerCloseButton(
  props: Pick<InteractiveIconProps, 'onTap' | 'size' | 'hitAreaPadding' | 'automationId' | 'style'>,
) {
  return (
    <InteractiveIcon
      {...props}
      icon="close"
      defaultColorId={useDrawerSpec()?.closeIconColorId ?? colorIds.secondaryText}
      accessibilityLabel={useS().close}
    />
  )
}

function DialogCard({ options, close, children }: FrameProps) {
  const spec = useDrawerSpec()
  return (
    <View
      testID="sheet"
      style={{
        width: '100%',
        flexShrink: 1,
        maxWidth: useSheetWidth(),
        margin: 48,
        overflow: 'hidden',
        borderRadius: spec?.cornerRadius,
        backgroundColor: options.backgroundColor ?? spec?.backgroundColor,
      }}
    >
      <DrawerColumn options={options} close={close}>
        {children}
      </DrawerColumn>
    </View>
  )
}

function Sheet({ options, route, children }: Pick<FrameProps, 'options' | 'children'> & { route: Route }) {
  const { useSafeArea = true, useFadeRegion = true, isDismissibleWhileAnimating = true } = options
  useBackGuard(() => isDismissibleWhileAnimating || route.status.value !== 'forward')
  const context = useViewContext()
  const spec = useDrawerSpec()
  const maxWidth = useSheetWidth()
  const { width = 390, height = 844, insets, keyboardInset = 0 } = useWindow() ?? {}
  const screen = {
    height,
    top: insets?.top || 40,
    bottom: useSafeArea ? (insets?.bottom ?? 0) : 0,
    keyboardInset,
  }
  const room = { width: Math.min(width, maxWidth), height: height - screen.bottom }
  const backgroundColor = options.backgroundColor ?? spec?.backgroundColor
  return (
    <SheetMaxWidthBox>
      <DraggableSheet
        {...drawerExtent(options, screen, options.contentHeightEstimator?.(context, room))}
        testID="sheet"
        handle={options.draggableScrollableController}
        style={{
          backgroundColor,
          borderTopStartRadius: spec?.cornerRadius,
          borderTopEndRadius: spec?.cornerRadius,
        }}
      >
        <DrawerColumn options={options} close={() => route.close()}>
          {children}
        </DrawerColumn>
        {useFadeRegion && backgroundColor && (
          <View
            pointerEvents="none"
            style={{
              position: 'absolute',
              bottom: 0,
              start: 0,
              end: 0,
              height: drawerFadeHeight,
              backgroundImage: `linear-gradient(transparent, ${backgroundColor})`,
            }}
          />
        )}
      </DraggableSheet>
      <View style={{ height: Math.max(screen.bottom, keyboardInset), backgroundColor }} />
    </SheetMaxWidthBox>
  )
}

export interface DrawerScreen {
  height: number
  /** What the sheet leaves free above it. */
  top: number
  /** What lies below it, unless the keyboard does. */
  bottom: number
  keyboardInset: number
}

const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)

/** How high a drawer stands, and how far it can be dragged; `estimate` is the height of its content in pixels. */
export function drawerExtent(
  {
    autoSizeToContent,
    initialFractionHeight,
    initialPixelHeight,
    maxHeightFraction,
    useFadeRegion = true,
  }: DrawerHeights,
  { height, top, bottom, keyboardInset }: DrawerScreen,
  estimate?: number,
): { first: number | 'content'; least: number; most: number } {
  const highest = 1 - top / height
  const whole = (initialPixelHeight ?? 0) + (useFadeRegion ? drawerFadeHeight : 0) + bottom
  const fromPixels = initialPixelHeight === undefined ? 0.5 : Math.max(whole / height, 0.3)
  const initial = clamp(initialFractionHeight ?? fromPixels, 0, highest)
  const estimated = estimate === undefined ? undefined : estimate / (height - bottom)
  const first = estimated ?? initial
  const least = autoSizeToContent && estimated === undefined ? 0 : Math.min(0.3, initial, first)
  // With less room above the keyboard it keeps its height as long as there is room for that.
  const growth = height / (height - keyboardInset)
  const most = Math.min((maxHeightFraction ?? 1) * growth, 1 - (top / height) * growth)
  return {
    first: autoSizeToContent ? 'content' : clamp(first * growth, 0, most),
    least: clamp(least * growth, 0, most),
    most,
  }
}
