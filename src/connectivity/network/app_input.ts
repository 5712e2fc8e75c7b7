import { isEqual } from '#common/equality.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import { type AppSnapshot, initialApp } from './facts.ts'

const isForeground = (state: LifecycleState | undefined): boolean =>
  state === undefined || state === 'resumed' || state === 'inactive'

/** Gathers what the application is doing, and hands on each change. */
export class AppInput {
  readonly #onApp: (app: AppSnapshot) => void
  #app = initialApp
  /** What was told before the start. */
  #early: Partial<AppSnapshot> = {}
  #isStarted = false
  #isCarHeard = false

  constructor(onApp: (app: AppSnapshot) => void) {
    this.#onApp = onApp
  }

  /** Hands on the first state in any case. */
  start(app: { carAttached: boolean; lifecycle: LifecycleState | undefined; playing: boolean }): void {
    const { carAttached, lifecycle, playing } = app
    this.#isStarted = true
    this.#app = {
      ...initialApp,
      foreground: isForeground(lifecycle),
      playing,
      carAttached,
      ...this.#early,
    }
    this.#onApp(this.#app)
  }

  onLifecycle(state: LifecycleState | undefined): void {
    this.#change({ foreground: isForeground(state) })
  }

  onPlaying(playing: boolean): void {
    this.#change({ playing })
  }

  onCar(carAttached: boolean): void {
    this.#isCarHeard = true
    this.#change({ carAttached })
  }

  /** What was read at the start but came late: a live event knows better. */
  onLateCarRead(carAttached: boolean): void {
    if (!this.#isCarHeard) this.#change({ carAttached })
  }

  onBackgroundTask(backgroundTask: boolean): void {
    this.#change({ backgroundTask })
  }

  onRequestWaits(requestWaits: boolean): void {
    this.#change({ requestWaits })
  }

  #change(change: Partial<AppSnapshot>): void {
    if (!this.#isStarted) {
      this.#early = { ...this.#early, ...change }
      return
    }
    const next = { ...this.#app, ...change }
    if (isEqual(next, this.#app)) return
    this.#app = next
    this.#onApp(next)
  }
}
