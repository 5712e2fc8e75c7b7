/*
 * Shows activity as a row of coloured dashes that slides behind a clipped strip. The theme gives
 * the sizes and colours, from which the length of one round is reckoned; the row moves by that
 * length and begins again. An inactive strip stays mounted, unseen and at rest, so that it can
 * fade in and out.
 */
import { useRef } from 'react'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useThemeMotion, useThemeSpec } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { easeInOutCirc } from '#toolkit/curves.ts'
import { View } from '#toolkit/views/basic.ts'

/** How long the whole pattern takes to pass, in milliseconds. */
const periods = { shortInline: 2750, longHeading: 2400, errorHeading: 2400 } as const
export type MarchingDashIndicatorType = keyof typeof periods

export interface MarchingDashLoadingIndicatorProps {
  indicatorType: MarchingDashIndicatorType
  /**
   * When false, the strip goes to opacity 0, is hidden from screen readers and its loop stops, but
   * it keeps its place in the layout.
   */
  active: boolean
}

/** A strip in which dashes move on, one after another, for as long as something is active. */
export function MarchingDashLoadingIndicator({ indicatorType, active }: MarchingDashLoadingIndicatorProps) {
  const spec = useThemeSpec(
    'marchingDashLoadingIndicator',
    styleIds.marchingDashLoadingIndicator[indicatorType],
  )
  // Times the fade in and out; `change` below times the strip's size and the colours of the
  // dashes.
  const fade = useThemeMotion('generalWidgetSwap')
  const change = useThemeMotion('slowGeneralWidgetSwap')
  const { curve } = useThemeMotion('largeLoadingIndicatorPan')
  // Another type goes on in the time of the one that it started with.
  const s = useS()
  const duration = useRef<number>(periods[indicatorType])
  // Going from 'shortInline' to 'longHeading' while active keeps 2750; the first inactive render
  // sets 2400.
  if (!active) duration.current = periods[indicatorType]
  // Must stay below the hooks, whose number may not change between renders when a spec appears or
  // goes.
  if (!spec) return null
  const { height, width, dashWidthFraction, gapWidthFraction, dashColors } = spec
  // A single colour is doubled, so a round then has two dashes and two steps. A colour that is
  // missing becomes black.
  const colors = (dashColors.length === 1 ? [...dashColors, ...dashColors] : dashColors).map(
    color => color ?? '#000000',
  )
  // One round in widths of the strip: two colours with dashes of 0.75 and gaps of 0.25 give 2, and
  // the row slides to -200%. The extra dash in the first colour then stands where the first one
  // began.
  const length = colors.length * (dashWidthFraction + gapWidthFraction)
  return (
    <View
      accessibilityRole="progressbar"
      accessibilityLabel={s.loadingDots}
      accessibilityHidden={!active}
      motion={{ ...fade, from: { opacity: 0 } }}
      style={{ opacity: active ? 1 : 0 }}
    >
      <View motion={change} style={{ width: width ?? '100%', height, overflow: 'hidden' }}>
        <View
          loop={{
            duration: duration.current,
            steps: colors.length,
            curve: indicatorType === 'shortInline' ? easeInOutCirc : curve,
            isRunning: active,
          }}
          style={{
            position: 'absolute',
            start: { from: '0%', to: `${-100 * length}%` },
            width: '100%',
            height: '100%',
            flexDirection: 'row',
          }}
        >
          {[...colors, colors[0]].map((backgroundColor, index) => (
            <View
              // biome-ignore lint/suspicious/noArrayIndexKey: a dash is its place
              key={index}
              motion={change}
              style={{
                width: `${100 * dashWidthFraction}%`,
                marginEnd: `${100 * gapWidthFraction}%`,
                backgroundColor,
              }}
            />
          ))}
        </View>
      </View>
    </View>
  )
}
