/*
 * Asks the server for a new radio session, again and again if need be, until one is open, a
 * failure is final, the attempts or the time have run out, or the signal is aborted. The loop is
 * in startRadioSession: each round tryToStart turns the server's answer into data or a failed
 * attempt, and data goes on to openSession, which builds the RadioSession and fills it. A session
 * that starts after its attempt was given up is handed to onUnwanted.
 */
import { clock, delay, withTimeout } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { type ApiResponse, isFailure } from '#src/connectivity/services/api_response.ts'
import { rrlog } from '#src/engine/transport_loggers.ts'
import { DeveloperInfo } from '#src/logging/developer_info.ts'
import type {
  TarnRadioSessionNewRequest,
  TarnRadioSessionNewResponse,
  TarnRadioType,
} from '#src/preferences/radio_session_records.ts'
import { radioStartFailureOf } from '../request_failures.ts'
import type { TransportItem } from '../tracks/transport_item.ts'
import type { TransportCore } from '../transport_core.ts'
import { TransportError } from '../transport_errors.ts'
import { RadioSession } from './radio_session.ts'

/** In milliseconds, for one attempt, from one to the next, and for all. */
const attemptLimit = 35_000
const attemptInterval = 10_000
const allAttemptsLimit = 60_000
/** Only those that reach the server count. */
const mostAttempts = 3

interface SessionStart {
  readonly core: TransportCore
  readonly request: TarnRadioSessionNewRequest
  /** Aborted when the session isn't wanted any more. */
  readonly signal: AbortSignal
  /** Hears of a session that has started nevertheless. */
  onUnwanted(sessionId: string | undefined): void
  /** Of a session that the server has lost, with which this one goes on. */
  readonly itemsLeft: readonly TransportItem[]
}

interface Answer {
  readonly data: TarnRadioSessionNewResponse
  /** It started with less than was asked for. */
  readonly warning: TransportError | undefined
}

interface FailedAttempt {
  readonly error: TransportError
  /** Trying again can't help. */
  readonly permanent: boolean
  /** The server was reached. */
  readonly hitTheCore: boolean
}

const failure = (error: TransportError, { permanent = false, hitTheCore = false } = {}): FailedAttempt => ({
  error,
  permanent,
  hitTheCore,
})

/** Why a session has no tracks, by the server's status. */
const noTracksErrors: Readonly<Record<string, (type: TarnRadioType) => TransportError>> = {
  failedUnknown: type =>
    type === 'playArtist'
      ? TransportError.tarnRadioStartSessionNoContent
      : TransportError.tarnRadioStartSessionInternalError,
  failedSeedNotFound: () => TransportError.tarnRadioStartSessionOtherPermanent,
}
const warnings: Readonly<Record<string, TransportError>> = {
  startedLibraryRadioSeedNotFound: TransportError.tarnRadioStartSessionLimitedToLibrarySeedNotFound,
  startedLibraryRadioNetworkError: TransportError.tarnRadioStartSessionLimitedToLibraryNetwork,
}

/** Tries until there is a session or it makes no sense any more. Gives the last error, or none when aborted. */
export async function startRadioSession(
  start: SessionStart,
): Promise<
  | { readonly session: RadioSession; readonly warning: TransportError | undefined }
  | { readonly error: TransportError }
  | undefined
> {
  const { signal } = start
  const deadline = clock.elapsed() + allAttemptsLimit
  // Attempts that didn't reach the server leave the count as it is, so the deadline is what stops
  // them. When each fails at once they begin at 0, 10 … 60 s, seven in all, because a start at
  // exactly 60 s is still allowed.
  for (let attemptsLeft = mostAttempts; ; ) {
    const startedAt = clock.elapsed()
    if (startedAt > deadline) return { error: TransportError.tarnRadioStartSessionTimeout }
    const result = await tryToStart(start)
    // Looked at before the result, so that an aborted start gives no error, not even the one
    // tryToStart returns for it.
    if (signal.aborted) return undefined
    if ('data' in result) return openSession(start, result)
    if (result.hitTheCore) attemptsLeft--
    if (result.permanent || attemptsLeft === 0) return result
    try {
      // Counted from the start of the attempt: one that failed after 2 s is followed 8 s later,
      // one that timed out after 35 s at once. An abort rejects the wait.
      await delay(Math.max(attemptInterval - (clock.elapsed() - startedAt), 0), signal)
    } catch {
      return undefined
    }
  }
}

async function openSession({ core, request, itemsLeft }: SessionStart, answer: Answer) {
  const { sessionId, items = [], supportsFeedback = false, description, status } = answer.data
  rrlog.info(
    `session started id:${sessionId} status:${status} feedback:${supportsFeedback} desc:${description?.type} ${description?.genre?.name}`,
  )
  // An empty id becomes undefined, which makes the session ask for no more tracks. What is left of
  // a lost session comes before the new tracks.
  const session = new RadioSession(core, {
    id: sessionId || undefined,
    profileId: request.profileId,
    supportsFeedback,
    description,
    items: itemsLeft,
  })
  await session.add(items)
  return { session, warning: answer.warning }
}

async function tryToStart({
  core,
  request,
  signal,
  onUnwanted,
}: SessionStart): Promise<Answer | FailedAttempt> {
  rrlog.info(() => `new req: ${JSON.stringify(request)}`)
  const call = core.api.tarnRadioSessionNew(request)
  // Waits for the call itself, which the time limit doesn't stop. A failed answer leaves no
  // session to end.
  const endLate = async () => {
    const answer = await call
    if (!isFailure(answer)) onUnwanted(answer.data.sessionId)
  }
  let answer: ApiResponse<TarnRadioSessionNewResponse>
  try {
    answer = await withTimeout(call, attemptLimit)
  } catch {
    // Not awaited, because an answer that never comes would hold up the next attempt.
    unawaited(endLate(), 'ending a radio session that started too late')
    return failure(TransportError.tarnRadioStartSessionTimeout)
  }
  if (signal.aborted) {
    await endLate()
    return failure(TransportError.tarnRadioStartSessionUserCancelled)
  }
  if (!isFailure(answer)) return startedSession(answer.data, request.type)
  const known = radioStartFailureOf(answer.error)
  if (known) return known
  rrlog.severe(`_startNewSession error ${answer.error}`)
  // An error that radioStartFailureOf doesn't know ends the loop after this attempt.
  return failure(TransportError.tarnRadioStartSessionOtherPermanent, { permanent: true })
}

/**
 * An id with tracks is a success whatever the status. Otherwise the status decides: one in
 * noTracksErrors is final, and any other still counts as a start, perhaps with a warning and
 * without tracks.
 */
function startedSession(data: TarnRadioSessionNewResponse, type: TarnRadioType): Answer | FailedAttempt {
  const { status, sessionId, items } = data
  if (sessionId && items?.length) return { data, warning: undefined }
  rrlog.info(`no failure but no session data; rdata.status:${status} rdata.sessionId:${sessionId}`)
  const error = noTracksErrors[status]?.(type)
  if (!error) return { data, warning: warnings[status] }
  DeveloperInfo.write(`rr error starting session: ${error} permanent:true`)
  return failure(error, { permanent: true, hitTheCore: true })
}
