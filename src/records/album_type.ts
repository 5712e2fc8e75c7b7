/*
 * Turns the album type words of metadata into a fixed set of types, and those into names for
 * display.
 */
import type * as z from 'zod'
import { renamed } from '#common/json_records.ts'
import { S } from '#src/l10n/s.ts'

export const AlbumType = renamed({
  main: 'Main',
  single: 'Single',
  extendedPlay: 'ExtendedPlay',
  soundtrack: 'Soundtrack',
  other: 'Other',
  unknown: 'Unknown',
})
export type AlbumType = z.infer<typeof AlbumType>

/** Metadata has more words than there are types. */
export function albumTypeFrom(word: string): AlbumType {
  // `safeParse` reports an unfamiliar word instead of throwing; that word and "Unknown" both end
  // as `other`.
  const { success, data } = AlbumType.safeParse(word)
  return success && data !== 'unknown' ? data : 'other'
}

/**
 * The table is built on each call, so the names follow the current `S.current`.
 */
export const albumTypeName = (type: AlbumType): string =>
  ({
    main: S.current.albumTypeMain,
    single: S.current.albumTypeSingle,
    extendedPlay: S.current.albumTypeEP,
    soundtrack: S.current.albumTypeSoundtrack,
    other: S.current.albumTypeOther,
    unknown: S.current.albumTypeOther,
  })[type]
