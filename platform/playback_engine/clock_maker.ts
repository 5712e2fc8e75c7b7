/*
 * Stands in for a real player by turning commands into timed reports. Every change of sound, place
 * or pause ends in `#run`, which drops the old timers and sets new ones from the given place, so
 * no report of an earlier state comes late. A sound that ends gives way to the queued one. If none
 * is queued, the next to be queued starts at once.
 */
import { Subject } from 'rxjs'
import { clock, type Timer } from '#common/clock.ts'
import type { Sound, SoundCommand, SoundMaker, SoundReport } from '#common/sound.ts'

const reportInterval = 500

/** Makes no sound, but takes as long as if it did. */
export class ClockMaker implements SoundMaker {
  readonly reports = new Subject<SoundReport>()
  #current: Sound | undefined
  #next: Sound | undefined
  #isPaused = false
  /** Whether the current sound was told as started. */
  #isStarted = false
  /** The last one came to its end, and what is queued now follows it. */
  #goesOn = false
  /** Where the current sound was at some moment, and that moment. */
  #at = 0
  #since = 0
  #timers: Timer[] = []

  send(command: SoundCommand): void {
    switch (command.type) {
      case 'play':
        this.#isPaused = command.isPaused
        return this.#play(command.sound, command.at)
      case 'queue':
        this.#next = command.sound
        if (this.#goesOn && command.sound) this.#playNext()
        return
      case 'pause': {
        // Read before the flag changes, because `#position` counts the time since `#since` only
        // while not paused.
        const at = this.#position
        this.#isPaused = command.isPaused
        return this.#run(at)
      }
      case 'seek':
        if (command.id === this.#current?.id) this.#play(this.#current, command.at)
        return
      case 'stop':
        if (command.id === this.#current?.id) this.#play(undefined, 0)
    }
  }

  get #position(): number {
    return this.#isPaused ? this.#at : this.#at + clock.elapsed() - this.#since
  }

  #play(sound: Sound | undefined, at: number): void {
    this.#current = sound
    this.#isStarted = false
    this.#goesOn = false
    this.#run(at)
  }

  #playNext(): void {
    const next = this.#next
    this.#next = undefined
    this.#play(next, 0)
    // Set after `#play`, which clears it.
    this.#goesOn = !next
  }

  #run(at: number): void {
    for (const timer of this.#timers) timer.cancel()
    this.#timers = []
    this.#at = at
    this.#since = clock.elapsed()
    if (!this.#current || this.#isPaused) return
    const { id, lengthMs } = this.#current
    if (!this.#isStarted) {
      const start = () => {
        this.#isStarted = true
        this.reports.next({ type: 'started', id, at })
      }
      // Told after `send` has returned. A pause before that cancels it, and going on sets it
      // again.
      this.#timers.push(clock.after(0, start))
    }
    const tell = () =>
      this.reports.next({ type: 'time', id, at: Math.round(this.#position), isClipping: false })
    this.#timers.push(clock.every(reportInterval, tell))
    if (lengthMs === undefined) return
    const end = () => {
      // Comes before the report: a listener may answer 'ended' with a new 'play', which this would
      // otherwise replace.
      this.#playNext()
      this.reports.next({ type: 'ended', id })
    }
    this.#timers.push(clock.after(lengthMs - at, end))
  }
}
