/*
 * Brings together the phone's network, the user's choices, the session, stored bindings and the
 * evidence of finished calls, and turns them into one published set of facts. Most inputs change a
 * field or a helper inside #act, which then runs #recount; that tells the session, follows it,
 * applies what time has brought, steers probing and discovery, and publishes last. Answers and
 * timers come back through the same recount. Epochs separate networks and bindings, so evidence
 * from an earlier one can be dropped. Until the root has started, seeded values may stand in for
 * what isn't known yet, but just in what is published, not in what decides about calls.
 */
import type { Subscription } from 'rxjs'
import { clock } from '#common/clock.ts'
import { isEqual } from '#common/equality.ts'
import { unawaited } from '#common/failures.ts'
import type { SessionCubit } from '#src/connectivity/session/session_cubit.ts'
import { ControllerTimer } from '#src/connectivity/timing/controller_timer.ts'
import { ReportingHolder } from '#src/connectivity/timing/reporting_holder.ts'
import type { RetryPolicy } from '#src/connectivity/timing/retry_policy.ts'
import type { Evidence } from './answers/evidence.ts'
import { keptLockoutOf } from './answers/lockout.ts'
import { serverRequestAnswer } from './answers/request_answers.ts'
import { BoundServer } from './binding/bound_server.ts'
import { eraOf } from './binding/legacy_restore.ts'
import type { ServerBinding } from './binding/server_binding.ts'
import { type BindingWriter, StoredBinding } from './binding/stored_binding.ts'
import type { ControllerContext } from './controller_context.ts'
import type { DiscoveredServer } from './discovery/discovered_server.ts'
import { discoveredOfRecord } from './discovery/discovery_entry.ts'
import { ServerDiscovery } from './discovery/server_discovery.ts'
import type { EpochCounter } from './epochs.ts'
import {
  type AppSnapshot,
  type ConnectivitySnapshot,
  type Facts,
  initialApp,
  initialConnection,
  type LockoutReason,
  type NetworkType,
} from './facts.ts'
import { hasNetwork, isBound, isSignedIn, sessionSignedIn, shouldProbe } from './predicates.ts'
import { nextProbeMode } from './probing/probe_plan.ts'
import { ServerProbing } from './probing/server_probing.ts'
import { SessionTracker } from './session_tracker.ts'
import type { Transport } from './transport.ts'

interface ConnectivityParts {
  readonly epochs: EpochCounter
  readonly policy: RetryPolicy
  readonly session: SessionCubit
  readonly transport: Transport
  readonly writer: BindingWriter
  /** Of an exchange with the server, as it was stored: a time of day. */
  readonly lastSuccessAt: number | undefined
  /**
   * Gets the time of day of each success, the same kind of time as lastSuccessAt.
   */
  readonly onServerSuccess: (time: number) => void
}

/** What was read before anything runs, to show at once. */
interface Seed {
  readonly binding: ServerBinding | undefined
  /**
   * An older server that isn't bound yet; it shows in the facts as being restored.
   */
  readonly restoring: ServerBinding | undefined
  readonly discovered: DiscoveredServer | undefined
  readonly networkType: NetworkType
}

/**
 * Owns all that is known about connectivity. After each input it sees what there is to do, and publishes the facts when
 * they have changed; everybody else reads only those.
 */
export class ConnectivityCubit extends ReportingHolder<Facts> {
  readonly #parts: ConnectivityParts
  /**
   * One object shared with the store keeper, probing and discovery, so a change to it is seen by
   * all of them without being passed on.
   */
  readonly #server = new BoundServer()
  readonly #stored: StoredBinding
  /**
   * A wake-up does nothing of its own: the recount finds out what has become due.
   */
  readonly #timer = new ControllerTimer(() => this.#recount())
  readonly #probing: ServerProbing
  readonly #discovery: ServerDiscovery
  readonly #sessionTracker: SessionTracker
  readonly #sessionChanges: Subscription

  #app = initialApp
  /**
   * What the phone says. The user's own wish to be offline is kept apart, so ending it brings back
   * the phone's state.
   */
  #isOnline = false
  #networkType: NetworkType = 'none'
  #isOffline = false
  /**
   * Until it is set, offline means "not known", so the first reading is no change, and the session
   * isn't told of a lost network.
   */
  #hasNetworkReading = false
  /**
   * Set when waiting for a first reading is over, with or without one; the seeded network then no
   * longer stands in.
   */
  #isFirstReadingOver = false
  #isRootStarted = false
  #seed: Seed | undefined
  /**
   * Makes the stored binding count once; a second call changes nothing.
   */
  #isStoredTaken = false
  /** The user has chosen or left a server since the start. */
  #hasUserChosen = false
  /**
   * Worked out from the facts published before and the next ones, so it has to be carried along
   * between publications.
   */
  #keptLockout: LockoutReason | undefined
  /**
   * Kept with the server's id, so that an endpoint isn't shown for another server.
   */
  #lastSend: { readonly endpoint: string; readonly coreId: string } | undefined

  constructor(parts: ConnectivityParts) {
    const { session, epochs, policy, transport, writer, lastSuccessAt } = parts
    // The last success is a time of day, but the start of the verdict comes from the elapsed
    // clock, so the two can't be compared.
    super({
      connection: { ...initialConnection, lastSuccessAt, verdictSince: clock.elapsed() },
      session: session.state,
      app: initialApp,
      revision: 0,
      rootStarted: false,
    })
    this.#parts = parts
    this.#stored = new StoredBinding(writer, this.#server, error => this.addError(error))
    const context: ControllerContext = {
      epochs,
      policy,
      session,
      transport,
      server: this.#server,
      stored: this.#stored,
      timer: this.#timer,
      // Passed as a function because facts are built anew on each call; a value taken here would
      // stay as it was at the start.
      facts: () => this.#facts(),
      call: (make, fallback, handle) => this.#call(make, fallback, handle),
      addError: error => this.addError(error),
    }
    this.#discovery = new ServerDiscovery(context, binding => this.#bindRestored(binding))
    this.#probing = new ServerProbing(context, lastSuccessAt, {
      onLoss: epoch => this.#discovery.onLoss(epoch),
      // An answer from the server also informs discovery's tracker, and is handed out with the
      // current time so that it can outlast this object.
      onAnswer: epoch => {
        this.#discovery.tracker.serverSucceeded(epoch)
        parts.onServerSuccess(clock.now())
      },
    })
    this.#sessionTracker = new SessionTracker(session.state)
    // The stream is just a signal. The state is read from the session during the recount, so a
    // recount for another reason can pick up the change as well.
    this.#sessionChanges = session.stream.subscribe(() => this.#recount())
  }

  /** Resolves when the store holds the binding as it is now. */
  get storeWritten(): Promise<void> {
    return this.#stored.written
  }

  onApp(app: AppSnapshot): void {
    this.#act(() => {
      // Compares with the snapshot before, so it has to come ahead of the assignment. Going from
      // foreground to foreground neither resumes nor pauses anything.
      if (app.foreground && !this.#app.foreground) this.#discovery.tracker.resumed()
      if (!app.foreground && this.#app.foreground) this.#discovery.tracker.paused()
      this.#app = app
    })
  }

  /** The phone's first reading of its network, and each that tells of another state than before. */
  onOsConnectivity(isOnline: boolean, { type }: { type: NetworkType }): void {
    this.#act(() => {
      // The first reading is neither a loss nor a return. A repeated "online" changes just the
      // type and starts no new network epoch.
      if (this.#hasNetworkReading && isOnline !== this.#isOnline) {
        if (isOnline) this.#onNetworkBack()
        else this.#onNetworkLost()
      }
      this.#hasNetworkReading = true
      this.#isOnline = isOnline
      this.#networkType = isOnline ? type : 'none'
    })
  }

  /** Still online, but otherwise. */
  onNetworkChanged({ type }: { type: NetworkType }): void {
    if (!this.#isOnline) return
    this.#act(() => {
      this.#networkType = type
      // While the user has chosen to be offline, the new type is noted but nothing is restarted;
      // that happens when the choice ends.
      if (!hasNetwork(this.#facts())) return
      this.#startNewNetwork()
      this.#probing.recheck.networkChanged()
    })
  }

  /** The user wants the network not to be used, or to be used again. */
  setForcedOffline(isOffline: boolean): void {
    // Without this a repeated call would start a new network and throw away what is under way.
    if (isOffline === this.#isOffline) return
    this.#act(() => {
      this.#isOffline = isOffline
      if (isOffline) this.#onNetworkLost()
      else this.#onNetworkBack({ immediately: true })
    })
  }

  /** What to show until the root has started. An unread network counts as a cellular one. */
  seed(
    binding: ServerBinding | undefined,
    networkType: NetworkType | undefined,
    restoring: ServerBinding | undefined,
  ): void {
    if (this.isClosed || this.#isRootStarted) return
    // The bound server's record goes first; that of the older one counts only when nothing is
    // bound.
    const discovered = discoveredOfRecord((binding ?? restoring)?.record)
    this.#seed = { binding, restoring, discovered, networkType: networkType ?? 'cellular' }
    // Publishes without a recount, so showing the seed sets off no call.
    this.#publish()
  }

  /** Binds the server that was stored, unless the user has been quicker. Resolves when an older one is restored. */
  async takeStoredBinding(
    stored: ServerBinding | undefined,
    olderBinding: ServerBinding | undefined,
  ): Promise<void> {
    if (this.isClosed || this.#isStoredTaken) return
    this.#isStoredTaken = true
    // The user's choice beats both, and a stored binding beats an older one. The older one is just
    // recorded here and gets bound once discovery has found it.
    if (!this.#hasUserChosen) {
      if (stored) this.#adopt(stored)
      else if (olderBinding) this.#discovery.legacy.record(eraOf(this.#facts()), olderBinding)
    }
    // Has to come before the wait, since this recount can start the discovery that restoring
    // depends on.
    this.#recount()
    await this.#discovery.restored
  }

  onFirstReadingEnded(): void {
    if (this.isClosed) return
    this.#isFirstReadingOver = true
    this.#publish()
  }

  onRootStarted(): void {
    if (this.isClosed) return
    this.#isRootStarted = true
    this.#publish()
  }

  /** What a finished call has told. */
  report(evidence: Evidence): void {
    // Evidence from before a change of network or server says nothing about the present one, so it
    // is dropped without even a recount.
    if (!this.#parts.epochs.isCurrent(evidence.epoch)) return
    this.#act(() => {
      // The cloud's evidence goes to discovery. Of the server's, a reached one counts as an
      // answer, while a transport failure doesn't count as a loss but just asks for a probe.
      if (evidence.source === 'cloud') this.#discovery.report(evidence)
      else if (evidence.kind === 'reached') this.#probing.serverAnswered(evidence.epoch)
      else if (evidence.kind === 'transportFailure') this.#probing.probeOnDemand({ afterFailure: true })
    })
  }

  probeNow(): void {
    this.#act(() => this.#probing.probeOnDemand({ afterFailure: false }))
  }

  probeAfterFailure(): void {
    this.#act(() => this.#probing.probeOnDemand({ afterFailure: true }))
  }

  probeForUser(): void {
    // Touches the tracker outside #act, so it needs its own check for being closed.
    if (!this.isClosed) this.#discovery.tracker.restartLossBackoff()
    this.probeNow()
  }

  /** The user's choice. It is remembered once the server has answered. Fails without endpoints. */
  selectServer(binding: ServerBinding): void {
    this.#act(() => {
      // Goes first because it throws when there are no endpoints, and then the old server, its
      // epoch and the store are still as they were.
      this.#server.bind(binding)
      this.#hasUserChosen = true
      this.#startNewBinding()
      // Must follow the new binding, which forgets what was discovered and would wipe this record
      // too.
      this.#discovery.tracker.takeRecord(binding.record)
      // Pending, so nothing is written yet and the store keeps the server before until this one
      // has answered.
      this.#stored.bind({ pending: true })
      this.#parts.session.onServerBound(binding.coreId)
    })
  }

  /** Or none. False when there is no server to have a profile on. */
  selectProfile(profileId: string | undefined): boolean {
    const facts = this.#facts()
    if (this.isClosed || !isSignedIn(facts) || !isBound(facts)) return false
    // Choosing the profile that is already set succeeds too, but writes nothing.
    if (profileId !== this.#server.profileId) {
      this.#server.profileId = profileId
      this.#stored.persistProfile()
      this.#recount()
    }
    return true
  }

  unpair(): void {
    this.#act(() => {
      this.#server.unbind()
      // Leaving counts as a choice as well; otherwise a stored binding that is read later would
      // bring a server back.
      this.#hasUserChosen = true
      this.#startNewBinding()
      this.#probing.tracker.forgetLastSuccess()
      // With no server bound, this clears the store.
      this.#stored.persist()
      this.#parts.session.onServerUnbound()
    })
  }

  /** The lockout gate shows that server and application don't match. */
  holdSyncMismatchWatch(isHeld: boolean): void {
    this.#act(() => this.#discovery.tracker.updateWatch.hold(isHeld))
  }

  /** Somebody waits for the server to update itself, for this many milliseconds at most. */
  watchServerUpdate(limit: number): void {
    this.#act(() => {
      const { updateWatch, discovered } = this.#discovery.tracker
      // Without a session or a server there is nothing to watch, and the request is passed over.
      // The foreground matters because time in the background doesn't use up the limit.
      if (this.#mayWatchUpdate(this.#facts()))
        updateWatch.ask(limit, discovered, { isForeground: this.#app.foreground })
    })
  }

  override close(): void {
    // What could still set something off is stopped first. After super.close, #act and #recount do
    // nothing.
    this.#timer.close()
    this.#probing.stop()
    this.#discovery.tracker.cancel()
    this.#sessionChanges.unsubscribe()
    super.close()
  }

  /**
   * The way in for most inputs: once closed, the action isn't run at all, and otherwise exactly
   * one recount follows it.
   */
  #act(action: () => void): void {
    if (this.isClosed) return
    action()
    this.#recount()
  }

  #call<T>(make: () => Promise<T>, fallback: T, handle: (result: T) => void): void {
    const done = this.settle(make, fallback, result => {
      // The result is taken in before the recount, so that steering and publishing already see it.
      handle(result)
      this.#recount()
    })
    unawaited(done, 'handling an answer about connectivity')
  }

  /**
   * Sees what there is to do now, and publishes what has changed. What it sets off comes back only after its end, so it
   * needs no guard against re-entrance.
   */
  #recount(): void {
    if (this.isClosed) return
    // The order matters: the session hears of the environment before its state is followed, and
    // verdicts are brought up to date before steering reads them. Publishing comes last, so
    // listeners get the outcome of all the steps as one change.
    this.#tellEnvironment()
    this.#followSession()
    this.#applyTime()
    this.#steer()
    this.#followUpdate()
    this.#publish()
  }

  #tellEnvironment(): void {
    // Before the first reading, "offline" would be a guess. If the user has chosen to be offline,
    // the network is known to be unusable even without a reading.
    if (!this.#hasNetworkReading && !this.#isOffline) return
    const networkUsable = hasNetwork(this.#facts())
    if (this.#sessionTracker.tells(this.#app.foreground, networkUsable))
      this.#parts.session.onEnvironment(this.#app.foreground, networkUsable)
  }

  #followSession(): void {
    const change = this.#sessionTracker.follow(this.#parts.session.state, this.#server.binding?.coreId)
    if (!change) return
    // Signing out forgets what was learned about the server but not which one is bound, so the
    // binding is still there at the next sign-in.
    if (change.signedOut) {
      this.#forgetServer()
      this.#probing.stop()
      this.#discovery.tracker.signedOut()
    }
    if (change.signedIn) this.#probing.recheck.end()
    if (change.dropsProfile) this.#dropProfile()
    if (change.deviceRefused) {
      this.#probing.recheck.end()
      this.#probing.tracker.deviceRefused()
    }
  }

  #applyTime(): void {
    const { tracker, recheck } = this.#probing
    // The grace period counts only while probes are expected and no recheck is due; otherwise
    // silence would count against a server that nobody has asked.
    const countsGrace = recheck.due === 'none' && shouldProbe(this.#facts())
    const wakeTimes = [
      countsGrace ? tracker.applyGraceEnd() : undefined,
      tracker.applyUnreachableLong(),
      this.#discovery.tracker.updateWatch.applyLimit(),
    ]
    // Each defined time is one at which something will become due. The timer then leads back here
    // through a recount.
    for (const time of wakeTimes) if (time !== undefined) this.#timer.wakeAt(time)
  }

  #steer(): void {
    const facts = this.#facts()
    const plan = nextProbeMode(facts)
    // The mode is entered before discovery runs, because discovery gets the number of losses,
    // which is read after that. Probes go out last, by the same plan.
    this.#probing.enter(plan)
    this.#discovery.run(facts, { isLossy: this.#probing.tracker.losses > 0 })
    this.#probing.run(plan)
  }

  #followUpdate(): void {
    const facts = this.#facts()
    const { updateWatch, discovered } = this.#discovery.tracker
    const { verdict, heldByTraffic } = facts.connection
    // Being held by traffic alone doesn't confirm the server: its hellos are being lost, so it may
    // still be in the middle of the update.
    updateWatch.follow(discovered, {
      mayRun: this.#mayWatchUpdate(facts),
      isConfirmed: verdict === 'reachable' && !heldByTraffic,
    })
  }

  #mayWatchUpdate(facts: Facts): boolean {
    return isSignedIn(facts) && facts.connection.binding !== undefined
  }

  #publish(): void {
    // What is kept of the lockout and of the last endpoint follows from the facts without them.
    const next = this.#facts({ publishes: true })
    this.#keptLockout = keptLockoutOf(this.state, next)
    this.#noteSend(next)
    const published = this.#facts({ publishes: true })
    // Both sides carry the same revision, so it can't make them differ. A real difference at
    // revision 7 is published as 8, and without one nothing is emitted.
    if (!isEqual(published, this.state)) this.emit({ ...published, revision: this.state.revision + 1 })
  }

  #noteSend(facts: Facts): void {
    const coreId = facts.connection.binding?.coreId
    const { endpoint } = serverRequestAnswer(facts)
    // While the same server merely can't be sent to, its last endpoint is kept. With another
    // server, or none, it is dropped: after "core" is left, the id is undefined and no longer
    // matches.
    if (coreId !== undefined && endpoint !== undefined) this.#lastSend = { endpoint, coreId }
    else if (this.#lastSend?.coreId !== coreId) this.#lastSend = undefined
  }

  /** `publishes`: until the root has started, what was read at the start stands in for what isn't known yet. */
  #facts({ publishes = false } = {}): Facts {
    // Steering asks without publishes and so never acts on seeded values.
    const seed = publishes && !this.#isRootStarted ? this.#seed : undefined
    return {
      connection: this.#connection(seed),
      session: this.#parts.session.state,
      app: this.#app,
      revision: this.state.revision,
      rootStarted: this.#isRootStarted,
    }
  }

  /** The profile is nobody's business while nobody is signed in. */
  get #shownBinding(): ServerBinding | undefined {
    // Just hides the profile from the facts; the server object itself is left alone.
    const isIn = sessionSignedIn(this.#parts.session.state)
    return isIn ? this.#server.binding : this.#server.withProfile(undefined)
  }

  #connection(seed: Seed | undefined): ConnectivitySnapshot {
    const { epochs } = this.#parts
    const { tracker: server, recheck } = this.#probing
    const { tracker: cloud, legacy } = this.#discovery
    // The two parts of the seed end separately: the network with the first reading or the end of
    // waiting for it, the server once the stored one was taken or the user has chosen.
    const seededNetwork = this.#hasNetworkReading || this.#isFirstReadingOver ? undefined : seed?.networkType
    const shown = this.#isStoredTaken || this.#hasUserChosen ? undefined : seed
    const binding = shown ? shown.binding : this.#shownBinding
    // An older server shows as being restored only while none is bound, and is looked up by the
    // current binding epoch.
    const waiting = binding ? undefined : legacy.bindingAt(epochs.binding)
    return {
      online: seededNetwork ? seededNetwork !== 'none' : this.#isOnline,
      offlineMode: this.#isOffline,
      binding,
      restoring: shown ? shown.restoring : waiting,
      verdict: server.verdict,
      unreachableLong: server.unreachableLong,
      recheckDue: recheck.due,
      cloudReach: cloud.reach,
      cloudHint: cloud.hint,
      discovered: shown ? shown.discovered : cloud.discovered,
      networkType: seededNetwork ?? this.#networkType,
      poorLink: this.#probing.isLinkPoor,
      heldByTraffic: server.heldByTraffic,
      lastSuccessAt: server.lastSuccessAt,
      updateWatch: cloud.updateWatch.state,
      keptLockout: this.#keptLockout,
      verdictSince: server.verdictSince,
      networkEpoch: epochs.network,
      bindingEpoch: epochs.binding,
      bindingStored: this.#stored.isStored,
      lastSendTo: this.#lastSend?.coreId === binding?.coreId ? this.#lastSend?.endpoint : undefined,
    }
  }

  #startNewNetwork(): void {
    // Raising the epoch makes evidence from calls still under way outdated, so it can't disturb
    // the probing that starts afresh.
    this.#parts.epochs.newNetwork()
    this.#probing.newNetwork()
  }

  #onNetworkLost(): void {
    this.#startNewNetwork()
    this.#probing.recheck.networkLost()
  }

  #onNetworkBack({ immediately = false } = {}): void {
    this.#startNewNetwork()
    this.#probing.recheck.networkBack({ immediately })
  }

  #startNewBinding(): void {
    this.#parts.epochs.newBinding()
    this.#parts.transport.newBinding()
    // Cleared for each new binding; #adopt sets it again for a server that was bound before.
    this.#probing.isFreshlyAdopted = false
    this.#forgetServer()
  }

  #forgetServer(): void {
    this.#probing.forgetServer()
    this.#discovery.tracker.forgetDiscover()
  }

  #dropProfile(): void {
    // Spares the store a write when there is no profile to drop.
    if (this.#server.profileId === undefined) return
    this.#server.profileId = undefined
    this.#stored.persistProfile()
  }

  /** Binds a server that was bound before. */
  #adopt(binding: ServerBinding): void {
    // Reported instead of thrown, since no user is waiting for this one; nothing gets bound. An
    // empty choice by the user throws in selectServer.
    if (binding.connectivityEndpoints.length === 0)
      return this.addError(new RangeError('stored: has no endpoint'))
    this.#server.bind(binding, binding.profileId)
    this.#discovery.tracker.takeRecord(binding.record)
    this.#probing.isFreshlyAdopted = true
    // The stored profile belonged to an account that is no longer signed in, so it is removed from
    // the store as well.
    if (this.#parts.session.state.state === 'loggedOut') this.#dropProfile()
    this.#parts.session.onServerBound(binding.coreId)
  }

  #bindRestored(binding: ServerBinding): void {
    // Comes before adopting, because it clears the record and the mark that #adopt sets.
    this.#startNewBinding()
    this.#adopt(binding)
    // Not pending: the server was in use before, so binding and profile are written without
    // waiting for an answer.
    this.#stored.bind({ pending: false })
  }
}
