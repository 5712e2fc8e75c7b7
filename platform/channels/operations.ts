import { PlatformException } from '../platform_exception.ts'
import { anything, type Kind, optional, text, type ValueOf } from './kinds.ts'
import { MessageReader, MessageWriter } from './message_bytes.ts'
import type { Messenger } from './messenger.ts'

/** What came back in place of a result. */
export class ChannelError extends PlatformException {
  override name = 'ChannelError'
  readonly details: unknown

  constructor(code: string, message?: string, details?: unknown) {
    super(code, message)
    this.details = details
  }
}

export interface Operation<Asked extends readonly Kind<unknown>[], Result> {
  readonly asked: Asked
  /** None for an operation without a result. */
  readonly result: Kind<Result> | undefined
}

export function operation<const Asked extends readonly Kind<unknown>[]>(asked: Asked): Operation<Asked, void>
export function operation<const Asked extends readonly Kind<unknown>[], Result>(
  asked: Asked,
  result: Kind<Result>,
): Operation<Asked, Result>
export function operation(asked: readonly Kind<unknown>[], result?: Kind<unknown>): AnyOperation {
  return { asked, result }
}

type AnyOperation = Operation<readonly Kind<unknown>[], unknown>
type Operations = Readonly<Record<string, AnyOperation>>
type Arguments<Asked> = { -readonly [Place in keyof Asked]: ValueOf<Asked[Place]> }
type Called<Of> =
  Of extends Operation<infer Asked, infer Result>
    ? (...asked: Arguments<Asked> extends infer All extends unknown[] ? All : never) => Promise<Result>
    : never
type Served<Of> =
  Of extends Operation<infer Asked, infer Result>
    ? (
        ...asked: Arguments<Asked> extends infer All extends unknown[] ? All : never
      ) => Result | Promise<Result>
    : never

/** What one end of the phone's channels asks of the other: each operation has a channel of its own. */
export interface ChannelApi<Of extends Operations> {
  /** What the names of its channels begin with. */
  readonly name: string
  readonly operations: Of
}

/** The calls of an API, for whoever makes them. */
export type Caller<Api> =
  Api extends ChannelApi<infer Of> ? { readonly [Name in keyof Of]: Called<Of[Name]> } : never
/** The same, for whoever answers. */
export type Server<Api> =
  Api extends ChannelApi<infer Of> ? { readonly [Name in keyof Of]: Served<Of[Name]> } : never

const prefix = 'com.tarnhaus.channels'

export const channelApi = <const Of extends Operations>(name: string, operations: Of): ChannelApi<Of> => ({
  name: `${prefix}.${name}`,
  operations,
})

function write(fill: (out: MessageWriter) => void): Uint8Array {
  const out = new MessageWriter()
  fill(out)
  return out.result
}

const list = { empty: 0, result: 1, failure: 3 }
const listType = 12

/** An answer is a list: nothing, the result, or the code, message and details of a failure. */
function writeList(out: MessageWriter, length: number): void {
  out.byte(listType)
  out.size(length)
}

function readList(message: MessageReader): number {
  const type = message.byte()
  if (type !== listType) throw new TypeError(`A message is of type ${type}, not a list`)
  return message.size()
}

/** Calls fail with a ChannelError. One that nobody answers has the code "channel-error". */
export function callerOf<Of extends Operations>(
  messenger: Messenger,
  api: ChannelApi<Of>,
): Caller<ChannelApi<Of>> {
  const call = async (name: string, operation: AnyOperation, values: readonly unknown[]) => {
    const kinds = operation.asked
    const channel = `${api.name}.${name}`
    const message = write(out => {
      if (kinds.length === 0) return anything.write(out, undefined)
      writeList(out, kinds.length)
      kinds.forEach((kind, place) => {
        kind.write(out, values[place])
      })
    })
    const answer = await messenger.send(channel, message)
    if (!answer)
      throw new ChannelError('channel-error', `Unable to establish connection on channel: "${channel}".`)
    const reader = new MessageReader(answer)
    const length = readList(reader)
    if (length > 1)
      throw new ChannelError(text.read(reader), optional(text).read(reader), anything.read(reader))
    return length === 1 ? operation.result?.read(reader) : undefined
  }
  return Object.fromEntries(
    Object.entries(api.operations).map(([name, operation]) => [
      name,
      (...values: unknown[]) => call(name, operation, values),
    ]),
  ) as unknown as Caller<ChannelApi<Of>>
}

/**
 * Answers the calls of an API, in place of whoever did before; without a server nobody does. A message that makes no sense
 * gets no answer.
 */
export function serve<Of extends Operations>(
  messenger: Messenger,
  api: ChannelApi<Of>,
  server: Server<ChannelApi<Of>> | undefined,
): void {
  for (const [name, { asked, result }] of Object.entries(api.operations)) {
    const answer = async (message: Uint8Array) => {
      const values = readArguments(asked, message)
      try {
        const calls = server as unknown as Record<string, (...values: unknown[]) => unknown>
        const value = await calls[name]!(...values)
        return write(out => {
          writeList(out, result ? list.result : list.empty)
          result?.write(out, value)
        })
      } catch (error) {
        return write(out => {
          writeList(out, list.failure)
          writeFailure(out, error)
        })
      }
    }
    messenger.setHandler(`${api.name}.${name}`, server && answer)
  }
}

function readArguments(kinds: readonly Kind<unknown>[], message: Uint8Array): unknown[] {
  if (kinds.length === 0) return []
  const reader = new MessageReader(message)
  if (readList(reader) < kinds.length) throw new TypeError('A call lacks arguments')
  return kinds.map(kind => kind.read(reader))
}

function writeFailure(out: MessageWriter, error: unknown): void {
  const isChannelError = error instanceof ChannelError
  text.write(out, isChannelError ? error.code : 'error')
  optional(text).write(out, isChannelError ? error.message : String(error))
  anything.write(out, isChannelError ? error.details : undefined)
}
