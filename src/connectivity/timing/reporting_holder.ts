import { StateHolder } from '#common/state_holder.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'

const logger = Logger.named('Connectivity')

/** A state holder that also works while nobody waits for it, and logs what fails then. */
export class ReportingHolder<S> extends StateHolder<S> {
  /** Says nothing once this is closed. */
  addError(error: unknown): void {
    if (this.isClosed) return
    logger.warning(`${this.constructor.name} reported ${errorNameOf(error)}`, undefined, stackOf(error))
  }

  /** Hands on what the call gives, or `fallback` when it throws; nothing once this is closed. */
  async settle<T>(call: () => Promise<T>, fallback: T, handle: (result: T) => void): Promise<void> {
    let result = fallback
    try {
      result = await call()
    } catch (error) {
      this.addError(error)
    }
    if (!this.isClosed) handle(result)
  }
}
