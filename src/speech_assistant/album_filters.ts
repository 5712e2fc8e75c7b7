/*
 * Narrows albums and genres by what was said: words are matched to a kind of album or to a genre,
 * lists are cut by release date, and formats are judged by their resolution. The functions keep no
 * state between calls.
 */
import { heardWords } from '#common/heard_name.ts'
import { sortedBy } from '#common/sorted_by.ts'
import { isLossy } from '#src/library/audio_formats.ts'
import type { AlbumState } from '#src/library/objects/album.ts'
import type { AlbumFormat } from '#src/records/album_records.ts'
import type { FileFormat } from '#src/records/file_format.ts'
import type { Genre } from '#src/records/genre_records.ts'
import { type ReleaseYears, releaseYearOf } from './release_years.ts'

// What narrows a spoken request, applied to the library.

/** Which end of an artist's albums is asked for. */
export type ReleaseEnd = 'newest' | 'oldest'

export type AlbumKind = 'live' | 'compilation'

/**
 * Anchored at both ends, so only a phrase that is nothing but the kind counts: `my live albums`
 * does, `live at wembley` doesn't.
 */
const albumKind =
  /^(?:my\s+)?(?:(?<live>live)|compilations?)(?:\s+(?:albums?|recordings?|music|songs|tracks|versions?))?$/i

export function albumKindOf(text: string): AlbumKind | undefined {
  const found = albumKind.exec(text)
  return found ? (found.groups?.['live'] ? 'live' : 'compilation') : undefined
}

export const isOfKind = (kind: AlbumKind, { isLive, isCompilation }: AlbumState): boolean =>
  kind === 'live' ? isLive : isCompilation

/** What narrows a list of albums. */
export interface AlbumFilters {
  readonly genre?: Genre | undefined
  readonly years?: ReleaseYears | undefined
  readonly kind?: AlbumKind | undefined
  readonly isHiRes?: boolean
  readonly isFavorite?: boolean
}

const mostAlbums = 20

/** By date, those without one last. A filter leaves only what has a date. */
export function albumsToPlay<T extends { readonly date: string | undefined }>(
  albums: readonly T[],
  releaseEnd: ReleaseEnd | undefined,
  releaseYears: ReleaseYears | undefined,
): T[] {
  const isFiltered = releaseEnd !== undefined || releaseYears !== undefined
  const kept = albums.filter(({ date }) => {
    const year = releaseYearOf(date)
    // An album without a year stays only when nothing narrows the list; asking for just the newest
    // or the oldest drops it too.
    return year === undefined ? !isFiltered : (releaseYears?.has(year) ?? true)
  })
  // `~` has a higher character code than any digit, which is meant to put the undated behind the
  // dated.
  const sorted = sortedBy(kept, ({ date }) => (releaseYearOf(date) === undefined ? '~' : date!))
  // The order is from old to new, so the newest is the last. An empty list stays empty.
  if (releaseEnd === 'newest') return sorted.slice(-1)
  return sorted.slice(0, releaseEnd === 'oldest' ? 1 : mostAlbums)
}

export const lossyFileFormats = ['aac', 'mp3', 'ogg', 'wma'] as const satisfies readonly FileFormat[]

export function isHiRes(format: AlbumFormat | undefined): boolean {
  if (!format || isLossy(format.format ?? '')) return false
  // Either is enough: 44,100 Hz with 24 bits counts, and so does 48,000 Hz with 16, but not 44,100
  // with 16. An unknown value counts as 0.
  return (format.sampleRate ?? 0) > 44_100 || (format.bitsPerSample ?? 0) > 16
}

const otherGenreNames = new Map([['hip hop', 'rap']])

/** Also by its name in the user's language. */
export function genreNamed(phrase: string, genres: readonly Genre[]): Genre | undefined {
  const heard = (name: string) => heardWords(name).join(' ')
  const spoken = heard(phrase)
  const named = (words: string) =>
    genres.find(({ name, localizedName }) => heard(name) === words || heard(localizedName ?? '') === words)
  // An empty phrase must find nothing, or it would match a genre without a localized name. `hip
  // hop` is looked for as `rap` only when no genre is called `hip hop`.
  return spoken ? (named(spoken) ?? named(otherGenreNames.get(spoken) ?? spoken)) : undefined
}
