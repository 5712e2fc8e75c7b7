/*
 * Works out how artists, albums, tracks and compositions belong together. Each function follows
 * ids through the maps of the library at the time of the call and leaves the library as it is. Ids
 * and keys that lead nowhere drop out of the results instead of failing. The small lookups for
 * albums, tracks and compositions feed the larger answers, such as the discography and the
 * collaborators. Where an order is invented, it comes from a seed or a hash, so the same data
 * gives the same order again.
 */
import { crews } from './catalogue.ts'
import { type Album, type Artist, type Composition, idOf, type Library, type Track } from './library.ts'
import { hashOf, Seeded } from './seeded.ts'

/** Where genres agree, at most so many; always the same ones for the same seed. */
export function related<T extends { id: string; genres: string[] }>(
  of: { id: string; genres: string[] },
  among: Iterable<T>,
  most = 12,
): T[] {
  const found: { item: T; weight: number }[] = []
  const chance = new Seeded(of.id)
  for (const item of among) {
    if (item.id === of.id) continue
    const common = item.genres.filter(genre => of.genres.includes(genre)).length
    // The number of common genres decides, and the random part below 1 just orders those with
    // equal numbers: 2.1 still comes before 1.9. A draw is made for each match, so a new item
    // early in `among` can reorder those behind it.
    if (common > 0) found.push({ item, weight: common + chance.next() })
  }
  return found
    .sort((one, other) => other.weight - one.weight)
    .slice(0, most)
    .map(({ item }) => item)
}

/**
 * Keeps the order of the artist's own list; an id without an album adds nothing.
 */
export const albumsOf = (library: Library, artist: Artist): Album[] =>
  artist.albumIds.flatMap(id => library.albums.get(id) ?? [])

export const tracksOfArtist = (library: Library, artist: Artist): Track[] =>
  artist.trackIds.flatMap(id => library.tracks.get(id) ?? [])

export const compositionsOf = (library: Library, artist: Artist): Composition[] =>
  artist.compositionIds.flatMap(id => library.compositions.get(id) ?? [])

/** All albums that an artist has to do with, each once, by what the artist did. */
export function discographyOf(library: Library, artist: Artist): { type: string; albums: Album[] }[] {
  const own = albumsOf(library, artist)
  const isShort = ({ type }: Album) => type === 'Single' || type === 'ExtendedPlay'
  // Names an album once for each of its tracks given here; the filter at the end removes the
  // repeats.
  const withTracks = (tracks: Track[]) => tracks.flatMap(({ albumId }) => library.albums.get(albumId) ?? [])
  const works = compositionsOf(library, artist)
  const groups = groupsOf(library, artist).flatMap(group => albumsOf(library, group))
  // The crew of a label maps jobs to artist keys, so any job there counts, and a label without a
  // crew counts for nobody.
  const isProducedHere = ({ label }: Album) => Object.values(crews[label] ?? {}).includes(artist.key)
  // Shared by the groups below, which are filtered in their order: an album stays in the first
  // group that has it. An artist's own single that they also wrote is therefore under
  // `otherAlbums` and not under `composerAlbums`. `add` returns the set, which is truthy, so the
  // test also records the album.
  const found = new Set<Album>()
  return [
    { type: 'mainAlbums', albums: own.filter(album => !isShort(album)) },
    { type: 'otherAlbums', albums: own.filter(isShort) },
    { type: 'appearanceAlbums', albums: [...withTracks(tracksOfArtist(library, artist)), ...groups] },
    {
      type: 'composerAlbums',
      albums: withTracks(
        works.flatMap(({ trackIds }) => trackIds.flatMap(id => library.tracks.get(id) ?? [])),
      ),
    },
    { type: 'productionAlbums', albums: [...library.albums.values()].filter(isProducedHere) },
  ]
    .map(({ type, albums }) => ({
      type,
      albums: albums.filter(album => !found.has(album) && found.add(album)),
    }))
    .filter(({ albums }) => albums.length > 0)
}

/** What is heard most comes first, each song once, however often it was released. */
export const mostHeard = (tracks: Track[]): Track[] =>
  [...Map.groupBy(tracks, ({ title }) => title).values()]
    .flatMap(([first]) => first ?? [])
    .sort((one, other) => hashOf(one.title) - hashOf(other.title))

/**
 * Turns catalogue keys into ids first, because the library's map is keyed by id. Without keys the
 * list is empty.
 */
export const artistsNamed = (library: Library, keys: readonly string[] = []): Artist[] =>
  keys.flatMap(key => library.artists.get(idOf.artist(key)) ?? [])

/**
 * One artist in one role. Somebody who plays two instruments and wrote the piece has several of
 * these for one track.
 */
export interface Contribution {
  artist: Artist
  role: string
  /** As phones know it: whose music it is, who else plays, who wrote it and who recorded it. */
  type: 'MainPerformer' | 'Conductor' | 'Ensemble' | 'Performer' | 'Composer' | 'Production'
}

/** Who did what for a track. */
export function contributionsTo(library: Library, track: Track): Contribution[] {
  const album = library.albums.get(track.albumId)
  const main = track.artistIds.flatMap(id => library.artists.get(id) ?? [])
  // Conductors and ensembles are told apart just for tracks of a composition; on other tracks the
  // same artists count as main performers.
  const isOfWork = track.compositionId !== undefined
  // An unknown album or label leaves the crew undefined, and `by` then gives empty lists.
  const crew = crews[album?.label ?? '']
  const by = (key: string | undefined, role: string): Contribution[] =>
    artistsNamed(library, key ? [key] : []).map(artist => ({ artist, role, type: 'Production' }))
  return [
    ...main.map((artist): Contribution => {
      if (isOfWork && artist.plays === 'Conductor') return { artist, role: 'Conductor', type: 'Conductor' }
      if (isOfWork && artist.group) return { artist, role: 'Ensemble', type: 'Ensemble' }
      return { artist, role: 'Performer', type: 'MainPerformer' }
    }),
    ...[...main, ...main.flatMap(({ members }) => artistsNamed(library, members))].flatMap(artist =>
      (artist.plays?.split(', ') ?? [])
        .filter(role => role !== 'Conductor')
        .map((role): Contribution => ({ artist, role, type: 'Performer' })),
    ),
    ...track.composerIds
      .flatMap(id => library.artists.get(id) ?? [])
      .map((artist): Contribution => ({ artist, role: 'Composer', type: 'Composer' })),
    ...by(crew?.producer, 'Producer'),
    ...by(crew?.engineer, 'Recording Engineer'),
    ...by(crew?.mastering, 'Mastering Engineer'),
  ]
}

/** The groups that somebody belongs to. */
export const groupsOf = (library: Library, { key }: Artist): Artist[] =>
  [...library.artists.values()].filter(({ members }) => members?.includes(key))

/** The other names of the same person. */
export const namesakesOf = (library: Library, { key, alias }: Artist): Artist[] => [
  ...artistsNamed(library, alias ? [alias] : []),
  ...[...library.artists.values()].filter(other => other.alias === key && other.key !== alias),
]

/** The ten years from which there is most, with its albums; nothing for those who have made only few. */
export function primeOf(
  albums: Album[],
): { startYear: number; endYear: number; albums: Album[] } | undefined {
  // Relies on dates that begin with a year of four digits.
  const yearOf = ({ date }: Album) => Number(date.slice(0, 4))
  // Trying a span from each album's year is enough, since any span can begin at its first album
  // without losing one. For 1990, 1995, 1999 and 2000, the span from 1990 holds three albums and
  // ends in 1999, the year of its last album.
  const spans = albums.map(first => {
    const startYear = yearOf(first)
    const own = albums.filter(album => yearOf(album) >= startYear && yearOf(album) < startYear + 10)
    return { startYear, endYear: Math.max(...own.map(yearOf)), albums: own }
  })
  // The sort is stable, so among equally full spans the one whose first album is earlier in the
  // list wins. Without albums there is no first element, and the result is undefined.
  const best = spans.toSorted((one, other) => other.albums.length - one.albums.length)[0]
  return best && best.albums.length > 2 ? best : undefined
}

/** Those who play on the same albums. */
export function collaborators(library: Library, of: { artistIds: string[] } | Artist): Artist[] {
  // An artist has no `artistIds` and stands for itself; anything else is asked about through its
  // artists.
  const ids = 'artistIds' in of ? of.artistIds : [of.id]
  const found = new Set<string>()
  for (const id of ids) {
    const artist = library.artists.get(id)
    for (const album of artist ? albumsOf(library, artist) : [])
      for (const other of album.artistIds) found.add(other)
  }
  // Those asked about are on their own albums too, so they are taken out here. The rest keep the
  // order in which they were found.
  return [...found].filter(id => !ids.includes(id)).flatMap(id => library.artists.get(id) ?? [])
}

export function performersOf(library: Library, compositions: Composition[]): Artist[] {
  const ids = compositions
    .flatMap(({ trackIds }) => trackIds)
    .flatMap(id => library.tracks.get(id)?.artistIds ?? [])
  // The set keeps each performer once, at the place of the first track that names them.
  return [...new Set(ids)].flatMap(id => library.artists.get(id) ?? [])
}

/** The same music, released another time. */
export const versionsOf = (library: Library, album: Album): Album[] =>
  [...library.albums.values()].filter(
    other => other.title === album.title && other.artistText === album.artistText,
  )

/**
 * Compares the dates as text, which suits dates that begin with the year, and leaves the given
 * list as it was.
 */
export const newestFirst = (albums: Album[]) =>
  albums.toSorted((one, other) => other.date.localeCompare(one.date))
