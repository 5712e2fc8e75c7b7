import { random } from '#common/random.ts'
import { sortedBy } from '#common/sorted_by.ts'
import type { Facets } from '../focus.ts'
import type { MusicServer } from '../music_server.ts'
import { itemsOf } from './browsed_items.ts'

const leastHiRes = 48_000

/** What was said, and how much an album is meant by it. */
const descriptions: readonly [said: RegExp, worth: (album: Facets) => number][] = [
  [
    /^hi(?:gh)?[- ]?res(?:olution)?$/i,
    ({ values }) => Number(values['sampleRates']!.some(rate => Number(rate) >= leastHiRes)),
  ],
  [/^live$/i, ({ flags }) => Number(flags['IsLive'])],
  [/^compilations?$/i, ({ flags }) => Number(flags['IsCompilation'])],
  [/^favou?rites?$/i, ({ isFavorite }) => Number(isFavorite)],
  [/^(?:most|top)[- ]played$/i, ({ plays }) => plays],
  [/^(?:something )?(?:new|newest|latest|recently added)$/i, ({ importedAt = 0 }) => importedAt],
  [/^(?:random|surprise me)?$/i, () => random.next()],
]
const around = /^(?:(?:all|some|any|an?|the|my) )+|(?:^| )(?:albums?|music|songs|tracks)$/gi

/**
 * The user's albums that are meant by "my favourite albums" or "something new", the best first. Phones know by themselves
 * what that means, but cars send what was said as it is.
 */
export function albumsDescribed(home: MusicServer, profileId: string, sentence: string): string[] {
  const description = sentence.trim().replace(around, '')
  const worth = descriptions.find(([said]) => said.test(description))?.[1]
  if (!worth) return []
  const albums = itemsOf(home, 'album', profileId).map(({ facets }) => ({
    id: facets.id,
    worth: worth(facets),
  }))
  const meant = albums.filter(album => album.worth > 0)
  return sortedBy(meant, album => album.worth, false).map(({ id }) => id)
}
