/*
 * Takes a request from the wait for permission to its answer, in a loop of three steps: `#admit`
 * gives a ticket, `#exchange` makes the call and classifies what came back, and `#afterRefusal`
 * waits for a fresh key before the next round. Waiting is done on the host's stream of views, and
 * each view found is checked again for a change of account or server. What must outlast a round,
 * such as the one renewal and the keypair's deadline, is kept in the `GateRequest`. The
 * `Admission` itself only counts the requests that wait for a verdict.
 */
import type { Observable } from 'rxjs'
import { clock } from '#common/clock.ts'
import { classify, type Evidence } from '#src/connectivity/network/answers/evidence.ts'
import type { RequestOutcome } from '#src/connectivity/network/answers/request_answers.ts'
import type { Epoch } from '#src/connectivity/network/epochs.ts'
import {
  ResponseAbortedException,
  SessionRefusedException,
} from '#src/connectivity/network/gate_exceptions.ts'
import { sessionSignedIn } from '#src/connectivity/network/predicates.ts'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import type { SessionCubit } from '#src/connectivity/session/session_cubit.ts'
import type { SessionSnapshot } from '#src/connectivity/session/session_records.ts'
import { waitForState } from '#src/connectivity/timing/wait_for_state.ts'
import { GateRequest } from './gate_request.ts'
import { keyOutcome, refusedGeneration } from './key_outcome.ts'
import { lacksKeypair, type RequestView } from './request_view.ts'
import { type Answer, dropAnswer, type GateTicket, runCall, type TransportCall } from './transport_call.ts'

type Waiting = 'sessionWait' | 'awaitVerdict' | 'awaitProbe'

/** How long a request waits for each of these to end, in milliseconds. */
const holdLimits: Record<Waiting, number> = { sessionWait: 8000, awaitVerdict: 8000, awaitProbe: 2000 }
const sessionLimit = 8000

/**
 * The keys of `holdLimits` are the list of outcomes worth waiting for, so a new one needs its
 * limit there to count as waiting.
 */
const isWaiting = (outcome: RequestOutcome): outcome is Waiting => Object.hasOwn(holdLimits, outcome)

/** What the main thread's gate and those of workers do in their own ways. */
export interface AdmissionHost {
  readonly views: { readonly state: RequestView; readonly stream: Observable<RequestView> }
  /** As it is at this moment. */
  readonly session: SessionSnapshot
  /** Only in the main thread: renews the session after a refusal. */
  readonly sessionCubit?: Pick<
    SessionCubit,
    'state' | 'noteRefused' | 'noteCloudRequest' | 'noteCloudRequestStopped'
  >
  /**
   * Asked just before the call, with the view that admitted the request, so that the evidence is
   * dated by when it was sent.
   */
  epochOf(view: RequestView): Epoch
  report(evidence: Evidence, ticket: GateTicket): void
  onNoKeypair(serverId: string, view: RequestView, request: GateRequest): void
  /** Some request waits to learn whether the server answers, or none does any more. */
  onVerdictWait?(isWaited: boolean): void
}

/**
 * Decides when a request may go, and sees it through to its answer: holds it while there is hope, has the session renewed
 * once when its key is refused, and fails it with one of the gate's exceptions.
 */
export class Admission {
  readonly #host: AdmissionHost
  /**
   * Requests now waiting for a verdict; the host hears only of the steps from 0 to 1 and back.
   */
  #verdictWaits = 0

  constructor(host: AdmissionHost) {
    this.#host = host
  }

  async deliver<A extends Answer>(
    spec: RequestSpec,
    signal: AbortSignal | undefined,
    call: TransportCall<A>,
  ): Promise<A> {
    // Made once, outside the loop, as it remembers the account, the server and what has been
    // tried. A new one in each round would allow endless renewals.
    const request = new GateRequest(spec, signal, this.#view)
    for (;;) {
      const ticket = await this.#admit(request)
      const { answer, evidence } = await this.#exchange(request, ticket, call)
      // A content failure goes to the caller as an answer too; only the other kinds are turned
      // into exceptions or another round.
      if (evidence?.kind === 'reached' || evidence?.kind === 'contentFailure') return answer
      // From here on the caller won't get this answer, so it is dropped before anything is thrown
      // or sent again.
      dropAnswer(answer)
      if (!evidence) throw new ResponseAbortedException(answer.result.status)
      if (evidence.kind === 'transportFailure') throw request.unreachable
      await this.#afterRefusal(request, ticket)
    }
  }

  get #view(): RequestView {
    return this.#host.views.state
  }

  async #admit(request: GateRequest): Promise<GateTicket> {
    for (;;) {
      const ticket = await this.#look(request)
      // A wait that ended well gives no ticket by itself: the view is looked at afresh, since the
      // next outcome may be another wait.
      if (ticket) return ticket
    }
  }

  /** None: look again. */
  async #look(request: GateRequest): Promise<GateTicket | undefined> {
    const view = this.#view
    request.check(view)
    const outcome = request.outcomeIn(view)
    if (outcome === 'send') return this.#ticketAt(request, view)
    if (outcome === 'blocked') throw request.unreachable
    if (outcome === 'sessionError') return this.#onSessionError(request, view)
    if (request.spec.holdsWithNoLimit) {
      // Going from one kind of waiting to another doesn't end this wait, unlike in `#hold`. With
      // no `end` given, a missing view means that the stream is over.
      const isOver = (next: RequestView) => !isWaiting(request.outcomeIn(next))
      if (!(await this.#wait(request, isOver))) throw request.unreachable
    } else if (outcome === 'awaitVerdict') {
      await this.#countVerdictWait(() => this.#hold(request, outcome))
    } else {
      await this.#hold(request, outcome)
    }
    return undefined
  }

  async #countVerdictWait(wait: () => Promise<void>): Promise<void> {
    // With two requests waiting, the first makes the count 1 and reports true, the second makes it
    // 2 and reports nothing; false follows when the last one leaves.
    if (++this.#verdictWaits === 1) this.#host.onVerdictWait?.(true)
    try {
      await wait()
    } finally {
      // In `finally`, as a wait that throws must be counted down too, or the host would go on
      // believing that somebody waits.
      if (--this.#verdictWaits === 0) this.#host.onVerdictWait?.(false)
    }
  }

  /** Until the outcome is another one. */
  async #hold(request: GateRequest, outcome: Waiting): Promise<void> {
    const isOver = (view: RequestView) => request.outcomeIn(view) !== outcome
    const waitsForKeypair = request.spec.source === 'server' && lacksKeypair(this.#view)
    // First, as of two equal limits the keypair's is the one that ends the wait.
    const keypairEnd = waitsForKeypair ? request.keypairEnd : Number.POSITIVE_INFINITY
    // Counted anew for each hold, whereas `keypairEnd` is fixed at its first use and spans all
    // holds of the request.
    const end = clock.elapsed() + holdLimits[outcome]
    if (waitsForKeypair) {
      const hasKeys = (view: RequestView) => isOver(view) || !lacksKeypair(view)
      // Ends at the nearer limit. At 50,000 with a verdict awaited, `end` is 58,000; if the
      // keypair's limit was set at 46,000, it runs out at 54,000 and the session is refused. For a
      // probe `end` is 52,000, so the request fails as unreachable instead.
      const found = await this.#wait(request, hasKeys, Math.min(end, keypairEnd))
      if (!found && keypairEnd <= end) throw new SessionRefusedException(this.#view.session, false)
      // The outcome has changed, so look again. If only the keypair has come, the rest of the time
      // goes to the wait below.
      if (found && isOver(found)) return
    }
    if (await this.#wait(request, isOver, end)) return
    throw outcome === 'sessionWait'
      ? new SessionRefusedException(this.#view.session, false)
      : request.unreachable
  }

  /**
   * The first view in which `isOver` holds; none when `end` comes before, on the clock that only grows, or when there are
   * no more views.
   */
  async #wait(
    request: GateRequest,
    isOver: (view: RequestView) => boolean,
    end?: number,
  ): Promise<RequestView | undefined> {
    const found = await waitForState(
      this.#host.views,
      view => (request.errorIn(view) || isOver(view) ? view : undefined),
      { limit: end === undefined ? undefined : end - clock.elapsed(), signal: request.signal },
    )
    // The caller's abort comes first: otherwise a wait that it cut short would look like one that
    // ran out of time.
    request.checkCaller()
    if (found) request.check(found)
    return found
  }

  async #ticketAt(request: GateRequest, view: RequestView): Promise<GateTicket | undefined> {
    const { session, endpoint, serverId } = view
    const { credentials } = session
    // A request made while nobody was signed in takes on the account that it is first sent for,
    // and is held to it from then on.
    request.accountId ??= session.account?.userId
    if (!credentials) throw new SessionRefusedException(session, false)
    request.checkAccount(session)
    if (request.spec.source === 'cloud') {
      this.#host.sessionCubit?.noteCloudRequest()
      // The cloud needs neither an endpoint nor a keypair, so the ticket is complete here.
      return { view, credentials, endpoint: undefined }
    }
    if (endpoint === undefined || serverId === undefined) throw request.unreachable
    if (view.hasKeypair) return { view, credentials, endpoint }
    this.#host.onNoKeypair(serverId, view, request)
    // A keypair with another id ends the wait as well, so that the next look can report the lack
    // of that one to the host.
    const isOver = (next: RequestView) =>
      next.outcome !== 'send' || next.hasKeypair || next.keypairId !== view.keypairId
    if (!(await this.#wait(request, isOver, request.keypairEnd)))
      throw new SessionRefusedException(this.#view.session, false)
    return undefined
  }

  /** A request to the cloud may wait a little for the session to come back. */
  async #onSessionError(request: GateRequest, view: RequestView): Promise<GateTicket | undefined> {
    const { sessionCubit } = this.#host
    // Only the main thread has a cubit that can bring the session back; elsewhere, and for the
    // server, the refusal is final.
    if (request.spec.source === 'server' || !sessionCubit)
      throw new SessionRefusedException(view.session, false)
    sessionCubit.noteCloudRequestStopped()
    let last = view
    if (!request.hasWaitedForSession) {
      // Set before the wait, so that the request waits only once in its life. The next session
      // error fails at once.
      request.hasWaitedForSession = true
      const isOver = ({ cloud, session }: RequestView) => cloud === 'send' || !sessionSignedIn(session)
      const found = await this.#wait(request, isOver, clock.elapsed() + sessionLimit)
      // Goes straight on with the view that was found rather than looking again.
      if (found?.cloud === 'send') return this.#ticketAt(request, found)
      last = found ?? this.#view
    }
    // The flag was set in an earlier round by `#afterRefusal`. It counts only while the same
    // account still has the session error.
    const keyRefused =
      request.keyRefused && request.isOfAccount(last.session) && last.cloud === 'sessionError'
    throw new SessionRefusedException(last.session, keyRefused)
  }

  async #exchange<A extends Answer>(request: GateRequest, ticket: GateTicket, call: TransportCall<A>) {
    const { spec, signal } = request
    const { credentials, endpoint, view } = ticket
    const check = () => {
      request.checkCaller()
      request.checkAccount(this.#host.session)
    }
    // The wait for the ticket was asynchronous, so caller, account and server are checked once
    // more before anything is sent.
    check()
    request.check(this.#view)
    const epoch = this.#host.epochOf(view)
    const answer = await runCall(call, spec, ticket, signal)
    try {
      // An answer that arrives after an abort or a change of account is dropped, and no evidence
      // is reported from it.
      check()
    } catch (error) {
      dropAnswer(answer)
      throw error
    }
    const { source, refusalIsAnswer, reportsEvidence } = spec
    const { result } = answer
    const { keyGeneration } = credentials
    const evidence = classify({
      source,
      kind: 'content',
      result,
      epoch,
      keyGeneration,
      endpoint,
      refusalIsAnswer,
    })
    if (evidence && reportsEvidence) this.#host.report(evidence, ticket)
    return { answer, evidence }
  }

  /** Resolves when it is worth while to send the request again. */
  async #afterRefusal(request: GateRequest, { credentials, view }: GateTicket): Promise<void> {
    const { sessionCubit } = this.#host
    if (!sessionCubit) throw new SessionRefusedException(view.session, true)
    const { source } = request.spec
    // Read before the refusal is noted, so that `attempt` is the one from before any renewal that
    // the refusal sets off.
    const session = sessionCubit.state
    const keyGeneration = refusedGeneration(source, credentials, session.credentials)
    sessionCubit.noteRefused(source, keyGeneration)
    // The second refusal is still noted above, but it ends the request.
    if (request.isRenewed) throw new SessionRefusedException(sessionCubit.state, true)
    request.isRenewed = true

    const refusal = { keyGeneration, attempt: session.attempt, accountId: request.accountId }
    const isOver = (next: RequestView) =>
      keyOutcome(next.session, refusal) !== undefined || request.outcomeIn(next) === 'sessionError'
    const found = await this.#wait(request, isOver, clock.elapsed() + sessionLimit)
    const outcome = found && keyOutcome(found.session, refusal)
    if (outcome === 'freshKey') return
    // With no outcome, by timeout or session error, the key is held to be refused only if the
    // session still counts as valid.
    request.keyRefused = outcome ? outcome === 'keyRefused' : this.#view.session.state === 'valid'
    // Back to the loop, where `#onSessionError` may give a cloud request its one wait for the
    // session.
    if (source === 'cloud' && found?.cloud === 'sessionError') return
    throw new SessionRefusedException(this.#view.session, request.keyRefused)
  }
}
