/*
 * Decides what a request comes to: play an offer, resume, shuffle the library, or give up. The
 * plan leads to a first offer from the finder, the library plans or the server; if that can't be
 * played, some plans search for the words instead. A playable search result is then narrowed to
 * the years, format or album that the wish names. Along the way the request's report is filled in,
 * and one budget is shared by all reads.
 */
import { libraryKinds } from '#src/library/kinds/library_kinds.ts'
import { type AlbumFilters, genreNamed } from './album_filters.ts'
import type { SiriAssistantRequest } from './assistant_request.ts'
import { libraryPlans } from './library_plans.ts'
import { narrowArtist } from './narrow_artist.ts'
import { isPlayable, mixOf, type Offer } from './offer.ts'
import { OfferFinder } from './offer_finder.ts'
import type { Plan } from './plan.ts'
import { anyMusic } from './read_spoken_wish.ts'
import { searchServer } from './server_voice_search.ts'
import type { ReportAction } from './speech_assistant_report.ts'
import type { SpeechCore } from './speech_core.ts'
import { VoiceLibrary } from './voice_library.ts'
import { voiceLog } from './voice_log.ts'
import { describeResult } from './voice_search_result.ts'
import type { VoiceWaitBudget } from './voice_wait_budget.ts'

/** What is to be done. What was found and can't be played here is unsupported. */
export type Resolution =
  | { readonly action: 'play'; readonly offer: Offer }
  | { readonly action: 'resume' | 'shuffleLibrary' | 'unsupported' | 'error' }

/**
 * Where a plan finds nothing that can be played, what was said is looked for: as it was before a phrase was heard in it, or as
 * it is.
 */
const searchedInstead: Partial<Record<Plan, 'nameBeforeFilter' | 'words'>> = {
  libraryMostPlayed: 'nameBeforeFilter',
  libraryAlbumsOfKind: 'nameBeforeFilter',
  libraryHiRes: 'nameBeforeFilter',
  chosen: 'words',
  dailyPicks: 'words',
  playlist: 'words',
}

/**
 * The report doesn't tell the two failures apart; only the resolution itself does.
 */
const reported: Record<Resolution['action'], ReportAction> = {
  play: 'playSearchResult',
  resume: 'resumeCurrent',
  shuffleLibrary: 'shuffleLibrary',
  unsupported: 'returnError',
  error: 'returnError',
}

/** Finds out what a request means to the library, and starts nothing. */
export class PlanResolver {
  readonly request: SiriAssistantRequest
  readonly #core: SpeechCore
  readonly #budget: VoiceWaitBudget
  readonly #library: VoiceLibrary
  readonly #finder: OfferFinder

  constructor(core: SpeechCore, request: SiriAssistantRequest, budget: VoiceWaitBudget) {
    this.request = request
    this.#core = core
    this.#budget = budget
    this.#library = new VoiceLibrary(core, budget)
    this.#finder = new OfferFinder(core, budget, this.#library)
  }

  async resolve(): Promise<Resolution> {
    const { report } = this.request
    const resolution = await this.#resolve()
    const { action } = resolution
    report.action = reported[action]
    // A resumed track is reported like a chosen offer, though the resolution for it carries none.
    const selected = action === 'play' ? resolution.offer : action === 'resume' ? this.#resumed : undefined
    if (selected) {
      const { result, title } = selected
      report.selected = `${describeResult(result)} '${title}'`
      report.resultType = result.type
      if (this.request.plan === 'playlist') report.action = 'playUserPlaylist'
    }
    return resolution
  }

  /** None for a station. */
  get #resumed(): Offer | undefined {
    // The empty object stands in when no track plays. Both values come from the same track, so
    // state is there whenever id is.
    const { id, state } = this.#core.transport.playQueue.currentlyPlaying?.track ?? {}
    return id === undefined ? undefined : { result: { type: 'track', id }, title: state!.title }
  }

  async #resolve(): Promise<Resolution> {
    const { plan } = this.request
    if (plan === 'error') return { action: 'error' }
    if (plan === 'shuffleDownloads' || plan === 'shuffleMyLibrary') return { action: 'shuffleLibrary' }
    if (plan === 'resume' || plan === 'moreLikeNowPlaying') {
      const { queueRestored, playQueue } = this.#core.transport
      // The queue is restored before the player is looked at; too early it would seem empty, and a
      // resume would become a shuffle. Asking for more like the playing track needs the same wait,
      // and then goes on below.
      await this.#budget.resultOf('the stored queue', () => queueRestored)
      const isThere = playQueue.currentlyPlaying !== undefined || playQueue.isPlayingRadioStream
      if (plan === 'resume') return { action: isThere ? 'resume' : 'shuffleLibrary' }
    }
    const found = await this.#offerOf(plan)
    // What the search finds goes before the first offer, even if it can't be played either. If the
    // search finds nothing, the first offer stays: a chosen album that can't be played here then
    // ends as 'unsupported', not as 'error'.
    const offer = found && isPlayable(found) ? found : ((await this.#searchInstead(plan)) ?? found)
    if (offer && isPlayable(offer)) return { action: 'play', offer }
    const how = offer ? 'found results, and none can be played here' : 'found nothing to play'
    voiceLog.warning(`${this.request.plan} ${how}`)
    return { action: offer ? 'unsupported' : 'error' }
  }

  async #offerOf(plan: Plan): Promise<Offer | undefined> {
    const { chosenItem, wish } = this.request
    if (plan === 'search') return this.#search()
    // The plan 'chosen' must come with a chosen item, and 'playlist' with a playlist in the wish.
    // Whoever sets these plans has to keep to that, as neither is checked here.
    if (plan === 'chosen') return this.#finder.offerOf(chosenItem!.result)
    if (plan === 'playlist') return this.#finder.offerOf({ type: 'playlist', id: wish.playlist!.objectId })
    return libraryPlans[plan]?.({ core: this.#core, finder: this.#finder, library: this.#library, wish })
  }

  async #searchInstead(plan: Plan): Promise<Offer | undefined> {
    const { request } = this
    // A plan that isn't in the table gets no second try. That includes 'search' itself, which
    // would only repeat what has just failed.
    const words = searchedInstead[plan]
    const canSearch =
      words === 'words' ? request.switchToSearchPlan() : words && request.searchForNameBeforeFilter()
    return canSearch ? this.#search() : undefined
  }

  /** What the server takes the words for; of things that can't be played here the first, when there is nothing else. */
  async #search(): Promise<Offer | undefined> {
    const { report, wish } = this.request
    const { albumName, artistName, genreNames, isHiRes, name, releaseYears } = wish
    const { isOnline } = this.#core.connectivity
    // Years or hi-res alone, with no artist or album, are served by filtering albums instead of
    // asking the server for words. Offline this is left out.
    if (isOnline && !artistName && !albumName && (releaseYears || isHiRes)) {
      // "songs from the sixties", "eighties jazz", "jazz in hi-res"
      const phrase = genreNames[0] ?? name
      // Final even when no album fits: the server isn't asked afterwards.
      if (anyMusic.test(phrase)) return this.#albumsOf({ isHiRes, years: releaseYears })
      // A phrase that is no known genre falls through to the server search.
      const genre = genreNamed(phrase, await this.#library.genres())
      if (genre)
        return this.#narrowed({ result: { type: 'genre', genre }, title: libraryKinds.genre.title(genre) })
    }
    const found = await searchServer(this.#core, wish, this.#budget)
    voiceLog.info(`search returned results: ${found.length}`)
    report.searchResultCount = found.length
    report.results = found.map(describeResult)
    let unplayable: Offer | undefined
    // Results are looked up one at a time in the order received, and the first playable one ends
    // the loop, so later ones cost no waiting. What narrowing makes of it is final: if an artist
    // has no favourites, the next result isn't tried.
    for (const result of found) {
      const offer = await this.#finder.offerOf(result)
      const [playable, tracks] = [offer ? 'yes' : 'no', offer?.tracks?.length ?? 0]
      voiceLog.fine(`resolving ${describeResult(result)} --> playable:${playable}, tracks:${tracks}`)
      if (offer && isPlayable(offer)) return this.#narrowed(offer)
      unplayable ??= offer
    }
    return unplayable
  }

  async #albumsOf(filters: AlbumFilters): Promise<Offer | undefined> {
    return mixOf(await this.#library.tracksOfSomeAlbums(await this.#library.albumIds(filters)))
  }

  /**
   * Expects an offer that can be played, as the track case below takes its first track unchecked.
   */
  async #narrowed(offer: Offer): Promise<Offer | undefined> {
    const { request } = this
    const { isHiRes, mediaType, reference, releaseYears } = request.wish
    const { result, tracks = [] } = offer
    switch (result.type) {
      case 'artist': {
        // The offer holds only the artist's id, while narrowing needs the popularity and albums of
        // the object. If it can't be read, nothing is offered.
        const artist = await this.#core.objects.readObject('artist', result.id)
        return artist && narrowArtist(offer, artist, request, this.#library)
      }
      case 'genre': {
        if (!isHiRes && !releaseYears) return offer
        const albums = await this.#albumsOf({ genre: result.genre, isHiRes, years: releaseYears })
        // Title and result remain those of the genre, and only the tracks come from the albums.
        // Having tracks also keeps the offer from counting as a radio.
        if (albums) return { ...offer, tracks: albums.tracks!, isShuffled: true }
        // The genre's own radio isn't limited to the user's music, so it can't stand in for "my".
        return reference === 'my' ? undefined : offer
      }
      case 'track': {
        const album = mediaType === 'album' && (await this.#finder.albumOffer(tracks[0]!.state.album.albumId))
        // When an album was asked for and a track was found, the album of that track plays; if it
        // can't be read or played, the track does.
        return album && isPlayable(album) ? album : offer
      }
      default:
        return offer
    }
  }
}
