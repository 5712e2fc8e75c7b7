import { type ReactNode, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import type { Size } from '#platform/window/window.ts'
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useAppBackgroundColor } from '#src/ui/backgrounds/app_background_color.tsx'
import { AnimatedOpacityVisibility } from '#src/ui/layout/animated_visibility.tsx'
import { appUiConfigurationOf } from '#src/ui/layout/app_ui_configuration.ts'
import { useSideInsets } from '#src/ui/layout/page_margin.tsx'
import { useAnswerOf, useValue } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { screenKey, useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { carryFrom } from '#toolkit/views/carried.tsx'
import { FloatingEntry, floatingLayerKey } from '#toolkit/views/floating.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { useInsets } from '#toolkit/views/safe_area.tsx'
import type { Style } from '#toolkit/views/style.ts'
import { TouchArea } from '#toolkit/views/touch_area.ts'
import { Overlays } from './overlays.tsx'

/** From the edges of the screen and of the panel. */
const margin = 16

export type ModelessDialogPosition = 'bottom' | 'center' | 'top'

/** How far from the screen's edges dialogs stay that stand there, beyond their usual margin. */
export interface ModelessDialogOffsets {
  readonly bottom: number
  readonly top?: number
}

export interface ModelessDialogSettings {
  build: () => ReactNode
  /** At the foot of the screen unless told otherwise. */
  dialogPosition?: ModelessDialogPosition
  /** Where its top left corner stands in the window instead, as far as there is room. */
  customPosition?: { x: number; y: number }
  positionOffsets?: ModelessDialogOffsets
  /** Keeps clear of the keyboard. */
  observeViewInsets?: boolean
  /** The ends of the space that it fills. */
  insetsInOverlay?: { start: number; end: number }
  /** It is only as wide as its content, up to this, and stands in the middle. */
  compactMaxWidth?: number
  /**
   * Above everything, rather than above what is around the view that it is shown from. At the foot of the screen it leaves
   * the bars there free.
   */
  useRootOverlay?: boolean
  showCloseButton?: boolean
  isSwipeToClose?: boolean
  /** For a dialog that can be swiped away: a tap on it. Answers whether that closes it. */
  onToastActionTap?: () => Promise<boolean> | boolean
  contentPadding?: Pick<Style, 'padding' | 'paddingHorizontal' | 'paddingVertical'>
  /** That of the application's background unless told otherwise. */
  backgroundColorId?: string
  shape?: Pick<Style, 'borderRadius'>
  onDisplayed?: () => void
  onClose?: () => void
}

/** A panel that floats above a screen which stays usable. */
export class ModelessDialog {
  readonly #settings: ModelessDialogSettings
  #entry: FloatingEntry | undefined
  #isVisible = true
  #isClosing = false
  #isSwiped = false
  #closed = Promise.withResolvers<void>()
  #overlays: Overlays | undefined

  constructor(settings: ModelessDialogSettings) {
    this.#settings = settings
  }

  get isDisplayed(): boolean {
    return this.#entry !== undefined
  }

  get isVisible(): boolean {
    return this.isDisplayed && this.#isVisible
  }

  /** A dialog that has closed can be shown again. */
  show(context: ViewContext): void {
    const layer = context.read(floatingLayerKey)
    if (this.#entry || !layer) return
    const { useRootOverlay, onDisplayed } = this.#settings
    const startInset = appUiConfigurationOf(context).contentStartInset
    const carry = carryFrom(context)
    const entry = new FloatingEntry(() => carry(this.#build(startInset)))
    const onShown = () => {
      entry.isShown.removeListener(onShown)
      onDisplayed?.()
    }
    entry.isShown.addListener(onShown)
    this.#entry = entry
    this.#isVisible = true
    this.#isClosing = false
    this.#isSwiped = false
    this.#closed = Promise.withResolvers()
    const overlay = useRootOverlay ? layer.root : layer
    overlay.insert(entry)
    this.#overlays = Overlays.of(context)
    this.#overlays?.opened(this)
  }

  /** Resolves when the dialog has gone, which takes a moment unless that is to be at once. */
  close({ immediately = false } = {}): Promise<void> {
    const { promise } = this.#closed
    if (!this.#entry) return Promise.resolve()
    if (immediately) this.#remove()
    else if (!this.#isClosing) {
      this.#isClosing = true
      this.#entry.rebuild()
    }
    return promise
  }

  /** Hides the dialog without closing it, and shows it again. */
  setVisibility(isVisible: boolean): void {
    this.#isVisible = isVisible
    this.#entry?.rebuild()
  }

  #remove(): void {
    const entry = this.#entry
    if (!entry) return
    this.#entry = undefined
    entry.remove()
    this.#overlays?.closed(this)
    this.#settings.onClose?.()
    this.#closed.resolve()
  }

  #build(startInset: number): ReactNode {
    const close = () => void this.close()
    return (
      <ModelessDialogView
        startInset={startInset}
        settings={this.#settings}
        isVisible={this.#isVisible}
        isClosing={this.#isClosing}
        isSwiped={this.#isSwiped}
        onClose={close}
        onSwiped={() => {
          this.#isSwiped = true
          close()
        }}
        onFaded={() => this.#isClosing && this.#remove()}
      />
    )
  }
}

interface PanelProps {
  settings: ModelessDialogSettings
  isVisible: boolean
  onClose: () => void
  onSwiped: () => void
}

interface ModelessDialogViewProps extends PanelProps {
  /** What the navigation takes from the start of the screen where it is shown from. */
  startInset: number
  isClosing: boolean
  isSwiped: boolean
  onFaded: () => void
}

function ModelessDialogView({ isClosing, isSwiped, onFaded, startInset, ...panel }: ModelessDialogViewProps) {
  const { customPosition, compactMaxWidth } = panel.settings
  const [size, setSize] = useState<Size>()
  const { height } = useWindow()
  return (
    <View
      pointerEvents="box-none"
      motion={useThemeMotion('generalWidgetStateTransition')}
      style={[{ position: 'absolute' }, usePlace(panel.settings, startInset, size)]}
    >
      <View
        pointerEvents={isClosing || !panel.isVisible ? 'none' : 'auto'}
        onLayout={customPosition && setSize}
        motion={useThemeMotion('slowGeneralCrossFade')}
        style={{ maxWidth: compactMaxWidth, transform: [{ translateY: isSwiped ? height : 0 }] }}
      >
        <AnimatedOpacityVisibility visible={!isClosing} onEnd={onFaded}>
          <Panel {...panel} />
        </AnimatedOpacityVisibility>
      </View>
    </View>
  )
}

const useWindow = () => useValue(useInherited(screenKey)!.window) ?? { width: 0, height: 0, keyboardInset: 0 }

function usePlace(settings: ModelessDialogSettings, startInset: number, size: Size | undefined): Style {
  const { customPosition, compactMaxWidth } = settings
  const window = useWindow()
  const insets = useInsets()
  const sides = useSideInsets()
  const overlays = Overlays.of(useViewContext())
  const footHeight = useAnswerOf(overlays, () => overlays?.footHeight ?? 0)
  if (customPosition) {
    const { width, height } = size ?? { width: 0, height: 0 }
    const longest = window.width - insets.left - insets.right - 2 * margin
    return {
      left: Math.max(0, Math.min(customPosition.x, window.width - width)),
      top: Math.max(0, Math.min(customPosition.y, window.height - insets.bottom - margin - height)),
      ...(compactMaxWidth === undefined ? { width: longest } : { maxWidth: longest }),
    }
  }
  const { dialogPosition = 'bottom', positionOffsets, insetsInOverlay } = settings
  const covered = [
    settings.observeViewInsets ? window.keyboardInset : 0,
    settings.useRootOverlay ? footHeight : 0,
    positionOffsets?.bottom ?? 0,
  ]
  const top = insets.top + margin + (positionOffsets?.top ?? 0)
  const bottom = margin + Math.max(...covered)
  const heights = {
    top: { top },
    bottom: { bottom },
    center: { top, bottom, justifyContent: 'center' },
  } as const
  return {
    start: startInset + sides.start + margin,
    end: sides.end + margin,
    ...insetsInOverlay,
    ...heights[dialogPosition],
    alignItems: compactMaxWidth === undefined ? 'stretch' : 'center',
  }
}

function Panel({ settings, isVisible, onClose, onSwiped }: PanelProps) {
  const { shape = { borderRadius: 8 }, contentPadding = { padding: margin }, onToastActionTap } = settings
  const { shadow } = useColorTheme()
  const { color } = useAppBackgroundColor()
  const ownColor = useThemeColor(settings.backgroundColorId)
  const panel = (
    <View
      testID="modeless_dialog"
      motion={useThemeMotion('fastGeneralWidgetSwap')}
      style={[
        {
          backgroundColor: ownColor ?? color,
          boxShadow: `0 2px 8px 1px ${shadow}`,
          opacity: isVisible ? 1 : 0,
        },
        shape,
      ]}
    >
      <View style={contentPadding}>{settings.build()}</View>
      {settings.showCloseButton !== false && <CloseButton onPress={onClose} />}
    </View>
  )
  if (!settings.isSwipeToClose) return panel
  const tap = async () => {
    if (await onToastActionTap?.()) onClose()
  }
  return (
    <TouchArea dragAxis="vertical" onDrag={({ dy }) => dy > 0 && onSwiped()}>
      {onToastActionTap ? <Pressable onPress={() => unawaited(tap(), 'A toast')}>{panel}</Pressable> : panel}
    </TouchArea>
  )
}

const CloseButton = ({ onPress }: { onPress: () => void }) => (
  <Pressable
    testID="modeless_dialog_close"
    accessibilityRole="button"
    accessibilityLabel={useS().close}
    onPress={onPress}
    style={{ position: 'absolute', top: 8, end: 0, paddingHorizontal: 24 }}
  >
    <Icon name="close" size={30} style={{ color: useColorTheme().closeIcon }} />
  </Pressable>
)
