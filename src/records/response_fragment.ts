import { isUtf8 } from 'node:buffer'
import { hash } from 'node:crypto'
import * as z from 'zod'
import { orNone } from '#common/json_records.ts'
import { registerRecords } from '#platform/threads/codec.ts'

/** Names in lower case; a header that came more than once has several values. */
export type HttpHeaders = Readonly<Record<string, readonly string[]>>

const StoredHeaders = z.record(z.string(), z.union([z.string(), z.array(z.string())]))

/** Headers as they are stored: a single value may stand for itself. */
export function readHttpHeaders(json: unknown): HttpHeaders {
  const headers = Object.entries(StoredHeaders.parse(json))
  return Object.fromEntries(
    headers.map(([name, values]) => [name.toLowerCase(), typeof values === 'string' ? [values] : values]),
  )
}

/** The part itself: one piece of a multipart answer. */
export interface MultipartEntity {
  readonly headers: HttpHeaders
  readonly body: Uint8Array
  /** As it was received, sealed and compressed; none when that wasn't recorded. */
  readonly receivedLength?: number | undefined
  /** Of a long body that the phone has stored by itself. */
  readonly apart?: BodyApart | undefined
}

const BodyApart = z.object({ length: z.number(), digest: z.string() })
export type BodyApart = z.infer<typeof BodyApart>

export const strictUtf8 = (bytes: Uint8Array) =>
  new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes)

const StoredFragment = z.object({
  responseHeaders: z.unknown(),
  entity: orNone(z.object({ data: z.string(), headers: z.unknown(), apart: orNone(BodyApart) })),
})

const typeHeader = 'x-tarnhaus-fragment-type'
const idHeader = 'x-tarnhaus-fragment-id'

const decodedBodies = new WeakMap<ResponseFragment, unknown>()

/** One part of a multipart server answer. */
export class ResponseFragment {
  /** Of the whole answer that the part came in. */
  readonly responseHeaders: HttpHeaders
  readonly entity: MultipartEntity | undefined
  /** Read back from the stored pages. */
  readonly isFromCache: boolean
  /** Stands for an answer that failed. */
  readonly isFailure: boolean
  /** Opens a stream of fragments. */
  readonly isInitial: boolean

  constructor(
    responseHeaders: HttpHeaders,
    entity: MultipartEntity | undefined,
    { isFromCache = false, isFailure = false, isInitial = false } = {},
  ) {
    this.responseHeaders = responseHeaders
    this.entity = entity
    this.isFromCache = isFromCache
    this.isFailure = isFailure
    this.isInitial = isInitial
  }

  static readonly initial = new ResponseFragment({}, undefined, { isInitial: true })

  /** A dotted name such as "page.not_found". */
  get type(): string | undefined {
    return this.entity?.headers[typeHeader]?.[0]
  }

  /** Of the object that it describes. */
  get id(): string | undefined {
    return this.entity?.headers[idHeader]?.[0]
  }

  /** Without content. `null` says no more than a body that isn't there. */
  get isEmpty(): boolean {
    return this.bodyLength === 0 || (this.bodyLength === 4 && isNull(this.entity!.body))
  }

  /** Only that can be stored: pictures can't. */
  get isText(): boolean {
    return !this.entity || isUtf8(this.entity.body)
  }

  get bodyLength(): number {
    return this.entity?.apart?.length ?? this.entity?.body.length ?? 0
  }

  /** None without a body. Fails for one that isn't JSON. */
  get jsonData(): unknown {
    if (!decodedBodies.has(this)) {
      const body = this.entity?.body
      decodedBodies.set(this, body?.length ? JSON.parse(strictUtf8(body)) : undefined)
    }
    return decodedBodies.get(this)
  }

  /** How much was received for it. */
  get originalLength(): number {
    return this.entity?.receivedLength ?? this.bodyLength
  }

  static fromMap(map: unknown): ResponseFragment {
    const { responseHeaders, entity } = StoredFragment.parse(map)
    return new ResponseFragment(
      readHttpHeaders(responseHeaders),
      entity && {
        body: new TextEncoder().encode(entity.data),
        headers: readHttpHeaders(entity.headers),
        apart: entity.apart,
      },
      { isFromCache: true },
    )
  }

  /** What is stored of it. Fails for a body that isn't UTF-8. */
  toMap(): Record<string, unknown> {
    return {
      responseHeaders: this.responseHeaders,
      entity: this.entity
        ? {
            data: strictUtf8(this.entity.body),
            headers: this.entity.headers,
            apart: this.entity.apart,
          }
        : null,
    }
  }
}

const isNull = (body: Uint8Array): boolean => String.fromCharCode(...body) === 'null'

const digests = new WeakMap<ResponseFragment, string>()

/** Of its body. */
export const digestOf = (fragment: ResponseFragment): string =>
  fragment.entity?.apart?.digest ??
  digests.getOrInsertComputed(fragment, () => hash('sha1', fragment.entity?.body ?? ''))

/** Of fragments that say the same, however each was received, it is the same. */
export const contentOf = (fragment: ResponseFragment): string => `${fragment.type} ${digestOf(fragment)}`

export const isSameFragment = (one: ResponseFragment, other: ResponseFragment): boolean =>
  contentOf(one) === contentOf(other)

registerRecords(import.meta.url, ResponseFragment)
