/*
 * Shows the sample rates of an output device as a row of pills, each with a dot for whether the
 * device settings permit the rate. The limits come from the device settings that the presets
 * manager holds, and a single check against them decides both the order of the pills and the
 * colour of their dots. The row and the pills follow the manager, as they read the limits while
 * they are drawn.
 */
import type { Core } from '#src/core/core.ts'
import type { DeviceSettings } from '#src/database/device_settings.ts'
import { ButtonLabel, SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { Insets } from '#src/design_system/themes/theme_specs.ts'
import { sampleRateToString } from '#src/library/audio_formats.ts'
import type { StreamFormat } from '#src/records/sound/audio_output_device_extra_data.ts'
import { IndicatorCircle } from '#src/ui/controls/indicators.tsx'
import { WrappedItemArrangementView } from '#src/ui/layout/wrapped_items.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'

export type SampleRateItemInfo = Pick<StreamFormat, 'sampleRate' | 'sampleType'>

/** Whether the settings of an output device let it have this rate. Without settings it gets none. */
export function isSampleRateAllowed(
  { sampleRate, sampleType }: SampleRateItemInfo,
  settings: DeviceSettings | undefined,
): boolean {
  // Missing settings leave both limits undefined, which the check below takes as a refusal, not as
  // the absence of a limit.
  const { maxDSDSampleRate, maxPCMSampleRate } = settings?.withDefaults() ?? {}
  // Whatever isn't DSD is held to the PCM limit.
  const maximum = sampleType === 'dsd' ? maxDSDSampleRate : maxPCMSampleRate
  // The limit itself is still allowed: with a maximum of 192,000, a rate of 192,000 passes.
  return maximum !== undefined && sampleRate <= maximum
}

/** Each rate once: first those that are allowed, then the others, both in rising order. */
export function arrangedSampleRates(
  items: readonly SampleRateItemInfo[],
  settings: DeviceSettings | undefined,
): SampleRateItemInfo[] {
  // The type is part of the key, so a PCM and a DSD rate of the same number stay two items. Of
  // real duplicates the last one is kept.
  const distinct = new Map(items.map(item => [`${item.sampleType} ${item.sampleRate}`, item]))
  const rank = (item: SampleRateItemInfo) => Number(!isSampleRateAllowed(item, settings))
  // An allowed rate ranks 0 and another 1; the rates are compared where the ranks are equal. The
  // array sorted here is a new one, so the caller's keeps its order.
  return [...distinct.values()].sort((a, b) => rank(a) - rank(b) || a.sampleRate - b.sampleRate)
}

const SampleRateEnabledStatusIndicator = ({ isEnabled }: { isEnabled: boolean }) => (
  <IndicatorCircle
    colorId={isEnabled ? colorIds.sampleRateEnabled : colorIds.sampleRateDisabled}
    padding={{ paddingEnd: 4 }}
  />
)

export const SampleRateSupportStatusIndicator = ({
  isSupported,
  padding,
}: {
  isSupported: boolean
  padding?: Partial<Insets>
}) => (
  <IndicatorCircle
    colorId={isSupported ? colorIds.sampleRateSupported : colorIds.sampleRateUnsupported}
    padding={padding}
  />
)

type PresetsCore = Pick<Core, 'dspPresetsManager'>

/** A rate, and whether the sound may have it. */
function SampleRatePill({ core, ...item }: SampleRateItemInfo & { core: PresetsCore }) {
  // The button below is there for its looks: its wrapper takes no pointer events, so a pill can't
  // be pressed.
  useListenable(core.dspPresetsManager)
  return (
    <View pointerEvents="none">
      <SecondaryButton sizeCategory="small">
        <View style={{ flexDirection: 'row', alignItems: 'center', gap: 4 }}>
          <SampleRateEnabledStatusIndicator
            isEnabled={isSampleRateAllowed(item, core.dspPresetsManager?.deviceSettings)}
          />
          <ButtonLabel>{sampleRateToString(item.sampleRate, { showDecimal: false })}</ButtonLabel>
        </View>
      </SecondaryButton>
    </View>
  )
}

/** All rates that an output device takes. */
export function SampleRatesWrappedItemArrangement({
  core,
  items,
}: {
  core: PresetsCore
  items: readonly SampleRateItemInfo[]
}) {
  // A new limit can change the order as well as the dots, so following it in the pills alone
  // wouldn't do.
  useListenable(core.dspPresetsManager)
  return (
    <WrappedItemArrangementView alignment="flex-start">
      {arrangedSampleRates(items, core.dspPresetsManager?.deviceSettings).map(item => (
        <SampleRatePill key={`${item.sampleType} ${item.sampleRate}`} core={core} {...item} />
      ))}
    </WrappedItemArrangementView>
  )
}
