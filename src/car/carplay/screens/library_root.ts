/*
 * Builds the entry screen of the library, with a row for each list that has something in it. The
 * checks run side by side, online against the library and offline against the downloads. A check
 * of albums or artists that is slow or fails counts as a yes, so the row stays.
 */
import { TimeoutError, withTimeout } from '#common/clock.ts'
import { S } from '#src/l10n/s.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { isOffline } from '../../connection.ts'
import type { SortedKind } from '../../sorted_lists.ts'
import type { CarPlaySources } from '../facades.ts'
import { libraryLists } from './library_lists.ts'
import { opening, row } from './rows.ts'
import { listScreen, type ScreenBuilder } from './screen.ts'

/**
 * The rows wait for all the checks, so a slow one may hold up the screen this long.
 */
const patienceMs = 2000

/** Rather an empty list behind a row than no way to a full one. */
async function mayHave(what: string, answer: Promise<boolean>): Promise<boolean> {
  try {
    return await withTimeout(answer, patienceMs, `the look for ${what}`)
  } catch (error) {
    const failure =
      error instanceof TimeoutError
        ? 'missed its budget, showing the row'
        : `failed, showing the row: ${error}`
    Loggers.carPlayV2.info(`library root: ${what} check ${failure}`)
    return true
  }
}

type Lists = readonly (readonly [SortedKind, Promise<boolean>])[]

/**
 * The order here is the order of the rows. The playlists have no time limit of their own: the
 * screen waits for that answer, and fails with it.
 */
const online = ({ library }: CarPlaySources): Lists => [
  ['album', mayHave('albums', library.hasLibraryAlbums())],
  ['playlist', library.hasPlaylists()],
  ['artist', mayHave('artists', library.hasLibraryArtists())],
]

/**
 * Has no artists, since downloads are offered by album and playlist.
 */
const offline = ({ downloads }: CarPlaySources): Lists => [
  ['album', downloads.hasDownloadedAlbums()],
  ['playlist', downloads.hasDownloadedPlaylists()],
]

/** The ways to the lists that aren't empty. */
export const libraryRoot: ScreenBuilder = async ({ sources, connection }) => {
  const s = S.current
  const isOnline = !isOffline(connection)
  // Each kind becomes a list of one or none, which keeps the order whichever answer comes first.
  const lists = await Promise.all(
    (isOnline ? online : offline)(sources).map(async ([kind, answer]) => ((await answer) ? [kind] : [])),
  )
  const rows = lists.flat().map(kind => {
    const { title, screen, placeholder } = libraryLists[kind]
    return row(title, s[title], opening(screen, s[title]), { placeholder })
  })
  // Online the downloads row is there even if it is the only one. Offline it needs a list beside
  // it; otherwise the screen stays empty and says why.
  if (isOnline || rows.length > 0)
    rows.push(
      row('downloads', s.downloads, opening('downloads', s.downloads), { placeholder: 'categoryDownloads' }),
    )
  return listScreen(s.myLibrary, rows, isOnline ? undefined : s.lumoIsOfflineGoOnlineOrListenToYourDownloads)
}
