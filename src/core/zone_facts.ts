/*
 * Gathers the phone's current playback, quality, output device and equalizer settings into one
 * `ZoneFacts` record. Each call reads them anew, partly from the given core and partly from the
 * registered `PreferencesManager`, so the result is a snapshot.
 */
import { di } from '#common/service_locator.ts'
import type { DSPPresetsManager } from '#src/dsp/dsp_presets_manager.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { defaultHeadphonePresetRepositoryUrl } from '#src/records/sound/headphone_preset_repository.ts'
import type { ChosenHeadphoneEqualizer, ZoneFacts } from '#src/transport/analytics/zone_properties.ts'
import type { StreamingQualityManager } from '#src/transport/streaming_quality_manager.ts'
import type { Transport } from '#src/transport/transport.ts'

/**
 * Only the parts that are read here, so a caller needs no whole core.
 */
interface ZoneCore {
  readonly transport: Pick<Transport, 'playQueue'>
  readonly streamingQualityManager: StreamingQualityManager
  readonly dspPresetsManager: DSPPresetsManager | undefined
}

/** What the phone is as a zone. Fails before a profile is selected. */
export function zoneFactsOf({ transport, streamingQualityManager, dspPresetsManager }: ZoneCore): ZoneFacts {
  if (!dspPresetsManager) throw new Error('The sound-processing presets are not loaded')
  const { transportPreferences } = di.get(PreferencesManager)
  const { state } = transport.playQueue
  const { type, name } = dspPresetsManager.currentDevice
  // Loading counts as active playback too, and a phone without a zone id gets an empty one.
  return {
    zoneId: transportPreferences.zoneId ?? '',
    isPlaybackActive: state === 'playing' || state === 'loading',
    streamingQuality: streamingQualityManager.getQuality(),
    isUsbDriverEnabled: transportPreferences.enableUsbDriverAndroid,
    outputDevice: { type, name },
    mqa: dspPresetsManager.deviceSettings?.mqa,
    headphoneEqualizer: headphoneEqualizerOf(dspPresetsManager),
  }
}

function headphoneEqualizerOf({ selectedPreset }: DSPPresetsManager): ChosenHeadphoneEqualizer | undefined {
  const { isEnabled, repositoryUrl, vendor, product, equalizer } = selectedPreset.dspSettings.headphoneEq
  // An equalizer counts as chosen only when it is on and vendor, product and equalizer are all
  // set. With one of them unset the result is undefined.
  if (!isEnabled || !vendor || !product || !equalizer) return undefined
  // The repository's address is given only when it differs from the default one, so undefined
  // means the default.
  return {
    presetId: equalizer.id,
    author: equalizer.author,
    productName: product.name,
    vendorName: vendor.name,
    customRepositoryUrl: repositoryUrl === defaultHeadphonePresetRepositoryUrl() ? undefined : repositoryUrl,
  }
}
