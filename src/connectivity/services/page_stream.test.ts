import { Readable } from 'node:stream'
import { gzipSync } from 'node:zlib'
import { lastValueFrom, take, toArray } from 'rxjs'
import { beforeAll, expect, test } from 'vitest'
import { newBoxKeys, seal } from '#common/boxes.ts'
import { bytesOfHex } from '#src/connectivity/box_keys.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import type { KeypairResponse } from '#src/connectivity/session/cloud_keys.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { askRealServer } from '#src/server_api/testing/real_server.ts'
import { multipartBoundaryOf } from './multipart_reader.ts'
import { PageStream } from './page_stream.ts'
import { ServerRequests } from './server_requests.ts'

/**
 * A new pair for each run. The lookup in `pageOf` knows it as `mine`, and any other id finds no
 * key.
 */
const { publicKey, secretKey } = newBoxKeys()
const receiveKey = { publicKey: publicKey.toString('hex'), privateKey: secretKey.toString('hex') }

interface Part {
  readonly headers: Record<string, string>
  readonly body: Buffer
}
/**
 * The JSON is packed first and sealed afterwards, because the reader opens a part before it
 * unpacks it. The extra headers are spread last, so a test can replace the keypair id.
 */
const sealed = (type: string, json: unknown, headers: Record<string, string> = {}): Part => ({
  headers: {
    'X-Tarnhaus-Fragment-Type': type,
    'content-type': 'application/json; charset=utf-8',
    'x-tarnmobile-keypair-id': 'mine',
    ...headers,
  },
  body: seal(
    headers['content-encoding'] ? gzipSync(JSON.stringify(json)) : Buffer.from(JSON.stringify(json)),
    bytesOfHex(receiveKey.publicKey),
  ),
})
/**
 * The body holds the beginning of a boundary and an empty line, neither of which may end the part.
 * It says gzip but isn't packed: only sealed parts are unpacked, so these bytes must come through
 * unchanged.
 */
const picture: Part = {
  headers: { 'X-Tarnhaus-Fragment-Type': 'picture', 'content-type': 'image/png', 'content-encoding': 'gzip' },
  body: Buffer.from('\r\n--Bou\r\n\r\n'),
}

/**
 * Each part is a boundary line, its headers, an empty line, the body and a line break. With no
 * parts, only the closing line is left.
 */
function multipart(...parts: Part[]): Buffer {
  const pieces = parts.flatMap(({ headers, body }) => [
    `--Bound\r\n${Object.entries(headers)
      .map(([name, value]) => `${name}: ${value}\r\n`)
      .join('')}\r\n`,
    body,
    '\r\n',
  ])
  return Buffer.concat([...pieces, '--Bound--\r\n'].map(piece => Buffer.from(piece)))
}

const multipartHeaders = { 'content-type': 'multipart/mixed; boundary=Bound' }

/** A page whose server answers so. */
function pageOf(
  chunks: Iterable<Uint8Array>,
  headers: Record<string, string> = multipartHeaders,
  status = 200,
) {
  const open = async () => ({
    result: { status, firstByteReceived: true },
    headers,
    body: Readable.from(chunks, { objectMode: false }),
  })
  // A page is asked for through `open` alone, so the last function, for answers read whole, can
  // simply reject.
  const requests = new ServerRequests(
    () => {},
    open,
    () => Promise.reject(),
  )
  const keypairOf = (id: string) => (id === 'mine' ? ({ receiveKey } as KeypairResponse) : undefined)
  return new PageStream({ requests, keypairOf, serverId: () => undefined }).post('/pages/x')
}

/**
 * An empty body makes the default piece length 0, but the loop below is then never entered, so it
 * can't run for ever.
 */
async function fragmentsOf(
  body: Buffer,
  { chunk = body.length, headers = multipartHeaders as Record<string, string>, status = 200 } = {},
): Promise<unknown[]> {
  const chunks = function* () {
    for (let at = 0; at < body.length; at += chunk) yield body.subarray(at, at + chunk)
  }
  const told: unknown[] = []
  // `forEach` gives a promise that rejects when the stream fails, so the message lands behind the
  // fragments that came before it.
  await pageOf(chunks(), headers, status)
    .forEach(fragment => void told.push(shown(fragment)))
    .catch(error => told.push(error.message))
  return told
}

/**
 * The two markers have no content worth comparing, so a word stands for each. The picture is shown
 * as text and the rest as type and JSON.
 */
function shown(fragment: ResponseFragment): unknown {
  const { isInitial, isFailure, type, entity } = fragment
  if (isInitial || isFailure) return isInitial ? 'initial' : 'failure'
  return type === 'picture' ? entity?.body.toString() : [type, fragment.jsonData]
}

// Pieces of one byte split every boundary, header and line break, while 100,000 bytes hold the
// whole body at once. The result must be the same.
test.each([1, 5, 64, 100_000])('parts are found in pieces of %i bytes', async chunk => {
  const long = 'x'.repeat(300)
  const body = multipart(sealed('a', { long }, { 'content-encoding': 'gzip' }), picture, sealed('b', ['ä']))
  expect(await fragmentsOf(body, { chunk })).toEqual([
    'initial',
    ['a', { long }],
    picture.body.toString(),
    ['b', ['ä']],
  ])
})

// Each row gives what follows the initial marker. Half an answer loses 30 bytes: 11 of the closing
// line, 2 of the line break before it and 17 of the second part, which therefore never appears.
// The text of 2 ** 27 letters packs to well over 50,000 bytes, so it is unpacked apart from this
// thread, and the limit has to hold there too.
test.each<[string, Buffer, unknown[]]>([
  ['no parts', multipart(), []],
  [
    'a part for another phone',
    multipart(sealed('a', 1), sealed('b', 2, { 'x-tarnmobile-keypair-id': 'yours' })),
    [['a', 1], 'a part sealed for no known keypair'],
  ],
  [
    'JSON that anyone could have written, which is left out',
    multipart(
      sealed('a', 1),
      {
        headers: { 'X-Tarnhaus-Fragment-Type': 'object.album', 'content-type': 'text/plain' },
        body: Buffer.from('{"title":"Forged"}'),
      },
      sealed('b', 2),
    ),
    [
      ['a', 1],
      ['b', 2],
    ],
  ],
  [
    'half an answer',
    multipart(sealed('a', 1), sealed('b', 2)).subarray(0, -30),
    [['a', 1], 'a multipart body without an end'],
  ],
  [
    'little that unpacks to much',
    multipart(sealed('a', 'x'.repeat(2 ** 27), { 'content-encoding': 'gzip' })),
    [expect.stringContaining('larger than')],
  ],
  [
    'a part that never ends',
    multipart({ ...picture, body: Buffer.alloc(2 ** 26) }),
    ['a multipart body with a part that is too long'],
  ],
])('a page of %s', async (_, body, told) => {
  // Pieces of 64 KiB keep the bodies of many megabytes quick to read.
  expect(await fragmentsOf(body, { chunk: 2 ** 16 })).toEqual(['initial', ...told])
})

test('a page of parts without an end breaks off', async () => {
  // Without the closing line the same 16 MiB can be repeated as one more part of the same body.
  // Each part is short enough by itself, so it is the limit on the whole answer that must stop it.
  const part = multipart({ ...picture, body: Buffer.alloc(2 ** 24) }).subarray(0, -'--Bound--\r\n'.length)
  const endless = (function* () {
    for (;;) yield part
  })()
  await expect(lastValueFrom(pageOf(endless))).rejects.toThrow('The answer is too long')
})

// Here the transport has opened the answer, so its content type alone tells whether it came
// sealed. An unsealed object fails the whole page, whereas in a multipart body it would just be
// left out.
test('an answer that is no multipart is one part, or a failure', async () => {
  const typed = (type: string, contentType = 'application/json') => ({
    headers: { 'content-type': contentType, 'x-tarnhaus-fragment-type': type },
  })
  // In JSON it was sealed, and is open when it comes here.
  for (const type of ['page.not_found', 'object.album'])
    expect(await fragmentsOf(Buffer.from('{}'), typed(type))).toEqual(['initial', [type, {}]])
  expect(await fragmentsOf(Buffer.from('{}'), typed('object.album', 'text/plain'))).toEqual([
    'initial',
    'a part that anyone could have written',
  ])
  expect(await fragmentsOf(Buffer.from('{}'), { headers: { 'content-type': 'application/json' } })).toEqual([
    'initial',
    'a page answer with no fragment type',
  ])
  // The status is looked at before the body, so a failure marker takes the place of the initial
  // one and no error follows.
  expect(await fragmentsOf(Buffer.from(''), { status: 204 })).toEqual(['failure'])
  // The names are matched in any case, but the boundary keeps its own, since it is compared with
  // the bytes of the body.
  expect(multipartBoundaryOf('Multipart/Mixed; charset=utf-8; Boundary=aB')).toBe('aB')
})

const cloud = givenRealCloud()
let pages: PageStream
beforeAll(async () => {
  ;({ pages } = await askRealServer(cloud.server))
})
const home = HttpContent.fromJson({
  profileId: 'x',
  localTime: '2026-05-01T12:00:00.000+02:00',
  whatYouveBeenListeningToPeriod: 'week',
})

test('the music server answers a page part by part, until its reader has enough', async () => {
  const fragments = await lastValueFrom(pages.post('/pages/home', home).pipe(toArray()))
  expect(fragments[0]?.isInitial).toBe(true)
  expect(fragments.some(({ type, id, jsonData }) => type === 'object.album' && id && jsonData)).toBe(true)
  expect(fragments.every(({ isFailure }) => !isFailure)).toBe(true)

  // The initial marker is handed on before any of the body is read. `take(1)` then unsubscribes,
  // which aborts the request, so the test needn't wait for the rest.
  cloud.server.switch({ path: '/pages/home', fault: { kind: 'stall' } })
  expect(await lastValueFrom(pages.post('/pages/home', home).pipe(take(1)))).toMatchObject({
    isInitial: true,
  })
})

// Errors are matched by name, as `request_errors.ts` does it, because their class may be lost
// between threads.
test.each([
  ['an error', { kind: 'status', status: 500 }, 'ServerAnswerException'],
  ['half an answer', { kind: 'cut', halfway: true }, 'ResponseAbortedException'],
] as const)('the page fails with the name of what went wrong: %s', async (_, fault, name) => {
  cloud.server.switch({ path: '/pages/home', fault })
  await expect(lastValueFrom(pages.post('/pages/home', home))).rejects.toMatchObject({ name })
})
