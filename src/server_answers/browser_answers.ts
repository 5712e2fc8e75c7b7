/*
 * Schemas for the server's answers about the lists of albums, tracks, compositions, shows and
 * genres that can be browsed, and the sorting of genres on the device. Each item schema but that
 * of genres is wrapped by `groupOf` into a group, and an answer holds an array of groups; genres
 * come as a flat list. Fields made with `orElse`, `orNone` or `listOf` may be absent, while a
 * missing plain field makes the whole parse fail. A type inferred from a schema bears the same
 * name, so one import serves both.
 */
import * as z from 'zod'
import { listOf, orElse, orNone, wholeNumber } from '#common/json_records.ts'
import { CompoundSortKeyComparator } from '#common/sort_key_comparator.ts'
import { Genre } from '#src/records/genre_records.ts'
import { AlbumId, CompositionId, TrackId } from '#src/records/object_id.ts'

const falseIfAbsent = orElse(z.boolean(), () => false)
const zeroIfAbsent = orElse(wholeNumber, () => 0)

export const AlbumBrowserItem = AlbumId.extend({
  sortKey: z.string(),
  sources: listOf(z.string()),
  librarySources: listOf(z.string()),
  isInLibrary: falseIfAbsent,
})
export type AlbumBrowserItem = z.infer<typeof AlbumBrowserItem>

/**
 * Unlike those of albums, the `sources` must be there: one track without them fails, and with it
 * the whole `TrackBrowser`.
 */
export const TrackBrowserItem = TrackId.extend({
  sortKey: z.string(),
  sources: z.array(z.string()),
  isInLibrary: falseIfAbsent,
})
export type TrackBrowserItem = z.infer<typeof TrackBrowserItem>

export const CompositionBrowserItem = CompositionId.extend({
  sortKey: z.string(),
  isInLibrary: falseIfAbsent,
})
export type CompositionBrowserItem = z.infer<typeof CompositionBrowserItem>

export const ShowBrowserItem = AlbumId.extend({
  sources: listOf(z.string()),
  librarySources: listOf(z.string()),
})
export type ShowBrowserItem = z.infer<typeof ShowBrowserItem>

/** What the items of a group have in common: the server's word for it, and whatever else it says. */
const groupOf = <Item extends z.ZodType>(item: Item) =>
  z.object({ type: orNone(z.string()), data: orNone(z.unknown()), items: z.array(item) })

export const AlbumsGroup = groupOf(AlbumBrowserItem).extend({ collaboratorName: orNone(z.string()) })
export type AlbumsGroup = z.infer<typeof AlbumsGroup>

export const TracksGroup = groupOf(TrackBrowserItem)
export type TracksGroup = z.infer<typeof TracksGroup>

export const CompositionsGroup = groupOf(CompositionBrowserItem)
export type CompositionsGroup = z.infer<typeof CompositionsGroup>

export const ShowsGroup = groupOf(ShowBrowserItem).extend({ year: orNone(wholeNumber) })
export type ShowsGroup = z.infer<typeof ShowsGroup>

export const AlbumBrowser = z.object({ groups: z.array(AlbumsGroup) })
export type AlbumBrowser = z.infer<typeof AlbumBrowser>

/** How many recordings there are with and without all parts of their work. */
export const TrackFilterInfo = z.object({
  isCompleteCount: zeroIfAbsent,
  isNotCompleteCount: zeroIfAbsent,
})
export type TrackFilterInfo = z.infer<typeof TrackFilterInfo>

/**
 * `filterInfo` itself is required; only the two counts within it may be absent.
 */
export const TrackBrowser = z.object({ groups: z.array(TracksGroup), filterInfo: TrackFilterInfo })
export type TrackBrowser = z.infer<typeof TrackBrowser>

export const CompositionBrowser = z.object({ groups: z.array(CompositionsGroup) })
export type CompositionBrowser = z.infer<typeof CompositionBrowser>

export const ShowBrowser = z.object({ groups: z.array(ShowsGroup) })
export type ShowBrowser = z.infer<typeof ShowBrowser>

/** With the keys by which genres can be sorted; see `CompoundSortKeyComparator`. */
export const GenreBrowserItem = z.object({
  genre: Genre,
  sortKeys: z.object({ name: orNone(z.string()), albumCount: orNone(z.string()) }),
})
export type GenreBrowserItem = z.infer<typeof GenreBrowserItem>

export const GenreBrowserItemsData = z.object({ items: z.array(GenreBrowserItem) })

/** What has no such key comes last. */
export function sortedGenres(
  items: readonly GenreBrowserItem[],
  key: keyof GenreBrowserItem['sortKeys'] | undefined,
  isAscending: boolean,
): GenreBrowserItem[] {
  // An empty string stays a key of its own; only an absent one becomes '\n'. Without `key` each
  // genre gets '\n', so all compare alike and the stable sort keeps the order of `items`.
  const keyOf = ({ sortKeys }: GenreBrowserItem) => (key && sortKeys[key]) ?? '\n'
  // The direction goes into the comparator. Reversing the result afterwards would bring the genres
  // without a key to the front.
  const compare = CompoundSortKeyComparator.get(isAscending)
  return items.toSorted((a, b) => compare(keyOf(a), keyOf(b)))
}
