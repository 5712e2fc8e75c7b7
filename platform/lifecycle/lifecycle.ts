import { type ValueListenable, ValueNotifier } from '#common/change_notifier.ts'

/** `hidden`: no page shows the application. `paused`: sent to the background, running on. */
export type LifecycleState = 'resumed' | 'inactive' | 'hidden' | 'paused' | 'detached'

export interface Lifecycle {
  /** None until the phone has reported one. */
  readonly state: ValueListenable<LifecycleState | undefined>
  /** Sends the application to the background, as the back gesture does at the start page. */
  moveToBackground(): void
}

export class LifecycleStandIn implements Lifecycle {
  readonly state = new ValueNotifier<LifecycleState | undefined>(undefined)

  moveToBackground(): void {
    this.report('paused')
  }

  report(state: LifecycleState | undefined): void {
    this.state.value = state
  }
}
