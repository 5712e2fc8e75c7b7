/*
 * Supplies what queue tests run on: a library that makes tracks when they are first named, an
 * engine of mocks, and a core that joins the library to a session whose connectivity a test can
 * steer. The core holds one library under both `library` and `objects`, so a track changed by a
 * test is the very object that code reading through either of them gets. Tests name tracks by
 * short ids and can compare a whole queue as one line of text.
 */
import { Subject } from 'rxjs'
import { vi } from 'vitest'
import { ChangeNotifier } from '#common/change_notifier.ts'
import type { ConnectivityStatus, ScreenAnswer } from '#src/connectivity/network/answers/screen_answer.ts'
import type { PlaybackEngine } from '#src/engine/playback_engine.ts'
import { bus } from '#src/events/event_bus.ts'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import type { Track } from '#src/library/objects/track.ts'
import { CoreDisposer } from '#src/logging/core_disposer.ts'
import type { PlayQueue } from '../queue/play_queue.ts'
import type { TransportItem } from '../tracks/transport_item.ts'
import type { TransportCore } from '../transport_core.ts'

/** A track of the library as far as the queue knows it. A test may make it unavailable. */
export class TestTrack extends ChangeNotifier {
  readonly id: string
  readonly state: Track['state']
  isDownloadedSync = false
  #isAvailable = true

  constructor(id: string, state: object) {
    super()
    this.id = id
    this.state = trackMetadata(id, { title: id, lengthSeconds: 200, ...state })
  }

  get lengthSeconds() {
    return this.state.lengthSeconds
  }

  get isAvailableForPlayback(): boolean {
    return this.#isAvailable
  }

  set isAvailableForPlayback(isAvailable: boolean) {
    this.#isAvailable = isAvailable
    // The new value is stored first, so listeners that read the getter see it. Setting the same
    // value again notifies them too.
    this.notifyListeners()
  }
}

/** A library whose tracks are there as soon as somebody names them. */
export class TestLibrary {
  readonly #tracks = new Map<string, TestTrack>()
  /**
   * Ids that `readObject` answers with `undefined`, as if the track had been removed. `track` and
   * `offer` pay no heed to it.
   */
  readonly gone = new Set<string>()

  track(id: string, state: object = {}): TestTrack {
    // `state` counts only when an id is first named. A test that wants a special length or title
    // must call this before `offer` or `readObject` makes the track with defaults.
    const track = this.#tracks.get(id) ?? new TestTrack(id, state)
    this.#tracks.set(id, track)
    return track
  }

  /** As play requests offer them. */
  offer(ids: string): { track: Track }[] {
    // A repeated id gives the same object again: 'a b a' offers three entries, the first and third
    // sharing one track.
    return ids.split(' ').map(id => ({ track: this.track(id) as unknown as Track }))
  }

  readonly readObject = async (_type: string, id: string): Promise<unknown> =>
    this.gone.has(id) ? undefined : this.track(id)
}

/** An engine that only takes notes. It is ready when a test calls what waits for that. */
export function testEngine() {
  return {
    whenInitialised: vi.fn(),
    subscribeTransportControl: vi.fn(),
    aboutToPlay: vi.fn(),
    reconfigureVOSK: vi.fn(async () => {}),
    updateStatus: vi.fn((_status: string) => true),
    updateArtwork: vi.fn((_type: string, _bytes: Uint8Array | undefined) => true),
  }
}

export const asEngine = (engine: object) => engine as PlaybackEngine

/** A server's session without a server. */
export function testTransportCore(library: TestLibrary, api: object = {}) {
  // `api` is spread last, so a test can replace the profile id or either mock. The subjects replay
  // nothing and leave `status` alone: a test that emits a status must also set the field if it is
  // to be read later.
  const core = {
    library,
    api: { profileId: 'me', confirmDeviceTakeover: vi.fn(), dropDeviceTakeover: vi.fn(), ...api },
    profileManager: { selectedProfile: { profileId: 'me' } as { profileId: string } | undefined },
    objects: library,
    availabilityManager: { hasConnectivity: true },
    connectivity: {
      status: 'available' as ConnectivityStatus,
      statusChanges: new Subject<ConnectivityStatus>(),
      screenChanges: new Subject<ScreenAnswer>(),
      cacheScope: 'server',
      probeAfterFailure: vi.fn(),
    },
    cache: { artworkCache: { getImageData: vi.fn(async (): Promise<Uint8Array | undefined> => undefined) } },
    disposer: new CoreDisposer(bus),
    connectivityAppStart: { playbackRelay: { report: vi.fn() } },
    dspPresetsManager: undefined,
  }
  return core as typeof core & TransportCore
}

/**
 * The current track gets an apostrophe unless it is the first: a, b and c at index 1 read
 * "a+b'+c", at index 0 plain "a+b+c".
 */
const idsOf = ({ tracks, currentTrackIndex }: TransportItem) =>
  tracks
    .map(({ trackId }, index) => (index > 0 && index === currentTrackIndex ? `${trackId}'` : trackId))
    .join('+')

/** What has played, the current entry in brackets, and what is to come. */
export function layout({ queue }: PlayQueue): string {
  const upcoming = queue.shuffleActive ? queue.upcomingShuffled : queue.upcoming
  const current = queue.current ? `[${idsOf(queue.current)}]` : '[]'
  // With a played, b and c current at index 1 and d to come, this reads "a [b+c'] d".
  return [...queue.history.items.map(idsOf), current, ...upcoming.items.map(idsOf)].join(' ')
}
