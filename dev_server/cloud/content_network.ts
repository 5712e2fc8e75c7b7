/*
 * Plays concerts as HLS in three steps: master playlist, media playlist, segments.
 * `concertAddress` makes the address with its token, `admit` checks that token or the cookie at
 * each step, and `fileOf` finds the track among the music servers. The signature in both comes
 * from the server that has the track.
 */
import { hlsPlaylist } from '../hls.ts'
import { bytes, missing, Refusal } from '../http/answers.ts'
import type { Incoming } from '../http/routes.ts'
import type { Cloud } from './cloud.ts'
import { openTo } from './guards.ts'

const type = 'application/vnd.apple.mpegurl'

/** The content network of the concert service: playlists guarded by a token in the address and by cookies. */
export const concertAddress = (cloud: Cloud, trackId: string) => {
  const server = cloud.musicServers.find(({ library }) => library.tracks.has(trackId))
  // The `=` signs within the token are escaped, so that it stays one query value; `searchParams`
  // undoes this in `admit`.
  const token = encodeURIComponent(`exp=${trackId}~hmac=${server?.signatureOf(trackId)}`)
  return `${cloud.addresses.https}/concerts/${encodeURIComponent(trackId)}/master.m3u8?hdnea=${token}`
}

function fileOf(cloud: Cloud, trackId = '') {
  const server = cloud.musicServers.find(({ library }) => library.tracks.has(trackId))
  if (!server) throw missing('such concert')
  const file = server.audioOf(trackId, 'cd')
  // A track without segments can't be played as HLS, so it is answered like an unknown one.
  if (!file.segments) throw missing('such concert')
  return { file, signature: server.signatureOf(trackId) }
}

/** The master playlist needs the token; what it leads to may show the cookie that came with it instead. */
function admit(request: Incoming, signature: string, withCookie: boolean): void {
  const token = request.url.searchParams.get('hdnea') ?? ''
  // One header holds all cookies, as in `concert=abc; region=eu`, so it is split before a whole
  // pair is compared.
  const cookies = String(request.headers.cookie ?? '').split(/;\s*/)
  if (token.endsWith(`~hmac=${signature}`)) return
  if (withCookie && cookies.includes(`concert=${signature}`)) return
  throw new Refusal(403, 'This address is not allowed to play')
}

export const contentNetworkRoutes = [
  openTo.anybody.get('/concerts/:id/master.m3u8', ({ home, params, request }) => {
    const { signature } = fileOf(home, params.id)
    // No cookie is accepted here, as this answer is what hands it out.
    admit(request, signature, false)
    const playlist = [
      '#EXTM3U',
      '#EXT-X-STREAM-INF:BANDWIDTH=320000,CODECS="fLaC"',
      'low/media.m3u8',
      '#EXT-X-STREAM-INF:BANDWIDTH=900000,CODECS="fLaC"',
      'high/media.m3u8',
      '',
    ].join('\n')
    // The addresses in the playlist are relative and carry no token, so the cookie is what lets
    // the player fetch them. Its path covers all variants and segments below `/concerts`.
    const cookies = [`concert=${signature}; Path=/concerts; HttpOnly`, 'region=eu; Path=/concerts']
    return bytes(type, playlist, { 'set-cookie': cookies })
  }),
  openTo.anybody.get('/concerts/:id/:variant/media.m3u8', ({ home, params, request }) => {
    const { file, signature } = fileOf(home, params.id)
    admit(request, signature, true)
    // Players take the address of the head as it stands, so it is a whole one.
    const folder = `${home.addresses.https}/concerts/${encodeURIComponent(params.id ?? '')}/${params.variant}`
    return bytes(
      type,
      hlsPlaylist(file, '', index => (index === 0 ? `${folder}/0.mp4` : `${index}.mp4`)),
    )
  }),
  openTo.anybody.get('/concerts/:id/:variant/:number.mp4', ({ home, params, request }) => {
    const { file, signature } = fileOf(home, params.id)
    admit(request, signature, true)
    // A number that is no index, such as `x` or one past the last, finds nothing and is answered
    // as missing. The variant isn't consulted: both lead to the same segments.
    const segment = file.segments?.[Number(params.number)]
    if (!segment) throw missing('such segment')
    // The end is exclusive: start 100 and size 50 give the bytes 100 to 149.
    return bytes('audio/mp4', file.bytes.subarray(segment.start, segment.start + segment.size))
  }),
]
