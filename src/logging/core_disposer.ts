import type { Subscription } from 'rxjs'
import type { Listenable, Listener } from '#common/change_notifier.ts'
import type { Timer } from '#common/clock.ts'
import type { EventBus, EventHandler } from '#src/events/event_bus.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'

/** What is to be undone when a server's `Core` ends. The services of the `Core` add to it while they run. */
export class CoreDisposer {
  readonly #bus: EventBus
  readonly #logger = Logger.named('CoreDisposer')
  #steps: (() => unknown)[] = []
  #disposed = false

  constructor(bus: EventBus) {
    this.#bus = bus
  }

  /** True from the moment it begins. */
  get disposed(): boolean {
    return this.#disposed
  }

  busHandler<P>(name: string, handler: EventHandler<P>): void {
    this.#bus.addEventHandler(name, handler)
    this.#steps.push(() => this.#bus.removeEventHandler(name, handler))
  }

  listen(notifier: Listenable, listener: Listener): void {
    notifier.addListener(listener)
    this.#steps.push(() => notifier.removeListener(listener))
  }

  subscription<S extends Pick<Subscription, 'unsubscribe'>>(subscription: S): S {
    this.#steps.push(() => subscription.unsubscribe())
    return subscription
  }

  timer<T extends Pick<Timer, 'cancel'>>(timer: T): T {
    this.#steps.push(() => timer.cancel())
    return timer
  }

  /** The last one first; one that fails doesn't hold up the others. */
  async disposeAll(): Promise<void> {
    this.#disposed = true
    const steps = this.#steps.reverse()
    this.#steps = []
    for (const step of steps) {
      try {
        await step()
      } catch (error) {
        this.#logger.warning('Core teardown step failed', error, stackOf(error))
      }
    }
  }
}
