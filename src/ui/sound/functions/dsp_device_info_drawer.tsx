/*
 * Offers a button that opens a drawer with the output device's facts and settings. The drawer's
 * body follows the manager's playback settings and draws its sections anew when they change, and
 * the sections read what they show from the manager as they are drawn. Which sections appear
 * depends on the formats and abilities the device reports. Choices go straight to the manager's
 * setters, so nothing here keeps a copy of the settings; the dropdowns' choices first pass a check
 * that the device is still the same.
 */
import type { ReactNode } from 'react'
import { unawaited } from '#common/failures.ts'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { DSPPresetsManager } from '#src/dsp/dsp_presets_manager.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { sampleRateToString } from '#src/library/audio_formats.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import type { AudioOutputDeviceExtraData } from '#src/records/sound/audio_output_device_extra_data.ts'
import type { DSDPlaybackStrategy } from '#src/records/sound/dsd_playback_strategy.ts'
import type { MQACapabilities } from '#src/records/sound/mqa_settings.ts'
import { BaseDspSettingsDrawer } from '#src/ui/sound/pieces/base_dsp_settings_drawer.tsx'
import { SampleRatesWrappedItemArrangement } from '#src/ui/sound/pieces/sample_rates.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import type { SoundCore } from '../drawers/dsp_preset_change_builder.tsx'
import { DspPresetIconImage } from '../drawers/dsp_preset_icon_image.tsx'
import {
  DspSettingsDrawerHeader,
  DspSettingsDrawerSection,
  DspSettingsSwitch,
} from '../drawers/dsp_settings_drawer_parts.tsx'
import { ChoiceDropdown } from './dsp_function_drawer.tsx'

/** Opens what can be set for the output device. */
export function DspDeviceSetupButton({
  core,
  automationId = 'dsp_device_setup',
}: {
  core: SoundCore
  automationId?: string
}) {
  // Its ref is on the View around the button, and the drawer is shown from this context. Each tap
  // makes a new drawer.
  const context = useViewContext()
  const backgroundColor = useThemeColor(colorIds.deviceSetupFill)
  const color = useThemeColor(colorIds.objectIcon)
  return (
    <UiLogPoint itemDescription="DSP device setup button">
      <View ref={context.ref}>
        <InteractionScaler
          onTap={() => unawaited(new DspDeviceInfoDrawer(core).show(context), 'the device setup')}
          accessibilityLabel={useS().deviceSetup}
          automationId={automationId}
        >
          <View
            style={{
              width: 32,
              height: 32,
              borderRadius: 8,
              backgroundColor,
              alignItems: 'center',
              justifyContent: 'center',
            }}
          >
            <Icon name="settings" size={30} style={{ color }} />
          </View>
        </InteractionScaler>
      </View>
    </UiLogPoint>
  )
}

/** What is known of the output device, and what belongs to it whatever the preset. */
class DspDeviceInfoDrawer extends BaseDspSettingsDrawer {
  readonly diagnosticName = 'Device Info DSP Settings Drawer'

  header(): ReactNode {
    return <Header />
  }

  /**
   * Without a manager there is nothing to list, and the drawer has its header alone.
   */
  override body(): ReactNode {
    const manager = this.core.dspPresetsManager
    return manager && <DeviceSections core={this.core} manager={manager} />
  }
}

const Header = () => <DspSettingsDrawerHeader title={useS().deviceSetup} indicatorSize="normal" />

/** Whether it takes so many Hz in at least 24 bits. */
const reaches = ({ formats }: AudioOutputDeviceExtraData, rate: number) =>
  formats.some(({ bitsPerSample, sampleRate }) => bitsPerSample >= 24 && sampleRate >= rate)

/** A menu may still be open when its device is unplugged. What is chosen there then is not for the next one. */
function forThisDevice<T>(manager: DSPPresetsManager, choose: (choice: T) => void): (choice: T) => void {
  // Read when the handler is made, that is when the section is drawn, and compared again when a
  // choice comes in. A menu opened for device A still holds A's id; if B is the current device by
  // then, the choice is dropped without a word. Reading the id inside the returned function would
  // make the two always equal.
  const { deviceId } = manager.currentDevice
  return choice => {
    if (manager.currentDevice.deviceId === deviceId) choose(choice)
  }
}

interface DeviceSectionsProps {
  core: SoundCore
  manager: DSPPresetsManager
}

/**
 * The subscription here redraws the sections below, which is why they can read the manager without
 * listening themselves. The key is the device's id: another device gets a fresh subtree, with no
 * state left over from the last one, and the swapper sees a new child.
 */
function DeviceSections({ core, manager }: DeviceSectionsProps) {
  useListenable(manager.playbackSettingsNotifier)
  // May be undefined, and then the name of the output is all that is shown. Bits and rate must be
  // met by one and the same format: a device with 16 bits at 192,000 Hz and 24 bits at 48,000 Hz
  // gets neither the DSD strategy nor the MQA modes, while 24 bits at 96,000 Hz brings the MQA
  // modes but not the DSD strategy.
  const device = manager.currentAudioDeviceExtraData
  return (
    <AnimatedContentSwapper alignment="fill">
      <View key={manager.currentDevice.deviceId}>
        <DspSettingsDrawerSection>
          <Output manager={manager} />
        </DspSettingsDrawerSection>
        {device && (
          <>
            <DspSettingsDrawerSection>
              <SampleRates core={core} manager={manager} device={device} />
            </DspSettingsDrawerSection>
            <HighestRates manager={manager} device={device} />
            {reaches(device, 176_400) && <DsdStrategy manager={manager} />}
            {device.allowsMQACoreDecoding && <MqaDecoder manager={manager} />}
            {reaches(device, 88_200) && reaches(device, 96_000) && (
              <MqaModes manager={manager} device={device} />
            )}
            <Attributes device={device} />
          </>
        )}
      </View>
    </AnimatedContentSwapper>
  )
}

/**
 * The device is required here, so the sections needn't check for it; DeviceSections does that once
 * before it draws them.
 */
interface SectionProps {
  manager: DSPPresetsManager
  device: AudioOutputDeviceExtraData
}

function Output({ manager }: Pick<SectionProps, 'manager'>) {
  // The alias goes before the device's own name, which stands in when the alias is null or
  // undefined.
  const { type, alias, name } = manager.currentDevice
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: 6 }}>
      <DspPresetIconImage icon={manager.getIconFor(type)} size={16} colorId={colorIds.objectIcon} />
      <BodyText bodyTextType="bodyText2" colorId={colorIds.tertiaryText} style={{ flex: 1 }}>
        {alias ?? name}
      </BodyText>
    </View>
  )
}

function SampleRates({ core, manager, device }: SectionProps & { core: SoundCore }) {
  // Without settings the empty object leaves both limits undefined instead of failing. They are
  // part of the key below, though the list isn't given them: lowering the PCM limit from 192000 to
  // 96000 changes the key, so the list is built anew and swapped in. An undefined limit leaves its
  // place in the key empty.
  const { maxPCMSampleRate, maxDSDSampleRate } = manager.deviceSettings?.withDefaults() ?? {}
  return (
    <AnimatedContentSwapper rate="slow" alignment="fill">
      <View key={[device.formats.length, maxPCMSampleRate, maxDSDSampleRate].join()}>
        <SampleRatesWrappedItemArrangement core={core} items={device.formats} />
      </View>
    </AnimatedContentSwapper>
  )
}

/**
 * The dropdown works with strings, as its titles are keyed by rate: 96000 becomes the key '96000',
 * the limit in force is turned into a string to match it, and Number turns the choice back before
 * it is set. JavaScript lists such whole-number keys in rising order, so the order of the device's
 * list doesn't carry over to the titles.
 */
function HighestRates({ manager, device }: SectionProps) {
  const s = useS()
  const { maxPCMSampleRate, maxDSDSampleRate } = manager.deviceSettings?.withDefaults() ?? {}
  const choices = [
    {
      label: s.maxPcmSampleRate,
      rates: device.supportedPCMSampleRates,
      highest: maxPCMSampleRate,
      onChosen: forThisDevice(manager, (rate: string) => manager.setMaxPCMSampleRate(Number(rate))),
      automationId: 'dsp_dropdown_max_pcm_sample_rate',
    },
    {
      label: s.maxDsdSampleRate,
      rates: device.supportedDSDSampleRates,
      highest: maxDSDSampleRate,
      onChosen: forThisDevice(manager, (rate: string) => manager.setMaxDSDSampleRate(Number(rate))),
      automationId: 'dsp_dropdown_max_dsd_sample_rate',
    },
  ]
  // With one rate or none there is nothing to choose, and that limit gets no section. The rates
  // and the highest one are taken out here so that the rest can be spread into the dropdown as it
  // is.
  return choices
    .filter(({ rates }) => rates.length > 1)
    .map(({ rates, highest, ...choice }) => (
      <DspSettingsDrawerSection key={choice.automationId}>
        <ChoiceDropdown
          {...choice}
          textSize="standard"
          titles={Object.fromEntries(rates.map(rate => [rate, s.upto(sampleRateToString(rate))]))}
          selected={highest?.toString()}
        />
      </DspSettingsDrawerSection>
    ))
}

/**
 * Shown for devices that take 176,400 Hz in 24 bits. DoP carries 16 DSD bits in each 24-bit
 * sample, so the lowest usual DSD rate needs 2,822,400 / 16 = 176,400 Hz.
 */
function DsdStrategy({ manager }: Pick<SectionProps, 'manager'>) {
  const context = useViewContext()
  const s = useS()
  const titleOf = (strategy: DSDPlaybackStrategy) =>
    GeneralDisplayFormatters.dsdPlaybackStrategyDescription(context, strategy)
  return (
    <DspSettingsDrawerSection
      logSectionName="DSD playback strategy"
      padding={{ paddingStart: 16, paddingEnd: 16, paddingBottom: 24 }}
    >
      <ChoiceDropdown<DSDPlaybackStrategy>
        label={s.dsdPlaybackStrategy}
        textSize="standard"
        titles={{ convertToPCM: titleOf('convertToPCM'), dop: titleOf('dop') }}
        selected={manager.deviceSettings?.withDefaults().dsdPlaybackStrategy}
        onChosen={forThisDevice(manager, strategy => manager.setDeviceDSDPlaybackStrategy(strategy))}
        automationId="dsp_dropdown_dsd_playback_strategy"
      />
    </DspSettingsDrawerSection>
  )
}

const MqaDecoder = ({ manager }: Pick<SectionProps, 'manager'>) => (
  <DspSettingsDrawerSection logSectionName="MQA core decoder enable/disable">
    <DspSettingsSwitch
      label={useS().enableMqaCoreDecoder}
      textSize="standard"
      value={manager.deviceSettings?.withDefaults().mqa.enableMqaDecoder ?? false}
      onChanged={enableMqaDecoder => {
        // Read when the switch is used, so that a change made since the drawing isn't overwritten.
        // These are the settings without defaults: spreading them keeps the stored capabilities
        // but doesn't store a default as if it had been chosen. With nothing stored yet, the value
        // compared is undefined, so even switching off counts as a change and is saved.
        const mqa = manager.deviceSettings?.mqa
        if (enableMqaDecoder !== mqa?.enableMqaDecoder)
          manager.setDeviceMQASettings({ ...mqa, enableMqaDecoder })
      }}
      automationId="dsp_switch_mqa_core_decoder"
    />
  </DspSettingsDrawerSection>
)

/**
 * What the device says of itself decides the titles; a false condition spreads to nothing. With
 * both abilities there are three choices, with the renderer alone 'none' and 'renderer', and
 * without a renderer just 'none', even if it is a decoder. A choice is merged into the stored MQA
 * settings, so the decoder switch keeps its state.
 */
function MqaModes({ manager, device }: SectionProps) {
  const s = useS()
  return (
    <DspSettingsDrawerSection logSectionName="MQA mode selection">
      <ChoiceDropdown<MQACapabilities>
        label={s.deviceMqaCapabilities}
        textSize="standard"
        titles={{
          none: s.noMqaSupport,
          ...(device.isMQADecoder && device.isMQARenderer && { fullDecoder: s.mqaFullDecoder }),
          ...(device.isMQARenderer && { renderer: s.mqaRendererOnly }),
        }}
        selected={manager.deviceSettings?.withDefaults().mqa.mqaCapabilities}
        onChosen={forThisDevice(manager, mqaCapabilities =>
          manager.setDeviceMQASettings({ ...manager.deviceSettings?.mqa, mqaCapabilities }),
        )}
        automationId="dsp_dropdown_mqa_capabilities"
      />
    </DspSettingsDrawerSection>
  )
}

/**
 * A Map compares without converting, so the string '2' is found but the number 2 isn't. What isn't
 * found gives undefined, and Attributes then leaves the protocol out.
 */
const protocolOf = (s: S, value: unknown) =>
  new Map<unknown, string>([
    ['1', s.usbAudioOne],
    ['2', s.usbAudioTwo],
    ['3', s.usbAudioThree],
  ]).get(value)

/**
 * The values come from the device as unknown and are checked before they are drawn. The names in
 * brackets are the keys of otherData and must match it to the letter, else the row is missing
 * without an error.
 */
function Attributes({ device: { otherData } }: Pick<SectionProps, 'device'>) {
  const s = useS()
  const attributes: [title: string, value: unknown][] = [
    [s.manufacturer, otherData['manufacturer name']],
    [s.product, otherData['product name']],
    [s.productId, otherData['product and vendor id']],
    [s.protocol, protocolOf(s, otherData['device audio protocol'])],
  ]
  // A value that is no string gives false, which React draws as nothing, so a device that reports
  // little has fewer rows. The title is also the key, so two attributes mustn't share one.
  return attributes.map(
    ([title, value]) =>
      typeof value === 'string' && (
        <DspSettingsDrawerSection key={title} title={title}>
          <BodyText bodyTextType="bodyText2" colorId={colorIds.tertiaryText}>
            {value}
          </BodyText>
        </DspSettingsDrawerSection>
      ),
  )
}
