import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { phoneControl } from '#platform/phone.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { Track } from '#src/library/objects/track.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import { SpeechAssistantHandler } from './speech_assistant_handler.ts'
import { SpeechAssistantReportsModel } from './speech_assistant_reports_model.ts'
import type { SpeechCore } from './speech_core.ts'

const app = givenTestApp()
const { assistant } = phoneControl
const wish = { mediaSearch: { mediaType: 'playlist', mediaName: 'road trip' } } as const
let core: LibraryTestCore
let handler: SpeechAssistantHandler
let isHeld: boolean

beforeEach(async () => {
  core = new LibraryTestCore()
  await core.objects.storeObject('track', trackMetadata('track'))
  const items = [{ playlistItemId: '1', trackId: 'track' }]
  // Road Trip starts with one track, so an addition shows as a second.
  core.store
    .box(PlaylistData)
    .put(new PlaylistData({ playlistId: '1', name: 'Road Trip', items, canEdit: true }))
  isHeld = false
  // Has only what these tests need; "this" in a sentence means its current track, river.
  const transport = {
    ready: Promise.resolve(),
    playQueue: { queue: { current: { currentTrack: { track: new Track(core, trackMetadata('river')) } } } },
    clear: () => {},
    playTracks: () => {},
    holdForSiriRequest: () => (isHeld = true),
    releaseAfterSiriRequest: () => (isHeld = false),
  }
  Object.assign(core, { transport })
  handler = new SpeechAssistantHandler(core as unknown as SpeechCore)
})
afterEach(async () => {
  handler.destroy()
  await core[Symbol.asyncDispose]()
})

test('the music waits for an answer to what was found, but not for long', async () => {
  // Nothing found, so there is no answer to wait for and no hold.
  expect(await assistant.offered({ mediaSearch: { mediaName: 'x', mediaType: 'playlist' } })).toBeUndefined()
  expect(isHeld).toBe(false)
  expect(await assistant.offered(wish)).toMatchObject({ id: 'playlist|1', title: 'Road Trip' })
  expect(isHeld).toBe(true)
  await app.time.advance(20_000)
  // Another question has its own time.
  await assistant.offered(wish)
  // Now 40 seconds after the first offer but 20 after the second, which alone counts.
  await app.time.advance(20_000)
  expect(isHeld).toBe(true)
  // 30 seconds after the latest offer the music is let go.
  await app.time.advance(10_000)
  expect(isHeld).toBe(false)

  await assistant.offered(wish)
  // Destroying the handler must not leave the music held.
  handler.destroy()
  expect(isHeld).toBe(false)
})

test('what was found is taken without looking for it again, and reported once', async () => {
  // Records the calls without storing a report.
  const add = vi.spyOn(SpeechAssistantReportsModel.instance, 'addReport').mockReturnValue()
  await assistant.ask({ play: wish })
  expect(isHeld).toBe(false)
  expect(add.mock.calls.map(([, { requestId, agentData }]) => [requestId, agentData])).toEqual([
    [1, JSON.stringify(wish)],
  ])
})

test('what plays is added to a playlist, also on a server without folders', async () => {
  expect(await assistant.say('add this to road trip')).toBe('OK.')
  const items = core.playlistManager.getPlaylist('1')?.items
  expect(items?.map(({ trackId }) => trackId)).toEqual(['track', 'river'])
})

test('what plays is added to no playlist of which only a part was said', async () => {
  // For "road" lookupPlaylist allows at most two wrong letters, half of four, and "road trip" is
  // five away.
  expect(await assistant.say('add this to road')).toBe('That didn’t work.')
  const items = core.playlistManager.getPlaylist('1')?.items
  expect(items?.map(({ trackId }) => trackId)).toEqual(['track'])
})

test('an application that is only about to listen is asked again', async () => {
  handler.destroy()
  // Asked while nobody answers; a new handler is there one second later, and the question still
  // gets its playlist.
  const answer = assistant.offered(wish)
  await app.time.advance(1000)
  handler = new SpeechAssistantHandler(core as unknown as SpeechCore)
  await app.time.advance(1000)
  expect(await answer).toMatchObject({ title: 'Road Trip' })
})
