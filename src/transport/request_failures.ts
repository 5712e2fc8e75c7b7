import {
  cannotGoNow,
  ResponseAbortedException,
  SessionRefusedException,
} from '#src/connectivity/network/gate_exceptions.ts'
import { sessionWaitsForCloud } from '#src/connectivity/network/predicates.ts'
import { CloudAnswerException } from '#src/connectivity/services/cloud_calls.ts'
import { ServerAnswerException } from '#src/connectivity/services/server_response.ts'
import { TransportError } from './transport_errors.ts'

/** What a failed request means for playing. */
export interface RequestFailure {
  readonly error: TransportError
  /** Asking again can't help. */
  readonly permanent: boolean
}

/** None when nobody answered. */
function answerStatusOf(failure: unknown): number | undefined {
  if (failure instanceof ServerAnswerException) return failure.response.status
  if (failure instanceof CloudAnswerException) return failure.status
  if (failure instanceof SessionRefusedException && !sessionWaitsForCloud(failure.session)) return 401
  return undefined
}

const isClientError = (status: number) => status >= 400 && status <= 499

export const answeredNotFound = (failure: unknown): boolean => answerStatusOf(failure) === 404

/** Client errors that pass: the session is being renewed, or the server wants to be asked later. */
const passingStatuses = [401, 408, 425, 429]

/** The server doesn't want what it was told, and won't another time. */
export function isRefusedForGood(failure: unknown): boolean {
  const status = answerStatusOf(failure)
  return status !== undefined && isClientError(status) && !passingStatuses.includes(status)
}

/** None for a failure of another kind. */
export function radioStartFailureOf(
  failure: unknown,
): (RequestFailure & { readonly hitTheCore: boolean }) | undefined {
  const status = answerStatusOf(failure)
  if (status !== undefined) {
    const error = TransportError.tarnRadioStartSessionServerError
    return { error, permanent: isClientError(status), hitTheCore: true }
  }
  const error =
    (failure instanceof ResponseAbortedException && TransportError.tarnRadioStartSessionHttpCancel) ||
    (cannotGoNow(failure) && TransportError.tarnRadioStartSessionBackendOffline)
  return error ? { error, permanent: false, hitTheCore: false } : undefined
}

const layerErrors = {
  mediaurl: {
    notFound: TransportError.playbackUri404ServerError,
    refused: TransportError.playbackUri401Or403ServerError,
    other: TransportError.playbackUri4xxServerError,
    cancelled: TransportError.playbackUriCancel,
    offline: TransportError.playbackUriBackendOffline,
  },
  playbackinfo: {
    notFound: TransportError.playbackInfo404ServerError,
    refused: TransportError.playbackInfo401And403ServerError,
    other: TransportError.playbackInfo4xxServerError,
    cancelled: TransportError.playbackInfoCancel,
    offline: TransportError.playbackInfoBackendOffline,
  },
} as const

/** Why a track's media address or its playback information can't be had; none for a failure of another kind. */
export function playbackLayerErrorOf(
  failure: unknown,
  request: keyof typeof layerErrors,
): RequestFailure | undefined {
  const errors = layerErrors[request]
  const status = answerStatusOf(failure)
  if (status !== undefined) {
    const error =
      status === 404 ? errors.notFound : status === 401 || status === 403 ? errors.refused : errors.other
    return { error, permanent: isClientError(status) }
  }
  if (failure instanceof ResponseAbortedException) return { error: errors.cancelled, permanent: false }
  return cannotGoNow(failure) ? { error: errors.offline, permanent: false } : undefined
}
