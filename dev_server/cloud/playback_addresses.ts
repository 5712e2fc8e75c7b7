/*
 * Tells a phone where to fetch a track, after asking the music server whether it may play.
 */
import { z } from 'zod'
import { json, missing } from '../http/answers.ts'
import { concertAddress } from './content_network.ts'
import { openTo } from './guards.ts'

const request = z.object({
  mobileId: z.string(),
  trackId: z.string(),
  quality: z.enum(['lossy', 'lossyHigh', 'cd', 'original']),
  deviceTakeover: z.enum(['ask', 'allow']),
})

/** Where a track can be played from. The music server itself serves what begins with "api:". */
export const playbackAddressRoutes = [
  openTo.sessions.post('/2/lumo/:coreId/playbackuri', request, ({ home, params, body }) => {
    const server = home.musicServers.find(({ coreId }) => coreId === params.coreId)
    if (!server) throw missing('server of this id')
    const status = server.playbackStatusOf(body.trackId, body.deviceTakeover)
    // A refusal is an ordinary answer that carries the status and no addresses.
    if (status !== 'Success') return json({ status })
    const album = server.library.albums.get(server.library.tracks.get(body.trackId)?.albumId ?? '')
    // The album's service decides: concerts get an address from the content network, while
    // everything else, including a track without a known album, gets a path on the music server.
    const address =
      album?.service === 'Nugs'
        ? concertAddress(home, body.trackId)
        : `api:${server.playbackPathOf(body.trackId, body.quality)}`
    return json({ status, playbackUris: [address] })
  }),
]
