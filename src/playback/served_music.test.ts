/*
 * Plays albums through a whole core against the development music server and checks what the
 * queue, the error events and the server's records show. Each test starts its own core, and
 * playAlbum returns the track ids in album order, so that untilPlaying can wait for a given one.
 * Faults are switched on at the server's playback path, not in the client.
 */
import { expect, test, vi } from 'vitest'
import { di } from '#common/service_locator.ts'
import { profileIds } from '#dev_server/music_server/demo_people.ts'
import { isFailure } from '#src/connectivity/services/api_response.ts'
import type { Core } from '#src/core/core.ts'
import { givenCore } from '#src/core/testing/core_phone.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { TransportError } from '#src/transport/transport_errors.ts'

const phone = givenCore()

async function startCore(): Promise<Core> {
  const core = await phone.startWithLibrary()
  await vi.waitFor(() => expect(core.dspPresetsManager).toBeDefined())
  return core
}

/** Plays an album of the server's own library, or of a streaming service; gives the ids of its tracks. */
async function playAlbum(core: Core, service?: string): Promise<string[]> {
  const { albums } = phone.server.musicServer.library
  // Called without a service, this compares undefined with undefined and so picks an album that
  // names no service.
  const { id = '' } = [...albums.values()].find(album => album.service === service) ?? {}
  const answer = await core.api.getAlbumTracks(id, di.get(PreferencesManager).browseSettings)
  if (isFailure(answer)) throw answer.error
  const tracks = answer.data.map(track => ({ track }))
  core.transport.playTracks(id, 'playNow', 'album', tracks)
  return answer.data.map(track => track.id)
}

const untilPlaying = (core: Core, trackId: string | undefined) =>
  vi.waitFor(() => {
    const { state, currentlyPlaying } = core.transport.playQueue
    expect([state, currentlyPlaying?.trackId]).toEqual(['playing', trackId])
  })

test('an album is heard track by track, and the server learns of it', async () => {
  const core = await startCore()
  // The album without a service comes last, because the rest of the test goes on with what is then
  // playing.
  for (const service of ['TIDAL', 'Nugs', undefined]) {
    const [first] = await playAlbum(core, service)
    await untilPlaying(core, first)
  }
  const { playQueue } = core.transport
  const [first, second] = [
    playQueue.currentlyPlaying?.trackId,
    playQueue.queue.upcomingFirst?.tracks[0]?.trackId,
  ]
  // Jumping to three seconds before the end lets the second track follow soon. It also keeps the
  // first one's played time short, which the check for less than 10 seconds relies on.
  core.transport.seek(playQueue.currentTrackDuration - 3000)
  await untilPlaying(core, second)
  await core.sync()
  const { plays } = phone.server.musicServer.userData
  const [play] = plays.filter(({ trackId, contextType }) => trackId === first && contextType === 'album')
  expect(play).toMatchObject({ profileId: profileIds.ada, format: 'lossless' })
  expect(play?.playedSeconds).toBeLessThan(10)
})

test('a refused address and a broken file stop the music, and the queue goes on from there', async () => {
  const core = await startCore()
  const { transport } = core
  const path = '/playback/:id'
  const errors: string[] = []
  core.disposer.busHandler<TransportError>('playback.error', ({ payload }) => errors.push(payload.name))
  // State and last error are compared together, so a pause left from the failure before doesn't
  // satisfy the wait.
  const untilFailed = (name: string) =>
    vi.waitFor(() => expect([transport.playQueue.state, errors.at(-1)]).toEqual(['paused', name]))
  phone.server.switch({ path, fault: { kind: 'status', status: 403 } })
  const [first, second] = await playAlbum(core)
  await untilFailed('playbackFailedOpen')
  phone.server.clearSwitches()
  phone.server.switch({ path, fault: { kind: 'json', value: 'no music' } })
  transport.setPause('Unpause')
  await untilFailed('playbackFailedCorruptMedia')
  phone.server.clearSwitches()
  transport.setPause('Unpause')
  // After two failures it is still the first track that plays: a failed load must not move the
  // queue on.
  await untilPlaying(core, first)
  transport.next()
  await untilPlaying(core, second)
})
