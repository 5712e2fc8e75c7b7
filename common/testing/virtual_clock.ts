import { type Clock, replaceClock, type Timer } from '../clock.ts'

interface Entry extends Timer {
  due: number
  action(): void
  readonly period: number | undefined
}

/** However slow the disk is, it takes no time of a clock that stands still. */
const isDiskBusy = () =>
  process.getActiveResourcesInfo().some(resource => /^(FSReq|CloseReq|FileHandleReadWrap)/.test(resource))

/** Lets promises that are ready run on, and files be read: several rounds, since one often waits for another. */
export async function settle(): Promise<void> {
  for (let round = 0; round < 10; round++) {
    do await new Promise(resolve => setImmediate(resolve))
    while (isDiskBusy())
  }
}

/** A clock that stands still until a test moves it; between two timers everything that is ready runs. */
export class VirtualClock implements Clock {
  #wall: number
  #elapsed = 0
  #entries: Entry[] = []

  constructor(startsAt = Date.UTC(2026, 0, 1, 12)) {
    this.#wall = startsAt
  }

  /** Takes the place of the real clock until `restore`. */
  install(): this {
    replaceClock(this)
    return this
  }

  restore(): void {
    replaceClock(undefined)
  }

  now(): number {
    return this.#wall
  }

  elapsed(): number {
    return this.#elapsed
  }

  after(milliseconds: number, action: () => void): Timer {
    return this.#add(milliseconds, action, undefined)
  }

  every(milliseconds: number, action: () => void): Timer {
    return this.#add(milliseconds, action, Math.max(milliseconds, 1))
  }

  /** Sets the time of day without letting time pass, as a user or the network does. */
  setNow(now: number): void {
    this.#wall = now
  }

  get pendingTimers(): number {
    return this.#entries.length
  }

  async advance(milliseconds: number): Promise<void> {
    const end = this.#elapsed + milliseconds
    await settle()
    for (;;) {
      const next = this.#earliest()
      if (!next || next.due > end) break
      this.#moveTo(next.due)
      if (next.period === undefined) next.cancel()
      else next.due += next.period
      next.action()
      await settle()
    }
    this.#moveTo(end)
  }

  #earliest(): Entry | undefined {
    return this.#entries.reduce<Entry | undefined>(
      (earliest, entry) => (earliest && earliest.due <= entry.due ? earliest : entry),
      undefined,
    )
  }

  #moveTo(elapsed: number): void {
    this.#wall += elapsed - this.#elapsed
    this.#elapsed = elapsed
  }

  #add(milliseconds: number, action: () => void, period: number | undefined): Timer {
    const entries = () => this.#entries
    const entry: Entry = {
      due: this.#elapsed + Math.max(milliseconds, 0),
      period,
      action,
      get isActive() {
        return entries().includes(entry)
      },
      cancel: () => {
        this.#entries = this.#entries.filter(other => other !== entry)
      },
    }
    this.#entries.push(entry)
    return entry
  }
}
