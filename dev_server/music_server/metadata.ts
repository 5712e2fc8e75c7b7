/*
 * Turns the library's albums, tracks, artists and compositions into the JSON records that phones
 * read, and answers the routes that ask for them. The builders are plain functions over the
 * library that keep no state. Larger records embed smaller ones, so a track carries a short form
 * of its album, its credits and its composition. Optional values such as a version or a native
 * name become null or a default. A batch lookup tolerates unknown ids, while a route for a single
 * object throws. The page modules reuse the image addresses, credits and recording dates from
 * here.
 */
import { z } from 'zod'
import { type Fragment, json, missing, page } from '../http/answers.ts'
import { sampleRateOf } from '../library/audio.ts'
import {
  type Album,
  type Artist,
  type Composition,
  idOf,
  type Library,
  type Track,
} from '../library/library.ts'
import { contributionsTo } from '../library/relations.ts'
import { openTo } from './guards.ts'

/** The phone puts the size, or the shape and the size, where the last part stands. */
export const imageUri = {
  // The id is escaped so that it stays within one segment of the path: a/b becomes a%2Fb. The
  // placeholder after it must go out untouched, because the phone looks for that exact text.
  album: (id: string) => `api:images/album/${encodeURIComponent(id)}/__TARN_IMAGE_SIZE__`,
  artist: (id: string) => `api:images/artist/${encodeURIComponent(id)}/__TARN_IMAGE_SIZE_ASPECT__`,
  // Unlike the id, kind is put in unescaped, so callers have to pass a plain word.
  other: (kind: string, id: string) => `api:images/${kind}/${encodeURIComponent(id)}/__TARN_IMAGE_SIZE__`,
}

/**
 * The short form that other records embed. Here composerPopularity is only a flag, 1 for anyone
 * with at least one composition, whereas artistMetadata gives the number of compositions. The
 * number of tracks serves as artistPopularity in both.
 */
export const artistLite = (artist: Artist) => ({
  artistId: artist.id,
  name: artist.name,
  avatarUri: imageUri.artist(artist.id),
  photoUri: imageUri.artist(artist.id),
  composerPopularity: artist.compositionIds.length > 0 ? 1 : 0,
  artistPopularity: artist.trackIds.length,
  isClassicalComposer: artist.composer === 'classical',
  isNameOnly: false,
})

/**
 * Used when an artist is asked for by id, and for the composer within a full composition. Without
 * a lastFirst form the plain name stands in.
 */
export const artistMetadata = (artist: Artist) => ({
  artistId: artist.id,
  name: artist.name,
  nativeName: artist.nativeName ?? null,
  lastFirstName: artist.lastFirst ?? artist.name,
  avatarUri: imageUri.artist(artist.id),
  photoUri: imageUri.artist(artist.id),
  source: 'Local',
  artistPopularity: artist.trackIds.length,
  composerPopularity: artist.compositionIds.length,
  isNameOnly: false,
})

/**
 * An id that the library does not know is dropped without an error, so the result can be shorter
 * than ids. The order of ids is kept.
 */
const artistsOf = (library: Library, ids: string[]) =>
  ids.flatMap(id => library.artists.get(id) ?? []).map(artistLite)

/**
 * The match is exact, capital letter included. Besides the flags in the records it decides whether
 * recordingDates gives any dates.
 */
const isClassical = (album: Album) => album.genres.includes('Classical')

/** Only of classical music somebody has noted it: in the spring before the album came out. */
export function recordingDates(album: Album) {
  // A classical album of 2019-05-10 gives 2018, and so 20180300 to 20180500, with 00 where the day
  // would stand. For other albums, or a date that does not begin with a number, spring is falsy
  // and both dates are null.
  const spring = isClassical(album) ? Number(album.date.slice(0, 4)) - 1 : undefined
  return {
    recordingStartDate: spring ? `${spring}0300` : null,
    recordingEndDate: spring ? `${spring}0500` : null,
  }
}

/**
 * Every show gets the same time of day: a date of 2021-06-12 becomes 2021-06-12T2030. Albums
 * without live data give null.
 */
const showData = ({ live, date }: Album) =>
  live
    ? {
        performanceDate: `${date}T2030`,
        venue: { name: live.venue, city: live.city, state: null, country: live.country },
        notes: live.notes ?? [],
      }
    : null

/**
 * The service decides several fields together: with one, both sources name it, downloads are off
 * and locationId is blank; without one, the album is Local and lies in musicFolder. An album
 * without artist ids counts as a compilation. In importDate only the first dot becomes a comma,
 * since replace with a string stops after one match.
 */
export const albumMetadata = (library: Library, album: Album) => ({
  albumId: album.id,
  title: album.title,
  albumType: album.type ?? 'Main',
  version: album.version ?? null,
  albumArtist: album.artistText,
  mainArtists: artistsOf(library, album.artistIds),
  isCompilation: album.artistIds.length === 0,
  isLive: album.live !== undefined,
  isBootleg: false,
  isPick: album.pick ?? false,
  containsExplicitContent: album.explicit ?? false,
  originalReleaseDate: album.date,
  releaseDate: album.date,
  importDate: album.importDate.replace('.', ','),
  albumFormat: {
    isMixed: false,
    format: album.format ?? 'Flac',
    sampleRate: sampleRateOf(album, 'original'),
    bitsPerSample: 16,
    channels: 2,
    mqaOriginalSampleRate: null,
    lossyBitrate: null,
  },
  imageUri: imageUri.album(album.id),
  source: album.service ?? 'Local',
  contentSource: album.service ?? 'Local',
  loudnessRange: 7,
  isDownloadSupported: !album.service,
  isClassical: isClassical(album),
  isComposerRelevant: isClassical(album),
  isAvailableForPlayback: true,
  locationId: album.service ? '' : musicFolder,
  showData: showData(album),
})

/**
 * Declared below albumMetadata, which works because the constant is read only when that function
 * runs, after the module has loaded.
 */
export const musicFolder = 'music-folder'

export const roleRecord = (name: string) => ({ name, localizedName: name })

/**
 * One entry for each contribution, with nothing merged by artist; the album page does its own
 * grouping.
 */
export const creditsOf = (library: Library, track: Track) =>
  contributionsTo(library, track).map(({ artist, role, type }) => ({
    role: roleRecord(role),
    type,
    artist: artistLite(artist),
  }))

/**
 * The list of composers holds one artist, or none if the library does not know the composer's id.
 */
const compositionLite = (library: Library, composition: Composition) => ({
  compositionId: composition.id,
  title: composition.title,
  composers: artistsOf(library, [composition.composerId]),
  compositionStartDate: composition.start,
  compositionEndDate: composition.end,
})

/**
 * Whether a track is live, explicit, downloadable or from a service is taken from its album, so
 * tracks of one album agree in this.
 */
export function trackMetadata(library: Library, track: Track) {
  // The cast relies on each track's album being in the library. If it were not, reading album.id
  // below would throw.
  const album = library.albums.get(track.albumId) as Album
  // Undefined for a track without a composition and for an unknown composition id alike; the
  // composition fields and performanceId are then null.
  const composition = track.compositionId ? library.compositions.get(track.compositionId) : undefined
  // The performance id joins the keys of album and composition, so the movements of one work on
  // one album share it. Of a picked album only track 2 is a pick. Tracks 4, 8 and 12 never have
  // timed lyrics, even if they have lyrics.
  return {
    trackId: track.id,
    title: track.title,
    album: {
      albumId: album.id,
      title: album.title,
      albumArtist: album.artistText,
      imageUri: imageUri.album(album.id),
      releaseDate: album.date,
      ...recordingDates(album),
      originalReleaseDate: album.date,
      mainArtists: artistsOf(library, album.artistIds),
      isClassical: isClassical(album),
      isComposerRelevant: isClassical(album),
      showData: showData(album),
    },
    lengthSeconds: track.seconds,
    credits: creditsOf(library, track),
    hasLyrics: track.hasLyrics,
    // For some songs nobody has noted the times.
    hasLRC: track.hasLyrics && track.number % 4 !== 0,
    isPick: (album.pick ?? false) && track.number === 2,
    isLive: album.live !== undefined,
    containsExplicitContent: album.explicit ?? false,
    performanceId: composition ? idOf.performance(`${album.key}-${composition.key}`) : null,
    source: album.service ?? 'Local',
    contentSource: album.service ?? 'Local',
    composition: composition ? compositionLite(library, composition) : null,
    performanceStartDate: null,
    performanceEndDate: null,
    performanceLocation: album.live?.city ?? null,
    compositionStartDate: composition?.start ?? null,
    compositionEndDate: composition?.end ?? null,
    isDownloadSupported: !album.service,
    playbackTrackId: track.id,
    trackNumber: track.number,
    mediaNumber: track.disc,
    discImageUri: null,
    partName: track.partName ?? null,
    isAvailableForPlayback: true,
    locationId: album.service ? '' : musicFolder,
  }
}

/**
 * Performances are counted as distinct albums: four tracks of a work spread over two albums make
 * 2. The composer comes in the full form here, not in the short one that tracks carry.
 */
const compositionMetadata = (library: Library, composition: Composition) => ({
  compositionId: composition.id,
  composers: [composition.composerId].flatMap(id => library.artists.get(id) ?? []).map(artistMetadata),
  title: composition.title,
  imageUri: null,
  performanceCount: new Set(composition.trackIds.map(id => library.tracks.get(id)?.albumId)).size,
  source: 'Local',
  compositionStartDate: composition.start,
  compositionEndDate: composition.end,
  instrumentation: composition.instrumentation,
})

/** The metadata of any object as a page's part, or nothing for an unknown id. */
export function objectFragment(library: Library, id: string): Fragment | undefined {
  // The kinds are tried in turn and the first hit wins, so ids must not be shared between albums,
  // tracks, artists and compositions.
  const album = library.albums.get(id)
  if (album) return { type: 'object.album', id, json: albumMetadata(library, album) }
  const track = library.tracks.get(id)
  if (track) return { type: 'object.track', id, json: trackMetadata(library, track) }
  const artist = library.artists.get(id)
  if (artist) return { type: 'object.artist', id, json: artistMetadata(artist) }
  const composition = library.compositions.get(id)
  if (composition) return { type: 'object.composition', id, json: compositionMetadata(library, composition) }
  // Performances are not looked up: an id with the right beginning is enough, and it is echoed as
  // the whole record, even if no track refers to it.
  if (id.startsWith(idOf.performance(''))) {
    return { type: 'object.performance', id, json: { performanceId: id } }
  }
  // The metadata route turns this into a part of type object.unknown, so the phone still gets a
  // part for that id.
  return undefined
}

export const trackIds = z.object({ trackIds: z.array(z.string()) })

/**
 * Takes the bare results of lookups: undefined entries are skipped, so the answer may hold fewer
 * tracks than were asked for.
 */
export const tracksAnswer = (library: Library, tracks: (Track | undefined)[]) =>
  json({ tracks: tracks.flatMap(track => (track ? [trackMetadata(library, track)] : [])) })

/**
 * The route for /tracks/match stands before /tracks/:id, whose pattern would fit the same path
 * with match as the id. It maps each id to itself if the track has lyrics, and to null if it has
 * none or is unknown.
 */
export const metadataRoutes = [
  openTo.phones.post('/metadata', z.object({ objectIds: z.array(z.string()) }), ({ home, body }) =>
    page(body.objectIds.map(id => objectFragment(home.library, id) ?? { type: 'object.unknown', id })),
  ),
  openTo.phones.post('/albums/:id', z.unknown(), ({ home: { library }, params: { id = '' } }) => {
    const album = library.albums.get(id)
    // Thrown, so that the code below can count on an album.
    if (!album) throw missing('such album')
    return json(albumMetadata(library, album))
  }),
  openTo.phones.post('/tracks/match', trackIds, ({ home: { library }, body }) =>
    json({
      matchingResult: Object.fromEntries(
        body.trackIds.map(id => [id, library.tracks.get(id)?.hasLyrics ? id : null]),
      ),
    }),
  ),
  openTo.phones.post('/tracks/:id', z.unknown(), ({ home: { library }, params: { id = '' } }) => {
    const track = library.tracks.get(id)
    if (!track) throw missing('such track')
    return json(trackMetadata(library, track))
  }),
  openTo.phones.post('/artists/:id', z.unknown(), ({ home: { library }, params: { id = '' } }) => {
    const artist = library.artists.get(id)
    if (!artist) throw missing('such artist')
    return json(artistMetadata(artist))
  }),
  openTo.phones.get('/compositions/:id', ({ home: { library }, params: { id = '' } }) => {
    const composition = library.compositions.get(id)
    if (!composition) throw missing('such composition')
    return json(compositionMetadata(library, composition))
  }),
  openTo.phones.post('/tracks', trackIds, ({ home: { library }, body }) =>
    tracksAnswer(
      library,
      body.trackIds.map(id => library.tracks.get(id)),
    ),
  ),
  openTo.phones.post('/albums/:id/tracks', z.unknown(), ({ home: { library }, params: { id = '' } }) => {
    const album = library.albums.get(id)
    if (!album) throw missing('such album')
    // Goes through tracksAnswer, so the phone reads the same shape as from /tracks.
    return tracksAnswer(library, library.tracksOf(album))
  }),
]
