/*
 * Answers the phones that start, continue, rate and end a radio. Starting one turns an id into a
 * seed, picks tracks of the seed's genres, drops unwanted ones and keeps the list in memory under
 * a fresh session id. Later calls find the session by that id. Its `given` count divides the list
 * into tracks already handed out and tracks still to come: asking for more moves the border, and
 * disapproval thins out just the part behind it.
 */
import { z } from 'zod'
import { random } from '#common/random.ts'
import { json, missing, nothing } from '../http/answers.ts'
import type { Library, Track } from '../library/library.ts'
import { tracksFor } from '../library/mixes.ts'
import { compositionsOf } from '../library/relations.ts'
import { openTo } from './guards.ts'
import { albumMetadata, artistMetadata, trackMetadata } from './metadata.ts'
import type { MusicServer } from './music_server.ts'
import { genreRecord } from './pages/page.ts'

interface Session {
  tracks: Track[]
  /** How many of them the phone has been given. */
  given: number
  /** What the listener said about tracks, in the order in which it came. */
  feedback: { kind: string; body: unknown }[]
}

export class RadioSessions {
  readonly all = new Map<string, Session>()

  get(id = ''): Session {
    const session = this.all.get(id)
    if (!session) throw missing('such radio session')
    return session
  }
}

/** What a radio is made from, for the tracks it chooses and for what the phone says about it. */
function seedOf(library: Library, id: string) {
  const track = library.tracks.get(id)
  // A track leads to its album; any other id is itself tried as an album id. The checks below then
  // run from narrow to wide: track, album, artist, genre.
  const album = library.albums.get(track?.albumId ?? id)
  if (track && album) {
    const description = { track: trackMetadata(library, track), album: albumMetadata(library, album) }
    return { genres: album.genres, first: track, description }
  }
  if (album) {
    return {
      genres: album.genres,
      first: library.tracksOf(album)[0],
      description: { album: albumMetadata(library, album) },
    }
  }
  const artist = library.artists.get(id)
  if (artist) {
    // Composers are heard by what others play of them.
    const works = compositionsOf(library, artist).flatMap(({ trackIds }) => trackIds)
    // The artist's own recordings come before recordings of their works, so a composer without any
    // of their own still gets a first track.
    const [first = ''] = [...artist.trackIds, ...works]
    return {
      genres: artist.genres,
      first: library.tracks.get(first),
      description: { artist: artistMetadata(artist) },
    }
  }
  // An id that is neither track, album nor artist is tried as a genre name. If no track comes
  // back, the result is undefined and the caller answers `failedSeedNotFound`.
  const tracks = tracksFor(library, id, [id], 1)
  return tracks[0] && { genres: [id], first: tracks[0], description: { genre: genreRecord(id) } }
}

const items = ({ library }: MusicServer, tracks: Track[]) =>
  tracks.map(track => ({ tracks: [trackMetadata(library, track)] }))

const newSession = z.looseObject({
  profileId: z.string(),
  type: z.string(),
  objectId: z.string(),
  preplayTrackFromSeed: z.boolean(),
  limitToLibrary: z.boolean(),
  filterExplicitContent: z.boolean().nullish(),
})

const next = z.looseObject({ flushTrackIds: z.array(z.string()), itemCount: z.int().min(0) })

export const radioRoutes = [
  openTo.phones.post('/radio/session/new', newSession, ({ home, body }) => {
    const { library, userData, radio } = home
    const seed = seedOf(library, body.objectId)
    if (!seed) return json({ status: 'failedSeedNotFound' })
    const { first } = seed
    // The seed track is left out even when it isn't to be played first, so it can't turn up among
    // the chosen ones; with preplay it is put in front again below.
    const isWanted = (track: Track) =>
      track.id !== first?.id &&
      !userData.isMarked('banned', track.id, body.profileId) &&
      !(body.filterExplicitContent && library.albums.get(track.albumId)?.explicit) &&
      (!body.limitToLibrary || userData.isMarked('library', track.albumId, body.profileId))
    const sessionId = random.uuid()
    // The filter works on what `tracksFor` has returned and nothing is fetched to fill the gaps,
    // so strict wishes make a shorter session.
    const chosen = tracksFor(library, sessionId, seed.genres, 120).filter(isWanted)
    const tracks = body.preplayTrackFromSeed && first ? [first, ...chosen] : chosen
    // `given` must match the number of tracks sliced off for the answer below; otherwise the first
    // call for more would repeat or skip some.
    radio.all.set(sessionId, { tracks, given: 2, feedback: [] })
    return json({
      status: 'startedRadio',
      sessionId,
      items: items(home, tracks.slice(0, 2)),
      supportsFeedback: true,
      description: { type: body.type, ...seed.description },
    })
  }),
  openTo.phones.post('/radio/session/:id/next', next, ({ home, params, body }) => {
    const session = home.radio.get(params.id)
    // What the phone throws away may come again later.
    const flushed = session.tracks.filter(({ id }) => body.flushTrackIds.includes(id))
    // This has to happen before the slice below: when the list has run out, the flushed tracks are
    // what is left to hand out.
    session.tracks.push(...flushed)
    const tracks = session.tracks.slice(session.given, session.given + body.itemCount)
    // Counts what was really handed out, not what was asked for. With 12 tracks, 10 given and 5
    // wanted, the slice holds 2 and `given` becomes 12, so tracks appended later are still
    // reached.
    session.given += tracks.length
    return json({ items: items(home, tracks) })
  }),
  openTo.phones.post('/radio/session/:id/end', z.unknown(), ({ home, params }) => {
    // Ending an unknown session is no error, so a phone may repeat the call.
    home.radio.all.delete(params.id ?? '')
    return nothing(204)
  }),
  ...['feedback', 'thumbsup', 'thumbsdown', 'pickanother', 'notifypicked'].map(kind =>
    openTo.phones.post(
      `/radio/session/:id/${kind}`,
      z.looseObject({ trackIds: z.array(z.string()) }),
      ({ home, params, body }) => {
        const session = home.radio.get(params.id)
        session.feedback.push({ kind, body })
        // These two kinds also take the named tracks out of what is still to come; the others are
        // just recorded.
        if (kind === 'thumbsdown' || kind === 'feedback') {
          // Cutting at `given` leaves the front of the list alone, so the count stays right when
          // fewer tracks are put back.
          const coming = session.tracks.splice(session.given)
          session.tracks.push(...coming.filter(({ id }) => !body.trackIds.includes(id)))
        }
        return nothing(204)
      },
    ),
  ),
]
