import { genreTree } from './catalogue.ts'
import type { Library, Track } from './library.ts'
import { Seeded } from './seeded.ts'

/** Lists that nobody made by hand: mixes, editorial playlists and what the streaming services put together. */
export interface Mix {
  id: string
  title: string
  genres: string[]
  /** The artist that it is built around, where it is. */
  artistId?: string
}

const idOfMix = (key: string) => `mix-${key}`

export function allMixes(library: Library): Mix[] {
  const artists = [...library.artists.values()].slice(0, 4).map(artist => ({
    id: idOfMix(artist.key),
    title: artist.name,
    genres: artist.genres,
    artistId: artist.id,
  }))
  const genres = Object.keys(genreTree)
    .slice(0, 4)
    .map(genre => ({ id: idOfMix(genre.toLowerCase().replace(/\W/g, '')), title: genre, genres: [genre] }))
  return [...artists, ...genres]
}

/** Tracks that go with these genres, in an order of their own for each seed. */
export function tracksFor(library: Library, seed: string, genres: string[], count: number): Track[] {
  const chance = new Seeded(seed)
  const found: { track: Track; order: number }[] = []
  for (const album of library.albums.values()) {
    const common = genres.filter(genre => album.genres.includes(genre)).length
    if (genres.length > 0 && common === 0) continue
    for (const track of library.tracksOf(album)) found.push({ track, order: chance.next() - common * 0.2 })
    // Enough to choose from, however large the library is.
    if (found.length > 1000) break
  }
  return found
    .sort((one, other) => one.order - other.order)
    .slice(0, count)
    .map(({ track }) => track)
}
