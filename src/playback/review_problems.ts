import type { PlayFeedbackType } from '#src/engine/play_feedback_type.ts'
import { TransportError } from '#src/transport/transport_errors.ts'

// After a problem nobody is asked for a review for a while.

/** The account, the region or the catalogue are not the application's fault. */
const notOurFault: ReadonlySet<TransportError> = new Set([
  TransportError.playbackUriNotLoggedInTidal,
  TransportError.playbackUriNotLoggedInQobuz,
  TransportError.playbackUriNotAvailableForStreamingTidal,
  TransportError.playbackUriNotAvailableForStreamingQobuz,
  TransportError.nugsContentGeoBlocked,
  TransportError.playbackUriKKBoxPlayingOnAnotherDevice,
  TransportError.playbackUri404ServerError,
  TransportError.playbackInfo404ServerError,
  TransportError.playbackUri401Or403ServerError,
  TransportError.playbackInfo401And403ServerError,
])

export const isLoadProblem = (error: TransportError): boolean =>
  error.interruptionClass === 'stop' && !notOurFault.has(error)

const failures: ReadonlySet<PlayFeedbackType> = new Set([
  'StoppedUnderrun',
  'StoppedCorruptMedia',
  'StoppedMissingCodec',
  'StoppedMediaTooSlow',
  'StoppedError',
  'StoppedOpenFailed',
  'StoppedDeviceOpenFailed',
  'StoppedDeviceInitFailed',
])

/** `reason` is why an output was lost. */
export const isPlaybackProblem = (type: PlayFeedbackType, reason: string): boolean =>
  failures.has(type) || (type === 'StoppedLostEndpoint' && !isOutputChangedByPerson(reason))

/** What the engine says of an output that was lost; nothing for a text that makes no sense. */
export function readLossReason(text: string): { readonly resume?: unknown; readonly reason?: unknown } {
  try {
    const read: unknown = JSON.parse(text)
    return typeof read === 'object' && read !== null ? read : {}
  } catch {
    return {}
  }
}

export const isOutputChangedByPerson = (reason: string): boolean =>
  ['unplugged', 'route_changed'].includes(String(readLossReason(reason).reason))
