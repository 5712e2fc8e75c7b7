import * as z from 'zod'
import { clock } from '#common/clock.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import { type ApiResponse, apiResponseOf } from '#src/connectivity/services/api_response.ts'
import type { ServerRequests } from '#src/connectivity/services/server_requests.ts'

interface CallOptions {
  /** Milliseconds that it may take without any progress. */
  readonly timeout?: number
  /** Milliseconds that it may take in all. */
  readonly limit?: number
  readonly signal?: AbortSignal | undefined
}

/** Ends a call that takes longer than this, in milliseconds. */
async function within<T>(
  { limit, signal }: CallOptions,
  call: (signal: AbortSignal | undefined) => Promise<T>,
): Promise<T> {
  if (limit === undefined) return call(signal)
  const end = new AbortController()
  const timer = clock.after(limit, () => end.abort())
  try {
    return await call(signal ? AbortSignal.any([signal, end.signal]) : end.signal)
  } finally {
    timer.cancel()
  }
}

/** Posts a body as JSON, and reads the answer as a record. */
export const postForRecord = <T>(
  requests: ServerRequests,
  path: string,
  body: object,
  answer: z.ZodType<T>,
  options: CallOptions = {},
): Promise<ApiResponse<T>> =>
  apiResponseOf(async () => {
    const content = HttpContent.fromJson(body)
    const { json } = await within(options, signal =>
      requests.post(path, content, { signal, timeout: options.timeout }),
    )
    return answer.parse(json)
  })

export const getRecord = <T>(
  requests: ServerRequests,
  path: string,
  answer: z.ZodType<T>,
  { query, ...options }: CallOptions & { readonly query?: Readonly<Record<string, string>> } = {},
): Promise<ApiResponse<T>> =>
  apiResponseOf(async () => {
    const { json } = await within(options, signal =>
      requests.get(path, { query, signal, timeout: options.timeout }),
    )
    return answer.parse(json)
  })

/** Answers that are a list under a key. */
export const listUnder = <T>(key: string, item: z.ZodType<T>) =>
  z.object({ [key]: z.array(item) }).transform(answer => answer[key] ?? [])

/** Ids go into paths as they are, but never change what the path is. */
export const inPath = (id: string): string => encodeURI(id).replace(/[/?#]/g, encodeURIComponent)
