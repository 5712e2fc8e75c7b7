/*
 * Answers a search in the car with rows. A query with words goes to the search source, whose
 * sections become rows under their headings. If that fails as offline or unavailable, completed
 * downloads are matched by name instead; other failures reach the caller. Where nothing is found,
 * one notice row stands in, so the list isn't empty.
 */
import { S } from '#src/l10n/s.ts'
import { SourceFailure } from '../domain.ts'
import type { BrowseChild } from './browse_child.ts'
import type { DownloadsSource, SearchSection, SearchSource } from './facades.ts'
import { noticeRow, summaryRow, trackRow } from './rows.ts'

const maxPerSection = 10

/** What the server finds or, without it, what the phone has by that name. */
export class SearchResolver {
  readonly #source: SearchSource
  readonly #downloads: DownloadsSource

  constructor(source: SearchSource, downloads: DownloadsSource) {
    this.#source = source
    this.#downloads = downloads
  }

  async results(query: string): Promise<readonly BrowseChild[]> {
    const words = query.trim()
    if (words === '') return [noticeRow('searchEmpty', S.current.noResultsFound)]
    try {
      const rows = sectionRows(await this.#source.search(words))
      return rows.length > 0 ? rows : [noticeRow('searchNoResults', S.current.noResultsFound)]
    } catch (failure) {
      const code = failure instanceof SourceFailure ? failure.error.code : undefined
      if (code === 'offline' || code === 'searchUnavailable') return this.#downloadsNamed(words, code)
      throw failure
    }
  }

  async #downloadsNamed(words: string, reason: 'offline' | 'searchUnavailable'): Promise<BrowseChild[]> {
    const s = S.current
    const wanted = words.toLowerCase()
    const downloads = await this.#downloads.completedDownloads()
    // The words must stand together in title or subtitle: "blue tr" finds "Blue Train", "train
    // blue" does not.
    const found = downloads.filter(({ title, subtitle = '' }) =>
      [title, subtitle].some(text => text.toLowerCase().includes(wanted)),
    )
    if (found.length > 0)
      return found.slice(0, maxPerSection).map(download => summaryRow(download, s.downloads))
    if (reason === 'searchUnavailable') return [noticeRow('searchUnavailable', s.searchNotAvailableRightNow)]
    // Offline, a phone without downloads gets another text than one whose downloads don't match.
    const text = downloads.length > 0 ? s.noResultsFound : s.youHaventDownloadedAnyMusicYet
    return [noticeRow('searchNoDownloads', text)]
  }
}

/**
 * The limit holds for each section by itself: sections of 12 and 3 items give 10 and 3 rows.
 * `kind` is also the key of the heading's text.
 */
function sectionRows(sections: readonly SearchSection[]): BrowseChild[] {
  return sections.flatMap(({ kind, items }) => {
    const groupTitle = S.current[kind]
    return items
      .slice(0, maxPerSection)
      .map(item => (item.kind === 'track' ? trackRow(item, groupTitle) : summaryRow(item, groupTitle)))
  })
}
