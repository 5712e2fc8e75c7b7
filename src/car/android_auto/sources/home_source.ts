/*
 * Collects the rows of the car's home screen: what was played, what was saved for later, what the
 * server recommends and the session that can be continued. Limits are applied here, and where the
 * car offers more, the answer says whether something was left out. `changes` fires when one of the
 * local lists, the setting for them or the offer to continue changes; the server's home page isn't
 * among its sources. The offer is held by a shared cubit, which is refreshed once on construction.
 */
import { merge, type Observable } from 'rxjs'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { changeSignalOf } from '#common/throttling.ts'
import { uniqueBy } from '#common/unique_by.ts'
import { CarPlayRepository } from '#src/car_library/car_play_repository.ts'
import { readHomePage } from '#src/car_library/home_page.ts'
import { lastPlayed, openedOf } from '#src/car_library/recently_played.ts'
import { ContinueListeningCubit } from '#src/continue_listening/continue_listening_cubit.ts'
import type { Core } from '#src/core/core.ts'
import { type FoundThing, refsOf } from '#src/library/kinds/find_things.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { type ContinueOffer, continueOffer } from '../../continue_offer.ts'
import type { Discovery, HomeSource, RecentlyPlayed } from '../browse/facades.ts'
import { type MediaSummary, SourceFailure } from '../domain.ts'
import { inTime } from './server_answers.ts'
import { findSummaries, summaryOf } from './summaries.ts'

/** A track is to be heard on its album. */
function summaryOfLater(found: FoundThing<'album' | 'artist' | 'track'>): MediaSummary {
  // Several saved tracks of one album therefore give several equal summaries, which `listenLater`
  // has to reduce to one.
  if (found.kind !== 'track') return summaryOf(found)
  const { albumId, title, albumArtist, imageUri } = found.thing.state.album
  return { id: albumId, kind: 'album', title, subtitle: albumArtist, artworkUri: imageUri }
}

/** What there is to go on with, and what there is to find. */
export class AndroidAutoHomeSource implements HomeSource {
  readonly #core: Core
  readonly #offers = di.get(ContinueListeningCubit)
  readonly changes: Observable<unknown>

  constructor(core: Core) {
    this.#core = core
    const { listenLaterPreferences } = di.get(PreferencesManager)
    const lists = [core.recentManager, core.listenLaterManager, listenLaterPreferences].map(changeSignalOf)
    this.changes = merge(...lists, this.#offers.stream)
    // Whoever gets into the car has often been listening elsewhere.
    unawaited(this.#offers.refresh(), 'reading the session on connect')
  }

  async recentlyPlayed(limit: number, besideContinueListening: boolean): Promise<RecentlyPlayed> {
    const offer = besideContinueListening ? this.#offers.state : undefined
    // One more than asked for, only to learn whether there are more: with a limit of 3, four are
    // read, three are shown and the fourth makes `hasMore` true.
    const played = await lastPlayed(this.#core, limit + 1)
    const things = await openedOf(this.#core, played.slice(0, limit), { offer, anyPlaylist: true })
    return { rows: things.map(summaryOf), hasMore: played.length > limit }
  }

  async listenLater(limit: number): Promise<readonly MediaSummary[] | undefined> {
    // `undefined` means that the user has switched the row off; an empty list means that nothing
    // is saved.
    if (!di.get(PreferencesManager).listenLaterPreferences.showListenLaterOnHome) return undefined
    // The whole list is needed, because duplicates are removed before it is cut. Two tracks of one
    // album and one other album fill a limit of 2; cutting first would leave a single row.
    const things = await new CarPlayRepository(this.#core).getListenLaterItems(Number.POSITIVE_INFINITY)
    return uniqueBy(things.map(summaryOfLater), ({ id }) => id).slice(0, limit)
  }

  async discovery(limit: number, { newReleases } = { newReleases: true }): Promise<Discovery> {
    const { newReleaseIds, editorialPlaylists } = await inTime(
      'the home page',
      readHomePage(this.#core, 'androidAuto'),
    )
    // The page is read in any case, as the playlists come from it too. Without new releases the
    // empty list also makes `newReleasesHasMore` false.
    const albumIds = newReleases ? newReleaseIds : []
    return {
      newReleases: await findSummaries(this.#core, refsOf('album', albumIds.slice(0, limit))),
      newReleasesHasMore: albumIds.length > limit,
      tarnPlaylists: editorialPlaylists
        .slice(0, limit)
        .map(thing => summaryOf({ kind: 'tarnPlaylist', thing })),
    }
  }

  continueListening(): ContinueOffer | undefined {
    return continueOffer('androidAuto')
  }

  async playContinueListening(signal?: AbortSignal): Promise<void> {
    // The cubit tells of a failed start by its result, while the car's side expects a
    // `SourceFailure` with a code.
    if (!(await this.#offers.play('androidAuto', signal)))
      throw new SourceFailure('playbackRejected', 'the Continue Listening session did not start')
  }
}
