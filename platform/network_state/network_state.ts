import { type Observable, Subject } from 'rxjs'
import { Answer } from '../answer.ts'

export type NetworkKind = 'bluetooth' | 'wifi' | 'ethernet' | 'mobile' | 'vpn' | 'other' | 'none'

export interface NetworkState {
  /** The networks that the phone is on now; `['none']` without one. May fail or never answer. */
  check(): Promise<NetworkKind[]>
  readonly changes: Observable<NetworkKind[]>
}

export class NetworkStateStandIn implements NetworkState {
  readonly answer = new Answer<[], NetworkKind[]>('networkState.check', () => this.#kinds)
  readonly check = this.answer.ask
  readonly changes = new Subject<NetworkKind[]>()
  #kinds: NetworkKind[] = ['wifi']

  /** The phone changes to these networks. */
  report(...kinds: NetworkKind[]): void {
    this.#kinds = kinds.length > 0 ? kinds : ['none']
    this.changes.next(this.#kinds)
  }
}
