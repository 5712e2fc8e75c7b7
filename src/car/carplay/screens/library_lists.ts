/*
 * Builds the lists of albums, artists and playlists, whole or in part. The library answers with
 * items if the list is short enough and otherwise with parts, which become rows that open the same
 * kind of screen again. The id of such a row carries the part's offset, count, sort key and label,
 * and the builder reads it back when that screen is asked for. Nothing is stored in between, so
 * writing and reading the id must stay in step.
 */
import type { PlaceholderKind, RowData, ScreenKind, SectionData } from '#platform/car/carplay_api.ts'
import { type PlainMessage, S } from '#src/l10n/s.ts'
import { isOffline } from '../../connection.ts'
import type { SortedKind } from '../../sorted_lists.ts'
import type { LibrarySectionPage, LibrarySections } from '../facades.ts'
import { itemRow, opening, row, shuffleRow } from './rows.ts'
import type { ScreenBuilder } from './screen.ts'

/** The lists of the library: the screen of each, and what it says of a part of a long one. */
export const libraryLists: Readonly<
  Record<
    SortedKind,
    {
      /**
       * Serves the whole list and its parts alike; a part differs only by having an id.
       */
      readonly screen: ScreenKind
      readonly title: PlainMessage
      /**
       * Names the message that takes the number of entries in a part, for the row's subtitle.
       */
      readonly count: 'xAlbums' | 'xArtists' | 'xPlaylists'
      readonly placeholder: PlaceholderKind
    }
  >
> = {
  album: { screen: 'libraryAlbums', title: 'albums', count: 'xAlbums', placeholder: 'categoryAlbums' },
  artist: { screen: 'libraryArtists', title: 'artists', count: 'xArtists', placeholder: 'categoryArtists' },
  playlist: {
    screen: 'playlists',
    title: 'playlists',
    count: 'xPlaylists',
    placeholder: 'categoryPlaylists',
  },
}

// A part of a list has a screen of its own. Its id says which part, since the list may be cut otherwise by then.

const idOfPage = ({ offset, count, sortKey, label }: LibrarySectionPage): string =>
  [offset, count, sortKey, label].join(':')

function pageOfId(id = ''): LibrarySectionPage | undefined {
  // The label comes last because it may itself contain colons, which the sort key may not.
  // "200:50:title:Q: A" gives offset 200, count 50, sort key "title" and label "Q: A". An id that
  // doesn't match, or none, means the whole list.
  const [, offset, count, sortKey, label] = /^(\d+):(\d+):([^:]*):(.*)$/s.exec(id) ?? []
  if (sortKey === undefined || label === undefined) return undefined
  return { offset: Number(offset), count: Number(count), sortKey, label }
}

/** A row for each part, under the letters with which they begin if there aren't too many. */
function sectionRows(
  kind: SortedKind,
  { sortKey, sections }: LibrarySections,
  mostSections: number,
): readonly SectionData[] {
  const { screen, count: countText, placeholder } = libraryLists[kind]
  const rowOf = ({ offset, count, label }: LibrarySections['sections'][number]): RowData => {
    const id = idOfPage({ offset, count, sortKey, label })
    return row(id, label, opening(screen, label, id), { subtitle: S.current[countText](count), placeholder })
  }
  const letters: { readonly indexTitle: string; readonly rows: RowData[] }[] = []
  for (const section of sections) {
    // Takes the first character of the label, or "#" if the label is empty.
    const [indexTitle = '#'] = section.label
    // Compares with the last group only, so the parts must come sorted: A, B, A would make three
    // groups.
    if (letters.at(-1)?.indexTitle !== indexTitle) letters.push({ indexTitle, rows: [] })
    letters.at(-1)!.rows.push(rowOf(section))
  }
  // With more letters than sections allowed, say 27 for 25, the rows go into one section without
  // letters. Otherwise the budget would drop the last two letters with their rows.
  return letters.length > mostSections ? [{ rows: letters.flatMap(({ rows }) => rows) }] : letters
}

export const libraryList =
  (kind: SortedKind): ScreenBuilder =>
  async ({ sources: { library }, limits, connection, id }) => {
    const s = S.current
    const page = pageOfId(id)
    const title = page?.label ?? s[libraryLists[kind].title]
    const shuffle = shuffleRow('library-shuffle', { behavior: 'libraryShuffle', objectId: '' })
    const lead: readonly SectionData[] = kind === 'album' && !page ? [{ rows: [shuffle] }] : []
    // The shuffle row has no header and costs one item, so 24 items leave 23 for albums.
    const limit = Math.max(limits.items - lead.length, 0)

    // No artist is on the phone as a whole.
    const isOfDownloads = isOffline(connection) && kind !== 'artist'
    const content = async (): Promise<readonly SectionData[]> => {
      if (isOfDownloads) {
        // Offline, a part has no rows: downloads are asked for by kind, not by offset and sort
        // key.
        const items = page ? [] : await library.downloaded(kind, limit)
        return [{ rows: items.map(item => itemRow(item)) }]
      }
      const listing = await (page ? library.section(kind, page, limit) : library.listing(kind, limit))
      // Which of the two shapes came back is told by the presence of items.
      return 'items' in listing
        ? [{ rows: listing.items.map(item => itemRow(item)) }]
        : sectionRows(kind, listing, limits.sections - lead.length)
    }
    const sections = await content()
    // The shuffle row is added only if there is something to shuffle; an empty list shows its
    // message alone.
    if (sections.some(({ rows }) => rows.length > 0)) return { title, sections: [...lead, ...sections] }
    const emptySubtitle = isOfDownloads ? s.lumoIsOfflineGoOnlineOrListenToYourDownloads : s.noItemsToDisplay
    return { title, sections: [], emptySubtitle }
  }
