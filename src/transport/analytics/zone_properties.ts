import type { AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import type { MQASettings } from '#src/records/sound/mqa_settings.ts'

/** What the phone is as a zone at the moment. */
export interface ZoneFacts {
  readonly zoneId: string
  readonly isPlaybackActive: boolean
  readonly streamingQuality: string
  readonly isUsbDriverEnabled: boolean
  readonly outputDevice: { readonly type: string; readonly name: string }
  /** Of the output device; none when it has no settings. */
  readonly mqa: MQASettings | undefined
  /** None unless it is on and completely chosen. */
  readonly headphoneEqualizer: ChosenHeadphoneEqualizer | undefined
}

export interface ChosenHeadphoneEqualizer {
  readonly presetId: string
  readonly author: string | undefined
  readonly productName: string
  readonly vendorName: string
  /** None for the usual repository. */
  readonly customRepositoryUrl: string | undefined
}

/** As the playback engine reports one step of a track's way to the output. */
export interface SignalPathElement {
  readonly type?: unknown
  readonly sub_type?: unknown
  readonly light_state?: unknown
}

const dspTypes = new Map<unknown, string>([
  ['headroom_gain', 'headroomadjustment'],
  ['pcm_sample_rate_conversion', 'samplerateconversion'],
  ['crossfeed', 'bs2b'],
  ['parametric_eq', 'parametricequalizer'],
  ['balance', 'balance'],
  ['headphone_eq', 'headphoneeq'],
])

/** How every playback event describes the phone's zone; with a track's signal path also what happens to its sound. */
export function zoneProperties(
  zone: ZoneFacts,
  signalPath?: readonly SignalPathElement[],
): AnalyticsProperties {
  const equalizer = zone.headphoneEqualizer
  return {
    zone_id: zone.zoneId,
    endpoint_id: zone.zoneId,
    endpoint_type: 'TarnLumo',
    zone_endpoint_count: 1,
    zone_endpoint_index: 0,
    dsp_types_enabled: (signalPath ?? []).flatMap(({ type }) => dspTypes.get(type) ?? []),
    audio_output_device_type: zone.outputDevice.type,
    audio_output_device_name: zone.outputDevice.name,
    is_usb_driver_enabled: zone.isUsbDriverEnabled,
    streaming_quality: zone.streamingQuality,
    is_playback_active: zone.isPlaybackActive,
    ...(equalizer && {
      headphone_eq_preset_id: equalizer.presetId,
      headphone_eq_preset_author: equalizer.author,
      headphone_eq_preset_product_name: equalizer.productName,
      headphone_eq_preset_vendor_name: equalizer.vendorName,
      headphone_eq_preset_custom_repository_url:
        equalizer.customRepositoryUrl && publicPartOf(equalizer.customRepositoryUrl),
    }),
    ...(signalPath && mqaProperties(zone.mqa, signalPath)),
  }
}

/** A private repository's address may have a name, a password and a key. */
function publicPartOf(address: string): string | undefined {
  const url = URL.parse(address)
  return url ? url.origin + url.pathname : undefined
}

function mqaProperties(
  settings: MQASettings | undefined,
  signalPath: readonly SignalPathElement[],
): AnalyticsProperties {
  const elements = signalPath.filter(({ type }) => type === 'mqa')
  const isAuthenticated = elements.some(({ sub_type }) => sub_type === 'authentication')
  const isDecoded = elements.some(({ sub_type }) => sub_type !== 'authentication')
  const light = elements.at(-1)?.light_state
  const configured = { fullDecoder: 'core_decoder_and_renderer', renderer: 'renderer', none: undefined }
  const effective = isDecoded ? 'renderer' : isAuthenticated ? 'core_decoder_and_renderer' : undefined
  return {
    is_mqa_auth_in_tarn: isAuthenticated,
    is_mqa_core_decode_in_tarn: isDecoded,
    mqa_tarn_light_state: typeof light === 'string' ? light : undefined,
    is_mqa_core_decoder_disabled: settings?.enableMqaDecoder ? undefined : true,
    mqa_configured_capabilities: configured[settings?.mqaCapabilities ?? 'none'],
    mqa_effective_capabilities: effective,
    is_mqa_combined_with_dsp: signalPath.some(({ type }) => type === 'mqb_preserve') || undefined,
  }
}
