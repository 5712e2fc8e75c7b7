import { createDecipheriv } from 'node:crypto'
import { buffer } from 'node:stream/consumers'
import { clock, delay } from '#common/clock.ts'
import { afterTunnel } from './after_tunnel.ts'
import { gathered } from './chunks.ts'
import type { Coming, EngineHttp } from './engine_http.ts'
import { patience } from './patience.ts'
import { type ByteRange, bestVariant, type Playlist, readPlaylist } from './playlist.ts'

/** Milliseconds from one reading of a playlist to the next, whatever it says. */
const shortestWait = 500

/** A playlist's text, and where it came from, if it came from anywhere. */
export interface PlaylistSource {
  readonly text: string
  readonly address?: string
}

export const isPlaylist = ({ head }: Coming, address: string): boolean =>
  /mpegurl/i.test(head.header('content-type') ?? '') || /\.m3u8?(\?|$)/.test(address)

/** The list of segments, where a list names one for each quality. */
export async function withSegments(
  http: EngineHttp,
  list: Required<PlaylistSource>,
  signal: AbortSignal,
): Promise<PlaylistSource> {
  const variant = bestVariant(list.text, list.address)
  return variant ? { text: await http.text(variant, signal), address: variant } : list
}

interface Reading {
  /** Only what comes after the one of this number is wanted. */
  readonly after?: number
  /** Called before each one. */
  onSegment?(sequence: number): void
  /** All from this one on, where it is here already. */
  restFrom?(sequence: number): AsyncIterable<Uint8Array> | undefined
}

/**
 * The segments of a playlist, one after the other, as one file. A playlist that is still being written is read again.
 */
export async function* hlsChunks(
  http: EngineHttp,
  { text, address }: PlaylistSource,
  signal: AbortSignal,
  { after, onSegment, restFrom }: Reading = {},
): AsyncGenerator<Uint8Array> {
  let playlist = readPlaylist(text, address)
  const { cookies, token } = playlist
  /** Where nothing has come yet, nobody waits for the end of a tunnel. */
  let isKnown = after !== undefined
  let isHeard = after !== undefined
  const begin = async (part: string, range: ByteRange | undefined) => {
    const query = token && !part.includes('hdnea=') ? `${part.includes('?') ? '&' : '?'}${token}` : ''
    const wanted = { address: part + query, headers: cookies ? { cookie: cookies } : undefined, ...range }
    const first = await (isKnown ? http.getAgain(wanted, signal) : http.get(wanted, signal))
    isKnown = true
    return http.bytes(wanted, first, signal)
  }
  const keys = new Map<string, Uint8Array>()
  let sent = after ?? -1
  let lastMap: string | undefined
  for (;;) {
    const readAgainAt = clock.elapsed() + Math.max((playlist.longest * 1000) / 2, shortestWait)
    const isLast = playlist.isComplete || !address
    if (countsAnew(playlist, sent)) sent = -1
    const newest = playlist.segments.at(-1)?.sequence
    for (const { sequence, address: own, range, map, key } of playlist.segments) {
      if (sequence <= sent) continue
      onSegment?.(sequence)
      const rest = restFrom?.(sequence)
      if (rest) return yield* rest
      sent = sequence
      if (map && JSON.stringify(map) !== lastMap) {
        lastMap = JSON.stringify(map)
        yield* await begin(map.address, map.range)
      }
      const segment = await begin(own, range).catch(error => {
        // A station has done away with what an old list names, as after a tunnel. One that refuses the newest, too, may
        // want to be tuned in to again.
        const isOld = sequence !== newest || clock.elapsed() > readAgainAt
        const isGone = isHeard && !isLast && isOld && /^HTTP 4/.test(error.code)
        if (!isGone) throw error
      })
      if (!segment) continue
      isHeard = true
      if (!key) {
        yield* withoutTag(gathered(segment))
        continue
      }
      // All of it before its key: a server may take one call at a time.
      const bytes = await buffer(segment)
      const secret = keys.get(key.address) ?? (await buffer(await begin(key.address, undefined)))
      keys.set(key.address, secret)
      yield* withoutTag([unlocked(bytes, secret, key.iv ?? sequenceAsIv(sequence))])
    }
    if (isLast) return
    await delay(Math.max(0, readAgainAt - clock.elapsed()), signal)
    const readAgain = () => http.text(address, signal, patience.secondCall)
    playlist = readPlaylist(await afterTunnel(readAgain, signal), address)
  }
}

/** Before plain AAC stands a tag that tells the segment's time: in the middle of a sound, nobody reads on behind it. */
async function* withoutTag(
  pieces: AsyncIterable<Uint8Array> | Iterable<Uint8Array>,
): AsyncGenerator<Uint8Array> {
  let left: number | undefined
  for await (const piece of pieces) {
    left ??= tagSize(piece)
    const skipped = Math.min(left, piece.length)
    left -= skipped
    yield piece.subarray(skipped)
  }
}

function tagSize(piece: Uint8Array): number {
  if (Buffer.from(piece.subarray(0, 3)).toString('latin1') !== 'ID3') return 0
  return 10 + piece.subarray(6, 10).reduce((size, byte) => size * 128 + byte, 0)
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
