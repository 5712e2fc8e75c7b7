/*
 * Makes the `Core` of a bound server, and has it synchronised first if its library has never come
 * over completely. From there the way leads to the choice of a profile, or straight to
 * `ReadyState` if one is known already. Both steps look at `isLeft` after their long waits, since
 * leaving doesn't stop the call that is running. A failure in either takes the `Core` away and
 * leads back to the search.
 */
import { unawaited } from '#common/failures.ts'
import { AppStartupProfiler } from '#src/analytics/app_startup_profiler.ts'
import type { Core } from '#src/core/core.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { TaskFailure, TaskSuccess } from '#src/tasks/task_result.ts'
import { CoreSelectionStep } from './onboarding_state.ts'
import type { OnboardingStateManager } from './onboarding_state_manager.ts'
import { ProfileSelectionState, ReadyState } from './profile_steps.ts'
import { CoreSearchState } from './server_list_steps.ts'

/** The steps that make a bound server's `Core` ready. Whoever leaves them backwards leaves without it. */
abstract class CoreStep extends CoreSelectionStep {
  protected isLeft = false

  protected override stopWork(): void {
    this.isLeft = true
  }

  protected override undo(): Promise<void> {
    return this.manager.coreHolder.disposeCore()
  }

  protected override goToPrevious(): void {
    this.goTo(new CoreSearchState(this.manager), 'User clicked back button')
  }

  protected async fail(event: string, reason: string, { keepsLibrary = false } = {}): Promise<void> {
    bus.emit(new Event(event))
    try {
      // When the disposal fails too, the `finally` still brings the user to the search, and the
      // error goes on to the caller.
      await this.manager.coreHolder.disposeCore({ keepsLibrary })
    } finally {
      this.goTo(new CoreSearchState(this.manager), reason)
    }
  }
}

export class CoreInitializingState extends CoreStep {
  override activate(): void {
    AppStartupProfiler.instance.reportEvent('Entered CoreInitializingState')
    // `#create` settles after it has chosen the next step, also when it failed, so the first frame
    // is allowed only once that is known.
    unawaited(
      this.#create().finally(() => this.manager.allowFirstFrame()),
      'making the Core',
    )
  }

  async #create(): Promise<void> {
    const { manager } = this
    try {
      const core = await manager.coreHolder.initializeCore()
      if (this.isLeft) return
      bus.emit(new Event('CoreEvent.coreCreationSuccess', core))
      // Awaited inside the `try`, so that an `init` that fails is treated like a `Core` that could
      // not be made.
      await this.#goOnWith(core)
    } catch (error) {
      // Going back disposes of the `Core` under the running call, so an error after that is no
      // failure to report, and the next step is already set.
      if (this.isLeft) return
      Loggers.onboarding.severe('failure creating core', error, stackOf(error))
      const reason = `failed to create core: ${error}`
      // The library may be sound although the `Core` failed, so it is kept for another try.
      await this.fail('onboarding.core_creation_failed', reason, { keepsLibrary: true })
    }
  }

  async #goOnWith(core: Core): Promise<void> {
    const made = 'Core instance created, initial sync'
    // Returns before `init`, which `CoreSyncingState` calls itself once the library is there.
    if (!core.initialSyncCompleted)
      return this.goTo(new CoreSyncingState(this.manager, core), `${made} not completed`)
    await core.init()
    if (core.profile) this.goTo(new ReadyState(this.manager), `${made} completed, profile already selected`)
    else this.goTo(new ProfileSelectionState(this.manager, core), `${made} completed, profile not selected`)
  }
}

/** Brings the server's library to the phone for the first time. */
export class CoreSyncingState extends CoreStep {
  readonly core: Core

  constructor(manager: OnboardingStateManager, core: Core) {
    super(manager)
    this.core = core
  }

  override activate(): void {
    unawaited(this.#sync(), 'the first synchronisation')
  }

  async #sync(): Promise<void> {
    const { core } = this
    // Without a library there are no settings to end the offline mode, which the phone has when its library was lost.
    this.manager.appStart.port.setForcedOffline(false)
    try {
      const result = await core.sync({ cause: 'onboarding' })
      if (this.isLeft) return
      if (!(result instanceof TaskSuccess))
        throw new Error(`sync failed: ${result instanceof TaskFailure ? result.error : 'it was given up'}`)
      // The library has just come over, so `init` is told not to synchronise once more.
      await core.init({ coreSync: false })
      this.goTo(new ProfileSelectionState(this.manager, core), 'Core sync completed successfully')
    } catch (error) {
      if (this.isLeft) return
      Loggers.onboarding.severe('failed to sync core during onboarding', error, stackOf(error))
      const reason = `Error syncing to core, err: ${error},\nstackTrace: ${stackOf(error)}`
      // Unlike a failed creation this doesn't keep the library, which may have come over only in
      // part.
      await this.fail('onboarding.core_syncing_failed', reason)
    }
  }
}
