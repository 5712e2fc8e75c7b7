import { ChangeNotifier, type ValueListenable } from '#common/change_notifier.ts'
import { isEqual } from '#common/equality.ts'
import { type LockoutFacts, lockoutFactsOf } from '#src/connectivity/network/answers/lockout.ts'
import { SyncMismatch } from '#src/connectivity/network/answers/sync_mismatch.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import { bus, type Event } from '#src/events/event_bus.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import { SyncResponseStatus } from '#src/records/sync_response_status.ts'
import { type LockoutType, lockoutTypesOf } from './lockout_type.ts'

export interface ConnectivityLockoutGateOptions {
  /** Which synchronisation the application speaks. */
  readonly syncApiVersion: number
  readonly forced: ValueListenable<LockoutType | undefined>
  readonly isShuttingDown: () => boolean
  /** While it is true, an update of the server is watched for. */
  readonly holdSyncMismatchWatch: (isHeld: boolean) => void
  readonly pause: () => unknown
  /** A lockout counts as a problem. */
  readonly report: () => unknown
  readonly sync: () => unknown
}

type FactsSource = Pick<ConnectivityCubit, 'state' | 'stream'>

const logger = Logger.named('Connectivity.lockout')
const noTypes: ReadonlySet<LockoutType> = new Set()
const isMismatch = (types: ReadonlySet<LockoutType>) => types.has('coreSyncVersionMismatch')

/** Decides whether the application may be used, or a page stands in its place that tells what is wrong. */
export class ConnectivityLockoutGate extends ChangeNotifier {
  readonly #options: ConnectivityLockoutGateOptions
  #facts: LockoutFacts | undefined
  #mismatch = SyncMismatch.none
  #types = noTypes
  #isWatchHeld = false
  #atReturn: (() => unknown) | undefined

  constructor(options: ConnectivityLockoutGateOptions) {
    super()
    this.#options = options
    bus.addEventHandler('sync.responseStatus', this.#onSyncAnswer)
    options.forced.addListener(this.#update)
  }

  /** None while the application may be used. */
  get types(): ReadonlySet<LockoutType> {
    return this.#types
  }

  /** Server and application speak different versions, but the user goes on without the server. */
  get isLifted(): boolean {
    const { isShown, isLifted } = this.#mismatch
    return this.#facts !== undefined && isShown && (this.#facts.offlineMode || isLifted)
  }

  get isSessionRevoked(): boolean {
    return this.#facts?.sessionRevoked ?? false
  }

  /** Goes by what this one knows from now on, as soon as it has started. Gives a function that ends it. */
  follow(source: FactsSource): () => void {
    this.take(source.state)
    const subscription = source.stream.subscribe(facts => this.take(facts))
    return () => {
      subscription.unsubscribe()
      this.#facts = undefined
      this.#types = noTypes
      this.#holdWatch(false)
    }
  }

  /** Runs `action` as soon as the application is locked again for nothing but the versions; any other lockout drops it. */
  startAtReturn(action: () => unknown): void {
    this.#atReturn = action
  }

  override dispose(): void {
    bus.removeEventHandler('sync.responseStatus', this.#onSyncAnswer)
    this.#options.forced.removeListener(this.#update)
    super.dispose()
  }

  /** For the first view, which shouldn't show what is locked. */
  take(facts: Facts): void {
    if (!facts.rootStarted || this.#options.isShuttingDown()) return
    const before = this.#facts
    const next = lockoutFactsOf(facts, this.#options.syncApiVersion)
    if (isEqual(before, next)) return
    const step = this.#mismatch.after(before, next, { isOnScreen: isMismatch(this.#types) })
    this.#facts = next
    this.#mismatch = step.next
    this.#update()
    if (step.syncsNow) this.#run('sync', this.#options.sync)
  }

  readonly #onSyncAnswer = ({ payload }: Event): void => {
    const status = SyncResponseStatus.safeParse(payload).data
    if (!status) return
    this.#mismatch = this.#mismatch.answered(
      status === 'coreUpdateRequired' || status === 'clientUpdateRequired',
    )
    this.#update()
  }

  readonly #update = (): void => {
    if (this.#options.isShuttingDown()) return
    const before = this.#types
    this.#types = this.#typesNow()
    const hasBegun = before.size === 0 && this.#types.size > 0
    if (hasBegun) {
      this.#run('pause', this.#options.pause)
      this.#run('report', this.#options.report)
    }
    if (hasBegun || (before.size > 0 && this.#types.size === 0)) this.#startWhatWaits()
    this.#holdWatch(isMismatch(this.#types))
    this.notifyListeners()
  }

  #typesNow(): ReadonlySet<LockoutType> {
    if (!this.#facts) return noTypes
    const { value: forced } = this.#options.forced
    if (forced) return new Set([forced])
    const { reason, discovered } = this.#facts
    return lockoutTypesOf(reason, discovered, this.#mismatch.isShown && !this.isLifted)
  }

  #startWhatWaits(): void {
    const action = this.#atReturn
    this.#atReturn = undefined
    if (action && this.#types.size === 1 && isMismatch(this.#types)) this.#run('update', action)
  }

  #holdWatch(isHeld: boolean): void {
    if (isHeld === this.#isWatchHeld) return
    this.#isWatchHeld = isHeld
    this.#options.holdSyncMismatchWatch(isHeld)
  }

  /** Not at once: a view may be rendering. */
  #run(name: string, effect: () => unknown): void {
    const done = Promise.resolve().then(effect)
    done.catch(error => logger.warning(`The ${name} of the lockout failed: ${errorNameOf(error)}`))
  }
}
