import { TimeoutError } from '#common/clock.ts'
import { HttpProtocolFailure, NetworkFailure, type NetworkFailureKind } from '#platform/http/failures.ts'
import type { FailureCause, RawResult } from '#src/connectivity/network/raw_result.ts'
import { HttpError, shownAddress } from './http_error.ts'

const causes: Record<NetworkFailureKind, FailureCause | undefined> = {
  lookup: 'dns',
  tls: 'tls',
  timedOut: 'timeout',
  refused: 'refused',
  closed: 'refused',
  protocol: 'refused',
  aborted: undefined,
}

function causeOf(error: unknown): FailureCause | undefined {
  if (error instanceof HttpError) return error.type === 'connectTimeout' ? 'timeout' : causeOf(error.cause)
  if (error instanceof TimeoutError) return 'timeout'
  return error instanceof NetworkFailure ? causes[error.kind] : undefined
}

function textOf(error: unknown): string {
  const address = error instanceof HttpProtocolFailure && error.url ? ` uri=${shownAddress(error.url)}` : ''
  return `cause=${error}${address}`
}

/** One line for the log, without anything secret. */
export function describeHttpFailure(error: unknown): string {
  if (!(error instanceof HttpError)) return textOf(error)
  const status = error.response ? `status=${error.response.status} ` : ''
  const cause = error.cause === undefined ? '' : ` ${textOf(error.cause)}`
  return `${status}type=${error.type}${cause}`
}

export const FailureMapper = {
  /** `status`: what had come before the failure, if anything. */
  map(error: unknown, status?: number): RawResult {
    if (error instanceof HttpError && error.response)
      return FailureMapper.unreadable(error.response.status, error)
    const cause = causeOf(error)
    return status === undefined
      ? { firstByteReceived: false, cause, error: describeHttpFailure(error) }
      : { status, firstByteReceived: true, cause: cause ?? 'refused', error: describeHttpFailure(error) }
  },

  /** An answer whose body is of no use. */
  unreadable(status: number, error: unknown): RawResult {
    return { status, firstByteReceived: true, error: describeHttpFailure(error) }
  },
}
