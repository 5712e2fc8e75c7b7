import { type JsonObject, toJson } from '#common/json_records.ts'
import { DeviceSettings } from '#src/database/device_settings.ts'
import type { DSPPreset } from '#src/database/dsp_preset.ts'
import { DSPSettings, headphoneParametricEq, withDefaults } from '#src/records/sound/dsp_settings.ts'
import { ParametricEqSettings } from '#src/records/sound/parametric_eq.ts'

/** What is done to the sound at the moment, and for what device. */
export class PlaybackSettings {
  readonly preset: DSPPreset
  readonly device: DeviceSettings | undefined

  constructor(preset: DSPPreset, device: DeviceSettings | undefined) {
    this.preset = preset
    this.device = device
  }

  /** The playback engine has no defaults of its own and knows headphones' presets as equalisers only. */
  encodeForPlaybackEngine(): JsonObject {
    const settings = withDefaults(this.preset.dspSettings)
    const device = this.device ?? new DeviceSettings({ audioOutputDeviceId: '', profileId: '' })
    return {
      ...toJson(DSPSettings, settings),
      headphone_eq: toJson(ParametricEqSettings, headphoneParametricEq(settings.headphoneEq)),
      device: device.toJsonWithDefaults(),
    }
  }
}
