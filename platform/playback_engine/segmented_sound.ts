import { begun } from './chunks.ts'
import type { EngineHttp } from './engine_http.ts'
import { hlsChunks, type PlaylistSource } from './hls.ts'
import type { IncomingSound } from './incoming_bytes.ts'
import { readPlaylist } from './playlist.ts'
import { everythingFrom, type SoundBytes } from './sound_bytes.ts'

/** A track in segments. A late place is heard from its own segment on, whatever of those before it has come. */
export async function segmentedSound(
  http: EngineHttp,
  list: PlaylistSource,
  signal: AbortSignal,
): Promise<IncomingSound> {
  const { segments } = readPlaylist(list.text, list.address)
  /** Where the segments begin that have come, in bytes, by their numbers. */
  const places = new Map<number, number>()
  let size = 0
  const onSegment = (sequence: number) => void places.set(sequence, size)
  const all = hlsChunks(http, list, signal, { onSegment })
  const counted = async function* () {
    for await (const chunk of all) {
      yield chunk
      size += chunk.length
    }
  }
  return {
    chunks: await begun(counted()),
    size: undefined,
    part: () => (places.size - 1) / segments.length,
    later: seconds => {
      const number = segments.findIndex(({ end }) => seconds < end)
      const [last, segment] = [segments[number - 1], segments[number]]
      // Without a map, what a file begins with stands in its first range alone.
      const isHeadless = segment?.range && !segment.map
      // What comes next is here soon.
      if (!last || !segment || places.has(last.sequence) || isHeadless) return undefined
      const chunks = (here: SoundBytes, leaving: AbortSignal) => {
        const restFrom = (sequence: number) => {
          const place = places.get(sequence)
          // The first one needs the file's head before it.
          return place === undefined || sequence === segment.sequence
            ? undefined
            : everythingFrom(here, place)
        }
        return hlsChunks(http, list, AbortSignal.any([signal, leaving]), { after: last.sequence, restFrom })
      }
      return { begin: segment.begin, chunks }
    },
  }
}
