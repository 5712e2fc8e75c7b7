/*
 * Builds two screens for the car, one for search and one for downloads, from what the sources
 * give. Each builder waits for its items, turns them into rows and picks the sections by whether
 * there are items.
 */
import { S } from '#src/l10n/s.ts'
import { isOffline } from '../../connection.ts'
import { itemRow, nothing, row, shuffleRow } from './rows.ts'
import type { ScreenBuilder } from './screen.ts'

export const search: ScreenBuilder = async ({ sources, connection }) => {
  const s = S.current
  // Genres aren't asked for while offline; the screen then has no sections but still shows the
  // assistant cell.
  const genres = isOffline(connection) ? [] : await sources.browse.searchGenres()
  const sections =
    genres.length > 0 ? [{ header: s.genresForYou, rows: genres.map(genre => itemRow(genre)) }] : []
  return { title: s.search, sections, showAssistantCell: true }
}

export const downloads: ScreenBuilder = async ({ sources, limits }) => {
  const s = S.current
  // The shuffle row takes up one of the allowed rows: a limit of 100 asks for 99 downloads, and a
  // limit of 0 asks for 0, not -1.
  const items = await sources.downloads.completedDownloads(Math.max(limits.items - 1, 0))
  const sections =
    items.length > 0
      ? [
          { rows: [shuffleRow('downloads-shuffle', { behavior: 'downloads', objectId: '' })] },
          { rows: items.map(item => ({ ...itemRow(item), explicitBadge: false })) },
        ]
      : [{ rows: [row('downloads-empty', s.youHaventDownloadedAnyMusicYet, nothing, { enabled: false })] }]
  return { title: s.downloads, sections }
}
