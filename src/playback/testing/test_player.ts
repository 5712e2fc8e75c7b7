import { Subject } from 'rxjs'
import { vi } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { directories } from '#platform/files/files.ts'
import { SecureStorage } from '#platform/secure_storage/secure_storage.ts'
import type { givenTestApp } from '#src/app/testing/test_app.ts'
import type { ApiResponse } from '#src/connectivity/services/api_response.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import type { PlayFeedback } from '#src/engine/play_feedback.ts'
import { toneFile } from '#src/engine/testing/tone_file.ts'
import { VOSKNullOutput } from '#src/engine/vosk_null_output.ts'
import { bus, type Event } from '#src/events/event_bus.ts'
import type { StationInfo } from '#src/records/live_radio.ts'
import type { PlaybackReport } from '#src/records/playback_report.ts'
import { TestLibrary, type TestTrack, testTransportCore } from '#src/transport/testing/test_queue.ts'
import { Transport } from '#src/transport/transport.ts'
import type { TransportError } from '#src/transport/transport_errors.ts'
import { playbackManagers } from '../playback_managers.ts'

const formats = [{ sampleType: 'pcm', sampleRate: 44_100, bitsPerSample: 16, channels: 2 }] as const

type TrackReport = PlaybackReport & { readonly trackId: string }

class ReportingLibrary extends TestLibrary {
  readonly #onPlay: (play: TrackReport) => void

  constructor(onPlay: (play: TrackReport) => void) {
    super()
    this.#onPlay = onPlay
  }

  override track(trackId: string, state?: object): TestTrack {
    const reportPlayback = (play: PlaybackReport) => this.#onPlay({ ...play, trackId })
    return Object.assign(super.track(trackId, state), { reportPlayback })
  }
}

/** All that plays on the phone, against the test's clock, with a server that knows every track. */
export class TestPlayer {
  readonly library = new ReportingLibrary(play => this.plays.push(play))
  readonly transport: Transport
  readonly nullOutput: ValueNotifier<VOSKNullOutput | undefined>
  /** What the play history was told, with the track's id. */
  readonly plays: TrackReport[] = []
  /** What the cloud says of the addresses of tracks; by default, each is a file of ten seconds. */
  readonly addresses = new Map<string, () => ApiResponse<string[]> | Promise<ApiResponse<string[]>>>()
  readonly asked: string[] = []
  readonly recordProblem = vi.fn()
  readonly feedback: PlayFeedback[] = []
  readonly errors: string[] = []
  readonly #onError = ({ payload }: Event<TransportError>) => this.errors.push(payload.name)
  readonly #files = new Map<string, string>()
  readonly #stations = new Map<string, StationInfo>()
  readonly #stored = temporaryStore()
  readonly #time: ReturnType<typeof givenTestApp>['time']

  constructor(
    app: ReturnType<typeof givenTestApp>,
    { nullOutput }: { nullOutput: VOSKNullOutput | undefined } = { nullOutput: new VOSKNullOutput(formats) },
  ) {
    this.#time = app.time
    this.nullOutput = new ValueNotifier(nullOutput)
    bus.addEventHandler('playback.error', this.#onError)
    const core = testTransportCore(this.library, {
      tarnRadioSessionNew: async () => ({ data: { status: 'NoContent' } }),
      getPlaybackInfo: async (_: string, playbackTrackId: string) => ({ data: { playbackTrackId } }),
    })
    Object.assign(core.connectivity, { read: () => undefined, endpointToUseChanges: new Subject() })
    Object.assign(core.api, {
      getPlaybackUris: (_: string, id: string) => this.#addressesOf(id),
      takeDeviceTakeover: () => 'ask',
      transformPlaybackUri: async (address: string) => address,
    })
    Object.assign(core, {
      store: this.#stored.store,
      mediaDirectory: directories.documents,
      streamingQualityManager: { getQuality: () => 'cd' },
      reviewReadiness: { recordProblem: this.recordProblem, recordTrackPlayed: vi.fn() },
      zoneFacts: { outputDevice: {} },
      preventSync: () => {},
    })
    this.transport = new Transport(core, this.nullOutput, playbackManagers())
    this.#listen()
  }

  /** What the engine says of each sound is noted as it comes. */
  #listen(): void {
    const { playbackEngine } = this.transport
    const play = playbackEngine.play.bind(playbackEngine)
    playbackEngine.play = (mode, parameters, callback) =>
      play(mode, parameters, feedback => {
        this.feedback.push(feedback)
        callback(feedback)
      })
  }

  get queue() {
    return this.transport.playQueue
  }

  async #addressesOf(id: string): Promise<ApiResponse<string[]>> {
    this.asked.push(id)
    const answer = this.addresses.get(id)
    return answer ? answer() : { data: [this.#fileOf(id)] }
  }

  #fileOf(id: string): string {
    const path = this.#files.get(id) ?? toneFile(`${id}.wav`, 10)
    this.#files.set(id, path)
    return path
  }

  /** Until commands run, and the output has settled. */
  async start(): Promise<void> {
    let isReady = false
    this.transport.lateInit().then(() => {
      isReady = true
    })
    await this.until(() => isReady, 100)
    await this.#time.advance(3000)
  }

  /** Plays an album of these tracks, whose names are apart by blanks. */
  play(ids: string): void {
    this.transport.playTracks('album', 'playNow', 'album', this.library.offer(ids))
  }

  /** Plays a station of this name. */
  tuneIn(name: string): void {
    const station = this.#stations.get(name) ?? this.#newStation(name)
    this.#stations.set(name, station)
    this.transport.playRadioStream(station)
  }

  #newStation(name: string): StationInfo {
    const uri = this.#fileOf(`station ${name}`)
    const stream = { streamId: name, format: 'wav', uri, isAvailable: true, isDefault: true }
    const station = { station: { stationId: name, name }, keywords: [], categories: [], streams: [stream] }
    return station as unknown as StationInfo
  }

  /** The track that is to be heard now, and whether it is. */
  get now(): string {
    return `${this.queue.currentlyPlaying?.trackId} ${this.queue.state}`
  }

  async untilNow(now: string, step = 0): Promise<void> {
    await this.until(() => this.now === now, step)
  }

  /** Lets files be read and messages arrive; the clock moves only by `step` milliseconds for each look. */
  async until(isSo: () => boolean, step = 0): Promise<void> {
    await vi.waitFor(
      async () => {
        await this.#time.advance(step)
        if (!isSo())
          throw new Error(`Still waiting\n${this.queue.playbackManager.showState({ doLog: false })}`)
      },
      { interval: 1 },
    )
  }

  /** Whether anything is heard within a second, once what is to play has been found. */
  async isHeard(): Promise<boolean> {
    await this.until(() => this.queue.state !== 'loading', 10)
    const before = this.feedback.length
    await this.#time.advance(1000)
    return this.feedback.slice(before).some(({ type }) => type === 'Time')
  }

  async dispose(): Promise<void> {
    bus.removeEventHandler('playback.error', this.#onError)
    this.transport.destroy()
    this.#stored[Symbol.dispose]()
    // The address of a station may still be on its way there.
    await new SecureStorage().read('PlayQueuePreferences_playingStation')
  }
}
