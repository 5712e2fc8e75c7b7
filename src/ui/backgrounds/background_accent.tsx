import type { ReactNode } from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { sortedBy } from '#common/sorted_by.ts'
import { rgbaOf, withOpacity } from '#src/design_system/themes/color_values.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useTheme, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import type { ThemeDefinition } from '#src/design_system/themes/theme_definition.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { inheritedKey, NotificationListener, useInherited } from '#toolkit/tree/inherited.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { View } from '#toolkit/views/basic.ts'
import type { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { ScrollNotification, ScrollView } from '#toolkit/views/scroll_view.tsx'
import { type Color, fill } from '#toolkit/views/style.ts'
import { Swapper } from '#toolkit/views/swapper.tsx'
import { useAppBackgroundColor } from './app_background_color.tsx'

export interface BackgroundAccentGradientStop {
  /** Of the theme; where that lacks it, nothing is seen. */
  readonly colorId?: string
  /** Wins over `colorId`. */
  readonly color?: Color
  /** From 0 at the top of the page to 1 at its foot. */
  readonly position: number
  /** How much of the colour is seen; all unless told otherwise. */
  readonly opacity?: number
}

const classicalStops: readonly BackgroundAccentGradientStop[] = [
  { colorId: colorIds.classicalAccent, position: 0, opacity: 0.08 },
  { colorId: colorIds.classicalAccent, position: 1, opacity: 0 },
]

function colorOf({ colorId, color, opacity = 1 }: BackgroundAccentGradientStop, theme?: ThemeDefinition) {
  const found = color ?? (colorId === undefined ? undefined : theme?.themeColorsMap.get(colorId))
  return found ? withOpacity(found, rgbaOf(found).opacity * opacity) : 'transparent'
}

/** What a page has between its background and its content: a gradient, and perhaps drawings that move along with it. */
export abstract class BackgroundAccentContentGenerator extends ChangeNotifier {
  /** Whether it has another look for pages with classical music. */
  protected readonly hasClassicalVariant: boolean = false
  protected abstract readonly defaultGradientStops: readonly BackgroundAccentGradientStop[]
  #isClassical = false

  get isClassical(): boolean {
    return this.#isClassical
  }

  setIsClassical(isClassical: boolean): void {
    if (!this.hasClassicalVariant || isClassical === this.#isClassical) return
    this.#isClassical = isClassical
    this.notifyListeners()
  }

  get gradientStops(): readonly BackgroundAccentGradientStop[] {
    return this.#isClassical ? classicalStops : this.defaultGradientStops
  }

  /** Of headings that content scrolls under. */
  get backgroundColorId(): string | undefined {
    return this.#isClassical ? colorIds.classicalBackgroundAccent : undefined
  }

  /** The drawings. */
  accent(_isWideScreen: boolean): ReactNode {
    return undefined
  }

  /** How fast they move, against the page's content. */
  scrollOffsetFactor(_isWideScreen: boolean): number {
    return 1
  }
}

const stops = () => true

/** Fills what is around it, behind a page's content. The drawings follow the scroller of `controller`. */
export function BackgroundAccent({
  generator,
  controller,
}: {
  generator: BackgroundAccentContentGenerator
  controller?: ScrollHandle | undefined
}) {
  useListenable(generator)
  const { isWideScreen } = useAppUiConfiguration()
  const accent = generator.accent(isWideScreen)
  return (
    <View pointerEvents="none" accessibilityHidden style={[fill, { overflow: 'hidden' }]}>
      {accent && (
        <NotificationListener of={ScrollNotification} onNotification={stops}>
          <ScrollView
            scrollEnabled={false}
            follows={controller && { handle: controller, factor: generator.scrollOffsetFactor(isWideScreen) }}
            style={fill}
          >
            {accent}
          </ScrollView>
        </NotificationListener>
      )}
      <Gradient stops={generator.gradientStops} />
    </View>
  )
}

/** How much of a page is above its scroller: the status bar lies there. */
export const roomAboveScrollerKey = inheritedKey<number>('room above the scroller')

/**
 * Covers what scrolls under a header with what the page has behind it at that place, so that no edge is seen. The header
 * stands so far below the top of the scroller.
 */
export function PageBackdrop({
  generator,
  top = 0,
}: {
  generator: BackgroundAccentContentGenerator | undefined
  top?: number
}) {
  useListenable(generator)
  const { color, motion } = useAppBackgroundColor()
  const above = useInherited(roomAboveScrollerKey) ?? 0
  const { height } = useWindow() ?? {}
  return (
    <View motion={motion} style={[fill, { overflow: 'hidden', backgroundColor: color }]}>
      {generator && (
        <View style={{ position: 'absolute', top: -above - top, start: 0, end: 0, height }}>
          <Gradient stops={generator.gradientStops} />
        </View>
      )}
    </View>
  )
}

function Gradient({ stops }: { stops: readonly BackgroundAccentGradientStop[] }) {
  const theme = useTheme()
  const { duration, curve } = useThemeMotion('generalColorTransition')
  const colors = sortedBy(stops, ({ position }) => position).map(
    stop => `${colorOf(stop, theme)} ${stop.position * 100}%`,
  )
  return (
    <Swapper alignment="fill" transition={{ away: { opacity: 0 }, duration, curve }} style={fill}>
      <View key={colors.join()} style={[fill, { backgroundImage: `linear-gradient(${colors.join()})` }]} />
    </Swapper>
  )
}

/** For pages about classical music, which stand on a colour of their own. */
export class ClassicalBackgroundAccentContentGenerator extends BackgroundAccentContentGenerator {
  protected override readonly hasClassicalVariant = true
  protected override readonly defaultGradientStops = []
}

export class FeatureSettingsPageBackgroundAccentContentGenerator extends BackgroundAccentContentGenerator {
  protected override readonly defaultGradientStops = [
    { colorId: colorIds.action, position: 0, opacity: 0.2 },
    { colorId: colorIds.action, position: 1, opacity: 0 },
  ]
}
