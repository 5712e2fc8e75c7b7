/*
 * Sends a method's name and one argument as bytes over a messenger and turns the answer back into
 * a value or an error. `invoke` writes the call and reads the answer, while `answerCall` does the
 * reverse around a handler, so the two must agree on the order of what they write. The first byte
 * of an answer tells a result from a failure, and no answer at all becomes a
 * MissingPluginException.
 */
import { anything, text } from './kinds.ts'
import { MessageReader, MessageWriter } from './message_bytes.ts'
import type { Messenger } from './messenger.ts'
import { ChannelError } from './operations.ts'

export class MissingPluginException extends Error {
  override name = 'MissingPluginException'
}

const answers = { result: 0, failure: 1 }

/** One channel for calls by name, with any plain value as the argument and as the answer. */
export class MethodChannel {
  readonly name: string
  readonly #messenger: Messenger

  constructor(name: string, messenger: Messenger) {
    this.name = name
    this.#messenger = messenger
  }

  /** Fails with a ChannelError, or with a MissingPluginException where nobody knows the method. */
  async invoke(method: string, argument?: unknown): Promise<unknown> {
    const out = new MessageWriter()
    text.write(out, method)
    anything.write(out, argument)
    const answer = await this.#messenger.send(this.name, out.result)
    if (!answer)
      throw new MissingPluginException(`No implementation found for method ${method} on channel ${this.name}`)
    const reader = new MessageReader(answer)
    if (reader.byte() === answers.result) return anything.read(reader)
    // Array elements are evaluated from left to right, so the three reads follow the order in
    // which `answerCall` writes them.
    const [code, message, details] = [anything.read(reader), anything.read(reader), anything.read(reader)]
    throw new ChannelError(String(code), message === undefined ? undefined : String(message), details)
  }

  /** A handler that fails with a MissingPluginException doesn't know the method. */
  setHandler(handler: ((method: string, argument: unknown) => unknown) | undefined): void {
    this.#messenger.setHandler(this.name, handler && (message => answerCall(handler, message)))
  }
}

async function answerCall(
  handler: (method: string, argument: unknown) => unknown,
  message: Uint8Array,
): Promise<Uint8Array | undefined> {
  const reader = new MessageReader(message)
  // Read outside the `try`: a malformed call rejects here and gets no failure answer.
  const [method, argument] = [text.read(reader), anything.read(reader)]
  const out = new MessageWriter()
  try {
    const result = await handler(method, argument)
    out.byte(answers.result)
    anything.write(out, result)
  } catch (error) {
    // No answer, so `invoke` on the other end throws a MissingPluginException of its own.
    if (error instanceof MissingPluginException) return undefined
    const isChannelError = error instanceof ChannelError
    out.byte(answers.failure)
    text.write(out, isChannelError ? error.code : 'error')
    anything.write(out, isChannelError ? error.message : String(error))
    anything.write(out, isChannelError ? error.details : undefined)
  }
  return out.result
}
