import { type Observable, Subject } from 'rxjs'
import { Answer } from '../answer.ts'

export interface CarConnectionHost {
  /** May fail or never answer. */
  isCarConnected(): Promise<boolean>
  readonly changes: Observable<boolean>
}

export class CarConnectionStandIn implements CarConnectionHost {
  readonly answer = new Answer<[], boolean>('carConnection.isCarConnected', () => this.#isConnected)
  readonly isCarConnected = this.answer.ask
  readonly changes = new Subject<boolean>()
  #isConnected = false

  report(isConnected: boolean): void {
    // Set first: `next` runs subscribers at once, and they may ask.
    this.#isConnected = isConnected
    this.changes.next(isConnected)
  }
}
