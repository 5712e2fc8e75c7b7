import type { ServerResponse } from 'node:http'
import type { z } from 'zod'
import { FormatError, readJson } from '#src/logging/format_error.ts'

/** What a request is answered with. */
export interface Answer {
  readonly status: number
  /** Becomes JSON; bytes are a PNG picture. */
  readonly body?: object
  readonly headers?: Readonly<Record<string, string>>
}

/** A request of somebody who may ask. */
export interface Call {
  readonly query: URLSearchParams
  readonly response: ServerResponse
  /** Rejects with a `Refusal` when it is too long or too slow. */
  readBody(): Promise<string>
}

/** What can't be done too often at the same time. */
export type Slot = 'action' | 'state' | 'screenshot' | 'captureControl'

export interface Route {
  /** Gives none when it answers by itself. */
  readonly answer: (call: Call) => Answer | undefined | Promise<Answer | undefined>
  /** Refused while no page shows the application. */
  readonly needsScreen?: boolean
  readonly slot?: Slot
  /** Lets somebody in who doesn't send the token. */
  readonly admits?: (query: URLSearchParams) => boolean
  /** What refusals begin with. */
  readonly refusalStart?: object
}

/** By path and method. */
export type Routes = Readonly<Record<string, Readonly<Partial<Record<string, Route>>>>>

/** A part of what the server offers, under paths that begin with its prefix. */
export interface DrellLumoRouteMount {
  readonly prefix: string
  readonly routes: Routes
  /** The server listens from now on. */
  start?(): void
  /** The server has ended, and with it all that was pretended here. */
  stop?(): void
}

export const ok = (body: object): Answer => ({ status: 200, body })

/** `error` is a word that programs go by. */
export const refusal = (
  status: number,
  error: string,
  message?: string,
  headers: Answer['headers'] = {},
): Answer => ({ status, body: { error, message }, headers })

/** Ends the work on a request. */
export class Refusal extends Error {
  override name = 'Refusal'
  readonly answer: Answer

  constructor(...parts: Parameters<typeof refusal>) {
    super(parts[1])
    this.answer = refusal(...parts)
  }
}

export const badRequest = (message: string): Refusal => new Refusal(400, 'BadRequest', message)

/** Refuses a body that the schema doesn't know, by a message that says what it should be. */
export function readBodyAs<Schema extends z.ZodType>(
  schema: Schema,
  text: string,
  expected: string,
): z.output<Schema> {
  try {
    return readJson(schema, text)
  } catch (error) {
    throw error instanceof FormatError ? badRequest(expected) : error
  }
}
