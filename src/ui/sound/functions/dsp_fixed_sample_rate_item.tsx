/*
 * Draws one sample rate as an indicator of whether the output device takes it, followed by its
 * text. The device and the selected preset both come from the manager in core. The size picks the
 * text component and decides whether the rate can be marked as chosen. Inside the swapper the text
 * is keyed by itself, so another rate mounts a new child instead of changing the old one.
 */
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { sampleRateToString } from '#src/library/audio_formats.ts'
import { withDefaults } from '#src/records/sound/dsp_settings.ts'
import { SampleRateSupportStatusIndicator } from '#src/ui/sound/pieces/sample_rates.tsx'
import { View } from '#toolkit/views/basic.ts'
import { type SoundCore, useSelectedPreset } from '../drawers/dsp_preset_change_builder.tsx'
import { DspSettingsValue } from '../drawers/dsp_settings_drawer_parts.tsx'

export interface DspFixedSampleRateItemProps {
  core: SoundCore
  /** In Hz. */
  sampleRate: number
  size: 'small' | 'large' | 'fullScreenValue'
  automationId?: string
}

/** A rate to which sound can be converted, and whether the output device takes it. */
export function DspFixedSampleRateItem({
  core,
  sampleRate,
  size,
  automationId,
}: DspFixedSampleRateItemProps) {
  const preset = useSelectedPreset(core)
  const device = core.dspPresetsManager?.currentAudioDeviceExtraData
  // False too when there is no manager or no known device, so an unknown device counts as one that
  // lacks the rate. The match is exact: a device listing 48000 and 192000 doesn't count as
  // supporting 96000.
  const isSupported = device?.formats.some(format => format.sampleRate === sampleRate) ?? false
  // Only the large size can be marked. The comparison goes through withDefaults, so a rate that
  // comes from the defaults is marked like a stored one.
  const isChosen =
    size === 'large' &&
    preset &&
    withDefaults(preset.dspSettings).sampleRateConversion.sampleRate === sampleRate
  const text = sampleRateToString(sampleRate, { showDecimal: false })
  const labelId = derivedAutomationId(automationId, 'label')
  return (
    <View testID={automationId} style={{ flexDirection: 'row', alignItems: 'center' }}>
      <SampleRateSupportStatusIndicator
        isSupported={isSupported}
        padding={{ paddingEnd: size === 'small' ? 4 : 16 }}
      />
      <AnimatedContentSwapper alignment="centerStart">
        {size === 'fullScreenValue' ? (
          <DspSettingsValue key={text} text={text} textSize="large" automationId={labelId} />
        ) : (
          <BodyText
            key={text}
            bodyTextType={size === 'small' ? 'bodyText2' : 'bodyText1'}
            highlightValue={isChosen}
            colorId={isChosen ? colorIds.title : colorIds.tertiaryText}
            automationId={labelId}
          >
            {text}
          </BodyText>
        )}
      </AnimatedContentSwapper>
    </View>
  )
}
