import { BodyText } from '#src/design_system/controls/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { GeneralDisplayValueTranslators } from '#src/library/display/general_display_formatters.ts'
import { signalPathQuality } from '#src/transport/playback_analytics.ts'
import { usePlayer } from '#src/ui/now_playing/play_queue_listening.tsx'
import { IndicatorCircle } from '#src/ui/scaffold/indicators.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

const lights: Readonly<Record<string, string>> = {
  clipping: colorIds.alert,
  low: colorIds.warning,
  high: colorIds.succeeded,
  lossless: colorIds.accent,
  enhanced: colorIds.accent,
}

export type SignalPathQualityIndicatorSize = 'normal' | 'large' | 'fullScreenHeader'

export interface SignalPathQualityIndicatorProps {
  /** With the name of the quality, or the light alone. */
  displayType: 'full' | 'lightOnly' | 'lightOnlyWithBackground'
  size?: SignalPathQualityIndicatorSize
  automationId?: string
}

/** How good the sound is that is heard. */
export function SignalPathQualityIndicator({ displayType, automationId }: SignalPathQualityIndicatorProps) {
  const context = useViewContext()
  const path = usePlayer(({ playQueue }) => playQueue.currentSignalPath)
  const quality = path && path.length > 0 ? signalPathQuality(path) : undefined
  const name = quality ? GeneralDisplayValueTranslators.signalPathStringFromQuality(context, quality) : ''
  const isFull = displayType === 'full'
  const backgroundColor = useThemeColor(isFull ? colorIds.tint : undefined)
  return (
    <View
      ref={context.ref}
      testID={automationId}
      accessibilityRole="image"
      accessibilityLabel={name || undefined}
      style={{
        flexDirection: 'row',
        alignItems: 'center',
        justifyContent: 'center',
        gap: 8,
        minWidth: 32,
        minHeight: 32,
        paddingHorizontal: isFull ? 11 : 0,
        borderRadius: 12,
        backgroundColor,
      }}
    >
      <IndicatorCircle diameter={10} colorId={(quality && lights[quality]) ?? colorIds.disabledOutline} />
      {isFull && name !== '' && (
        <BodyText bodyTextType="bodyText3" highlightValue>
          {name}
        </BodyText>
      )}
    </View>
  )
}
