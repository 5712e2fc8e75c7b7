import type { Readable } from 'node:stream'

/** One part of a page's answer: a section of the page, or the metadata of an object that it names. */
export interface Fragment {
  type: string
  id?: string
  /** Without one the part is empty: the phone learns that there is nothing of this type. */
  json?: unknown
  /** Instead, a JPEG, which isn't sealed. */
  picture?: Uint8Array
}

export interface Answer {
  status: number
  headers: Record<string, string | string[]>
  body:
    | { kind: 'none' }
    | { kind: 'json'; value: unknown }
    | { kind: 'fragments'; fragments: Fragment[] }
    | { kind: 'bytes'; bytes: Uint8Array }
    | { kind: 'stream'; stream: Readable }
}

export const json = (value: unknown, status = 200): Answer => ({
  status,
  headers: {},
  body: { kind: 'json', value },
})

/** A single part is an answer by itself. */
export function page(fragments: Fragment[]): Answer {
  const [{ type = '', id, json: value } = {}] = fragments
  if (fragments.length !== 1 || value === undefined)
    return { status: 200, headers: {}, body: { kind: 'fragments', fragments } }
  const headers = {
    'X-Tarnhaus-Fragment-Type': type,
    ...(id !== undefined && { 'X-Tarnhaus-Fragment-Id': id }),
  }
  return { ...json(value), headers }
}

export const bytes = (
  type: string,
  content: Uint8Array | string,
  headers: Record<string, string | string[]> = {},
  status = 200,
): Answer => ({
  status,
  headers: { 'content-type': type, ...headers },
  body: { kind: 'bytes', bytes: typeof content === 'string' ? Buffer.from(content) : content },
})

export const nothing = (status = 200, headers: Record<string, string | string[]> = {}): Answer => ({
  status,
  headers,
  body: { kind: 'none' },
})

export const redirect = (address: string): Answer => nothing(302, { location: address })

/** Thrown by a guard or an answer: the request gets this status and a short JSON text. */
export class Refusal extends Error {
  readonly status: number

  constructor(status: number, message: string) {
    super(message)
    this.status = status
  }
}

export const missing = (what: string) => new Refusal(404, `There is no ${what}`)
