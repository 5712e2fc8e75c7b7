/*
 * Decides when a check of the remote link runs, and leaves the check itself to `ProbeCheck`.
 * Signals from the network, the foreground and the bound server set one pending trigger and
 * restart a timer; when it fires, the trigger is taken and the check is awaited. Signals during a
 * check just leave their trigger, and the timer is armed again afterwards.
 */
import { type Observable, Subscription } from 'rxjs'
import { clock, type Timer } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { ProbeCheck, type ProbeParts } from './probe_check.ts'
import { probeLogger } from './probe_logger.ts'
import { type ProbeTrigger, readTarnLumoLinkProbeSwitches } from './probe_switches.ts'

const settleTime = 2000

interface Signals {
  readonly networkChanges: Observable<unknown>
  /** The application comes to the foreground. */
  readonly foreground: Observable<unknown>
}

const serverIdOf = ({ connection }: Facts) => connection.binding?.coreId

/**
 * Finds out from time to time how the phone can reach the bound server over the remote link. Each reason to do so leads
 * to a check two seconds after the last; one runs at a time.
 */
export class TarnLumoLinkProbeRunner {
  readonly #controller: ProbeParts['controller']
  readonly #signals: Signals
  readonly #check: ProbeCheck
  readonly #subscriptions = new Subscription()
  /**
   * The latest trigger replaces an earlier one, so a burst of signals is told as its last.
   */
  #pendingTrigger: ProbeTrigger | undefined
  #settleTimer: Timer | undefined
  #isRunning = false
  #lastServerId: string | undefined

  constructor(parts: ProbeParts, signals: Signals) {
    this.#controller = parts.controller
    this.#signals = signals
    this.#check = new ProbeCheck(parts)
  }

  start(): void {
    // Set before subscribing, so that a stream which emits its present state at once doesn't count
    // as a change of server.
    this.#lastServerId = serverIdOf(this.#controller.state)
    this.#follow(this.#signals.networkChanges, () => this.#signal('network_change'))
    this.#follow(this.#signals.foreground, () => this.#signal('foreground'))
    this.#follow(this.#controller.stream, facts => this.#followServer(serverIdOf(facts)))
    this.#signal('app_start')
  }

  /** Ends a probe under way. */
  close(): void {
    this.#check.close()
    this.#subscriptions.unsubscribe()
    this.#settleTimer?.cancel()
  }

  #follow<T>(stream: Observable<T>, next: (value: T) => void): void {
    // Without a handler RxJS would throw the error as an uncaught one. The failed stream has
    // ended, but the others go on.
    const error = (error: unknown) =>
      probeLogger.warning(`a signal of the tarn-lumo-link probe failed: ${errorNameOf(error)}`)
    this.#subscriptions.add(stream.subscribe({ next, error }))
  }

  #followServer(serverId: string | undefined): void {
    if (serverId === this.#lastServerId) return
    // Kept for no server as well, so binding the same one again after a break counts as a change.
    this.#lastServerId = serverId
    if (serverId !== undefined) this.#signal('server_change')
  }

  #signal(trigger: ProbeTrigger): void {
    if (readTarnLumoLinkProbeSwitches().triggers.has(trigger)) this.#pendingTrigger = trigger
    else probeLogger.fine(`no tarn-lumo-link probe: the trigger ${trigger} is off`)
    // During a check the trigger just waits; `#runNextCheck` arms the timer at its end.
    if (!this.#isRunning) this.#armSettle()
  }

  #armSettle(): void {
    // A check that ends after `close` comes through here too and must not start another timer.
    if (!this.#pendingTrigger || this.#subscriptions.closed) return
    this.#settleTimer?.cancel()
    this.#settleTimer = clock.after(settleTime, () =>
      unawaited(this.#runNextCheck(), 'checking the remote link'),
    )
  }

  async #runNextCheck(): Promise<void> {
    const trigger = this.#pendingTrigger
    if (!trigger) return
    // Cleared before the check starts, so that whatever is pending afterwards came in during it.
    this.#pendingTrigger = undefined
    this.#isRunning = true
    try {
      await this.#check.run(trigger)
    } catch (error) {
      probeLogger.warning(`the check of the tarn-lumo-link probe failed: ${errorNameOf(error)}`)
    }
    // Also reached after a failure, since the error is caught above; otherwise no further check
    // would start.
    this.#isRunning = false
    this.#armSettle()
  }
}
