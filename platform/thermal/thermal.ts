/*
 * Holds a thermal state that `report` sets: the function behind `state` reads it, and subscribers
 * of `stateChanges` hear of each report.
 */
import { type Observable, Subject } from 'rxjs'
import { Answer } from '../answer.ts'

/** How hot the phone is. */
export type ThermalState = 'none' | 'light' | 'moderate' | 'severe' | 'critical' | 'emergency' | 'shutdown'

export interface Thermal {
  state(): Promise<ThermalState>
  readonly stateChanges: Observable<ThermalState>
}

export class ThermalStandIn implements Thermal {
  readonly stateAnswer = new Answer<[], ThermalState>('thermal.state', () => this.#state)
  readonly state = this.stateAnswer.ask
  readonly stateChanges = new Subject<ThermalState>()
  #state: ThermalState = 'none'

  report(state: ThermalState): void {
    // Stored first, since `next` runs the subscribers at once and one may ask for the state.
    this.#state = state
    this.stateChanges.next(state)
  }
}
