/*
 * Stands in front of controllers that come and go, so that its users can hold one object
 * throughout. Each read looks at the state of the present controller, and nothing is cached.
 * Commands that must outlive a failed start go through `act`; the others go straight to the
 * present controller, and probes also ask for a retry. The change streams follow the controllers
 * from one start to the next, and `end` completes the streams of this instance alone, since views
 * share the starts but not the end signal.
 */
import {
  concat,
  defer,
  distinctUntilChanged,
  map,
  NEVER,
  Observable,
  of,
  Subject,
  skip,
  startWith,
  switchMap,
  takeUntil,
  takeWhile,
} from 'rxjs'
import { isEqual } from '#common/equality.ts'
import { type ZonesAnswer, zonesAnswer } from '#src/connectivity/network/answers/car_answer.ts'
import { endpointToUseOf, networkAnswer } from '#src/connectivity/network/answers/request_answers.ts'
import {
  type ConnectivityStatus,
  connectivityStatusOf,
  offlineModeOn,
  type ScreenAnswer,
  type ServerAnswering,
  screenAnswer,
  serverAnsweringOf,
  serverAnswers,
  showsOfflineContent,
} from '#src/connectivity/network/answers/screen_answer.ts'
import type { ServerBinding } from '#src/connectivity/network/binding/server_binding.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import type { DiscoveredServer } from '#src/connectivity/network/discovery/discovered_server.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import type { SessionAccount } from '#src/connectivity/session/session_records.ts'
import type { RootStarts } from '../launch/root_starts.ts'
import { type ConnectivityReader, type ConnectivityType, connectivityTypeOf } from './connectivity_reader.ts'
import { followCurrent } from './follow_current.ts'
import { serverImageUrlOf } from './server_addresses.ts'

const networkTypeAt = (facts: Facts): ConnectivityType => connectivityTypeOf(networkAnswer(facts).type)

/**
 * The port needs no more than these four, so a plain object can stand in for the starts.
 */
type Starts = Pick<RootStarts, 'controller' | 'isRestartPending' | 'retry' | 'act'>

/** What the rest of the application knows of connectivity, and does about it, whichever start is running. */
export class MainConnectivityPort implements ConnectivityReader {
  readonly #starts: Starts
  readonly #ended = new Subject<void>()
  /**
   * Kept beside the subject, which doesn't repeat its signal to those who subscribe later.
   */
  #isEnded = false

  readonly statusChanges: Observable<ConnectivityStatus>
  readonly screenChanges: Observable<ScreenAnswer>
  readonly networkChanges: Observable<ConnectivityType>
  /** Whether the server answers. */
  readonly serverAnswerChanges: Observable<boolean>
  readonly serverAnsweringChanges: Observable<ServerAnswering>
  readonly endpointToUseChanges: Observable<string | undefined>
  readonly forcedOfflineChanges: Observable<boolean>

  /**
   * Nothing is followed yet: each subscriber gets a chain of its own, which begins with the state
   * at that time.
   */
  constructor(starts: Starts) {
    this.#starts = starts
    this.statusChanges = this.#changesOf(connectivityStatusOf)
    this.screenChanges = this.#changesOf(screenAnswer)
    this.networkChanges = this.#changesOf(networkTypeAt)
    this.serverAnswerChanges = this.#changesOf(serverAnswers)
    this.serverAnsweringChanges = this.#changesOf(serverAnsweringOf)
    this.endpointToUseChanges = this.#changesOf(endpointToUseOf)
    this.forcedOfflineChanges = this.#changesOf(offlineModeOn)
  }

  /** The same port for one user of it, who ends it: its streams complete then, and no others. */
  view(): MainConnectivityPort {
    return new MainConnectivityPort(this.#starts)
  }

  /**
   * Ends the streams only; reads and commands go on working.
   */
  end(): void {
    // Set before the signal, so that a listener that subscribes again on completion is completed
    // at once.
    this.#isEnded = true
    this.#ended.next()
  }

  /**
   * Runs the reader at once on the present state. What it throws reaches the caller, as when a
   * playback address can't be resolved.
   */
  read<T>(reader: (facts: Facts) => T): T {
    return reader(this.#facts)
  }

  get status(): ConnectivityStatus {
    return connectivityStatusOf(this.#facts)
  }

  get screen(): ScreenAnswer {
    return screenAnswer(this.#facts)
  }

  /** The bound one, or one that an older version has bound and that waits for its endpoints. */
  get server(): ServerBinding | undefined {
    const { binding, restoring } = this.#facts.connection
    return binding ?? restoring
  }

  /**
   * Goes by `server` and not by `binding`, so the scope is there while a binding is still being
   * restored.
   */
  get cacheScope(): string | undefined {
    return this.server?.coreId
  }

  get binding(): ServerBinding | undefined {
    return this.#facts.connection.binding
  }

  /**
   * A binding that is still being restored doesn't count here, though `server` gives it.
   */
  get canUnpair(): boolean {
    return this.binding !== undefined
  }

  get discovered(): DiscoveredServer | undefined {
    return this.#facts.connection.discovered
  }

  get account(): SessionAccount | undefined {
    return this.#facts.session.account
  }

  get isOnline(): boolean {
    return networkAnswer(this.#facts).online
  }

  get isOffline(): boolean {
    return !this.isOnline
  }

  get forcedOffline(): boolean {
    return offlineModeOn(this.#facts)
  }

  get networkType(): ConnectivityType {
    return networkTypeAt(this.#facts)
  }

  get zones(): ZonesAnswer {
    return zonesAnswer(this.#facts)
  }

  /** How well the server answers. */
  get serverAnswering(): ServerAnswering {
    return serverAnsweringOf(this.#facts)
  }

  get showsOfflineContent(): boolean {
    return showsOfflineContent(this.#facts)
  }

  imageUrlOf(address: string): string | undefined {
    return serverImageUrlOf(address, this.#facts)
  }

  /**
   * Covers both cases: the probe is for a controller that runs, the retry for a start that has
   * failed.
   */
  probeNow(): void {
    this.#controller.probeNow()
    this.#starts.retry()
  }

  /** Somebody has asked for it. */
  probeForUser(): void {
    this.#controller.probeForUser()
    this.#starts.retry()
  }

  probeAfterFailure(): void {
    this.#controller.probeAfterFailure()
    this.#starts.retry()
  }

  setForcedOffline(isOffline: boolean): void {
    // Passed on as an action, so that a choice made between two starts is carried out on the next
    // controller.
    this.#starts.act(controller => controller.setForcedOffline(isOffline))
  }

  selectServer(binding: ServerBinding): void {
    this.#starts.act(controller => controller.selectServer(binding))
  }

  unpair(): void {
    this.#starts.act(controller => controller.unpair())
  }

  /** Or none. False when there is no server to have a profile on. */
  selectProfile(profileId: string | undefined): boolean {
    // Called directly because the caller needs the result now, and `act` returns none.
    return this.#controller.selectProfile(profileId)
  }

  holdSyncMismatchWatch(isHeld: boolean): void {
    this.#controller.holdSyncMismatchWatch(isHeld)
  }

  watchServerUpdate(limit: number): void {
    this.#controller.watchServerUpdate(limit)
  }

  /**
   * Looked up at each use: a controller that was kept would be the wrong one after a restart.
   */
  get #controller(): ConnectivityCubit {
    return this.#starts.controller.value
  }

  get #facts(): Facts {
    return this.#controller.state
  }

  /** Goes over from one start to the next, and completes when none will come any more. */
  #changesOf<T>(select: (facts: Facts) => T): Observable<T> {
    // Gives the present controller on subscription and then each that replaces it; the returned
    // function removes the listener on unsubscribing.
    const controllers = new Observable<ConnectivityCubit>(listener =>
      followCurrent(this.#starts.controller, controller => listener.next(controller)),
    )
    // Deferred so that the question is put when a controller's stream has completed, not when it
    // began. NEVER keeps the stream open for the next start; undefined makes `takeWhile` complete
    // it.
    const atEnd = defer(() => (this.#starts.isRestartPending ? NEVER : of(undefined)))
    // The order matters. The end mark is tested before `map`, since a selected value may itself be
    // undefined. The comparison spans all starts, so 'wifi', a restart and 'wifi' again give
    // nothing. `skip` comes after it, so the first value is not handed on but still serves as the
    // one to compare with.
    return defer(() => (this.#isEnded ? [] : controllers)).pipe(
      switchMap(controller => concat(controller.stream.pipe(startWith(controller.state)), atEnd)),
      takeWhile((facts): facts is Facts => facts !== undefined),
      map(select),
      distinctUntilChanged<T>(isEqual),
      skip(1),
      takeUntil(this.#ended),
    )
  }
}
