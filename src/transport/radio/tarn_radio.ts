/*
 * Runs the radio as a state machine over the play queue. Queue events, user choices, server
 * answers and connectivity changes ask for a pass; requests are gathered in a microtask, and the
 * pass acts on the current state: it starts the wanted session, hands the session's next item to
 * the queue or ends it. What is wanted is kept apart from the session, so that one the server has
 * lost can be started anew with its remaining items. Feedback and ids of ended sessions wait
 * together until a pass sends them. loadState has to run before queue events are heard or state is
 * stored.
 */
import { ChangeNotifier } from '#common/change_notifier.ts'
import { isEqual } from '#common/equality.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { rrlog } from '#src/engine/transport_loggers.ts'
import { reportPlayActionAnalyticsEvent } from '#src/library/play_requests/play_action_analytics.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type {
  TarnRadioDescription,
  TarnRadioRejectFeedback,
  TarnRadioType,
} from '#src/preferences/radio_session_records.ts'
import { type PlayAction, playActionFacts } from '#src/records/play_action.ts'
import type { PlayQueue } from '../queue/play_queue.ts'
import type { NextTransitionType } from '../queue/play_queue_state.ts'
import type { TransportItem } from '../tracks/transport_item.ts'
import type { TransportTrack } from '../tracks/transport_track.ts'
import type { TransportCore } from '../transport_core.ts'
import { TransportError } from '../transport_errors.ts'
import { AutomaticRadio } from './automatic_radio.ts'
import type { ContinueAfter } from './continue_after.ts'
import { RadioFeedback } from './radio_feedback.ts'
import type { RadioSeed } from './radio_seed.ts'
import { RadioSession } from './radio_session.ts'
import { startRadioSession } from './radio_session_start.ts'
import { type RadioOptions, StoredRadio, type TarnRadioState, type WantedRadio } from './stored_radio.ts'

export type TarnRadioPlayMode = 'user'

/** Milliseconds of a track's end in which the radio prepares to go on. */
const nearEnd = 30_000

/** As analytics calls what a radio is made from. */
const itemTypes: Readonly<Record<TarnRadioType, string>> = {
  artistRadio: 'performer',
  albumRadio: 'album',
  trackRadio: 'track',
  genreRadio: 'genre',
  playArtist: 'performer',
}

/**
 * Keeps music playing: goes on when the play queue has ended, and plays radios that the user asks for. The server makes
 * up their tracks. Every event asks for a pass, which takes the next step from wherever the radio is.
 */
export class TarnRadio extends ChangeNotifier {
  readonly #core: TransportCore
  readonly #playQueue: PlayQueue
  readonly #feedback: RadioFeedback
  readonly #automatic = new AutomaticRadio()
  readonly #stored = new StoredRadio()
  #options: RadioOptions = { autoRadio: true, limitToLibrary: false, filterExplicitContent: false }
  /**
   * A pass takes no step of its own in 'startingSession', which waits for the server's answer, nor
   * in 'sessionStartFailed', which lasts until a seek away from the track's end, other music,
   * endSession or a new radio.
   */
  #state: TarnRadioState = 'noSession'
  #previousState: TarnRadioState = 'noSession'
  /**
   * Outlives a lost session, which is what makes a restart possible. endSession and a failed start
   * clear it; otherwise the next pass without a session would start the same radio again.
   */
  #wanted: WantedRadio | undefined
  /**
   * Aborting it calls off a start that is under way.
   */
  #starting: AbortController | undefined
  /**
   * Lets #isQueueAsBefore tell a change made to the queue during a start from the queue's own
   * progress.
   */
  #queueAtStart: { readonly length: number; readonly index: number | undefined } | undefined
  #session: RadioSession | undefined
  /** Of a session that the server has lost. Its successor goes on with them. */
  #itemsLeft: readonly TransportItem[] = []
  /**
   * What listeners last heard about the supply. It is emptied with the session, so that the next
   * one is announced anew.
   */
  #told: { readonly next: TransportItem | undefined; readonly noMoreTracks: boolean } | undefined
  #isPassDue = false
  /**
   * Until this is true storeState does nothing; an early change would otherwise replace the stored
   * state with the defaults above.
   */
  #isLoaded = false
  #isDestroyed = false

  constructor(core: TransportCore, playQueue: PlayQueue) {
    super()
    this.#core = core
    this.#playQueue = playQueue
    this.#feedback = new RadioFeedback({
      api: core.api,
      canSend: () => !this.#isDestroyed && this.#isOnline,
      onSessionGone: (id, { retry }) => this.#invalidateSession(id, retry),
    })
    core.disposer.subscription(
      core.connectivity.statusChanges.subscribe(() => {
        if (this.#isOnline) return this.#manage()
        // Has to come before endSession, which drops the session that after() is asked of and
        // clears the queue's next radio item.
        playQueue.keepTarnRadioNext(this.#session?.after(playQueue.tarnRadioNext))
        this.endSession()
      }),
    )
  }

  get #isOnline(): boolean {
    return this.#core.connectivity.status === 'available'
  }

  /** Nothing is stored from then on. */
  destroy(): void {
    // Set first, because storing, sending feedback and a pass that is already due all check it.
    this.#isDestroyed = true
    this.#starting?.abort()
    this.#session?.end()
    this.dispose()
  }

  // — For views —

  get state(): TarnRadioState {
    return this.#state
  }

  get sessionActive(): boolean {
    return this.#state === 'sessionActive' && this.sessionId !== undefined
  }

  get sessionStarting(): boolean {
    return this.#state === 'startingSession'
  }

  get sessionId(): string | undefined {
    return this.#session?.id
  }

  get sessionSupportsFeedback(): boolean {
    return this.#session?.supportsFeedback ?? false
  }

  get sessionDescription(): TarnRadioDescription | undefined {
    return this.#session?.description
  }

  /** The session has given all that it has. */
  get noMoreTracks(): boolean {
    return this.#session?.noMoreTracks ?? false
  }

  get radioItems(): readonly TransportItem[] {
    // Between a lost session and its successor, views go on seeing the items that were left over.
    return this.#session?.items ?? this.#itemsLeft
  }

  get nextRadioItem(): TransportItem | undefined {
    return this.#session?.next
  }

  get wantedRadioSessionType(): TarnRadioType | undefined {
    return this.#wanted?.seed.type
  }

  get wantedRadioSessionObjectId(): string | undefined {
    return this.#wanted?.seed.objectId
  }

  get artistName(): string | undefined {
    return this.#wanted?.seed.artistName
  }

  // — What the user chooses —

  /** A radio begins by itself when the queue has ended. */
  get autoRadio(): boolean {
    return this.#options.autoRadio
  }

  set autoRadio(autoRadio: boolean) {
    // This option needs a pass at once: switched off, it can end an automatic radio, and switched
    // on, it can let one begin if the queue is already near its end. The other two are only read
    // when a session starts.
    if (this.#choose({ autoRadio })) this.#manage()
  }

  /** From the next session on, like the next. */
  get limitToLibrary(): boolean {
    return this.#options.limitToLibrary
  }

  set limitToLibrary(limitToLibrary: boolean) {
    this.#choose({ limitToLibrary })
  }

  get filterExplicitContent(): boolean {
    return this.#options.filterExplicitContent
  }

  set filterExplicitContent(filterExplicitContent: boolean) {
    this.#choose({ filterExplicitContent })
  }

  /** False when nothing has changed. */
  #choose(choice: Partial<RadioOptions>): boolean {
    const options = { ...this.#options, ...choice }
    if (isEqual(options, this.#options)) return false
    this.#options = options
    this.storeState()
    this.notifyListeners()
    return true
  }

  playGenreRadio(mode: TarnRadioPlayMode, profileId: string, objectId: string): void {
    this.#play(profileId, { type: 'genreRadio', objectId }, mode)
  }

  playArtistRadio(mode: TarnRadioPlayMode, profileId: string, objectId: string): void {
    this.#play(profileId, { type: 'artistRadio', objectId }, mode)
  }

  playTrackRadio(profileId: string, objectId: string): void {
    this.#play(profileId, { type: 'trackRadio', objectId })
  }

  playAlbumRadio(profileId: string, objectId: string): void {
    this.#play(profileId, { type: 'albumRadio', objectId })
  }

  /** An artist's own music. */
  playArtist(profileId: string, objectId: string, artistName: string): void {
    this.#play(profileId, { type: 'playArtist', objectId, artistName })
  }

  #play(profileId: string, seed: RadioSeed, mode: TarnRadioPlayMode = 'user'): void {
    const { type, objectId } = seed
    rrlog.fine(`play, mode=${mode}, profileId=${profileId}, type=${type}, objectId=${objectId}`)
    this.#playQueue.aboutToStartTarnRadio()
    // The old session and state have to go before the new wish is set. A pass starts a wanted
    // radio only from 'noSession' or 'sessionExpired', and a start still under way would otherwise
    // deliver the earlier radio. From 'noSession' the start also counts as new, not as a restart,
    // so its first item plays at once.
    this.#leaveSession()
    this.#setState('noSession')
    this.#wanted = { seed, profileId }
    this.#automatic.forgetWish()
    this.notifyListeners()
    reportPlayActionAnalyticsEvent(1, itemTypes[type], 'startRadio', profileId, { isRadioSession: true })
    this.#manage()
  }

  /** `byUser` when somebody has asked for that: no other radio then begins by itself after what plays now. */
  endSession({ byUser = false } = {}): void {
    // Both are read before anything is cleared, since #leaveSession and #setState change them.
    const { state, sessionId } = this
    if (sessionId !== undefined && this.#wanted)
      rrlog.fine(
        `end session; sessionId:${sessionId} wanted:(${this.#wanted.seed.type} ${this.#wanted.seed.objectId})`,
      )
    this.#wanted = undefined
    if (byUser) this.#automatic.endedDuring(this.#playQueue.currentlyPlaying)
    this.#leaveSession()
    this.#setState('noSession')
    // Without an id there is nothing to report yet. If a start was under way, #tryToStart finds
    // its signal aborted, queues the id it was given and asks for the pass itself.
    if (sessionId !== undefined) this.#manage()
    if (state !== 'noSession') this.notifyListeners()
  }

  /** The server is told later. */
  #leaveSession(): void {
    this.#starting?.abort()
    this.#starting = undefined
    this.#itemsLeft = []
    this.#told = undefined
    const session = this.#session
    // Before a start has been answered there is no session, so aborting it and dropping the
    // leftovers is enough; the queue's next radio item is then not touched.
    if (!session) return
    this.#session = undefined
    session.end()
    this.#endOnServer(session.id)
    this.#playQueue.setTarnRadioNext(undefined)
  }

  readonly #endOnServer = (sessionId: string | undefined): void => {
    if (sessionId) this.#feedback.endedSessions.push(sessionId)
  }

  // — Feedback —

  /** Why the user skips this item. */
  notifyUserFeedback({ tracks }: TransportItem, feedbackType: TarnRadioRejectFeedback): void {
    const { sessionId } = this
    if (sessionId === undefined) return rrlog.severe('notifyUserFeedback called with null session')
    // Each track gets its own entry: an item of 3 tracks adds 3 entries with the same session and
    // reason.
    this.#feedback.reject.push(...tracks.map(({ trackId }) => ({ sessionId, trackId, feedbackType })))
    this.#manage()
  }

  /**
   * Items are matched by identity. Thumbs down skips the playing item, but only removes the next
   * one from the session, which then counts as not picked. Thumbs up on the next item puts it into
   * the queue and counts both as a thumb and as picked. For another item nothing is noted.
   */
  notifyUserClickThumbsUpDown(item: TransportItem, isUp: boolean): void {
    if (this.sessionId === undefined)
      return rrlog.severe('notifyUserClickThumbsUpDown called with null session')
    const playQueue = this.#playQueue
    if (item === playQueue.currentlyPlaying?.item) {
      // Noted before next(), because #addFeedback drops what comes without a session, and moving
      // on to a track that isn't the radio's ends the session.
      this.#addFeedback('thumbs', item.tracks, isUp)
      if (!isUp) {
        playQueue.noteListenerCommand('thumbs down')
        playQueue.next()
      }
    } else if (item === this.nextRadioItem) {
      if (isUp) {
        playQueue.playItem('queue', item)
        this.#addFeedback('thumbs', item.tracks, true)
      } else this.#session?.remove(item)
      this.#addFeedback('picked', item.tracks, isUp)
      playQueue.setTarnRadioNext(this.nextRadioItem)
    }
    this.#manage()
  }

  #addFeedback(list: 'picked' | 'thumbs', tracks: readonly TransportTrack[], value: boolean): void {
    const { sessionId } = this
    if (sessionId === undefined) return
    this.#feedback[list].push(...tracks.map(({ trackId }) => ({ sessionId, trackId, value })))
  }

  // — One step after the other —

  #setState(state: TarnRadioState): void {
    // Setting the same state again must not touch #previousState. After 'sessionActive',
    // 'sessionExpired' and 'startingSession' it holds 'sessionExpired', by which forgetAwaited
    // recognizes a restart.
    if (state === this.#state) return
    rrlog.fine(`state change: TarnRadioState.${this.#state} --> TarnRadioState.${state}`)
    this.#previousState = this.#state
    this.#state = state
  }

  /** Has the next pass made soon. */
  #manage(): void {
    // Several requests in a row make one pass, which runs after the current code has finished.
    // #pass lowers the flag as it begins, so that its own steps can ask for a further pass.
    if (this.#isPassDue) return
    this.#isPassDue = true
    unawaited(Promise.resolve().then(this.#pass), 'managing the radio')
  }

  readonly #pass = (): void => {
    this.#isPassDue = false
    if (this.#isDestroyed) return
    this.#session?.dropTaken()
    unawaited(this.#feedback.send(), 'sending feedback to the radio')
    const { isContinuation, afterHash } = this.#wanted?.automatic ?? {}
    // It was the option's, and hasn't begun.
    if (afterHash && !isContinuation && !this.autoRadio) this.endSession()
    if (this.#state === 'noSession' || this.#state === 'sessionExpired') this.#manageNoSession()
    else if (this.#state === 'sessionActive') this.#manageSessionActive()
    this.storeState()
  }

  #manageNoSession(): void {
    const playQueue = this.#playQueue
    const { currentlyPlaying: playing, currentTrackDuration, currentTrackPosition } = playQueue
    // Without a session no radio item may stay lined up, such as one from a session that has just
    // expired.
    playQueue.setTarnRadioNext(undefined)
    this.#automatic.notePlaying(playing)
    const isAtEnd = playQueue.state === 'playing' && playQueue.isLastTrack
    // With a track of 200,000 ms this becomes true after position 170,000: at 170,001 there are
    // 29,999 ms left. An unknown duration of 0 never counts as near the end.
    const isNearEnd = currentTrackDuration > 0 && currentTrackDuration - currentTrackPosition < nearEnd
    if (!this.#wanted && playing && isAtEnd && isNearEnd) this.#wantAutomaticSession(playing)
    if (this.#wanted) this.#startSession(this.#wanted)
  }

  #manageSessionActive(): void {
    const playQueue = this.#playQueue
    unawaited(this.#requestMoreTracks(), 'asking the radio for more tracks')
    // Kept from before #playNow for the check at the end: when this pass plays the session's last
    // item, `next` is still set, and the session isn't ended in the same pass.
    const { nextRadioItem: next } = this
    if (next && this.#isSilent) this.#playNow(next)
    playQueue.setTarnRadioNext(this.nextRadioItem)
    this.#tellOfSupply()
    if (!next && this.noMoreTracks && this.#isSilent && playQueue.isLastTrack) this.endSession()
  }

  /** Not even a station plays. */
  get #isSilent(): boolean {
    return this.#playQueue.playbackManager.current === undefined
  }

  #playNow(item: TransportItem): void {
    this.#playQueue.playItem('playNow', item)
    this.#addFeedback('picked', item.tracks, true)
  }

  async #requestMoreTracks(): Promise<void> {
    const session = this.#session
    const result = await session?.requestMoreTracks()
    // The session may have been ended or replaced during the wait, and its answer then no longer
    // matters. An empty result asks for no pass; otherwise this method and #manageSessionActive
    // would keep calling for each other.
    if (!result || session !== this.#session) return
    if (result === 'lost' && session?.id) this.#invalidateSession(session.id, true)
    this.#manage()
  }

  #tellOfSupply(): void {
    const { nextRadioItem: next, noMoreTracks } = this
    // Passes are far more frequent than changes of supply, so equal values are not announced.
    // After #leaveSession has emptied #told, its noMoreTracks reads as undefined, which equals
    // neither true nor false, and the first pass of a new session notifies.
    if (this.#told?.next === next && this.#told?.noMoreTracks === noMoreTracks) return
    this.#told = { next, noMoreTracks }
    this.notifyListeners()
  }

  // — Starting a session —

  #startSession(wanted: WantedRadio): void {
    const playQueue = this.#playQueue
    // Has to be read before the state changes. A restart asks for no track of the seed to play
    // first, and its first item doesn't interrupt what is playing.
    const isRestart = this.#state === 'sessionExpired'
    // Noted before the loop mode is switched off, so that a queue change raised by that finds the
    // same length and index and doesn't end the session being started.
    this.#noteQueueAtStart()
    this.#setState('startingSession')
    this.notifyListeners()
    if (playQueue.loopMode !== 'off') playQueue.loopMode = 'off'
    unawaited(this.#tryToStart(wanted, isRestart), 'starting a radio session')
  }

  #noteQueueAtStart(): void {
    const { queue, currentTrackIndex } = this.#playQueue
    this.#queueAtStart = { length: queue.length, index: currentTrackIndex }
  }

  async #tryToStart({ seed, profileId, automatic }: WantedRadio, isRestart: boolean): Promise<void> {
    // The signal is held locally, because #starting may already belong to a later start when the
    // answer comes.
    const { signal } = (this.#starting = new AbortController())
    const { limitToLibrary, filterExplicitContent } = this.#options
    const started = await startRadioSession({
      core: this.#core,
      signal,
      onUnwanted: this.#endOnServer,
      itemsLeft: this.#itemsLeft,
      request: {
        zoneId: '',
        profileId,
        type: seed.type,
        objectId: seed.objectId,
        preplayTrackFromSeed: !automatic && !isRestart,
        limitToLibrary,
        filterExplicitContent,
        browseSettings: di.get(PreferencesManager).browseSettings,
      },
    })
    // Also in the last moment, when it has started.
    if (!started || signal.aborted) {
      // The server has made a session that is no longer wanted, so its id is queued for ending.
      // #wanted, #starting and the state are left alone, since they may already be those of a
      // newer radio.
      if (started && 'session' in started) this.#endOnServer(started.session.id)
      return this.#manage()
    }
    if ('error' in started) return this.#startFailed(started.error)
    this.#session = started.session
    this.#itemsLeft = []
    this.#sessionStarted(seed.type, started.warning, isRestart)
  }

  #sessionStarted(type: TarnRadioType, warning: TransportError | undefined, isRestart: boolean): void {
    const playQueue = this.#playQueue
    this.#starting = undefined
    const next = this.nextRadioItem
    // Only a radio that was asked for takes over at once. An automatic or restarted one lets the
    // current track finish; #manageSessionActive plays its item when nothing else does.
    if (!this.#wanted?.automatic && !isRestart) {
      if (next) {
        this.#playNow(next)
        playQueue.setTarnRadioNext(this.nextRadioItem)
      } else
        playQueue.displayError(
          type === 'playArtist'
            ? TransportError.tarnRadioStartSessionNoContent
            : TransportError.tarnRadioStartSessionNoSimilarContent,
        )
    }
    if (warning) playQueue.displayError(warning)
    this.#setState('sessionActive')
    this.notifyListeners()
    this.#manage()
  }

  #startFailed(error: TransportError): void {
    rrlog.info('session start failed')
    // Read before #wanted is cleared, as it decides whether the music is paused.
    const isAskedFor = !this.#wanted?.automatic
    this.#starting = undefined
    this.#wanted = undefined
    // Keeps further seek events near the end of the track from trying the same radio again and
    // again.
    this.#setState('sessionStartFailed')
    // As somebody does who pauses: the queue alone would play on, since music is wanted.
    if (isAskedFor) this.#playQueue.transport.setPause('Pause')
    this.#playQueue.displayError(error)
    this.notifyListeners()
    this.#manage()
  }

  /** For a session that the server doesn't know any more. With `retry`, another takes its place. */
  #invalidateSession(sessionId: string, retry: boolean): void {
    const session = this.#session
    const isCurrent = sessionId === session?.id
    rrlog.info(`invalidating session ${sessionId} ${isCurrent ? '(current)' : ''}`)
    // Done for an earlier session too, while only the loss of the current one changes the state.
    this.#feedback.forgetSession(sessionId)
    if (!session || !isCurrent) return
    session.end()
    this.#session = undefined
    // With `retry` the wanted radio stays, 'sessionExpired' makes the next pass start it again,
    // and #tryToStart hands over these items.
    this.#itemsLeft = retry ? session.items : []
    this.#setState(retry ? 'sessionExpired' : 'noSession')
    this.notifyListeners()
    this.#manage()
  }

  // — Going on by itself —

  /** Wants a radio once one of these tracks has ended the queue, whatever the options say. */
  continueAfter(
    artistName: string | undefined,
    objectId: string,
    trackIds: ReadonlySet<string>,
    type: TarnRadioType,
  ): ContinueAfter {
    return this.#automatic.wishFor(artistName, objectId, trackIds, type)
  }

  /** Something else is to play now. */
  notePlay(action: PlayAction): void {
    if (playActionFacts[action].priority === 'now') this.#automatic.forgetWish()
  }

  /** Who has asked for a radio wants something else, or silence, before the server has answered. */
  forgetAwaited(): void {
    // The state before this one tells a restart from a first start. A restart goes on, because its
    // radio has already been playing.
    const isRestart = this.#previousState === 'sessionExpired'
    if (this.#state === 'startingSession' && !isRestart && !this.#wanted?.automatic) this.endSession()
  }

  /** To follow this track, if that is wished for or the option is on. */
  #wantAutomaticSession(after: TransportTrack): void {
    const following = this.#automatic.after(after, { isOn: this.autoRadio })
    // A continuation is kept for now: if the return below is taken because of a pause or a missing
    // connection, a later pass can still find it. Once it becomes the wanted radio it is used up.
    if (!following?.isContinuation) this.#automatic.forgetWish()
    if (!following || this.#playQueue.playbackManager.desiredPause || !this.#isOnline) return
    const { seed, isContinuation } = following
    this.#automatic.forgetWish()
    rrlog.fine(`wanted session type:${seed.type} objectId:${seed.objectId} src:${after.sourceObjectType}`)
    const automatic = { isContinuation, afterHash: after.item.itemHash }
    this.#wanted = { seed, profileId: this.#core.api.profileId, automatic }
  }

  readonly #onPlayQueueNext = (
    _: unknown,
    transition: NextTransitionType,
    from: TransportTrack | undefined,
  ): void => {
    const { currentlyPlaying: playing } = this.#playQueue
    rrlog.fine(() => `_onPlayQueueNext ${transition} from:${from} to:${playing} ${this.#debugDescription}`)
    if (transition === 'automatic' && playing?.agent === 'radio') this.#addFeedback('picked', [playing], true)
    // The queue plays on by itself until the radio is there.
    if (transition === 'automatic' && this.sessionStarting) this.#noteQueueAtStart()
    else if (playing && playing.agent !== 'radio') this.#otherMusicPlays()
    // The queue has run out without a radio being wanted during the track's last 30 seconds, so
    // the track just left becomes the one to follow.
    if (!playing && this.#state === 'noSession' && !this.#wanted && from) this.#wantAutomaticSession(from)
    this.#manage()
  }

  #otherMusicPlays(): void {
    // Other music lifts the block after a failed start, so that a radio may be tried when this
    // music ends.
    if (this.#state === 'sessionStartFailed') this.#setState('noSession')
    if (!this.#hasSession) return
    rrlog.info('(ev pqnext) radio session ended because non-radio tracks have been added to the queue')
    this.endSession()
  }

  get #hasSession(): boolean {
    return this.#state === 'sessionActive' || this.#state === 'startingSession'
  }

  readonly #onPlayQueueChange = (): void => {
    const { queue, currentTrackIndex } = this.#playQueue
    // An automatic session begins while the last ordinary track still plays. Without the check for
    // an unchanged queue, that track itself would count as foreign music and end the session.
    if (this.#hasSession && currentTrackIndex !== undefined && !this.#isQueueAsBefore) {
      const { automatic } = this.#wanted ?? {}
      if (this.#wanted && automatic)
        this.#wanted = { ...this.#wanted, automatic: { ...automatic, afterHash: '' } }
      if (queue.some(currentTrackIndex, item => item.currentTrack?.agent !== 'radio')) {
        rrlog.info('(ev qchg) radio session ended because non-radio tracks have been added to the queue')
        this.endSession()
      }
    }
    this.storeState()
    if (this.#state === 'sessionActive' && this.noMoreTracks && this.#isSilent) this.#manage()
  }

  /** Nobody has changed it since the session was wanted. */
  get #isQueueAsBefore(): boolean {
    const { queue, currentTrackIndex, currentlyPlaying } = this.#playQueue
    const { automatic } = this.#wanted ?? {}
    if (automatic && currentlyPlaying?.item.itemHash === automatic.afterHash) return true
    // Noted with 12 items at index 4, the queue is unchanged while both numbers hold; an added
    // item makes it 13 and the answer false. #onPlayQueueNext notes them again when the queue
    // moves on by itself.
    const before = this.#queueAtStart
    return (
      this.#state === 'startingSession' &&
      queue.length === before?.length &&
      currentTrackIndex === before.index
    )
  }

  readonly #onPlayQueueSeekChange = (_: unknown, __: unknown, position: number): void => {
    const { isLastTrack, currentTrackDuration, tarnRadioNext } = this.#playQueue
    if (this.#state === 'sessionActive') {
      // Positions change often, so an active session asks for a pass only when the queue's next
      // item is no longer the session's.
      if (tarnRadioNext !== this.nextRadioItem) this.#manage()
    } else if (isLastTrack) {
      // Its end is far away again, so that the radio may try once more.
      if (this.#state === 'sessionStartFailed' && currentTrackDuration - position > nearEnd)
        this.#setState('noSession')
      // While the last track plays, these events bring the pass that notices the end coming near.
      this.#manage()
    }
  }

  // — After a restart —

  get #debugDescription(): string {
    const { type, objectId } = this.#wanted?.seed ?? {}
    return (
      `TarnRadioState.${this.#state} session:${this.sessionId} items:${this.radioItems.length} ` +
      `wanted:(${type} ${objectId}) haveFeedback:${!this.#feedback.isEmpty}`
    )
  }

  storeState(): void {
    if (this.#isDestroyed || !this.#isLoaded) return
    this.#stored.store({
      options: this.#options,
      state: this.#state,
      previousState: this.#previousState,
      wanted: this.#wanted,
      session: this.#session,
      itemTexts: this.#session?.itemTexts ?? this.#itemsLeft.map(({ jsonText }) => jsonText),
      automatic: this.#automatic,
      feedback: this.#feedback,
    })
  }

  async loadState(): Promise<void> {
    rrlog.fine('loading state')
    const stored = this.#stored.load({ automatic: this.#automatic, feedback: this.#feedback })
    this.#options = stored.options
    const isStarting = stored.state === 'startingSession'
    // An application that has just been opened must not begin to play by itself.
    const goesOn = this.#playQueue.queue.current && (!isStarting || stored.wanted?.automatic)
    // Set directly, not by #setState, so that the stored previous state isn't overwritten. A start
    // that was cut off goes back to 'noSession': if it was automatic, its wish stays and the next
    // pass starts it anew; if the user had asked for it, the wish is dropped.
    this.#state = isStarting || !goesOn ? 'noSession' : stored.state
    this.#previousState = stored.previousState
    this.#wanted = goesOn ? stored.wanted : undefined
    if (this.#state === 'sessionActive') this.#restoreSession(stored)
    else this.#endOnServer(stored.session.id)
    this.#isLoaded = true
    rrlog.fine(() => this.#debugDescription)

    // Subscribed only after the state is restored, so that the handlers don't judge the queue by
    // the defaults.
    this.#playQueue.subscribeOnSeekChange(this.#onPlayQueueSeekChange)
    this.#playQueue.subscribeOnChange(this.#onPlayQueueChange)
    this.#playQueue.subscribeOnNext(this.#onPlayQueueNext)
    this.notifyListeners()
    this.#manage()
  }

  #restoreSession({ session: fields, itemTexts }: ReturnType<StoredRadio['load']>): void {
    const session = new RadioSession(this.#core, fields)
    // Set before its tracks are read, so that the session id is there for the first pass. The pass
    // after reading hands over the items.
    this.#session = session
    const read = async () => {
      await session.addStored(itemTexts)
      rrlog.fine(() => `tracks loaded: ${this.#debugDescription}`)
      this.#manage()
    }
    unawaited(read(), 'reading the radio’s tracks')
  }
}
