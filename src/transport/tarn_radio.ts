/*
 * Keeps one radio session with the server going and feeds its tracks to the play queue. Public
 * calls, queue events and answers from the server change the fields and then ask #manage for a
 * pass, which runs once in a microtask and acts on the state: without a session it may want one
 * and start it, with an active one it asks for more tracks and offers the next item. A start is
 * asynchronous and is given up through the controller in #starting. Changes worth keeping set
 * #isDirty, and storeState writes nothing without it. loadState fills the fields first and
 * subscribes to the queue last.
 */
import { ChangeNotifier } from '#common/change_notifier.ts'
import { delay } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { rrlog } from '#src/engine/transport_loggers.ts'
import { reportPlayActionAnalyticsEvent } from '#src/library/play_requests/play_action_analytics.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { TarnRadioPreferences } from '#src/preferences/radio_preferences.ts'
import type {
  TarnRadioDescription,
  TarnRadioRejectFeedback,
  TarnRadioType,
} from '#src/preferences/radio_session_records.ts'
import { type PlayAction, playActionFacts } from '#src/records/play_action.ts'
import { type ContinueAfter, continueAfterFromJson, continueAfterToJson } from './continue_after.ts'
import type { PlayQueue } from './play_queue.ts'
import type { NextTransitionType } from './play_queue_state.ts'
import { RadioFeedback } from './radio_feedback.ts'
import { type RadioSeed, radioSeedOf } from './radio_seed.ts'
import { RadioSession } from './radio_session.ts'
import { startRadioSession } from './radio_session_start.ts'
import type { TransportCore } from './transport_core.ts'
import { TransportError } from './transport_errors.ts'
import type { TransportItem } from './transport_item.ts'
import type { TransportTrack } from './transport_track.ts'

/** Stored by position. */
export const tarnRadioStates = [
  'noSession',
  'startingSession',
  'sessionActive',
  'sessionExpired',
  'sessionStartFailed',
] as const
/**
 * Derived from the list, so a new state is added there alone. At its end it leaves the stored
 * positions valid: 'sessionActive' is stored as 2.
 */
export type TarnRadioState = (typeof tarnRadioStates)[number]

/**
 * In this class the mode reaches nothing but the log line in #play.
 */
export type TarnRadioPlayMode = 'user'

/** Milliseconds of a track's end in which the radio prepares to go on. */
const nearEnd = 30_000
/** Milliseconds from one batch of feedback to the next. */
const feedbackPause = 3000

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
  readonly #preferences = di.get(PreferencesManager).tarnRadioPreferences
  readonly #feedback: RadioFeedback
  #state: TarnRadioState = 'noSession'
  /**
   * Kept for the stored record; no step in this class decides by it.
   */
  #previousState: TarnRadioState = 'noSession'
  #session: RadioSession | undefined
  /** Of a session that the server has lost. Its successor goes on with them. */
  #itemsLeft: readonly TransportItem[] = []

  // What the user has chosen
  #autoRadio = true
  #limitToLibrary = false
  #filterExplicitContent = false

  // The session that is to be; it stays wanted while it runs
  #wanted: RadioSeed | undefined
  #profileId = ''
  /** It begins by itself. */
  #isAutomatic = false
  /** … because of a wish to go on after certain tracks, not because of the option. */
  #isContinuation = false
  /** … after the entry with these tracks. */
  #automaticAfterHash = ''
  /**
   * Set while a start is under way. Aborting it marks that start as unwanted, even if the server's
   * answer is still to come.
   */
  #starting: AbortController | undefined
  /**
   * The queue as it was when the start began, for #isQueueAsBefore to compare with.
   */
  #queueAtStart: { readonly length: number; readonly index: number | undefined } | undefined

  /** The entry during which the user ended a radio: none begins by itself after it. */
  #endedDuringItemId = ''
  #continueAfter: ContinueAfter | undefined
  /**
   * A wish was set or cleared before loadState has run, so the stored one must not replace it.
   */
  #isContinueAfterNew = false

  #isSending = false
  #isPassDue = false
  #isDirty = false
  #isDestroyed = false
  /**
   * The supply that listeners last heard of; undefined makes #tellOfSupply notify again.
   */
  #told: { readonly next: TransportItem | undefined; readonly noMoreTracks: boolean } | undefined

  constructor(core: TransportCore, playQueue: PlayQueue) {
    super()
    this.#core = core
    this.#playQueue = playQueue
    this.#feedback = new RadioFeedback({
      api: core.api,
      onChange: () => {
        this.#isDirty = true
      },
      onSessionGone: (id, { retry }) => this.#invalidateSession(id, retry),
    })
    const { connectivity, disposer } = core
    disposer.subscription(
      connectivity.statusChanges.subscribe(status => {
        // Not `byUser`, so the entry that plays now isn't barred and a radio may still begin by
        // itself after it once the connection is back.
        if (status !== 'available') this.endSession()
      }),
    )
  }

  /** Nothing is stored from then on. */
  destroy(): void {
    // Comes first, because a pass that is already queued checks this flag and then does nothing.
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
    // A session whose id came back empty runs without one. This is then false although the state
    // is 'sessionActive', and feedback for it is dropped.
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

  /**
   * Between a lost session and its successor the leftovers stand in, so that storeState keeps them
   * too.
   */
  get radioItems(): readonly TransportItem[] {
    return this.#session?.items ?? this.#itemsLeft
  }

  get nextRadioItem(): TransportItem | undefined {
    return this.#session?.next
  }

  get wantedRadioSessionType(): TarnRadioType | undefined {
    return this.#wanted?.type
  }

  get artistName(): string | undefined {
    return this.#wanted?.artistName
  }

  // — What the user chooses —

  /** A radio begins by itself when the queue has ended. */
  get autoRadio(): boolean {
    return this.#autoRadio
  }

  set autoRadio(isOn: boolean) {
    if (isOn === this.#autoRadio) return
    this.#autoRadio = isOn
    this.#optionChanged()
    // Unlike the other two options this one matters at once: switched on near the end of the
    // queue, it may start a radio in the next pass; switched off, it may end one that is waiting
    // to begin.
    this.#manage()
  }

  /** From the next session on, like the next. */
  get limitToLibrary(): boolean {
    return this.#limitToLibrary
  }

  set limitToLibrary(isOn: boolean) {
    if (isOn === this.#limitToLibrary) return
    this.#limitToLibrary = isOn
    this.#optionChanged()
  }

  get filterExplicitContent(): boolean {
    return this.#filterExplicitContent
  }

  set filterExplicitContent(isOn: boolean) {
    if (isOn === this.#filterExplicitContent) return
    this.#filterExplicitContent = isOn
    this.#optionChanged()
  }

  #optionChanged(): void {
    this.#isDirty = true
    this.notifyListeners()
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
    this.#leaveSession()
    // A pass starts a wanted seed from 'noSession' or 'sessionExpired' only. Left at
    // 'sessionStartFailed' after an earlier failure, the new radio would never start.
    this.#setState('noSession')
    this.#want(seed, profileId)
    this.#isAutomatic = false
    this.#setContinueAfter(undefined)
    this.notifyListeners()
    reportPlayActionAnalyticsEvent(1, itemTypes[type], 'startRadio', profileId, { isRadioSession: true })
    this.#manage()
  }

  #want(seed: RadioSeed, profileId: string): void {
    this.#wanted = seed
    this.#profileId = profileId
    this.#isDirty = true
  }

  /** `byUser` when somebody has asked for that: no other radio then begins by itself after what plays now. */
  endSession({ byUser = false } = {}): void {
    // Read before #leaveSession and #setState change them: the end of this method decides by what
    // was there before.
    const { state, sessionId } = this
    if (sessionId !== undefined && this.#wanted)
      rrlog.fine(`end session; sessionId:${sessionId} wanted:(${this.#wanted.type} ${this.#wanted.objectId})`)
    this.#wanted = undefined
    if (byUser) {
      this.#setContinueAfter(undefined)
      // An empty string, when nothing plays, bars no entry.
      this.#endedDuringItemId = this.#playQueue.currentlyPlaying?.item.transportItemId ?? ''
      this.#isDirty = true
    }
    this.#leaveSession()
    this.#setState('noSession')
    // The pass sends the ended session's id to the server. Without an id there is nothing to send.
    if (sessionId !== undefined) this.#manage()
    if (state !== 'noSession') this.notifyListeners()
  }

  /** The server is told later. */
  #leaveSession(): void {
    // A start in progress sees its signal aborted and then doesn't install its session, so it
    // can't replace whatever is wanted next.
    this.#starting?.abort()
    this.#starting = undefined
    this.#itemsLeft = []
    this.#told = undefined
    const session = this.#session
    if (!session) return
    this.#session = undefined
    session.end()
    // The id only joins a list here; #sendFeedback delivers it in a later pass, which also lets it
    // survive a restart, since the list is stored.
    this.#endOnServer(session.id)
    this.#playQueue.setTarnRadioNext(undefined)
  }

  /**
   * An arrow function, because #tryToStart hands it over as a callback. An empty or missing id is
   * ignored.
   */
  readonly #endOnServer = (sessionId: string | undefined): void => {
    if (!sessionId) return
    this.#feedback.endedSessions.push(sessionId)
    this.#isDirty = true
  }

  // — Feedback —

  /** Why the user skips this item. */
  notifyUserFeedback({ tracks }: TransportItem, feedbackType: TarnRadioRejectFeedback): void {
    const { sessionId } = this
    if (sessionId === undefined) return rrlog.severe('notifyUserFeedback called with null session')
    // Feedback is kept by track, so an item with two tracks adds two entries, both under the
    // present session's id.
    this.#feedback.reject.push(...tracks.map(({ trackId }) => ({ sessionId, trackId, feedbackType })))
    this.#isDirty = true
    this.#manage()
  }

  /**
   * A vote on the playing item counts as 'thumbs', and a vote down also skips it. For the item
   * that is to come next, a vote up queues it and counts twice, as 'thumbs' and as 'picked', while
   * a vote down takes it out of the session and counts as 'picked' with false. Votes on other
   * items record nothing.
   */
  notifyUserClickThumbsUpDown(item: TransportItem, isUp: boolean): void {
    if (this.sessionId === undefined)
      return rrlog.severe('notifyUserClickThumbsUpDown called with null session')
    const playQueue = this.#playQueue
    if (item === playQueue.currentlyPlaying?.item) {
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
      // Read anew, because the item just voted on may no longer be the next one.
      playQueue.setTarnRadioNext(this.nextRadioItem)
    }
    this.#manage()
  }

  #addFeedback(list: 'picked' | 'thumbs', tracks: readonly TransportTrack[], value: boolean): void {
    const { sessionId } = this
    // Without an id the server couldn't tell which session is meant, so nothing is recorded.
    if (sessionId === undefined) return
    this.#feedback[list].push(...tracks.map(({ trackId }) => ({ sessionId, trackId, value })))
    this.#isDirty = true
  }

  /**
   * Sends one batch at a time. If something is left, it waits for the pause and asks for a pass,
   * which calls this method again; once all is sent, the chain ends.
   */
  async #sendFeedback(): Promise<void> {
    if (this.#isSending || this.#feedback.isAllSent) return
    this.#isSending = true
    try {
      await this.#feedback.send()
      if (this.#feedback.isAllSent) return
      await delay(feedbackPause)
    } finally {
      // In `finally`, so that a batch that fails doesn't block all later ones. It also comes
      // before #manage, whose pass would otherwise find sending still under way.
      this.#isSending = false
    }
    this.#manage()
  }

  // — One step after the other —

  #setState(state: TarnRadioState): void {
    // An equal state returns early, so #previousState keeps the last state that really differed.
    // Listeners aren't told here; callers do that once their other fields are set as well.
    if (state === this.#state) return
    rrlog.fine(`state change: TarnRadioState.${this.#state} --> TarnRadioState.${state}`)
    this.#previousState = this.#state
    this.#state = state
    this.#isDirty = true
  }

  /** Has the next pass made soon. */
  #manage(): void {
    // However many calls come before the pass runs, they share that one.
    if (this.#isPassDue) return
    this.#isPassDue = true
    // The promise puts the pass after the running code, so it sees the caller's changes complete
    // and not halfway.
    unawaited(Promise.resolve().then(this.#pass), 'managing the radio')
  }

  readonly #pass = (): void => {
    // Cleared before the work, so that a #manage during this pass queues another instead of being
    // swallowed.
    this.#isPassDue = false
    if (this.#isDestroyed) return
    unawaited(this.#sendFeedback(), 'sending feedback to the radio')
    // #onPlayQueueChange empties the hash once the queue has moved on under an automatic session.
    // Until then, switching the option off still ends that session; afterwards it plays on. A
    // continuation isn't bound to the option at all.
    const hasBegun = this.#automaticAfterHash === ''
    if (this.#wanted && this.#isAutomatic && !this.#isContinuation && !this.#autoRadio && !hasBegun)
      this.endSession()
    // 'startingSession' and 'sessionStartFailed' get no step here. The first waits for
    // #tryToStart, the second for other music or for a position far from the end.
    if (this.#state === 'noSession' || this.#state === 'sessionExpired') this.#manageNoSession()
    else if (this.#state === 'sessionActive') this.#manageSessionActive()
    this.storeState()
  }

  #manageNoSession(): void {
    const playQueue = this.#playQueue
    const { currentlyPlaying: playing, currentTrackDuration, currentTrackPosition } = playQueue
    playQueue.setTarnRadioNext(undefined)
    // The bar lasts as long as its entry plays. With another entry, or none, it is lifted.
    if (this.#endedDuringItemId !== '' && playing?.item.transportItemId !== this.#endedDuringItemId) {
      this.#endedDuringItemId = ''
      this.#isDirty = true
    }
    const isAtEnd = playQueue.state === 'playing' && playQueue.isLastTrack
    // With a track of 200,000 ms at 171,000, 29,000 are left, less than nearEnd, so the session is
    // prepared now. An unknown duration of 0 or below never counts as near.
    const isNearEnd = currentTrackDuration > 0 && currentTrackDuration - currentTrackPosition < nearEnd
    if (!this.#wanted && playing && isAtEnd && isNearEnd) this.#wantAutomaticSession(playing)
    // Asked again, since #wantAutomaticSession may have set it or refused. After an expired
    // session the old seed is still there, and this starts the successor.
    if (this.#wanted) this.#startSession(this.#wanted)
  }

  #manageSessionActive(): void {
    const playQueue = this.#playQueue
    // Not awaited: the pass goes on with the items at hand, and a result brings another pass.
    unawaited(this.#requestMoreTracks(), 'asking the radio for more tracks')
    const { nextRadioItem: next } = this
    if (next && this.#isSilent) this.#playNow(next)
    // Not the `next` from above, because playing that item may have changed which one follows.
    playQueue.setTarnRadioNext(this.nextRadioItem)
    this.#tellOfSupply()
    // Here the earlier `next` is meant: an item just started by this pass keeps the session alive.
    // The end comes when nothing is left, nothing plays and the queue is at its last track.
    if (!next && this.noMoreTracks && this.#isSilent && playQueue.isLastTrack) this.endSession()
  }

  /** Not even a station plays. */
  get #isSilent(): boolean {
    return this.#playQueue.playbackManager.current === undefined
  }

  #playNow(item: TransportItem): void {
    this.#playQueue.playItem('playNow', item)
    // An item started here counts as picked at once. One that follows by itself gets the same
    // entry in #onPlayQueueNext.
    this.#addFeedback('picked', item.tracks, true)
  }

  async #requestMoreTracks(): Promise<void> {
    const session = this.#session
    const result = await session?.requestMoreTracks()
    // An answer for a session that has been left in the meantime is dropped. An empty result must
    // not ask for a pass either, as that pass would ask the server again, and so on without end.
    if (!result || session !== this.#session) return
    this.#isDirty = true
    // With `retry` the items that are left are kept, and a new session goes on with them.
    if (result === 'lost' && session?.id) this.#invalidateSession(session.id, true)
    this.#manage()
  }

  #tellOfSupply(): void {
    const { nextRadioItem: next, noMoreTracks } = this
    // After #leaveSession #told is undefined, which never equals a boolean noMoreTracks, so the
    // first call for a new session always notifies.
    if (this.#told?.next === next && this.#told?.noMoreTracks === noMoreTracks) return
    this.#told = { next, noMoreTracks }
    this.#isDirty = true
    this.notifyListeners()
  }

  // — Starting a session —

  #startSession(seed: RadioSeed): void {
    const playQueue = this.#playQueue
    // Has to be read before #setState below replaces 'sessionExpired'.
    const isRestart = this.#state === 'sessionExpired'
    const { queue, currentTrackIndex } = playQueue
    this.#queueAtStart = { length: queue.length, index: currentTrackIndex }
    this.#setState('startingSession')
    this.notifyListeners()
    if (playQueue.loopMode !== 'off') playQueue.loopMode = 'off'
    unawaited(this.#tryToStart(seed, isRestart), 'starting a radio session')
  }

  async #tryToStart({ type, objectId }: RadioSeed, isRestart: boolean): Promise<void> {
    // The signal is held locally because #starting may belong to a newer start, or to none, by the
    // time this one goes on.
    const { signal } = (this.#starting = new AbortController())
    // Fixed here as well, so that the request and its session share one profile even if another is
    // wanted during the wait.
    const profileId = this.#profileId
    const started = await startRadioSession({
      api: this.#core.api,
      signal,
      onUnwanted: this.#endOnServer,
      request: {
        zoneId: '',
        profileId,
        type,
        objectId,
        preplayTrackFromSeed: !this.#isAutomatic && !isRestart,
        limitToLibrary: this.#limitToLibrary,
        filterExplicitContent: this.#filterExplicitContent,
        browseSettings: di.get(PreferencesManager).browseSettings,
      },
    })
    // Nothing came of this start; the pass looks at what is wanted now.
    if (!started) return this.#manage()
    if ('error' in started) return this.#startFailed(started.error)

    const { sessionId, items = [], supportsFeedback = false, description, status } = started.data
    // Leftovers of a lost session go in first and the new items are added behind them.
    const session = new RadioSession(this.#core, {
      id: sessionId || undefined,
      profileId,
      supportsFeedback,
      description,
      items: this.#itemsLeft,
    })
    rrlog.info(
      `session started id:${sessionId} status:${status} feedback:${supportsFeedback} desc:${description?.type} ${description?.genre?.name}`,
    )
    await session.add(items)
    // Adding items takes time, in which the user may have ended the radio. The server's session
    // exists by then, so its id is put on the list of those to be ended.
    if (signal.aborted) {
      this.#endOnServer(sessionId)
      return this.#manage()
    }
    // The leftovers stay in #itemsLeft up to this point, so a store during the start doesn't lose
    // them.
    this.#session = session
    this.#itemsLeft = []
    this.#sessionStarted(type, started.warning, isRestart)
  }

  #sessionStarted(type: TarnRadioType, warning: TransportError | undefined, isRestart: boolean): void {
    const playQueue = this.#playQueue
    this.#starting = undefined
    const next = this.nextRadioItem
    // Only a radio that the user asked for interrupts what plays. An automatic one waits until
    // #manageSessionActive finds silence, and a successor lets the present track play on.
    if (!this.#isAutomatic && !isRestart) {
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
    // A warning comes with a session that did start, so it is shown and the radio goes on.
    if (warning) playQueue.displayError(warning)
    this.#setState('sessionActive')
    this.notifyListeners()
    this.#manage()
  }

  #startFailed(error: TransportError): void {
    rrlog.info('session start failed')
    this.#starting = undefined
    // Together with the state set next, this keeps passes from repeating the failing request.
    this.#wanted = undefined
    this.#setState('sessionStartFailed')
    // An automatic start happens during other music, which may play to its end; the other kind was
    // meant to replace it, so playback pauses.
    if (!this.#isAutomatic) this.#playQueue.setPause('Pause')
    this.#playQueue.displayError(error)
    this.notifyListeners()
    this.#manage()
  }

  /** For a session that the server doesn't know any more. With `retry`, another takes its place. */
  #invalidateSession(sessionId: string, retry: boolean): void {
    const session = this.#session
    const isCurrent = sessionId === session?.id
    rrlog.info(`invalidating session ${sessionId} ${isCurrent ? '(current)' : ''}`)
    // Feedback for a lost session is useless whether or not it is the current one, so this comes
    // before that check.
    this.#feedback.forgetSession(sessionId)
    this.#isDirty = true
    if (!session || !isCurrent) return
    session.end()
    this.#session = undefined
    // With `retry`, #wanted stays set and the state becomes 'sessionExpired', from which the next
    // pass starts the successor with these items.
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
    // The ids are copied, so the caller may change its set afterwards without changing the wish.
    const wish = { trackIds: new Set(trackIds), type, objectId, artistName }
    this.#setContinueAfter(wish)
    return wish
  }

  /** Something else is to play now. */
  notePlay(action: PlayAction): void {
    // Tracks that are merely queued leave the wish alone.
    if (playActionFacts[action].priority === 'now') this.#setContinueAfter(undefined)
  }

  #setContinueAfter(wish: ContinueAfter | undefined): void {
    // Set before the comparison: even clearing a wish that isn't there is a decision, and
    // loadState must then not bring back a stored one.
    this.#isContinueAfterNew = true
    if (wish === this.#continueAfter) return
    this.#continueAfter = wish
    this.#isDirty = true
  }

  /** To follow this track, if that is wished for or the option is on. */
  #wantAutomaticSession(after: TransportTrack): void {
    // A wish holds only if the track that ends is among its ids. Otherwise it is dropped on the
    // next line, and the option alone decides.
    const wish = this.#continueAfter?.trackIds.has(after.trackId) ? this.#continueAfter : undefined
    if (!wish) this.#setContinueAfter(undefined)
    const { playbackManager } = this.#playQueue
    // Nothing begins by itself while a pause is wanted, not even for a wish.
    if (playbackManager.desiredPause || !(this.#autoRadio || wish)) return
    if (after.item.transportItemId === this.#endedDuringItemId) return
    // A wish carries type and object id itself, so it serves as the seed and goes before one
    // derived from the track.
    const seed = wish ?? radioSeedOf(after)
    if (!seed || this.#core.connectivity.status !== 'available') return
    // Used up only after all checks have passed. Without a connection the wish remains, and a
    // later pass can try again.
    this.#setContinueAfter(undefined)
    rrlog.fine(`wanted session type:${seed.type} objectId:${seed.objectId} src:${after.sourceObjectType}`)
    this.#want(seed, this.#core.api.profileId)
    this.#isAutomatic = true
    this.#isContinuation = wish !== undefined
    // Marks the entry after which the radio follows. While it plays, changes of the queue don't
    // end the session.
    this.#automaticAfterHash = after.item.itemHash
  }

  readonly #onPlayQueueNext = (
    _: unknown,
    transition: NextTransitionType,
    from: TransportTrack | undefined,
  ): void => {
    const { currentlyPlaying: playing } = this.#playQueue
    rrlog.fine(() => `_onPlayQueueNext ${transition} from:${from} to:${playing} ${this.#debugDescription}`)
    // Only an automatic transition counts as picked here; a skip to a radio track says nothing
    // about it.
    if (transition === 'automatic' && playing?.agent === 'radio') this.#addFeedback('picked', [playing], true)
    if (playing && playing.agent !== 'radio') this.#otherMusicPlays()
    // The second chance, for a queue that ran out without a session having been wanted in the last
    // 30 seconds, perhaps because no pass fell into them.
    if (!playing && this.#state === 'noSession' && !this.#wanted && from) this.#wantAutomaticSession(from)
    this.#manage()
  }

  #otherMusicPlays(): void {
    // A failure holds only for the music it happened in, so the end of this other music may start
    // a radio again.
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
    // Before anything plays there is no index to judge by, and the changes that belong to the
    // start itself must not end the radio.
    if (this.#hasSession && currentTrackIndex !== undefined && !this.#isQueueAsBefore) {
      if (this.#automaticAfterHash !== '') this.#isDirty = true
      // From here on the automatic session counts as begun, and switching the option off no longer
      // ends it.
      this.#automaticAfterHash = ''
      if (queue.some(currentTrackIndex, item => item.currentTrack?.agent !== 'radio')) {
        rrlog.info('(ev qchg) radio session ended because non-radio tracks have been added to the queue')
        this.endSession()
      }
    }
    this.storeState()
    // The last item may just have ended. No answer from the server will bring a pass any more, so
    // this one lets #manageSessionActive end the session.
    if (this.#state === 'sessionActive' && this.noMoreTracks && this.#isSilent) this.#manage()
  }

  /** Nobody has changed it since the session was wanted. */
  get #isQueueAsBefore(): boolean {
    const { queue, currentTrackIndex, currentlyPlaying } = this.#playQueue
    if (this.#isAutomatic && currentlyPlaying?.item.itemHash === this.#automaticAfterHash) return true
    // Only length and index are compared, and only during the start: with 12 entries at index 11,
    // one added entry makes 13 and counts as a change.
    const before = this.#queueAtStart
    return (
      this.#state === 'startingSession' &&
      queue.length === before?.length &&
      currentTrackIndex === before.index
    )
  }

  /**
   * Positions drive the radio: on the last track each one brings a pass, which finds out when the
   * end is near. After a failure at 240,000 ms, position 200,000 leaves 40,000 and allows another
   * try, while 215,000 leaves 25,000 and doesn't. An active session needs a pass only if the queue
   * holds an outdated next item.
   */
  readonly #onPlayQueueSeekChange = (_: unknown, __: unknown, position: number): void => {
    const { isLastTrack, currentTrackDuration, tarnRadioNext } = this.#playQueue
    if (this.#state === 'sessionActive') {
      if (tarnRadioNext !== this.nextRadioItem) this.#manage()
    } else if (isLastTrack) {
      // Its end is far away again, so that the radio may try once more.
      if (this.#state === 'sessionStartFailed' && currentTrackDuration - position > nearEnd)
        this.#setState('noSession')
      this.#manage()
    }
  }

  // — After a restart —

  get #debugDescription(): string {
    const { type, objectId } = this.#wanted ?? {}
    return (
      `TarnRadioState.${this.#state} session:${this.sessionId} items:${this.radioItems.length} ` +
      `wanted:(${type} ${objectId}) haveFeedback:${!this.#feedback.isEmpty}`
    )
  }

  storeState(): void {
    if (this.#isDestroyed || !this.#isDirty) return
    this.#isDirty = false
    rrlog.fine('storing state')
    // A failure isn't carried over a restart; the next run may try again.
    const state = this.#state === 'sessionStartFailed' ? 'noSession' : this.#state
    const stored: Partial<TarnRadioPreferences> = {
      limitToLibrary: this.#limitToLibrary,
      filterExplicitContent: this.#filterExplicitContent,
      autoRadioEnabled: this.#autoRadio,
      sessionId: this.sessionId,
      state: tarnRadioStates.indexOf(state),
      prevState: tarnRadioStates.indexOf(this.#previousState),
      sessionDescription: this.sessionDescription,
      sessionSupportsFeedback: this.sessionSupportsFeedback,
      wantedRadioSessionType: this.#wanted?.type,
      wantedRadioSessionObjectId: this.#wanted?.objectId ?? '',
      profileId: this.#profileId,
      autoSessionFlag: this.#isAutomatic,
      autoSessionRefItemHash: this.#automaticAfterHash,
      autoRadioEndedTransportItemId: this.#endedDuringItemId,
      continueAfter: continueAfterToJson(this.#continueAfter),
      autoSessionContinues: this.#isContinuation,
      pendingFeedbackPicked: this.#feedback.picked,
      pendingFeedbackThumbs: this.#feedback.thumbs,
      pendingFeedbackReject: this.#feedback.reject,
      pendingEndSession: this.#feedback.endedSessions,
      radioItems: this.radioItems.map(({ jsonText }) => jsonText),
    }
    // Undefined values are assigned too, so the id and description of an ended session don't
    // linger in the preferences.
    Object.assign(this.#preferences, stored)
  }

  async loadState(): Promise<void> {
    rrlog.fine('loading state')
    const stored = this.#preferences
    this.#limitToLibrary = stored.limitToLibrary
    this.#filterExplicitContent = stored.filterExplicitContent
    this.#autoRadio = stored.autoRadioEnabled
    // A position outside the list is read as an expired session, so a seed that is still wanted
    // gets a new one.
    const state = tarnRadioStates[stored.state] ?? 'sessionExpired'
    const isStarting = state === 'startingSession'
    // An application that has just been opened must not begin to play by itself.
    const goesOn = this.#playQueue.queue.current && (!isStarting || stored.autoSessionFlag)
    // An interrupted automatic start, stored as 1, becomes 'noSession' with its seed still wanted,
    // and the first pass starts it again. One by the user, or one without a current queue entry,
    // loses its seed as well.
    this.#state = isStarting || !goesOn ? 'noSession' : state
    this.#previousState = tarnRadioStates[stored.prevState] ?? 'noSession'
    const { wantedRadioSessionType: type, wantedRadioSessionObjectId: objectId } = stored
    this.#wanted = type && goesOn ? { type, objectId } : undefined
    this.#profileId = stored.profileId
    this.#isAutomatic = stored.autoSessionFlag
    this.#isContinuation = stored.autoSessionContinues
    this.#automaticAfterHash = stored.autoSessionRefItemHash
    this.#endedDuringItemId = stored.autoRadioEndedTransportItemId
    this.#feedback.picked = stored.pendingFeedbackPicked
    this.#feedback.thumbs = stored.pendingFeedbackThumbs
    this.#feedback.reject = stored.pendingFeedbackReject
    this.#feedback.endedSessions = stored.pendingEndSession
    // A wish made before loading is newer than the stored one and stays; the next line then has it
    // stored.
    if (!this.#isContinueAfterNew) this.#continueAfter = continueAfterFromJson(stored.continueAfter)
    this.#isDirty = this.#isContinueAfterNew
    this.#restoreSession()
    rrlog.fine(() => this.#debugDescription)

    // Subscribed only now, so that no queue event acts on half-loaded fields or stores them over
    // the saved ones.
    this.#playQueue.subscribeOnSeekChange(this.#onPlayQueueSeekChange)
    this.#playQueue.subscribeOnChange(this.#onPlayQueueChange)
    this.#playQueue.subscribeOnNext(this.#onPlayQueueNext)
    this.notifyListeners()
    this.#manage()
  }

  #restoreSession(): void {
    const {
      sessionId: id,
      sessionSupportsFeedback,
      sessionDescription,
      profileId,
      radioItems,
    } = this.#preferences
    // Relies on the state that loadState has just set. A stored id that isn't resumed is reported
    // to the server as ended.
    if (this.#state !== 'sessionActive') return this.#endOnServer(id)
    const session = new RadioSession(this.#core, {
      id,
      profileId,
      supportsFeedback: sessionSupportsFeedback,
      description: sessionDescription,
    })
    // Set before its tracks are read, so that the id and feedback work at once. Reading then asks
    // for its own pass, since the one from loadState may find no items yet.
    this.#session = session
    const read = async () => {
      await session.addStored(radioItems)
      rrlog.fine(() => `tracks loaded: ${this.#debugDescription}`)
      this.#manage()
    }
    unawaited(read(), 'reading the radio’s tracks')
  }
}
