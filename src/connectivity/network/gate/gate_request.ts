import { clock } from '#common/clock.ts'
import type { RequestOutcome } from '#src/connectivity/network/answers/request_answers.ts'
import {
  CloudUnreachableException,
  type GateException,
  ResponseAbortedException,
  ServerUnreachableException,
  SessionRefusedException,
} from '#src/connectivity/network/gate_exceptions.ts'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import type { SessionSnapshot } from '#src/connectivity/session/session_records.ts'
import type { RequestView } from './request_view.ts'

const keypairLimit = 8000

/** One request on its way through the gate. It belongs to the account and the server that it was made for. */
export class GateRequest {
  readonly spec: RequestSpec
  /** The caller's. */
  readonly signal: AbortSignal | undefined
  accountId: string | undefined
  isRenewed = false
  hasWaitedForSession = false
  /** The sign-in itself was refused. */
  keyRefused = false
  readonly #serverId: string | undefined
  #keypairEnd: number | undefined

  constructor(spec: RequestSpec, signal: AbortSignal | undefined, { session, serverId }: RequestView) {
    this.spec = spec
    this.signal = signal
    this.accountId = session.account?.userId
    this.#serverId = serverId
  }

  /** Until when it waits for the server's keypair, however often; on the clock that only grows. */
  get keypairEnd(): number {
    this.#keypairEnd ??= clock.elapsed() + keypairLimit
    return this.#keypairEnd
  }

  outcomeIn(view: RequestView): RequestOutcome {
    return this.spec.source === 'cloud' ? view.cloud : view.outcome
  }

  get unreachable(): GateException {
    return this.spec.source === 'cloud' ? new CloudUnreachableException() : new ServerUnreachableException()
  }

  isOfAccount({ account }: SessionSnapshot): boolean {
    return account?.userId === this.accountId
  }

  /** Why it can't go any more: another account or another server has come. */
  errorIn({ session, serverId }: RequestView): GateException | undefined {
    if (this.accountId !== undefined && session.account && !this.isOfAccount(session))
      return new SessionRefusedException(session, false)
    return this.spec.source === 'server' && serverId !== this.#serverId ? this.unreachable : undefined
  }

  check(view: RequestView): void {
    const error = this.errorIn(view)
    if (error) throw error
  }

  checkAccount(session: SessionSnapshot): void {
    if (!this.isOfAccount(session)) throw new SessionRefusedException(session, false)
  }

  checkCaller(): void {
    if (this.signal?.aborted) throw new ResponseAbortedException()
  }
}
