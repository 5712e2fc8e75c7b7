import { registerRecords } from '#platform/threads/codec.ts'
import type { SessionSnapshot } from '#src/connectivity/session/session_records.ts'
import { sessionWaitsForCloud } from './predicates.ts'

/** Why a request to the server or the cloud has no answer. */
export abstract class GateException extends Error {}

/** A worker's gate has ended, or not begun. */
export class GateClosedException extends GateException {
  override name = 'GateClosedException'
}

/** The caller gave up, or the answer broke off. */
export class ResponseAbortedException extends GateException {
  override name = 'ResponseAbortedException'
  /** None when it broke off before. */
  readonly status: number | undefined

  constructor(status?: number) {
    super(status === undefined ? 'The response was aborted' : `The response (${status}) was aborted`)
    this.status = status
  }
}

/** The session can't carry the request. */
export class SessionRefusedException extends GateException {
  override name = 'SessionRefusedException'
  readonly session: SessionSnapshot
  /** The sign-in itself was refused. */
  readonly keyRefused: boolean

  constructor(session: SessionSnapshot, keyRefused: boolean) {
    super(`The session is ${session.state}`)
    this.session = session
    this.keyRefused = keyRefused
  }
}

export class CloudUnreachableException extends GateException {
  override name = 'CloudUnreachableException'
}

export class ServerUnreachableException extends GateException {
  override name = 'ServerUnreachableException'
}

/** Whether the same request may well go later. */
export function cannotGoNow(failure: unknown): boolean {
  if (failure instanceof SessionRefusedException) return sessionWaitsForCloud(failure.session)
  return (
    failure instanceof GateClosedException ||
    failure instanceof CloudUnreachableException ||
    failure instanceof ServerUnreachableException
  )
}

registerRecords(
  import.meta.url,
  GateClosedException,
  ResponseAbortedException,
  SessionRefusedException,
  CloudUnreachableException,
  ServerUnreachableException,
)
