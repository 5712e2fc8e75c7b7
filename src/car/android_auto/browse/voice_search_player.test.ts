/*
 * Checks which music a spoken request starts, by running the player against fakes for playback,
 * downloads, rows and voice search. A `Car` describes what those fakes answer, and `play`
 * condenses the outcome and the calls made into one line such as "started album 2 of 3". The table
 * covers requests that end in an outcome, the last test those that must fail.
 */
import { expect, test } from 'vitest'
import type { PlaybackState } from '#platform/car/android_auto_api.ts'
import type { VoiceSearchResult } from '#src/server_answers/search_records.ts'
import { SourceFailure } from '../domain.ts'
import type { BrowseChild, BrowseChildren } from './browse_child.ts'
import { VoiceSearchPlayer } from './voice_search_player.ts'

interface Car {
  readonly status?: PlaybackState
  readonly hasDownloads?: boolean
  /** What the player won't play. */
  readonly rejected?: readonly string[]
  /** What becomes of whatever it is to play. */
  readonly failure?: Error
  readonly hits?: readonly object[] | Error
  readonly rows?: BrowseChildren
}

/** What the player does about a request, and what is reported of it. */
async function play(request: string, car: Car): Promise<string> {
  const { status = 'stopped', hasDownloads = false, rejected = [], hits = [], rows = { items: [] } } = car
  const done: string[] = []
  // Noted only once nothing was thrown, so a refused attempt leaves no trace in the line. A
  // request that falls back shows just what played in the end.
  const act = async (what: string) => {
    if (car.failure) throw car.failure
    if (rejected.includes(what)) throw new SourceFailure('playbackRejected')
    done.push(what)
  }
  const player = new VoiceSearchPlayer(
    {
      status,
      // "by hand" would appear in the outcome if a wish lost its `isByVoice` on the way.
      play: ({ kind, id, isByVoice }) => act(`${kind} ${id}${isByVoice ? '' : ' by hand'}`),
      resume: () => act('resume'),
      shuffleAll: () => act('library'),
      shuffleDownloads: () => act('downloads'),
    },
    { availability: async () => (hasDownloads ? 'available' : 'unavailable') },
    { search: async () => rows },
    {
      voiceSearch: async () => {
        if (hits instanceof Error) throw hits
        return hits as readonly VoiceSearchResult[]
      },
    },
  )
  const { isStarted, hitCount } = await player.play(request)
  return [
    isStarted ? 'started' : 'nothing',
    ...done,
    ...(hitCount === undefined ? [] : [`of ${hitCount}`]),
  ].join(' ')
}

const row = (mediaId: string, title: string): BrowseChild => ({
  mediaId,
  title,
  isBrowsable: true,
  isPlayable: false,
})
/**
 * The notice bears the very name asked for in "blue train". It must be passed over, yet it counts
 * in the "of 3".
 */
const rows = {
  items: [
    row('tarn://notice/search-empty', 'blue train'),
    row('tarn://album/1', 'Blue'),
    row('tarn://album/2', 'Blue Train'),
  ],
}
const composition = { composition: { compositionId: 'c' } }
const artist = { artist: { artistId: '7' } }

// "Tarn Lumo" finds nothing although the voice search has an artist to offer: cleaning leaves no
// words, so that search isn't asked. For "satie" the composition is dropped before counting, hence
// "of 1". "Liked songs" shuffles even while something plays, whereas an empty request leaves the
// music alone.
test.each<[request: string, Car, outcome: string]>([
  [' My Music ', { status: 'paused' }, 'started resume'],
  ['', { status: 'playing' }, 'nothing'],
  ['songs', {}, 'started library'],
  ['Meine Musik', { status: 'paused', hits: [artist] }, 'started artist 7 of 1'],
  ['Tarn Lumo', { hits: [artist] }, 'nothing of 0'],
  ['Liked songs', { hasDownloads: true, status: 'playing' }, 'started downloads'],
  ['library', { hasDownloads: true, rejected: ['downloads'] }, 'nothing'],
  ['library', { rejected: ['library'] }, 'nothing'],
  ['satie', { hits: [composition, artist] }, 'started artist 7 of 1'],
  ['blue train', { hits: [artist], rejected: ['artist 7'], rows }, 'started album 2 of 3'],
  ['blue tr', { hits: new Error('offline'), rows }, 'started album 1 of 3'],
  ['blue', { rows: { items: rows.items.slice(0, 1) } }, 'nothing of 1'],
])('"%s" with %j: %s', async (request, car, outcome) => {
  expect(await play(request, car)).toBe(outcome)
})

test('a search that fails is no search without results, nor is a server that has gone before the music plays', async () => {
  // Being offline is not a refusal, so the failure of the top hit is thrown on.
  await expect(play('x', { hits: [artist], failure: new SourceFailure('offline'), rows })).rejects.toThrow(
    SourceFailure,
  )
  // Without voice hits the rows decide, and the error they carry becomes a `SourceFailure`.
  await expect(play('x', { rows: { items: [], error: { code: 'browseFailed' } } })).rejects.toThrow(
    SourceFailure,
  )
})
