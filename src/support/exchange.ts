import { clock, TimeoutError } from '#common/clock.ts'
import { createHttpClient } from '#platform/http/http_client.ts'

export interface Exchange {
  readonly method: 'GET' | 'POST' | 'PUT'
  readonly url: URL
  readonly headers?: Readonly<Record<string, string>>
  readonly body?: string | AsyncIterable<Uint8Array>
  /** Milliseconds for sending a file, as many again until the answer begins, and as many until it has ended. */
  readonly limit?: number
  readonly signal?: AbortSignal
}

const openLimit = 10_000

/** One request and its answer, whatever the status, over a connection that is closed afterwards in any case. */
export async function exchange({
  method,
  url,
  headers = {},
  body,
  limit = openLimit,
  signal,
}: Exchange): Promise<{ status: number; text: string }> {
  const client = createHttpClient()
  client.configure({ connectionTimeout: openLimit })
  const ending = new AbortController()
  const within = async <T>(milliseconds: number, step: Promise<T>): Promise<T> => {
    const timer = clock.after(milliseconds, () =>
      ending.abort(new TimeoutError('the exchange took too long')),
    )
    return step.finally(() => timer.cancel())
  }
  try {
    const signals = [ending.signal, ...(signal ? [signal] : [])]
    const request = await within(openLimit, client.open(method, url, AbortSignal.any(signals)))
    for (const [name, value] of Object.entries(headers)) request.setHeader(name, value)
    const sent = Promise.withResolvers<void>()
    const answering = request.send(typeof body === 'object' ? followed(body, sent.resolve) : body)
    if (typeof body === 'object') await within(limit, Promise.race([sent.promise, answering]))
    const answer = await within(limit, answering)
    return { status: answer.status, text: await within(limit, answer.text()) }
  } finally {
    client.close(true)
  }
}

async function* followed(body: AsyncIterable<Uint8Array>, onEnd: () => void): AsyncGenerator<Uint8Array> {
  yield* body
  onEnd()
}
