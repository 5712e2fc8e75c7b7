/*
 * Answers what phones ask when they browse an artist or a composition: albums, recordings, works
 * and shows. A route first looks up the artist or composition and answers as missing if the
 * library lacks it, then gathers what belongs to it and shapes that into groups of items. Library
 * marks are read for the profile named in the request. Outside the shows, items carry their sort
 * key as text, and the server sorts by that same key.
 */
import { z } from 'zod'
import { json, missing } from '../http/answers.ts'
import type { Album, Composition, Track } from '../library/library.ts'
import { albumsOf, compositionsOf, discographyOf, tracksOfArtist } from '../library/relations.ts'
import { openTo } from './guards.ts'
import { recordingDates } from './metadata.ts'
import type { MusicServer } from './music_server.ts'
import { pluralOf } from './pages/artist.ts'

const spec = z.looseObject({ ordering: z.string(), ascending: z.boolean(), profileId: z.string() })
const ofArtist = z.looseObject({ artistId: z.string(), profileId: z.string() })
const ofComposition = spec.extend({ compositionId: z.string() })

/** Texts that sort as the list should, so that phones can merge what they add themselves. */
const albumKeys: Record<string, (album: Album) => string> = {
  // A low place has to give a high key: place 1 becomes '099999' and place 250 becomes '099750',
  // so descending order starts with place 1. The padding keeps text order equal to number order
  // for places from 0 to 100,000.
  popularity: album => String(100_000 - album.place).padStart(6, '0'),
  releaseDate: album => album.date,
  originalReleaseDate: album => album.date,
  date: album => recordingDates(album).recordingStartDate ?? album.date,
  title: album => album.title.toLowerCase(),
  albumTitle: album => album.title.toLowerCase(),
}

const workKeys: Record<string, (work: Composition) => string> = {
  // Counts the work's tracks. Without the padding '12' would sort before '9'; four digits hold up
  // to 9999 tracks.
  popularity: work => String(work.trackIds.length).padStart(4, '0'),
  compositionDate: work => work.start,
  title: work => work.title.toLowerCase(),
  catalogNumber: work => work.title.toLowerCase(),
}

/**
 * Sorts a copy, so the caller's list keeps its order. Items with equal keys stay in the order they
 * came in, whether ascending or descending.
 */
const ordered = <T extends { sortKey: string }>(items: T[], isAscending: boolean) =>
  items.toSorted((one, other) => one.sortKey.localeCompare(other.sortKey) * (isAscending ? 1 : -1))

type Spec = z.infer<typeof spec>

interface Group {
  type: string
  albums: Album[]
}

function albumsAnswer({ userData }: MusicServer, groups: Group[], { ordering, ascending, profileId }: Spec) {
  const keyOf = albumKeys[ordering]
  if (!keyOf) throw missing('such order')
  const itemOf = (album: Album) => {
    const isInLibrary = userData.isMarked('library', album.id, profileId)
    // An album without a service counts as local. The same list serves again as the library
    // sources once the profile has the album in its library.
    const sources = [album.service ?? 'Local']
    return {
      albumId: album.id,
      sortKey: keyOf(album),
      sources,
      librarySources: isInLibrary ? sources : [],
      isInLibrary,
    }
  }
  return json({
    groups: groups.map(({ type, albums }) => ({
      type,
      data: null,
      items: ordered(albums.map(itemOf), ascending),
      collaboratorName: null,
    })),
  })
}

/** A recording is one track, or all tracks of a work on one album. */
function recordingsAnswer(
  { library, userData }: MusicServer,
  tracks: Track[],
  { ordering, ascending, profileId }: Spec,
) {
  // A track without a work falls back to its own id and so forms a recording alone. Three
  // movements of one work on one album share a key and become one recording; the same work on a
  // second album becomes another.
  const recordings = Map.groupBy(
    tracks,
    ({ id, albumId, compositionId = id }) => `${albumId} ${compositionId}`,
  )
  const groups = [...recordings.values()].map(parts => {
    // A group exists because some track fell into it, so there is a first part. It stands for the
    // whole recording: its title sorts it and its album gives the sources.
    const [first] = parts as [Track]
    const album = library.albums.get(first.albumId) as Album
    // An ordering that has no album key, such as the catalogue number, falls back to the album's
    // date here, whereas albumsAnswer refuses it.
    const sortKey =
      ordering === 'title' ? first.title.toLowerCase() : (albumKeys[ordering]?.(album) ?? album.date)
    const items = parts.map(({ id }) => ({
      trackId: id,
      sortKey,
      sources: [album.service ?? 'Local'],
      isInLibrary: userData.isMarked('library', album.id, profileId),
    }))
    return { type: 'recordings', data: null, sortKey, items }
  })
  return json({
    groups: ordered(groups, ascending),
    filterInfo: { isCompleteCount: groups.length, isNotCompleteCount: 0 },
  })
}

const artistOf = ({ library }: MusicServer, id: string) => {
  const artist = library.artists.get(id)
  if (!artist) throw missing('such artist')
  return artist
}

const tracksOfWork = ({ library }: MusicServer, id: string) => {
  const composition = library.compositions.get(id)
  if (!composition) throw missing('such composition')
  // Track ids that the library doesn't know are left out instead of failing the whole answer.
  return composition.trackIds.flatMap(track => library.tracks.get(track) ?? [])
}

export const browseRoutes = [
  openTo.phones.post('/browse/artist/albums', spec.extend({ artistId: z.string() }), ({ home, body }) =>
    albumsAnswer(home, discographyOf(home.library, artistOf(home, body.artistId)), body),
  ),
  openTo.phones.post('/browse/artist/recordings', spec.extend({ artistId: z.string() }), ({ home, body }) =>
    recordingsAnswer(home, tracksOfArtist(home.library, artistOf(home, body.artistId)), body),
  ),
  openTo.phones.post(
    '/browse/artist/compositions',
    spec.extend({ artistId: z.string() }),
    ({ home, body }) => {
      const works = compositionsOf(home.library, artistOf(home, body.artistId))
      const keyOf = workKeys[body.ordering]
      if (!keyOf) throw missing('such order')
      // One group for each form, in the order in which the forms first turn up among the works;
      // sorting happens inside the groups.
      const forms = [...new Set(works.map(({ form }) => form))]
      return json({
        groups: forms.map(form => ({
          type: 'form',
          data: { name: form, localizedName: form, localizedNamePlural: pluralOf(form) },
          items: ordered(
            works
              .filter(work => work.form === form)
              .map(work => ({ compositionId: work.id, sortKey: keyOf(work), isInLibrary: true })),
            body.ascending,
          ),
        })),
      })
    },
  ),
  openTo.phones.post('/browse/artist/shows', ofArtist, ({ home, body }) => {
    const shows = albumsOf(home.library, artistOf(home, body.artistId)).filter(({ live }) => live)
    // The first four characters of the date are the year, so text order is also the order of time,
    // and reversing puts the newest year on top.
    const years = [...new Set(shows.map(({ date }) => date.slice(0, 4)))].toSorted().toReversed()
    return json({
      groups: years.map(year => ({
        type: 'year',
        data: null,
        year: Number(year),
        items: shows
          .filter(({ date }) => date.startsWith(year))
          .map(({ id, service }) => ({
            albumId: id,
            sources: [service ?? 'Local'],
            librarySources: home.userData.isMarked('library', id, body.profileId) ? [service ?? 'Local'] : [],
          })),
      })),
    })
  }),
  openTo.phones.post('/browse/composition/albums', ofComposition, ({ home, body }) => {
    // The set keeps an album from being listed once for each movement: four tracks of the work on
    // one album give one entry.
    const ids = new Set(tracksOfWork(home, body.compositionId).map(({ albumId }) => albumId))
    const albums = [...ids].flatMap(id => home.library.albums.get(id) ?? [])
    return albumsAnswer(home, [{ type: 'mainAlbums', albums }], body)
  }),
  openTo.phones.post('/browse/composition/recordings', ofComposition, ({ home, body }) =>
    recordingsAnswer(home, tracksOfWork(home, body.compositionId), body),
  ),
]
