/*
 * Moves what a group of tracks has in common out of the single tracks, so that it can be shown
 * once above them. `takeShared` first compares all tracks, then clears the shared parts in the
 * very objects it was given.
 */
import { uniqueBy } from '#common/unique_by.ts'
import type { ArtistLite } from '#src/records/artist_records.ts'
import { artistIdOf, type CreditList, creditLists, type TrackInfo } from './track_info.ts'

/**
 * A function, as the result is filled in by `takeShared` and must not be one object for all
 * callers.
 */
const emptyInfo = (): TrackInfo => ({
  credits: [],
  composers: [],
  arrangers: [],
  librettists: [],
  lyricists: [],
  conductors: [],
  mainPerformers: [],
  ensembles: [],
  location: undefined,
  date: undefined,
  isAlsoPerformedBy: false,
  isLive: false,
})

const performersOf = ({ ensembles, mainPerformers }: TrackInfo) =>
  uniqueBy([...ensembles, ...mainPerformers], artistIdOf)

/** What all have in common, by one way of looking at them. */
function common<T>(
  infos: readonly TrackInfo[],
  partOf: (info: TrackInfo) => T,
  isSame: (a: T, b: T) => boolean,
) {
  // With no infos `first` is undefined and nothing is shared; with one, whatever it has counts as
  // shared.
  const [first, ...others] = infos.map(partOf)
  return first !== undefined && others.every(other => isSame(first, other)) ? first : undefined
}

/**
 * Order doesn't matter. Length and membership suffice as long as neither list names an artist
 * twice.
 */
const areSameArtists = (some: readonly ArtistLite[], others: readonly ArtistLite[]): boolean => {
  const ids = new Set(some.map(artistIdOf))
  return some.length === others.length && others.every(({ artistId }) => ids.has(artistId))
}

export interface Shared {
  readonly info: TrackInfo
  /** Whether those who play are among what is shared; nobody may be, too. */
  readonly hasMainPerformers: boolean
}

export const nothingShared = (): Shared => ({ info: emptyInfo(), hasMainPerformers: false })

/** Takes what all have in common out of them, to be said once. */
export function takeShared(infos: readonly TrackInfo[]): Shared {
  const shared = emptyInfo()
  shared.location = common(infos, ({ location }) => location, Object.is)
  shared.date = common(infos, ({ date }) => date, Object.is)
  const performers = common(infos, performersOf, areSameArtists)
  // Ensembles and main performers are also compared as one group, so an artist may be in either
  // list from track to track.
  const found = new Set<CreditList>(performers && ['ensembles', 'mainPerformers'])
  for (const list of creditLists) {
    const artists = common(infos, info => info[list], areSameArtists)
    // An empty list is truthy: a list that is empty in all infos counts as shared too.
    if (!artists) continue
    shared[list] = artists
    found.add(list)
  }
  // Puts the whole group under main performers, replacing what the loop set, so nobody is named
  // twice.
  if (performers) Object.assign(shared, { ensembles: [], mainPerformers: performers })
  for (const info of infos) {
    // Replaces the arrays instead of emptying them, since `shared` may hold the first info's own.
    for (const list of found) info[list] = []
    if (shared.location !== undefined) info.location = undefined
    if (shared.date !== undefined) info.date = undefined
  }
  return { info: shared, hasMainPerformers: found.has('mainPerformers') }
}
