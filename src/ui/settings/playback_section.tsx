/*
 * Builds the playback rows of the settings page over two preference objects, one for streaming
 * quality and one for transport. Menus and switches read and write those objects when they are
 * used, but `isVisible` is fixed while the list is built. A change of mode or of leveling
 * therefore shows or hides its dependent rows only once `playbackSection` has run again.
 */
import type { S } from '#src/l10n/s.ts'
import type { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { StreamingQualityLevel } from '#src/records/streaming_quality_level.ts'
import { choiceFor, switchFor } from './preference_rows.ts'
import type { SettingsItem } from './settings_item.ts'
import { BetaLabel } from './settings_row.tsx'

/** From the best sound to the least data. */
export const qualityChoices = (s: S): [StreamingQualityLevel, string][] => [
  ['original', s.originalFormat],
  ['cd', s.cdQuality],
  ['lossyHigh', s.balanced],
  ['lossy', s.bandwidthOptimized],
]

/** The whole numbers from `first` down to `last`. */
const downTo = (first: number, last: number, titleOf: (value: number) => string) =>
  Array.from({ length: first - last + 1 }, (_, index) => {
    // Both ends are included: from -14 down to -25 the length is -14 + 25 + 1 = 12, and the values
    // run -14, -15 and so on to -25.
    const value = first - index
    return [value, titleOf(value)] as const
  })

/** Sound presets that are there stay as they are: they have settings of their own. */
export function playbackSection(s: S, preferences: PreferencesManager): SettingsItem[] {
  const { streamingQualityPreferences: quality, transportPreferences: transport } = preferences
  const isManual = quality.mode === 'manual'
  // With 'off' or 'auto' both level menus are left out, but their stored values stay and are shown
  // again when 'track' or 'album' is chosen.
  const hasFixedLevel = transport.volumeLevelType === 'track' || transport.volumeLevelType === 'album'
  return [
    { type: 'header', section: 'playback' },
    {
      type: 'switch',
      id: 'streaming_quality_mode_auto',
      title: s.automaticallyPickBestQuality,
      // Whatever isn't 'manual' counts as automatic, the exact opposite of `isManual`, so the two
      // quality menus show just when this switch is off.
      isOn: () => quality.mode !== 'manual',
      onChanged(isAutomatic) {
        quality.mode = isAutomatic ? 'auto' : 'manual'
      },
    },
    choiceFor(quality, 'wifiQuality', qualityChoices(s), {
      id: 'wifi_quality',
      title: s.wifi,
      isVisible: isManual,
    }),
    choiceFor(quality, 'mobileQuality', qualityChoices(s), {
      id: 'mobile_quality',
      title: s.cellular,
      isVisible: isManual,
    }),
    { type: 'divider' },
    choiceFor(
      transport,
      'volumeLevelType',
      [
        ['off', s.off],
        ['auto', s.auto],
        ['track', s.track],
        ['album', s.album],
      ],
      { id: 'volume_level_type', title: s.volumeLeveling },
    ),
    choiceFor(transport, 'targetVolumeLevel', downTo(-14, -25, s.lUfs), {
      id: 'target_volume_level',
      title: s.targetVolumeLevel,
      isVisible: hasFixedLevel,
    }),
    choiceFor(transport, 'volumeAdjustmentForUnknownLoudness', downTo(-1, -24, s.db), {
      id: 'volume_adjustment_for_unknown_loudness',
      title: s.volumeAdjustmentWhenLoudnessIsUnknown,
      isVisible: hasFixedLevel,
    }),
    { type: 'divider' },
    choiceFor(
      transport,
      'dsdPlaybackStrategy',
      [
        ['dop', s.dsdOverPcm],
        ['dcs', s.initialDcsMethod],
      ],
      { id: 'dsd_playback_strategy', title: s.dsdPlaybackStrategy },
    ),
    { type: 'divider' },
    switchFor(transport, 'enableUsbDriverAndroid', {
      id: 'enable_usb_driver_android',
      title: s.enableUSBDriver,
      titleAccessory: <BetaLabel />,
    }),
  ]
}
