import { z } from 'zod'
import { clock } from '#common/clock.ts'
import { json, nothing } from '../http/answers.ts'
import { idOf } from '../library/library.ts'
import { openTo } from './guards.ts'
import { imageUri } from './metadata.ts'
import type { MusicServer } from './music_server.ts'

const session = z.looseObject({ zoneId: z.string(), updatedAt: z.string(), startedAt: z.string().nullish() })
type Session = z.infer<typeof session>

const startOf = ({ startedAt, updatedAt }: Session) => Date.parse(startedAt ?? updatedAt)

/** What was last played where, so that it can go on somewhere else. */
export class ContinueListening {
  /** Of each profile by zone; the living room has stopped in the middle of an album. */
  readonly #sessions = new Map<string, Map<string, Session>>()

  of(server: MusicServer, profileId: string): Map<string, Session> {
    let sessions = this.#sessions.get(profileId)
    if (!sessions) {
      sessions = new Map([['zone-living-room', livingRoom(server)]])
      this.#sessions.set(profileId, sessions)
    }
    return sessions
  }
}

function livingRoom({ library }: MusicServer): Session {
  const album = library.albums.get(idOf.album('after-the-last-tram'))
  if (!album) throw new Error('The demo library has lost an album')
  const time = (ago: number) => new Date(clock.now() - ago * 60_000).toISOString()
  return {
    zoneId: 'zone-living-room',
    zoneName: 'Living Room',
    state: 'paused',
    kind: 'tracks',
    trackIds: library.tracksOf(album).map(({ id }) => id),
    index: 2,
    seekSeconds: 41,
    title: album.title,
    subtitle: album.artistText,
    imageKeys: [imageUri.album(album.id)],
    updatedAt: time(25),
    startedAt: time(50),
    albumId: album.id,
    artists: album.artistIds.map(id => ({
      name: library.artists.get(id)?.name ?? '',
      imageKey: imageUri.artist(id),
    })),
    lineArtists: [album.artistText],
    playedCount: 2,
    shuffle: false,
    loop: 'off',
    standsFor: 'album',
  }
}

const ofProfile = z.looseObject({ profileId: z.string() })

export const continueListeningRoutes = [
  openTo.phones.post(
    '/continue_listening/select',
    ofProfile.extend({ zoneId: z.string(), offersOwn: z.boolean().optional() }),
    ({ home, body }) => {
      const offered = [...home.continueListening.of(home, body.profileId).values()]
        .filter(({ zoneId }) => body.offersOwn || zoneId !== body.zoneId)
        .sort((one, other) => Date.parse(other.updatedAt) - Date.parse(one.updatedAt))
      return json({ session: offered[0] ?? null })
    },
  ),
  openTo.phones.post('/continue_listening/report', ofProfile.extend({ session }), ({ home, body }) => {
    home.continueListening.of(home, body.profileId).set(body.session.zoneId, body.session)
    return nothing(204)
  }),
  openTo.phones.post(
    '/continue_listening/dismiss',
    ofProfile.extend({ zoneId: z.string(), startedAt: z.string() }),
    ({ home, body }) => {
      const sessions = home.continueListening.of(home, body.profileId)
      const found = sessions.get(body.zoneId)
      if (found && startOf(found) === Date.parse(body.startedAt)) sessions.delete(body.zoneId)
      return nothing(204)
    },
  ),
]
