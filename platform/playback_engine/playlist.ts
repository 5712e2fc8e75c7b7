import { MediaFailure } from './media_failure.ts'

export interface ByteRange {
  start: number
  end: number
}

interface Segment {
  sequence: number
  /** In seconds, from the playlist's first one on. */
  begin: number
  end: number
  address: string
  range: ByteRange | undefined
  /** What stands before the segments and is needed to understand them. */
  map: { address: string; range: ByteRange | undefined } | undefined
  key: { address: string; iv: Buffer | undefined } | undefined
}

export interface Playlist {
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
  return size === undefined ? undefined : { start: start ?? goesOnAt, end: (start ?? goesOnAt) + size }
}

/** `base` is where the playlist came from, if it came from anywhere. */
export function readPlaylist(text: string, base?: string): Playlist {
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
  let begin = 0
  let seconds = 0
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
    else if (tag === '#EXTINF') seconds = Number.parseFloat(value) || 0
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
      if (own) lastEnd = own.end
      const end = begin + seconds
      playlist.segments.push({ sequence, begin, end, address: absolute(line), range: own, map, key })
      sequence++
      begin = end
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
