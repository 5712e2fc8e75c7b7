/*
 * Checks which service a media address is taken to come from, and that unsent play reports and the
 * current track outlast being stored. The second test writes through the preferences' setters,
 * then reads back with a reader that gives undefined for a track that is gone.
 */
import { expect, test } from 'vitest'
import type { JsonObject } from '#common/json_records.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { PlaybackSessionData } from '#src/records/playback_session_data.ts'
import type { PlayHistoryFeedback } from './play_history_feedback.ts'
import { givenQueueTrack } from './testing/queue_track.ts'
import { UsageReportManagerPreferences } from './usage_reports/usage_report_preferences.ts'

const app = givenTestApp()

test.each([
  ['api:audio/1?from=tidal.com', 'core'],
  ['https://sp-ad-fa.audio.TIDAL.com/x', 'tidal'],
  ['https://streaming.qobuz.com/x?y=tidal', 'qobuz'],
  ['/storage/emulated/0/media/tidal/1.flac', 'core'],
])('%s comes from %s', (mediaUrl, source) => {
  // The host decides, whatever its case: tidal in a query or in a file path does not count.
  const data = PlaybackSessionData.tarnMobile(mediaUrl, undefined, 'cd')
  expect([data.isCore, data.isTidal, data.isQobuz]).toEqual([
    source === 'core',
    source === 'tidal',
    source === 'qobuz',
  ])
})

const feedback = (id: string, more: Partial<PlayHistoryFeedback> = {}): PlayHistoryFeedback => ({
  ttrack: givenQueueTrack({ trackId: id }),
  playTime: 60,
  data: PlaybackSessionData.tarnMobile('api:x', undefined, 'cd'),
  deviceId: 'phone',
  signalPath: [{ type: 'source' }],
  playedFromCache: false,
  format: 'lossless',
  startedAt: new Date(1000),
  endedAt: new Date(61_000),
  ranges: [{ start: 0, end: 60 }],
  ...more,
})

test('plays wait to be reported until their track or their data are gone', async () => {
  const preferences = new UsageReportManagerPreferences(app.preferences)
  const known = feedback('1')
  const signed = PlaybackSessionData.tarnMobile('api:x?signature=y', undefined, 'cd')
  preferences.pendingFeedback = [
    known,
    feedback('2', { data: undefined }),
    feedback('3', { data: signed }),
    feedback('gone'),
  ]
  const key = 'UsageReportManagerPreferences_pendingFeedback'
  // An entry that does not parse goes in front of the four stored ones, and must be passed over
  // without losing those after it.
  app.preferences.setTexts(key, ['not JSON', ...app.preferences.getTexts(key)!])

  const readTrack = async ({ id }: JsonObject) =>
    id === 'gone' ? undefined : givenQueueTrack({ trackId: String(id) })
  const pending = await preferences.getPendingFeedback(readTrack)
  expect(pending.map(({ ttrack }) => ttrack.track.state.trackId)).toEqual(['1', '3'])
  // Track 3 went in with a signature in its address, yet its data comes back equal to that made
  // from the plain address.
  for (const { data } of pending) expect(data).toEqual(known.data)
  // The empty object accepts whichever track was read, as it is a new instance.
  expect(pending[0]).toMatchObject({ ...known, ttrack: {} })

  preferences.currentTrack = known.ttrack
  expect((await preferences.getCurrentTrack(readTrack))?.track.state.trackId).toBe('1')
  preferences.currentTrack = undefined
  preferences.currentTrackPlaySessionData = undefined
  // Clearing leaves the text null in the store, which has to read back as no track.
  expect(app.preferences.getText('UsageReportManagerPreferences_currentTrack')).toBe('null')
  expect(await preferences.getCurrentTrack(readTrack)).toBe(undefined)
  expect(preferences.currentTrackPlaySessionData).toBe(undefined)
})
