/** The body of a request. */
export class HttpContent {
  readonly body: Uint8Array
  readonly contentType: string | undefined

  constructor(body: Uint8Array, contentType?: string) {
    this.body = body
    this.contentType = contentType
  }

  static fromString(text: string, contentType?: string): HttpContent {
    return new HttpContent(Buffer.from(text), contentType)
  }

  static fromJson(value: object): HttpContent {
    return HttpContent.fromString(JSON.stringify(value), 'application/json')
  }

  get length(): number {
    return this.body.length
  }
}
