/*
 * Checks from one table how a failed request is understood by three functions: as a track's error,
 * with whether it is permanent, as a radio's start error, and as a "not found" answer.
 */
import { expect, test } from 'vitest'
import {
  CloudUnreachableException,
  ResponseAbortedException,
  SessionRefusedException,
} from '#src/connectivity/network/gate_exceptions.ts'
import { CloudAnswerException } from '#src/connectivity/services/cloud_calls.ts'
import { ServerAnswerException, type ServerResponse } from '#src/connectivity/services/server_response.ts'
import type { SessionSnapshot } from '#src/connectivity/session/session_records.ts'
import { answeredNotFound, playbackLayerErrorOf, radioStartFailureOf } from './request_failures.ts'

/**
 * Only the status is filled in, because nothing else of the response is read.
 */
const answered = (status: number) => new ServerAnswerException({ status } as ServerResponse)
const refused = (state: string) => new SessionRefusedException({ state } as SessionSnapshot, false)

// A refused session counts as status 401 unless it waits for the cloud, so 'loggedOut' is
// permanent and 'loading' means offline. Status 500 is an answer but no client error, hence not
// permanent. The last two rows have neither a status nor a known kind and give undefined
// throughout.
test.each([
  [answered(404), 'playbackUri404ServerError', true, 'tarnRadioStartSessionServerError'],
  [new CloudAnswerException(403), 'playbackUri401Or403ServerError', true, 'tarnRadioStartSessionServerError'],
  [answered(500), 'playbackUri4xxServerError', false, 'tarnRadioStartSessionServerError'],
  [refused('loggedOut'), 'playbackUri401Or403ServerError', true, 'tarnRadioStartSessionServerError'],
  [refused('loading'), 'playbackUriBackendOffline', false, 'tarnRadioStartSessionBackendOffline'],
  [new ResponseAbortedException(200), 'playbackUriCancel', false, 'tarnRadioStartSessionHttpCancel'],
  [
    new CloudUnreachableException(),
    'playbackUriBackendOffline',
    false,
    'tarnRadioStartSessionBackendOffline',
  ],
  [new CloudAnswerException(undefined), undefined, undefined, undefined],
  [new SyntaxError(), undefined, undefined, undefined],
])('%s means %s to a track (for good: %s) and %s to the radio', (failure, name, permanent, radioName) => {
  const found = playbackLayerErrorOf(failure, 'mediaurl')
  expect([found?.error.name, found?.permanent]).toEqual([name, permanent])
  expect(radioStartFailureOf(failure)?.error.name).toBe(radioName)
  // Derived from the expected name, so the table needs no column for it.
  expect(answeredNotFound(failure)).toBe(name === 'playbackUri404ServerError')
})
