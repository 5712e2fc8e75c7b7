/*
 * Runs one start of the connectivity, from parts already built to a root that can take requests.
 * The constructor makes the controller and the session, which can be shown at once, and sets off
 * the start in the background. Lifecycle, music and car reach the controller through the app
 * input, the network through its own input. The start first waits for car and network, then for
 * the session's key and the stored binding, and only then makes the gate and the bridge and lets
 * workers in. A failure stops everything made here before `started` rejects.
 */
import { Subscription } from 'rxjs'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import { CarFeed } from '#src/connectivity/car/car_feed.ts'
import { AppInput } from '#src/connectivity/network/app_input.ts'
import type { ServerBinding } from '#src/connectivity/network/binding/server_binding.ts'
import { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import { EpochCounter } from '#src/connectivity/network/epochs.ts'
import type { NetworkType } from '#src/connectivity/network/facts.ts'
import { RequestGate } from '#src/connectivity/network/gate/request_gate.ts'
import { sessionAccountOf } from '#src/connectivity/session/protocol/auth_records.ts'
import { renewsRunOutKey, SessionCubit } from '#src/connectivity/session/session_cubit.ts'
import type { TarnAccount } from '#src/connectivity/session/tarn_account.ts'
import { waitForState } from '#src/connectivity/timing/wait_for_state.ts'
import { IsolateRequestBridge } from '#src/connectivity/workers/isolate_request_bridge.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import type { ConnectivityParts } from './connectivity_parts.ts'
import { ConnectivityRoot } from './connectivity_root.ts'
import { OsConnectivityInput } from './os_connectivity_input.ts'
import { StoredFacts } from './stored_facts.ts'
import { readOr } from './stored_values.ts'

/** How long the start waits for the car, the network and the session's key, each. */
const patience = 10_000

const logger = Logger.named('Connectivity.root')

interface StoredBindings {
  readonly binding: ServerBinding | undefined
  /** As an older version has stored it, without endpoints. */
  readonly legacy: ServerBinding | undefined
}

/** What the first facts are made of, before anything runs. */
export interface StartReads extends StoredBindings {
  readonly account: TarnAccount | undefined
  readonly network: NetworkType | undefined
}

/** One start of the connectivity, which goes on in the background: what is known is there at once. */
export class ConnectivityRootStart {
  readonly controller: ConnectivityCubit
  readonly session: SessionCubit
  readonly carFeed: CarFeed
  /**
   * Read once, on construction; `#load` awaits this same promise instead of reading again.
   */
  readonly storedBindings: Promise<StoredBindings>
  /** Fails with the start, and then all this has ended. */
  readonly started: Promise<ConnectivityRoot>

  readonly #parts: ConnectivityParts
  /**
   * One counter for the controller, the gate and the bridge, so that all three speak of the same
   * epochs.
   */
  readonly #epochs = new EpochCounter()
  readonly #storedFacts: StoredFacts
  readonly #osInput: OsConnectivityInput
  readonly #appInput: AppInput
  /**
   * Undefined until `#makeRoot`, so a start that fails earlier has none to close.
   */
  #bridge: IsolateRequestBridge | undefined
  readonly #subscriptions = new Subscription()

  constructor(parts: ConnectivityParts) {
    const { protocol, keys, policy, transport, lastSuccess, stored } = parts
    const { bindings, bindingWriter, network } = parts.dependencies
    this.#parts = parts
    this.session = new SessionCubit(protocol, keys, policy)
    this.controller = new ConnectivityCubit({
      epochs: this.#epochs,
      policy,
      session: this.session,
      transport,
      writer: bindingWriter,
      lastSuccessAt: lastSuccess,
      // The field is filled a few lines further down, after the controller it needs. The arrow
      // function looks it up at the call, so the controller must not report a success while it is
      // being constructed.
      onServerSuccess: time => this.#storedFacts.onServerSuccess(time),
    })
    this.controller.setForcedOffline(parts.forcedOffline)
    this.#storedFacts = new StoredFacts(stored, this.controller)
    this.#osInput = new OsConnectivityInput(this.controller, network)
    this.#appInput = new AppInput(app => this.controller.onApp(app))
    this.carFeed = new CarFeed(this.controller)
    this.storedBindings = Promise.all([
      readOr('binding', () => bindings.read()),
      readOr('server', bindings.legacyBinding),
    ]).then(([binding, legacy]) => ({ binding, legacy }))
    // Has to stay last: `#start` runs at once up to its first await, and by then it already uses
    // the inputs set above.
    this.started = this.#start()
  }

  /**
   * Gives the first state to whoever watches, without waiting for `started`. Without an account
   * the session is seeded with undefined.
   */
  showStartReads({ binding, network, legacy, account }: StartReads): void {
    this.controller.seed(binding, network, legacy)
    this.session.seed(account && sessionAccountOf(account))
  }

  async #start(): Promise<ConnectivityRoot> {
    try {
      this.#follow()
      // Side by side, each with its own patience: if neither answers, that takes about 10 seconds
      // and not 20.
      await Promise.all([this.#startApp(), this.#readNetwork()])
      await this.#load()
      const root = this.#makeRoot()
      // Only now, since a worker that finds the inbox needs the bridge behind it to answer.
      this.#parts.registerBridge()
      this.controller.onRootStarted()
      return root
    } catch (error) {
      // Called without `release`, so the inbox and the HTTP clients of the parts are not closed
      // here.
      this.#stop()
      throw error
    }
  }

  /**
   * Comes before the first readings, so a change that happens while those are awaited isn't
   * missed.
   */
  #follow(): void {
    const { lifecycle } = phone
    const { carConnection, playbackRelay } = this.#parts.dependencies
    const onLifecycle = () => {
      const state = lifecycle.state.value
      this.#appInput.onLifecycle(state)
      // The network may have changed while the application was in the background. Nobody waits for
      // this reading.
      if (state === 'resumed') unawaited(this.#osInput.recheck(), 'reading the network')
    }
    lifecycle.state.addListener(onLifecycle)
    this.#subscriptions.add(() => lifecycle.state.removeListener(onLifecycle))
    this.#subscriptions.add(playbackRelay.stream.subscribe(playing => this.#appInput.onPlaying(playing)))
    this.#subscriptions.add(carConnection.changes.subscribe(attached => this.#appInput.onCar(attached)))
  }

  /**
   * Lifecycle and music are read after the wait for the car, which may take 10 seconds, so they
   * are those of the moment at which the input starts.
   */
  async #startApp(): Promise<void> {
    const carAttached = await this.#readCar()
    const { playbackRelay } = this.#parts.dependencies
    this.#appInput.start({
      carAttached,
      lifecycle: phone.lifecycle.state.value,
      playing: playbackRelay.state,
    })
  }

  /** False when the phone can't say in time; a late answer is passed on. */
  #readCar(): Promise<boolean> {
    // Settled by whichever comes first, the answer or the limit. If the car answers true after 12
    // seconds, the start has gone on with false at 10, and the true goes to `onLateCarRead`.
    return new Promise(resolve => {
      const limit = clock.after(patience, () => {
        logger.warning('the read of the car gave no answer')
        resolve(false)
      })
      const end = (isConnected: boolean) => {
        // The timer is no longer active once it has fired, which marks this answer as late.
        if (!limit.isActive) return this.#appInput.onLateCarRead(isConnected)
        limit.cancel()
        resolve(isConnected)
      }
      this.#parts.dependencies.carConnection.isConnected().then(end, error => {
        // A failure after the limit says nothing new: false has been given already.
        if (!limit.isActive) return
        logger.warning(`the read of the car failed: ${errorNameOf(error)}`)
        end(false)
      })
    })
  }

  /**
   * The controller hears that the first reading has ended only after the input's start has
   * resolved.
   */
  async #readNetwork(): Promise<void> {
    await this.#osInput.start(patience)
    this.controller.onFirstReadingEnded()
  }

  async #load(): Promise<void> {
    await this.session.load()
    // Undefined keeps the wait going, true ends it. The time is taken at each check, so a key that
    // runs out during the wait counts as run out.
    const isUsable = (session: typeof this.session.state) =>
      renewsRunOutKey(session, clock.now()) ? undefined : true
    await waitForState(this.session, isUsable, { limit: patience })
    // The binding is taken after the wait for the key, although its read began with the
    // constructor.
    const { binding, legacy } = await this.storedBindings
    await this.controller.takeStoredBinding(binding, legacy)
  }

  #makeRoot(): ConnectivityRoot {
    const { controller, session } = this
    const { transport, endpoints, inbox, vault, release } = this.#parts
    const epochs = this.#epochs
    const gate = new RequestGate({
      controller,
      session,
      transport,
      epochs,
      // Passes on whether a request is waiting, so that this counts in what the controller knows
      // of the application.
      onRequestWaits: isWaiting => this.#appInput.onRequestWaits(isWaiting),
    })
    const bridge = new IsolateRequestBridge({
      endpoints,
      epochs,
      controller,
      session,
      inbox,
      keypairOf: vault.byId,
      // Workers make their own requests, so this thread's transport learns of their traffic only
      // by being told.
      noteIsolateBytes: endpoint => transport.noteIsolateBytes(endpoint),
      onBackgroundTask: isRunning => this.#appInput.onBackgroundTask(isRunning),
    })
    // Kept before the root is handed out, so `#stop` can close the bridge even if a later step of
    // the start throws.
    this.#bridge = bridge
    // Unlike a failed start, closing a finished root also releases the parts.
    const close = () => this.#stop(release)
    return new ConnectivityRoot({ parts: this.#parts, session, controller, gate, bridge, close })
  }

  /**
   * The sources are cut off first and the controller is closed last, because they report to it.
   * `release` comes before the bridge closes, so no new worker finds the inbox of a bridge that is
   * ending.
   */
  #stop(release = () => {}): void {
    this.#subscriptions.unsubscribe()
    this.#storedFacts.stop()
    this.#osInput.close()
    this.carFeed.close()
    release()
    this.#bridge?.close()
    this.session.close()
    this.controller.close()
  }
}
