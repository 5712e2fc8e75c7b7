/** `server`: the bound server, through its endpoint. `cloud`: the maker's services. */
export type Source = 'server' | 'cloud'
export type RequestMethod = 'get' | 'post' | 'delete'

interface RequestFields {
  readonly source: Source
  readonly method: RequestMethod
  /** To the server: relative to its endpoint. To the cloud: a whole address. */
  readonly path: string
  /** Added to the path's own parameters; a name here replaces all values that it has there. */
  readonly query?: Readonly<Record<string, string>>
  /** The body's "Content-Type" is one of them. */
  readonly headers?: Readonly<Record<string, string>>
  readonly body?: Uint8Array | undefined
  /** Builds the body at the moment of sending, for one that carries the time. */
  readonly bodyAtSend?: (() => Uint8Array) | undefined
  /** May wait to be let out for as long as there is hope, without a limit. */
  readonly holdsWithNoLimit?: boolean
  /** A 401 or 403 is an answer like any other and says nothing about the session's key. */
  readonly refusalIsAnswer?: boolean
  /** What becomes of it counts when the server or the cloud is judged. */
  readonly reportsEvidence?: boolean
  /** Milliseconds that it may take without any progress; none: 10 seconds. */
  readonly timeout?: number | undefined
}

/** One request to the server or to the cloud. */
export class RequestSpec implements RequestFields {
  readonly source: Source
  readonly method: RequestMethod
  readonly path: string
  readonly query: Readonly<Record<string, string>>
  readonly headers: Readonly<Record<string, string>>
  readonly body: Uint8Array | undefined
  readonly bodyAtSend: (() => Uint8Array) | undefined
  readonly holdsWithNoLimit: boolean
  readonly refusalIsAnswer: boolean
  readonly reportsEvidence: boolean
  readonly timeout: number | undefined

  constructor(fields: RequestFields) {
    if (fields.timeout !== undefined && !(fields.timeout > 0))
      throw new RangeError(`timeout: ${fields.timeout} is not positive`)
    this.source = fields.source
    this.method = fields.method
    this.path = fields.path
    this.query = fields.query ?? {}
    this.headers = fields.headers ?? {}
    this.body = fields.body
    this.bodyAtSend = fields.bodyAtSend
    this.holdsWithNoLimit = fields.holdsWithNoLimit ?? false
    this.refusalIsAnswer = fields.refusalIsAnswer ?? false
    this.reportsEvidence = fields.reportsEvidence ?? true
    this.timeout = fields.timeout
  }

  /** With the body as it is now. */
  get atSend(): RequestSpec {
    return this.bodyAtSend
      ? new RequestSpec({ ...this, body: this.bodyAtSend(), bodyAtSend: undefined })
      : this
  }
}
