import { filter, merge, type Observable, Subject } from 'rxjs'
import * as z from 'zod'
import { unawaited } from '#common/failures.ts'
import type { NetworkKind, NetworkState } from '#platform/network_state/network_state.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { type DrellLumoRouteMount, ok, type Routes, readBodyAs } from '../server/route.ts'

/** By the words of those who ask for them. */
const fakes = { wifi: 'wifi', cellular: 'mobile', none: 'none' } as const satisfies Record<
  string,
  NetworkKind
>
export type DrellLumoFakeNetwork = keyof typeof fakes

const names = Object.keys(fakes) as DrellLumoFakeNetwork[]
const wish = z.object({ type: z.enum(names) })

/** The phone's network, unless a test pretends another one. */
export class DrellLumoNetwork implements NetworkState, DrellLumoRouteMount {
  readonly prefix = '/network'
  readonly changes: Observable<NetworkKind[]>
  readonly #phoneNetwork: NetworkState
  readonly #announced = new Subject<NetworkKind[]>()
  #fake: DrellLumoFakeNetwork | undefined
  /** How often a test has changed its mind. */
  #wishes = 0

  constructor(phoneNetwork: NetworkState) {
    this.#phoneNetwork = phoneNetwork
    this.changes = merge(this.#announced, phoneNetwork.changes.pipe(filter(() => !this.#fake)))
  }

  readonly routes: Routes = {
    '/': {
      GET: { answer: () => ok(this.#snapshot) },
      POST: {
        slot: 'action',
        answer: async ({ readBody }) => {
          const expected = `body must be {"type": one of ${names.join(', ')}}`
          this.pretend(readBodyAs(wish, await readBody(), expected).type)
          return ok(this.#snapshot)
        },
      },
    },
    '/reset': {
      POST: {
        slot: 'action',
        answer: async () => {
          if (await this.dropFakeAndReportOsNetwork()) return ok(this.#snapshot)
          const message =
            'the OS network check failed, so Lumo keeps the last fake network until the OS reports a change'
          return { status: 500, body: { error: 'Internal', message, ...this.#snapshot } }
        },
      },
    },
  }

  stop(): void {
    unawaited(this.dropFakeAndReportOsNetwork(), "going back to the phone's network")
  }

  async check(): Promise<NetworkKind[]> {
    return this.#fake ? [fakes[this.#fake]] : this.#phoneNetwork.check()
  }

  pretend(fake: DrellLumoFakeNetwork): void {
    this.#wishes++
    if (fake === this.#fake) return
    this.#fake = fake
    this.#announced.next([fakes[fake]])
  }

  /** False when the phone can't say which network it is on. */
  async dropFakeAndReportOsNetwork(): Promise<boolean> {
    if (!this.#fake) return true
    this.#fake = undefined
    const wishes = ++this.#wishes
    try {
      const kinds = await this.#phoneNetwork.check()
      if (wishes === this.#wishes) this.#announced.next(kinds)
      return true
    } catch (error) {
      const text = 'Drell Lumo network reset: the OS network check failed'
      Logger.named('drell_lumo').warning(text, error, stackOf(error))
      return false
    }
  }

  get #snapshot() {
    return { fake: this.#fake ?? null }
  }
}
