/*
 * Builds the sources around one Core and turns media ids and spoken requests into playback. A
 * media id is decoded into a log label and a function that starts the music, which is then
 * awaited; a spoken request goes to the voice player, and its outcome is reported. Both ways first
 * check the connection for a sign-in error and then answer "nothingToPlay" instead of failing.
 * Browsing, change notices and voice search share the same downloads source, and voice search
 * plays through the same player.
 */
import type { Observable } from 'rxjs'
import type { PlayDispatch } from '#platform/car/android_auto_api.ts'
import type { Core } from '#src/core/core.ts'
import { LoggingCategory } from '#src/logging/logging_category.ts'
import { SpeechAssistantReport } from '#src/speech_assistant/speech_assistant_report.ts'
import { SpeechAssistantReportsModel } from '#src/speech_assistant/speech_assistant_reports_model.ts'
import { isVoiceSearchResultType } from '#src/speech_assistant/voice_search_result.ts'
import { type CarConnections, signInErrorOf } from '../connection.ts'
import { BrowseResolver } from './browse/browse_resolver.ts'
import { BrowseUriCodec } from './browse/browse_uri_codec.ts'
import { browseContentChanges } from './browse/content_changes.ts'
import { decodePlayTarget, type PlayOptions } from './browse/play_target.ts'
import { type VoiceSearchOutcome, VoiceSearchPlayer } from './browse/voice_search_player.ts'
import { SourceFailure } from './domain.ts'
import { AndroidAutoArtworkSource } from './sources/artwork_source.ts'
import { AndroidAutoDownloadsSource } from './sources/downloads_source.ts'
import { AndroidAutoHomeSource } from './sources/home_source.ts'
import { AndroidAutoLibrarySource } from './sources/library_source.ts'
import { AndroidAutoBrowseSource } from './sources/search_source.ts'
import { AndroidAutoTransportSource } from './sources/transport_source.ts'
import { AndroidAutoVoiceSearchSource } from './sources/voice_search_source.ts'

const logger = LoggingCategory.androidAuto.child('repository.transport')

/**
 * The message carries the codec's description for logs in place of the raw id.
 */
const notFound = (why: string, mediaId: string) =>
  new SourceFailure('notFound', `${why} in ${BrowseUriCodec.describeForLog(mediaId)}`)

/** What a car can have of a `Core`: rows, pictures and a player. */
export class AndroidAutoRepository {
  readonly artwork: AndroidAutoArtworkSource
  readonly browse: BrowseResolver
  readonly downloads: AndroidAutoDownloadsSource
  readonly player: AndroidAutoTransportSource
  /** The ids of lists that are others now. */
  readonly contentChanges: Observable<readonly string[]>
  readonly #core: Core
  readonly #connections: CarConnections
  readonly #signal: AbortSignal
  readonly #home: AndroidAutoHomeSource
  readonly #voice: VoiceSearchPlayer

  /** After the signal, nothing begins to play any more. */
  constructor(core: Core, connections: CarConnections, signal: AbortSignal) {
    this.#core = core
    this.#connections = connections
    this.#signal = signal
    this.artwork = new AndroidAutoArtworkSource(core)
    this.downloads = new AndroidAutoDownloadsSource(core)
    // Takes the signal at construction, so its play methods need no signal from their callers.
    this.player = new AndroidAutoTransportSource(core, signal)
    this.#home = new AndroidAutoHomeSource(core)
    this.browse = new BrowseResolver({
      search: new AndroidAutoBrowseSource(core),
      downloads: this.downloads,
      home: this.#home,
      library: new AndroidAutoLibrarySource(core),
      connections,
    })
    // Listens to the very home and downloads sources that the resolver above was given.
    this.contentChanges = browseContentChanges(this.#home, this.downloads)
    this.#voice = new VoiceSearchPlayer(
      this.player,
      this.downloads,
      this.browse,
      new AndroidAutoVoiceSearchSource(core),
    )
  }

  /** Fails when nothing comes of it. */
  async playMediaId(mediaId: string, options?: PlayOptions): Promise<PlayDispatch> {
    // Comes before the decoding, so even an unplayable id gives "nothingToPlay" while signed out.
    if (this.#isSignedOut('playMediaId')) return 'nothingToPlay'
    // Throws for an id that can't be played, before anything is logged or started.
    const [what, play] = this.#playbackOf(mediaId, options)
    logger.info(`playMediaId ${what}`)
    // Awaited, so that a failed start rejects and "started" is returned only once play has
    // resolved.
    await play()
    return 'started'
  }

  /** What it is called in the log, and how it begins. */
  #playbackOf(mediaId: string, options?: PlayOptions): [what: string, play: () => Promise<void>] {
    const node = BrowseUriCodec.decode(mediaId)
    // The home source was built without the signal, so it is passed along here.
    if (node?.type === 'continueListening')
      return ['continueListening', () => this.#home.playContinueListening(this.#signal)]
    // Only shuffling downloads or albums is possible; any other category or action ends in the
    // error below and never reaches decodePlayTarget.
    if (node?.type === 'categoryPlay') {
      const { category, action } = node
      if (action === 'shuffle' && category === 'downloads')
        return ['shuffleDownloads', () => this.player.shuffleDownloads()]
      if (action === 'shuffle' && category === 'albums')
        return ['shuffleAll album', () => this.player.shuffleAll('album')]
      throw notFound('nothing to shuffle', mediaId)
    }
    // The only branch that uses the options; the ones above ignore them.
    const wish = decodePlayTarget(mediaId, options)
    if (!wish) throw notFound('nothing playable', mediaId)
    return [`${wish.kind} ${wish.action}`, () => this.player.play(wish)]
  }

  async playFromSearch(request: string): Promise<PlayDispatch> {
    try {
      // Only the length of the request enters the log, never its words: "play jazz" appears as
      // len=9.
      const isSignedOut = this.#isSignedOut(`playFromSearch(len=${request.length})`)
      // Being signed out is made an ordinary failed outcome, so that it is reported like a search
      // without a result.
      const outcome = isSignedOut ? { isStarted: false } : await this.#voice.play(request)
      this.#reportVoice(request, outcome)
      return outcome.isStarted ? 'started' : 'nothingToPlay'
    } catch (error) {
      // Reported before the error goes on to the caller, so a search that breaks off leaves a
      // report too.
      this.#reportVoice(request, { isStarted: false })
      throw error
    }
  }

  /** The car asks the driver to sign in by itself. */
  #isSignedOut(what: string): boolean {
    // Read anew at each call, because the connection may change during the session.
    const error = signInErrorOf(this.#connections.current)
    if (error) logger.info(`${what}: signed out (${error.code})`)
    return error !== undefined
  }

  /**
   * The hit count and kind are missing when the search broke off or never ran. A kind that isn't a
   * known result type is left out, while the rest of the report is still sent.
   */
  #reportVoice(agentData: string, { isStarted, hitCount, kind }: VoiceSearchOutcome): void {
    const report = new SpeechAssistantReport({
      assistantName: 'android_auto',
      requestId: this.#core.speechAssistantHandler.nextRequestId(),
      agentData,
      action: isStarted ? 'playSearchResult' : 'returnError',
      searchResultCount: hitCount,
      resultType: kind !== undefined && isVoiceSearchResultType(kind) ? kind : undefined,
    })
    SpeechAssistantReportsModel.instance.addReport(this.#core, report)
  }
}
