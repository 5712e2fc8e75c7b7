/*
 * Remembers for each profile what was last played in each zone and offers the latest of it to
 * phones, so that they can take it over. Phones report sessions, which replace the previous one of
 * their zone, and may dismiss one; after either, the user's phones are told that something
 * changed. Whether a report continues the earlier listening decides if its start time and its
 * dismissal carry over. The state lives in memory and begins for each profile with a made-up
 * living room session.
 */
import { z } from 'zod'
import { clock } from '#common/clock.ts'
import { json, nothing } from '../http/answers.ts'
import { idOf } from '../library/library.ts'
import { openTo } from './guards.ts'
import { imageUri } from './metadata.ts'
import type { MusicServer } from './music_server.ts'

const session = z.looseObject({
  zoneId: z.string(),
  trackIds: z.array(z.string()),
  index: z.int(),
  title: z.string().nullish(),
  radioSeed: z.object({ type: z.string(), objectId: z.string() }).nullish(),
  updatedAt: z.string(),
  startedAt: z.string().nullish(),
  albumId: z.string().nullish(),
  lineArtists: z.array(z.string()),
  radioArtist: z.string().nullish(),
})
type Session = z.infer<typeof session>

/**
 * Compared as milliseconds, so two spellings of the same moment are equal. A session without a
 * start counts from its last update.
 */
const startOf = ({ startedAt, updatedAt }: Session) => Date.parse(startedAt ?? updatedAt)

/**
 * With a radio on either side the seeds decide, and a radio never continues a plain queue.
 * Otherwise the track now playing must occur in the earlier queue at or after the earlier
 * position: with a, b, c, d at index 2, going on with c or d is the same listening, going back to
 * a is a new one.
 */
function isSameListening(session: Session, before: Session): boolean {
  const [one, other] = [session.radioSeed, before.radioSeed]
  if (one || other) return one?.type === other?.type && one?.objectId === other?.objectId
  return before.trackIds.includes(session.trackIds[session.index] ?? '', before.index)
}

/** What was last played where, so that it can go on somewhere else. */
export class ContinueListening {
  /** Of each profile by zone; the living room has stopped in the middle of an album. */
  readonly #sessions = new Map<string, Map<string, Session>>()
  /** They aren't offered any more, however long they go on. */
  readonly #dismissed = new WeakSet<Session>()

  /**
   * Creates a profile's zones on first use. The living room's times therefore count back from that
   * moment, not from the start of the server.
   */
  #of(server: MusicServer, profileId: string): Map<string, Session> {
    let sessions = this.#sessions.get(profileId)
    if (!sessions) {
      sessions = new Map([['zone-living-room', livingRoom(server)]])
      this.#sessions.set(profileId, sessions)
    }
    return sessions
  }

  /** The latest, unless that was dismissed; with `notFrom`, of other zones than this one. */
  offer(server: MusicServer, profileId: string, notFrom?: string): Session | undefined {
    // The latest is chosen before dismissal is looked at: once it is dismissed nothing is offered,
    // not even an older session from another zone. Without `notFrom` no zone is filtered out.
    const [latest] = [...this.#of(server, profileId).values()]
      .filter(({ zoneId }) => zoneId !== notFrom)
      .sort((one, other) => Date.parse(other.updatedAt) - Date.parse(one.updatedAt))
    return latest && !this.#dismissed.has(latest) ? latest : undefined
  }

  /** What the phone leaves open, the server adds: since when it goes on, and how it is to be called. */
  report(server: MusicServer, profileId: string, reported: Session): void {
    const sessions = this.#of(server, profileId)
    const before = sessions.get(reported.zoneId)
    const goesOn = before && isSameListening(reported, before)
    const { radioSeed, radioArtist, albumId, lineArtists, updatedAt } = reported
    // The artists of the line come first, then the radio's artist. Flattening turns a missing name
    // into an empty list and a given one into a list of one.
    const names = lineArtists.length > 0 ? lineArtists : [radioArtist ?? []].flat()
    // The start comes from the server's own record, even if the phone sent one: listening begun at
    // 20:00 and reported again at 20:30 keeps 20:00, while something new starts at its own update
    // time.
    const session = {
      ...reported,
      startedAt: goesOn ? (before.startedAt ?? before.updatedAt) : updatedAt,
      standsFor: radioSeed ? 'radio' : albumId ? 'album' : 'queue',
      line: names.length > 0 ? { form: radioSeed ? 'andMore' : 'with', names } : null,
    }
    sessions.set(session.zoneId, session)
    // The report made a new object, which the set doesn't know yet; without this the next report
    // would bring a dismissed session back.
    if (goesOn && this.#dismissed.has(before)) this.#dismissed.add(session)
  }

  dismiss(server: MusicServer, profileId: string, zoneId: string, startedAt: string): void {
    const session = this.#of(server, profileId).get(zoneId)
    // The start identifies the listening that the phone was showing. If something else has begun
    // in the zone since then, the times differ and the new session stays on offer.
    if (session && startOf(session) === Date.parse(startedAt)) this.#dismissed.add(session)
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

const tellPhones = ({ cloud }: MusicServer, userId: string | undefined) =>
  cloud.messages.push(userId, { type: 'continue_listening_changed' })

export const continueListeningRoutes = [
  openTo.phones.post(
    '/continue_listening/select',
    ofProfile.extend({ zoneId: z.string(), offersOwn: z.boolean().optional() }),
    ({ home, body: { profileId, zoneId, offersOwn } }) =>
      json({
        session: home.continueListening.offer(home, profileId, offersOwn ? undefined : zoneId) ?? null,
      }),
  ),
  openTo.phones.post(
    '/continue_listening/report',
    ofProfile.extend({ session }),
    ({ home, body: { profileId, session }, userId }) => {
      // Phones are told after the change is stored, so one that asks again at once reads the new
      // state.
      home.continueListening.report(home, profileId, session)
      tellPhones(home, userId)
      return nothing(204)
    },
  ),
  openTo.phones.post(
    '/continue_listening/dismiss',
    ofProfile.extend({ zoneId: z.string(), startedAt: z.string() }),
    ({ home, body: { profileId, zoneId, startedAt }, userId }) => {
      home.continueListening.dismiss(home, profileId, zoneId, startedAt)
      tellPhones(home, userId)
      return nothing(204)
    },
  ),
]
