/*
 * Checks the preference fields from both sides: values set through a PreferencesManager are
 * compared with the raw keys in the store, and raw keys written to the store are read back through
 * the manager. Raw keys are the namespace and the stored name joined by an underscore, so a
 * renamed key or a changed kind of value fails here even if the fields still agree with
 * themselves. Each test builds its own manager over the app's store, and several rely on that
 * store being empty at the start.
 */
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { Double } from '#common/double.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { PlaybackSessionData } from '#src/records/playback_session_data.ts'
import { PreferencesManager } from './preferences_manager.ts'
import { PreferencesNamespace } from './preferences_namespace.ts'

const app = givenTestApp({ HEADPHONE_PRESETS_BASE_URL: 'https://presets.example/' })

/**
 * Finds the namespaces among the manager's own properties by their class, so one that is added
 * later is covered by the first test without being listed here.
 */
const namespacesOf = (manager: PreferencesManager): PreferencesNamespace[] =>
  Object.values(manager).filter(member => member instanceof PreferencesNamespace)

test('every preference can be stored as it was read, under a key of its own', () => {
  const manager = new PreferencesManager(app.preferences)
  // Building the manager must write nothing; defaults exist only in the fields.
  expect(app.preferences.keys).toEqual([])
  const fields = namespacesOf(manager).flatMap(({ fieldList }) => fieldList)
  for (const field of fields) {
    // With nothing stored this is the default. Writing it back sends it through encode and decode,
    // and for an optional field, whose value is undefined, through the removal of the key.
    const { value } = field
    field.value = value
    expect(field.value, field.key).toEqual(value)
  }
  // Two fields with the same key would overwrite each other, and the set would then be smaller
  // than the list.
  expect(new Set(fields.map(({ key }) => key)).size).toBe(fields.length)
})

test('what is stored keeps its key and its kind', () => {
  const manager = new PreferencesManager(app.preferences)
  const { transportPreferences, playQueuePreferences, devPanelPreferences, tarnRadioPreferences } = manager
  // Stored as a position, not as the name: the 0 expected below. Reordering the names would change
  // the meaning of values already stored.
  transportPreferences.volumeLevelType = 'off'
  transportPreferences.usbDeviceVolumeLevelTableAndroid = { a: 1.5 }
  // The fraction is cut off, not rounded, so 12.9 arrives as 12.
  playQueuePreferences.seekP = 12.9
  // Storing undefined removes the key, which is why no duration appears in the expected contents.
  playQueuePreferences.duration = undefined
  // A whole number in a double field must still be stored as a double, hence the Double wrapper in
  // the expectation.
  devPanelPreferences.fontSize = 16
  tarnRadioPreferences.wantedRadioSessionType = 'genreRadio'
  tarnRadioPreferences.pendingFeedbackReject = [{ sessionId: 's1', trackId: 't1', feedbackType: 'notnow' }]
  manager.downloadableAlbumBrowserPreferences.tagIds = ['1']
  const played = PlaybackSessionData.tarnMobile('api:playback/1', undefined, 'cd')
  manager.usageReportManagerPreferences.currentTrackPlaySessionData = played
  manager.corePreferences.needsCoreObjectStateMigration = false
  manager.smartDownloadPreferences.lastUpdateTime = new Date(5)
  manager.activeTabPersistencePreferences.setTabIndex(2, 'HomeRecentActivity')
  // An index below zero is ignored, so no key for 'Other' may turn up.
  manager.activeTabPersistencePreferences.setTabIndex(-1, 'Other')
  // Each profile's record is a JSON text inside the outer JSON, which explains the escaped quotes
  // below. The undefined image list is written as null.
  manager.profilePreferences.profileSettings = {
    p: { profileId: 'p', hasUsedListenLater: true, listenLaterImageUris: undefined },
  }
  expect(Object.fromEntries(app.preferences.keys.map(key => [key, app.preferences.get(key)]))).toEqual({
    TransportPreferences_volumeLevelType: 0,
    TransportPreferences_usbDeviceVolumeLevelTable_Android: '{"a":1.5}',
    PlayQueuePreferences_seekP: 12,
    DevPanelPreferences_fontSize: new Double(16),
    TarnRadioPreferences_sessionWantedType: 'genreRadio',
    TarnRadioPreferences_pendingFeedbackReject: ['{"sessionId":"s1","trackId":"t1","feedbackType":"notnow"}'],
    DownloadableAlbumBrowserPreferences_tagsField: ['1'],
    UsageReportManagerPreferences_currentTrackPlaySessionData:
      '{"mediaUrl":"api:playback/1","finalMediaUrl":null,"isDownloaded":false,"quality":"cd"}',
    CorePreferences_needsCoreObjectStateMigration: false,
    SmartDownloadPreferences_lastUpdateTime: 5,
    ActiveTabPersistencePreferences_HomeRecentActivity: 2,
    ProfilePreferences_profileSettings:
      '{"p":"{\\"profileId\\":\\"p\\",\\"hasUsedListenLater\\":true,\\"listenLaterImageUris\\":null}"}',
  })
  // toEqual treats an undefined property like a missing one, so the image list needs no mention
  // here.
  expect(manager.profilePreferences.profileSettings).toEqual({
    p: { profileId: 'p', hasUsedListenLater: true },
  })
})

test('a getter sees what others stored, and keeps the last value when its key is gone', () => {
  const { playQueuePreferences } = new PreferencesManager(app.preferences)
  app.preferences.setInt('PlayQueuePreferences_loopMode', 2)
  // This read matters for the next step: it leaves 2 in the field's memory, which the getter falls
  // back on once the key is gone. Only clear() forgets it and brings back the default 0.
  expect(playQueuePreferences.loopMode).toBe(2)
  app.preferences.remove('PlayQueuePreferences_loopMode')
  expect(playQueuePreferences.loopMode).toBe(2)
  playQueuePreferences.clear()
  expect(playQueuePreferences.loopMode).toBe(0)
})

test('what nobody sets has its default, and goes with its namespace', () => {
  const manager = new PreferencesManager(app.preferences)
  const { playActionPreferences, dspPreferences, downloadsPreferences } = manager
  const { transportPreferences, playQueuePreferences } = manager
  // Written out again rather than imported, so that a changed default or order is noticed.
  const trackActions = ['playFromHere', 'playNow', 'addNext', 'queue', 'startRadio']
  expect(playActionPreferences.albumTrackPlayActions).toEqual(trackActions)
  expect(playActionPreferences.playlistTrackPlayActions).toEqual(trackActions)
  expect(playActionPreferences.compositionPlayActions).toEqual(['playNow', 'addNext', 'queue'])
  expect(dspPreferences.equalizerInterfaceBandAutoZoom).toBe(false)
  expect(downloadsPreferences.lastDownloadsPausedNotificationDate).toEqual(new Date(0))
  expect(playQueuePreferences.resumePlaybackOnCarPlayConnection).toBe(true)
  // Stored past the manager, yet clearing the namespace removes it too. The empty key list
  // afterwards also shows that the reads above stored nothing.
  app.preferences.setBool('TransportPreferences_enableDirectMode_Android', true)
  expect(transportPreferences.enableDirectModeAndroid).toBe(true)
  transportPreferences.clear()
  expect(app.preferences.keys).toEqual([])
  app.preferences.setText('DownloadsPreferences_downloadQuality', '')
  expect(downloadsPreferences.downloadQuality).toBe('original')
})

test('what one thread stores is there for another after a reload', () => {
  // A second store on the same database file, standing for another thread. Each store keeps its
  // own view until it is reloaded.
  const others = new Preferences(join(process.env['LUMO_HOME']!, 'preferences.db'))
  const [main, worker] = [new PreferencesManager(app.preferences), new PreferencesManager(others)]
  main.downloadsPreferences.wifiOnly = false
  worker.downloadsPreferences.refreshedAlbums = ['1']
  // Still the default, although main has already stored false.
  expect(worker.downloadsPreferences.wifiOnly).toBe(true)
  worker.reload()
  main.reload()
  expect([worker.downloadsPreferences.wifiOnly, main.downloadsPreferences.refreshedAlbums]).toEqual([
    false,
    ['1'],
  ])
  // The test opened this store itself, so it closes it as well.
  others.close()
})

test('what can not be read gives the default and stays; a focus filter is dropped', () => {
  const { preferences } = app
  preferences.setText('TransportPreferences_volumeLevelType', 'loud')
  // No strategy belongs to 9, so the default is returned.
  preferences.setInt('TransportPreferences_dsdPlaybackStrategy', 9)
  preferences.setText('PlayQueuePreferences_radioStream', '{"streamId":1}')
  // The first record is incomplete and is left out alone; the second survives, which gives the
  // length of 1 below.
  preferences.setTexts('TarnRadioPreferences_pendingFeedbackPicked', [
    '{"sessionId":"s"}',
    '{"sessionId":"s","trackId":"t","value":true}',
  ])
  // Broken JSON in a field that discards what it can't read. The read of focusFilter is what
  // removes the key, so the check with has() must come after it.
  preferences.setText('TrackBrowserPreferences_focusFilter', '{')
  const manager = new PreferencesManager(preferences)
  expect(manager.transportPreferences.volumeLevelType).toBe('auto')
  expect(manager.transportPreferences.legacyDSDPlaybackStrategy).toBe('convertToPCM')
  expect(manager.playQueuePreferences.radioStream).toBe(undefined)
  expect(manager.tarnRadioPreferences.pendingFeedbackPicked).toHaveLength(1)
  expect(preferences.has('PlayQueuePreferences_radioStream')).toBe(true)
  expect(manager.trackBrowserPreferences.focusFilter).toBe(undefined)
  expect(preferences.has('TrackBrowserPreferences_focusFilter')).toBe(false)
})

test('unpairing clears what belongs to the server alone', () => {
  const manager = new PreferencesManager(app.preferences)
  manager.folderBrowserPreferences.textFilter = 'kept'
  manager.albumBrowserPreferences.textFilter = 'gone'
  // Written by its raw key because the class offers just a getter. It isn't a field of the
  // namespace, so it outlasts the clearing.
  app.preferences.setText('ProfilePreferences_selectedProfileId', 'p')
  app.preferences.setBool('ConnectionPreferences_forceOfflineMode', true)
  manager.clear()
  expect(app.preferences.keys).toEqual([
    'FolderBrowserPreferences_textFilter',
    'ProfilePreferences_selectedProfileId',
  ])
  expect(manager.profilePreferences.selectedProfileId).toBe('p')
  // Three namespaces on the manager are not in allPreferenceNamespaces(). A new namespace raises
  // the first number, and the second too if it is listed there.
  expect([namespacesOf(manager).length, manager.allPreferenceNamespaces().length]).toEqual([39, 36])
})

test('selecting a sound preset remembers it for the profile and the device', () => {
  const { dspPreferences } = new PreferencesManager(app.preferences)
  dspPreferences.selectPreset({ profileId: 'A', dspPresetId: 'p1' }, { deviceId: 'd1' })
  // Full data without any content: null is stored for d2, so the device still has an entry.
  dspPreferences.selectPreset({ profileId: 'A', dspPresetId: 'p2' }, { deviceId: 'd2' }, undefined, true)
  // Without the full-data flag the extra data is ignored, so { rate: 1 } does not replace the null
  // of d2. The entries of profile A stay as they are, since the new choice is merged in by profile
  // and device.
  dspPreferences.selectPreset({ profileId: 'B', dspPresetId: 'p3' }, { deviceId: 'd2' }, { rate: 1 })
  expect(dspPreferences.dspPresetByProfileAudioOutputId).toEqual({
    A: { d1: 'p1', d2: 'p2' },
    B: { d2: 'p3' },
  })
  expect(dspPreferences.audioDeviceExtraDataByDeviceId).toEqual({ d2: null })
  expect(dspPreferences.audioDeviceExtraDataIsFullData).toEqual({ d2: true })
})
