/*
 * Adds the calls of a radio session to an `ApiBase` class, as a mixin. Starting a session and
 * asking for more tracks go through the inherited `post`, which is given the type of the answer
 * and the time limits. What the listener does with the tracks goes through `#tell`, which sends a
 * small JSON body and gives back nothing but `true`. Apart from the call that starts a session,
 * each names its session by id in the path that `pathOf` builds.
 */
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import { type ApiResponse, apiResponseOf, isFailure } from '#src/connectivity/services/api_response.ts'
import { inPath } from '#src/connectivity/services/content_calls.ts'
import type { ClassOf } from '#src/library/objects/model_object.ts'
import {
  type TarnRadioDescription,
  type TarnRadioNextRequest,
  TarnRadioNextResponse,
  type TarnRadioRejectFeedback,
  type TarnRadioSessionNewRequest,
  TarnRadioSessionNewResponse,
} from '#src/preferences/radio_session_records.ts'
import type { ApiBase } from './api_base.ts'

type Answer<T> = Promise<ApiResponse<T>>
type Tracks = readonly string[]

/** New tracks must come within half a minute, in which the server may be silent. */
const thinking = { limit: 30_000, timeout: 30_000 }

/** What the radio asks and tells the server; feedback succeeds with any good answer. */
export function RadioCalls<Base extends ClassOf<ApiBase>>(base: Base) {
  abstract class WithRadioCalls extends base {
    /** The objects that describe the session are stored before this resolves. */
    async tarnRadioSessionNew(request: TarnRadioSessionNewRequest): Answer<TarnRadioSessionNewResponse> {
      const answer = await this.post('/radio/session/new', request, TarnRadioSessionNewResponse, thinking)
      // Only a good answer is known to have `data`, so a failure goes back before the description
      // is read.
      if (isFailure(answer)) return answer
      return apiResponseOf(async () => {
        await this.#storeObjects(answer.data.description)
        return answer.data
      })
    }

    tarnRadioSessionNext(sessionId: string, request: TarnRadioNextRequest): Answer<TarnRadioNextResponse> {
      return this.post(pathOf(sessionId, 'next'), request, TarnRadioNextResponse, thinking)
    }

    tarnRadioSessionFeedback(
      sessionId: string,
      trackIds: Tracks,
      feedbackType: TarnRadioRejectFeedback,
    ): Answer<true> {
      return this.#tell(sessionId, 'feedback', { trackIds, feedbackType })
    }

    tarnRadioSessionThumbsUp(sessionId: string, trackIds: Tracks): Answer<true> {
      // Only this one sends a `value`; a thumbs down is told by its path and the track ids alone.
      return this.#tell(sessionId, 'thumbsup', { trackIds, value: true })
    }

    tarnRadioSessionThumbsDown(sessionId: string, trackIds: Tracks): Answer<true> {
      return this.#tell(sessionId, 'thumbsdown', { trackIds })
    }

    tarnRadioSessionPickAnother(sessionId: string, trackIds: Tracks): Answer<true> {
      return this.#tell(sessionId, 'pickanother', { trackIds })
    }

    tarnRadioSessionNotifyPicked(sessionId: string, trackIds: Tracks): Answer<true> {
      return this.#tell(sessionId, 'notifypicked', { trackIds })
    }

    tarnRadioSessionEnd(sessionId: string): Answer<true> {
      return this.#tell(sessionId, 'end', {})
    }

    /**
     * Goes straight to `requests` instead of the inherited `post`, as no answer is parsed: what
     * comes back is awaited and dropped. For session `s1`, `'end'` posts `{}` to
     * `/radio/session/s1/end`.
     */
    #tell(sessionId: string, what: string, body: object): Answer<true> {
      return apiResponseOf(async (): Promise<true> => {
        await this.core.connectivity.requests.post(pathOf(sessionId, what), HttpContent.fromJson(body))
        return true
      })
    }

    /**
     * Stores one after the other and skips what is missing; the empty default covers an answer
     * without a description.
     */
    async #storeObjects({ album, artist, track }: Partial<TarnRadioDescription> = {}): Promise<void> {
      const { objects } = this.core
      if (album) await objects.storeObject('album', album)
      if (artist) await objects.storeObject('artist', artist)
      if (track) await objects.storeObject('track', track)
    }
  }
  return WithRadioCalls
}

/**
 * `inPath` is applied to the id alone, so `what` has to be a plain word that can stand in a path
 * as it is.
 */
const pathOf = (sessionId: string, what: string) => `/radio/session/${inPath(sessionId)}/${what}`
