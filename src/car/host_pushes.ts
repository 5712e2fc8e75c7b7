import { ChannelError } from '#platform/channels/operations.ts'
import { type Logger, stackOf } from '#src/logging/logger.ts'

type Calls<Host> = { readonly [Name in keyof Host]: (...news: never[]) => Promise<void> }

/** Tells a car's host what is new. What doesn't arrive isn't sent again: a host that comes asks for all that it shows. */
export class HostPushes<Host extends Calls<Host>> {
  readonly #host: Host
  readonly #carName: string
  readonly #logger: Logger
  #isHostMissing = false

  constructor(host: Host, carName: string, logger: Logger) {
    this.#host = host
    this.#carName = carName
    this.#logger = logger
  }

  /** Never fails: gives what went wrong, or nothing when it has arrived. */
  async push<Name extends keyof Host & string>(
    name: Name,
    ...news: Parameters<Host[Name]>
  ): Promise<unknown> {
    try {
      await this.#host[name](...news)
      if (this.#isHostMissing)
        this.#logger.fine(`native ${this.#carName} handler registered; pushes are landing`)
      this.#isHostMissing = false
      return undefined
    } catch (error) {
      this.#note(name, error)
      return error
    }
  }

  #note(name: string, error: unknown): void {
    const code = error instanceof ChannelError ? error.code : undefined
    if (code === 'transient-error-dropped')
      return this.#logger.fine(`${name} refused: native has no collector`)
    if (code !== 'channel-error') return this.#logger.warning(`${name} push failed`, error, stackOf(error))
    if (!this.#isHostMissing)
      this.#logger.fine(
        `no native ${this.#carName} handler registered; pushes are dropped until the car service binds (first miss on ${name})`,
      )
    this.#isHostMissing = true
  }
}
