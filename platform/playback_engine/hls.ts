import { createDecipheriv } from 'node:crypto'
import { buffer } from 'node:stream/consumers'
import { clock, delay } from '#common/clock.ts'
import type { HttpClientAnswer } from '../http/http_client.ts'
import { afterTunnel } from './after_tunnel.ts'
import type { EngineHttp } from './engine_http.ts'
import { gathered } from './formats/playable.ts'
import { type ByteRange, bestVariant, type Playlist, readPlaylist, type Segment } from './playlist.ts'

/** Milliseconds from one reading of a playlist to the next, whatever it says. */
const shortestWait = 500

/** A playlist's text, and where it came from, if it came from anywhere. */
export interface PlaylistSource {
  readonly text: string
  readonly address?: string
}

export const isPlaylist = (answer: HttpClientAnswer, address: string): boolean =>
  /mpegurl/i.test(answer.header('content-type') ?? '') || /\.m3u8?(\?|$)/.test(address)

/** The list of segments, where a list names one for each quality. */
export async function withSegments(
  http: EngineHttp,
  list: Required<PlaylistSource>,
  signal: AbortSignal,
): Promise<PlaylistSource> {
  const variant = bestVariant(list.text, list.address)
  return variant ? { text: await http.text(variant, signal), address: variant } : list
}

/**
 * All segments of a playlist, or only those after `last`, one after the other, as one file. A playlist that is still being
 * written is read again.
 */
export async function* hlsChunks(
  http: EngineHttp,
  { text, address }: PlaylistSource,
  signal: AbortSignal,
  { last, onSegment = () => {} }: { last?: Segment; onSegment?: () => void } = {},
): AsyncGenerator<Uint8Array> {
  let playlist = readPlaylist(text, address)
  const { cookies, token } = playlist
  let hasBegun = last !== undefined
  /** Where nothing has come yet, nobody waits for the end of a tunnel. */
  const orLater = <T>(ask: () => Promise<T>) => (hasBegun ? afterTunnel(ask, signal) : ask())
  const begin = async (part: string, range: ByteRange | undefined) => {
    const query = token && !part.includes('hdnea=') ? `${part.includes('?') ? '&' : '?'}${token}` : ''
    const wanted = { address: part + query, headers: cookies ? { cookie: cookies } : undefined, ...range }
    return http.bytes(wanted, await orLater(() => http.get(wanted, signal)), signal)
  }
  const keys = new Map<string, Uint8Array>()
  let sent = last?.sequence ?? -1
  let lastMap: string | undefined
  for (;;) {
    const readAgainAt = clock.elapsed() + Math.max((playlist.longest * 1000) / 2, shortestWait)
    const isLast = playlist.isComplete || !address
    if (countsAnew(playlist, sent)) sent = -1
    for (const { sequence, address: own, range, map, key } of playlist.segments) {
      if (sequence <= sent) continue
      sent = sequence
      if (map && JSON.stringify(map) !== lastMap) {
        lastMap = JSON.stringify(map)
        yield* await begin(map.address, map.range)
      }
      const segment = await begin(own, range).catch(error => {
        // A station has done away with what an old list names, as after a tunnel.
        const isGone = !isLast && clock.elapsed() > readAgainAt && /^HTTP 4/.test(error.code)
        if (!isGone) throw error
      })
      if (!segment) continue
      hasBegun = true
      onSegment()
      if (!key) {
        yield* gathered(segment)
        continue
      }
      const secret = keys.get(key.address) ?? (await buffer(await begin(key.address, undefined)))
      keys.set(key.address, secret)
      yield unlocked(await buffer(segment), secret, key.iv ?? sequenceAsIv(sequence))
    }
    if (isLast) return
    await delay(Math.max(0, readAgainAt - clock.elapsed()), signal)
    playlist = readPlaylist(await orLater(() => http.text(address, signal)), address)
  }
}

/** As after a restart of the station. A list that is only a little behind came from a slower server. */
function countsAnew({ segments }: Playlist, sent: number): boolean {
  const last = segments.at(-1)
  return last !== undefined && last.sequence < sent - segments.length
}

function unlocked(bytes: Uint8Array, secret: Uint8Array, iv: Buffer): Buffer {
  const decipher = createDecipheriv('aes-128-cbc', secret, iv)
  return Buffer.concat([decipher.update(bytes), decipher.final()])
}

function sequenceAsIv(sequence: number): Buffer {
  const iv = Buffer.alloc(16)
  iv.writeUInt32BE(sequence, 12)
  return iv
}
