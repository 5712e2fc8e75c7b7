/*
 * Stands in for the phone's battery. Each question is an `Answer`, so what comes back can be
 * changed while the program runs, and `report` changes the usual state and announces it.
 */
import { type Observable, Subject } from 'rxjs'
import { Answer } from '../answer.ts'

export type BatteryState = 'full' | 'charging' | 'connectedNotCharging' | 'discharging' | 'unknown'

/** Whether the phone is connected to power, as far as it knows. */
export const hasPower = (state: BatteryState): boolean => state !== 'discharging' && state !== 'unknown'

export interface Battery {
  /** In percent. */
  level(): Promise<number>
  state(): Promise<BatteryState>
  isInSaverMode(): Promise<boolean>
  readonly stateChanges: Observable<BatteryState>
}

export class BatteryStandIn implements Battery {
  readonly levelAnswer = new Answer<[], number>('battery.level', () => 100)
  readonly stateAnswer = new Answer<[], BatteryState>('battery.state', () => this.#state)
  readonly saverModeAnswer = new Answer<[], boolean>('battery.saverMode', () => false)
  /**
   * `ask` is an arrow function and keeps its `this`, so it can be handed on alone. The answers
   * must be initialized above.
   */
  readonly level = this.levelAnswer.ask
  readonly state = this.stateAnswer.ask
  readonly isInSaverMode = this.saverModeAnswer.ask
  readonly stateChanges = new Subject<BatteryState>()
  #state: BatteryState = 'full'

  report(state: BatteryState): void {
    // Set before the announcement, so that a subscriber who asks for the state at once gets the
    // new one.
    this.#state = state
    this.stateChanges.next(state)
  }
}
