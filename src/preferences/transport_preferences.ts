import * as z from 'zod'
import { RadioStream, StationInfo } from '#src/records/live_radio.ts'
import type { DSDPlaybackStrategy } from '#src/records/sound/dsd_playback_strategy.ts'
import { legacyDsdPlaybackStrategies, volumeLevelTypes } from '#src/records/sound/legacy_playback_choices.ts'
import type { VolumeLevelingSettings } from '#src/records/sound/volume_leveling_settings.ts'
import { bool, double, int, json, jsonText, memberIndex, optional, text } from './preference_field.ts'
import { named, notifying, preferences } from './preferences_namespace.ts'

/** What belongs to the phone as a zone, not to one of its sound presets. */
export class TransportPreferences extends preferences('TransportPreferences', {
  volume: optional(double()),
  muted: optional(bool()),
  zoneId: optional(text()),
  volumeLevelType: notifying(memberIndex(volumeLevelTypes, 'auto')),
  /** In dB, like the next. */
  targetVolumeLevel: notifying(int(-14)),
  volumeAdjustmentForUnknownLoudness: notifying(int(-5)),
  dsdPlaybackStrategy: notifying(memberIndex(legacyDsdPlaybackStrategies, 'convertToPcm')),
  enableUsbDriverAndroid: notifying(bool(), 'enableUSBDriver_Android'),
  enableDirectModeAndroid: named('enableDirectMode_Android', bool()),
  /** As the playback engine reported it, for the engine alone. */
  usbDeviceVolumeLevelTableAndroid: named(
    'usbDeviceVolumeLevelTable_Android',
    json(z.record(z.string(), z.number()), () => ({})),
  ),
}) {
  get volumeLevelingSettings(): VolumeLevelingSettings {
    const type = this.volumeLevelType
    return {
      isEnabled: type !== 'off',
      mode: type === 'off' ? 'auto' : type,
      defaultGainDb: this.volumeAdjustmentForUnknownLoudness,
      targetLevelDb: this.targetVolumeLevel,
    }
  }

  get legacyDSDPlaybackStrategy(): DSDPlaybackStrategy {
    const strategy = this.dsdPlaybackStrategy
    return strategy === 'convertToPcm' ? 'convertToPCM' : strategy
  }
}

/** The play queue as it was left. */
export class PlayQueuePreferences extends preferences('PlayQueuePreferences', {
  queue: optional(text()),
  /** In milliseconds, like the duration. */
  seekP: int(),
  duration: optional(int()),
  /** The position of a `LoopMode`. */
  loopMode: int(),
  radioStream: optional(jsonText(RadioStream)),
  stationInfo: optional(jsonText(StationInfo)),
  resumePlaybackOnCarPlayConnection: bool(true),
}) {}
