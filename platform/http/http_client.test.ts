/*
 * Drives the HTTP client against real servers on this machine, some speaking proper HTTP and some
 * writing raw bytes, so that the failures come from actual sockets. Servers, clients and changed
 * global settings put their undoing into `endings`, which runs after each test. Failed calls pass
 * through `failureOf`, which makes a plain object of the error so that a test can match just the
 * parts it cares about.
 */
import { once } from 'node:events'
import { createServer, type RequestListener } from 'node:http'
import { createServer as createSecureServer } from 'node:https'
import { type AddressInfo, createServer as createPlainServer, type Server, type Socket } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'
import { afterEach, expect, test, vi } from 'vitest'
import { trustAuthority } from './certificates.ts'
import {
  createHttpClient,
  createOrdinaryHttpClient,
  type HttpClient,
  type HttpClientSettings,
  setHttpOverrides,
} from './http_client.ts'
import { makeAuthority } from './testing/made_certificates.ts'

const endings: (() => void)[] = []
afterEach(() => {
  // Last made, first ended, so a client closes before the server it was made for. `splice(0)` also
  // empties the list for the next test.
  for (const end of endings.splice(0).reverse()) end()
})

async function listen(server: Server, host = '127.0.0.1'): Promise<string> {
  const sockets = new Set<Socket>()
  server.on('connection', socket => {
    sockets.add(socket)
    // Clients here cut connections on purpose; without a listener, a reset would end the test run
    // as an uncaught error.
    socket.on('error', () => {}).on('close', () => sockets.delete(socket))
  })
  endings.push(() => {
    server.close()
    // `server.close()` only stops new connections, so those still open are cut by hand.
    for (const socket of sockets) socket.destroy()
  })
  // Port 0 lets the system choose a free port, which the returned URL then names.
  server.listen(0, host)
  await once(server, 'listening')
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
}

const serve = (answer: RequestListener) => listen(createServer(answer))
/** A server that does whatever it likes with the bytes of a connection. */
const serveRaw = (onData: (socket: Socket) => void) =>
  listen(createPlainServer(socket => socket.on('data', () => onData(socket))))

function clientWith(settings: Partial<HttpClientSettings> = {}): HttpClient {
  const client = createOrdinaryHttpClient(settings)
  endings.push(() => client.close(true))
  return client
}

async function get(client: HttpClient, url: string, signal?: AbortSignal) {
  const request = await client.open('GET', url, signal)
  return request.send()
}

/**
 * Gives undefined when the promise is fulfilled, so that a call that wrongly succeeds fails the
 * match. A `ClientClosedError` has no `kind` and is known by its message.
 */
async function failureOf(promise: Promise<unknown>) {
  const error = await promise.then(
    () => undefined,
    error => error,
  )
  return error && { kind: error.kind, osCode: error.osCode, message: error.message }
}

test('a request goes out as it was made, and the answer comes as the server wrote it', async () => {
  const url = await serve(async (request, response) => {
    const body = (await Array.fromAsync(request)).join('')
    const seen = [request.method, request.url, request.headers['x-one']]
    response.writeHead(404, 'Nothing Here', [
      ['Set-Cookie', 'a=1'],
      ['X-Between', 'b'],
      ['Set-Cookie', 'c=2'],
      ['date', 'today'],
    ] as never)
    response.end(JSON.stringify([...seen, request.headers['content-length'], body]))
  })
  const request = await clientWith().open('post', `${url}/a?b=c`)
  request.setHeader('x-one', 'old')
  request.setHeader('X-One', 'new')
  // A line break in a value would begin a header of its own, so it has to be turned down when it
  // is set.
  expect(() => request.setHeader('x-bad', 'a\r\nx-injected: b')).toThrow()
  const answer = await request.send('grüße')
  expect([answer.status, answer.reason]).toEqual([404, 'Nothing Here'])
  // Node.js adds lines of its own after these, so only the first four are compared: order,
  // spelling and repeated names must survive.
  expect(answer.headers.slice(0, 4)).toEqual([
    ['Set-Cookie', 'a=1'],
    ['X-Between', 'b'],
    ['Set-Cookie', 'c=2'],
    ['date', 'today'],
  ])
  expect(answer.header('set-cookie')).toBe('a=1,c=2')
  // The length counts bytes, not letters: "grüße" has five letters, but ü and ß take two bytes
  // each in UTF-8, which makes 7.
  expect(JSON.parse(await answer.text())).toEqual(['POST', '/a?b=c', 'new', '7', 'grüße'])
})

test('redirects are followed for reading only, and take no secrets to another origin', async () => {
  const elsewhere = await serve((request, response) => response.end(JSON.stringify(request.headers)))
  const url = await serve((request, response) => {
    const [, hops = 0] = /hops=(\d+)/.exec(request.url ?? '') ?? []
    // Counts down by one with each redirect: "/?hops=5" leads through five of them to "/?hops=0",
    // which answers 200.
    if (Number(hops) > 0) response.writeHead(302, { location: `/?hops=${Number(hops) - 1}` })
    if (request.url === '/away') response.writeHead(307, { location: `${elsewhere}/there` })
    if (request.url === '/file') response.writeHead(301, { location: 'file:///etc/passwd' })
    response.end('here')
  })
  // With a single connection per host, a redirect's answer that kept hold of it would block the
  // next hop.
  const client = clientWith({ connectionsPerHost: 1 })
  const ask = async (method: string, path: string) => {
    const request = await client.open(method, url + path)
    request.setHeader('authorization', 'secret')
    request.setHeader('x-kept', 'yes')
    return request.send()
  }
  const near = await ask('GET', '/?hops=5')
  expect([near.status, near.url.search, await near.text()]).toEqual([200, '?hops=0', 'here'])
  // Another port is another origin, so the authorization is dropped while an ordinary header goes
  // along.
  const away = JSON.parse(await (await ask('GET', '/away')).text())
  expect([away.authorization, away['x-kept']]).toEqual([undefined, 'yes'])
  const post = await ask('POST', '/?hops=1')
  expect([post.status, await post.text()]).toEqual([302, 'here'])
  // Five redirects passed above; the sixth is one too many.
  expect(await failureOf(ask('GET', '/?hops=6'))).toMatchObject({
    kind: 'protocol',
    message: 'Redirect limit exceeded',
  })
  expect(await failureOf(ask('GET', '/file'))).toMatchObject({ kind: 'protocol' })
})

// The long header exceeds the limit that Node.js sets on a head, 16 KiB by default, and its parser
// error becomes "protocol". The unasked 101 closes the request without any error event, which
// `Exchange` reports as "closed".
test.each<[string, (socket: Socket) => void, string]>([
  ['no answer at all', socket => socket.destroy(), 'closed'],
  ['half a head', socket => socket.end('HTTP/1.1 200 OK\r\nX-Half: '), 'closed'],
  ['no HTTP', socket => socket.end('SSH-2.0-Server\r\n'), 'protocol'],
  ['endless headers', socket => socket.write(`HTTP/1.1 200 OK\r\nX-Long: ${'x'.repeat(99_999)}`), 'protocol'],
  [
    'another protocol unasked',
    socket => socket.write('HTTP/1.1 101 Switching\r\nConnection: upgrade\r\nUpgrade: x\r\n\r\n'),
    'closed',
  ],
])('a server that sends %s fails the call', async (_, answer, kind) => {
  const url = await serveRaw(answer)
  expect(await failureOf(get(clientWith(), url))).toMatchObject({ kind })
})

test.each([
  ['length', 'HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nhalf'],
  ['promised sense', 'HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\nnonsense\r\n'],
  ['chunks', 'HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n4\r\nhalf\r\n'],
])('a body cut short of its %s is a failure, also when nobody reads it', async (_, text) => {
  const url = await serveRaw(socket => socket.end(text))
  const client = clientWith()
  const answer = await get(client, url)
  expect(answer.status).toBe(200)
  expect(await failureOf(answer.bytes())).toMatchObject({ kind: expect.stringMatching(/closed|protocol/) })
  // This body is left unread. The pause gives its failure time to happen, and an error that nobody
  // handles would fail the run.
  await get(client, url)
  await pause(20)
})

test('failures to connect are told apart', async () => {
  const gone = createPlainServer()
  const refused = await listen(gone)
  // The port was in use a moment ago and nobody listens there now, so the system refuses the
  // connection.
  gone.close()
  // Accepts the TCP connection but never answers the handshake, so nothing but the client's own
  // timeout can end the attempt.
  const silent = await listen(createPlainServer(() => {}))
  const plain = await serve((_, response) => response.end())
  const secureOf = (url: string) => url.replace('http:', 'https:')
  const client = clientWith()
  expect(await failureOf(client.open('GET', refused))).toMatchObject({ kind: 'refused', osCode: 111 })
  // Names under ".invalid" are reserved and never resolve.
  expect(await failureOf(client.open('GET', 'http://no-such-host.invalid'))).toMatchObject({
    kind: 'lookup',
    message: "Failed host lookup: 'no-such-host.invalid'",
  })
  expect(await failureOf(clientWith({ connectionTimeout: 100 }).open('GET', secureOf(silent)))).toMatchObject(
    {
      kind: 'timedOut',
      message: expect.stringMatching(/^HTTP connection timed out/),
    },
  )
  // The server is reached but doesn't speak TLS; because the TCP connection already stood, the
  // failure counts as "tls" and not as "refused".
  expect(await failureOf(client.open('GET', secureOf(plain)))).toMatchObject({ kind: 'tls' })
  expect(await failureOf(client.open('GET', 'ftp://127.0.0.1'))).toMatchObject({ kind: 'protocol' })
})

test('an endless body waits for its reader and ends with it', async () => {
  let sent = 0
  const isCut = vi.fn()
  const url = await serve((_, response) => {
    // Writes until the buffer is full and goes on at each "drain", so `sent` grows for as long as
    // somebody takes the data.
    const more = () => {
      do sent += 65_536
      while (response.write(Buffer.alloc(65_536)))
    }
    response.on('drain', more).on('close', isCut)
    more()
  })
  const abort = new AbortController()
  const read = await get(clientWith(), url, abort.signal)
  await once(read.body, 'readable')
  // Once the buffers on the way are full, `sent` must stand still for 50 ms. A client that read
  // ahead without limit would keep it growing.
  await vi.waitFor(async () => {
    const before = sent
    await pause(50)
    expect(sent).toBe(before)
  })
  // Reading begins before the abort, since the body has no end of its own: the abort alone can
  // settle this promise.
  const rest = failureOf(read.bytes())
  abort.abort('enough')
  expect(await rest).toMatchObject({ kind: 'aborted' })
  await vi.waitFor(() => expect(isCut).toHaveBeenCalled())
})

test('one host gets no more connections than allowed, and they are used again', async () => {
  const connections = new Set<Socket>()
  let open = 0
  let most = 0
  const url = await serve(async (request, response) => {
    connections.add(request.socket)
    // `open` counts the requests being answered at this moment, `most` the highest count seen.
    most = Math.max(most, ++open)
    await pause(10)
    open--
    response.end(request.url === '/silent' ? undefined : 'ok')
  })
  const client = clientWith({ connectionsPerHost: 2 })
  const gaveUp = new AbortController()
  const texts = Array.from({ length: 9 }, async () => (await get(client, url)).text())
  // Nine calls are ahead and two may run at once, so this one is still waiting for its turn when
  // it is aborted.
  const waiting = failureOf(client.open('GET', url, gaveUp.signal))
  gaveUp.abort()
  expect(await waiting).toMatchObject({ kind: 'aborted' })
  expect(await Promise.all(texts)).toEqual(Array(9).fill('ok'))
  // Nine requests, never more than two at a time, over the same two connections.
  expect([most, connections.size]).toEqual([2, 2])
})

test('an unused connection ends after the idle time, a slow answer is waited for', async () => {
  const ends = vi.fn()
  const url = await serve(async (request, response) => {
    request.socket.once('close', ends)
    await pause(150)
    response.end('slow')
  })
  // The answer takes 150 ms, three times the idle time, so the limit must not run while a request
  // is under way.
  const answer = await get(clientWith({ idleTimeout: 50 }), url)
  expect(await answer.text()).toBe('slow')
  expect(ends).not.toHaveBeenCalled()
  await vi.waitFor(() => expect(ends).toHaveBeenCalled())
})

test('a large body is sent as it is made, and no further than the server takes it', async () => {
  let made = 0
  async function* parts() {
    // `made` lives outside the generator, so the test sees how many parts were taken and can set
    // where the next body begins.
    for (; made < 200; made++) yield Buffer.alloc(65_536, 1)
  }
  const url = await serve(async (request, response) => {
    if (request.url === '/refused') return void response.writeHead(413).end('too large')
    let length = 0
    for await (const chunk of request) length += chunk.length
    response.end(String(length))
  })
  const client = clientWith({ connectionsPerHost: 1 })
  const send = async (path: string) => (await (await client.open('PUT', url + path)).send(parts())).text()
  expect(await send('/')).toBe(String(200 * 65_536))
  made = 0
  expect(await send('/refused')).toBe('too large')
  // The server answers without reading the body, and the client stops taking parts once that
  // answer is complete.
  expect(made).toBeLessThan(200)
  // From 200 on the generator yields nothing, so an empty body is sent. Its answer also shows that
  // the refused upload gave back the only connection.
  made = 200
  expect(await send('/')).toBe('0')
})

test('a kept connection that the server has just given up costs a read nothing, and a write is never repeated', async () => {
  const asked: string[] = []
  const url = await listen(
    createPlainServer(socket => {
      // Counted per connection: the first request on each is answered, the second cuts it.
      let isFirst = true
      socket.on('data', data => {
        asked.push(data.toString().split(' ')[0] as string)
        if (!isFirst) return socket.destroy()
        isFirst = false
        socket.write('HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok')
      })
    }),
  )
  const client = clientWith()
  const ask = async (method: string) => (await (await client.open(method, url)).send()).text()
  // The first GET is answered on connection one. The second finds that connection cut and is
  // repeated on connection two, so the server hears three GETs for two calls.
  expect([await ask('GET'), await ask('GET')]).toEqual(['ok', 'ok'])
  // The POST goes out on the kept connection two and is cut. It may already have had its effect,
  // so it fails instead of being sent again.
  expect(await failureOf(ask('POST'))).toMatchObject({ kind: 'closed' })
  expect(asked).toEqual(['GET', 'GET', 'GET', 'POST'])
})

test('a certificate passes by a trusted authority for its host name, or by the owner’s word for that host', async () => {
  const authority = await makeAuthority()
  const heard: string[] = []
  const start = async (name: string) => {
    const server = createSecureServer(await authority.issue(name), (request, response) => {
      heard.push(name)
      response.end('ok')
    })
    // The certificate is checked against the host in the URL, so the name has to stand there in
    // place of the address.
    return (await listen(server, 'localhost')).replace('http://127.0.0.1', 'https://localhost')
  }
  const good = await start('localhost')
  const other = await start('other.example')
  const call = async (client: HttpClient, url: string) => (await get(client, url)).text()

  expect(await failureOf(call(clientWith(), good))).toMatchObject({ kind: 'tls' })
  const asked = vi.fn((host: string) => host === 'localhost')
  // This certificate has both an unknown authority and the wrong name; the callback's yes for
  // "localhost" is enough.
  expect(await call(clientWith({ acceptsBadCertificate: asked }), other)).toBe('ok')
  expect(asked).toHaveBeenCalledWith('localhost', Number(new URL(other).port))

  trustAuthority(authority.cert)
  // The setting holds for the whole process and would otherwise reach into later tests.
  endings.push(() => trustAuthority(undefined))
  expect(await call(clientWith(), good)).toBe('ok')
  // The authority is trusted by now, but the certificate is for "other.example" while the URL says
  // "localhost".
  expect(await failureOf(call(clientWith(), other))).toMatchObject({ kind: 'tls' })
  // The three refused calls never reached a handler: the server is judged before any request is
  // sent.
  expect(heard).toEqual(['other.example', 'localhost'])
})

test('a closed client takes no more calls; those under way end by themselves or at once', async () => {
  const url = await serve(async (request, response) => {
    if (request.url === '/silent') return
    await pause(20)
    response.end('ok')
  })
  const client = clientWith()
  const late = get(client, url).then(answer => answer.text())
  const silent = failureOf(get(client, `${url}/silent`))
  // Long enough for both requests to be on their way, yet shorter than the 20 ms that the server
  // takes for the first.
  await pause(10)
  client.close()
  expect(await failureOf(client.open('GET', url))).toMatchObject({ message: 'Client is closed' })
  expect(await late).toBe('ok')
  // The plain close let the late answer arrive; the forced one ends the call that would never get
  // any.
  client.close(true)
  expect(await silent).toMatchObject({ message: 'Client is closed' })
})

test('the overrides decide how clients are made', () => {
  endings.push(() => setHttpOverrides(undefined))
  setHttpOverrides({ createHttpClient: () => clientWith({ connectionsPerHost: 16 }) })
  const client = createHttpClient()
  client.configure({ idleTimeout: 300_000 })
  // `configure` changes the idle time alone and leaves the 16 connections from the override as
  // they were.
  expect(client.settings).toMatchObject({ connectionsPerHost: 16, idleTimeout: 300_000 })
})
