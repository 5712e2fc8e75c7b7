import type { DiscoveredTarnCore } from '#src/connectivity/network/discovery/discovered_tarn_core.ts'
import { recordEntryOf } from '#src/connectivity/network/discovery/discovery_entry.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import type { OnboardingStateManager } from './onboarding_state_manager.ts'
import { readableServerOf } from './server_list.ts'

/**
 * One step on the way to the main application. Each object is one visit to the step: activated once, disposed once when
 * it is left or when the way to it was refused.
 */
export abstract class OnboardingState {
  readonly manager: OnboardingStateManager

  constructor(manager: OnboardingStateManager) {
    this.manager = manager
  }

  /** What the logs and the analytics call the step. */
  get name(): string {
    return this.constructor.name
  }

  /** The bound server as the cloud last described it; none when that can't be read. */
  get boundEntry(): DiscoveredTarnCore | undefined {
    const entry = recordEntryOf(this.manager.appStart.port.binding?.record)
    return entry && readableServerOf(entry)
  }

  /** Begins the step's own work, which isn't waited for. */
  activate(): void {}

  dispose(): void {}

  /** Refused when this step is no longer the current one, so that late results change nothing. */
  protected goTo(next: OnboardingState, reason: string): void {
    this.manager.transition(this, next, reason)
  }
}

/** The steps from the search for a server to its first synchronisation: one page shows them all. */
export abstract class CoreSelectionStep extends OnboardingState {
  #isGoingBack = false

  /** The page waits meanwhile; "onboarding.go_back_ended" tells it of the end. */
  get isGoingBack(): boolean {
    return this.#isGoingBack
  }

  /** Leaves for the screen before. Further taps on back do nothing. */
  async goBack(): Promise<void> {
    if (this.#isGoingBack) return
    this.#isGoingBack = true
    bus.emit(new Event('onboarding.go_back'))
    this.stopWork()
    try {
      await this.undo()
    } finally {
      this.goToPrevious()
      this.#isGoingBack = false
      bus.emit(new Event('onboarding.go_back_ended'))
    }
  }

  override dispose(): void {
    this.stopWork()
  }

  /** Ends what the step does, or at least its effect. */
  protected abstract stopWork(): void
  /** Takes back what was done so far. */
  protected abstract undo(): Promise<void>
  protected abstract goToPrevious(): void
}
