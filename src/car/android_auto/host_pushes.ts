/*
 * Sends calls to the native side of Android Auto and reports by a boolean whether they arrived.
 * Failures end here: they are sorted by their channel code, logged and turned into `false`. One
 * flag remembers that nobody is listening, so that a missing host is logged once and not for every
 * push.
 */
import { AndroidAutoHostApi } from '#platform/car/android_auto_api.ts'
import { ChannelError, callerOf } from '#platform/channels/operations.ts'
import { phone } from '#platform/phone.ts'
import { stackOf } from '#src/logging/logger.ts'
import { LoggingCategory } from '#src/logging/logging_category.ts'

const logger = LoggingCategory.androidAuto.child('hostApiDialer')

/** Tells the car's host what is new. What doesn't arrive isn't sent again: a host that comes asks for all that it shows. */
export class HostPushes {
  readonly #host = callerOf(phone.messenger, AndroidAutoHostApi)
  #isHostMissing = false

  /** Whether it has arrived. Never fails. */
  async push<Name extends keyof AndroidAutoHostApi>(
    name: Name,
    ...news: Parameters<AndroidAutoHostApi[Name]>
  ): Promise<boolean> {
    try {
      // Looking up a method by a generic name gives a type that can't be called with the spread
      // arguments; the signature of `push` has already checked them against the name.
      const send = this.#host[name] as (...news: unknown[]) => Promise<void>
      await send(...news)
      if (this.#isHostMissing) logger.fine('native Android Auto handler registered; pushes are landing')
      this.#isHostMissing = false
      return true
    } catch (error) {
      this.#note(name, error)
      return false
    }
  }

  #note(name: string, error: unknown): void {
    const code = error instanceof ChannelError ? error.code : undefined
    if (code === 'transient-error-dropped') return logger.fine(`${name} refused: native has no collector`)
    if (code !== 'channel-error') return logger.warning(`${name} push failed`, error, stackOf(error))
    // Logged only on the change from present to missing. The next push that succeeds resets the
    // flag, so a later loss is logged anew.
    if (!this.#isHostMissing)
      logger.fine(
        `no native Android Auto handler registered; pushes are dropped until there is one (${name})`,
      )
    this.#isHostMissing = true
  }
}
