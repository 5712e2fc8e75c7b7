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

  /** What a step gives; none when it fails or takes too long. */
  async resultOf<T>(what: string, step: () => T | Promise<T>, longest = longestStep): Promise<T | undefined> {
    try {
      return await withTimeout(Promise.try(step), this.cap(longest), what)
    } catch (error) {
      voiceLog.warning(`${what} failed for a voice request`, error)
      return undefined
    }
  }
}
