import type { Album, Artist, Composition, Library, Track } from './library.ts'
import { Seeded } from './seeded.ts'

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
    if (common > 0) found.push({ item, weight: common + chance.next() })
  }
  return found
    .sort((one, other) => other.weight - one.weight)
    .slice(0, most)
    .map(({ item }) => item)
}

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
  const withTracks = (tracks: Track[]) => tracks.flatMap(({ albumId }) => library.albums.get(albumId) ?? [])
  const works = compositionsOf(library, artist)
  const found = new Set<Album>()
  return [
    { type: 'mainAlbums', albums: own.filter(album => !isShort(album)) },
    { type: 'otherAlbums', albums: own.filter(isShort) },
    { type: 'appearanceAlbums', albums: withTracks(tracksOfArtist(library, artist)) },
    {
      type: 'composerAlbums',
      albums: withTracks(
        works.flatMap(({ trackIds }) => trackIds.flatMap(id => library.tracks.get(id) ?? [])),
      ),
    },
  ]
    .map(({ type, albums }) => ({
      type,
      albums: albums.filter(album => !found.has(album) && found.add(album)),
    }))
    .filter(({ albums }) => albums.length > 0)
}

/** Those who play on the same albums. */
export function collaborators(library: Library, of: { artistIds: string[] } | Artist): Artist[] {
  const ids = 'artistIds' in of ? of.artistIds : [of.id]
  const found = new Set<string>()
  for (const id of ids) {
    const artist = library.artists.get(id)
    for (const album of artist ? albumsOf(library, artist) : [])
      for (const other of album.artistIds) found.add(other)
  }
  return [...found].filter(id => !ids.includes(id)).flatMap(id => library.artists.get(id) ?? [])
}

export function performersOf(library: Library, compositions: Composition[]): Artist[] {
  const ids = compositions
    .flatMap(({ trackIds }) => trackIds)
    .flatMap(id => library.tracks.get(id)?.artistIds ?? [])
  return [...new Set(ids)].flatMap(id => library.artists.get(id) ?? [])
}

/** The same music, released another time. */
export const versionsOf = (library: Library, album: Album): Album[] =>
  [...library.albums.values()].filter(
    other => other.title === album.title && other.artistText === album.artistText,
  )

export const newestFirst = (albums: Album[]) =>
  albums.toSorted((one, other) => other.date.localeCompare(one.date))
