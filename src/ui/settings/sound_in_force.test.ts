import { expect, test } from 'vitest'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { DSPPresetsManager } from '#src/dsp/dsp_presets_manager.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { SoundInForce } from './sound_in_force.ts'

givenTestApp()

test('the settings page changes what the engine is told, and shows what a sound preset says', () => {
  const preferences = di.get(PreferencesManager)
  using temporary = temporaryStore()
  const manager = new DSPPresetsManager({
    store: temporary.store,
    profileManager: Object.assign(new ChangeNotifier(), { selectedProfile: { profileId: 'ana' } }),
    transport: {
      // The device callbacks do nothing, so no output device turns up during the test.
      subscribeOnAudioDeviceChange: () => {},
      unsubscribeOnAudioDeviceChange: () => {},
      wantFullAudioDeviceData: () => {},
    },
    cloudSync: async () => {},
  })
  const sound = new SoundInForce(manager, preferences.transportPreferences)
  // A function, so that each expectation encodes the settings as they are at that moment.
  const told = () => manager.playbackSettingsNotifier.playbackSettings?.encodeForPlaybackEngine()
  sound.volumeLevelType = 'off'
  expect(told()).toMatchObject({ volume_leveling: { is_enabled: false } })
  sound.volumeLevelType = 'album'
  sound.targetVolumeLevel = -18
  expect(told()).toMatchObject({ volume_leveling: { is_enabled: true, mode: 'album', target_level_db: -18 } })

  const { selectedPreset } = manager
  // Goes past SoundInForce on purpose: its getter must read the preset and not remember the
  // 'album' set above.
  selectedPreset.dspSettings.volumeLeveling.mode = 'track'
  manager.updatePreset(selectedPreset)
  expect(sound.volumeLevelType).toBe('track')
  manager.dispose()
})
