/*
 * Turns preferences, sound settings, USB reports and null output requests into calls that set up
 * the playback engine, and hands the engine's status messages to the parts of the transport
 * concerned. The shared state is `voskConfig`: a method changes a field of it, then
 * `#reconfigureVOSK` announces the change and passes the object to the play queue. Sound settings
 * take a separate path, as JSON text that is sent when it differs from the last one. USB reports
 * arrive through `onStatusFeedback` and lead to a reconfiguration when the chosen device is
 * dropped or becomes open.
 */
import * as z from 'zod'
import { clock, type Timer } from '#common/clock.ts'
import type { JsonObject } from '#common/json_records.ts'
import { AudioOutputDevice } from '#src/engine/audio_output_device.ts'
import { transportLog } from '#src/engine/transport_loggers.ts'
import { VOSKConfig } from '#src/engine/vosk_config.ts'
import type { VOSKNullOutput } from '#src/engine/vosk_null_output.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { DspSettingsChangeEvent } from '#src/events/events.ts'
import { DeveloperInfo } from '#src/logging/developer_info.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { Transport } from './transport.ts'
import { TransportError } from './transport_errors.ts'
import { TransportEvent } from './transport_event.ts'

/** While a slider is moved, the engine gets its settings this often, in milliseconds. */
const dspInterval = 200
/**
 * Milliseconds between a report of USB volumes and its storing, in which the device may still turn
 * out to be gone.
 */
const usbVolumesStoredAfter = 4000

/**
 * Device name to status, such as 'open' or 'granted'; a value that isn't a string makes `parse`
 * throw.
 */
const UsbStatus = z.record(z.string(), z.string())
const UsbVolumes = z.record(z.string(), z.number())

export interface VoskReconfiguration {
  readonly usbDeviceName: string | undefined
  /**
   * As it was before this reconfiguration, which may go on to set 'dop'.
   */
  readonly dsdMode: string
  readonly usbDriverEnabled: boolean
  readonly usbDeviceUnplugged: boolean
}

/** Keeps the engine's output and sound processing as they are wanted, and follows what it says of devices. */
export class EngineConfiguration {
  readonly voskConfig = new VOSKConfig()
  readonly reconfigureEvent = new TransportEvent<VoskReconfiguration>('reconfigure_vosk')
  readonly #transport: Transport
  /** The chosen USB device is open. */
  #usbReady = false
  #sentSettings = ''
  /**
   * Set while an interactive change waits to be sent; later ones see by it that they needn't start
   * a timer.
   */
  #dspThrottle: Timer | undefined
  #nullOutputChain: Promise<void> = Promise.resolve()

  constructor(transport: Transport) {
    this.#transport = transport
  }

  destroy(): void {
    this.reconfigureEvent.destroy()
    this.#dspThrottle?.cancel()
  }

  // — Settings —

  async updateTransportPreferences(): Promise<void> {
    const { playbackEngine, transportPreferences } = this.#transport
    const isEnabled = transportPreferences.enableUsbDriverAndroid
    // Told on each call, even when nothing has changed; the comparison below spares only the
    // reconfiguration.
    playbackEngine.setConfigOption(isEnabled)
    if (isEnabled === this.voskConfig.usbDriverEnabled) return
    this.voskConfig.usbDriverEnabled = isEnabled
    await this.#reconfigureVOSK('changed enable usbandroid setting;')
  }

  /**
   * Sends the settings as they are now, not as they were when a change was reported. Clearing the
   * timer lets the next interactive change start a new one.
   */
  updateDSPPreferences(): void {
    this.#dspThrottle?.cancel()
    this.#dspThrottle = undefined
    const { core, playbackEngine } = this.#transport
    const settings = core.dspPresetsManager?.playbackSettingsNotifier.playbackSettings
    const text = settings && JSON.stringify(settings.encodeForPlaybackEngine())
    if (text === undefined || text === this.#sentSettings) return
    this.#sentSettings = text
    playbackEngine.setPlaybackSettings(text)
  }

  /**
   * A slider's changes are gathered: of changes at 0, 50 and 150 ms the first starts the timer,
   * the others find it running, and at 200 ms one text goes out with the latest values. A change
   * that isn't interactive is sent at once and cancels a waiting timer.
   */
  readonly onDspSettingsChange = (event: Event): void => {
    if (this.#transport.destroying) return
    const isInteractive = event instanceof DspSettingsChangeEvent && event.payload.priority === 'interactive'
    if (!isInteractive) this.updateDSPPreferences()
    else if (!this.#dspThrottle)
      this.#dspThrottle = clock.after(dspInterval, () => this.updateDSPPreferences())
  }

  /** Each change is carried out after the one before. */
  useNullOutput(output: VOSKNullOutput | undefined): void {
    // The output is set inside the chain, so that a change still under way doesn't get the next
    // one's output halfway. The `catch` keeps a failed change from stopping those queued after it.
    this.#nullOutputChain = this.#nullOutputChain
      .then(() => {
        this.voskConfig.nullOutput = output
        return this.#reconfigureVOSK('null output override changed')
      })
      .catch(error => Loggers.playback.severe('Null output reconfigure failed', error, stackOf(error)))
  }

  async #reconfigureVOSK(reason: string, { avoidResumingPlayback = false } = {}): Promise<void> {
    const { destroying, playQueue, playbackEngine, core } = this.#transport
    if (destroying) return
    const { usbDeviceName, dsdMode, usbDriverEnabled } = this.voskConfig
    // Goes out before `dsdMode` may become 'dop' below, so subscribers get the mode that held
    // until now.
    this.reconfigureEvent.trigger({
      usbDeviceName,
      dsdMode,
      usbDriverEnabled,
      usbDeviceUnplugged: avoidResumingPlayback,
    })
    transportLog.info(`!!!1 transport reconfigureVOSK reason:${reason}`)
    if (usbDriverEnabled && usbDeviceName !== undefined) {
      const device = AudioOutputDevice.fromEngine(await playbackEngine.getUSBDeviceInfo(usbDeviceName))
      // Makes one for a device that has none.
      core.dspPresetsManager?.getPresetFor(device)
      this.voskConfig.dsdMode = 'dop'
    }
    await playQueue.reconfigureVOSK(this.voskConfig, avoidResumingPlayback)
    this.#transport.wantFullAudioDeviceData()
  }

  // — What the engine says —

  readonly onStatusFeedback = (status: JsonObject): unknown => {
    transportLog.info(() => `status feedback event ${JSON.stringify(status)}`)
    const { core, interruptionManager } = this.#transport
    switch (status['id']) {
      case 'interruption':
        return interruptionManager.notifyInterruption(String(status['data']))
      case 'audio became noisy':
        return interruptionManager.notifyAudioBecameNoisy()
      case 'connectivity error':
        return core.connectivity.probeAfterFailure()
      case 'devcon':
        return DeveloperInfo.write(`pbe> ${status['msg']}`)
      case 'evbus':
        // The message is itself JSON text, a second layer inside the status.
        return this.#onEngineEvent(JSON.parse(String(status['msg'])))
      case 'usb event':
        return this.#onUsbEvent(status)
      case 'current device info':
        return this.#onCurrentDevice(status)
      case 'usbDeviceVolumeLevelTableChanged':
        return this.#onUsbVolumes(status['table'])
      default:
        return undefined
    }
  }

  #onEngineEvent(event: JsonObject): void {
    const { id, subject } = event
    if (id === 'vosk output formats') this.#transport.audioDeviceManager.notifyVoskFormatsResponse(event)
    else if (subject === 'mqa_usage') bus.emit(new Event('metering.mqa.core_decoder_usage', event))
    else bus.emit(new Event(`playback.engine.${subject}`, event))
  }

  #onCurrentDevice(report: JsonObject): void {
    let device: AudioOutputDevice
    try {
      device = AudioOutputDevice.fromEngine(report)
    } catch {
      return transportLog.severe(`malformed audio device info: ${JSON.stringify(report)}`)
    }
    // The named fields are taken out so that `extraData` is left without them.
    const { id, type, name, deviceId, alias, ...extraData } = report
    this.#transport.audioDeviceManager.notifyAudioDeviceChange(device, extraData)
  }

  #onUsbVolumes(table: unknown): void {
    transportLog.info(`usb volume device table update request: ${JSON.stringify(table)}`)
    const volumes = UsbVolumes.parse(table)
    // The conditions are checked when the timer fires, not now: a device unplugged within the 4
    // seconds leaves the stored table as it was.
    clock.after(usbVolumesStoredAfter, () => {
      if (this.#transport.destroying) return
      if (this.voskConfig.usbDeviceName === undefined)
        return transportLog.info('usb volume device table update rejected due to device disconnect')
      this.#transport.transportPreferences.usbDeviceVolumeLevelTableAndroid = volumes
      transportLog.info(`usb volume device table stored in preferences: ${JSON.stringify(volumes)}`)
    })
  }

  async #onUsbEvent(event: JsonObject): Promise<void> {
    const { voskConfig } = this
    const before = voskConfig.usbDeviceName
    // Taken before the calls below overwrite `#usbReady`; the comparison with the new value shows
    // the moment at which the device opens.
    const wasReady = this.#usbReady && before !== undefined
    transportLog.info(
      `usb update: ${JSON.stringify(event)}\n   current device: ${before} ready: ${this.#usbReady}`,
    )
    const statuses = new Map(Object.entries(UsbStatus.parse(event['status'] ?? {})))
    // A device that the report leaves out counts as missing. With 'a' chosen and open, { a:
    // 'missing', b: 'open' } clears the name and reconfigures without resuming playback; 'b' isn't
    // considered in this event, since a device is chosen only when there was none before.
    const isLost = before === undefined ? false : this.#checkUsbDevice(statuses.get(before) ?? 'missing')
    if (before === undefined && voskConfig.usbDriverEnabled) this.#chooseUsbDevice(statuses)
    const { usbDeviceName } = voskConfig
    transportLog.info(`   current device: ${usbDeviceName} ready: ${this.#usbReady}`)
    if (before !== undefined && usbDeviceName === undefined)
      await this.#reconfigureVOSK('switch from using usb to no usb', { avoidResumingPlayback: isLost })
    else if (usbDeviceName !== undefined && !wasReady && this.#usbReady)
      await this.#reconfigureVOSK('switch from not using usb to usb')
  }

  /** An open one or, when there is none, one that may yet be opened. */
  #chooseUsbDevice(statuses: ReadonlyMap<string, string>): void {
    // Gives the first device in the report with one of the wanted statuses; 'granted' and
    // 'requesting' rank the same.
    const find = (...wanted: string[]) => [...statuses].find(([, status]) => wanted.includes(status))?.[0]
    const open = find('open')
    this.#usbReady = open !== undefined
    this.voskConfig.usbDeviceName = open ?? find('granted', 'requesting')
  }

  /** True when the device has gone. */
  #checkUsbDevice(status: string): boolean {
    // An open device is ready only while the driver is enabled. With the driver off it is let go
    // but not lost, so no error is notified and playback may resume.
    this.#usbReady = this.voskConfig.usbDriverEnabled && status === 'open'
    // A device that waits to be opened keeps its name, so that a later 'open' is recognised as the
    // same device becoming ready.
    const mayBeOpened = status === 'granted' || status === 'requesting'
    if (!this.#usbReady && !mayBeOpened) this.voskConfig.usbDeviceName = undefined
    const isLost = status === 'missing' || status === 'error'
    if (isLost) this.#transport.playQueue.notifyDevError(TransportError.usbDriverErrorOpeningDevice)
    return isLost
  }
}
