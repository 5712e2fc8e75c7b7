/*
 * Opens a list menu in which a tap on a rate stores it as the conversion rate of the selected
 * preset. The list is given as a function with the manager as its listenable, so device settings
 * and rates are read afresh whenever it is built. Above the rates stands a line about the reach of
 * the current device, if that is known. The rates offered don't depend on that reach; each row
 * shows for itself whether the device supports it.
 */
import type { ReactNode } from 'react'
import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { S } from '#src/l10n/s.ts'
import { sampleRateToString } from '#src/library/audio_formats.ts'
import type { AudioOutputDeviceExtraData } from '#src/records/sound/audio_output_device_extra_data.ts'
import { divider, heading } from '#src/ui/menus/common_list_menu_items.tsx'
import { ListMenu, type ListMenuItem } from '#src/ui/menus/list_menu.tsx'
import { DspFixedSampleRateItem } from '#src/ui/sound/functions/dsp_fixed_sample_rate_item.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/**
 * In Hz, in the order of the rows: 44100 and 48000, then both doubled four times, up to 16 times
 * each.
 */
const pcmRates = [44_100, 48_000, 88_200, 96_000, 176_400, 192_000, 352_800, 384_000, 705_600, 768_000]
/**
 * In Hz, starting at 64 times 44100 and doubling up to 1024 times.
 */
const dsdRates = [2_822_400, 5_644_800, 11_289_600, 22_579_200, 45_158_400]

/** The rates to which all sound can be converted. */
export const FixedSampleRateItemsDrawerMenu = {
  show(context: ViewContext, { dspPresetsManager: manager }: Pick<Core, 'dspPresetsManager'>): void {
    if (!manager) return
    const core = { dspPresetsManager: manager }
    const s = S.of(context)
    // Asks for the selected preset at the time of the tap, not when the menu opened, so a preset
    // selected in between is the one that gets changed.
    const choose = (sampleRate: number) => {
      const { selectedPreset } = manager
      selectedPreset.dspSettings.sampleRateConversion.sampleRate = sampleRate
      manager.updatePreset(selectedPreset)
      return true
    }
    const items = (): ListMenuItem[] => {
      // With convertToPCM the list ends at 768000 and has ten rates. With another strategy, or
      // with no device settings at all, the five DSD rates follow and make it fifteen.
      const { deviceSettings } = manager
      const rates =
        deviceSettings?.dsdPlaybackStrategy === 'convertToPCM' ? pcmRates : [...pcmRates, ...dsdRates]
      const support = supportText(s, deviceSettings?.deviceExtraData)
      return [
        heading(s.sampleRate),
        divider,
        ...(support ? [rowOf(<BodyText bodyTextType="bodyText3">{support}</BodyText>, () => false)] : []),
        ...rates.map(rate =>
          rowOf(
            <DspFixedSampleRateItem
              core={core}
              sampleRate={rate}
              size="large"
              automationId="dsp_fixed_sample_rate_item"
            />,
            () => choose(rate),
          ),
        ),
      ]
    }
    const menu = ListMenu.showWithListMenuItemsBuilder(context, items, {
      listenable: manager,
      initialHeightFraction: 0.47,
    })
    // show returns at once and doesn't wait for the menu to close.
    unawaited(menu, 'the sample rates')
  },
}

const rowOf = (content: ReactNode, onSelected: () => boolean): ListMenuItem => ({
  type: 'row',
  isInLineWithIcons: true,
  content: <View style={{ paddingStart: 6, paddingEnd: 16 }}>{content}</View>,
  onSelected,
})

/** How far the output device goes; none when nobody knows. */
function supportText(
  s: Pick<S, 'yourCurrentDeviceSupportsSampleRatesUpToX' | 'yourCurrentDeviceSupportsSampleRatesUpToXAndY'>,
  device: AudioOutputDeviceExtraData | undefined,
): string | undefined {
  // Takes the last entry as the highest, which relies on both lists being in ascending order:
  // 44100, 48000, 96000 gives 96000. An empty list gives undefined, like a missing device. Without
  // a PCM rate there is no text at all, even if DSD rates are known.
  const pcm = device?.supportedPCMSampleRates.at(-1)
  const dsd = device?.supportedDSDSampleRates.at(-1)
  if (pcm === undefined) return undefined
  if (dsd === undefined) return s.yourCurrentDeviceSupportsSampleRatesUpToX(sampleRateToString(pcm))
  return s.yourCurrentDeviceSupportsSampleRatesUpToXAndY(sampleRateToString(pcm), sampleRateToString(dsd))
}
