/*
 * Switches log keeping and support uploads on and off as remotely set values and app events
 * demand. `init` hooks up the bus and applies the current values once; later updates run the same
 * pass, which starts or stops the log writer and the push client. An upload needs the writer, so
 * with recording off it is declined, whether the user or support asked for it. Starting and
 * stopping overlap freely, so fields are set or cleared before an await and compared again after
 * it.
 */
import { join } from 'node:path'
import { ValueNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { directories } from '#platform/files/files.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import { isMainThread } from '#platform/threads/shared_memory.ts'
import { Bits } from '#src/bits/bits.ts'
import { isAllowedUploadDestination } from '#src/connectivity/services/upload_slot.ts'
import type { TarnAccount } from '#src/connectivity/session/tarn_account.ts'
import { ClientInfo } from '#src/environment/client_info.ts'
import { bus, type Event, type EventHandler } from '#src/events/event_bus.ts'
import { Logger } from '#src/logging/logger.ts'
import { Logging } from '#src/logging/logging.ts'
import { localDiskLogLevel } from '#src/logging/logging_category.ts'
import { getDeviceIdFromAppInstallId } from '#src/messaging/device.ts'
import { registerWithDeviceMap } from './device_map.ts'
import { LogFileWriter } from './log_file_writer.ts'
import type { TextEntry } from './support_archive.ts'
import {
  type SupportPackageNaming,
  SupportUploadException,
  sweepStaleSupportTempFiles,
  uploadSupportPackage,
} from './support_package.ts'
import { SupportPushClient } from './support_push_client.ts'

const uploadBit = 'tarnmobile.logging.local_disk.upload'
const logger = Logger.named('Support Logs')

interface PackageOptions {
  readonly extraTextEntries?: readonly TextEntry[]
  readonly naming?: SupportPackageNaming
}

/**
 * Keeps the log in files while the maker wants them, and sends them to the maker's support when that or the user asks for
 * it. For the main thread alone: other threads' lines come there too.
 */
export class SupportLogsImpl {
  /** True while logs are being sent. */
  readonly uploadInProgress = new ValueNotifier(false)
  /**
   * Set before its files are open, which is the time `recording` calls 'starting'. The object also
   * serves as a token: a start that finds another value here after waiting knows that it was
   * called off.
   */
  #writer: LogFileWriter | undefined
  /**
   * Settles when the starts and stops asked for so far have settled, whether or not they
   * succeeded.
   */
  #starting: Promise<unknown> | undefined
  /**
   * Stays set while the app is paused, merely stopped, so that 'resumed' can start the same client
   * again.
   */
  #pushClient: SupportPushClient | undefined
  /**
   * The account of the latest login, kept even while remote upload is off, so that switching it on
   * later can register at once.
   */
  #userId: string | undefined
  /** The account under which support can find this phone. */
  #registeredUserId: string | undefined
  /**
   * Lets one registration loop run at a time. A call that is turned away loses nothing, since the
   * running loop notices a changed account by itself.
   */
  #isRegistering = false
  /**
   * The one sweep of this run, shared by log keeping and remote upload, whichever comes first.
   */
  #sweep: Promise<void> | undefined

  get isRemoteUploadEnabled(): boolean {
    // Compares with `true`, so a value that is missing or of another type counts as off.
    return Bits.get(`${uploadBit}.enabled`).value === true
  }

  /** Whether the user is offered to send logs. */
  get isUploadByUserEnabled(): boolean {
    return Bits.get(`${uploadBit}.by_user.enabled`).value === true
  }

  /** Whether log files are being kept; `failed` when one could not be written, which ends it until it is switched on anew. */
  get recording(): 'off' | 'starting' | 'on' | 'failed' {
    if (!this.#writer) return 'off'
    // Checked before `isOpen`, so that a writer which has ended is reported as failed and not as
    // starting.
    if (this.#writer.hasEnded) return 'failed'
    return this.#writer.isOpen ? 'on' : 'starting'
  }

  get logDirectory(): string {
    return join(directories.support, 'logs')
  }

  /** Follows the remotely set values from now on. */
  init(): void {
    if (!isMainThread) return
    hearOnce('bits.updated', this.#applyBits)
    hearOnce('MusicAppSharedEvent.appLifecycleChanged', this.#onLifecycle)
    // Stands for a group of event types, so the handler tells them apart by `type`.
    hearOnce('ConnectionEvent.', this.#onConnection)
    this.#applyBits()
  }

  /** Resolves when what was logged so far is in the files. */
  readonly flush = async (): Promise<void> => {
    // Waits for a start under way first, and reads the writer only then: it may have been replaced
    // or removed meanwhile.
    await this.#starting
    await this.#writer?.flush()
  }

  /** Sends the logs to an address of the maker's support. False when they didn't go. */
  uploadTo(address: URL, options?: PackageOptions): Promise<boolean> {
    return this.uploadToResolvedUrl(async () => address, options)
  }

  /** `resolve` is asked for the address only when there is something to send. */
  async uploadToResolvedUrl(
    resolve: () => Promise<URL | undefined>,
    { extraTextEntries = [], naming = 'timestamped' }: PackageOptions = {},
  ): Promise<boolean> {
    const ignore = (why: string) => {
      logger.warning(`ignoring support upload request: ${why}`)
      return false
    }
    // Held for the whole upload, because the field may be cleared during the awaits below when
    // recording is switched off.
    const writer = this.#writer
    if (!writer) return ignore('log recording is off')
    if (this.uploadInProgress.value) return ignore('one already in progress')
    // No await lies between the check above and this line, so two calls can't both get through.
    this.uploadInProgress.value = true
    try {
      const deviceId = await this.#deviceId()
      if (deviceId === undefined) return ignore('no app install id')
      const uploadUrl = await resolve()
      // Having no address is an answer and not a fault, so no warning is logged.
      if (!uploadUrl) return false
      // The address may have come in a push message, so it is checked before anything is packed or
      // sent.
      if (!isAllowedUploadDestination(uploadUrl)) return ignore('its destination is outside the allowlist')
      await uploadSupportPackage({ deviceId, uploadUrl, extraTextEntries, naming, writer })
      return true
    } catch (error) {
      // `from` reduces a foreign error to its name, so its message stays out of the log. Failures
      // of `resolve` end here as well, and the caller just gets false.
      logger.severe(`support ${SupportUploadException.from(error).message}`)
      return false
    } finally {
      this.uploadInProgress.value = false
    }
  }

  /**
   * A field and not a method, like the two handlers below: the bus needs the same function object
   * for removing as for adding, and `this` stays bound.
   */
  readonly #applyBits = (): void => {
    const logging = localDiskLogLevel() ? this.#startLocalLogging() : this.#stopLocalLogging()
    unawaited(logging, 'keeping log files')
    // Adds this change to those still running, so `flush` waits for them all. `allSettled` doesn't
    // reject, so a failed start doesn't make `flush` fail.
    this.#starting = Promise.allSettled([this.#starting, logging])
    const upload = this.isRemoteUploadEnabled ? this.#startRemoteUpload() : this.#stopRemoteUpload()
    unawaited(upload, 'waiting for support')
  }

  readonly #onLifecycle = ({ payload }: Event<LifecycleState>): void => {
    if (payload === 'resumed') {
      // Does nothing when the client is running, as after a mere 'inactive', which writes the
      // files but leaves the connection open.
      this.#pushClient?.start()
      unawaited(this.#registerIfNeeded(), 'registering for support')
    }
    if (payload === 'paused' || payload === 'inactive') unawaited(this.flush(), 'writing log files')
    if (payload === 'paused' && this.#pushClient)
      unawaited(this.#pushClient.stop(), 'closing the support connection')
  }

  readonly #onConnection = ({ type, payload }: Event<TarnAccount>): void => {
    if (type === 'ConnectionEvent.loggedIn') {
      this.#userId = payload.userId
      unawaited(this.#registerIfNeeded(), 'registering for support')
    } else if (type === 'ConnectionEvent.clearAccountData') {
      // Clearing both makes the next login register again, even of the same account. A
      // registration still under way then finds another user id and doesn't record its outcome.
      this.#userId = undefined
      this.#registeredUserId = undefined
    }
  }

  async #startLocalLogging(): Promise<void> {
    // A writer that has failed also counts here, so further updates don't replace it. Only
    // switching off clears it.
    if (this.#writer) return
    const writer = new LogFileWriter()
    this.#writer = writer
    await this.#sweepOnce()
    // Recording was switched off during the sweep, and perhaps on again with another writer.
    // Opening this one would leave files open that nobody disposes of.
    if (writer !== this.#writer) return
    await writer.start(this.logDirectory)
    Logging.fileSink = writer
    logger.info('support log files enabled')
  }

  async #stopLocalLogging(): Promise<void> {
    const writer = this.#writer
    if (!writer) return
    // Cleared before the wait, so that a start arriving during `dispose` makes a new writer and
    // doesn't take this one for running.
    this.#writer = undefined
    await writer.dispose()
    logger.info('support log files disabled')
  }

  async #startRemoteUpload(): Promise<void> {
    if (this.#pushClient) return
    // The client is made only after this, so a package packed for a pushed request can't be among
    // the files being swept.
    await this.#sweepOnce()
    const deviceId = await this.#deviceId()
    if (deviceId === undefined)
      return logger.warning('no app install id: support upload requests cannot arrive')
    // Asked again because of the two awaits above. When two updates come in quick succession, both
    // pass the first check; the one that gets here second finds the client and leaves.
    if (!this.isRemoteUploadEnabled || this.#pushClient) return
    this.#pushClient = new SupportPushClient(deviceId, address => this.uploadTo(address))
    this.#pushClient.start()
    await this.#registerIfNeeded()
  }

  async #stopRemoteUpload(): Promise<void> {
    const client = this.#pushClient
    // Forgotten even when there is no client, so that switching on again registers anew.
    this.#registeredUserId = undefined
    if (!client) return
    this.#pushClient = undefined
    await client.stop()
    logger.info('support remote upload disabled')
  }

  async #registerIfNeeded(): Promise<void> {
    // Suppose user A is being registered when B logs in. B's call returns here; A's call then sees
    // that the user id has changed, goes round again and registers B.
    if (this.#isRegistering) return
    this.#isRegistering = true
    try {
      while (this.isRemoteUploadEnabled && this.#registeredUserId === undefined) {
        const userId = this.#userId
        const deviceId = await this.#deviceId()
        // Either may turn up later; a login or a return to the app calls this method again.
        if (deviceId === undefined || userId === undefined) return
        const isRegistered = await registerWithDeviceMap(deviceId, userId)
        if (userId !== this.#userId) continue
        // Remote upload may have been switched off during the request, and then nothing is
        // recorded. A refused registration isn't repeated here either, but at the next login or
        // resume.
        if (isRegistered && this.isRemoteUploadEnabled) this.#registeredUserId = userId
        return
      }
    } finally {
      // Also runs when the request throws; otherwise no later call could register.
      this.#isRegistering = false
    }
  }

  async #deviceId(): Promise<string | undefined> {
    const installId = await ClientInfo.appInstallId()
    return installId === undefined ? undefined : getDeviceIdFromAppInstallId(installId)
  }

  #sweepOnce(): Promise<void> {
    // Stores the promise and not its outcome, so a second caller during the sweep waits for the
    // same one.
    this.#sweep ??= sweepStaleSupportTempFiles()
    return this.#sweep
  }
}

/** However often it is asked for. */
function hearOnce<P>(prefix: string, handler: EventHandler<P>): void {
  // Removing first keeps a second `init` from having each event handled twice.
  bus.removeEventHandler(prefix, handler)
  bus.addEventHandler(prefix, handler)
}

export const SupportLogs = new SupportLogsImpl()
