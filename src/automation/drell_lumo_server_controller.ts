/*
 * Starts, replaces and stops the automation server so that it matches the stored settings and the
 * access that the phone has. Setters, changed bits and a return to the foreground all lead to
 * evaluate, which reads what is wanted, compares it with what is published and restarts the server
 * only where they differ. Whatever changes the server waits its turn in one queue. The outcome
 * shows in the notifiers, which work until detach disposes them.
 */
import { ValueNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { oneByOne } from '#common/one_by_one.ts'
import { phone } from '#platform/phone.ts'
import { Bits } from '#src/bits/bits.ts'
import { drellLumoAutomationActive } from '#src/environment/automation_active.ts'
import { bus } from '#src/events/event_bus.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import type { ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { type AccessFacts, type DrellLumoServerAccess, drellLumoServerAccess } from './drell_lumo_launch.ts'
import {
  type DrellLumoBind,
  DrellLumoServerSettings,
  hosts,
  isAcceptableDrellLumoToken,
} from './drell_lumo_settings.ts'
import type { DrellLumoSettingsStore } from './drell_lumo_settings_store.ts'
import type { DrellLumoAudioRoute } from './mounts/drell_lumo_audio_route.ts'
import type { DrellLumoNetwork } from './mounts/drell_lumo_network.ts'
import { DrellLumoPlaybackRecorder } from './mounts/drell_lumo_playback_recorder.ts'
import { DrellLumoSyncRecorder } from './mounts/drell_lumo_sync_recorder.ts'
import { ScreenMount } from './screen_mount.ts'
import { DrellLumoServer } from './server/drell_lumo_server.ts'
import type { DrellLumoRouteMount } from './server/route.ts'

const logger = Logger.named('drell_lumo')

interface ControlledPhone {
  readonly store: DrellLumoSettingsStore
  readonly tree: ScreenTree
  /** Only in builds that can pretend one. */
  readonly network?: DrellLumoNetwork | undefined
  readonly audioRoute?: DrellLumoAudioRoute
  readonly isTestDevice?: boolean
  readonly accessFor?: (facts: AccessFacts) => DrellLumoServerAccess
}

/** Has the automation server listen as its settings say, while the maker allows it. */
export class DrellLumoServerController {
  /** The one that settings pages change; none while the application has no automation server. */
  static readonly current = new ValueNotifier<DrellLumoServerController | undefined>(undefined)

  readonly store: DrellLumoSettingsStore
  /** Made anew after every evaluation. */
  readonly settingsNotifier: ValueNotifier<DrellLumoServerSettings>
  /** Those that the server listens with; none while it doesn't. */
  readonly publishedSettings = new ValueNotifier<DrellLumoServerSettings | undefined>(undefined)
  /** Grows when the application has come back to the foreground and the server is well again. */
  readonly recheckCount = new ValueNotifier(0)
  readonly #tree: ScreenTree
  readonly #testMounts: readonly DrellLumoRouteMount[]
  readonly #isTestDevice: boolean
  readonly #accessFor: (facts: AccessFacts) => DrellLumoServerAccess
  /**
   * Start and stop run only in turns of this queue, so no two changes of #server overlap.
   */
  readonly #inTurn = oneByOne()
  /**
   * The last evaluation's finding: the warning comes only when it turns from false to true.
   */
  #isTokenMissing = false
  #server: DrellLumoServer | undefined
  /**
   * Set once and never cleared: later calls of detach get the same promise, and evaluations give
   * up.
   */
  #detaching: Promise<void> | undefined

  constructor({
    store,
    tree,
    network,
    audioRoute,
    isTestDevice = false,
    accessFor = drellLumoServerAccess,
  }: ControlledPhone) {
    this.store = store
    this.#isTestDevice = isTestDevice
    this.#accessFor = accessFor
    this.settingsNotifier = new ValueNotifier(store.read())
    this.#tree = tree
    const recorders = [new DrellLumoPlaybackRecorder(), new DrellLumoSyncRecorder()]
    this.#testMounts = [...recorders, audioRoute, network].filter(mount => mount !== undefined)
  }

  /** Where the server listens, also when it was free to choose. */
  get port(): number | undefined {
    return this.#server?.address?.port
  }

  /**
   * Listens for changes before the first evaluation, so a change made while it runs queues another
   * one.
   */
  async attach(): Promise<void> {
    DrellLumoServerController.current.value = this
    bus.addEventHandler('bits.updated', this.#onBits)
    phone.lifecycle.state.addListener(this.#onLifecycle)
    await this.evaluate()
  }

  /** Ends the server, for good. */
  detach(): Promise<void> {
    this.#detaching ??= this.#detach()
    return this.#detaching
  }

  async #detach(): Promise<void> {
    const { current } = DrellLumoServerController
    // Another controller may have attached since, and stays the current one.
    if (current.value === this) current.value = undefined
    bus.removeEventHandler('bits.updated', this.#onBits)
    phone.lifecycle.state.removeListener(this.#onLifecycle)
    // Waits its turn behind an evaluation that is under way, so a server which that one still
    // starts is stopped too.
    await this.#inTurn(() => this.#stop())
    // Cleared before disposal, while listeners can still hear it.
    this.publishedSettings.value = undefined
    for (const notifier of [this.settingsNotifier, this.publishedSettings, this.recheckCount])
      notifier.dispose()
  }

  // Each stores a value, calls `onPersisted`, and resolves when the server goes by it.

  setEnabled(value: boolean, onPersisted: () => void): Promise<void> {
    return this.#keep(this.store.setStoredEnabled(value), onPersisted)
  }

  setPort(value: number, onPersisted: () => void): Promise<void> {
    return this.#keep(this.store.setStoredPort(value), onPersisted)
  }

  async setToken(value: string, onPersisted: () => void): Promise<void> {
    // Whoever logs the error must not log the token.
    if (!isAcceptableDrellLumoToken(value))
      throw new RangeError('must be at least 32 non-whitespace characters')
    await this.#keep(this.store.setStoredToken(value.trim()), onPersisted)
  }

  setBind(value: DrellLumoBind, onPersisted: () => void): Promise<void> {
    return this.#keep(this.store.setStoredBind(value), onPersisted)
  }

  /**
   * The write comes first, since the evaluation reads the store; if it fails, onPersisted isn't
   * called and no evaluation follows.
   */
  async #keep(written: Promise<void>, onPersisted: () => void): Promise<void> {
    await written
    onPersisted()
    await this.evaluate()
  }

  /** Has the server go by the settings. */
  evaluate(): Promise<void> {
    return this.#inTurn(async () => {
      // Stands before the try, since its finally would set a notifier that #detach disposes.
      if (this.#detaching) return
      try {
        await this.#goBy(await this.#readWanted())
      } finally {
        // Read again because the evaluation may have stored a new token; done after a failure too.
        this.settingsNotifier.value = this.store.read()
      }
    })
  }

  /** What the server should listen with; none when it should not. */
  async #readWanted(): Promise<DrellLumoServerSettings | undefined> {
    const settings = this.store.read()
    const { enabled, port, carPort } = settings
    const access = this.#accessFor({
      devModalEnabled: Bits.get('tarnmobile.dev_modal.enabled').getBool(false),
      enabled,
      enabledByDefault: this.store.enabledByDefault,
      isTestDevice: this.#isTestDevice,
    })
    const isTokenMissing = access === 'loopbackWithLaunchToken' && !settings.isDefineOverridden('token')
    if (isTokenMissing && !this.#isTokenMissing)
      logger.warning(
        'Drell Lumo server not started: a test-device build needs a token from a define or launch extra',
      )
    this.#isTokenMissing = isTokenMissing
    if (access === 'closed' || isTokenMissing) return undefined
    // Reached only when a server may run, so while access is closed no token is made. An empty one
    // is replaced and stored here.
    const token = settings.token || (await this.store.generateAndPersistToken())
    // Port 0 can't clash, as it only asks the system for a free port.
    if (port !== 0 && port === carPort) {
      logger.severe(`Drell Lumo server not started: port ${port} is the car-screen server port`)
      return undefined
    }
    // Access for loopback goes over the settings: a stored 'lan' holds only with 'anyBind'.
    const bind = access === 'anyBind' ? settings.bind : 'loopback'
    return new DrellLumoServerSettings({ ...settings, token, bind })
  }

  async #goBy(wanted: DrellLumoServerSettings | undefined): Promise<void> {
    const published = this.publishedSettings
    const isListening = this.#server?.address !== undefined
    const fields = ['port', 'token', 'bind'] as const
    // Only these three fields call for a new server. A wanted port 0 equals the published 0, so
    // the port that the system chose is kept.
    if (!isListening || !fields.every(field => wanted?.[field] === published.value?.[field])) {
      await this.#stop()
      if (wanted) await this.#start(wanted)
    }
    // Undefined when the start failed or nothing is wanted. A difference outside the three fields
    // is published without a restart.
    const running = this.#server && wanted
    if (!running?.equals(published.value)) published.value = running
  }

  async #start({ token, port, bind }: DrellLumoServerSettings): Promise<void> {
    const server = new DrellLumoServer({ token, mounts: [new ScreenMount(this.#tree), ...this.#testMounts] })
    try {
      await server.start(port, hosts[bind])
    } catch (error) {
      logger.severe('Drell Lumo server failed to start', error, stackOf(error))
      // Leaves #server undefined, so the next evaluation tries again.
      return
    }
    // Must be set before the log line, whose port comes from it.
    this.#server = server
    drellLumoAutomationActive.value = true
    logger.info(`Drell Lumo server listening on ${bind}:${this.port}`)
  }

  async #stop(): Promise<void> {
    const server = this.#server
    if (!server) return
    // Forgotten before the wait, so the controller counts as stopped even when server.stop fails.
    this.#server = undefined
    drellLumoAutomationActive.value = false
    await server.stop()
  }

  readonly #onBits = () => this.evaluate()

  readonly #onLifecycle = (): void => {
    if (phone.lifecycle.state.value === 'resumed')
      unawaited(this.#recheck(), 'Drell Lumo server rebind on resume')
  }

  async #recheck(): Promise<void> {
    try {
      await this.#inTurn(async () => {
        // Without a server there is nothing to test; the evaluation below tries to start one, for
        // instance after its port was taken.
        if (!this.#server || (await this.#server.acceptsConnections())) return
        logger.warning('Drell Lumo server socket stopped accepting connections')
        await this.#stop()
      })
      // evaluate takes a turn of its own, so it is called only once the one above has ended.
      await this.evaluate()
    } finally {
      // Counts after a failure too, so the server for the car's screen is ended either way.
      this.recheckCount.value++
    }
  }
}
