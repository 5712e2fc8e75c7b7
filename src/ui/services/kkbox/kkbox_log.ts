/*
 * Supplies the log lines of the KKBox landing page: the words for its start and end, and what
 * `linesOf` makes of its three tabs. It returns lines and writes none itself.
 */
import { Loggers } from '#src/logging/logging_category.ts'
import type { PageFragment } from '#src/ui/page_states/page_fragments.ts'
import { itemCountOf, type LandingLogWords, type LogLine, tabLine } from '#src/ui/services/landing_log.ts'

/** Where it isn't playlists that are listed. */
const otherLists: Readonly<Record<string, { type: string; missing: string }>> = {
  favorite_albums: { type: 'AlbumsData', missing: 'album ids' },
  favorite_tracks: { type: 'TracksData', missing: 'tracks data' },
}

function sectionLines(section: PageFragment): LogLine[] {
  const { key } = section
  // A key that isn't in `otherLists` gives undefined here, which stands for a list of playlists.
  const { [key]: list } = otherLists
  const line: LogLine = [
    'fine',
    `buildFromFragment for key ${key} (data type: ${list?.type ?? 'PlaylistsData'})`,
  ]
  // Playlists get no warning here, even when empty. An empty `favorite_albums` gives two lines,
  // the second being `favorite_albums fragment missing or empty album ids`.
  if (!list || itemCountOf(section) > 0) return [line]
  return [line, ['warning', `${key} fragment missing or empty ${list.missing}`]]
}

export const kkboxLog: LandingLogWords<'forYouFragments' | 'playlistsFragments' | 'myLibraryFragments'> = {
  logger: Loggers.system,
  page: 'KKBoxLandingPage',
  start: ['initState', 'requesting initial fragment load'],
  end: 'dispose',
  linesOf({ forYouFragments: forYou, playlistsFragments: playlists, myLibraryFragments: library }) {
    const lines = [
      tabLine('For you', forYou),
      tabLine('Playlists', playlists),
      tabLine('My library', library),
    ]
    // This warning comes after the three tab lines and before those of the sections.
    if (forYou.length === 0) lines.push(['warning', 'For you tab currently has no fragments'])
    return [...lines, ...[forYou, playlists, library].flat().flatMap(sectionLines)]
  },
}
