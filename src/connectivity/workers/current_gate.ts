import { type Observable, Subject, type Subscription } from 'rxjs'
import type { IsolateContext } from './isolate_context.ts'
import type { IsolateRequestGate } from './isolate_request_gate.ts'

/** One gate after the other, as the main thread's bridge is lost and joined again, with one stream of contexts. */
export class CurrentGate {
  readonly #contexts = new Subject<IsolateContext>()
  #gate: IsolateRequestGate
  #subscription: Subscription | undefined

  constructor(gate: IsolateRequestGate) {
    this.#gate = gate
    this.follow(gate)
  }

  get gate(): IsolateRequestGate {
    return this.#gate
  }

  /** Completes when a gate ends for any other reason than a lost bridge. */
  get contexts(): Observable<IsolateContext> {
    return this.#contexts
  }

  follow(gate: IsolateRequestGate): void {
    this.#subscription?.unsubscribe()
    this.#gate = gate
    this.#subscription = gate.contexts.subscribe({
      next: context => this.#contexts.next(context),
      complete: () => {
        if (!gate.bridgeLost) this.#contexts.complete()
      },
    })
    if (gate.context) this.#contexts.next(gate.context)
  }

  close(): void {
    this.#gate.close()
    this.#contexts.complete()
  }
}
