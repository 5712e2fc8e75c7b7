/*
 * Words what the log says about the Qobuz landing page. logReceived writes a list to the log
 * itself as it arrives, while qobuzLog.linesOf only returns pairs of level and text for the
 * sections of all tabs. Small helpers make the lines for loaders, carousels and the user's
 * collection, and linesOf sets their order.
 */
import { Loggers } from '#src/logging/logging_category.ts'
import type { PageFragment } from '#src/ui/page_states/page_fragments.ts'
import {
  itemCountOf,
  type LandingLogWords,
  type LogLine,
  type Sections,
} from '#src/ui/services/landing_log.ts'

/** What the log says of somebody who has none of them. */
const collection = {
  my_playlists: 'no playlistsData or empty playlists',
  my_favorite_albums: 'albumsData2 is null',
  my_favorite_artists: 'no artistsData or empty artists',
  my_favorite_tracks: 'no tracksData or empty tracks',
}

/**
 * albumId wins where an item has both; an item with neither gives an empty text, so it still takes
 * a place in the joined list.
 */
const idOf = (item: object) => ('albumId' in item ? item.albumId : 'id' in item ? item.id : '')

/** A list as the service gave it, except of what is chosen for the user. */
export function logReceived(key: string, data: unknown, entries: readonly object[]): void {
  // Goes by the start of the section key: taste_qobuzissimes and my_playlists are left out,
  // top_albums_on_qobuz is logged. A new section of personal content needs a key with one of these
  // beginnings to stay out of the log.
  if (/^(taste|my)_/.test(key)) return
  const { landingPages: log } = Loggers
  // Given as a function, so that the data is turned into text only if the logger calls it.
  log.info(() => `QobuzLandingPage: received fragment key=${key}, data=${JSON.stringify(data)}`)
  if (key !== 'grand_selection_albums') return
  log.info(() => `GenresProblem Lumo: ${key} albumIds=[${entries.map(idOf).join(', ')}]`)
}

/** Which sections there are, by the names that the loaders of the tabs have in the log. */
const loaderLine = (loader: string, sections: Sections, separator: ', ' | ','): LogLine[] => {
  if (sections.length === 0) return []
  const keys = sections.map(({ key }) => key).join(separator)
  // The separator also picks the wording: ", " gives "fragment keys: [a, b]" and "," gives
  // "fragments keys=[a,b]".
  return [['info', `${loader} ${separator === ',' ? 'fragments keys=' : 'fragment keys: '}[${keys}]`]]
}

const firstLine = ({ key }: PageFragment): LogLine => ['fine', `buildFromFragment key=${key}`]

function collectionLines(section: PageFragment): LogLine[] {
  const { key } = section
  // A section with items needs just the first line; an empty one adds a warning.
  if (itemCountOf(section) > 0) return [firstLine(section)]
  // The cast hides a missing key from the compiler: a section added to this tab needs an entry in
  // collection, or its warning begins with "undefined".
  return [
    firstLine(section),
    ['warning', `${collection[key as keyof typeof collection]} for fragment ${key}`],
  ]
}

function carouselLines(section: PageFragment, kind: 'album' | 'playlist', carousel: string): LogLine[] {
  const { key } = section
  const items = section.payload as readonly object[]
  const total = kind === 'album' ? 'totalAlbums' : 'totalPlaylists'
  // At most 50 ids, to bound the line. With 120 albums the total still says 120.
  const ids = items.slice(0, 50).map(idOf).join(',')
  return [
    firstLine(section),
    ['fine', `building ${carousel} for fragment ${key} with ${kind}s=${items.length}`],
    ['info', `fragment=${key} ${total}=${items.length} sampleIds=${ids}`],
  ]
}

/** Of a tab that can be narrowed to genres: nothing may be left of it. */
function tabLines(sections: Sections, kind: 'album' | 'playlist', carousel = `${kind} carousel`): LogLine[] {
  if (sections.length === 0) return [['info', 'tabHasAnyContent fragments=[], returning false']]
  // Reads like "press_awards_albums:albums=3 | still_trending_albums:albums=0", which gives true,
  // as one section with items is enough.
  const summary = sections.map(section => `${section.key}:${kind}s=${itemCountOf(section)}`).join(' | ')
  const hasAny = sections.some(section => itemCountOf(section) > 0)
  const line = `tabHasAnyContent fragmentsSummary=${summary} -> ${hasAny}`
  // A tab with nothing in it gets this single line at info; otherwise the same line is only fine,
  // and the carousels follow.
  if (!hasAny) return [['info', line]]
  return [
    ['fine', line],
    ['fine', `creating slivers for ${sections.length} fragments`],
    ...sections.flatMap(section => carouselLines(section, kind, carousel)),
  ]
}

export const qobuzLog: LandingLogWords<
  'newReleasesFragments' | 'playlistsFragments' | 'tasteFragments' | 'myQobuzFragments' | 'genres'
> = {
  logger: Loggers.landingPages,
  page: 'QobuzLandingPage',
  start: ['initState', 'requesting initial fragment load'],
  linesOf({
    newReleasesFragments: newReleases,
    playlistsFragments: playlists,
    tasteFragments: taste,
    myQobuzFragments: myQobuz,
    genres,
  }) {
    const counts = `newReleases=${newReleases.length}, playlists=${playlists.length}, taste=${taste.length}, myQobuz=${myQobuz.length}`
    // The playlists and the user's collection are listed twice, once with each separator, and the
    // genres are counted in only the first time. The new releases have no loader line. Sections of
    // the collection go through collectionLines, since they warn one by one and have no summary
    // for the tab.
    return [
      ...loaderLine('playlistsLoader', [...playlists, ...genres], ', '),
      ...loaderLine('playlistsLoader', playlists, ','),
      ...loaderLine('tasteLoader', taste, ', '),
      ...loaderLine('myQobuzLoader', myQobuz, ','),
      ...loaderLine('myQobuzLoader', myQobuz, ', '),
      ['fine', `pageContent build; tab fragments counts: ${counts}`],
      ...tabLines(newReleases, 'album'),
      ...tabLines(playlists, 'playlist'),
      ...tabLines(taste, 'album', 'album carousel (2)'),
      ...myQobuz.flatMap(collectionLines),
    ]
  },
}
