/*
 * Takes a chosen server from the first connection attempt to the point where its `Core` can be
 * made, by way of a server update when one is needed. Each step has its own abort signal, fired on
 * leaving, so that an answer that comes late moves nobody on. A connection that times out leads
 * back to the search, and an update that fails leads back to the list. A server that needs no
 * update, or has ended it, goes on to `CoreInitializingState`.
 */
import { unawaited } from '#common/failures.ts'
import { serverInfoOf } from '#src/connectivity/network/discovery/discovered_tarn_core.ts'
import { waitForServerUpdate } from '#src/connectivity/network/server_update_wait.ts'
import { CoreUpdateUtility } from '#src/core/core_update_utility.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { CoreInitializingState } from './core_steps.ts'
import type { OnboardingCore } from './onboarding_core.ts'
import type { OnboardingCoresNotifier } from './onboarding_cores_notifier.ts'
import { CoreSelectionStep } from './onboarding_state.ts'
import type { OnboardingStateManager } from './onboarding_state_manager.ts'
import { CoreSearchState, CoreSelectionState } from './server_list_steps.ts'

/** The steps between the choice of a server and its `Core`. */
abstract class ChosenServerStep extends CoreSelectionStep {
  readonly core: OnboardingCore
  readonly servers: OnboardingCoresNotifier
  /** Aborted when the step is left. */
  readonly #leaving = new AbortController()

  constructor(manager: OnboardingStateManager, core: OnboardingCore, servers: OnboardingCoresNotifier) {
    super(manager)
    this.core = core
    this.servers = servers
  }

  protected get left(): AbortSignal {
    return this.#leaving.signal
  }

  protected override stopWork(): void {
    this.#leaving.abort()
  }

  protected override undo(): Promise<void> {
    return this.manager.coreHolder.disposeCore()
  }

  protected override goToPrevious(): void {
    this.goTo(new CoreSearchState(this.manager), 'User clicked back button')
  }

  protected backToList(reason: string): void {
    // Hands on the servers this step was given, so the list can show what the search had found
    // before.
    this.goTo(new CoreSelectionState(this.manager, this.servers, { isReturn: true }), reason)
  }
}

/** Binds the chosen server, and waits until it answers. */
export class CoreConnectingState extends ChosenServerStep {
  override activate(): void {
    unawaited(this.#connect(), 'connecting to the chosen server')
  }

  async #connect(): Promise<void> {
    const { manager, core, left } = this
    const choice = manager.serverChoice()
    // Has to be registered before the wait below begins: whoever leaves during the wait thereby
    // closes the choice, which would otherwise go on connecting.
    left.addEventListener('abort', () => choice.close())
    const result = await core.selectCore(server => choice.connect(server))
    // Leaving has already set the next step, and a `goTo` from here would override it.
    if (left.aborted) return
    if (result === 'connected') return this.#goOn()
    if (result === 'timedOut') {
      Loggers.onboarding.info('connection failed')
      bus.emit(new Event('onboarding.core_connection_failed'))
      return this.goTo(new CoreSearchState(manager), 'Attempts to connect to the core have timed out.')
    }
    const reason = 'The connect to the core was closed'
    // What is neither connected nor timed out counts as closed. An empty list would leave nothing
    // to choose, so the search starts again instead.
    if (this.servers.isEmpty) this.goTo(new CoreSearchState(manager), reason)
    else this.backToList(reason)
  }

  #goOn(): void {
    const { manager, core, servers } = this
    if (serverInfoOf(core.server).canUpdateForSync) {
      const next = new CoreUpdatingState(manager, core, servers)
      this.goTo(next, 'Connected to the TarnServer, server update required')
    } else {
      this.goTo(new CoreInitializingState(manager), 'Successfully connected to the core')
    }
  }
}

/** Has the server update itself, since it is too old for this application. */
export class CoreUpdatingState extends ChosenServerStep {
  override activate(): void {
    // Takes what the request or the wait throws, so that the user gets back to the list instead of
    // being stuck in this step.
    this.#update().catch(error => {
      Loggers.onboarding.severe(`the Tarn Server update failed: ${errorNameOf(error)}`)
      this.#fail('The Tarn Server update failed')
    })
  }

  async #update(): Promise<void> {
    const { port, starts } = this.manager.appStart
    const isAsked = await CoreUpdateUtility.triggerCoreUpdate(port.requests)
    if (this.left.aborted) return
    if (!isAsked) return this.#fail('Tarn Server update request failed')
    const end = await waitForServerUpdate(starts.controller.value, port, this.left)
    if (this.left.aborted) return
    if (end === 'done')
      return this.goTo(new CoreInitializingState(this.manager), 'TarnServer updated successfully')
    if (end === 'timedOut') return this.#fail('The Tarn Server update did not end')
    // Only a closed wait gets here. It goes back without the failure event that `#fail` emits.
    this.backToList('The Tarn Server update wait was closed')
  }

  #fail(reason: string): void {
    // The other callers have looked at the signal just before, but the `catch` in `activate` may
    // come here after the step was left.
    if (this.left.aborted) return
    bus.emit(new Event('onboarding.core_update_request_failed'))
    this.backToList(reason)
  }
}
