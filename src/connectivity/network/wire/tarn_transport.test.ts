/*
 * Runs one transport of a test phone against the server behind the cloud fixture, and against
 * small peers whose answers each test scripts. Signing in before the tests gives the credentials,
 * keypair id and endpoint that they share, along with the phone's transport. The peers are called
 * with these same credentials, so what they answer is opened with the phone's real keys or turned
 * down by them. Some tests reset clients or forget noted hosts, so a new test should make its own
 * first call and not count on connections or hosts left by an earlier one.
 */
import type { RequestListener } from 'node:http'
import type { Socket } from 'node:net'
import { text } from 'node:stream/consumers'
import { beforeAll, describe, expect, onTestFinished, test } from 'vitest'
import { newBoxKeys, seal } from '#common/boxes.ts'
import { createHttpClient } from '#platform/http/http_client.ts'
import { HttpEnv } from '#src/connectivity/http/http_env.ts'
import { noUsableKeypair } from '#src/connectivity/network/raw_result.ts'
import { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { Credentials } from '#src/connectivity/session/session_records.ts'
import { startPeer } from '#src/connectivity/testing/hostile_peer.ts'
import {
  credentialsOf,
  givenRealCloud,
  signIn,
  startPhone,
  type TestPhone,
} from '#src/connectivity/testing/real_cloud.ts'
import { setEnvironment } from '#src/environment/env_config.ts'

const cloud = givenRealCloud()
let phone: TestPhone
let credentials: Credentials
let keypairId: string
let endpoint: string
beforeAll(async () => {
  phone = startPhone()
  credentials = credentialsOf(await signIn(cloud.server, phone))
  keypairId = credentials.keypair?.keypairId ?? ''
  endpoint = cloud.server.cloud.addresses.endpoints[0] ?? ''
})

/**
 * Its controller is not kept, so nothing can abort this signal: a call given it has to end by
 * itself.
 */
const never = new AbortController().signal
const ignore = () => {}
const jsonBody = (value: unknown) => Buffer.from(JSON.stringify(value))
/**
 * `fields` is spread last, so a case can replace the source and the method.
 */
const specOf = (path: string, fields: Partial<ConstructorParameters<typeof RequestSpec>[0]> = {}) =>
  new RequestSpec({ source: 'server', method: 'get', path, ...fields })

/** What the server would have sealed for the phone. */
function sealed(content: string): Buffer {
  // Reads `phone` and `keypairId`, which `beforeAll` sets; called while a test table is being
  // built, it would find neither.
  return seal(
    Buffer.from(content),
    Buffer.from(phone.vault.byId(keypairId)?.receiveKey.publicKey ?? '', 'hex'),
  )
}

describe('a call to the server', () => {
  test('goes sealed, and its answer is opened', async () => {
    const { musicServer } = cloud.server
    const body = jsonBody({ coreId: musicServer.coreId })
    // The path and the query both name `a`. Setting `a` to 4 replaces the first `a=1` and drops
    // `a=2`, `b=3` stays, and the new name goes last with its space and ampersand encoded:
    // `?a=4&b=3&c+d=e%26f`.
    const spec = specOf('/hello?a=1&a=2&b=3', {
      method: 'post',
      body,
      query: { a: '4', 'c d': 'e&f' },
      headers: { 'Content-Type': 'application/json' },
    })
    let moves = 0
    const answer = await phone.transport.send(spec, credentials, never, endpoint, () => moves++)
    expect(JSON.parse(Buffer.from(answer.body).toString())).toMatchObject({ coreId: musicServer.coreId })
    expect(moves).toBeGreaterThan(1)
    const arrival = cloud.server.arrivals.musicServer.at(-1)
    expect(arrival).toMatchObject({ json: { coreId: musicServer.coreId }, query: '?a=4&b=3&c+d=e%26f' })
    // Sealing makes a body 48 bytes longer, so 20 plain bytes would arrive as 68. The header has
    // to give the sealed length, not that of `body`.
    expect(arrival?.headers['content-length']).toBe(String(body.length + 48))

    // This answer comes sealed, so `open` reads and opens it whole before it hands out the stream.
    const opened = await phone.transport.open(spec, credentials, never, endpoint, ignore)
    expect(JSON.parse(await text(opened.body))).toMatchObject({ coreId: musicServer.coreId })
  })

  test('that has just begun ends on the old connections when the phone takes new ones', async () => {
    const body = jsonBody({ coreId: cloud.server.musicServer.coreId })
    const spec = specOf('hello', { method: 'post', body })
    const answers = [
      phone.transport.send(spec, credentials, never, endpoint, ignore),
      phone.transport.hello(endpoint, credentials, never).then(result => ({ result })),
    ]
    // Nothing is awaited between starting the calls and this reset; otherwise they could be over
    // before the client changes.
    phone.transport.resetClient()
    for (const { result } of await Promise.all(answers)) expect(result.status).toBe(200)
  })

  test('needs keys for its keypair; without them nothing leaves the phone', async () => {
    // Earlier tests have added to the same list, so the count is compared with itself and not with
    // zero.
    const arrivals = cloud.server.arrivals.musicServer.length
    // Valid for as long as a number can say, so the unknown id is what stops the call.
    const keypair = { serverId: 'core', keypairId: 'unknown', validTo: Number.MAX_SAFE_INTEGER }
    for (const without of [new Credentials('token', 1, undefined), new Credentials('token', 1, keypair)]) {
      expect(await phone.transport.hello(endpoint, without, never)).toBe(noUsableKeypair)
      const { result } = await phone.transport.send(specOf('a'), without, never, endpoint, ignore)
      expect(result).toBe(noUsableKeypair)
    }
    expect(cloud.server.arrivals.musicServer.length).toBe(arrivals)
  })

  // The first three belong to a server and fail against its endpoint; the last two go to the
  // cloud, where `/a` is no URL by itself and a `file:` URL has an empty host.
  test.each([
    [specOf('https://other.example/a'), 'under the endpoint'],
    [specOf('//other.example/a'), 'under the endpoint'],
    [specOf('@other.example/a'), 'under the endpoint'],
    [specOf('/a', { source: 'cloud' }), 'with a host'],
    [specOf('file:///etc/passwd', { source: 'cloud' }), 'with a host'],
  ])('goes nowhere else: %o', async (spec, message) => {
    const withoutSlash = endpoint.slice(0, -1)
    await expect(phone.transport.send(spec, credentials, never, withoutSlash, ignore)).rejects.toThrow(
      message,
    )
  })
})

const answerJson =
  (body: Uint8Array | string, headers: Record<string, string> = {}): RequestListener =>
  (_, response) => {
    // The keypair id is read when a request comes, after the sign-in. `headers` is spread last, so
    // a case can name another keypair.
    response.writeHead(200, {
      'content-type': 'application/json',
      'x-tarnmobile-keypair-id': keypairId,
      ...headers,
    })
    response.end(body)
  }

// The table is built before `beforeAll` has run, so each case is a function that makes its
// listener later, when the phone's keys exist.
test.each<[string, () => RequestListener, object]>([
  [
    'an answer for somebody else',
    () => answerJson(seal(Buffer.from('{}'), newBoxKeys().publicKey)),
    { status: 200, error: 'sealed' },
  ],
  [
    'a box that was changed on its way',
    () => {
      // The text has 7 bytes and sealing adds 48, so the box has 55 and index 50 lies inside it.
      // One flipped bit is enough for the box not to open.
      const box = sealed('{"a":1}')
      box[50] = (box[50] ?? 0) ^ 1
      return answerJson(box)
    },
    { status: 200, error: 'sealed' },
  ],
  [
    'a box repeated for another keypair',
    () => answerJson(sealed('{}'), { 'x-tarnmobile-keypair-id': 'other' }),
    { status: 200, error: 'sealed' },
  ],
  ['an answer in the clear', () => answerJson('{}'), { status: 200, error: 'sealed' }],
  [
    'half an answer',
    () => (_, response) => {
      // Promises 99 bytes and cuts the connection once 4 are written, so the status is known
      // although the body fails.
      response.writeHead(200, { 'content-length': '99' })
      response.write('half', () => response.destroy())
    },
    { status: 200, cause: 'refused' },
  ],
  [
    'an answer without end',
    () => (_, response) => {
      // Writes chunks of 1 MiB until the socket's buffer is full and goes on at each `drain`.
      // Nothing here ends it: the phone has to give up at its own limit.
      const more = () => {
        while (response.write(Buffer.alloc(2 ** 20)));
      }
      response.on('drain', more)
      more()
    },
    { status: 200, cause: 'refused', error: 'too long' },
  ],
  ['no answer', () => request => void request.socket.destroy(), { cause: 'refused' }],
])('a server that sends %s is told apart by name', async (_, answer, expected) => {
  const peer = await startPeer(answer())
  const { result, body } = await phone.transport.send(specOf('a'), credentials, never, peer.endpoint, ignore)
  expect({ error: '', ...result }).toMatchObject(
    'error' in expected ? { ...expected, error: expect.stringContaining(String(expected.error)) } : expected,
  )
  // Holds for the broken answers too: bytes that came before the failure are not passed on as a
  // body.
  expect(body.length).toBe(0)
})

// A success has to name the keypair, and a 401 proves nothing about who sent it. 404 and 503 keep
// their status even with no keypair named.
test.each<[string, number, string, object]>([
  [
    'another keypair named',
    200,
    'other',
    { cause: 'refused', error: 'the answer 200 to a hello is not of the server' },
  ],
  ['a refusal', 401, '', { cause: 'refused', error: 'the answer 401 to a hello is not of the server' }],
  ['a server without hellos', 404, '', { status: 404 }],
  ['a server in trouble', 503, '', { status: 503 }],
])('a hello answered by %s', async (_, status, id, expected) => {
  const peer = await startPeer((_, response) =>
    response.writeHead(status, { 'x-tarnmobile-keypair-id': id }).end(),
  )
  expect(await phone.transport.hello(peer.endpoint, credentials, never)).toMatchObject(expected)
})

test('a call that is ended says what had come', async () => {
  const asking = new AbortController()
  const hearing = new AbortController()
  // Aborts once the request has arrived and never answers, so the result has no status. The peer
  // below sends a status and one byte and then stalls; there the first sign of progress ends the
  // call.
  const silent = await startPeer(() => asking.abort())
  const stalling = await startPeer((_, response) => response.writeHead(200).write('a'))
  const send = async (endpoint: string, { signal }: AbortController, moved: () => void) =>
    (await phone.transport.send(specOf('a'), credentials, signal, endpoint, moved)).result
  const error = expect.stringContaining('the limit of the call')
  expect(await send(silent.endpoint, asking, ignore)).toEqual({
    firstByteReceived: false,
    cause: 'timeout',
    error,
  })
  expect(await send(stalling.endpoint, hearing, () => hearing.abort())).toEqual({
    status: 200,
    firstByteReceived: true,
    cause: 'timeout',
    error,
  })
})

test('over another network nothing waits for the connections of the one before', async () => {
  // Requests on these sockets get no answer. If a call after the reset went out on an old
  // connection, it would hang until the test times out.
  const cut = new Set<Socket>()
  const peer = await startPeer(({ socket }, response) => {
    if (!cut.has(socket)) response.end()
  })
  const spec = specOf(peer.endpoint, { source: 'cloud' })
  // A client apart from the transport's own; the reset reaches it by closing idle connections.
  const pictures = createHttpClient()
  const calls = [
    () => phone.transport.send(spec, credentials, never, undefined, ignore),
    async () => (await (await pictures.open('GET', peer.endpoint)).send()).bytes(),
  ]
  for (const call of calls) {
    await call()
    for (const { socket } of peer.arrivals) cut.add(socket)
    phone.transport.resetClient()
    await call()
  }
  pictures.close()
})

test('a redirect takes no secret to another host', async () => {
  const other = await startPeer((_, response) => response.end())
  const first = await startPeer((_, response) => response.writeHead(302, { location: other.endpoint }).end())
  const spec = specOf(first.endpoint, { source: 'cloud' })
  // The 200 is the second peer's, so the redirect was followed; the token was in the first request
  // and has to be missing from the second.
  expect((await phone.transport.send(spec, credentials, never, undefined, ignore)).result.status).toBe(200)
  expect(first.arrivals[0]?.headers.authorization).toContain(credentials.token)
  expect(other.arrivals[0]?.headers.authorization).toBeUndefined()
})

test('only music servers may have a certificate that nobody vouches for', async () => {
  const server = await startPeer((_, response) => response.end('picture'), { secure: true })
  const impostor = await startPeer((_, response) => response.end(), { secure: true })
  // A call to a server notes its host, and from then on the default client of `HttpEnv` accepts
  // that host's certificate too. The order matters: the `get` below relies on this call.
  const { body } = await phone.transport.send(specOf('a'), credentials, never, server.endpoint, ignore)
  expect(Buffer.from(body).toString()).toBe('picture')
  expect((await new HttpEnv().get(server.endpoint)).text).toBe('picture')

  const spec = specOf(impostor.endpoint, { source: 'cloud' })
  expect((await phone.transport.send(spec, credentials, never, undefined, ignore)).result.cause).toBe('tls')
  await expect(new HttpEnv().get(impostor.endpoint)).rejects.toMatchObject({ cause: { kind: 'tls' } })
  // The handshake fails before a request is written, so the token in its headers does not leave
  // the phone either.
  expect(impostor.arrivals).toEqual([])

  // Forgets the noted hosts. The default client is replaced as well, so that the next `get` has to
  // judge the certificate anew.
  phone.transport.newBinding()
  HttpEnv.resetDefaultHttpClient()
  await expect(new HttpEnv().get(server.endpoint)).rejects.toMatchObject({ cause: { kind: 'tls' } })
  // A server that gives the cloud's address for its own doesn't get to stand in the cloud's place.
  setEnvironment({ ...cloud.server.environment, SSO_BASE_URL: impostor.endpoint })
  onTestFinished(() => setEnvironment(cloud.server.environment))
  // Its result doesn't matter. The call offers the impostor as a server's endpoint, which for
  // another address would be enough to have its certificate accepted.
  await phone.transport.send(specOf('a'), credentials, never, impostor.endpoint, ignore)
  await expect(new HttpEnv().get(impostor.endpoint)).rejects.toMatchObject({ cause: { kind: 'tls' } })
})
