/*
 * Builds the home page and the full page of each of its sections. For the home page three requests
 * run side by side, each under its own time limit, and one that fails turns into an empty result,
 * so a slow or broken source costs its sections and not the page. The items then pass the offline
 * gate before they are counted and cut, and become rows under the section's title. A section's own
 * page takes much the same path with higher limits.
 */
import { withTimeout } from '#common/clock.ts'
import { type PlainMessage, S } from '#src/l10n/s.ts'
import { LoggingCategory } from '#src/logging/logging_category.ts'
import { type CarConnection, isOffline } from '../../connection.ts'
import type { ContinueOffer } from '../../continue_offer.ts'
import type { OfflineGate } from '../../offline_gate.ts'
import type { MediaSummary } from '../domain.ts'
import type { BrowseChild } from './browse_child.ts'
import type { HomeSection } from './browse_uri_codec.ts'
import type { Discovery, HomeSource } from './facades.ts'
import { browsableRow, playableRow, summaryRow } from './rows.ts'

const seeMoreMs = 20_000
const pageMs = 8000
/** Without a server, all that can come is what the phone has kept. */
const offlineMs = 2000

/** One more than the page shows of a section, so that it knows whether there are more. */
const pageItems = 10
/**
 * Serves both as the limit asked of the source and as the cut after the gate, so a source that
 * returns more can't lengthen the page.
 */
const seeMoreItems = 100

const titles: Readonly<Record<HomeSection, PlainMessage>> = {
  recentlyPlayed: 'recentlyPlayed',
  listenLater: 'listenLater',
  newReleases: 'newReleasesForYou',
  tarnPlaylists: 'playlistsByTarn',
}

const nothingNew: Discovery = { newReleases: [], newReleasesHasMore: false, tarnPlaylists: [] }

type Rows = readonly BrowseChild[]
type Summaries = readonly MediaSummary[]

/** Whatever fails or takes too long is left out. */
async function inTime<T>(what: string, milliseconds: number, fallback: T, ask: () => Promise<T>): Promise<T> {
  // The await keeps a late rejection inside this try; returning the bare promise would let it pass
  // the catch. As ask() is called here too, an error thrown at once also ends in the fallback.
  try {
    return await withTimeout(ask(), milliseconds, what)
  } catch (error) {
    LoggingCategory.androidAuto.child('repository.browse').warning(`home: ${what} unavailable`, error)
    return fallback
  }
}

/** The first tab: what to go on with, and what there is to find. */
export class HomeResolver {
  readonly #home: HomeSource
  readonly #gate: OfflineGate

  constructor(home: HomeSource, gate: OfflineGate) {
    this.#home = home
    this.#gate = gate
  }

  async rows(connection: CarConnection): Promise<Rows> {
    // Read once, before any waiting, so that the number of recent rows and the tile itself agree
    // even if the offer changes meanwhile.
    const tile = this.#home.continueListening()
    const [recents, listenLater, { newReleases, newReleasesHasMore, tarnPlaylists }] = await Promise.all([
      this.#recents(pageItems, pageMs, true),
      this.#listenLater(pageItems, pageMs),
      this.#discovery(connection, pageItems, pageMs),
    ])
    const sections = await Promise.all([
      // The tile is one of the first section's nine.
      this.#section('recentlyPlayed', recents.rows, connection, {
        shown: tile ? 8 : 9,
        hasMore: recents.hasMore,
      }),
      this.#section('listenLater', listenLater, connection),
      this.#section('newReleases', newReleases, connection, { hasMore: newReleasesHasMore }),
      this.#section('tarnPlaylists', tarnPlaylists, connection),
    ])
    return [...(tile ? [tileRow(tile)] : []), ...sections.flat()]
  }

  /** All of a section. */
  async sectionRows(section: HomeSection, connection: CarConnection): Promise<Rows> {
    const items = await this.#gate.playableItems(await this.#itemsOf(section, connection), connection)
    return items.slice(0, seeMoreItems).map(item => summaryRow(item, S.current[titles[section]]))
  }

  async #itemsOf(section: HomeSection, connection: CarConnection): Promise<Summaries> {
    switch (section) {
      case 'recentlyPlayed':
        return (await this.#recents(seeMoreItems, seeMoreMs, false)).rows
      case 'listenLater':
        return this.#listenLater(seeMoreItems, seeMoreMs)
      case 'newReleases':
        return (await this.#discovery(connection, seeMoreItems, seeMoreMs)).newReleases
      case 'tarnPlaylists':
        // Asks to go without new releases, which this page would throw away.
        return (await this.#discovery(connection, seeMoreItems, seeMoreMs, { newReleases: false }))
          .tarnPlaylists
    }
  }

  /** The first rows of a section, and a way to the others. */
  async #section(
    section: HomeSection,
    items: Summaries,
    connection: CarConnection,
    { shown = 9, hasMore = false } = {},
  ): Promise<Rows> {
    const groupTitle = S.current[titles[section]]
    const playable = await this.#gate.playableItems(items, connection)
    const rows = playable.slice(0, shown).map(item => summaryRow(item, groupTitle))
    // With 9 shown, 10 playable items give 9 rows and the way to the rest. With the tile, 8 are
    // shown, so 9 items are enough for that. The source's hasMore is settled before the gate, so
    // offline it can't promise anything playable and is ignored.
    if (playable.length <= shown && (!hasMore || isOffline(connection))) return rows
    const looks = { childrenStyle: 'grid', icon: 'browse', groupTitle } as const
    return [...rows, browsableRow({ type: 'homeSection', section }, S.current.seeMore, looks)]
  }

  #recents(limit: number, milliseconds: number, besideContinueListening: boolean) {
    const none = { rows: [], hasMore: false }
    return inTime('recently played', milliseconds, none, () =>
      this.#home.recentlyPlayed(limit, besideContinueListening),
    )
  }

  #listenLater(limit: number, milliseconds: number): Promise<Summaries> {
    return inTime('listen later', milliseconds, [], async () => (await this.#home.listenLater(limit)) ?? [])
  }

  async #discovery(
    connection: CarConnection,
    limit: number,
    milliseconds: number,
    parts = { newReleases: true },
  ): Promise<Discovery> {
    if (connection === 'chosenOffline') return nothingNew
    // The wait on the home page drops from 8000 to 2000 ms in any state but online; chosenOffline
    // has returned already without asking.
    const patience = connection === 'online' ? milliseconds : offlineMs
    return inTime('discovery', patience, nothingNew, () => this.#home.discovery(limit, parts))
  }
}

/**
 * Carries the same heading as the recently played rows, so that it stands under one title with
 * them.
 */
const tileRow = ({ title, subtitle, imageId: artworkUri }: ContinueOffer): BrowseChild =>
  playableRow({ type: 'continueListening' }, title, {
    subtitle,
    artworkUri,
    icon: 'play',
    groupTitle: S.current.recentlyPlayed,
  })
