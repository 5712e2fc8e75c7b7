import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { chanceOf } from '#common/testing/chance.ts'
import { SoundClock } from './sound_clock.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

type Chance = ReturnType<typeof chanceOf>

/** Takes up to a tenth of a second to start, as all do, and makes no sound before the page is touched. */
abstract class Browser {
  state = 'suspended'
  isTouched = false
  #ranFor = 0
  #runsSince: number | undefined
  #unheard: (() => void)[] = []
  protected readonly chance: Chance

  constructor(chance: Chance) {
    this.chance = chance
  }

  get currentTime(): number {
    return this.#ranFor + (this.#runsSince === undefined ? 0 : performance.now() - this.#runsSince)
  }

  protected set runs(runs: boolean) {
    this.#ranFor = this.currentTime
    this.#runsSince = runs ? performance.now() : undefined
  }

  resume(): Promise<void> {
    if (!this.isTouched) return new Promise(resolve => this.#unheard.push(resolve))
    return this.start().then(() => {
      for (const resolve of this.#unheard.splice(0)) resolve()
    })
  }

  protected pause = () => new Promise(resolve => setTimeout(resolve, this.chance(100)))
  protected abstract start(): Promise<void>
  abstract suspend(): Promise<void>
}

/** Stops at once, and forgets that when it had begun to start. */
class QuickBrowser extends Browser {
  protected async start() {
    if (this.state === 'running') return
    this.runs = true
    await this.pause()
    this.state = 'running'
  }

  async suspend() {
    this.runs = false
    this.state = 'suspended'
  }
}

/** Does one after the other, and has nothing to start as long as it says that it runs. */
class SlowBrowser extends Browser {
  #last = Promise.resolve()

  protected async start() {
    if (this.state !== 'running') await this.#become('running')
  }

  suspend = () => this.#become('suspended')

  #become(state: string): Promise<void> {
    this.#last = this.#last.then(this.pause).then(() => {
      this.runs = state === 'running'
      this.state = state
    })
    return this.#last
  }
}

test.each([QuickBrowser, SlowBrowser])(
  'what is to be heard is heard within two seconds, and what is paused stands: %o',
  async Browser => {
    for (let history = 0; history < 500; history++) {
      const chance = chanceOf(history)
      const browser = new Browser(chance)
      const clock = new SoundClock(browser as never)
      // Browsers let pages in the background do something once in a second.
      const turns = setInterval(() => clock.watch(), [100, 1000][chance(2)])
      let isWanted = false
      for (let steps = 2 + chance(8); steps > 0; steps--) {
        if (steps === 1 || chance(4) === 0) browser.isTouched = true
        else isWanted = chance(2) === 0
        clock.run(isWanted)
        await vi.advanceTimersByTimeAsync(chance(2) * chance(150))
      }
      await vi.advanceTimersByTimeAsync(2000)
      const { currentTime } = browser
      await vi.advanceTimersByTimeAsync(100)
      expect(browser.currentTime > currentTime, `history ${history}`).toBe(isWanted)
      clearInterval(turns)
    }
  },
)

/** Says that it runs as soon as it is there. */
class SlowLoudspeaker {
  state = 'running'
  readonly #delay: number
  #startedAt = performance.now()

  constructor(delay: number) {
    this.#delay = delay
  }

  get currentTime(): number {
    return this.state === 'running' ? Math.max(0, performance.now() - this.#startedAt - this.#delay) : 0
  }

  async resume() {
    this.#startedAt = performance.now()
    this.state = 'running'
  }

  async suspend() {
    this.state = 'suspended'
  }
}

test.each([
  [800, 900],
  [1500, 2800],
])('a loudspeaker that takes %s ms to start is heard after %s', async (delay, heardAfter) => {
  await vi.advanceTimersByTimeAsync(5000)
  const browser = new SlowLoudspeaker(delay)
  const clock = new SoundClock(browser as never)
  clock.run(true)
  const turns = setInterval(() => clock.watch(), 100)
  await vi.advanceTimersByTimeAsync(heardAfter)
  expect(browser.currentTime).toBeGreaterThan(0)
  clearInterval(turns)
})
