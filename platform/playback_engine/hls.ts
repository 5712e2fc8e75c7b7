import { createDecipheriv } from 'node:crypto'
import { buffer } from 'node:stream/consumers'
import { clock, delay } from '#common/clock.ts'
import { afterTunnel, type EngineHttp, flowing } from './engine_http.ts'
import { MediaFailure } from './media_failure.ts'

/** Milliseconds from one reading of a playlist to the next, whatever it says. */
const shortestWait = 500

interface ByteRange {
  start: number
  size: number
}

interface Segment {
  sequence: number
  address: string
  range: ByteRange | undefined
  /** What stands before the segments and is needed to understand them. */
  map: { address: string; range: ByteRange | undefined } | undefined
  key: { address: string; iv: Buffer | undefined } | undefined
}

interface Playlist {
  segments: Segment[]
  /** In seconds. */
  longest: number
  isComplete: boolean
  /** What the server wants to see with each request. */
  cookies: string | undefined
  token: string | undefined
}

/** Attributes of a tag: NAME=value or NAME="value". */
const attribute = (line: string, name: string): string | undefined => {
  const [, quoted, plain] = new RegExp(`[:,]${name}=(?:"([^"]*)"|([^,]*))`).exec(line) ?? []
  return quoted ?? plain
}

/** Where a size without a start goes on from. */
function rangeOf(text: string | undefined, goesOnAt: number): ByteRange | undefined {
  const [size, start] = text?.split('@').map(Number) ?? []
  return size === undefined ? undefined : { size, start: start ?? goesOnAt }
}

/** `base` is where the playlist came from, if it came from anywhere. */
function readPlaylist(text: string, base?: string): Playlist {
  const playlist: Playlist = {
    segments: [],
    longest: 10,
    isComplete: false,
    cookies: undefined,
    token: undefined,
  }
  const absolute = (address: string) => (base && URL.parse(address, base)?.href) || address
  let sequence = 0
  let range: string | undefined
  let lastEnd = 0
  let map: Segment['map']
  let key: Segment['key']
  for (const line of text.split(/\r?\n/).map(line => line.trim())) {
    const [tag = ''] = line.split(':', 1)
    const value = line.slice(tag.length + 1)
    const uri = attribute(line, 'URI')
    if (tag === '#EXT-X-SESSION-COOKIES') playlist.cookies = value
    else if (tag === '#EXT-X-HDNEA') playlist.token = value
    else if (tag === '#EXT-X-TARGETDURATION') playlist.longest = Number(value) || 0
    else if (tag === '#EXT-X-MEDIA-SEQUENCE') sequence = Number(value)
    else if (tag === '#EXT-X-ENDLIST') playlist.isComplete = true
    else if (tag === '#EXT-X-BYTERANGE') range = value
    else if (tag === '#EXT-X-MAP' && uri) {
      map = { address: absolute(uri), range: rangeOf(attribute(line, 'BYTERANGE'), 0) }
    } else if (tag === '#EXT-X-KEY') {
      const method = attribute(line, 'METHOD')
      if (method !== 'NONE' && method !== 'AES-128') {
        throw new MediaFailure('stoppedMissingCodec', 'hls', `Segments locked by ${method}`)
      }
      const iv = attribute(line, 'IV')?.replace(/^0x/i, '').padStart(32, '0')
      key =
        method === 'NONE' || !uri
          ? undefined
          : { address: absolute(uri), iv: iv === undefined ? undefined : Buffer.from(iv, 'hex') }
    } else if (line && !line.startsWith('#')) {
      const own = rangeOf(range, lastEnd)
      if (own) lastEnd = own.start + own.size
      playlist.segments.push({ sequence: sequence++, address: absolute(line), range: own, map, key })
      range = undefined
    }
  }
  return playlist
}

/** The address of the best of several versions; none when this is no list of versions. */
export function bestVariant(text: string, base: string): string | undefined {
  let best: { bandwidth: number; address: string } | undefined
  const lines = text.split(/\r?\n/).map(line => line.trim())
  lines.forEach((line, index) => {
    if (!line.startsWith('#EXT-X-STREAM-INF')) return
    const bandwidth = Number(attribute(line, 'BANDWIDTH') ?? 0)
    const address = URL.parse(lines[index + 1] ?? '', base)?.href
    if (address && (!best || bandwidth > best.bandwidth)) best = { bandwidth, address }
  })
  return best?.address
}

/** Lists of segments have tags that plain lists of addresses don't have. */
export const isSegmented = (text: string): boolean => text.includes('#EXT-X-')

/** The first address in a plain list. */
export function firstListed(text: string, base: string): string | undefined {
  const lines = text.split(/\r?\n/).map(line => line.trim())
  const first = lines.find(line => line && !line.startsWith('#'))
  return first && URL.parse(first, base)?.href
}

/** All segments of a playlist, one after the other, as one file. One that is still being written is read again. */
export async function* hlsChunks(
  http: EngineHttp,
  text: string,
  signal: AbortSignal,
  address?: string,
  firstPatience?: number,
): AsyncGenerator<Uint8Array> {
  let playlist = readPlaylist(text, address)
  const { cookies, token } = playlist
  const fetchNow = async (part: string, range: ByteRange | undefined, patience: number | undefined) => {
    const query = token && !part.includes('hdnea=') ? `${part.includes('?') ? '&' : '?'}${token}` : ''
    const headers = {
      ...(cookies && { cookie: cookies }),
      ...(range && { range: `bytes=${range.start}-${range.start + range.size - 1}` }),
    }
    const answer = await http.get(part + query, signal, headers, patience)
    const bytes = await buffer(flowing(answer.body))
    // Some servers don't know ranges and give everything.
    return range && answer.status !== 206 ? bytes.subarray(range.start, range.start + range.size) : bytes
  }
  let hasBegun = false
  /** Where nothing has come yet, nobody waits for the end of a tunnel. */
  const orLater = <T>(ask: (patience?: number) => Promise<T>) =>
    hasBegun ? afterTunnel(ask, signal) : ask(firstPatience)
  const fetchPart = (part: string, range: ByteRange | undefined) =>
    orLater(patience => fetchNow(part, range, patience))
  const keys = new Map<string, Uint8Array>()
  let sent = -1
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
        yield await fetchPart(map.address, map.range)
      }
      const bytes = await fetchPart(own, range).catch(error => {
        // A station has done away with what an old list names, as after a tunnel.
        const isGone = !isLast && clock.elapsed() > readAgainAt && /^HTTP 4/.test(error.code)
        if (!isGone) throw error
      })
      if (!bytes) continue
      hasBegun = true
      if (!key) {
        yield bytes
        continue
      }
      const secret = keys.get(key.address) ?? (await fetchPart(key.address, undefined))
      keys.set(key.address, secret)
      yield unlocked(bytes, secret, key.iv ?? sequenceAsIv(sequence))
    }
    if (isLast) return
    await delay(Math.max(0, readAgainAt - clock.elapsed()), signal)
    playlist = readPlaylist(await orLater(patience => http.text(address, signal, patience)), address)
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
