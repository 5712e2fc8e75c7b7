/*
 * Carries requests to the phone's playback plugin over a method channel and turns the plugin's own
 * calls into `PlatformNotices`. `initialise` has to come first: it keeps the notices and the
 * logger that the other methods share, gets the device's id and the engine's files, and only then
 * registers the handler and asks for the current output. What comes in passes a zod schema before
 * a notice is told of it. Until the notices are set, what would be told is dropped.
 */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import * as z from 'zod'
import { delay } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { orNone, wholeNumber } from '#common/json_records.ts'
import { MissingPluginException } from '#platform/channels/method_channel.ts'
import { directories, writeWholeFile } from '#platform/files/files.ts'
import { phone } from '#platform/phone.ts'
import { PlatformException } from '#platform/platform_exception.ts'
import type { ChannelCall } from '#platform/playback_engine/engine_channel.ts'
import type { Logger } from '#src/logging/logger.ts'
import { prepareStreamCacheDir } from './stream_cache_dir.ts'

const pbeVersions = ['dsp'] as const
export type PBEVersion = (typeof pbeVersions)[number]

/** There is no other version any more, so that every other text means this one too. */
export const pbeVersionFromId = (id?: string): PBEVersion =>
  pbeVersions.find(version => version === id?.toLowerCase()) ?? 'dsp'

export type StringMap = Readonly<Record<string, string>>

/** Who hears of what the phone tells. */
export interface PlatformNotices {
  becameNoisy(): void
  audioOutputChanged(device: StringMap): void
  interruption(text: string): void
  /** From the system's media notification. */
  notificationSeek(position: number): void
  /** Permissions by the devices' names, unless one is just being asked for; and the devices' ids by their names. */
  usbUpdate(permissions: StringMap | undefined, ids: StringMap): void
  volumeChanged(volume: number, muted: boolean): void
}

const stringMap = z.record(z.string(), z.string())
const outputFacts = orNone(z.record(z.string(), orNone(z.string())))
const volumeChange = z.object({ volume: z.number(), muted: z.boolean() })
const usbUpdate = z.object({ devicesPermissionStatus: stringMap, devicesIDs: stringMap })
const logTrace = z.object({ level: z.string(), tag: z.string(), message: z.string() })
const seekWish = z.object({ position: wholeNumber })

const levelOf: Readonly<Record<string, 'fine' | 'info' | 'warning' | 'severe'>> = {
  D: 'fine',
  I: 'info',
  W: 'warning',
  E: 'severe',
}

/** What the engine needs of the phone itself. */
export class PlatformWrapper {
  readonly platform = 'android'
  readonly logLevel = 0
  readonly pbeVersion = pbeVersionFromId()
  /** None when the phone gives none; there can be no engine then. */
  deviceId: string | undefined
  pathCACert = ''
  pathTarnAudioResources = ''
  /** Of the engine's stream cache. */
  appDataDir = ''
  #isInitialised = false
  #isUsbAudioEnabled = false
  #notices: PlatformNotices | undefined
  #logger: Logger | undefined

  /**
   * A later call only swaps the notices and the logger, once an earlier one has got through.
   */
  async initialise(notices: PlatformNotices, logger: Logger): Promise<void> {
    this.#notices = notices
    this.#logger = logger
    if (this.#isInitialised) return
    this.deviceId = await phone.device.id()
    this.pathCACert = await installFile('cacert.pem')
    this.pathTarnAudioResources = await installFile('Tarn.Audio.resource')
    this.appDataDir = await prepareStreamCacheDir(directories.cache, directories.support, error =>
      logger.warning(`could not delete the old stream cache: ${error}`),
    )
    // Set only after the id, the files and the cache directory are there, so a failure in one of
    // those steps leaves the next call to start over. The handler follows, so that the phone's
    // calls find the paths filled in.
    this.#isInitialised = true
    phone.playbackEngine.channel.setHandler(this.nativeCallbackHandler)
    await this.detectCurrentAudioDevice()
  }

  /** The phone isn't always ready to switch its USB audio, so this tries for a second. */
  async setConfigOption(_name: string, value: boolean): Promise<void> {
    // Ten attempts with 100 ms after each failed one. Only a `PlatformException` is worth another
    // try; a different error goes to the caller at once, and running out of attempts is logged,
    // not thrown.
    for (let attempt = 0; attempt < 10; attempt++) {
      try {
        await this.#invoke('configureUSBAudio', { enable: value })
      } catch (error) {
        if (!(error instanceof PlatformException)) throw error
        await delay(100)
        continue
      }
      // Looks for devices only on the step from off to on; enabling it twice in a row asks for
      // permission once. Nothing waits for these three calls, so the option counts as set whatever
      // becomes of them.
      if (value && !this.#isUsbAudioEnabled) {
        for (const method of ['detectUSBAudioDevices', 'requestUSBAudioPermission', 'logUSBDevices'])
          unawaited(this.#invoke(method), method)
      }
      this.#isUsbAudioEnabled = value
      return
    }
    this.#logger?.severe(`error configuring usb audio usage to ${value}`)
  }

  async getDeviceInformation(deviceName: string): Promise<Record<string, string>> {
    this.#logger?.info(`getDeviceInformation(${deviceName})`)
    // No answer gives an empty record, while a value that isn't a string makes the parse throw.
    return stringMap.parse(
      (await this.#invoke('getUSBAudioDeviceInformation', { devName: deviceName })) ?? {},
    )
  }

  /** Gives a file descriptor, negative when the device can't be opened. */
  async openUSBAudioDevice(deviceName: string): Promise<number> {
    return z.int().parse(await this.#invoke('openUSBDevice', { devName: deviceName }))
  }

  async setVolume(fraction: number): Promise<void> {
    await this.#invoke('setVolume', { volume: fraction })
  }

  async detectCurrentAudioDevice(): Promise<void> {
    // Up to twenty questions 200 ms apart, so about four seconds, for a phone that answers without
    // a device id. A failed call or an answer of the wrong shape ends the search at once. Either
    // way nothing is thrown and no output is told.
    for (let attempt = 0; attempt < 20; attempt++) {
      let device: z.infer<typeof outputFacts>
      try {
        device = outputFacts.parse(await this.#invoke('getCurrentAudioOutputDevice'))
      } catch (error) {
        this.#logger?.fine(
          error instanceof MissingPluginException
            ? 'Plugin not loaded (or handler not defined) on call to getCurrentAudioOutputDevice'
            : `getCurrentAudioOutputDevice failed: ${error}`,
        )
        return
      }
      if (device?.['deviceId'] !== undefined) return this.notifyCurrentAudioOutputChange(device)
      this.#logger?.fine('error getting current audio output; retrying')
      await delay(200)
    }
  }

  notifyCurrentAudioOutputChange(device: Readonly<Record<string, string | undefined>> | undefined): void {
    this.#logger?.info(`current audio output: ${JSON.stringify(device)}`)
    if (!this.#notices) return
    // A `deviceId` that is there but undefined isn't the same as none at all: `{ deviceId:
    // undefined, name: 'x' }` is discarded, while `{ name: 'x' }` goes on to the notices.
    if (device && 'deviceId' in device && device['deviceId'] === undefined) {
      this.#logger?.fine(
        `!!!3 missing audio output info: ${JSON.stringify(device)}; discarding audio output device notification`,
      )
      return
    }
    const known = Object.entries(device ?? {}).filter(([, value]) => value !== undefined)
    // The fixed id comes first in the object, so an `id` among the device's own facts would
    // replace it. With no device the notice holds the fixed id alone.
    this.#notices.audioOutputChanged({ id: 'current device info', ...Object.fromEntries(known) })
  }

  /** A car that leaves takes the sound elsewhere. */
  notifyCarConnectionStatus(isConnected: boolean): void {
    if (!isConnected) unawaited(this.detectCurrentAudioDevice(), 'Detecting the audio output')
  }

  /**
   * An arrow function in a field, because `setHandler` gets it without its object and `this` must
   * still be the wrapper. Only a `PlatformException` ends here as a log entry; arguments that fail
   * their schema make the handler reject.
   */
  readonly nativeCallbackHandler = async (call: ChannelCall): Promise<void> => {
    try {
      await this.#handle(call)
    } catch (error) {
      if (!(error instanceof PlatformException)) throw error
      this.#logger?.severe(`exception on handler for native pbe plugin methods: ${error}`)
    }
  }

  /**
   * A method that isn't listed does nothing and answers like the rest. The arguments are parsed
   * inside each case, because their shape depends on the method.
   */
  async #handle({ method, arguments: args }: ChannelCall): Promise<void> {
    switch (method) {
      case 'onVolumeChanged': {
        const { volume, muted } = volumeChange.parse(args)
        return this.#notices?.volumeChanged(volume, muted)
      }
      case 'onUsbAudioDeviceUpdate':
        return this.#handleUsbUpdate(usbUpdate.parse(args))
      case 'onLogTrace':
        return this.#logTrace(logTrace.parse(args))
      case 'onAudioOutputDeviceChange':
        return this.notifyCurrentAudioOutputChange(outputFacts.parse(args))
      case 'onAudioBecameNoisy':
        this.#logger?.info('audio became noisy')
        return this.#notices?.becameNoisy()
      case 'onInterruption':
        return this.#notices?.interruption(z.string().parse(args))
      case 'onSeekFromNotification':
        return this.#notices?.notificationSeek(seekWish.parse(args).position)
      case 'onIosLogTrace':
        this.#logger?.info(`!!!3 ios: ${args}`)
    }
  }

  /** Asks for permission before it opens anything; what waits for the user isn't told as the devices' state. */
  async #handleUsbUpdate({ devicesPermissionStatus, devicesIDs }: z.infer<typeof usbUpdate>): Promise<void> {
    // The log call also serves as a test of the plugin: when it fails with a `PlatformException`,
    // the whole update is dropped.
    if (!(await this.#tryInvoke('logUSBDevices')) || !this.#notices) return
    // Takes the last name with that status: of `{ a: 'no', b: 'no' }` it gives 'b'.
    const lastWith = (wanted: string) =>
      Object.entries(devicesPermissionStatus).findLast(([, status]) => status === wanted)?.[0]
    const toRequest = lastWith('no')
    const toOpen = lastWith('granted')
    const isWaiting = toRequest !== undefined || toOpen !== undefined
    // A single 'no' or 'granted' withholds all the permissions of this update, but the ids are
    // told regardless.
    this.#notices.usbUpdate(isWaiting ? undefined : devicesPermissionStatus, devicesIDs)
    if (!isWaiting) return
    await delay(250)
    // One step for each update, and asking comes before opening: with `{ a: 'no', b: 'granted' }`
    // the phone asks for 'a', and 'b' isn't opened this time.
    if (toRequest !== undefined) await this.#tryInvoke('requestUSBAudioPermission', { devName: toRequest })
    else if (toOpen !== undefined) unawaited(this.openUSBAudioDevice(toOpen), `Opening ${toOpen}`)
  }

  /**
   * Tells a refusal by the phone, which gives false, from other errors, which are thrown on.
   */
  async #tryInvoke(method: string, args?: unknown): Promise<boolean> {
    try {
      await this.#invoke(method, args)
      return true
    } catch (error) {
      if (!(error instanceof PlatformException)) throw error
      this.#logger?.warning(`exception calling ${method} from method channel handler: ${error}`)
      return false
    }
  }

  #logTrace({ level, tag, message }: z.infer<typeof logTrace>): void {
    const text = `[android ${tag}] ${message}`
    // A letter that isn't in the table is logged as 'fine'.
    if (this.#logger) this.#logger[levelOf[level] ?? 'fine'](text)
    else console.warn(`${level} ${text} WARNING: logger not initialized`)
  }

  #invoke(method: string, args?: unknown): Promise<unknown> {
    return phone.playbackEngine.channel.invoke(method, args)
  }
}

/**
 * Puts a file that comes with the engine where the engine can read it, and gives its path. On a full disk, that of an
 * earlier start has to do.
 */
async function installFile(name: string): Promise<string> {
  const path = join(directories.support, name)
  try {
    await writeWholeFile(path, await phone.playbackEngine.asset(`packages/playbackengine/assets/${name}`))
  } catch (error) {
    // An asset that can't be read is forgiven like a failed write, as long as some file of that
    // name is there. Without one, `initialise` fails.
    if (!existsSync(path)) throw error
  }
  return path
}
