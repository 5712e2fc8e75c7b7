import type { IncomingMessage, ServerResponse } from 'node:http'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { soundFrom } from './formats/sound_from.ts'
import type { SoundBytes, SoundFrom } from './sound_bytes.ts'

interface Served {
  readonly bytes: SoundBytes
  /** What the page has read last from some place on. */
  from?: { readonly path: string; readonly sound: Promise<SoundFrom | undefined> }
}

/** Gives the page the bytes of what plays, so that it never sees where they come from. */
export class SoundRelay {
  readonly #served = new Map<string, Served>()

  /** Gives the page's address of these bytes. */
  offer(name: string, bytes: SoundBytes): string {
    this.#served.set(name, { bytes })
    return `sound/${name}`
  }

  withdraw(name: string): void {
    this.#served.delete(name)
  }

  /** A path is a name and, where not the beginning is wanted, a time in milliseconds and the number of the reading. */
  readonly serve = async (
    path: string,
    request: IncomingMessage,
    response: ServerResponse,
  ): Promise<void> => {
    const [name = '', milliseconds] = path.split('/')
    const served = this.#served.get(name)
    const from = served && milliseconds && (await findFrom(served, path, Number(milliseconds) / 1000))
    const answer = await (from || served)?.bytes.answer(request.headers.range).catch(error => {
      // What is over wakes those who still wait for more of it, as a newer page does with the one that has left.
      if (this.#served.get(name) === served && !response.destroyed) throw error
    })
    if (!answer) {
      response.writeHead(404).end()
      return
    }
    response.writeHead(answer.status, {
      'cache-control': 'no-store',
      'content-type': 'application/octet-stream',
      ...Object.fromEntries(answer.headers),
      ...(from && { [from.isGuessed ? 'begins-about' : 'begins-at']: from.begin }),
    })
    if (!answer.body) {
      response.end()
      return
    }
    const body = Readable.fromWeb(answer.body as never)
    // The page leaves in the middle whenever it has enough, or before a far place has begun to come.
    await pipeline(body, response).catch(() => {
      body.destroy()
      response.destroy()
    })
  }
}

/** The same for each call of one reading: some browsers look into the beginning, and then read all of it. */
function findFrom(served: Served, path: string, seconds: number): Promise<SoundFrom | undefined> {
  if (served.from?.path !== path) served.from = { path, sound: soundFrom(served.bytes, seconds) }
  return served.from.sound
}
