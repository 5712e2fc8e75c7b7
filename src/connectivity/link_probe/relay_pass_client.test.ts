import { expect, test } from 'vitest'
import {
  CloudUnreachableException,
  GateClosedException,
  ResponseAbortedException,
  SessionRefusedException,
} from '#src/connectivity/network/gate_exceptions.ts'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { initialSession } from '#src/connectivity/session/session_records.ts'
import { type RelayPassAnswer, TarnLumoLinkRelayPassClient } from './relay_pass_client.ts'

const passText = (relayPass: string) => JSON.stringify({ tarnLumoLink: { relayPass } })

test.each<[number | undefined, string, RelayPassAnswer]>([
  [200, passText('pass'), { pass: 'pass' }],
  [200, passText(''), { failure: 'bad_answer', status: 200 }],
  [204, '', { failure: 'bad_answer', status: 204 }],
  [400, '', { failure: 'bad_request', status: 400 }],
  [403, '', { failure: 'refused', status: 403 }],
  [502, '', { failure: 'http_error', status: 502 }],
  [503, '', { failure: 'unavailable', status: 503 }],
  [undefined, '', { failure: 'http_error', status: undefined }],
])('status %s with the body %j', async (status, text, answer) => {
  const sent: RequestSpec[] = []
  const send = async (spec: RequestSpec) => {
    sent.push(spec)
    return { result: { status, firstByteReceived: true }, headers: {}, body: Buffer.from(text) }
  }
  const client = new TarnLumoLinkRelayPassClient(send, 'https://mobile/2/')
  expect(await client.requestPass('phone')).toEqual(answer)
  expect(sent).toMatchObject([
    {
      path: 'https://mobile/2/lumo/tarn-lumo-link-relay-pass',
      refusalIsAnswer: true,
      reportsEvidence: false,
    },
  ])
})

test.each<[Error, RelayPassAnswer]>([
  [new GateClosedException(), {}],
  [new ResponseAbortedException(200), { failure: 'aborted', status: 200 }],
  [new SessionRefusedException(initialSession, false), { failure: 'session_refused' }],
  [new CloudUnreachableException(), { failure: 'unreachable' }],
])('%s', async (error, answer) => {
  const client = new TarnLumoLinkRelayPassClient(() => Promise.reject(error), '')
  expect(await client.requestPass('phone')).toEqual(answer)
})
