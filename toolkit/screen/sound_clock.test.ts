import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { chanceOf } from '#common/testing/chance.ts'
import { SoundClock } from './sound_clock.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

type Chance = ReturnType<typeof chanceOf>

/** Takes up to a tenth of a second to start, as all do, and makes no sound before the page is touched. */
abstract class Browser extends EventTarget {
  state = 'suspended'
  isTouched = false
  #ranFor = 0
  #runsSince: number | undefined
  #unheard: (() => void)[] = []
  protected readonly chance: Chance

  constructor(chance: Chance) {
    super()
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

/** Says that its clock runs, which takes a first piece of the sound at each start and then stands for five seconds. */
class SlowLoudspeaker extends EventTarget {
  state = 'suspended'
  readonly touch = Promise.withResolvers<void>()
  #ranFor = 0
  #runsFrom = Number.POSITIVE_INFINITY

  get currentTime(): number {
    return this.#ranFor + Math.max(0, performance.now() - this.#runsFrom)
  }

  async resume() {
    await this.touch.promise
    this.state = 'running'
    this.#ranFor += 50
    this.#runsFrom = performance.now() + 5000
  }

  async suspend() {
    this.lose()
    this.state = 'suspended'
  }

  lose() {
    this.#ranFor = this.currentTime
    this.#runsFrom = Number.POSITIVE_INFINITY
  }
}

test('a slow loudspeaker is waited for at each start, and a clock that is lost starts anew after a second', async () => {
  const browser = new SlowLoudspeaker()
  const clock = new SoundClock(browser as never)
  const turns = setInterval(() => clock.watch(), 100)
  const expectSoundAfter = async (milliseconds: number) => {
    await vi.advanceTimersByTimeAsync(milliseconds - 100)
    const { currentTime } = browser
    await vi.advanceTimersByTimeAsync(100)
    expect(browser.currentTime).toBeGreaterThan(currentTime)
  }
  clock.run(true)
  await vi.advanceTimersByTimeAsync(5000)
  browser.touch.resolve()
  clock.run(true)
  await expectSoundAfter(5100)
  clock.run(false)
  await vi.advanceTimersByTimeAsync(500)
  clock.run(true)
  await expectSoundAfter(5100)
  await vi.advanceTimersByTimeAsync(1000)
  browser.lose()
  await expectSoundAfter(1200 + 5100)
  clearInterval(turns)
})

/** Can be unplugged, as Chromium tells of it: asked to run without one, it never answers, and has to be stopped first. */
class Loudspeaker extends EventTarget {
  isPlugged = true
  state = 'suspended'
  #isAsked = false

  get currentTime(): number {
    return this.state === 'running' ? performance.now() : 0
  }

  resume(): Promise<void> {
    if (!this.#isAsked && this.isPlugged) this.state = 'running'
    else if (!this.#isAsked) this.unplug()
    this.#isAsked = true
    return this.isPlugged ? Promise.resolve() : new Promise(() => {})
  }

  async suspend() {
    this.state = 'suspended'
    this.#isAsked = false
  }

  unplug() {
    this.isPlugged = false
    this.state = 'suspended'
    this.#isAsked = false
    this.dispatchEvent(new Event('error'))
  }
}

test('music goes on by itself when the only loudspeaker is there again', async () => {
  const loudspeaker = new Loudspeaker()
  const clock = new SoundClock(loudspeaker as never)
  const turns = setInterval(() => clock.watch(), 100)
  clock.run(true)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(loudspeaker.state).toBe('running')
  loudspeaker.unplug()
  // Somebody goes on using the page.
  const touches = setInterval(() => clock.run(true), 3000)
  await vi.advanceTimersByTimeAsync(60_000)
  loudspeaker.isPlugged = true
  await vi.advanceTimersByTimeAsync(6200)
  expect(loudspeaker.state).toBe('running')
  clearInterval(turns)
  clearInterval(touches)
})
