import type { Logger, LogMessage } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'

/** The playback log, each line with who writes it in front. */
class PrefixedLog {
  readonly #prefix: string

  constructor(prefix: string) {
    this.#prefix = prefix
  }

  fine(message: LogMessage): void {
    this.#logger.fine(this.#prefixed(message))
  }

  info(message: LogMessage): void {
    this.#logger.info(this.#prefixed(message))
  }

  warning(message: LogMessage): void {
    this.#logger.warning(this.#prefixed(message))
  }

  severe(message: LogMessage): void {
    this.#logger.severe(this.#prefixed(message))
  }

  get #logger(): Logger {
    return Loggers.playback
  }

  #prefixed(message: LogMessage): LogMessage {
    return () => this.#prefix + (typeof message === 'function' ? message() : message)
  }
}

export const transportLog = new PrefixedLog('')
/** The play queue and the transport. */
export const pq2log = new PrefixedLog('pq ')
/** The playback manager. */
export const pbmlog = new PrefixedLog('pm ')
/** The retrieval of media addresses and playback information. */
export const pdrlog = new PrefixedLog('dr ')
/** A track of the queue. */
export const tilog = new PrefixedLog('ti ')
/** The radio that continues the queue. */
export const rrlog = new PrefixedLog('rr ')
/** The play history. */
export const usglog = new PrefixedLog('usg ')
/** What interrupts playing. */
export const intmgrlog = new PrefixedLog('intmgr ')
/** The outputs. */
export const adevmgrlog = new PrefixedLog('adevmgr ')
