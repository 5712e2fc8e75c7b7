/*
 * Gives the application a single object for one playback engine and picks, command by command, the
 * way it takes. `initialise` builds a wrapper, which owns the engine, and may then adopt a native
 * facade by the wrapper's handle. Several commands prefer the facade, the others go through the
 * wrapper, and answers to facade calls still arrive by callbacks registered with the wrapper. Work
 * given to `whenInitialised`, and notices of the phone that come before there is a wrapper, wait
 * until the engine is complete. `dispose` ends the object for good.
 */
import { reportFailure, unawaited } from '#common/failures.ts'
import { type Logger, stackOf } from '#src/logging/logger.ts'
import type { EngineFacade } from './engine_facade.ts'
import type { PauseMode, PauseStatus, PlaybackFailure, PlayMode, VolumeState } from './engine_types.ts'
import {
  type PlatformNotices,
  PlatformWrapper,
  pbeVersionFromId,
  type StringMap,
} from './platform_wrapper.ts'
import type { PlayFeedback } from './play_feedback.ts'
import type { PlayParameters } from './play_parameters.ts'
import { PlaybackEngineWrapper, type StatusListener, type StoredVolumes } from './playback_engine_wrapper.ts'
import type { VOSKConfig } from './vosk_config.ts'

/** Finds the second way to an engine, by its handle. */
export type FacadeAdopter = (engineHandle: number) => Promise<EngineFacade>

/** The one object by which the application reaches the playback engine. Without an engine, commands do nothing. */
export class PlaybackEngine {
  readonly version = pbeVersionFromId()
  readonly #platform = new PlatformWrapper()
  #wrapper: PlaybackEngineWrapper | undefined
  #facade: EngineFacade | undefined
  #facadeLogger: Logger | undefined
  #lastThreadMismatches = 0
  /**
   * Set later than `#wrapper`: in between, commands already reach the engine, but
   * `whenInitialised` still queues.
   */
  #isInitialised = false
  /**
   * Never set back, so an `initialise` after `dispose` makes no engine.
   */
  #isDisposed = false
  readonly #pending = new Set<(engine: PlaybackEngine) => void>()
  #platformSeekHandler: ((position: number) => void) | undefined

  // — Start and end —

  /** Commands reach the engine from then on; `whenInitialised` tells when it is ready. */
  async initialise(
    logger: Logger,
    config: VOSKConfig,
    usbVolumeTable: StoredVolumes,
    facadeAdopter: FacadeAdopter | undefined,
    platformSeekHandler: (position: number) => void,
  ): Promise<void> {
    this.#platformSeekHandler = platformSeekHandler
    await this.#platform.initialise(this.#notices, logger)
    // Whoever disposed of this object meanwhile would never hear of an engine made now.
    if (this.#isDisposed || this.#wrapper) return
    // The wrapper calls back only after an await of its own, so `#wrapper` is already assigned
    // when `#complete` compares against it. If the constructor throws, `initialise` rejects and
    // `#wrapper` stays undefined.
    this.#wrapper = new PlaybackEngineWrapper(logger, this.#platform, config, usbVolumeTable, wrapper => {
      if (facadeAdopter)
        unawaited(this.#completeWithFacade(wrapper, facadeAdopter, logger), 'Starting to play')
      else this.#complete(wrapper)
    })
  }

  /** At once when the engine is ready, else as soon as it is. */
  whenInitialised(callback: (engine: PlaybackEngine) => void): void {
    if (this.#wrapper && this.#isInitialised) callback(this)
    else this.#pending.add(callback)
  }

  /**
   * Seeks the facade before those who wait are let in, so that their first commands can already
   * use it. A failed adoption is logged, and the engine goes on with the wrapper alone.
   */
  async #completeWithFacade(
    wrapper: PlaybackEngineWrapper,
    adopt: FacadeAdopter,
    logger: Logger,
  ): Promise<void> {
    try {
      const facade = await adopt(wrapper.handle)
      // The engine may have been disposed of during the wait; a facade stored now would belong to
      // an engine that is gone.
      if (this.#wrapper !== wrapper) return
      this.#facade = facade
      this.#lastThreadMismatches = 0
      this.#facadeLogger = logger
      logger.info('engine calls go through the native facade')
    } catch (error) {
      logger.severe('the native facade is unavailable; using the wrapper', error, stackOf(error))
    }
    this.#complete(wrapper)
  }

  #complete(wrapper: PlaybackEngineWrapper): void {
    // Needed here too, since a failed adoption can also end after `dispose`.
    if (this.#wrapper !== wrapper) return
    this.#isInitialised = true
    // The flag is set and the queue emptied before the first callback runs, so one that calls
    // `whenInitialised` again is served at once. A callback that throws doesn't keep the others
    // from running.
    const callbacks = [...this.#pending]
    this.#pending.clear()
    for (const callback of callbacks) {
      try {
        callback(this)
      } catch (error) {
        reportFailure(error, 'Work that waited for the playback engine')
      }
    }
  }

  dispose(): void {
    // The fields are emptied first, so that waits still under way find `#wrapper` changed and give
    // up. The wrapper is disposed of last, because clearing and stopping need its handle.
    const wrapper = this.#wrapper
    this.#isDisposed = true
    this.#wrapper = undefined
    this.#facade = undefined
    this.#isInitialised = false
    this.#platformSeekHandler = undefined
    this.#pending.clear()
    wrapper?.clearQueuedMedia()
    wrapper?.stop(true)
    wrapper?.dispose()
  }

  // — Playing —

  play(mode: PlayMode, parameters: PlayParameters, callback: (feedback: PlayFeedback) => void): void {
    this.#wrapper?.play(mode, parameters, callback)
  }

  aboutToPlay({ clear = false } = {}): void {
    this.#wrapper?.aboutToPlay(clear)
  }

  stop(): void {
    if (!this.#facade) return this.#wrapper?.stop(false)
    this.#facade.stop(false)
    this.#sampleOwnLogger()
  }

  /**
   * The facade gets only the number of a callback that the wrapper keeps. `TogglePause` goes to
   * the wrapper because `setPaused` knows just on and off. Without an engine the callback is never
   * called.
   */
  pause(mode: PauseMode, callback: (status: PauseStatus) => void): void {
    if (!this.#wrapper) return
    if (!this.#facade || mode === 'TogglePause') return this.#wrapper.pause(mode, callback)
    this.#facade.setPaused(mode === 'Pause', this.#wrapper.registerPauseCallback(callback))
    this.#sampleOwnLogger()
  }

  seek(requestId: number, positionMs: number, callback: (done: boolean) => void): void {
    if (!this.#wrapper) return
    if (!this.#facade) return this.#wrapper.seek(requestId, positionMs, callback)
    this.#facade.seek(requestId, positionMs, this.#wrapper.registerSeekCallback(callback))
  }

  clearQueuedMedia(): void {
    const engine = this.#facade ?? this.#wrapper
    engine?.clearQueuedMedia()
  }

  clearBothSlots(): void {
    this.#wrapper?.clearBothSlots()
  }

  // — Outputs and settings —

  notifyAudioDeviceChange(): void {
    this.#wrapper?.notifyAudioDeviceChange()
  }

  requestVoskFormats(token: string): void {
    this.#wrapper?.requestVoskFormats(token)
  }

  /** True when the engine has taken them. */
  setPlaybackSettings(settings: string): boolean {
    return this.#wrapper?.setPlaybackSettings(settings) ?? false
  }

  setSchemeExpansion(scheme: string, expansion: string): void {
    this.#wrapper?.setSchemeExpansion(scheme, expansion)
  }

  updateArtwork(mimeType: string, bytes: Uint8Array | undefined): boolean {
    const engine = this.#facade ?? this.#wrapper
    return engine?.updateArtwork(mimeType, bytes) ?? false
  }

  updateStatus(status: string): boolean {
    const engine = this.#facade ?? this.#wrapper
    return engine?.updateStatus(status) ?? false
  }

  async reconfigureVOSK(config: VOSKConfig): Promise<void> {
    const facade = this.#facade
    if (!facade || !this.#wrapper) return this.#wrapper?.reconfigureVOSK(config)
    const json = await this.#wrapper.prepareVOSKConfig(config)
    // Preparing includes a deliberate wait, in which `dispose` may have dropped the facade; the
    // text is then not applied.
    if (this.#facade === facade) facade.reconfigureVOSK(json)
  }

  /** Whether the application may drive USB devices by itself. */
  setConfigOption(value: boolean): void {
    unawaited(
      this.#platform.setConfigOption('enableUSBAndroid', value),
      'Switching the USB audio of the phone',
    )
  }

  /**
   * Without an engine this throws at once instead of giving a rejected promise.
   */
  getUSBDeviceInfo(deviceName: string): Promise<StringMap> {
    return this.#existing.getUSBDeviceInfo(deviceName)
  }

  get deviceId(): string {
    return this.#existing.deviceId ?? ''
  }

  get #existing(): PlaybackEngineWrapper {
    if (!this.#wrapper) throw new Error('There is no playback engine yet')
    return this.#wrapper
  }

  notifyCarConnectionStatus(isConnected: boolean): void {
    this.#platform.notifyCarConnectionStatus(isConnected)
  }

  // — What the engine tells —

  /** JSON texts of what media buttons and the car ask for. */
  subscribeTransportControl(listener: (control: string) => void): void {
    // The wrapper keeps the listeners, so one given before there is a wrapper is not remembered.
    // The same holds for the subscriptions below.
    this.#wrapper?.transportControl.subscribe(listener)
  }

  subscribeStatusFeedback(listener: StatusListener): void {
    this.#wrapper?.subscribeStatusFeedback(listener)
  }

  unsubscribeStatusFeedback(listener: StatusListener): void {
    this.#wrapper?.unsubscribeStatusFeedback(listener)
  }

  subscribeVolumeStateChanged(listener: (volume: VolumeState) => void): void {
    this.#wrapper?.volumeState.subscribe(listener)
  }

  unsubscribeVolumeStateChanged(listener: (volume: VolumeState) => void): void {
    this.#wrapper?.volumeState.unsubscribe(listener)
  }

  subscribePlaybackFailure(listener: (failure: PlaybackFailure) => void): void {
    this.#wrapper?.playbackFailure.subscribe(listener)
  }

  unsubscribePlaybackFailure(listener: (failure: PlaybackFailure) => void): void {
    this.#wrapper?.playbackFailure.unsubscribe(listener)
  }

  // — The facade's self-check —

  #sampleOwnLogger(): void {
    if (this.#facadeLogger) this.checkFacadeThreadMismatches(this.#facadeLogger)
  }

  /** Tells of the first calls that came on a wrong thread, and then whenever their number has doubled. */
  checkFacadeThreadMismatches(logger: Logger): void {
    // With 0 told so far, a count of 3 is logged; 4 and 5 are then passed over, and 6 is logged
    // again because it reaches 2 * 3. A newly adopted facade starts again from 0.
    const count = this.#facade?.threadMismatches() ?? 0
    if (count <= 0 || count < 2 * this.#lastThreadMismatches) return
    logger.severe(`the facade's thread mismatches rose from ${this.#lastThreadMismatches} to ${count}`)
    this.#lastThreadMismatches = count
  }

  // — What the phone tells, also before there is an engine —

  readonly #notices: PlatformNotices = {
    // The wrapper is not used here: the seek goes to the application's handler, which is looked up
    // only when the notice is delivered.
    notificationSeek: position => this.#whenWrapped(() => this.#platformSeekHandler?.(position)),
    interruption: text => this.#whenWrapped(wrapper => wrapper.onAudioSessionInterruption(text)),
    becameNoisy: () => this.#whenWrapped(wrapper => wrapper.onAudioBecameNoisy()),
    usbUpdate: (permissions, ids) =>
      this.#whenWrapped(wrapper => wrapper.onUSBAudioDeviceUpdate(permissions, ids)),
    // The wrapper takes these two in the opposite order.
    volumeChanged: (volume, muted) => this.#whenWrapped(wrapper => wrapper.onVolumeChanged(muted, volume)),
    audioOutputChanged: device => this.#whenWrapped(wrapper => wrapper.onAudioOutputDeviceChanged(device)),
  }

  /**
   * Tells at once if there is a wrapper, even one not yet configured. Otherwise the notice is
   * queued and comes back here when the engine is complete; after `dispose` it is dropped.
   */
  #whenWrapped(tell: (wrapper: PlaybackEngineWrapper) => void): void {
    if (this.#wrapper) tell(this.#wrapper)
    else if (!this.#isDisposed) this.whenInitialised(() => this.#whenWrapped(tell))
  }
}
