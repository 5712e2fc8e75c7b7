/*
 * Checks what `playFromLibrary` answers and which commands then reach the player. Each test builds
 * its own library with `givenLibrary`, makes wishes of it, and compares the outcome with what
 * `core.played` has recorded. First single wishes run from a table, then random series of four
 * overlap under the test app's clock, and last come wishes whose signal is aborted. The clock
 * moves when a test advances it, so delays of seconds cost no real time.
 */
import { setImmediate as nextTurn } from 'node:timers/promises'
import { afterEach, expect, test, vi } from 'vitest'
import { delay } from '#common/clock.ts'
import { Seeded } from '#dev_server/library/seeded.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { TrackWithSourcePlaylistItemId } from '#src/library/objects/object_core.ts'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import { ArtistMetadata } from '#src/records/metadata.ts'
import { type PlayWish, playFromLibrary } from './play_from_library.ts'

const app = givenTestApp()
// The next playlist is refused while one is on its way into the queue.
afterEach(() => nextTurn())

/**
 * `t1` stands at places 1 and 3, so a start by id alone is ambiguous. With no index the place
 * nearest to 0 wins and `t1 t2 t1` plays; with index 3 the distances are 2 and 0, and the last
 * `t1` plays alone.
 */
const trackIds = ['t0', 't1', 't2', 't1']

/** An album, a playlist and a mix with the same tracks, where one stands twice, and an artist. */
async function givenLibrary() {
  const core = new LibraryTestCore()
  core.connectivity.status = 'available'
  const { objects, playlistManager } = core
  for (const id of new Set(trackIds)) await objects.storeObject('track', trackMetadata(id))
  // Known to the library but not playable, unlike the id `unknown` in the table, which is stored
  // nowhere and drops out when tracks are read.
  await objects.storeObject('track', trackMetadata('gone', { isAvailableForPlayback: false }))
  await objects.storeObject('album', albumMetadata('album'))
  await objects.storeObject('artist', ArtistMetadata.parse({ artistId: 'artist', name: 'Joni' }))
  // Reads the tracks from the cache when it is called, so they have to be stored before anything
  // asks for an answer.
  const answer = async () => ({ data: trackIds.map(id => objects.cached('track', id)!) })
  Object.assign(core.api, { getAlbumTracks: answer, getMixTracks: answer, getPlaylistTracks: answer })
  const playlistId = playlistManager.createPlaylist('Mine')
  playlistManager.getPlaylist(playlistId)!.addItems(trackIds)
  const silentId = playlistManager.createPlaylist('Silent')
  playlistManager.getPlaylist(silentId)!.addItems(['gone'])
  /** The commands that play something, with the tracks. */
  const played = () =>
    core.played
      .filter(([command]) => command !== 'clear')
      .map(([command, ...request]) => {
        // The first array among the arguments holds the tracks. Radio commands have none, and then
        // only their words remain.
        const tracks = request.find(Array.isArray) as TrackWithSourcePlaylistItemId[] | undefined
        // The playlist's id comes from `createPlaylist`, so it is left out, and the table can
        // expect `playTracks playNow playlist` without it.
        const words = request.filter(word => typeof word === 'string' && word !== playlistId)
        return [command, ...words, ...(tracks ?? []).map(({ track }) => track.id)].join(' ')
      })
  return { core, playlistId, silentId, played }
}

const ofAlbum = { kind: 'album', id: 'album' } as const

// A row without commands expects that nothing was played. The rows for `gone` show the difference
// between the needs: the track exists, so `tracks` is met and a command goes out though the
// outcome is `nothingToPlay`, while `playableTracks` stops before any command.
test.each<[PlayWish, outcome: string, ...played: string[]]>([
  [ofAlbum, 'started', 'playTracks album playNow album t0 t1 t2 t1'],
  [{ ...ofAlbum, start: { id: 't1' } }, 'started', 'playTracks album playNow album t1 t2 t1'],
  [{ ...ofAlbum, start: { id: 't1', index: 3 } }, 'started', 'playTracks album playNow album t1'],
  [{ ...ofAlbum, start: { id: 'old' } }, 'started', 'playTracks album playNow album t0 t1 t2 t1'],
  [{ ...ofAlbum, start: { id: 'old', isRequired: true } }, 'trackGone'],
  [
    { ...ofAlbum, start: { id: 't1' }, action: 'shuffle' },
    'started',
    'playTracks album shuffle album t0 t1 t2 t1',
  ],
  [{ ...ofAlbum, trackIds: ['t2'], action: 'queue' }, 'started', 'playTracks album queue album t2'],
  [
    { ...ofAlbum, trackIds: ['unknown', 't0', 't1'], start: { index: 1 } },
    'started',
    'playTracks album playNow album t0 t1',
  ],
  [{ ...ofAlbum, trackIds: ['unknown'], needs: 'tracks' }, 'nothingToPlay'],
  [{ ...ofAlbum, action: 'startRadio' }, 'started', 'playAlbumRadio me album'],
  [{ ...ofAlbum, id: 'unknown' }, 'notFound'],
  [{ kind: 'track', id: 'gone' }, 'nothingToPlay', 'playTracks gone playNow track gone'],
  [{ kind: 'track', id: 'gone', needs: 'tracks' }, 'nothingToPlay', 'playTracks gone playNow track gone'],
  [{ kind: 'track', id: 'gone', needs: 'playableTracks' }, 'nothingToPlay'],
  [{ kind: 'artist', id: 'artist' }, 'started', 'playArtist me artist Joni'],
  [{ kind: 'artist', id: 'artist', action: 'startRadio' }, 'started', 'playArtistRadio user me artist'],
  [{ kind: 'artist', id: 'artist', action: 'queue' }, 'nothingToPlay'],
  [{ kind: 'artist', id: 'artist', trackIds: ['t0'] }, 'started', 'playTracks artist playNow artist t0'],
  [{ kind: 'genre', id: 'Jazz' }, 'started', 'playGenreRadio user me Jazz'],
  [{ kind: 'mix', id: 'm' }, 'started', 'playTracks m playNow playableMix t0 t1 t2 t1'],
  [{ kind: 'tarnPlaylist', id: 'p' }, 'started', 'playTracks p playNow playlist t0 t1 t2 t1'],
  [{ kind: 'playlist', id: 'mine' }, 'started', 'playTracks playNow playlist t0 t1 t2 t1'],
  [{ kind: 'playlist', id: 'mine', start: { id: 't2' } }, 'started', 'playTracks playNow playlist t2 t1'],
  [{ kind: 'playlist', id: 'mine', action: 'startRadio' }, 'nothingToPlay'],
  [
    { kind: 'playlist', id: 'mine', needs: 'playableTracks' },
    'started',
    'playTracks playNow playlist t0 t1 t2 t1',
  ],
  [{ kind: 'playlist', id: 'silent', needs: 'playableTracks' }, 'nothingToPlay'],
])('%j: %s', async (wish, outcome, ...expected) => {
  const { core, playlistId, silentId, played } = await givenLibrary()
  await using _ = core
  // `mine` and `silent` are the table's words for playlists whose ids exist only once the library
  // is built; other ids pass unchanged.
  const id = { mine: playlistId, silent: silentId }[wish.id] ?? wish.id
  expect(await playFromLibrary(core, { ...wish, id })).toBe(outcome)
  expect(played()).toEqual(expected)
})

test('whatever is asked for in a hurry, the last thing plays and nothing else', async () => {
  const { core, playlistId } = await givenLibrary()
  await using _ = core
  const chance = new Seeded('hurry')
  // Taken before the api is overwritten below; looked up later, it would be `slow` calling itself.
  const { getAlbumTracks } = core.api
  const slow: typeof getAlbumTracks = async (...asked) => {
    // Up to 5000 ms, while wishes follow each other within 1000 ms, so an earlier answer can
    // arrive after a later wish.
    await delay(chance.pick([0, 500, 5000]))
    if (chance.below(5) === 0) throw new Error('no answer')
    return getAlbumTracks(...asked)
  }
  Object.assign(core.api, { getAlbumTracks: slow, getMixTracks: slow })
  // With the four from before this makes 44 entries, a long list that later wishes can interrupt.
  core.playlistManager.getPlaylist(playlistId)!.addItems(Array.from({ length: 40 }, () => 't0'))
  const search = async () => {
    await delay(chance.pick([0, 5000]))
    return ['t2']
  }
  // Each wish has another id, since the id in a command is what tells whose music it is.
  const wishes: readonly PlayWish[] = [
    ofAlbum,
    { kind: 'mix', id: 'm' },
    { kind: 'playlist', id: playlistId },
    { kind: 'artist', id: 'artist' },
    { kind: 'track', id: 't2', trackIds: search },
  ]
  for (let history = 0; history < 100; history++) {
    // The core is shared by all histories, so the record is emptied before each.
    core.played.length = 0
    const asked = Array.from({ length: 4 }, () => chance.pick(wishes))
    const outcomes: Promise<string>[] = []
    for (const wish of asked) {
      // Caught at once, because an earlier wish may fail while the loop is still advancing the
      // time, when nobody awaits it yet.
      outcomes.push(playFromLibrary(core, wish).catch(() => 'failed'))
      await app.time.advance(chance.pick([0, 0, 100, 1000]))
    }
    // Outlasts the longest single delay of 5000 ms, so the last wish has settled.
    await app.time.advance(10_000)
    if ((await outcomes.at(-1)) === 'failed') continue
    const commands = core.played.filter(([command]) => command !== 'clear')
    // Commands that queue continue what began before them, so the last one that doesn't queue
    // marks where the final music starts.
    const start = commands.findLastIndex(([, , action]) => action !== 'queue')
    // `playTracks` names its source first, the others the profile: `playArtist me artist Joni`
    // gives `artist` at place 1.
    const heard = commands.slice(start).map(([command, ...ids]) => ids[command === 'playTracks' ? 0 : 1])
    expect([...new Set(heard)], `history ${history}`).toEqual([asked.at(-1)!.id])
  }
})

test('who has gone hears neither music nor of a failure', async () => {
  const { core, silentId, played } = await givenLibrary()
  await using _ = core
  const noAnswer = () => Promise.reject(new Error('no answer'))
  // Once with tracks and once with a failing server: the abort has to hide the failure too.
  for (const getAlbumTracks of [core.api.getAlbumTracks, noAnswer]) {
    Object.assign(core.api, { getAlbumTracks })
    const gone = new AbortController()
    const outcome = playFromLibrary(core, { ...ofAlbum, signal: gone.signal })
    gone.abort()
    expect([await outcome, played()]).toEqual(['started', []])
  }
  const gone = new AbortController()
  // Aborts in the middle of the check for playable tracks and finds none. The outcome is still
  // `started`, because whether anybody is listening is asked before `nothingToPlay` is answered.
  vi.spyOn(core.objects, 'readObject').mockImplementation(async () => gone.abort() as undefined)
  const silent = { kind: 'playlist', id: silentId, needs: 'playableTracks' } as const
  expect(await playFromLibrary(core, { ...silent, signal: gone.signal })).toBe('started')
})
