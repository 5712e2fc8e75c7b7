import type { JsonObject } from '#common/json_records.ts'
import type { AudioOutputDevice } from '#src/engine/audio_output_device.ts'
import { adevmgrlog, transportLog } from '#src/engine/transport_loggers.ts'
import type { PlaybackCore } from '#src/transport/playback_core.ts'
import type { AudioDeviceChange, AudioDevices } from '#src/transport/playback_services.ts'
import type { PlayQueue } from '#src/transport/queue/play_queue.ts'
import { TransportEvent } from '#src/transport/transport_event.ts'
import { routeChangeOf } from './audio_route_change.ts'

/** In place of a preset's name, when the engine tells of formats unasked. */
const unasked = '#/pbe/#'

/** Knows where the sound comes out, and which formats that output takes. */
export class AudioDeviceManager implements AudioDevices {
  readonly audioDeviceChangeEvent = new TransportEvent<AudioDeviceChange>('audio_device_change')
  /** While the engine is asked for formats, nothing may start to play. */
  readonly audioDeviceFormatsEvent = new TransportEvent<{ requesting: boolean }>('audio_device_formats')
  readonly #playQueue: PlayQueue
  readonly #core: Pick<PlaybackCore, 'dspPresetsManager'>
  #device: AudioOutputDevice | undefined
  #extraData: JsonObject = {}
  #isRequestingVoskFormats = false
  /** Somebody asked while the engine was being asked already. */
  #formatsWantedAgain = false
  /** An answer for the selected preset has come. */
  #formatsTokenMatched = false
  /** The formats are those of the device before. */
  #formatsCarriedOver = false

  constructor(playQueue: PlayQueue, core: Pick<PlaybackCore, 'dspPresetsManager'>) {
    this.#playQueue = playQueue
    this.#core = core
  }

  /** `extraData` is what else the engine said of the device. */
  notifyAudioDeviceChange(device: AudioOutputDevice, extraData: JsonObject): void {
    const last = this.#device
    if (device.deviceId === last?.deviceId) {
      if (device.alias !== last.alias) this.#announce(device)
      return
    }
    const ids = `old:'${last?.deviceId}' --> new:'${device.deviceId}'`
    this.#log('audio output device change', `${ids} extraData:${JSON.stringify(extraData)}`)
    const wasThereBefore = routeChangeOf(extraData) === 'removalLeftTheSound'
    const { formats } = this.#extraData
    this.#formatsCarriedOver = wasThereBefore && formats !== undefined && extraData['formats'] === undefined
    this.#device = device
    this.#extraData = this.#formatsCarriedOver ? { ...extraData, formats } : extraData
    if (wasThereBefore) {
      const output = 'the playback engine keeps its output'
      this.#log('audio output device change', `the sound was already on '${device.deviceId}'; ${output}`)
    } else this.#engine.notifyAudioDeviceChange()
    this.#announce(device)
  }

  /** As soon as there is an engine to ask. */
  wantFullAudioDeviceData(): void {
    this.#engine.whenInitialised(() => this.#wantVoskFormats())
  }

  notifyVoskFormatsResponse(response: JsonObject): void {
    if (response['id'] !== 'vosk output formats')
      return transportLog.severe(`not vosk formats response: ${JSON.stringify(response)}`)
    const wasRequesting = this.#isRequestingVoskFormats
    this.#isRequestingVoskFormats = false
    this.audioDeviceFormatsEvent.trigger({ requesting: false })
    const { token } = response
    if (token !== unasked || wasRequesting) {
      if (token !== this.#presetName) return this.#refuseFormats(token)
      this.#formatsTokenMatched = true
    }
    if (!this.#device)
      return this.#log(
        'vosk formats response',
        'ignore audio output device change; recvd formats with null device',
      )
    this.#extraData = { ...this.#extraData, formats: response['format_list'] }
    this.#formatsCarriedOver = false
    this.#announce(this.#device)
  }

  /** Another preset has been selected since they were asked for. */
  #refuseFormats(token: unknown): void {
    const names = `preset req:'${token}' current:'${this.#presetName}'`
    this.#log('vosk formats response', `token mismatch; ${names}`)
    const areKnown = this.#formatsTokenMatched && this.#extraData['formats'] !== undefined
    if (!areKnown || this.#formatsWantedAgain) this.#wantVoskFormats()
  }

  #wantVoskFormats(): void {
    this.#log('wantFormats', '')
    this.audioDeviceFormatsEvent.trigger({ requesting: true })
    this.#formatsWantedAgain = this.#isRequestingVoskFormats
    if (this.#isRequestingVoskFormats) return
    this.#isRequestingVoskFormats = true
    queueMicrotask(() => {
      const name = this.#presetName
      this.#playQueue.setPause('Pause', { reason: 'vosk formats request' })
      this.#log('requestVoskFormats', name)
      this.#engine.requestVoskFormats(name)
    })
  }

  #announce(device: AudioOutputDevice): void {
    if (this.#playQueue.destroying) return
    const extraData = this.#extraData
    const isFullData = extraData['formats'] !== undefined && !this.#formatsCarriedOver
    const details = `${device}; extraData: ${JSON.stringify(extraData)}; is full data:${isFullData}`
    this.#log('notify audio output device change', details)
    this.audioDeviceChangeEvent.trigger({ device, extraData, isFullData })
  }

  get #engine() {
    return this.#playQueue.playbackManager.engine
  }

  get #presetName(): string {
    return this.#core.dspPresetsManager?.selectedPreset.name ?? ''
  }

  #log(what: string, detail: string): void {
    const { state } = this.#playQueue
    // Two of them no longer change, and stand there for whoever searches logs.
    const flags = `isHandlingDeviceChange:false isRequestingVoskFormats:${this.#isRequestingVoskFormats}`
    adevmgrlog.fine(`${what} [${detail}] ${flags} pq:${state} pqpi:false`)
  }
}
