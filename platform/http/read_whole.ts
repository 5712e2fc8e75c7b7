import type { Readable } from 'node:stream'
import { HttpProtocolFailure } from './failures.ts'

/** No answer that is kept in memory is nearly as long; without an end a server could fill it. */
const longestAnswer = 128 * 2 ** 20

/** What comes of a body that is kept in memory; fails when it becomes too long. */
export async function* limitedBody(body: Readable): AsyncGenerator<Uint8Array> {
  let length = 0
  for await (const chunk of body as AsyncIterable<Uint8Array>) {
    length += chunk.length
    if (length > longestAnswer) throw new HttpProtocolFailure('The answer is too long')
    yield chunk
  }
}

/** All of a body. `onProgress` is called whenever some of it arrives. */
export async function readWhole(body: Readable, onProgress?: () => void): Promise<Uint8Array> {
  const chunks: Uint8Array[] = []
  for await (const chunk of limitedBody(body)) {
    chunks.push(chunk)
    onProgress?.()
  }
  return chunks.length === 1 ? (chunks[0] as Uint8Array) : Buffer.concat(chunks)
}
