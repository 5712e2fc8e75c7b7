import type { IncomingMessage, ServerResponse } from 'node:http'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { SoundBytes } from './sound_bytes.ts'

/** Gives the page the bytes of what plays, so that it never sees where they come from. */
export class SoundRelay {
  readonly #served = new Map<string, SoundBytes>()

  /** Gives the page's address of these bytes. */
  offer(name: string, bytes: SoundBytes): string {
    this.#served.set(name, bytes)
    return `sound/${name}`
  }

  withdraw(name: string): void {
    this.#served.delete(name)
  }

  readonly serve = async (
    name: string,
    request: IncomingMessage,
    response: ServerResponse,
  ): Promise<void> => {
    const answer = await this.#served.get(name)?.answer(request.headers.range)
    if (!answer) {
      response.writeHead(404).end()
      return
    }
    response.writeHead(answer.status, {
      'cache-control': 'no-store',
      'content-type': 'application/octet-stream',
      ...Object.fromEntries(answer.headers),
    })
    if (!answer.body) {
      response.end()
      return
    }
    // The page leaves in the middle whenever it has enough.
    await pipeline(Readable.fromWeb(answer.body as never), response).catch(() => response.destroy())
  }
}
