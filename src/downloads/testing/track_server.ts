import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'

/** What may be wrong with a transfer. */
export type Trouble = 'cut' | 'too long' | 'too short' | 'unknown packet' | 'no packets' | 'refused'

export const packet = (type: string, content: string | Uint8Array = '', claimed?: number): Buffer => {
  const payload = Buffer.from(content as string)
  const head = Buffer.alloc(8, type, 'latin1')
  head.writeUInt32BE(claimed ?? payload.length, 4)
  return Buffer.concat([head, payload])
}

/** What a track's file must be. A symphony is larger than the store of a phone with few downloads. */
export const contentOf = (trackId: string): Buffer =>
  Buffer.alloc(trackId.startsWith('symphony') ? 8_000_000 : 60_000 + trackId.length * 1000, `${trackId} `)

const metadata = JSON.stringify({
  mime_type: 'audio/flac',
  track_format: { format: 'Flac', sample_rate: 44_100, bits_per_sample: 16, channels: 2 },
  track_format_original: { format: 'Alac' },
})

/** A music server that has nothing but albums to download, and gives each track in a few pieces. */
export class TrackServer {
  readonly albums: Record<string, readonly string[]>
  /** Tracks whose transfer has begun, in this order. */
  readonly transfers: string[] = []
  /** However they ended. */
  endedTransfers = 0
  /** For the next transfers, one each. */
  readonly troubles: (Trouble | undefined)[] = []
  /** Milliseconds between the pieces. */
  pause = 0
  readonly #server = createServer((request, response) => {
    request.resume()
    void this.#answer(new URL(request.url ?? '', 'http://server'), response).catch(() => response.destroy())
  })

  constructor(albums: Record<string, readonly string[]>) {
    this.albums = albums
  }

  async start(): Promise<string> {
    await new Promise<void>(resolve => this.#server.listen(0, '127.0.0.1', resolve))
    return `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}/`
  }

  close(): void {
    this.#server.closeAllConnections()
    this.#server.close()
  }

  async #answer({ pathname }: URL, response: ServerResponse): Promise<void> {
    const json = (value: object) => {
      response.setHeader('content-type', 'application/json')
      response.end(JSON.stringify(value))
    }
    const [, first, second = '', third] = decodeURIComponent(pathname).split('/')
    if (first === 'albums') return json({ tracks: this.albums[second]?.map(trackId => ({ trackId })) ?? [] })
    // No size that the server gives is to be relied on.
    if (first === 'download') {
      const tracks = this.albums[third ?? ''] ?? []
      return json({ tracks: tracks.map((trackId, index) => ({ trackId, estimatedSizeBytes: index * 7 })) })
    }
    if (first === 'playback' && second === 'info') return json({ playbackTrackId: third })
    if (first === 'playback') return this.#transfer(second, response)
    response.statusCode = 500
    response.end()
  }

  async #transfer(trackId: string, response: ServerResponse): Promise<void> {
    this.transfers.push(trackId)
    response.once('close', () => this.endedTransfers++)
    const trouble = this.troubles.shift()
    if (trouble === 'refused') response.statusCode = 403
    response.setHeader('content-type', trouble === 'no packets' ? 'audio/flac' : 'tarn/etdp')
    const content = contentOf(trackId)
    response.write(packet('meta', metadata))
    const size = Math.ceil(content.length / 5)
    for (let at = 0; at < content.length; at += size) {
      const piece = content.subarray(at, at + size)
      if (trouble === 'cut' && at > 0) {
        response.write(packet('data', piece).subarray(0, 1000), () => response.destroy())
        return
      }
      const lie = { 'too long': 0xffff_ffff, 'too short': piece.length - 100 }[trouble as string]
      response.write(packet('data', piece, lie))
      if (this.pause > 0) await wait(this.pause)
    }
    if (trouble === 'unknown packet') response.write(packet('what', 'ever'))
    response.end(packet('end '))
  }
}
