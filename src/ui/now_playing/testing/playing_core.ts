/*
 * Builds a core for galleries in which a real play queue and radio run on made-up tracks, without
 * sound or server. The constructor first replaces the API calls with canned answers, then derives
 * a core for the transport and wires queue and radio to it. The transport mostly forwards to the
 * queue, which holds the playing state. After construction, `play` loads the stored states and
 * fills the queue; radio answers and `play` draw their tracks from the same counter.
 */
import { NEVER } from 'rxjs'
import { di } from '#common/service_locator.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import type { PlaybackEngine } from '#src/engine/playback_engine.ts'
import { bus } from '#src/events/event_bus.ts'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { Track } from '#src/library/objects/track.ts'
import { CoreDisposer } from '#src/logging/core_disposer.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { PlayQueue } from '#src/transport/queue/play_queue.ts'
import type { ClearMode, InsertionPoint, LoopMode } from '#src/transport/queue/play_queue_state.ts'
import { QueueSubscriptions } from '#src/transport/queue/queue_subscriptions.ts'
import { TarnRadio } from '#src/transport/radio/tarn_radio.ts'
import { TestPlayback } from '#src/transport/testing/test_playback.ts'
import type { TransportItem } from '#src/transport/tracks/transport_item.ts'
import type { Transport } from '#src/transport/transport.ts'
import type { TransportCore } from '#src/transport/transport_core.ts'
import { SampleCore } from '#src/ui/objects/testing/sample_core.tsx'

const album = { albumId: 'harbour', title: 'Letters to the Lighthouse', albumArtist: 'Tilda Marrow' }
/**
 * Picked in turn by track number, with a right-to-left title and a long one among them to try the
 * layout.
 */
const titles = [
  'Slow Tide',
  'Green Lanterns',
  'أضواء الميناء القديم',
  'Five Bridges, Part I: Crossing the Water',
]

/**
 * Besides a long line there is an empty one at 9 seconds. The thirty generated lines run from
 * 00:12.50 to 00:41.50, so the seconds keep two digits and all lines fall within the 50 seconds of
 * a sample track.
 */
const lrcText = [
  '[00:02.00]The kettle knows the time before I do',
  '[00:05.00]You left a window open in the rain, and every lamp along the harbour blew',
  '[00:09.00]',
  ...Array.from({ length: 30 }, (_, index) => `[00:${12 + index}.50]And so the river goes, ${index + 1}`),
].join('\n')

/** Hears everything and says nothing. */
const engine = new Proxy({}, { get: () => () => undefined }) as PlaybackEngine

/** The play queue and the radio as they are, with music that nobody hears and a server that is never at a loss. */
class PlayingTransport extends QueueSubscriptions {
  readonly playQueue: PlayQueue
  readonly tarnRadio: TarnRadio

  constructor(core: TransportCore) {
    super()
    // The queue receives this transport before `playQueue` is assigned, so the getters below would
    // throw if they were read while the queue is being constructed. The arrow function fields
    // exist by then, but they too need `playQueue` once called.
    this.playQueue = new PlayQueue(this as unknown as Transport, engine, core, {
      playbackManager: (_, own, callbacks) => new TestPlayback(own, callbacks),
    })
    // Needs the finished queue, hence comes second.
    this.tarnRadio = new TarnRadio(core, this.playQueue)
  }

  /**
   * Hands out the queue's own listeners, so there is no second set to keep in step.
   */
  get listeners() {
    return this.playQueue.listeners
  }
  get mode() {
    return this.playQueue.isPlayingRadioStream ? 'InternetRadioChannel' : 'Track'
  }
  get loopMode(): LoopMode {
    return this.playQueue.loopMode
  }
  set loopMode(mode: LoopMode) {
    this.playQueue.loopMode = mode
  }

  get currentTrackDuration() {
    return this.playQueue.currentTrackDuration
  }
  get currentTrackPosition() {
    return this.playQueue.currentTrackPosition
  }
  get currentStationInfo() {
    return this.playQueue.currentStationInfo
  }
  get prevAllowed() {
    return this.playQueue.prevAllowed
  }

  notifyUserPlayAction = () => {}
  getItem = (index: number) => this.playQueue.queue.at(index)
  setShuffleMode = (isOn: boolean) => this.playQueue.setShuffleMode(isOn)
  next = () => this.playQueue.next()
  previous = () => this.playQueue.previous()
  seek = (position: number) => this.playQueue.seek(position)
  setPause = (mode: 'Pause' | 'Unpause' | 'TogglePause') => this.playQueue.setPause(mode)
  clear = (mode: ClearMode) => this.playQueue.clear(mode)
  removeItems = (items: readonly TransportItem[]) => this.playQueue.removeItems(items)
  /**
   * Turns the options object into the queue's positional argument; without options it starts at
   * the first track of the item.
   */
  playFromHere = (item: TransportItem, { trackIndex = 0 } = {}) =>
    this.playQueue.playFromHere(item, trackIndex)
  moveItems = (
    items: readonly TransportItem[],
    point: InsertionPoint,
    { reference }: { reference?: TransportItem } = {},
  ) => this.playQueue.moveItems(items, point, reference)
}

/** For galleries: has a queue that plays, a radio and lyrics. */
export class PlayingCore extends SampleCore {
  override readonly transport: SampleCore['transport']
  /**
   * The same object as `transport`, under its full type, so that `play` reaches the queue and
   * radio without a cast.
   */
  readonly playing: PlayingTransport
  readonly flags = { enableBoxSets: true }
  #tracks = 0

  constructor() {
    super()
    // The locator outlives a single core, so a second one keeps the preferences already
    // registered.
    if (!di.isRegistered(PreferencesManager))
      di.registerSingleton(PreferencesManager, new PreferencesManager(new Preferences()))
    // Five entries with one new track each. It is a function so that each call yields other tracks
    // instead of repeating the first five.
    const radioItems = () => Array.from({ length: 5 }, () => ({ tracks: [this.#track().state] }))
    const done = async () => ({ data: true })
    // Overwrites just these members of the API and leaves the rest as the base class made them.
    // The names at the end are put together, so 'ThumbsUp' becomes `tarnRadioSessionThumbsUp`.
    Object.assign(this.api, {
      profileId: 'me',
      getLRCForTrack: async () => ({ data: { lrcText } }),
      // Plain lyrics are the timed ones without their stamps: '[00:05.00]You left' becomes 'You
      // left', and the line at 9 seconds becomes an empty one.
      getLyricsForTrack: async () => ({ data: { text: lrcText.replaceAll(/\[.*?\]/g, '') } }),
      tarnRadioSessionNew: async () => {
        const description = { type: 'genreRadio', genre: { name: 'Songs of the Sea' } }
        return { data: { status: 'ok', sessionId: 'sample', items: radioItems(), description } }
      },
      tarnRadioSessionNext: async () => ({ data: { items: radioItems() } }),
      ...Object.fromEntries(
        ['NotifyPicked', 'PickAnother', 'ThumbsUp', 'ThumbsDown', 'Feedback', 'End'].map(call => [
          `tarnRadioSession${call}`,
          done,
        ]),
      ),
    })
    // Inherits from this core, so members not named here are looked up on it, even `transport`,
    // which is set only afterwards. The three named ones shadow it without changing it: `#track`
    // still uses the full cache. Private members such as `#tracks` don't pass through a prototype,
    // so methods that use them must be called on the real core.
    const core = Object.assign(Object.create(this) as object, {
      disposer: new CoreDisposer(bus),
      connectivity: { status: 'available', statusChanges: NEVER, screenChanges: NEVER },
      cache: { artworkCache: { getImageData: async () => undefined } },
    })
    this.playing = new PlayingTransport(core as unknown as TransportCore)
    this.transport = this.playing as unknown as SampleCore['transport']
  }

  /** Has no file, but plays. */
  #track(): Track {
    const number = ++this.#tracks
    // Counting starts at 1, so the first track is 'Green Lanterns' and the fourth wraps round to
    // 'Slow Tide'.
    const title = titles[number % titles.length]
    const state = { title, album, lengthSeconds: 50, hasLyrics: true, hasLRC: true }
    const track = new Track(this, trackMetadata(`sample ${number}`, state))
    // Defined on the instance to shadow what `Track` itself would answer; `isDownloaded` is a
    // promise, so its replacement has to be one too.
    Object.defineProperty(track, 'isAvailableForPlayback', { value: true })
    Object.defineProperty(track, 'isDownloaded', { value: Promise.resolve(false) })
    this.cache.cacheObject(track)
    return track
  }

  /** So many tracks, the first of which have been skipped. */
  async play(count: number, skipped: number): Promise<void> {
    const { playQueue, tarnRadio } = this.playing
    // Both states are loaded before tracks are added, so that loading doesn't run into a queue
    // already filled.
    await playQueue.loadState()
    await tarnRadio.loadState()
    const tracks = Array.from({ length: count }, () => ({ track: this.#track() }))
    playQueue.playTracks(album.albumId, 'playNow', 'user', 'album', undefined, tracks)
    // With `play(8, 3)` eight tracks are queued and `next` is called three times; with 0 skipped
    // it isn't called.
    for (let index = 0; index < skipped; index++) playQueue.next()
  }
}
