/*
 * Shows the quality of the current sound as a light, optionally with its name, and opens the
 * signal path drawer on a tap. The quality comes from `useSignalPathQuality` and stays for a while
 * in a pause. Without one, the light is the disabled image and the control is disabled.
 */
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { TarnImage, type TarnImageName } from '#src/design_system/controls/images.tsx'
import type { SignalPathElementQuality } from '#src/design_system/controls/indicators/signal_path_element.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { GeneralDisplayValueTranslators } from '#src/library/display/general_display_formatters.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { SignalPathDrawer } from './signal_path_drawer.tsx'
import { useSignalPathQuality } from './signal_path_quality.ts'

/**
 * The record type demands an image for every quality, so a new quality won't compile without one.
 * `none` also serves while there is no quality.
 */
const lights: Readonly<Record<SignalPathElementQuality, TarnImageName>> = {
  clipping: 'signalPathClipping',
  low: 'signalPathLowQuality',
  high: 'signalPathHighQuality',
  lossless: 'signalPathLossless',
  enhanced: 'signalPathEnhanced',
  none: 'signalPathDisabled',
}

/** The side of the light, and the least one and the corners of what it stands on. */
const sizes = {
  normal: [32, 32, 12],
  large: [32, 40, 12],
  /** In the header of a drawer that fills the screen. */
  fullScreenHeader: [29, 54, 16],
} as const
export type SignalPathQualityIndicatorSize = keyof typeof sizes

export interface SignalPathQualityIndicatorProps {
  /** With the name of the quality, or the light alone. */
  displayType: 'full' | 'lightOnly' | 'lightOnlyWithBackground'
  size?: SignalPathQualityIndicatorSize
  automationId?: string
}

/** How good the sound is that is heard. A tap tells more. */
export function SignalPathQualityIndicator({
  displayType,
  size = 'normal',
  automationId,
}: SignalPathQualityIndicatorProps) {
  const context = useViewContext()
  const s = useS()
  const { playQueue } = useCore().transport
  // Outlasting pauses keeps the light from going out at each short stop: it is cleared ten seconds
  // after playback stops unless it resumes.
  const shown = useSignalPathQuality(context, { outlastsPauses: true })
  const { quality } = shown
  // The order is that of the tuples in `sizes`: `large` gives a light of 32 on a base of at least
  // 40 with corners of 12.
  const [lightSide, leastSide, borderRadius] = sizes[size]
  const name = quality ? GeneralDisplayValueTranslators.signalPathStringFromQuality(context, quality) : ''
  // `full` without a quality has no name to show, so both the text and the extra padding at its
  // end are left out.
  const isNamed = displayType === 'full' && name !== ''
  // `lightOnly` passes no color id instead of skipping the call, since hooks can't be called
  // conditionally.
  const backgroundColor = useThemeColor(displayType === 'lightOnly' ? undefined : colorIds.tint)
  const motion = useThemeMotion('generalWidgetSwap')
  const open = () => {
    // Both are needed: the queue must have a path to list, and the indicator must still be showing
    // one. Without a path, and with nothing loading, the drawer would close itself right after
    // opening.
    if (!playQueue.currentSignalPath || !shown.path) return
    reportInput(context, 'Signal path', 'pressed')
    SignalPathDrawer.show(context)
  }
  // The quality is the key of the swapped content, so a change of quality animates while other
  // renders update it in place. The accessibility label includes the name even where just the
  // light is visible.
  return (
    <View ref={context.ref}>
      <InteractionScaler
        automationId={automationId}
        accessibilityLabel={name === '' ? s.signalPath : `${s.signalPathColon} ${name}`}
        enabledState={quality ? 'enabled' : 'disabled'}
        onTap={open}
      >
        <View
          motion={motion}
          style={{
            alignItems: 'center',
            justifyContent: 'center',
            minWidth: leastSide,
            minHeight: leastSide,
            paddingEnd: isNamed ? 12 : 0,
            borderRadius,
            backgroundColor,
          }}
        >
          <AnimatedContentSwapper>
            <View key={quality} style={{ flexDirection: 'row', alignItems: 'center' }}>
              <TarnImage
                accessibilityHidden
                image={lights[quality ?? 'none']}
                style={{ width: lightSide, height: lightSide }}
              />
              {isNamed && (
                <BodyText bodyTextType="bodyText3" highlightValue>
                  {name}
                </BodyText>
              )}
            </View>
          </AnimatedContentSwapper>
        </View>
      </InteractionScaler>
    </View>
  )
}
