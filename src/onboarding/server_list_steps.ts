import { Subscription } from 'rxjs'
import { clock, type Timer } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import { CoreConnectingState } from './connecting_steps.ts'
import { CoreInitializingState } from './core_steps.ts'
import type { OnboardingCore } from './onboarding_core.ts'
import { OnboardingCoresNotifier } from './onboarding_cores_notifier.ts'
import { CoreSelectionStep } from './onboarding_state.ts'
import type { OnboardingStateManager } from './onboarding_state_manager.ts'
import type { ServerChoice } from './server_choice.ts'
import type { ServerRow } from './server_list.ts'
import { LoginState } from './start_steps.ts'

const pollPause = 1000
/** While a list is shown, the servers themselves are asked no more often. */
const refreshPause = 60_000

/** A second tap within this time was meant for the step that the first one has left. */
const doubleTapTime = 1000

/** The steps that keep asking the cloud for the account's servers. */
abstract class ServerListStep extends CoreSelectionStep {
  readonly #work = new Subscription()
  #poll: Timer | undefined
  /** When the user came back to the servers from a later step. */
  #returnedAt: number | undefined

  /** A server that is bound when the step begins is gone on with, rather than left. */
  protected abstract readonly goesOnWithBoundServer: boolean
  protected abstract readonly waitsBeforeFirstPoll: boolean
  protected abstract loadFrom(choice: ServerChoice): Promise<void>
  protected abstract onRows(rows: readonly ServerRow[]): void

  override activate(): void {
    const from = this.manager.currentState
    if (from instanceof ServerListStep) this.#returnedAt = from.#returnedAt
    else if (!(from instanceof LoginState)) this.#returnedAt = clock.elapsed()
    const { port } = this.manager.appStart
    if (port.read(({ rootStarted }) => !rootStarted)) port.probeNow()
    if (port.binding) {
      if (this.goesOnWithBoundServer) return this.#moveOn()
      port.unpair()
    }
    // Servers can't be found offline, and without one there are no settings to end that.
    port.setForcedOffline(false)
    const choice = this.manager.serverChoice()
    this.#work.add(() => choice.close())
    this.#work.add(choice.lists.subscribe(({ state, rows }) => state === 'loaded' && this.onRows(rows)))
    this.#work.add(port.screenChanges.subscribe(() => port.binding && this.#moveOn()))
    if (this.waitsBeforeFirstPoll) this.#pollSoon(choice)
    else this.#pollNow(choice)
  }

  /** Signs the user out. */
  override async goBack(): Promise<void> {
    const isDoubleTap = this.#returnedAt !== undefined && clock.elapsed() - this.#returnedAt < doubleTapTime
    if (!isDoubleTap) await super.goBack()
  }

  protected override stopWork(): void {
    this.#poll?.cancel()
    this.#work.unsubscribe()
  }

  /** A library that has stayed after a failure isn't for the next user. */
  protected override async undo(): Promise<void> {
    await this.manager.coreHolder.disposeCore()
    await this.manager.logOut()
  }

  protected override goToPrevious(): void {
    this.goTo(new LoginState(this.manager), 'User clicked back to login')
  }

  /** The connectivity has found the stored server after all. */
  #moveOn(): void {
    this.stopWork()
    this.goTo(new CoreInitializingState(this.manager), 'A late restore bound the stored server')
  }

  #pollNow(choice: ServerChoice): void {
    // In a pocket, nobody sees the list.
    const { value = 'resumed' } = phone.lifecycle.state
    if (value === 'resumed') unawaited(this.loadFrom(choice), 'loading the servers')
    this.#pollSoon(choice)
  }

  #pollSoon(choice: ServerChoice): void {
    if (!this.#work.closed) this.#poll = clock.after(pollPause, () => this.#pollNow(choice))
  }
}

export class CoreSearchState extends ServerListStep {
  protected override readonly goesOnWithBoundServer = false
  protected override readonly waitsBeforeFirstPoll = false

  protected override loadFrom(choice: ServerChoice): Promise<void> {
    return choice.load()
  }

  protected override onRows(rows: readonly ServerRow[]): void {
    const servers = new OnboardingCoresNotifier(rows)
    this.goTo(new CoreSelectionState(this.manager, servers), `Discovered servers: ${rows.length}`)
  }
}

export class CoreSelectionState extends ServerListStep {
  readonly servers: OnboardingCoresNotifier
  /** From a server that couldn't be connected to or updated. */
  readonly isReturn: boolean
  protected override readonly waitsBeforeFirstPoll = true
  #refreshedAt = clock.elapsed()

  constructor(manager: OnboardingStateManager, servers: OnboardingCoresNotifier, { isReturn = false } = {}) {
    super(manager)
    this.servers = servers
    this.isReturn = isReturn
  }

  selectCore(core: OnboardingCore): void {
    const next = new CoreConnectingState(this.manager, core, this.servers)
    this.goTo(next, `Core selected. Core name: ${core.server.name}`)
  }

  protected override get goesOnWithBoundServer(): boolean {
    return !this.isReturn
  }

  protected override async loadFrom(choice: ServerChoice): Promise<void> {
    const refresh = clock.elapsed() - this.#refreshedAt > refreshPause
    if (refresh) this.#refreshedAt = clock.elapsed()
    await choice.load({ refresh })
    // A list that is the same as before isn't told of, though a server that has gone away was seen longer ago by now.
    this.servers.refresh()
  }

  protected override onRows(rows: readonly ServerRow[]): void {
    this.servers.updateRows(rows)
  }
}
