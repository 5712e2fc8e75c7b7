import { isMainThread } from 'node:worker_threads'
import { type Clock, replaceClock, type Timer } from '#common/clock.ts'

/** How time goes since some moment: the same for all threads and processes that share an evening. */
export interface Pace {
  /** That moment, in real time and in the evening's: milliseconds since 1970. */
  readonly since: number
  readonly at: number
  readonly speed: number
}

const realNow = () => performance.timeOrigin + performance.now()
const longestDelay = 2 ** 31 - 1

/** Goes many times as fast as real time, and may change its pace. */
export class EveningClock implements Clock {
  readonly #timers = new Set<EveningTimer>()
  readonly #startedAt: number
  #pace: Pace

  constructor(pace: Pace) {
    this.#pace = pace
    this.#startedAt = this.now()
  }

  get pace(): Pace {
    return this.#pace
  }

  set pace(pace: Pace) {
    this.#pace = pace
    for (const timer of this.#timers) timer.wait()
  }

  /** To go on from now at this speed. */
  atSpeed(speed: number): Pace {
    return { since: realNow(), at: this.now(), speed }
  }

  /** How many are still to ring. */
  get timers(): number {
    return this.#timers.size
  }

  now(): number {
    const { since, at, speed } = this.#pace
    return at + (realNow() - since) * speed
  }

  elapsed(): number {
    return this.now() - this.#startedAt
  }

  after(milliseconds: number, action: () => void): Timer {
    return new EveningTimer(this, this.#timers, milliseconds, action, undefined)
  }

  every(milliseconds: number, action: () => void): Timer {
    return new EveningTimer(this, this.#timers, milliseconds, action, Math.max(milliseconds, 1))
  }
}

class EveningTimer implements Timer {
  readonly #clock: EveningClock
  readonly #running: Set<EveningTimer>
  readonly #action: () => void
  readonly #period: number | undefined
  #due: number
  #handle: NodeJS.Timeout | undefined

  constructor(
    clock: EveningClock,
    running: Set<EveningTimer>,
    milliseconds: number,
    action: () => void,
    period: number | undefined,
  ) {
    this.#clock = clock
    this.#running = running
    this.#action = action
    this.#period = period
    this.#due = clock.now() + Math.max(milliseconds, 0)
    running.add(this)
    this.wait()
  }

  get isActive(): boolean {
    return this.#running.has(this)
  }

  wait(): void {
    clearTimeout(this.#handle)
    const left = Math.ceil((this.#due - this.#clock.now()) / this.#clock.pace.speed)
    this.#handle = setTimeout(() => this.#ring(), Math.min(Math.max(left, 0), longestDelay))
  }

  cancel(): void {
    clearTimeout(this.#handle)
    this.#running.delete(this)
  }

  #ring(): void {
    const now = this.#clock.now()
    if (now < this.#due) return this.wait()
    if (this.#period === undefined) this.cancel()
    else {
      // What was held up doesn't make up for each missed turn.
      this.#due = Math.max(this.#due + this.#period, now)
      this.wait()
    }
    this.#action()
  }
}

const channel = new BroadcastChannel('the pace of an evening') as BroadcastChannel & { unref(): void }
channel.unref()
const hello = 'hello'

function followPace(): EveningClock {
  const clock = new EveningClock(JSON.parse(process.env['EVENING_PACE']!))
  replaceClock(clock)
  return clock
}

/** For the phone's main thread. Its workers load this file before their work, and keep the same time. */
export function shareEvening() {
  const clock = followPace()
  process.env['NODE_OPTIONS'] = `--import ${import.meta.url.split('?')[0]}`
  channel.onmessage = ({ data }: { data: unknown }) => {
    if (data === hello) channel.postMessage(clock.pace)
  }
  return {
    clock,
    setPace(pace: Pace): void {
      clock.pace = pace
      process.env['EVENING_PACE'] = JSON.stringify(pace)
      channel.postMessage(pace)
    },
  }
}

if (!isMainThread && process.env['EVENING_PACE']) {
  const clock = followPace()
  channel.onmessage = ({ data }: { data: unknown }) => {
    if (data !== hello) clock.pace = data as Pace
  }
  // The pace may have changed while this thread was being started.
  channel.postMessage(hello)
}
