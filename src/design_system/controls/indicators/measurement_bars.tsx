/*
 * Draws a gauge in which several bars share one track. The stack looks up the colours in the
 * theme, sorts a copy of the entries from long to short and lays them over each other, so that a
 * short bar is painted after a longer one and stays visible. Each bar turns its value into a width
 * and moves there.
 */
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useTheme, useThemeColor, useThemeMotion, useThemeSpec } from '#src/design_system/themes/theme.tsx'
import { easeInOutSine } from '#toolkit/curves.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { type Color, fill } from '#toolkit/views/style.ts'
import { interactionMotions, type WidgetEnabledState, type WidgetSizeCategory } from '../interaction_state.ts'

export interface MeasurementBarProps {
  /** From 0 to 1. */
  value: number
  /** Where it first appears. */
  growFromZero?: boolean
  /**
   * Used while the bar is enabled; without it the theme's accent serves.
   */
  color?: Color
  /**
   * A disabled bar takes the disabled accent, whatever `color` says, and doesn't react to
   * hovering.
   */
  enabled?: boolean
}

/** As much of the width as its value says. */
function MeasurementBar({ value, growFromZero = true, color, enabled = true }: MeasurementBarProps) {
  const theme = useTheme()
  const colorOf = (id: string) => theme?.themeColorsMap.get(id)
  // Values outside the range are held at its ends: 1.3 gives '100%' and -0.2 gives '0%'.
  const width = `${Math.min(Math.max(value, 0), 1) * 100}%` as const
  return (
    <View
      motion={{ duration: 1200, curve: easeInOutSine, ...(growFromZero && { from: { width: '0%' } }) }}
      style={{ width, height: '100%' }}
    >
      <Pressable
        focusable={false}
        accessibilityRole="none"
        {...interactionMotions(theme)}
        hoveredStyle={enabled && { backgroundColor: colorOf(colorIds.accentHovered) }}
        style={{
          flex: 1,
          cursor: 'default',
          backgroundColor: enabled ? (color ?? colorOf(colorIds.accent)) : colorOf(colorIds.accentDisabled),
        }}
      />
    </View>
  )
}

export interface MeasurementBarStackEntry {
  /** From 0 to 1. */
  value: number
  /**
   * Looked up in the theme's colours; an id that isn't found leaves the bar in the accent colour.
   */
  colorId: string
  /** Where it first appears; true unless told otherwise. */
  animatesFromZero?: boolean
}

export interface MeasurementBarStackProps {
  /** All begin at the start, and the shorter ones lie above the longer ones. */
  entries: readonly MeasurementBarStackEntry[]
  /** "standard" is twice as high as all others. */
  sizeCategory?: WidgetSizeCategory
  backgroundColorId?: string
  enabledState?: WidgetEnabledState
  accessibilityLabel?: string
  automationId?: string
}

/** A thin gauge. */
export function MeasurementBarStack({
  entries,
  sizeCategory = 'small',
  backgroundColorId,
  enabledState = 'enabled',
  accessibilityLabel,
  automationId,
}: MeasurementBarStackProps) {
  const { medium, small } = styleIds.measurementBarStack
  const spec = useThemeSpec('measurementBarStack', sizeCategory === 'standard' ? medium : small)
  const colors = useTheme()?.themeColorsMap
  // Any state but 'enabled' counts as disabled here, for the track and the bars alike.
  const enabled = enabledState === 'enabled'
  // The caller's colour goes before that of the spec, but a disabled gauge shows the spec's
  // disabled background instead.
  const track = useThemeColor(backgroundColorId) ?? spec?.backgroundColor
  // Screen readers hear the shortest bar: entries of 0.8 and 0.35 are told as 35. Without entries
  // `Math.min()` would give Infinity, hence the 0.
  const shortest = entries.length > 0 ? Math.min(...entries.map(({ value }) => value)) : 0
  // Bars are keyed by their place in `entries`, noted before sorting. When new values change the
  // order, a bar remains the same element and moves on from its present width instead of growing
  // from zero again.
  return (
    <View
      testID={automationId}
      accessibilityRole="progressbar"
      accessibilityLabel={accessibilityLabel}
      accessibilityValue={{ min: 0, max: 100, now: Math.round(Math.min(shortest, 1) * 100) }}
      motion={useThemeMotion('generalWidgetStateTransition')}
      style={{
        height: spec?.height,
        borderRadius: spec?.cornerRadius,
        overflow: 'hidden',
        backgroundColor: enabled ? track : spec?.disabledBackgroundColor,
      }}
    >
      {entries
        .map((entry, index) => ({ ...entry, index }))
        .sort((a, b) => b.value - a.value)
        .map(({ index, value, colorId, animatesFromZero }) => (
          <View key={index} style={fill}>
            <MeasurementBar
              value={value}
              growFromZero={animatesFromZero}
              color={colors?.get(colorId)}
              enabled={enabled}
            />
          </View>
        ))}
    </View>
  )
}
