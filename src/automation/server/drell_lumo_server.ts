import { createHash, timingSafeEqual } from 'node:crypto'
import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import { phone } from '#platform/phone.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import { DrellLumoNotRenderingException } from '../state_capture.ts'
import { LogLimit } from './log_limit.ts'
import { readRequestBody } from './request_body.ts'
import {
  type Answer,
  type Call,
  type DrellLumoRouteMount,
  Refusal,
  type Route,
  refusal,
  type Slot,
} from './route.ts'

const logger = Logger.named('drell_lumo')

/** How much of each may go on at the same time. */
const limits: Readonly<Record<Slot, number>> = { action: 1, state: 2, screenshot: 1, captureControl: 1 }

/** In all others nothing is drawn. At first the phone hasn't said anything. */
const shownStates = new Set<LifecycleState | undefined>([undefined, 'resumed', 'inactive'])

const soon = { 'retry-after': '1' }
const notRendering = refusal(503, 'not_rendering', undefined, soon)

/** For connections that nobody uses, and for requests that never end. */
const idleLimit = 30_000
/** How long somebody may take for reading an answer. */
const readingLimit = 2000
const probeLimit = 1000

const digestOf = (bytes: string | Buffer) => createHash('sha256').update(bytes).digest()

/**
 * Answers programs that drive the application. Who doesn't know the token learns nothing, not even what there is.
 * It listens once; for another port or token there is another server.
 */
export class DrellLumoServer {
  readonly #tokenDigest: Buffer
  readonly #mounts: readonly DrellLumoRouteMount[]
  readonly #http = createServer(
    { keepAliveTimeout: idleLimit, requestTimeout: idleLimit },
    (request, response) => unawaited(this.#answer(request, response), 'a request to the automation server'),
  )
  readonly #inUse: Record<Slot, number> = { action: 0, state: 0, screenshot: 0, captureControl: 0 }
  readonly #internalErrors = new LogLimit(1000)
  readonly #notRendering = new LogLimit(10_000)

  constructor({ token, mounts }: { token: string; mounts: readonly DrellLumoRouteMount[] }) {
    this.#tokenDigest = digestOf(`Bearer ${token}`)
    this.#mounts = mounts
  }

  /** None while it doesn't listen. */
  get address(): AddressInfo | undefined {
    return (this.#http.address() as AddressInfo | null) ?? undefined
  }

  /** Rejects when the port is taken. 0 takes a free one. */
  async start(port: number, host: string): Promise<void> {
    await once(this.#http.listen(port, host), 'listening')
    this.#http.on('error', error => this.#logInternalError(error))
    this.#http.once('close', () => {
      for (const mount of this.#mounts) mount.stop?.()
    })
    for (const mount of this.#mounts) mount.start?.()
  }

  /** Ends what is under way, too. */
  async stop(): Promise<void> {
    if (!this.#http.listening) return
    const isClosed = once(this.#http, 'close')
    this.#http.close()
    this.#http.closeAllConnections()
    await isClosed
  }

  /** The phone may have taken the socket away while the application was in the background. */
  acceptsConnections(): Promise<boolean> {
    const { address } = this
    if (!address) return Promise.resolve(false)
    const host = address.address === '0.0.0.0' ? '127.0.0.1' : address.address
    return new Promise(resolve => {
      const socket = connect({ host, port: address.port })
      const end = (isAccepted: boolean) => {
        limit.cancel()
        socket.destroy()
        resolve(isAccepted)
      }
      // After a busy second the answer may be there already, and only waits to be heard.
      const limit = clock.after(probeLimit, () => setImmediate(end, false))
      socket.once('connect', () => end(true))
      socket.once('error', () => end(false))
    })
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const [path = '', query] = (request.url ?? '').split('?', 2)
    const methods = this.#methodsAt(path)
    const route = methods?.[request.method ?? '']
    const call: Call = {
      query: new URLSearchParams(query),
      response,
      readBody: () => readRequestBody(request),
    }
    if (!route?.admits?.(call.query) && !this.#hasToken(request))
      write(response, refusal(401, 'Unauthorized', undefined, { connection: 'close' }))
    else if (!methods) write(response, refusal(404, 'NotFound'))
    else if (!route) write(response, refusal(405, 'MethodNotAllowed'))
    else {
      const answer = await this.#run(route, call).catch(error => {
        // Who has gone before the end of the request hears no answer.
        if (request.errored) return undefined
        const { body, ...rest } = this.#answerTo(error, path)
        return { ...rest, body: { ...route.refusalStart, ...body } }
      })
      if (answer) write(response, answer)
    }
  }

  #methodsAt(path: string): Readonly<Partial<Record<string, Route>>> | undefined {
    for (const { prefix, routes } of this.#mounts) {
      const isBelow = path === prefix || path.startsWith(`${prefix}/`)
      const methods = isBelow && routes[path.slice(prefix.length) || '/']
      if (methods) return methods
    }
    return undefined
  }

  #hasToken({ headersDistinct }: IncomingMessage): boolean {
    const [sent, ...others] = headersDistinct.authorization ?? []
    if (sent === undefined || others.length > 0) return false
    return timingSafeEqual(digestOf(Buffer.from(sent, 'latin1')), this.#tokenDigest)
  }

  async #run({ answer, slot, needsScreen }: Route, call: Call): Promise<Answer | undefined> {
    if (needsScreen && !shownStates.has(phone.lifecycle.state.value))
      throw new DrellLumoNotRenderingException('lifecycle')
    if (!slot) return answer(call)
    if (this.#inUse[slot] >= limits[slot]) throw new Refusal(503, 'Busy', undefined, soon)
    this.#inUse[slot]++
    try {
      return await answer(call)
    } finally {
      this.#inUse[slot]--
    }
  }

  #answerTo(error: unknown, path: string): Answer {
    if (error instanceof Refusal) return error.answer
    if (error instanceof DrellLumoNotRenderingException) {
      if (this.#notRendering.allows(path)) logger.info(`Drell Lumo ${path} not rendering: ${error.message}`)
      return notRendering
    }
    this.#logInternalError(error)
    return refusal(500, 'Internal', 'Internal server error')
  }

  /** By its name alone: the text may have what a person has typed. */
  #logInternalError(error: unknown): void {
    if (this.#internalErrors.allows())
      logger.warning(`Drell Lumo internal server error (${errorNameOf(error)})`)
  }
}

function write(response: ServerResponse, { status, body, headers }: Answer): void {
  const isPicture = body instanceof Uint8Array
  const bytes = isPicture ? body : Buffer.from(body ? JSON.stringify(body) : '')
  const limit = clock.after(readingLimit, () => response.destroy())
  response.once('close', () => limit.cancel())
  response.writeHead(status, {
    ...(body && { 'content-type': isPicture ? 'image/png' : 'application/json; charset=utf-8' }),
    'content-length': bytes.length,
    ...headers,
  })
  response.end(bytes)
}
