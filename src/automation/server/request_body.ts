import type { IncomingMessage } from 'node:http'
import { TimeoutError, withTimeout } from '#common/clock.ts'
import { badRequest, Refusal } from './route.ts'

const mostBytes = 65_536
const patience = 5000

// The rest isn't read: the connection has no use any more.
const refuse = (status: number, error: string) =>
  new Refusal(status, error, undefined, { connection: 'close' })

/** The body as text. Rejects with a `Refusal` when it is too long, too slow, or no text. */
export async function readRequestBody(request: IncomingMessage): Promise<string> {
  if (Number(request.headers['content-length'] ?? 0) > mostBytes) throw refuse(413, 'PayloadTooLarge')
  try {
    const bytes = await withTimeout(collect(request), patience)
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch (error) {
    if (error instanceof TimeoutError) throw refuse(408, 'RequestTimeout')
    throw error instanceof TypeError ? badRequest('the body is not UTF-8') : error
  }
}

async function collect(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = []
  let size = 0
  // Whoever sends too much still gets an answer.
  for await (const chunk of request.iterator({ destroyOnReturn: false })) {
    size += chunk.length
    if (size > mostBytes) throw refuse(413, 'PayloadTooLarge')
    chunks.push(chunk)
  }
  return Buffer.concat(chunks)
}
