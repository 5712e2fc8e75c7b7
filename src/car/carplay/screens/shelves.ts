import type { RowData, ScreenKind } from '#platform/car/carplay_api.ts'
import { type PlainMessage, S } from '#src/l10n/s.ts'
import type { BrowseSource, MediaItem } from '../facades.ts'
import { itemRow, playedRow } from './rows.ts'
import { listScreen, type ScreenBuilder } from './screen.ts'

/** A part of the home screen. */
export interface Shelf {
  readonly title: PlainMessage
  /** The one with all of it. */
  readonly screen?: ScreenKind
  /** Whether it is of use when the user wants no server, and how many milliseconds it has while there is none. */
  readonly isOnPhone: boolean
  readonly offlineMs: number
  /** `isBesideOffer`: the offer to continue listening is shown, too. */
  read(browse: BrowseSource, count: number, isBesideOffer: boolean): Promise<readonly MediaItem[]>
}

const onPhone = { isOnPhone: true, offlineMs: 8000 }
const onServer = { isOnPhone: false, offlineMs: 2000 }

/** In their order on the home screen. */
export const shelves = {
  recentlyPlayed: {
    title: 'recentlyPlayed',
    screen: 'recentlyPlayedList',
    ...onPhone,
    read: (browse, count, isBesideOffer) => browse.recentlyPlayed(count, isBesideOffer),
  },
  recentlyAdded: {
    title: 'recentlyAdded',
    screen: 'recentlyAddedList',
    ...onPhone,
    read: (browse, count) => browse.recentlyAdded(count),
  },
  listenLater: {
    title: 'listenLater',
    screen: 'listenLaterList',
    ...onPhone,
    read: browse => browse.listenLater(),
  },
  dailyMixes: {
    title: 'yourDailyMixes',
    ...onServer,
    read: (browse, count) => browse.dailyMixes(count),
  },
  newReleases: {
    title: 'newReleasesForYou',
    screen: 'newReleasesList',
    ...onServer,
    read: (browse, count) => browse.newReleases(count),
  },
  playlistsByTarn: {
    title: 'playlistsByTarn',
    screen: 'playlistsByTarnList',
    ...onServer,
    read: browse => browse.playlistsByTarn(),
  },
} satisfies Record<string, Shelf>
export type ShelfName = keyof typeof shelves

/** What is to be listened to later has no badges. */
export const badgesOf = (name: ShelfName): Partial<RowData> =>
  name === 'listenLater' ? { downloadBadge: false, explicitBadge: false } : {}

/** All of a shelf. What is to be listened to later plays at once there. */
export const fullList =
  (name: ShelfName): ScreenBuilder =>
  async ({ sources, limits }) => {
    const { title, read }: Shelf = shelves[name]
    const items = await read(sources.browse, limits.items, false)
    const isPlayed = ({ kind }: MediaItem) => name === 'listenLater' && kind !== 'artist'
    return listScreen(
      S.current[title],
      items.map(item => ({ ...(isPlayed(item) ? playedRow(item) : itemRow(item)), ...badgesOf(name) })),
    )
  }
