/*
 * Turns a request for a screen into data that fits the car's limits. The kind picks a builder,
 * whose sections go behind a possible notice about the connection; then repeated row ids are told
 * apart and the whole is cut to the budget. The home screen is the one builder that is kept as an
 * object, since it remembers rows between builds.
 */
import type { ScreenData, ScreenKind, ScreenRef } from '#platform/car/carplay_api.ts'
import { S } from '#src/l10n/s.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { signInErrorOf } from '../connection.ts'
import type { CarPlaySources } from './facades.ts'
import type { CarPlayLimits } from './limits.ts'
import {
  albumDetail,
  artistDetail,
  genreDetail,
  mixDetail,
  playlistDetail,
  tarnPlaylistDetail,
} from './screens/detail_screens.ts'
import { HomeScreen } from './screens/home_screen.ts'
import { libraryList } from './screens/library_lists.ts'
import { libraryRoot } from './screens/library_root.ts'
import { nowPlayingLinks, queue } from './screens/player_screens.ts'
import { type DetailBuilder, listScreen, type ScreenBuilder, screenData } from './screens/screen.ts'
import { enforceScreenBudget } from './screens/screen_budget.ts'
import { fullList } from './screens/shelves.ts'
import { downloads, search } from './screens/tab_screens.ts'
import { tabNotice } from './tabs.ts'

/**
 * Lets a builder that needs an id stand among those that don't. Without an id, the screen is empty
 * and has the same message as title and subtitle.
 */
const ofThing =
  (build: DetailBuilder): ScreenBuilder =>
  request => {
    const { id } = request
    const title = S.current.couldNotLoadThisPage
    return id === undefined ? listScreen(title, [], title) : build({ ...request, id })
  }

/**
 * The record type demands an entry for a new screen kind before the code compiles. Home is
 * excluded because its builder has state.
 */
const builders: Readonly<Record<Exclude<ScreenKind, 'home'>, ScreenBuilder>> = {
  search,
  libraryRoot,
  libraryAlbums: libraryList('album'),
  libraryArtists: libraryList('artist'),
  playlists: libraryList('playlist'),
  playlistDetail: ofThing(playlistDetail),
  albumDetail: ofThing(albumDetail),
  artistDetail: ofThing(artistDetail),
  genreDetail: ofThing(genreDetail),
  mixDetail: ofThing(mixDetail),
  tarnPlaylistDetail: ofThing(tarnPlaylistDetail),
  downloads,
  queue,
  recentlyAddedList: fullList('recentlyAdded'),
  recentlyPlayedList: fullList('recentlyPlayed'),
  newReleasesList: fullList('newReleases'),
  playlistsByTarnList: fullList('playlistsByTarn'),
  listenLaterList: fullList('listenLater'),
  nowPlayingLinks,
}

/** Builds whatever screen the car wants to see, as far as it has room for it. */
export class ScreenDataRouter {
  readonly home = new HomeScreen()
  readonly #sources: CarPlaySources

  constructor(sources: CarPlaySources) {
    this.#sources = sources
  }

  async build(screenId: string, { kind, id }: ScreenRef, limits: CarPlayLimits): Promise<ScreenData> {
    const connection = this.#sources.connections.current
    const notice = tabNotice(kind, connection)
    const lead = notice ? [notice.section] : []
    // With a sign-in error the notice is the whole screen: no builder runs, so nothing is asked of
    // the sources.
    if (notice && signInErrorOf(connection))
      return screenData(screenId, { title: notice.tabTitle, sections: lead })
    const request = { sources: this.#sources, limits, connection, id }
    const screen = await (kind === 'home' ? this.home.build(request) : builders[kind](request))
    // The notice goes first because the budget cuts from the end. It counts against the limits
    // like other sections, so the last rows of a full screen make way for it.
    const data = screenData(screenId, { ...screen, sections: [...lead, ...screen.sections] })
    return enforceScreenBudget(data, limits, text => Loggers.carPlayV2.warning(text))
  }
}
