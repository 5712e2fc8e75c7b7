/*
 * Checks how requests to the server are addressed, logged and judged, and what happens when a body
 * breaks off or never ends. `givenServer` puts two functions in place of the network, one that
 * answers with a stream and one with a whole body, and records what they were asked. A spy takes
 * the place of the search for the server, so that the tests can count how often it is started. The
 * last test needs no server and reads the data of a response directly.
 */
import { Readable } from 'node:stream'
import { expect, onTestFinished, test, vi } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import { ResponseAbortedException } from '#src/connectivity/network/gate_exceptions.ts'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { type Level, type LogRecord, levels } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { ServerRequests, serverPathOf } from './server_requests.ts'
import { ServerAnswerException, ServerResponse } from './server_response.ts'

/** Answers every request with this status; a body breaks off after its last chunk when it has a failure. */
function givenServer(
  status: number | undefined,
  { chunks = ['{"a":', '1}'], failure = undefined as unknown } = {},
) {
  const specs: RequestSpec[] = []
  // Without a status there was no answer at all, so no first byte came either.
  const result = { status, firstByteReceived: status !== undefined }
  const headers = { 'content-type': 'application/json; charset=utf-8' }
  const probe = vi.fn()
  async function* body() {
    for (const chunk of chunks) yield Buffer.from(chunk)
    // Thrown after the last chunk, so a reader has had all of the data before it meets the
    // failure.
    if (failure) throw failure
  }
  const requests = new ServerRequests(
    probe,
    async spec => {
      specs.push(spec)
      return { result, headers, body: Readable.from(body()) }
    },
    async spec => {
      specs.push(spec)
      return { result, headers, body: Buffer.from(chunks.join('')) }
    },
  )
  return { requests, specs, probe }
}

async function textOf(body: Readable): Promise<string> {
  let text = ''
  for await (const chunk of body) text += chunk
  return text
}

test.each([
  ['api:/pages/home', '/pages/home'],
  ['/pages/home?a=b', '/pages/home?a=b'],
  ['api:playback/1:2', 'playback/1:2'],
  ['https://elsewhere/pages', undefined],
  ['api://elsewhere/pages', undefined],
])('%s leads to %s on the server', (address, path) => expect(serverPathOf(address)).toBe(path))

// A success gives no error and so `undefined`. A 304 or 503 may be asked again, while a 404, or no
// status at all, is final.
test.each([
  [204, undefined],
  [304, false],
  [404, true],
  [503, false],
  [undefined, true],
])('an answer of %s: asking again is useless = %s', async (status, isFinal) => {
  const { requests } = givenServer(status)
  // Both ways of asking must judge a status alike. `open` has to read the body of a refusal by
  // itself, so that its error carries the same data as that of `post`.
  const outcomes = [requests.post('/albums', HttpContent.fromJson({})), requests.open('/albums')]
  for (const outcome of outcomes) {
    const answer = await outcome.catch((error: unknown) => error)
    expect(answer instanceof ServerAnswerException ? answer.isFinal : undefined).toBe(isFinal)
    if (answer instanceof ServerAnswerException) expect(answer.response.data).toEqual({ a: 1 })
  }
})

test('what was asked and how it went is logged, without what the user typed', async () => {
  const lines: string[] = []
  const listener = ({ message }: LogRecord) => lines.push(message)
  // The logger is shared by the whole process, so its level is kept here and put back after the
  // test.
  const before: Level | undefined = Loggers.httpRequest.level
  Loggers.httpRequest.level = levels.info
  Loggers.httpRequest.addListener(listener)
  await givenServer(200).requests.get('/shows/venue/7?y=secret', { query: { x: 'secret' } })
  // A full address is refused before anything is logged, so the two lines expected below both
  // belong to the first request.
  await expect(givenServer(200).requests.get('http://elsewhere/')).rejects.toThrow('path')
  Loggers.httpRequest.removeListener(listener)
  Loggers.httpRequest.level = before
  // Names from the path and from the options are listed together, `y` and `x`, but their values
  // are left out.
  expect(lines).toEqual(['GET /shows/venue/7 [y, x]', '  GET /shows/venue/7 [y, x] returned 200'])
})

test('a body that breaks off has the server looked for, unless its reader gave up', async () => {
  const failure = new ResponseAbortedException(200)
  const { requests, probe, specs } = givenServer(200, { failure })
  const contentAtSend = vi.fn(() => HttpContent.fromJson({ time: 1 }))
  const { body } = await requests.open('/pages/home', { method: 'post', contentAtSend })
  await expect(textOf(body)).rejects.toBe(failure)
  expect(probe).toHaveBeenCalledTimes(1)
  // The content is made only when the body is read from `atSend`, as the next line does. A time
  // inside it is then that of the sending, not of the asking.
  expect(contentAtSend).not.toHaveBeenCalled()
  expect(String(specs[0]?.atSend.body)).toBe('{"time":1}')

  const giveUp = new AbortController()
  const abandoned = await requests.open('/pages/home', { signal: giveUp.signal })
  giveUp.abort()
  await expect(textOf(abandoned.body)).rejects.toBe(failure)
  expect(probe).toHaveBeenCalledTimes(1)

  const refusal = await givenServer(500, { failure })
    .requests.open('/pages/home')
    .catch(error => error)
  // The body of this refusal fails after its last chunk. What had come by then is kept, and the
  // refusal is reported rather than the break.
  expect(refusal.response.data).toEqual({ a: 1 })
})

test.each([
  ['much', () => Readable.from(endless())],
  ['little', () => new Readable({ read() {} })],
])('a refusal that goes on for ever, saying %s, is one all the same', async (_, bodyOf) => {
  const time = new VirtualClock().install()
  // Restores the clock even when an expectation below fails, so that later tests aren't left with
  // a virtual one.
  onTestFinished(() => time.restore())
  const body = bodyOf()
  const result = { status: 500, firstByteReceived: true }
  const requests = new ServerRequests(
    () => {},
    async () => ({ result, headers: {}, body }),
    () => Promise.reject(),
  )
  const refusal = requests.open('/pages/home').catch(error => error.name)
  // The silent body neither sends anything nor ends, so waiting for its end would take for ever.
  // Ten virtual seconds must be enough for the refusal to be reported.
  await time.advance(10_000)
  expect(await refusal).toBe('ServerAnswerException')
  // A body that is merely left unread would stay open, so it has to be destroyed.
  expect(body.destroyed).toBe(true)
})

function* endless() {
  for (;;) yield Buffer.alloc(2 ** 16)
}

// The byte 0xe9 is `é` in ISO-8859-1 but isn't valid UTF-8 by itself, so a wrong guess at the
// charset would show. With an unknown charset, a binary type or no type, the bytes come back as
// they are.
test.each([
  ['text/plain; charset="ISO-8859-1"', 'é'],
  ['text/plain; charset=klingon', Buffer.from([0xe9])],
  ['application/octet-stream', Buffer.from([0xe9])],
  [undefined, Buffer.from([0xe9])],
])('a body of type %s is read as what it is', (type, data) => {
  const headers: Record<string, string> = type === undefined ? {} : { 'content-type': type }
  expect(new ServerResponse(200, headers, Buffer.from([0xe9])).data).toEqual(data)
})
