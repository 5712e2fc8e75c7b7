/*
 * Turns what the phone is playing into a session that can be continued elsewhere. The queue is
 * walked lazily in both directions from the current track: forwards for the tracks, pictures and
 * artists of the session, backwards for how much of the album was heard and, if need be, for whom
 * a radio was started from. An active radio changes the outcome throughout: its own choices are
 * left out of the tracks, and title and artists come from its seed where possible.
 */
import { uniqueBy } from '#common/unique_by.ts'
import { isNameOnlyArtistName } from '#src/library/display/name_only_artists.ts'
import { mainPerformers } from '#src/library/display/track_texts.ts'
import type { TrackState } from '#src/library/objects/track.ts'
import type { ArtistLite } from '#src/records/artist_records.ts'
import type { TarnQueue } from '#src/transport/queue/tarn_queue.ts'
import type { TarnRadio } from '#src/transport/radio/tarn_radio.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import type { Transport } from '#src/transport/transport.ts'
import type { ContinueListeningRadioSeed, ContinueListeningSession } from './continue_listening_session.ts'

const mostTracks = 500
const mostPictures = 4
const mostArtists = 3

const stateOf = ({ track }: TransportTrack) => track.state
const artistIdOf = ({ artistId }: ArtistLite) => artistId

/**
 * Begins with the current track itself, then goes through the rest of its item and all later
 * items. Being a generator, it stops as soon as the caller has enough.
 */
function* tracksFrom(queue: TarnQueue, place: number, current: TransportTrack): Generator<TransportTrack> {
  yield* current.item.tracks.slice(current.index)
  for (let index = place + 1; index < queue.length; index++) yield* queue.at(index)!.tracks
}

/** The latest first. */
function* tracksBefore(queue: TarnQueue, place: number, current: TransportTrack): Generator<TransportTrack> {
  // The slice is a copy, so reversing it in place leaves the queue's own tracks in order.
  yield* current.item.tracks.slice(0, current.index).reverse()
  for (let index = place - 1; index >= 0; index--) yield* queue.at(index)!.tracks.toReversed()
}

const comesBefore = (one: TrackState, other: TrackState) =>
  one.album.albumId === other.album.albumId &&
  (one.mediaNumber < other.mediaNumber ||
    (one.mediaNumber === other.mediaNumber && one.trackNumber < other.trackNumber))

/** Tracks of the album that have been heard on the way to this one. */
function playedCountOf(before: Iterable<TransportTrack>, current: TrackState): number {
  let count = 0
  let next = current
  for (const track of before) {
    const state = stateOf(track)
    if (!comesBefore(state, next)) break
    count++
    next = state
  }
  return count
}

// — Names —

/** Somebody, and not "Various Artists". */
const named = <Artist extends Pick<ArtistLite, 'name' | 'isNameOnly'>>(artist: Artist | undefined) =>
  artist && artist.name !== '' && !artist.isNameOnly && !isNameOnlyArtistName(artist.name)
    ? artist
    : undefined

/**
 * The album's first main artist goes before the track's performer, so guests on single tracks
 * don't take over the line.
 */
const artistOf = (track: Pick<TrackState, 'album' | 'credits'>): ArtistLite | undefined =>
  named(track.album.mainArtists[0]) ?? named(mainPerformers(track)[0])

const artistById = (track: TrackState, id: string): ArtistLite | undefined =>
  [...track.album.mainArtists, ...mainPerformers(track)].find(
    artist => artist.artistId === id && named(artist),
  )

/**
 * When an artist is played, only that artist is looked for, and tracks without them add nobody.
 * Otherwise each track gives its own artist, and repeated ids are dropped before the limit
 * applies.
 */
function artistsOf(tracks: readonly TrackState[], seed: ContinueListeningRadioSeed | undefined) {
  const artists = tracks.map(track =>
    seed?.type === 'playArtist' ? artistById(track, seed.objectId) : artistOf(track),
  )
  return uniqueBy(
    artists.filter(artist => artist !== undefined),
    artistIdOf,
  ).slice(0, mostArtists)
}

function radioTitleOf({ sessionDescription, artistName }: TarnRadio): string | undefined {
  const { artist, album, track, genre } = sessionDescription ?? {}
  return artist?.name ?? album?.title ?? track?.title ?? genre?.localizedName ?? genre?.name ?? artistName
}

function radioArtistOf(
  { sessionDescription }: TarnRadio,
  { type }: ContinueListeningRadioSeed,
): string | undefined {
  const { artist, album, track } = sessionDescription ?? {}
  switch (type) {
    case 'artistRadio':
    case 'playArtist':
      return named(artist)?.name
    case 'albumRadio':
      return named(album?.mainArtists[0])?.name
    case 'trackRadio':
      return track && artistOf(track)?.name
    case 'genreRadio':
      return undefined
  }
}

// — The session —

/** What the radio plays from, while it plays. */
export function radioSeedOf({ tarnRadio }: Pick<Transport, 'tarnRadio'>) {
  // All three are needed: an active session, a type and an object id. Otherwise the queue is
  // treated as ordinary music.
  const { wantedRadioSessionType: type, wantedRadioSessionObjectId: objectId } = tarnRadio
  return tarnRadio.sessionActive && type && objectId !== undefined ? { type, objectId } : undefined
}

export interface QueueMoment {
  readonly state: ContinueListeningSession['state']
  /** Milliseconds since 1970. */
  readonly time: number
  readonly zoneId: string
}

/** What the phone plays, for other places to go on with. None when nothing is current. */
export function sessionOfQueue(
  transport: Transport,
  { state, time, zoneId }: QueueMoment,
): ContinueListeningSession | undefined {
  const { playQueue, tarnRadio } = transport
  const { queue, currentlyPlaying: current } = playQueue
  const place = current && queue.findIndex(current.item)
  // The place is compared with undefined because 0, the first item, is a valid one.
  if (!current || place === undefined) return undefined
  const radioSeed = radioSeedOf(transport)
  // A function, because a generator can be run through only once and both the seed artists and the
  // played count need it from the start.
  const before = () => tracksBefore(queue, place, current)
  // Filtered before the limit, so the limit counts tracks that are kept. The current track stays
  // even if the radio chose it, since the session has to begin with it.
  const entries = tracksFrom(queue, place, current)
    .filter(entry => entry === current || !radioSeed || entry.agent !== 'radio')
    .take(mostTracks)
    .toArray()
  const tracks = entries.map(stateOf)
  const { album } = stateOf(current)

  // What the radio itself has chosen doesn't say whose radio it is.
  const isRadioTrack = radioSeed && radioSeed.type !== 'playArtist' && current.agent === 'radio'
  // The current track is the first entry, so slicing from 1 leaves out just that one.
  const lineArtists = artistsOf(isRadioTrack ? tracks.slice(1) : tracks, radioSeed)
  const seedArtists = () => {
    // Looks back for tracks that the listener chose and that match the seed's id as source or as
    // track. They come latest first and are reversed into queue order, so that the earliest gives
    // the first artist.
    const seedTracks = before()
      .filter(({ agent }) => agent !== 'radio')
      .filter(({ sourceId, trackId }) => [sourceId, trackId].includes(radioSeed?.objectId))
      .take(mostTracks)
      .toArray()
    return artistsOf(seedTracks.reverse().map(stateOf), radioSeed)
  }
  const artists = lineArtists.length === 0 && radioSeed ? seedArtists() : lineArtists
  const radioTitle = radioTitleOf(tarnRadio) ?? (radioSeed?.type === 'playArtist' ? album.title : undefined)
  const pictures = new Set(tracks.map(track => track.album.imageUri).filter(uri => uri !== undefined))
  const isOneAlbum = tracks.every(track => track.album.albumId === album.albumId)
  // The entries begin at the current track, hence index 0, and the position within it is cut to
  // whole seconds: 83,900 milliseconds become 83. The album id is given only without a radio and
  // when all entries share the album. Names found through the seed go into artists, while
  // lineArtists then stays empty.
  return {
    zoneId,
    zoneName: 'Lumo',
    state,
    trackIds: entries.map(({ trackId }) => trackId),
    index: 0,
    seekSeconds: Math.trunc(transport.currentTrackPosition / 1000),
    title: radioSeed ? radioTitle : album.title,
    subtitle: album.albumArtist,
    imageKeys: [...pictures].slice(0, mostPictures),
    radioSeed,
    updatedAt: new Date(time).toISOString(),
    albumId: !radioSeed && isOneAlbum ? album.albumId : undefined,
    artists: artists.map(({ name, avatarUri, photoUri }) => ({ name, imageKey: avatarUri ?? photoUri })),
    lineArtists: lineArtists.map(({ name }) => name),
    radioArtist: radioSeed && radioArtistOf(tarnRadio, radioSeed),
    playedCount: playedCountOf(before(), stateOf(current)),
    shuffle: playQueue.shuffleModeActive,
    loop: playQueue.loopMode,
    standsFor: 'queue',
  }
}
