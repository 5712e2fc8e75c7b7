import { clock, withTimeout } from '#common/clock.ts'
import { voiceLog } from './voice_log.ts'

/** In milliseconds. An assistant gives up after ten seconds, and people do before. */
const patience = 6000
const longestStep = 3000

/** The time that is left until the assistant must have its answer. All steps of a request share it. */
export class VoiceWaitBudget {
  readonly #end = clock.elapsed() + patience

  /** What a step may take that would like to take so long. */
  cap(longest: number): number {
    return Math.min(longest, Math.max(0, this.#end - clock.elapsed()))
  }

  /** What is read; none when that fails or takes too long. */
  resultOf<T>(what: string, read: () => T | Promise<T>): Promise<T | undefined> {
    return this.waitFor(`${what} did not load for a voice request:`, read, longestStep)
  }

  /** What a step gives; none when it fails or takes too long, which the log then has as `failure`. */
  async waitFor<T>(failure: string, step: () => T | Promise<T>, longest: number): Promise<T | undefined> {
    try {
      return await withTimeout(Promise.try(step), this.cap(longest))
    } catch (error) {
      voiceLog.warning(failure, error)
      return undefined
    }
  }
}
