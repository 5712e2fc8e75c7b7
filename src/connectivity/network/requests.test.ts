/*
 * Pins down how the outcome of a call, a failed request, a request description and a page fragment
 * are read, on plain values and without a network. The table passes results through `classify` and
 * compares a short text of the evidence with the expected one. The later tests check which
 * failures may be tried again, when a body is built, and what a fragment keeps on its way through
 * JSON.
 */
import { describe, expect, test } from 'vitest'
import { initialSession } from '#src/connectivity/session/session_records.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import { classify, type RequestKind } from './answers/evidence.ts'
import {
  cannotGoNow,
  ResponseAbortedException,
  ServerUnreachableException,
  SessionRefusedException,
} from './gate_exceptions.ts'
import { noUsableKeypair, type RawResult } from './raw_result.ts'
import { RequestSpec } from './request_spec.ts'

/**
 * `rest` is spread last, so a case can add a cause or an error, or even replace the status.
 */
const answered = (status: number, rest: Partial<RawResult> = {}): RawResult => ({
  status,
  firstByteReceived: true,
  ...rest,
})

// Undefined means no evidence at all: an answer that broke off speaks neither for nor against the
// server. The same 502 counts against the way for a hello, but only against the request for
// content.
test.each<[string, RequestKind, RawResult, string | undefined]>([
  ['a good answer', 'content', answered(204), 'reached'],
  ['one that could not be read', 'content', answered(200, { error: 'not sealed' }), 'contentFailure 200'],
  ['one that broke off', 'content', answered(200, { cause: 'timeout' }), undefined],
  ['a refusal', 'hello', answered(403), 'authRefused 403'],
  ['a request that the server fails at', 'content', answered(502), 'contentFailure 502'],
  ['a hello that it fails at', 'hello', answered(502), 'transportFailure http5xx'],
  ['no answer', 'content', { firstByteReceived: false, cause: 'dns' }, 'transportFailure dns'],
  ['half an answer', 'hello', { firstByteReceived: true, cause: 'timeout' }, undefined],
  ['nothing that ever went', 'hello', noUsableKeypair, undefined],
])('what a finished call tells: %s', (_, kind, result, expected) => {
  const epoch = { network: 0, binding: 0, sequence: 0 }
  const evidence = classify({ source: 'server', kind, result, epoch, keyGeneration: 3 })
  // Evidence has a status, a cause or neither, so the missing ones become empty text: a hello's
  // 502 reads "transportFailure http5xx", and "reached " is trimmed to "reached".
  const { status = '', cause = '' } = (evidence ?? {}) as { status?: number; cause?: string }
  expect(evidence && `${evidence.kind} ${status}${cause}`.trim()).toBe(expected)
})

test('a refusal that is an answer says nothing about the key', () => {
  const epoch = { network: 0, binding: 0, sequence: 0 }
  const call = { source: 'server', kind: 'content', result: answered(403), epoch, keyGeneration: 3 } as const
  // Without the flag, the table's 403 comes out as `authRefused`.
  expect(classify({ ...call, refusalIsAnswer: true })?.kind).toBe('contentFailure')
})

test('a failed request may go later when only the way was closed', () => {
  const refused = (state: 'refused' | 'expired') =>
    new SessionRefusedException({ ...initialSession, state }, false)
  expect(cannotGoNow(new ServerUnreachableException())).toBe(true)
  expect(cannotGoNow(refused('expired'))).toBe(true)
  expect(cannotGoNow(refused('refused'))).toBe(false)
  expect(cannotGoNow(new ResponseAbortedException(200))).toBe(false)
})

test('a request is described once; a body that carries the time is built when it goes', () => {
  const request = { source: 'server', method: 'post', path: 'sync' } as const
  expect(() => new RequestSpec({ ...request, timeout: 0 })).toThrow('is not positive')
  const plain = new RequestSpec({ ...request, body: Uint8Array.of(1) })
  // Identity, not equality: without `bodyAtSend` the getter returns the request itself.
  expect(plain.atSend).toBe(plain)
  let built = 0
  const spec = new RequestSpec({ ...request, bodyAtSend: () => Uint8Array.of(++built), timeout: 5 })
  expect(spec.atSend).toMatchObject({ body: Uint8Array.of(1), bodyAtSend: undefined, timeout: 5 })
  // Each read of `atSend` builds the body anew, here 1 and then 2, so a sender must read it once
  // and keep the result.
  expect(spec.atSend.body).toEqual(Uint8Array.of(2))
})

describe('a part of a page', () => {
  const headers = { 'x-tarnhaus-fragment-type': ['object.album'], 'x-tarnhaus-fragment-id': ['a7'] }
  const fragmentOf = (body: string | Uint8Array) =>
    new ResponseFragment({}, { headers, body: Buffer.from(body), receivedLength: 900 })

  test('comes back from the store as it was, save for what it weighed', () => {
    const fragment = fragmentOf('{"title":"Ä"}')
    expect(fragment.originalLength).toBe(900)
    const read = ResponseFragment.fromMap(JSON.parse(JSON.stringify(fragment.toMap())))
    // 14 is the size of the body in UTF-8: 13 characters, of which "Ä" takes two bytes. The 900
    // received is not stored.
    expect(read).toMatchObject({ type: 'object.album', id: 'a7', isFromCache: true, originalLength: 14 })
    expect(read.jsonData).toEqual({ title: 'Ä' })
    // The parsed value is kept, so callers share one object and a change to it would show
    // everywhere.
    expect(read.jsonData).toBe(read.jsonData)
  })

  test('may be empty, but not damaged', () => {
    expect(ResponseFragment.initial).toMatchObject({ isInitial: true, type: undefined, jsonData: undefined })
    expect(fragmentOf('').jsonData).toBeUndefined()
    // A lone 0xff between two quotes is not UTF-8. A lenient decoder would replace it and yield a
    // valid JSON string, so this holds only while decoding is strict.
    expect(() => fragmentOf(Uint8Array.of(0x22, 0xff, 0x22)).jsonData).toThrow()
  })
})
