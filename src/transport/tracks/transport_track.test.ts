/*
 * Checks what a queue track tells the engine, how long a failed address lookup takes, and how
 * failure texts and control messages are read. The engine is a mock that never answers, so any
 * feedback recorded here comes from the track itself. Download records live in a temporary store,
 * and the lookup delays run on the test app's time, which moves only when a test advances it.
 */
import { expect, test, vi } from 'vitest'
import { clock } from '#common/clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import type { PlayFeedback } from '#src/engine/play_feedback.ts'
import { PlayParameters } from '#src/engine/play_parameters.ts'
import { givenQueueTrack } from '#src/playback/testing/queue_track.ts'
import { PlaybackSessionData } from '#src/records/playback_session_data.ts'
import { TransportControl } from '../transport_control.ts'
import { EngineFailure, TransportError } from '../transport_errors.ts'

const app = givenTestApp()

/**
 * The fraction in `noiseEndMs` shows the rounding down, and the signal path is what opens the way
 * to format details.
 */
const info = {
  playbackTrackId: 'p',
  trackPeakDb: -1,
  noiseEndMs: 12.5,
  sourceSignalPath: [{ type: 'source' }],
} as never

test('the engine is told where the sound is, and what it is like', () => {
  using stored = temporaryStore()
  // The id matches the track played below. The upper-case type and the uneven bit rate test the
  // lowering and the cut to 160.
  stored.store.box(TrackDownloadEntity).put(
    new TrackDownloadEntity({
      trackId: '1:2:3',
      referencedBy: [],
      dbStatus: 'completed',
      contentType: 'OPUS',
      dbDownloadedTrackBitRate: 160_500,
    }),
  )
  const engine = { play: vi.fn() }
  const streamingQualityManager = { getQuality: () => 'lossyHigh' as const }
  const player = { engine, trackIdPrefix: 'x-', core: { store: stored.store, streamingQualityManager } }
  const heard: string[] = []
  const play = (payload: PlaybackSessionData | undefined, mediaUrl = '') => {
    const track = givenQueueTrack({ trackId: '1:2:3', lengthSeconds: 200 })
    track.payload = payload
    // Clearing the mock makes `lastCall` undefined when this call never reaches the engine,
    // instead of returning the previous request.
    engine.play.mockClear()
    track.play(player, 'Play', new PlayParameters({ requestId: 1, mediaUrl }), ({ type }: PlayFeedback) =>
      heard.push(type),
    )
    return engine.play.mock.lastCall?.[1]
  }
  expect(play(undefined, 'cache')).toMatchObject({
    mediaUrl: 'cache:lossyHigh:',
    trackId: 'x-1-2-3',
    isExternalSource: false,
    durationMs: 200_000,
  })
  expect(play(PlaybackSessionData.tarnMobile('https://streaming.qobuz.com/x', info, 'cd'))).toMatchObject({
    trackId: 'x-1-2-3-cd',
    isExternalSource: true,
    signalPath: '[{"type":"source"}]',
    trackPeakDb: -1,
    noiseEndMs: 12,
    quotedTitle: '"Song"',
  })
  // The same info for a downloaded file: the format comes from the store and the signal path is
  // not sent.
  const file = PlaybackSessionData.tarnMobile('/media/x', info, 'cd', { isDownloaded: true })
  expect(play(file)).toMatchObject({ signalPath: '', bitrateKbps: 160, mimeType: 'audio/opus' })
  // Each earlier call left a 'Loading' behind; only the refused one is to be seen.
  heard.length = 0
  expect(play(undefined)).toBeUndefined()
  expect(heard).toEqual(['Loading', 'StoppedOpenFailed'])
})

// A lookup that fails after 50 ms is held back another 150 to reach 200, while one that takes 300
// is not delayed further. A transport error passes unchanged, any other turns into
// `metadataUnknownError`.
test.each([
  [50, TransportError.playbackUriCancel, 200, TransportError.playbackUriCancel],
  [300, new Error('no'), 300, TransportError.metadataUnknownError],
])(
  'an address that can’t be had after %s ms (%s) is given up after %s (%s)',
  async (takes, error, ...expected) => {
    // The handler is attached before time moves and notes the moment of rejection. Awaiting the
    // promise before advancing would wait forever.
    const failed = givenQueueTrack()
      .fetchMediaURL({ getCached: () => new Promise((_, reject) => clock.after(takes, () => reject(error))) })
      .catch(reason => [clock.elapsed(), reason])
    await app.time.advance(1000)
    expect(await failed).toEqual(expected)
  },
)

test('a failure of the engine is kept without addresses', () => {
  // The question mark in 'a?b' shows that the given address is matched literally, and both places
  // where it stands are replaced.
  const debugInfo = `  rcStatus: '7'\nmessage: 'no a?b at http://x/y?token=1 or a?b'\nother: 'x'`
  expect(EngineFailure.fromDebugInfo(debugInfo, 'a?b')).toEqual({
    errorCode: '7',
    errorDesc: 'no <url> at <url> or <url>',
  })
  expect(EngineFailure.fromDebugInfo('', '')).toEqual({ errorCode: undefined, errorDesc: undefined })
})

// 'toString' is a name that plain objects inherit, so it shows that inherited names do not pass
// for buttons.
test.each([
  ['{"button":"play","reason":"android-auto"}', 'buttonPlay reason:androidAuto'],
  ['{"button":"next","reason":"audio-focus-gain"}', 'buttonNext reason:none'],
  ['{"interrupt":"ended","resume":true}', 'signalInterrupt reason:interruptEndedResume'],
  ['{"interrupt":"ended"}', 'signalInterrupt reason:interruptEnded'],
  ['{"interrupt":"started"}', 'null type'],
  ['{"button":"toString"}', 'unknown type'],
])('%s means %s', (json, expected) => {
  // Holds either the control or the thrown error, so one table covers both through their text.
  let read: unknown
  try {
    read = TransportControl.fromJSON(json)
  } catch (error) {
    read = error
  }
  expect(String(read)).toContain(expected)
})
