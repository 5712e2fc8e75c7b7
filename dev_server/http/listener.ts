/*
 * Takes a Node request through a fixed path: the whole body is read, a fault that a test has set
 * is drawn, the route is found, its guard admits the request, the arrival is noted and the route
 * answers. A thrown error becomes a JSON answer on the way, so whatever happens after the body is
 * read ends in one call that writes the response. That call also applies the seal from the guard
 * and bends the answer as the fault demands. The list of arrivals and the switches are the state
 * that lasts between requests; the rest belongs to a single request.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import { pipeline } from 'node:stream/promises'
import { gzipSync } from 'node:zlib'
import { clock, delay } from '#common/clock.ts'
import { reportFailure } from '#common/failures.ts'
import { random } from '#common/random.ts'
import { type Answer, json, missing, nothing, Refusal } from './answers.ts'
import type { Admission, Incoming, Route, Seal } from './routes.ts'
import type { Fault, Switches } from './switches.ts'

/** What a test can read afterwards: which requests came, with their bodies in the clear. */
export interface Arrival {
  method: string
  /**
   * Still percent-encoded, and normalised by `URL`: a request for "/a/../b" is noted as "/b".
   */
  path: string
  /**
   * With its leading "?", or empty when there is no query.
   */
  query: string
  headers: Record<string, string | string[] | undefined>
  /**
   * What the guard returned. When no route was found or the guard refused, it is the body just as
   * it came over the wire.
   */
  body: Uint8Array
  /** The body as JSON, where it is that. */
  json: unknown
  /**
   * Taken from the shared clock once the body has been read, not when the first byte came.
   */
  at: number
}

/**
 * Beyond this number the oldest arrival is dropped for each new one, so a long run doesn't keep
 * every body in memory.
 */
const mostArrivals = 1000
/**
 * In bytes, 64 MiB. A body of exactly this size still passes.
 */
const largestBody = 64 * 1024 * 1024

/** Answers the requests to one half of the server by its table of routes. */
export class RequestListener<Home> {
  /**
   * This array is changed in place and not replaced, so whoever passed it to the constructor sees
   * new arrivals in it. Listeners that are given the same array share one list and one limit.
   */
  readonly arrivals: Arrival[]
  readonly #routes: Route<Home>[]
  readonly #home: Home
  readonly #switches: Switches

  constructor(routes: Route<Home>[], home: Home, switches: Switches, arrivals: Arrival[] = []) {
    this.arrivals = arrivals
    this.#routes = routes
    this.#home = home
    this.#switches = switches
  }

  /**
   * An arrow function in a field, so that it can be handed over as a bare callback and keep its
   * `this`. It doesn't reject: an error that gets this far, from reading the body or from writing
   * the answer, has no status to be sent with, and the connection is dropped instead.
   */
  readonly handle = async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    try {
      await this.#handle(request, response)
    } catch (error) {
      // The other side has gone: nobody is left to answer.
      if (!response.destroyed && !request.destroyed) reportFailure(error, `${request.method} ${request.url}`)
      response.destroy()
    }
  }

  async #handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const target = request.url ?? '/'
    // The body is awaited here, outside the `try` below. When reading it fails, no fault is used
    // up, no arrival is noted and no JSON error is sent.
    const incoming: Incoming = {
      method: request.method ?? 'GET',
      target,
      url: new URL(target, 'http://server'),
      headers: request.headers,
      body: await bodyOf(request),
      from: `${request.socket.remoteAddress}:${request.socket.remotePort}`,
    }
    // Drawn before the route and the guard have their say, so a request that ends in 404 or is
    // refused also counts against the switch's `times`.
    const fault = this.#switches.take(incoming.method, incoming.url.pathname)
    let admission: Admission | undefined
    let answer: Answer
    try {
      const { route, params } = this.#find(incoming)
      admission = route.guard(incoming, this.#home)
      // Noted before the route answers, so a test finds the request even when the answer fails, is
      // held back or takes long.
      this.#note(incoming, admission.body)
      // The `await` matters: without it the rejection of an asynchronous answer would slip past
      // this `catch`.
      answer = await route.answer({
        ...admission,
        home: this.#home,
        request: incoming,
        params,
        query: incoming.url.searchParams,
      })
    } catch (error) {
      // Without an admission the line above that notes the request wasn't reached. With one it
      // was, and a second note would count the request twice.
      if (!admission) this.#note(incoming, incoming.body)
      if (!(error instanceof Refusal)) reportFailure(error, `${incoming.method} ${incoming.url.pathname}`)
      // A refusal tells the client its own message. Any other error is reported here and reaches
      // the client only as a general text.
      answer =
        error instanceof Refusal
          ? json({ error: error.message }, error.status)
          : json({ error: 'The server failed' }, 500)
    }
    // The seal comes from the admission, so an error thrown after the guard let the request in is
    // sealed like a right answer, while a refusal by the guard itself goes out in the clear.
    await send(response, answer, admission?.seal, fault)
  }

  #find({ method, url }: Incoming) {
    let sawPath = false
    for (const route of this.#routes) {
      const match = route.pattern.exec(url.pathname)
      if (!match) continue
      sawPath = true
      // HEAD may use a GET route: the answer is made in full, and Node leaves its body out. The
      // search goes on after a wrong method, because the same path may stand in the table again
      // with another one.
      if (route.method !== method && !(method === 'HEAD' && route.method === 'GET')) continue
      const params: Record<string, string> = {}
      // Decoded only after the pattern has split the path, so an encoded slash stays inside its
      // segment: for "/albums/:id/tracks", the path "/albums/a%2Fb/tracks" gives the `id` "a/b".
      for (const [name, value] of Object.entries(match.groups ?? {})) params[name] = decoded(value)
      return { route, params }
    }
    throw sawPath ? new Refusal(405, `${method} is not possible here`) : missing(`address ${url.pathname}`)
  }

  #note({ method, url, headers }: Incoming, body: Uint8Array): void {
    this.arrivals.push({
      method,
      path: url.pathname,
      query: url.search,
      headers,
      body,
      // A getter, so the body is parsed only when a test asks, and again each time it does. Bytes
      // that aren't JSON, an empty body among them, give `undefined`.
      get json() {
        try {
          return JSON.parse(Buffer.from(body).toString('utf8')) as unknown
        } catch {
          return undefined
        }
      },
      at: clock.now(),
    })
    if (this.arrivals.length > mostArrivals) this.arrivals.shift()
  }
}

/**
 * A stray percent sign, as in "%zz", makes `decodeURIComponent` throw. Turned into a refusal, that
 * is the client's mistake with status 400 and not a failure of the server with 500.
 */
function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    throw new Refusal(400, 'The address is not well formed')
  }
}

/**
 * Gathers the body in memory; a request without one gives an empty array.
 */
async function bodyOf(request: IncomingMessage): Promise<Uint8Array> {
  const chunks: Uint8Array[] = []
  let size = 0
  for await (const chunk of request as AsyncIterable<Uint8Array>) {
    size += chunk.length
    // Checked before the chunk is kept, so what has been gathered doesn't grow past the limit.
    // This is no `Refusal`: the connection is dropped without a status.
    if (size > largestBody) throw new Error('The body is too large')
    chunks.push(chunk)
  }
  return Buffer.concat(chunks)
}

/**
 * Writes the answer, bent by the fault if there is one. Faults that replace or hold back the
 * answer act first, in the `switch`; "malformed" acts while the bytes are made, and "stall" and a
 * halfway "cut" act when they are written.
 */
async function send(
  response: ServerResponse,
  right: Answer,
  seal: Seal | undefined,
  fault: Fault | undefined,
): Promise<void> {
  let answer = right
  switch (fault?.kind) {
    case 'silence':
      // The response is neither written nor ended, which leaves the client waiting on an open
      // connection.
      return
    case 'cut':
      if (!fault.halfway) {
        response.destroy()
        return
      }
      break
    case 'delay':
      await delay(fault.milliseconds)
      break
    case 'status':
      // The replacement takes nothing over from the right answer, not even its headers. The seal
      // still applies to its JSON, so the client can open it as usual.
      answer = fault.json === undefined ? nothing(fault.status) : json(fault.json, fault.status)
      break
    case 'json':
      answer = json(fault.value)
      break
  }

  const breaksOff = fault?.kind === 'malformed'
  const textOf = (value: unknown) => {
    const text = Buffer.from(JSON.stringify(value))
    // Halved before it is zipped and sealed, so both of those still work and only the JSON parser
    // stumbles: the 7 bytes of {"a":1} become the 3 bytes {"a.
    return breaksOff ? text.subarray(0, text.length >> 1) : text
  }

  response.statusCode = answer.status
  // Set by hand because Node would otherwise fill in the system's time, which can differ from the
  // shared clock.
  response.setHeader('date', new Date(clock.now()).toUTCString())
  for (const [name, value] of Object.entries(answer.headers)) response.setHeader(name, value)
  const { body } = answer
  let chunks: Uint8Array[] = []
  if (body.kind === 'json') {
    const text = textOf(body.value)
    response.setHeader('content-type', 'application/json')
    if (seal) response.setHeader('X-TarnMobile-Keypair-Id', seal.keypairId)
    // The id in the header tells the client which key pair opens the body, so the two have to come
    // from the same seal.
    chunks = [seal ? seal.close(text) : text]
  } else if (body.kind === 'fragments') {
    const boundary = `tarn-${random.uuid()}`
    response.setHeader('content-type', `multipart/mixed; boundary=${boundary}`)
    if (seal) response.setHeader('X-TarnMobile-Keypair-Id', seal.keypairId)
    chunks = body.fragments.map((fragment, index) => {
      const { picture } = fragment
      const isEmpty = fragment.json === undefined
      // The line break before a boundary belongs to the boundary and not to the part before it,
      // which is why every part but the first begins with one. Lines that don't apply are
      // `undefined` or `false` here and are filtered out below.
      const head = [
        `${index === 0 ? '' : '\r\n'}--${boundary}`,
        `X-Tarnhaus-Fragment-Type: ${fragment.type}`,
        fragment.id !== undefined && `X-Tarnhaus-Fragment-Id: ${fragment.id}`,
        picture && 'content-type: image/jpeg',
        !isEmpty && 'content-type: application/json; charset=utf-8',
        !isEmpty && 'content-encoding: gzip',
        !isEmpty && seal && `x-tarnmobile-keypair-id: ${seal.keypairId}`,
      ]
      const lines = Buffer.from(`${head.filter(Boolean).join('\r\n')}\r\n\r\n`)
      // A part without JSON ends after its headers or carries its picture as it is, neither zipped
      // nor sealed.
      if (isEmpty) return picture ? Buffer.concat([lines, picture]) : lines
      const zipped = gzipSync(textOf(fragment.json), { level: 1 })
      // Zipped first and sealed second, since sealed bytes would hardly shrink. The client has to
      // undo it in the opposite order.
      return Buffer.concat([lines, seal ? seal.close(zipped) : zipped])
    })
    // The closing boundary ends with two more dashes. With no parts at all it is the whole body
    // and needs no line break in front.
    chunks.push(Buffer.from(`${chunks.length === 0 ? '' : '\r\n'}--${boundary}--\r\n`))
  } else if (body.kind === 'bytes') {
    chunks = [breaksOff ? body.bytes.subarray(0, body.bytes.length >> 1) : body.bytes]
  } else if (body.kind === 'stream') {
    // `pipeline` ends the response itself and waits until it is done, so nothing below may touch
    // it. Streams are sent without a seal, and the faults that work on gathered bytes don't act on
    // them.
    await pipeline(body.stream, response)
    return
  }

  if (fault?.kind === 'stall' || fault?.kind === 'cut') {
    const whole = Buffer.concat(chunks)
    // The full length is announced but only half is sent, so the client knows that more should
    // come: of 10 bytes it gets 5.
    response.setHeader('content-length', whole.length)
    // The connection is cut only in the callback, once the first half has been handed on; cutting
    // right after `write` could lose that half as well. For "stall" nothing follows, and the
    // response stays open.
    response.write(whole.subarray(0, whole.length >> 1), () => {
      if (fault.kind === 'cut') response.destroy()
    })
    // Half of 0 or 1 bytes is nothing (1 >> 1 is 0), so the headers are sent off explicitly rather
    // than with the first bytes of a body.
    if (whole.length < 2) response.flushHeaders()
    return
  }
  // A multipart answer goes without a length, and its closing boundary marks the end. An answer
  // without a body gets the length 0.
  if (body.kind !== 'fragments') {
    response.setHeader(
      'content-length',
      chunks.reduce((sum, { length }) => sum + length, 0),
    )
  }
  for (const chunk of chunks) response.write(chunk)
  response.end()
}
