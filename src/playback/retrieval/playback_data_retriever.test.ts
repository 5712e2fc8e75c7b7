/*
 * Runs whole lookups through the cache, with mocked server calls and a temporary store for
 * downloads. A lookup is started without being awaited and fills in a result object later; the
 * test advances the clock and looks at what has arrived, and when. The mocks are shared by all
 * tests: their recorded calls are cleared after each one, but an implementation set for good stays
 * until another replaces it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { ApiResponse } from '#src/connectivity/services/api_response.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { bus } from '#src/events/event_bus.ts'
import { CoreDisposer } from '#src/logging/core_disposer.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { PlaybackInfo } from '#src/records/playback_info.ts'
import type { DeviceTakeover } from '#src/server_answers/playback_addresses.ts'
import type { PlaybackCore } from '#src/transport/playback_core.ts'
import { givenQueueTrack } from '../testing/queue_track.ts'
import { PlaybackDataRetrieverCache } from './playback_data_retriever_cache.ts'

const app = givenTestApp()
const uris = vi.fn(async (..._: [string, string, DeviceTakeover]): Promise<ApiResponse<string[]>> => {
  return { data: ['api:playback/1?signature=secret'] }
})
const info = vi.fn(
  async (): Promise<ApiResponse<PlaybackInfo>> => ({ data: { playbackTrackId: 'P' } as PlaybackInfo }),
)
/**
 * Replaces every mark, since a whole playlist with several addresses may be passed in.
 */
const transform = vi.fn(async (address: string) => address.replaceAll('api:', 'https://server/'))
let stored: ReturnType<typeof temporaryStore>
let cache: PlaybackDataRetrieverCache
beforeEach(() => {
  stored = temporaryStore()
  cache = new PlaybackDataRetrieverCache({
    disposer: new CoreDisposer(bus),
    mediaDirectory: '/media',
    api: {
      getPlaybackInfo: info,
      getPlaybackUris: uris,
      // Only a lookup that may take over gets this; the others send 'ask', which tells them apart
      // in the recorded calls.
      takeDeviceTakeover: () => 'allow',
      transformPlaybackUri: transform,
    },
    store: stored.store,
    streamingQualityManager: { getQuality: () => 'cd' },
  } as Partial<PlaybackCore> as PlaybackCore)
})
afterEach(() => {
  stored[Symbol.dispose]()
  vi.clearAllMocks()
})

/**
 * The given state replaces the default one as a whole, so an empty object makes a track without a
 * playbackTrackId.
 */
const trackOf = (state: object = { playbackTrackId: 'P' }, more: object = {}) => {
  const track = givenQueueTrack(state)
  Object.assign(track.track, { isDownloadedSync: false, ...more })
  return track
}

/** The answer, or the name of the error. */
function get(track = trackOf(), mayTakeOver = true) {
  const result: { answer?: unknown; seconds?: number } = {}
  const end = (answer: unknown) => Object.assign(result, { answer, seconds: app.time.elapsed() / 1000 })
  cache.getCached(track, mayTakeOver).then(
    ({ payload, type }) => end([type, payload.mediaUrl]),
    error => end(error.name),
  )
  return result
}

test('whoever asks at the same time or soon after gets the same answer', async () => {
  // The first lookup asks with 'ask'. The second may take over, so it starts its own retrieval and
  // replaces the first as the ongoing one. The last two join the second, which makes two calls for
  // four lookups.
  const answers = [get(undefined, false), get(undefined, true), get(), get(undefined, false)]
  await app.time.advance(0)
  const address = 'https://server/playback/1?signature=secret'
  expect(answers.map(({ answer }) => answer)).toEqual(Array(4).fill(['http', address]))
  // Nobody who may take over waits for an answer that may not.
  expect(uris.mock.calls.map(([, , takeover]) => takeover)).toEqual(['ask', 'allow'])
  // An entry is dropped only when older than 30,000 ms. At exactly that age it is still found; one
  // millisecond later it is gone, and the third call goes out.
  await app.time.advance(30_000)
  const late = get()
  await app.time.advance(1)
  expect(late.answer).toEqual(['cached', address])
  get()
  await app.time.advance(0)
  expect(uris).toHaveBeenCalledTimes(3)
})

test('a track without a name for the cloud gets one from the server first', async () => {
  let answer = (_: ApiResponse<PlaybackInfo>) => {}
  // The server's answer is held back, to show that the cloud isn't asked before it comes.
  info.mockImplementationOnce(() => new Promise(resolve => (answer = resolve)))
  const result = get(trackOf({}))
  await app.time.advance(100)
  expect(uris).not.toHaveBeenCalled()
  const hlsPlaylist = '#EXTM3U\n__PLAYBACK_URI__\n__PLAYBACK_URI__'
  // As a plain replacement string, "$&" would put the mark itself back into the playlist.
  uris.mockResolvedValueOnce({ data: ['api:$&'] })
  answer({ data: { playbackTrackId: 'own', hlsPlaylist } as PlaybackInfo })
  await app.time.advance(0)
  expect(uris.mock.calls.map(([, id]) => id)).toEqual(['own'])
  expect(result.answer).toEqual(['http', 'hls:#EXTM3U\nhttps://server/$&\nhttps://server/$&'])
})

// A failed request reports back after 500 ms at the earliest, so a permanent refusal ends the
// lookup at 0.5 s. After any other failure the next request waits until the first is 1000 ms old,
// and its answer comes at 1 s.
test.each<[unknown, string | undefined, seconds: number]>([
  ['TIDALnotLoggedIn', 'playbackUriNotLoggedInTidal', 0.5],
  ['KKBoxPlayingOnAnotherDevice', 'playbackUriKKBoxPlayingOnAnotherDevice', 0.5],
  ['KKBoxHasHiccups', undefined, 1],
  [new SyntaxError('nonsense'), undefined, 1],
])('%s ends the search with %s; otherwise it is tried again', async (error, name, seconds) => {
  uris.mockResolvedValueOnce({ error })
  const result = get()
  await app.time.advance(5000)
  expect(result).toEqual({ answer: name ?? ['http', expect.any(String)], seconds })
})

test('a moment without a way to the server is waited for, up to half a minute', async () => {
  // Only resolving fails here: both requests have answered, and the update at 500 ms resolves
  // their answers again.
  transform.mockRejectedValueOnce(new Error('no endpoint'))
  const late = get()
  await app.time.advance(500)
  expect(late.answer).toEqual(['http', expect.any(String)])
  transform.mockRejectedValue(new Error('no endpoint'))
  // Another trackId makes another key, or the answer cached above would be found.
  const never = get(trackOf({ trackId: 'other', playbackTrackId: 'P' }))
  await app.time.advance(40_000)
  expect(never.answer).toBe('metadataGeneralTimeout')
  // Put back by hand, or the tests below would have no way to the server either.
  transform.mockImplementation(async address => address)
})

test('a downloaded track is played from its file, also when it turns up late', async () => {
  const playbackInfo = { playbackTrackId: 'P', trackGainDb: -3 } as PlaybackInfo
  const fields = { trackId: 'x:1', referencedBy: [], dbStatus: 'completed', playbackInfo }
  stored.store.box(TrackDownloadEntity).put(new TrackDownloadEntity(fields))
  const known = trackOf({ trackId: 'x:1' }, { isDownloadedSync: true })
  expect(await cache.getCached(known, true)).toMatchObject({
    type: 'downloaded',
    payload: { mediaUrl: '/media/x_1', isDownloaded: true, playbackInfo },
  })
  // The cloud never answers from here on, so only the file can end the lookup.
  uris.mockReturnValue(new Promise(() => {}))
  const late = trackOf({ trackId: 'late' })
  const result = get(late)
  // At 1500 ms the file isn't late enough yet, as the limit has to be exceeded; the update at 2000
  // ms takes it.
  await app.time.advance(1500)
  Object.assign(late.track, { isDownloadedSync: true })
  await app.time.advance(6000)
  expect(result.answer).toEqual(['downloaded', '/media/late'])
})

test('nobody learns from the log how to play a track', async () => {
  const lines: string[] = []
  // A message may be a function that makes the text, so it is called to see what would be written.
  const note = (message: unknown) =>
    void lines.push(String(typeof message === 'function' ? message() : message))
  for (const level of ['fine', 'info'] as const) vi.spyOn(Loggers.playback, level).mockImplementation(note)
  uris.mockResolvedValue({ data: ['https://host/audio?token=secret'] })
  get()
  await app.time.advance(0)
  vi.restoreAllMocks()
  expect(lines.join('\n')).toContain('https://host/audio')
  expect(lines.join('\n')).not.toContain('secret')
})
