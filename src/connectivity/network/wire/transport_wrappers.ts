/*
 * Wraps a transport so that hellos and discoveries leave a trace while their answers reach the
 * caller unchanged. The base class forwards every call to `inner`, and a subclass overrides those
 * it wants to look at. One subclass writes hello outcomes to a `HelloRecord`, the other writes log
 * lines, and since both are transports themselves they can be stacked. Both treat a call that was
 * stopped before an answer as neither success nor failure.
 */
import { clock } from '#common/clock.ts'
import type { HelloRecord } from '#src/connectivity/network/probing/hello_record.ts'
import {
  didNotGo,
  type RawResponse,
  type RawResult,
  type RawStream,
} from '#src/connectivity/network/raw_result.ts'
import type { DiscoverResult, HelloCancel, Transport } from '#src/connectivity/network/transport.ts'
import type { Credentials } from '#src/connectivity/session/session_records.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { levels } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'

/** Nobody wanted the answer any more. */
const wasStopped = (signal: AbortSignal) => signal.aborted && signal.reason === ('stop' satisfies HelloCancel)

/** Passes everything on; a subclass looks at some of it. */
class WrappedTransport implements Transport {
  protected readonly inner: Transport

  constructor(inner: Transport) {
    this.inner = inner
  }

  hello(...call: Parameters<Transport['hello']>): Promise<RawResult> {
    return this.inner.hello(...call)
  }

  discover(...call: Parameters<Transport['discover']>): Promise<DiscoverResult> {
    return this.inner.discover(...call)
  }

  send(...call: Parameters<Transport['send']>): Promise<RawResponse> {
    return this.inner.send(...call)
  }

  open(...call: Parameters<Transport['open']>): Promise<RawStream> {
    return this.inner.open(...call)
  }

  resetClient(): void {
    this.inner.resetClient()
  }

  newBinding(): void {
    this.inner.newBinding()
  }

  noteIsolateBytes(endpoint: string): void {
    this.inner.noteIsolateBytes(endpoint)
  }
}

/** Remembers how each endpoint has answered. */
export class HelloRecordingTransport extends WrappedTransport {
  readonly #record: HelloRecord

  constructor(inner: Transport, record: HelloRecord) {
    super(inner)
    this.#record = record
  }

  override async hello(endpoint: string, credentials: Credentials, signal: AbortSignal): Promise<RawResult> {
    const result = await this.inner.hello(endpoint, credentials, signal)
    // Outcomes are kept by server, so without a keypair there is nothing to file this one under.
    const serverId = credentials.keypair?.serverId
    const answered = result.status !== undefined
    // An answer counts even if the call was stopped just after it. Without one, a call that never
    // went or was stopped says nothing about the endpoint, whereas a timeout does.
    const tellsNothing = !answered && (didNotGo(result) || wasStopped(signal))
    // The time is read after the hello, so `at` is when it ended. A hello that throws is not
    // recorded.
    if (serverId !== undefined && !tellsNothing)
      this.#record.writeHello(endpoint, { answered, at: clock.elapsed() }, serverId)
    return result
  }
}

/** Logs the beginning and the end of every hello and discovery. */
export class LoggedTransport extends WrappedTransport {
  override hello(endpoint: string, credentials: Credentials, signal: AbortSignal): Promise<RawResult> {
    const hello = () => this.inner.hello(endpoint, credentials, signal)
    // The line is fixed text, so neither the endpoint nor the token gets into the log.
    return logged('POST hello', hello, result => result, signal)
  }

  override discover(
    serverId: string,
    credentials: Credentials,
    signal: AbortSignal,
  ): Promise<DiscoverResult> {
    const discover = () => this.inner.discover(serverId, credentials, signal)
    return logged('GET lumo/discover', discover, ({ result }) => result, signal)
  }
}

/**
 * Logs `line` before the call and once more with outcome and duration after it. `resultOf` finds
 * the result inside the answer, which is returned as it came.
 */
async function logged<T>(
  line: string,
  call: () => Promise<T>,
  resultOf: (answer: T) => RawResult,
  signal: AbortSignal,
): Promise<T> {
  const logger = Loggers.httpRequest
  const start = clock.elapsed()
  const time = () => `in ${Math.trunc(clock.elapsed() - start)} ms`
  logger.info(line)
  try {
    const answer = await call()
    const result = resultOf(answer)
    const isStopped = result.status === undefined && wasStopped(signal)
    // The level follows the cause and not the status: a plain 503 is `info`, a 200 whose body
    // broke off is a warning.
    const level = isStopped || result.cause === undefined ? levels.info : levels.warning
    logger.log(level, `${line} ${isStopped ? 'stopped' : outcomeText(result)} ${time()}`)
    return answer
  } catch (error) {
    // Names the error without its message, then throws it again, so the caller sees the failure as
    // if nothing were wrapped.
    logger.warning(`${line} failed: ${errorNameOf(error)} ${time()}`)
    throw error
  }
}

function outcomeText(result: RawResult): string {
  const { status, cause = 'no status', endpointSentBytes, serverSentBytes } = result
  if (didNotGo(result)) return 'did not go'
  // Asks `result.cause`, because the local `cause` has a default and would make every 200 look
  // failed. A broken answer reads `returned 200, then failed: refused`.
  if (status !== undefined) return `returned ${status}${result.cause ? `, then failed: ${cause}` : ''}`
  // The endpoint is the closer witness, so it is the one named when both flags are set.
  const sender = endpointSentBytes ? 'endpoint' : serverSentBytes ? 'server' : undefined
  return `failed: ${cause}${sender ? ` (the ${sender} sent bytes)` : ''}`
}
