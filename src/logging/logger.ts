/*
 * Passes log records from named loggers to listeners. A call on a logger is checked against its
 * effective level, made into a record, and handed to its own listeners and then to those of each
 * parent up to the root. Loggers are made on demand by `Logger.named` and kept for good, so equal
 * names share one level and one set of listeners. Everything runs synchronously within the caller.
 */
import { clock } from '#common/clock.ts'

export interface Level {
  readonly name: string
  readonly value: number
}

/**
 * Names must be in upper case, as the lookup by text compares them with upper-cased input.
 */
export const levels = {
  all: { name: 'ALL', value: 0 },
  finest: { name: 'FINEST', value: 300 },
  finer: { name: 'FINER', value: 400 },
  fine: { name: 'FINE', value: 500 },
  config: { name: 'CONFIG', value: 700 },
  info: { name: 'INFO', value: 800 },
  warning: { name: 'WARNING', value: 900 },
  severe: { name: 'SEVERE', value: 1000 },
  shout: { name: 'SHOUT', value: 1200 },
  off: { name: 'OFF', value: 2000 },
} as const satisfies Record<string, Level>

/** The level of that name in whatever case, or none. */
export function logLevelFromStringOrNull(text: string): Level | undefined {
  return Object.values(levels).find(level => level.name === text.toUpperCase())
}

/**
 * Text that names no level gives `severe`: 'warn' does, since only 'WARNING' is a name.
 */
export function logLevelFromString(text: string): Level {
  return logLevelFromStringOrNull(text) ?? levels.severe
}

export interface LogRecord {
  readonly level: Level
  readonly message: string
  readonly loggerName: string
  /** Milliseconds since 1970. */
  readonly time: number
  readonly error?: unknown
  readonly stackTrace?: string
}

export type LogListener = (record: LogRecord) => void
/** A function is called only when the record is made. */
export type LogMessage = string | (() => string)

/** The calls that led to an error, without its text. */
export function stackOf(error: unknown): string | undefined {
  const stack = error instanceof Error ? error.stack : undefined
  // The message comes before the calls and may hold secrets, so the match begins at the first line
  // that starts with space and 'at': "TypeError: no\n    at f" gives "    at f".
  const calls = stack?.match(/^\s+at [\s\S]*/m)
  return calls?.[0]
}

/**
 * One per name; dots make a hierarchy below the root. A logger without a level of its own follows the nearest above
 * it, and its records reach the listeners of all above it.
 */
export class Logger {
  static readonly #byName = new Map<string, Logger>()
  static readonly root = new Logger('', undefined)

  readonly fullName: string
  level: Level | undefined
  readonly #parent: Logger | undefined
  /**
   * A set, so a listener added twice hears a record once.
   */
  readonly #listeners = new Set<LogListener>()

  private constructor(fullName: string, parent: Logger | undefined) {
    this.fullName = fullName
    this.#parent = parent
  }

  static named(fullName: string): Logger {
    if (fullName === '') return Logger.root
    let logger = Logger.#byName.get(fullName)
    if (!logger) {
      // 'a.b.c' makes 'a.b', then 'a', then reaches the root. Without a dot `lastIndexOf` gives
      // -1; `Math.max` turns it into 0, as a slice to -1 would only cut off the last letter.
      logger = new Logger(fullName, Logger.named(fullName.slice(0, Math.max(fullName.lastIndexOf('.'), 0))))
      Logger.#byName.set(fullName, logger)
    }
    return logger
  }

  get effectiveLevel(): Level {
    // Asked anew on each call, so a changed level holds at once for all below that have none of
    // their own.
    return this.level ?? this.#parent?.effectiveLevel ?? levels.info
  }

  isLoggable(level: Level): boolean {
    return level.value >= this.effectiveLevel.value
  }

  addListener(listener: LogListener): void {
    this.#listeners.add(listener)
  }

  removeListener(listener: LogListener): void {
    this.#listeners.delete(listener)
  }

  /** Never fails its caller. */
  log(level: Level, message: LogMessage, error?: unknown, stackTrace?: string): void {
    // Comes before the message is made, which spares the cost of unwanted ones. Only this logger's
    // level counts; those of its parents aren't checked again on the way up.
    if (!this.isLoggable(level)) return
    try {
      this.#deliver({
        level,
        message: typeof message === 'function' ? message() : message,
        loggerName: this.fullName,
        time: clock.now(),
        error,
        stackTrace,
      })
    } catch (failure) {
      // Catches a failing message function as well as a failing listener. It goes to the console,
      // since logging it here could fail again in the same way.
      console.error(`Logging to ${this.fullName || 'the root'} failed:`, failure)
    }
  }

  finest(message: LogMessage, error?: unknown, stackTrace?: string): void {
    this.log(levels.finest, message, error, stackTrace)
  }

  finer(message: LogMessage, error?: unknown, stackTrace?: string): void {
    this.log(levels.finer, message, error, stackTrace)
  }

  fine(message: LogMessage, error?: unknown, stackTrace?: string): void {
    this.log(levels.fine, message, error, stackTrace)
  }

  config(message: LogMessage, error?: unknown, stackTrace?: string): void {
    this.log(levels.config, message, error, stackTrace)
  }

  info(message: LogMessage, error?: unknown, stackTrace?: string): void {
    this.log(levels.info, message, error, stackTrace)
  }

  warning(message: LogMessage, error?: unknown, stackTrace?: string): void {
    this.log(levels.warning, message, error, stackTrace)
  }

  severe(message: LogMessage, error?: unknown, stackTrace?: string): void {
    this.log(levels.severe, message, error, stackTrace)
  }

  shout(message: LogMessage, error?: unknown, stackTrace?: string): void {
    this.log(levels.shout, message, error, stackTrace)
  }

  #deliver(record: LogRecord): void {
    // If a listener throws, the listeners after it and those of the parents don't get this record.
    for (const listener of this.#listeners) listener(record)
    if (this.#parent) this.#parent.#deliver(record)
  }
}
