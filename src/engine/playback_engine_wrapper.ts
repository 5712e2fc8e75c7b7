/*
 * Owns one engine of the native library, from `create` to `delete`, and translates between it and
 * the application. Commands go down as library calls with the engine's handle; answers and events
 * come back as messages on a port, which the callback manager hands to whoever registered. The
 * constructor starts an asynchronous configuration that works out the output settings, announces
 * the output and only then configures the engine. The current settings text also decides how
 * notices of the phone are treated, since a USB device driven by the application needs its own
 * volume handling. Such notices, and some trace lines, reach listeners as status feedback.
 */
import { clock, delay } from '#common/clock.ts'
import { reportFailure, unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import { ObfuscationHelper } from '#platform/playback_engine/obfuscation_helper.ts'
import { ReceivePort } from '#platform/threads/port.ts'
import { type Level, type Logger, levels } from '#src/logging/logger.ts'
import { CallbackManager, EngineEvent } from './callback_manager.ts'
import {
  decodePlaybackFailure,
  decodePlayFeedback,
  decodeText,
  decodeVolumeState,
  type EngineMessage,
} from './engine_messages.ts'
import {
  type PauseMode,
  type PauseStatus,
  type PlayMode,
  pauseModes,
  playModes,
  type VolumeState,
} from './engine_types.ts'
import type { PlatformWrapper, StringMap } from './platform_wrapper.ts'
import type { PlayFeedback } from './play_feedback.ts'
import type { PlayParameters } from './play_parameters.ts'
import { deviceVoskConfig, usbPlatformName, type VOSKConfig } from './vosk_config.ts'

/** Something that the engine or the phone tells, told apart by its "id". */
export type StatusFeedback = Readonly<Record<string, unknown>>
/**
 * The result may be a promise; its rejection is caught and logged like a thrown error.
 */
export type StatusListener = (status: StatusFeedback) => unknown

/** How loud a USB device is that was never used before. */
const usualUsbVolume = 0.6

/**
 * Each start has five characters, hence the blank after INFO and WARN. A line with another start
 * is logged as fine.
 */
const traceLevels: readonly (readonly [start: string, Level])[] = [
  ['DEBUG', levels.fine],
  ['INFO ', levels.info],
  ['WARN ', levels.warning],
  ['ERROR', levels.severe],
]
const longestWholeTrace = 200
const linesPerPiece = 20

/** One engine of the engine's library. */
export class PlaybackEngineWrapper {
  readonly playbackFailure = new EngineEvent(decodePlaybackFailure)
  readonly transportControl = new EngineEvent(decodeText)
  readonly volumeState = new EngineEvent(decodeVolumeState)
  readonly trace = new EngineEvent(decodeText)
  /** Ordinary lines of the engine reach the log. */
  enableLogTraceEvents = false
  deviceId: string | undefined
  readonly #logger: Logger
  readonly #platform: PlatformWrapper
  readonly #callbacks: CallbackManager
  readonly #port = new ReceivePort()
  readonly #statusListeners = new Set<StatusListener>()
  /** By the ids of USB devices, from 0 to 1. */
  readonly #usbVolumeTable: Record<string, number>
  /**
   * From device names to ids, replaced as a whole by each update from the phone.
   */
  #usbDeviceIds: StringMap = {}
  /**
   * Undefined when the chosen device's name is not in `#usbDeviceIds`; a change to a non-USB
   * output leaves it as it was.
   */
  #currentUsbDeviceId: string | undefined
  /**
   * Also the source of `usingAndroidUSBDriver`, so it must be stored before anything that asks
   * which output is in use.
   */
  #currentVoskConfig = ''
  #currentDeviceInfo: StatusFeedback | undefined
  /**
   * 0 means that there is no engine; work that resumes after a wait checks for it.
   */
  #handle: number

  /** `onConfigured` is called once the engine is ready, and also when it would not be configured. */
  constructor(
    logger: Logger,
    platform: PlatformWrapper,
    config: VOSKConfig,
    usbVolumeTable: StoredVolumes,
    onConfigured: (wrapper: PlaybackEngineWrapper) => void,
  ) {
    this.#logger = logger
    this.#platform = platform
    // An own copy, because volume changes are written into it.
    this.#usbVolumeTable = { ...usbVolumeTable }
    this.#callbacks = new CallbackManager(logger)
    const events = {
      failure: this.#callbacks.registerEvent(this.playbackFailure),
      transportControl: this.#callbacks.registerEvent(this.transportControl),
      volume: this.#callbacks.registerEvent(this.volumeState),
      trace: this.#callbacks.registerEvent(this.trace),
    }
    // Listening starts before the engine exists, and a message that fails is reported here without
    // ending the listening.
    this.#port.listen(message => {
      try {
        this.#callbacks.dispatch(message as EngineMessage)
      } catch (error) {
        reportFailure(error, 'A message of the playback engine')
      }
    })
    this.#handle = library().create(this.#port.port, events)
    // The caller gets no object to dispose of when the constructor throws, so the port has to be
    // closed here.
    if (this.#handle === 0) {
      this.#port.close()
      throw new Error('Failed to initialize PlaybackEngine')
    }
    unawaited(this.#configure(config, onConfigured), 'Configuring the playback engine')
    this.trace.subscribe(this.#showTrace)
  }

  /** By which another library finds the same engine. */
  get handle(): number {
    return this.#handle
  }

  /** The application drives a USB device by itself. */
  get usingAndroidUSBDriver(): boolean {
    // Judged by the stored settings text, not by what a config asked for, since opening the device
    // may have failed.
    return this.#currentVoskConfig.includes(`"${usbPlatformName}"`)
  }

  async #configure(
    config: VOSKConfig,
    onConfigured: (wrapper: PlaybackEngineWrapper) => void,
  ): Promise<void> {
    this.enableLogTraceEvents = true
    const { deviceId, pathCACert, pathTarnAudioResources, appDataDir, pbeVersion, logLevel } = this.#platform
    if (deviceId === undefined) {
      this.#logger.severe('error getting unique device id')
      return
    }
    // The order matters: the settings text needs `deviceId` and, for its volume, the current USB
    // id; `#announceOutput` in turn reads the stored text.
    this.deviceId = deviceId
    this.#updateUSBDeviceID(config)
    this.#currentVoskConfig = await this.#getVOSKConfig(config)
    this.#logger.info(
      `configureEngine: ${this.#currentVoskConfig} usingAndroidUSBDriver:${this.usingAndroidUSBDriver}`,
    )
    await this.#announceOutput(config)
    // Disposed of in the meantime.
    if (this.#handle === 0) return
    this.#logger.fine(`appDataDir: ${appDataDir}`)
    this.#logger.info(`voskConfig: ${this.#currentVoskConfig}`)
    this.#logger.info(`nativePlaybackEngine: ${this.#handle} log level ${logLevel}`)
    const result = library().configure(
      this.#handle,
      pathCACert,
      pathTarnAudioResources,
      appDataDir,
      this.#currentVoskConfig,
      'minimum_phase_smooth',
      500,
      0,
      pbeVersion,
      3,
    )
    if (result === 0) {
      this.#logger.info('playback engine init successful')
      // Nobody waits for this switch; `onConfigured` runs before it.
      clock.after(500, () => {
        const { usbDriverEnabled } = config
        unawaited(
          this.#platform.setConfigOption('enableUSBAndroid', usbDriverEnabled),
          'Switching the USB audio of the phone',
        )
      })
    } else this.#logger.severe(`playback engine init error: ${result}`)
    // Reached after a configuration error too, so those who wait for the engine are not left
    // hanging.
    onConfigured(this)
  }

  dispose(): void {
    library().delete(this.#handle)
    // Tells a configuration or reconfiguration still waiting that it must not touch the deleted
    // engine.
    this.#handle = 0
    this.#port.close()
    this.#logger.info('disposed')
  }

  // — Playing —

  play(mode: PlayMode, parameters: PlayParameters, callback: (feedback: PlayFeedback) => void): void {
    // One play request can be answered by several messages; the last argument tells which of them
    // is the final one.
    const id = this.#callbacks.register(callback, decodePlayFeedback, feedback => feedback.isLastMessage)
    // The fields after the spread replace those of `parameters`. The mode travels as its position
    // in `playModes`, so reordering that list changes what the engine is told. `| 0` cuts to a
    // signed 32-bit integer: 1500.7 becomes 1500, NaN becomes 0, and 2147483648 wraps to
    // -2147483648.
    library().play(this.#handle, id, {
      ...parameters,
      mode: playModes.indexOf(mode),
      signalPath: ObfuscationHelper.obfuscate(parameters.signalPath),
      requestId: parameters.requestId | 0,
      seekMs: parameters.seekMs | 0,
    })
  }

  pause(mode: PauseMode, callback: (status: PauseStatus) => void): void {
    // As with `playModes`, the order of `pauseModes` is part of the agreement with the library.
    library().pause(this.#handle, pauseModes.indexOf(mode), this.registerPauseCallback(callback))
  }

  /** Gives the number by which another library tells the engine whom to answer. */
  registerPauseCallback(callback: (status: PauseStatus) => void): number {
    return this.#callbacks.registerPause(callback)
  }

  registerSeekCallback(callback: (done: boolean) => void): number {
    return this.#callbacks.registerSeek(callback)
  }

  seek(requestId: number, positionMs: number, callback: (done: boolean) => void): void {
    library().seek(this.#handle, requestId, positionMs, this.registerSeekCallback(callback))
  }

  stop(isForGood: boolean): void {
    library().stop(this.#handle, isForGood)
  }

  aboutToPlay(clear: boolean): void {
    if (clear) this.#sendAsyncCommand({ command: 'aboutToPlay-Clear' })
    else library().aboutToPlay(this.#handle)
  }

  clearQueuedMedia(): void {
    library().clearQueuedMedia(this.#handle)
  }

  clearBothSlots(): void {
    this.#sendAsyncCommand({ command: 'clearBothSlots' })
  }

  notifyAudioDeviceChange(): void {
    this.#sendAsyncCommand({ command: 'notifyAudioDeviceChange' })
  }

  /** The answer comes as status feedback "evbus" with this token. */
  requestVoskFormats(token: string): void {
    this.#sendAsyncCommand({ command: 'requestVoskFormats', token })
  }

  #sendAsyncCommand(command: StringMap): void {
    library().sendAsyncCommand(this.#handle, JSON.stringify(command))
  }

  setPlaybackSettings(settings: string): boolean {
    return library().setPlaybackSettings(this.#handle, ObfuscationHelper.obfuscate(settings))
  }

  setSchemeExpansion(scheme: string, expansion: string): void {
    library().setSchemeExpansion(this.#handle, scheme, expansion)
  }

  updateArtwork(mimeType: string, bytes: Uint8Array | undefined): boolean {
    return library().updateArtwork(this.#handle, mimeType, bytes)
  }

  updateStatus(status: string): boolean {
    return library().updateStatus(this.#handle, status)
  }

  setVolume(value: number): void {
    library().setVolumeValue(this.#handle, value)
  }

  setMute(muted: boolean): void {
    library().setMute(this.#handle, muted)
  }

  getVolumeState(): VolumeState | undefined {
    return library().getVolumeState(this.#handle)
  }

  // — Where the sound goes —

  async reconfigureVOSK(config: VOSKConfig): Promise<void> {
    this.applyVOSKConfig(await this.prepareVOSKConfig(config))
  }

  /**
   * Does everything but hand the text to the engine, so that the facade can do that last step
   * instead. Until the wait is over, `#currentVoskConfig` keeps the former text, and notices of
   * the phone are still treated by the former output.
   */
  async prepareVOSKConfig(config: VOSKConfig): Promise<string> {
    this.#updateUSBDeviceID(config)
    const json = await this.#getVOSKConfig(config)
    this.#logger.info(`reconfigureVOSK: ${json} usingAndroidUSBDriver:${this.usingAndroidUSBDriver}`)
    await delay(1000)
    this.#currentVoskConfig = json
    await this.#announceOutput(config)
    this.#logger.info(`voskConfig: ${json}`)
    return json
  }

  applyVOSKConfig(json: string): void {
    // The engine may have been disposed of while the settings were being prepared.
    if (this.#handle !== 0) library().reconfigureVOSK(this.#handle, json)
  }

  getUSBDeviceInfo(deviceName: string): Promise<StringMap> {
    return this.#platform.getDeviceInformation(deviceName)
  }

  /** A USB device starts as loud as it was; every other output is the phone's own affair. */
  async #announceOutput({ usbDeviceName = '' }: VOSKConfig): Promise<void> {
    if (!this.usingAndroidUSBDriver) return this.#platform.detectCurrentAudioDevice()
    unawaited(this.#platform.setVolume(this.#usbVolume()), 'Setting the volume of a USB device')
    const device = await this.#platform.getDeviceInformation(usbDeviceName)
    // The id comes after the spread, so that an "id" among the device's own data can't replace it.
    this.#notifyStatusFeedback({ ...device, id: 'current device info' })
  }

  #updateUSBDeviceID(config: VOSKConfig): void {
    if (!doUseAndroidUSBDriver(config)) return
    this.#currentUsbDeviceId = this.#usbDeviceIds[config.usbDeviceName]
    if (this.#currentUsbDeviceId !== undefined) {
      this.#logger.fine(`using usb device ${this.#currentUsbDeviceId}`)
    } else this.#logger.warning(`device '${config.usbDeviceName}' not found in device id table`)
  }

  /**
   * A null output wins even when the USB driver is enabled. For USB the device is opened first: a
   * descriptor of 0 or more is used, a negative one means failure and leads to the same settings
   * as without USB.
   */
  async #getVOSKConfig(config: VOSKConfig): Promise<string> {
    const deviceId = this.deviceId ?? ''
    if (config.nullOutput) return config.nullOutput.voskConfig(deviceId)
    if (!doUseAndroidUSBDriver(config)) return deviceVoskConfig(deviceId, undefined)
    const fileDescriptor = await this.#platform.openUSBAudioDevice(config.usbDeviceName)
    if (fileDescriptor >= 0) return deviceVoskConfig(deviceId, { fileDescriptor, volume: this.#usbVolume() })
    this.#logger.warning(
      `error getting file descriptor for usb device ${config.usbDeviceName}; reverting to 'default' plugins`,
    )
    return deviceVoskConfig(deviceId, undefined)
  }

  /**
   * An unknown id and an id without an entry both give 0.6, but a stored 0 stays 0, because `??`
   * replaces only a missing value.
   */
  #usbVolume(): number {
    const id = this.#currentUsbDeviceId
    const stored = id === undefined ? undefined : this.#usbVolumeTable[id]
    if (id === undefined) this.#logger.severe('missing current usb device id information')
    else if (stored === undefined)
      this.#logger.info(`didn't find usb device '${id}' in volume table; set to ${usualUsbVolume}`)
    return stored ?? usualUsbVolume
  }

  // — What the phone tells —

  onAudioSessionInterruption(text: string): void {
    this.#notifyStatusFeedback({ id: 'interruption', data: text })
  }

  onAudioBecameNoisy(): void {
    if (!this.usingAndroidUSBDriver) this.#notifyStatusFeedback({ id: 'audio became noisy' })
  }

  onUSBAudioDeviceUpdate(permissions: StringMap | undefined, ids: StringMap): void {
    this.#usbDeviceIds = ids
    this.#logger.fine(`usbDeviceIDs: ${JSON.stringify(ids)}`)
    // Without permissions only the id table is renewed and no listener is told.
    if (permissions) this.#notifyStatusFeedback({ id: 'usb event', status: permissions })
  }

  onAudioOutputDeviceChanged(device: StringMap): void {
    if (!this.usingAndroidUSBDriver) this.#notifyStatusFeedback({ ...device, id: 'current device info' })
  }

  /** The phone's volume keys don't reach a USB device that the application drives; the engine makes it louder. */
  onVolumeChanged(muted: boolean, volume: number): void {
    if (!this.usingAndroidUSBDriver) return
    const fraction = Math.min(Math.max(volume, 0), 1)
    const state = this.getVolumeState()
    if (!state) {
      this.#logger.info('could not retrieve volume range descriptor')
      return
    }
    // Maps the fraction linearly onto the engine's range: from -60 to 0, a fraction of 0.25 gives
    // -60 + 60 * 0.25 = -45. A volume of 1.2 was cut to 1 above and gives rangeMax.
    this.setVolume(state.rangeMin + (state.rangeMax - state.rangeMin) * fraction)
    const id = this.#currentUsbDeviceId
    // Listeners hear of the table only when this device's entry has changed.
    if (id !== undefined && this.#usbVolumeTable[id] !== fraction) {
      this.#usbVolumeTable[id] = fraction
      // A copy, since listeners are told later and may keep it, while the own table goes on
      // changing.
      const table = { ...this.#usbVolumeTable }
      this.#notifyStatusFeedback({ id: 'usbDeviceVolumeLevelTableChanged', table })
    }
    this.setMute(muted)
    this.#logger.info(`set volume to ${fraction}; muted: ${muted}`)
  }

  // — Status feedback —

  /** Hears at once which device the sound goes to, since that may have been told before anybody listened. */
  subscribeStatusFeedback(listener: StatusListener): void {
    // A second subscription of the same listener changes nothing and doesn't repeat the device.
    if (this.#statusListeners.has(listener)) return
    this.#statusListeners.add(listener)
    const device = this.#currentDeviceInfo
    if (!device) return
    // Told after the subscriber's current code has finished; it may have unsubscribed by then.
    queueMicrotask(() => {
      if (this.#statusListeners.has(listener)) this.#tell(listener, device)
    })
  }

  unsubscribeStatusFeedback(listener: StatusListener): void {
    this.#statusListeners.delete(listener)
  }

  #notifyStatusFeedback(status: StatusFeedback): void {
    // Listeners never run inside the call that notifies. The device is remembered in the same step
    // in which it is told, so whoever subscribes later gets it from there. The loop runs over a
    // copy: a listener added during the round waits for the next notice.
    queueMicrotask(() => {
      if (status['id'] === 'current device info') this.#currentDeviceInfo = status
      for (const listener of [...this.#statusListeners]) this.#tell(listener, status)
    })
  }

  #tell(listener: StatusListener, status: StatusFeedback): void {
    const onFailure = (error: unknown) =>
      this.#logger.severe(`_notifyStatusFeedback: uncaught exception in callback:\n${error}`)
    try {
      // `Promise.resolve` covers rejected promises and the outer catch covers direct throws, so
      // one failing listener doesn't stop the others.
      Promise.resolve(listener(status)).catch(onFailure)
    } catch (error) {
      onFailure(error)
    }
  }

  /** A line begins with its level; what it is about begins at its eleventh character. */
  readonly #showTrace = (line: string): void => {
    // In "ERROR", five blanks and "connectivity error", the tail is exactly the last two words.
    // The marked lines below become status feedback even when `enableLogTraceEvents` is false.
    const tail = line.slice(10).trim()
    if (tail === 'connectivity error') this.#notifyStatusFeedback({ id: 'connectivity error' })
    else if (tail.startsWith('evbus>')) {
      // "evbus>" has six characters and the slice drops seven, so a separator is expected after
      // the mark; likewise eight for the seven of "devcon>".
      this.#notifyStatusFeedback({ id: 'evbus', msg: ObfuscationHelper.deobfuscate(tail.slice(7).trim()) })
    } else if (tail.startsWith('devcon>')) {
      this.#notifyStatusFeedback({ id: 'devcon', msg: tail.slice(8).trim() })
    } else if (this.enableLogTraceEvents) this.#logTrace(line.slice(0, 6), line.slice(6))
  }

  #logTrace(start: string, text: string): void {
    const level = traceLevels.find(([name]) => start.startsWith(name))?.[1] ?? levels.fine
    // A text of 199 characters is logged whole. A longer one goes out in pieces of 20 lines, so 45
    // lines make entries of 20, 20 and 5; a single long line stays in one piece.
    if (text.length < longestWholeTrace) return this.#logger.log(level, text)
    const lines = text.split('\n')
    while (lines.length > 0) this.#logger.log(level, lines.splice(0, linesPerPiece).join('\n'))
  }
}

/**
 * Volumes from 0 to 1 by USB device id; the wrapper reports changes with the status
 * "usbDeviceVolumeLevelTableChanged", so that they can be stored.
 */
export type StoredVolumes = Readonly<Record<string, number>>

/**
 * A function, so that the library is looked up at each use and not when this module loads.
 */
const library = () => phone.playbackEngine.library

/**
 * The type guard lets callers use `usbDeviceName` as a string without checking it again.
 */
const doUseAndroidUSBDriver = (config: VOSKConfig): config is VOSKConfig & { usbDeviceName: string } =>
  config.usbDriverEnabled && config.usbDeviceName !== undefined
