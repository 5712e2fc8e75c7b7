import { S } from '#src/l10n/s.ts'
import { type CarConnection, isOffline } from '../../connection.ts'
import type { OfflineGate } from '../../offline_gate.ts'
import type { SortedKind } from '../../sorted_lists.ts'
import { type MediaKind, type MediaSummary, SourceFailure } from '../domain.ts'
import type { BrowseChild } from './browse_child.ts'
import type { DownloadsSource, LibraryListing, LibrarySource } from './facades.ts'
import { maxFlatRows, warnOfLength } from './row_budget.ts'
import { browsableRow, shuffleRow, summaryRow } from './rows.ts'

function itemRows(summaries: readonly MediaSummary[], groupTitle?: string): readonly BrowseChild[] {
  const rows = summaries.map(summary => summaryRow(summary, groupTitle))
  warnOfLength(rows)
  return rows
}

function listingRows(kind: SortedKind, listing: LibraryListing): readonly BrowseChild[] {
  const looks = { childrenStyle: 'list', singleItemStyle: 'list' } as const
  if ('chunks' in listing)
    return listing.chunks.map(({ label, offset, count }) =>
      browsableRow({ type: 'chunk', kind, offset, count }, label, looks),
    )
  const rows = itemRows(listing.items, listing.sortName)
  return listing.isAlphabetical ? rows.map(row => ({ ...row, singleItemStyle: 'list' as const })) : rows
}

/** The library by kinds, each list as a whole or in pieces, and the downloads. */
export class LibraryListResolver {
  readonly #library: LibrarySource
  readonly #downloads: DownloadsSource
  readonly #gate: OfflineGate

  constructor(library: LibrarySource, downloads: DownloadsSource, gate: OfflineGate) {
    this.#library = library
    this.#downloads = downloads
    this.#gate = gate
  }

  async list(kind: SortedKind, connection: CarConnection): Promise<readonly BrowseChild[]> {
    if (isOffline(connection)) return this.#offlineRows(kind, connection)
    return listingRows(kind, await this.#library.sortedList(kind))
  }

  /** A piece of a list. Without a server, what is left of the list is so short that it is shown as a whole. */
  async chunk(
    kind: MediaKind,
    range: { readonly offset: number; readonly count: number },
    connection: CarConnection,
  ): Promise<readonly BrowseChild[]> {
    if (kind !== 'album' && kind !== 'artist' && kind !== 'playlist')
      throw new SourceFailure('notFound', `the car has no sorted ${kind} list`)
    if (isOffline(connection)) return this.#offlineRows(kind, connection)
    return listingRows(kind, await this.#library.chunk(kind, range))
  }

  /** None of them is on the phone as a whole. */
  async genres(connection: CarConnection): Promise<readonly BrowseChild[]> {
    if (isOffline(connection)) return []
    return itemRows((await this.#library.genres()).slice(0, maxFlatRows))
  }

  async downloads(): Promise<readonly BrowseChild[]> {
    const downloads = await this.#downloads.completedDownloads()
    if (downloads.length === 0) return []
    return [shuffleRow('downloads', S.current.shuffle), ...itemRows(downloads.slice(0, maxFlatRows))]
  }

  async #offlineRows(kind: SortedKind, connection: CarConnection): Promise<readonly BrowseChild[]> {
    if (kind === 'playlist') {
      const isPlayable = (playlists: readonly MediaSummary[]) =>
        this.#gate.playableItems(playlists, connection)
      return listingRows(kind, await this.#library.sortedPlaylists(isPlayable))
    }
    // The server's lists may be out of reach, but every album that can be played now is a download. No artist is one.
    const albums = (await this.#downloads.completedDownloads()).filter(download => download.kind === kind)
    return itemRows(albums.slice(0, maxFlatRows), S.current.recents)
  }
}
