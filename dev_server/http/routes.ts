import { z } from 'zod'
import { type Answer, Refusal } from './answers.ts'

/** A request as it came in. */
export interface Incoming {
  method: string
  /** Path and query, exactly as the client wrote them. */
  target: string
  url: URL
  headers: Record<string, string | string[] | undefined>
  body: Uint8Array
  /** The address and the port that it came from. */
  from: string
}

/** Closes a JSON answer so that only the one who asked can read it. */
export interface Seal {
  keypairId: string
  close(content: Uint8Array): Uint8Array
}

export interface Admission {
  /** The body in the clear. */
  body: Uint8Array
  seal?: Seal
  /** Who asks, where that is known. */
  userId?: string
  mobileId?: string
}

/** Decides whether a request is let in; throws a Refusal when it isn't. */
export type Guard<Home> = (request: Incoming, home: Home) => Admission

export interface Call<Home, Body = unknown> {
  /** The cloud or the music server that is asked. */
  home: Home
  request: Incoming
  params: Record<string, string>
  query: URLSearchParams
  body: Body
  userId?: string
  mobileId?: string
}

export interface Route<Home> {
  method: string
  path: string
  pattern: RegExp
  guard: Guard<Home>
  answer(call: Call<Home, Uint8Array>): Answer | Promise<Answer>
}

/**
 * `/albums/:id/tracks` has the parameter `id`, one segment of the path; `*rest` at the end takes all that follows.
 */
export function patternOf(path: string): RegExp {
  const source = path
    .replace(/[.+?^${}()|[\]\\]/g, '\\$&')
    .replace(/:(\w+)/g, '(?<$1>[^/]+)')
    .replace(/\*(\w+)$/, '(?<$1>.*)')
  return new RegExp(`^${source}$`)
}

const readers = {
  json: (body: Uint8Array) => {
    try {
      return JSON.parse(Buffer.from(body).toString('utf8')) as unknown
    } catch {
      throw new Refusal(400, 'The body is not JSON')
    }
  },
  form: (body: Uint8Array) => Object.fromEntries(new URLSearchParams(Buffer.from(body).toString('utf8'))),
}

/** Makes the routes of one half of the server that share a guard. */
export function routesBehind<Home>(guard: Guard<Home>) {
  const make = (method: string, path: string, answer: Route<Home>['answer']): Route<Home> => ({
    method,
    path,
    pattern: patternOf(path),
    guard,
    answer,
  })
  const withBody =
    (read: (body: Uint8Array) => unknown) =>
    <Schema extends z.ZodType>(
      path: string,
      schema: Schema,
      answer: (call: Call<Home, z.infer<Schema>>) => Answer | Promise<Answer>,
    ) =>
      make('POST', path, call => {
        const body = schema.safeParse(read(call.body))
        if (!body.success) throw new Refusal(400, z.prettifyError(body.error))
        return answer({ ...call, body: body.data })
      })
  return {
    get: (path: string, answer: Route<Home>['answer']) => make('GET', path, answer),
    delete: (path: string, answer: Route<Home>['answer']) => make('DELETE', path, answer),
    /** A body of any kind, or none. */
    raw: (method: string, path: string, answer: Route<Home>['answer']) => make(method, path, answer),
    post: withBody(readers.json),
    form: withBody(readers.form),
  }
}
