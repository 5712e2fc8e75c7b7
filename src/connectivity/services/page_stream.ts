import { promisify } from 'node:util'
import { gunzip, gunzipSync, type ZlibOptions } from 'node:zlib'
import { Observable } from 'rxjs'
import { limitedBody, readWhole } from '#platform/http/read_whole.ts'
import type { HttpContent } from '#src/connectivity/http/http_content.ts'
import {
  comesSealed,
  type KeypairLookup,
  keypairHeaderKey,
  openedAnswer,
} from '#src/connectivity/network/wire/sealing.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import {
  type HttpHeaders,
  type MultipartEntity,
  ResponseFragment,
  readHttpHeaders,
} from '#src/records/response_fragment.ts'
import { longestPart, multipartBoundaryOf, readMultipart } from './multipart_reader.ts'
import { PageLoadLogger } from './page_load_logger.ts'
import type { OpenOptions, ServerRequests } from './server_requests.ts'
import type { ServerStream } from './server_response.ts'

/** A little that was packed well could fill the memory. */
const longestUnpacked = 2 * longestPart
/** In bytes. */
const longPacked = 50_000

const logger = Logger.named('PageStream')

interface PageStreamParts {
  readonly requests: ServerRequests
  readonly keypairOf: KeypairLookup
  /** Of the bound server, for the log. */
  readonly serverId: () => string | undefined
}

/** Asks the server for pages, whose parts are handed on one by one as they come. */
export class PageStream {
  readonly #requests: ServerRequests
  readonly #keypairOf: KeypairLookup
  readonly #serverId: () => string | undefined

  constructor({ requests, keypairOf, serverId }: PageStreamParts) {
    this.#requests = requests
    this.#keypairOf = keypairOf
    this.#serverId = serverId
  }

  /**
   * Asks anew for each subscriber; unsubscribing ends the request. An initial marker comes first, or a single failure
   * when the server has answered without a page.
   */
  post(
    path: string,
    content?: HttpContent,
    options: Pick<OpenOptions, 'contentAtSend' | 'holdsWithNoLimit'> = {},
  ): Observable<ResponseFragment> {
    return new Observable(listener => {
      const closing = new AbortController()
      const load = async () => {
        const watch = new PageLoadLogger(this.#serverId(), path, content)
        try {
          const { signal } = closing
          const answer = await this.#requests.open(path, { method: 'post', content, ...options, signal })
          watch.gotHttpResponse(answer.status, answer.headers)
          for await (const fragment of this.#fragmentsOf(answer, path, watch, signal)) listener.next(fragment)
        } finally {
          watch.end()
        }
      }
      load().then(
        () => listener.complete(),
        error => {
          if (listener.closed) logger.fine(`a closed page ended with ${errorNameOf(error)}`)
          else listener.error(error)
        },
      )
      return () => closing.abort()
    })
  }

  async *#fragmentsOf(
    { status, headers, body }: ServerStream,
    path: string,
    watch: PageLoadLogger,
    signal: AbortSignal,
  ): AsyncGenerator<ResponseFragment> {
    const responseHeaders = readHttpHeaders(headers)
    if (status !== 200) {
      body.destroy()
      return yield new ResponseFragment(responseHeaders, undefined, { isFailure: true })
    }
    yield ResponseFragment.initial
    try {
      const boundary = multipartBoundaryOf(headers['content-type'])
      const isWhole = boundary === undefined
      const entities = isWhole ? wholeOf(responseHeaders, body) : readMultipart(limitedBody(body), boundary)
      for await (const entity of entities) {
        const cameSealed = isWhole ? comesSealed(headers) : isJson(entity)
        // The transport has opened a whole answer.
        const opened = cameSealed && !isWhole ? await this.#opened(entity) : entity
        const fragment = new ResponseFragment(responseHeaders, opened)
        if (!cameSealed && mustBeSealed(fragment)) {
          if (isWhole) throw new Error('a part that anyone could have written')
          logger.warning(`leaving out ${fragment.type}, which anyone could have written`)
          continue
        }
        watch.gotFragment(fragment)
        yield fragment
      }
      watch.streamComplete()
    } catch (error) {
      body.destroy()
      if (!signal.aborted)
        logger.severe(`the page ${path} broke: ${errorNameOf(error)}`, undefined, stackOf(error))
      throw error
    }
  }

  async #opened(entity: MultipartEntity): Promise<MultipartEntity> {
    const header = (name: string) => entity.headers[name]?.[0]
    const keypairId = header(keypairHeaderKey)
    const opened = openedAnswer(entity.body, keypairId === undefined ? undefined : this.#keypairOf(keypairId))
    if (!opened) throw new Error('a part sealed for no known keypair')
    const body = header('content-encoding')?.includes('gzip') ? await unpacked(opened) : opened
    return { headers: entity.headers, body, receivedLength: entity.body.length }
  }
}

const gunzipApart = promisify<Uint8Array, ZlibOptions, Uint8Array>(gunzip)

/** The lists of a large library would hold up this thread. */
function unpacked(packed: Uint8Array): Uint8Array | Promise<Uint8Array> {
  const maxOutputLength = longestUnpacked
  if (packed.length < longPacked) return gunzipSync(packed, { maxOutputLength })
  // It ends with its unpacked length. With room for that, nothing needs to be put together here.
  const length = new DataView(packed.buffer, packed.byteOffset + packed.length - 4).getUint32(0, true)
  const chunkSize = Math.min(Math.max(length, longPacked), longestUnpacked) + 1
  return gunzipApart(packed, { maxOutputLength, chunkSize })
}

/** Only JSON comes sealed. */
const isJson = ({ headers }: MultipartEntity): boolean =>
  headers['content-type']?.[0]?.includes('application/json') ?? false

/** What is read as JSON. Unsealed, a part may say that something isn't there, but not what is. */
const mustBeSealed = ({ type = '', isEmpty }: ResponseFragment): boolean =>
  /^(page|object)\./.test(type) && type !== 'page.not_found' && !isEmpty

/** An answer that isn't multipart is one part by itself. */
async function* wholeOf(headers: HttpHeaders, body: ServerStream['body']): AsyncGenerator<MultipartEntity> {
  if (!headers['x-tarnhaus-fragment-type']) throw new Error('a page answer with no fragment type')
  yield { headers, body: await readWhole(body) }
}
