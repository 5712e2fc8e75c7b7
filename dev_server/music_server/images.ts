/*
 * Serves covers, portraits and patterns as JPEG in the size that the address asks for. The route
 * works out the measures and the look, then `Pictures` hands out a painting it still has or starts
 * a new one.
 */
import { bytes, missing } from '../http/answers.ts'
import type { CoverWords } from '../library/lettering.ts'
import { type PictureKind, paint } from '../library/pictures.ts'
import { openTo } from './guards.ts'

const largestSide = 2048
const mostPictures = 400

/** Painted once a size; the oldest go when there are too many. */
export class Pictures {
  /**
   * Holds promises, not finished pictures, so requests that come while one is being painted share
   * the work.
   */
  readonly #pictures = new Map<string, Promise<Buffer>>()

  get(
    id: string,
    kind: PictureKind,
    width: number,
    height: number,
    place?: number,
    words?: CoverWords,
  ): Promise<Buffer> {
    const key = `${id}/${width}/${height}`
    const picture = this.#pictures.get(key) ?? paint(id, kind, width, height, place, words)
    // Taken out and put back at the end, so the first key is the one unasked for longest.
    this.#pictures.delete(key)
    this.#pictures.set(key, picture)
    const [oldest] = this.#pictures.keys()
    if (this.#pictures.size > mostPictures && oldest) this.#pictures.delete(oldest)
    return picture
  }
}

export const imageRoutes = [
  openTo.players.get('/images/:kind/:id/:size', async ({ home, params: { kind, id = '', size = '' } }) => {
    // "512", or shape and longer side as in "4by3_1024".
    const [, across = 1, up = 1, longer] = /^(?:(\d{1,2})by(\d{1,2})_)?(\d{1,4})$/.exec(size) ?? []
    const side = Math.min(Number(longer), largestSide)
    // Written as a negation to catch NaN too, which `side` is when the size didn't match.
    if (!(side > 0 && Number(across) > 0 && Number(up) > 0)) throw missing('picture of this size')
    const ratio = Number(across) / Number(up)
    // `4by3_1024` gives 1024 by 768. Very thin shapes could round to 0, hence the least of 1.
    const width = Math.max(1, Math.round(ratio >= 1 ? side : side * ratio))
    const height = Math.max(1, Math.round(ratio >= 1 ? side / ratio : side))
    const artist = home.library.artists.get(id)
    if (kind === 'artist' && !artist) throw missing('picture of this artist')
    const album = home.library.albums.get(id)
    if (kind === 'album' && !album) throw missing('cover of this album')
    const isPerson = kind === 'profile' || (artist !== undefined && !artist.group)
    const look: PictureKind = isPerson ? 'person' : artist ? 'group' : album ? 'cover' : 'pattern'
    const place = album?.place ?? artist?.place
    const words = album && { title: album.title, artist: album.artistText.split(' / ')[0] ?? '' }
    const picture = await home.pictures.get(id, look, width, height, place, words)
    return bytes('image/jpeg', picture, { 'cache-control': 'max-age=604800' })
  }),
]
