import { callApart } from '#platform/threads/call_apart.ts'
import { playlistTile, type TileLook, tintedTile } from '#src/library/images/tile_images.ts'

type Tile = Promise<Uint8Array | undefined>

const mostAtOnce = 4
let working = 0
const waiting: (() => void)[] = []

/** Each in a thread of its own: so many pixels would hold up everything else. */
async function inTurn<T>(work: () => Promise<T>): Promise<T> {
  if (working < mostAtOnce) working++
  else await new Promise<void>(resolve => waiting.push(resolve))
  try {
    return await work()
  } finally {
    const next = waiting.shift()
    if (next) next()
    else working--
  }
}

const inProgress = new Map<string, Tile>()

/** Pictures that the server doesn't have: tinted ones of genres, mixes and editorial playlists, and covers of playlists. */
export const CarTiles = {
  /** A JPEG of at most this size. Those who ask for the same one at once share the work. */
  tinted(look: TileLook, imageUri: string, size: number, load: () => Tile): Tile {
    const key = `${look} ${size} ${imageUri}`
    const known = inProgress.get(key)
    if (known) return known
    const make = async () => {
      try {
        const encoded = await load()
        return encoded && (await inTurn(() => callApart(tintedTile, encoded, look, size)))
      } finally {
        inProgress.delete(key)
      }
    }
    const tile = make()
    inProgress.set(key, tile)
    return tile
  },

  /** A PNG of up to four covers. */
  playlist: (covers: readonly Uint8Array[], size: number): Promise<Uint8Array> =>
    inTurn(() => callApart(playlistTile, covers, size)),
}
