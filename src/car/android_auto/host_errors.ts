/*
 * Turns failures into the records that the car's host understands, writes them to the log and,
 * where the driver should know, pushes them to the car. A failure that was thrown comes in through
 * `log` or `report`, which differ only in the push; an error that is already part of an answer
 * comes through `announce`. Playback errors are only logged here, since the playback state carries
 * them to the car itself. Both ways that push also have the session's circumstances written to the
 * log, at most once in five minutes.
 */
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import type { AndroidAutoError, AndroidAutoHostApi } from '#platform/car/android_auto_api.ts'
import { stackOf } from '#src/logging/logger.ts'
import { LoggingCategory } from '#src/logging/logging_category.ts'
import type { HostPushes } from '../host_pushes.ts'
import { type SourceError, type SourceErrorCode, SourceFailure } from './domain.ts'
import { errorForHost } from './host_records.ts'
import { readAaSessionContext } from './session_context.ts'

/** In milliseconds. */
const announcedEvery = 5000
const contextEvery = 300_000

const logger = LoggingCategory.androidAuto.child('hostCalls')

/**
 * Only a `SourceFailure` brings a code of its own. Anything else thrown becomes `unknown`, and the
 * driver then reads the general text for that code while the log keeps the details.
 */
const sourceErrorOf = (failure: unknown): SourceError =>
  failure instanceof SourceFailure ? failure.error : { code: 'unknown', message: String(failure) }

const lineOf = ({ code, message }: SourceError) => (message === undefined ? code : `${code}: ${message}`)

/** Brings what goes wrong to the log, and to the driver's eyes. */
export class HostErrors {
  readonly #pushes: HostPushes<AndroidAutoHostApi>
  readonly #announcedAt = new Map<SourceErrorCode, number>()
  /**
   * Shared by errors of whatever code, so one capture stands for those that follow it within the
   * interval.
   */
  #contextAt: number | undefined
  #playbackError: string | undefined

  constructor(pushes: HostPushes<AndroidAutoHostApi>) {
    this.#pushes = pushes
  }

  /** The driver isn't told. */
  log(what: string, failure: unknown): AndroidAutoError {
    const error = sourceErrorOf(failure)
    logger.warning(`${what} failed: ${lineOf(error)}`, failure, stackOf(failure))
    return errorForHost(error)
  }

  report(what: string, failure: unknown): AndroidAutoError {
    const error = this.log(what, failure)
    unawaited(this.#push(error), 'telling the car of a failure')
    return error
  }

  /** What plays is told again and again, and its error with it. */
  notePlayback(error: SourceError | undefined): void {
    const line = error && lineOf(error)
    // Only a changed line is logged. An `undefined` in between clears the memory, so the same
    // error is logged again when it returns after playback has recovered.
    if (line !== undefined && line !== this.#playbackError) logger.warning(`onPlaybackStateChanged: ${line}`)
    this.#playbackError = line
  }

  /** For one that an answer carries. A car asks for many lists at once, and the driver needs to hear of it but once. */
  announce(what: string, error: SourceError): void {
    const { code } = error
    const now = clock.elapsed()
    const before = this.#announcedAt.get(code)
    if (before !== undefined && now - before < announcedEvery)
      return logger.fine(`${what}: ${code} already announced`)
    logger.warning(`${what}: ${lineOf(error)}`)
    // Entered before the push starts, so that a second list failing with the same code meanwhile
    // finds it.
    this.#announcedAt.set(code, now)
    const push = this.#push(errorForHost(error)).then(failure => {
      if (failure !== undefined && this.#announcedAt.get(code) === now) this.#announcedAt.delete(code)
    })
    unawaited(push, 'telling the car of an error')
  }

  #push(error: AndroidAutoError): Promise<unknown> {
    unawaited(this.#logContext(), 'error session-context capture')
    return this.#pushes.push('onError', error)
  }

  async #logContext(): Promise<void> {
    const now = clock.now()
    if (this.#contextAt !== undefined && now - this.#contextAt < contextEvery) return
    // Set before the first `await`; otherwise two errors in quick succession would both write the
    // context. A capture that fails uses up the interval too.
    this.#contextAt = now
    const context = await readAaSessionContext(now)
    LoggingCategory.androidAuto.child('errorCapture').severe(`AA session context (error capture)\n${context}`)
  }
}
