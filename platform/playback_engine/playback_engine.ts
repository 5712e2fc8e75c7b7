/*
 * Keeps engines by their handles and passes calls on to them, with one output, one relay and one
 * system player shared by all. Calls arrive either through the library's functions or by number
 * through the API, whose table reuses many of those functions. In the other direction, a lost
 * page, a seek from outside and an interruption are told through the channel. A handle works from
 * its creation until its deletion; after that, calls for it find no engine.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import { getCACertificates } from 'node:tls'
import * as z from 'zod'
import { unawaited } from '#common/failures.ts'
import { Engine } from './engine.ts'
import { apiCalls, type EngineApi } from './engine_api.ts'
import { type EngineChannel, EngineChannelStandIn } from './engine_channel.ts'
import type { EngineHandle, EngineLibrary } from './engine_library.ts'
import { type PageSound, SoundOutput } from './sound_output.ts'
import { SoundRelay } from './sound_relay.ts'
import { SystemPlayer } from './system_player.ts'

/** All that the phone has of its playback engine. */
export interface PlaybackEnginePlatform {
  readonly library: EngineLibrary
  readonly api: EngineApi
  readonly channel: EngineChannel
  /** A file that comes with the engine. */
  asset(name: string): Promise<Uint8Array>
}

/**
 * A command without a name is refused with an exception; the token may be missing.
 */
const Command = z.object({ command: z.string(), token: z.string().optional() })

/** An engine that plays in the page, and against a clock where there is none. */
export class PlaybackEngineStandIn implements PlaybackEnginePlatform {
  readonly channel = new EngineChannelStandIn()
  readonly #output = new SoundOutput()
  readonly #relay = new SoundRelay()
  /**
   * Fields are set in the order they stand in, so the output and the relay have to be declared
   * above this one.
   */
  readonly systemPlayer = new SystemPlayer(this.#output, this.#relay)
  readonly #engines = new Map<EngineHandle, Engine>()
  /**
   * It is raised before use, so the first engine gets 1, and 0 is free to say that none was made.
   * Handles aren't given out again after a deletion.
   */
  #lastHandle = 0
  /** How many calls the engine says came on a wrong thread. */
  threadMismatches = 0
  /** The library makes no engine. */
  isBroken = false

  constructor() {
    this.#output.onLost = () => unawaited(this.channel.call('onAudioBecameNoisy'), 'Telling of a lost page')
    this.#output.reports.subscribe(report => {
      if (report.type !== 'seekButton') return
      unawaited(this.channel.call('onSeekFromNotification', { position: report.at }), 'Seeking from outside')
    })
    // The level is read when the volume changes, not when this is set up, so the page gets the
    // current one.
    this.channel.onVolume = () => this.#output.send({ type: 'phoneVolume', level: this.channel.volume })
  }

  get silence(): SoundOutput['silence'] {
    return this.#output.silence
  }

  /** Where the sound is made whenever it is connected. */
  usePage(page: PageSound): void {
    this.#output.usePage(page)
  }

  /** Answers the page's requests for what stands behind the name "sound". */
  readonly serve = (path: string, request: IncomingMessage, response: ServerResponse): Promise<void> =>
    this.#relay.serve(path, request, response)

  /** Another application wants to be heard ("started", "started+transient", "started+permanent") or has ended. */
  async interrupt(text: string): Promise<void> {
    // Only this exact text marks the output as taken. Any other, also the end of an interruption,
    // clears the mark, while each text beginning with "started" takes the output from all engines.
    this.#output.isTaken = text === 'started+transient'
    if (text.startsWith('started')) for (const engine of this.#engines.values()) engine.loseOutput()
    await this.channel.call('onInterruption', text)
  }

  async asset(name: string): Promise<Uint8Array> {
    // The certificates are PEM texts, joined into one file. Any other name gives an empty file,
    // not an error.
    const authorities = name.endsWith('cacert.pem') ? getCACertificates('default') : []
    return Buffer.from(authorities.join('\n'))
  }

  readonly library: EngineLibrary = {
    create: (port, events) => {
      if (this.isBroken) return 0
      this.#engines.set(++this.#lastHandle, new Engine(port, events, this.#output, this.#relay))
      return this.#lastHandle
    },
    // The certificates and resources handed over are ignored. An unknown handle gives -1, just as
    // a failed configuration does.
    configure: (engine, _certificates, _resources, dataDirectory, voskConfig) =>
      this.#find(engine)?.configure(dataDirectory, voskConfig) ? 0 : -1,
    // The engine is disposed of while it can still be found, and only then forgotten. The shared
    // display is cleared once no engine remains, so deleting one of two leaves it as it is.
    delete: engine => {
      this.#find(engine)?.dispose()
      this.#engines.delete(engine)
      if (this.#engines.size > 0) return
      // Nobody is left who would say that nothing plays.
      this.systemPlayer.showArtwork('', undefined)
      this.systemPlayer.showStatus('')
    },
    play: (engine, callbackId, record) => this.#find(engine)?.play(callbackId, record),
    // Mode 2 toggles, 0 pauses and any other number resumes.
    pause: (engine, mode, callbackId) =>
      this.#find(engine)?.pause(mode === 2 ? 'toggle' : mode === 0, callbackId),
    seek: (engine, requestId, positionMs, callbackId) =>
      this.#find(engine)?.seek(requestId, positionMs, callbackId),
    stop: engine => this.#find(engine)?.clear(),
    // The page is always ready.
    aboutToPlay: () => {},
    clearQueuedMedia: engine => this.#find(engine)?.clearQueued(),
    // For an unknown handle the text isn't even parsed, since ?. skips the arguments too.
    // Otherwise broken JSON throws to the caller.
    sendAsyncCommand: (engine, command) => this.#find(engine)?.command(Command.parse(JSON.parse(command))),
    setPlaybackSettings: (engine, settings) => this.#find(engine)?.setSettings(settings) ?? false,
    reconfigureVOSK: (engine, voskConfig) => void this.#find(engine)?.reconfigure(voskConfig),
    setSchemeExpansion: (engine, scheme, expansion) =>
      this.#find(engine)?.setSchemeExpansion(scheme, expansion),
    // The system has one display for all engines, so the handle doesn't matter here or for the
    // status.
    updateArtwork: (_, mimeType, bytes) => this.systemPlayer.showArtwork(mimeType, bytes),
    updateStatus: (_, status) => this.systemPlayer.showStatus(status),
    // The engine takes level and muting together, so the current level is handed back to keep it.
    // Setting the level does the same with the muting.
    setMute: (engine, muted) => {
      const found = this.#find(engine)
      found?.setVolume(found.volume.level, muted)
    },
    setVolumeValue: (engine, value) => {
      const found = this.#find(engine)
      found?.setVolume(value, found.volume.muted)
    },
    getVolumeState: engine => this.#find(engine)?.volume,
  }

  readonly api: EngineApi = {
    // Initialising comes before there is any engine, so it is answered before the handle is looked
    // up. For all other numbers the first argument must be a known handle, or an error comes back
    // instead of a value. A number that isn't in the table gives the value undefined.
    call: (number, ...args) => {
      if (number === apiCalls.initApp) return { value: Promise.resolve() }
      const handle = args[0] as EngineHandle
      if (!this.#find(handle)) return { error: { tag: 4 } }
      return { value: this.#apiCalls[number]?.(handle, ...(args.slice(1) as never[])) }
    },
  }

  /** The engine's reference is its handle here too. */
  readonly #apiCalls: Readonly<Record<number, (engine: EngineHandle, ...args: never[]) => unknown>> = {
    // The library's functions are read while the object is built, so the library must be declared
    // above this table. They are arrow functions and keep their "this" when called from here.
    [apiCalls.adopt]: engine => engine,
    [apiCalls.clearQueuedMedia]: this.library.clearQueuedMedia,
    [apiCalls.reconfigureVosk]: this.library.reconfigureVOSK,
    [apiCalls.seek]: this.library.seek,
    // This call brings a boolean, where the library's pause expects a numbered mode.
    [apiCalls.setPaused]: (engine, isPaused: boolean, callbackId: number) =>
      this.#find(engine)?.pause(isPaused, callbackId),
    [apiCalls.stop]: this.library.stop,
    [apiCalls.threadMismatches]: () => this.threadMismatches,
    [apiCalls.updateArtwork]: this.library.updateArtwork,
    [apiCalls.updateStatus]: this.library.updateStatus,
  }

  #find(engine: EngineHandle): Engine | undefined {
    return this.#engines.get(engine)
  }
}
