/*
 * Measures how long operations on a play queue of 25,000 entries take and sets each against a
 * plain array doing comparable work. A comparison opens preferences in a temporary directory,
 * registers them in a service scope of its own, times both sides one after the other and then
 * takes everything down again. Both sides are built from the same track objects. Each timed run
 * gets a queue or an array made just for it, because several of the operations change what they
 * are given.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Subject } from 'rxjs'
import { di } from '#common/service_locator.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { bus } from '#src/events/event_bus.ts'
import type { Track } from '#src/library/objects/track.ts'
import { CoreDisposer } from '#src/logging/core_disposer.ts'
import { levels } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { PlaybackControl } from '#src/transport/playback_services.ts'
import { PlayQueue } from '#src/transport/queue/play_queue.ts'
import type { Transport } from '#src/transport/transport.ts'
import type { TransportCore } from '#src/transport/transport_core.ts'
import { TransportEvent } from '#src/transport/transport_event.ts'
import type { Benchmark } from './benchmark.ts'

/**
 * Also the index bound in the moving benchmark: the last entry is read at count - 1, so the queues
 * and arrays must hold exactly this many entries.
 */
const count = 25_000

/**
 * The cast through unknown turns off the check for missing members. If the queue starts to read
 * another field of a track, the compiler stays silent and the field is undefined at run time, so
 * it has to be added here.
 */
const tracks = Array.from({ length: count }, (_, index) => ({
  id: `1:2:${index}`,
  state: { trackId: `1:2:${index}`, title: `Track ${index}`, album: { title: 'Album' }, credits: [] },
  isAvailableForPlayback: true,
  addListener() {},
  removeListener() {},
})) as unknown as Track[]

/** Takes what the queue says and plays nothing. */
const silent = {
  desiredPause: true,
  currentLoadState: 'none',
  currentSeekPosition: 0,
  playbackStartupFailureEvent: new TransportEvent(''),
  playbackFailureEvent: new TransportEvent(''),
  setTrack() {},
  setQueued() {},
  setPause() {},
  clearTracks() {},
} as unknown as PlaybackControl

/**
 * Makes a real queue on top of hand-made partners and fills it with all offered tracks. The
 * partners hold just the members written here, and their casts hide whatever is absent from the
 * type checker.
 */
function openQueue(): PlayQueue {
  const core = {
    profileManager: { selectedProfile: { profileId: 'me' } },
    availabilityManager: { hasConnectivity: true },
    connectivity: { screenChanges: new Subject() },
    disposer: new CoreDisposer(bus),
  } as unknown as TransportCore
  const transport = {
    tarnRadio: { autoRadio: false, endSession() {} },
    notifyUserPlayAction() {},
  } as unknown as Transport
  const engine = { whenInitialised() {}, updateStatus: () => true, updateArtwork: () => true }
  const queue = new PlayQueue(transport, engine as never, core, { playbackManager: () => silent })
  queue.playTracks('playlist', 'queue', 'user', 'playlist', undefined, offered)
  return queue
}
/**
 * Declared below the function that reads it. This works because openQueue is first called from a
 * benchmark's run, when the module has been evaluated completely.
 */
const offered = tracks.map(track => ({ track }))

/** The same facts in plain objects. */
const entriesOf = (given: readonly Track[]) =>
  given.map(track => ({
    transportItemId: crypto.randomUUID(),
    queuePosition: 'Upcoming',
    currentTrackIndex: 0,
    tracks: [
      {
        track,
        profileId: 'me',
        sourceId: 'playlist',
        sourceObjectType: 'playlist',
        agent: 'user',
        sourcePlaylistItemId: undefined,
        played: false,
        playTime: 0,
      },
    ],
  }))
/**
 * Derived from the function, so that a field added to the plain entries reaches the yardsticks
 * without a second declaration.
 */
type Entry = ReturnType<typeof entriesOf>[number]

/** The best of several runs on something new each time. */
function timeOf<T>(prepare: () => T, run: (given: T) => unknown): number {
  // The clock starts after prepare has returned, so building the 25,000 entries doesn't count. The
  // result of run is not awaited: only what it does before it returns is measured.
  const times = Array.from({ length: 15 }, () => {
    const given = prepare()
    const start = performance.now()
    run(given)
    return performance.now() - start
  })
  return Math.min(...times)
}

/**
 * Builds new entries at each call, since the moving yardstick splices the array in place.
 */
const plainQueue = () => entriesOf(tracks)

function comparison(
  name: string,
  limit: number,
  ours: (queue: PlayQueue) => unknown,
  plain: (entries: Entry[]) => unknown,
  prepare: (queue: PlayQueue) => unknown = () => {},
): Benchmark {
  // The function prepare runs within the untimed part, after the queue has been filled. Use it to
  // bring the queue into a state whose cost must not show in the result.
  return {
    name: `play queue of ${count} entries: ${name}`,
    limit,
    async run() {
      const directory = mkdtempSync(join(tmpdir(), 'lumo-bench-'))
      const preferences = new Preferences(join(directory, 'preferences.db'))
      di.pushNewScope('bench')
      di.registerSingleton(PreferencesManager, new PreferencesManager(preferences))
      Loggers.playback.level = levels.severe
      const result = {
        ours: timeOf(() => {
          const queue = openQueue()
          prepare(queue)
          return queue
        }, ours),
        yardstick: timeOf(plainQueue, plain),
      }
      // The scope goes first, then the database, and last the directory in which its file lies.
      await di.popScopesTill('bench')
      preferences.close()
      rmSync(directory, { recursive: true })
      return result
    },
  }
}

export const benchmarks: Benchmark[] = [
  comparison(
    'adding as many, against an array of new entries behind the old ones',
    5,
    queue => {
      queue.clear('all')
      queue.playTracks('playlist', 'queue', 'user', 'playlist', undefined, offered)
    },
    entries => [...entries, ...entriesOf(tracks)],
  ),
  comparison(
    'moving the last one to the front, 100 times, against finding and splicing in an array',
    3,
    queue => {
      // Both positions are read anew in each round, since the move before has shifted the entries.
      for (let time = 0; time < 100; time++)
        queue.moveItems([queue.queue.at(count - 1)!], 'before', queue.queue.at(1))
    },
    entries => {
      for (let time = 0; time < 100; time++) {
        // Both entries are picked before the first splice changes the positions. One round turns
        // [a, b, c, d] into [a, d, b, c]: the first place stays as it is and the length too, so
        // the next round finds its last entry at count - 1 again.
        const [last, first] = [entries[count - 1]!, entries[1]!]
        entries.splice(entries.indexOf(last), 1)
        entries.splice(entries.indexOf(first), 0, last)
      }
    },
  ),
  comparison(
    'removing every other one, against filtering an array',
    3,
    queue => queue.removeItems(queue.queue.upcoming.items.filter((_, index) => index % 2 === 0)),
    entries => {
      // Removes the indices 0, 2, 4 and so on, 12,500 of 25,000. The set keeps each lookup cheap;
      // searching an array instead would make the yardstick quadratic and the limit meaningless.
      const removed = new Set(entries.filter((_, index) => index % 2 === 0))
      return entries.filter(entry => !removed.has(entry))
    },
  ),
  comparison(
    'shuffling, 10 times, against swapping in an array',
    4,
    queue => {
      for (let time = 0; time < 10; time++) {
        // Switching off first lets each of the ten rounds go from unshuffled to shuffled. The time
        // of both calls counts.
        queue.setShuffleMode(false)
        queue.setShuffleMode(true)
      }
    },
    entries => {
      for (let time = 0; time < 10; time++) {
        // A copy for each round, so that shuffling starts from the original order.
        const shuffled = [...entries]
        for (let last = shuffled.length - 1; last > 0; last--) {
          // Picks from 0 up to and including last, so an entry may also keep its place. With last
          // = 3 and a random number of 0.6 it is floor(2.4) = 2, and the entries 3 and 2 change
          // places.
          const other = Math.floor(Math.random() * (last + 1))
          ;[shuffled[last], shuffled[other]] = [shuffled[other]!, shuffled[last]!]
        }
      }
    },
  ),
  comparison(
    'storing after a change, against the JSON text of the same facts',
    3,
    queue => queue.storeState(),
    entries => JSON.stringify(entries, (key, value) => (key === 'track' ? value.id : value)),
    queue => {
      // Stores once and then moves on by one entry, so that the timed call comes after a single
      // change to a state that has been stored before.
      queue.storeState()
      queue.next()
    },
  ),
]
