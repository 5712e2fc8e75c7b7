/*
 * Tells phones how large downloads will be and which albums a smart download should fetch or give
 * up. Sizes are estimates: seconds of music times a fixed rate for the quality. The smart route
 * only proposes; what a phone really holds is recorded in `downloads` when its edits report it.
 */
import { z } from 'zod'
import { json, missing } from '../http/answers.ts'
import type { Track } from '../library/library.ts'
import { openTo } from './guards.ts'
import type { MusicServer } from './music_server.ts'
import { findPlaylist } from './playlists.ts'

/** Bytes a second, by quality: no file of the demo library is larger. */
const rates = { lossy: 60_000, lossyHigh: 65_000, cd: 130_000, original: 130_000 }
type Rates = typeof rates

/**
 * Checks own keys, so that inherited names such as 'toString' are refused like any unknown
 * quality.
 */
const rateOf = (quality: string | null) => {
  if (!quality || !Object.hasOwn(rates, quality)) throw missing('such quality')
  return rates[quality as keyof Rates]
}

/**
 * Whatever isn't a known album or a playlist is looked up as a track, and fails if it isn't one. A
 * playlist that isn't found gives an empty list instead.
 */
function tracksOf(server: MusicServer, type: string | undefined, id: string): Track[] {
  const { library } = server
  const album = type === 'album' ? library.albums.get(id) : undefined
  if (album) return library.tracksOf(album)
  if (type === 'playlist') {
    return (findPlaylist(server, id)?.items ?? []).flatMap(({ trackId }) => library.tracks.get(trackId) ?? [])
  }
  const track = library.tracks.get(id)
  if (!track) throw missing('such object')
  return [track]
}

const smart = z.looseObject({
  availableStorageBytes: z.number(),
  profileId: z.string(),
  downloadQuality: z.string(),
})

export const downloadRoutes = [
  openTo.phones.get('/download/:type/:id/info', ({ home, params: { type, id = '' }, query }) => {
    const rate = rateOf(query.get('quality'))
    return json({
      tracks: tracksOf(home, type, id).map(track => ({
        trackId: track.id,
        estimatedSizeBytes: track.seconds * rate,
      })),
    })
  }),
  openTo.phones.post(
    '/download/album/all/info',
    z.object({ albumIds: z.array(z.string()) }),
    ({ home, body }) => {
      // Unknown albums add nothing. The seconds are summed once and then multiplied for each
      // quality.
      const seconds = body.albumIds
        .flatMap(id => home.library.albums.get(id) ?? [])
        .reduce((sum, album) => sum + home.library.secondsOf(album), 0)
      return json(
        Object.fromEntries(Object.entries(rates).map(([quality, rate]) => [quality, seconds * rate])),
      )
    },
  ),
  openTo.phones.post('/download/library/estimatedsize', z.unknown(), () => json(rates)),
  openTo.phones.post('/download/smart', smart, ({ home, body }) => {
    const { downloads, library, userData } = home
    const rate = rateOf(body.downloadQuality)
    // Less than zero means that the phone wants space back. Smart downloads of this profile are
    // then given up one by one until that is reached: at -50 with three of 30 each, two go and 10
    // remain.
    let room = body.availableStorageBytes
    const download: { objectType: string; objectId: string }[] = []
    const remove: typeof download = []
    for (const { objectType, objectId, profileId, isSmart, bytes } of downloads.values()) {
      if (room >= 0) break
      if (!isSmart || profileId !== body.profileId) continue
      room += bytes
      remove.push({ objectType, objectId })
    }
    // Zero sorts before one, so favorites get the space first.
    const isLiked = (id: string) => (userData.isMarked('favorite', id, body.profileId) ? 0 : 1)
    const albums = [...library.albums.values()]
      .filter(({ id, service }) => !service && userData.isMarked('library', id, body.profileId))
      .sort((one, other) => isLiked(one.id) - isLiked(other.id))
    for (const album of albums) {
      const size = library.secondsOf(album) * rate
      // An album that is too large is skipped, not the end of the search, as a smaller one may
      // still fit. A round that removes something fetches nothing.
      if (size > room || download.length === 50 || downloads.has(album.id) || remove.length > 0) continue
      room -= size
      download.push({ objectType: 'album', objectId: album.id })
    }
    return json({ download, remove })
  }),
]
