import { clock, withTimeout } from '#common/clock.ts'
import { isEqual } from '#common/equality.ts'
import { unawaited } from '#common/failures.ts'
import { StateHolder } from '#common/state_holder.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { latestWish } from '#src/library/play_requests/latest_wish.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import type { Recent } from '#src/server_answers/recent.ts'
import {
  type ContinueListeningActions,
  type ContinueListeningSurface,
  type Tap,
  today,
} from './continue_listening_actions.ts'
import { type ContinueListeningClient, ContinueListeningUnsupported } from './continue_listening_client.ts'
import { type ContinueListeningSession, carriesOn } from './continue_listening_session.ts'
import type { ContinueListeningStore } from './continue_listening_store.ts'

/** Starting: the user has asked for it, and the phone is about to play it. */
export type ContinueListeningState =
  | { readonly type: 'none'; readonly session?: undefined }
  | { readonly type: 'available' | 'starting'; readonly session: ContinueListeningSession }

export interface ContinueListeningCubitOptions {
  readonly actions: ContinueListeningActions
  readonly client: Pick<ContinueListeningClient, 'select' | 'dismiss'>
  readonly store: ContinueListeningStore
  readonly isEnabled: () => boolean
  readonly ownZoneId: () => string
  readonly profileId: () => string | undefined
  readonly isPlaying: () => boolean
  /** The same without what a car has started by itself. */
  readonly playsLocally: () => boolean
  /** How many there have been. */
  readonly listenerCommands: () => number
  /** Says whether it plays. It needn't any more once the listener `hasMovedOn`. */
  readonly play: (session: ContinueListeningSession, hasMovedOn: () => boolean) => Promise<boolean>
}

/** Milliseconds that a tap waits to learn how far the other place has come. */
const patienceAtTap = 2000
const none = { type: 'none' } as const

/** What a state is known by: the same offer doesn't appear anew. */
const markOf = ({ type, session }: ContinueListeningState) => [
  type,
  session?.zoneId,
  session?.updatedAt,
  session?.state,
  type === 'available' && session?.zoneName,
]

/** Offers to go on with what was played in another place, or here before, while the phone itself is silent. */
export class ContinueListeningCubit extends StateHolder<ContinueListeningState> {
  readonly #logger = Logger.named('ContinueListeningCubit')
  readonly #options: ContinueListeningCubitOptions
  #scope: string | undefined
  /** Grows with each other server or profile. */
  #scopes = 0
  #reads = 0
  /** The read during which the phone last began to play. What the server said by then is out of date. */
  #readWhenPlaying = 0
  /** Was on offer when the phone began to play. */
  #setAside: ContinueListeningSession | undefined
  readonly #shown = new Map<
    ContinueListeningSurface,
    { readonly day: string; readonly session: ContinueListeningSession }
  >()

  constructor(options: ContinueListeningCubitOptions) {
    super(none)
    this.#options = options
  }

  protected override isSameState(current: ContinueListeningState, next: ContinueListeningState): boolean {
    return isEqual(markOf(current), markOf(next))
  }

  #show(state: ContinueListeningState): void {
    if (!this.isClosed) this.emit(state)
  }

  // — What there is —

  /** Looks for something to offer; until the server has answered, it is what was offered last. False when that failed. */
  refresh(): Promise<boolean> {
    return this.#read({ recalls: true })
  }

  /** What was offered before the phone played is out of date. */
  refreshAfterPause(): Promise<boolean> {
    return this.#read({ recalls: false })
  }

  async #read({ recalls }: { recalls: boolean }): Promise<boolean> {
    const { client, store, isEnabled, playsLocally } = this.#options
    const profileId = this.#options.profileId()
    const { scope } = store
    this.#enter(scope)
    const read = ++this.#reads
    if (!isEnabled() || profileId === undefined) {
      if (this.state.type !== 'starting') this.#show(none)
      return true
    }
    if (recalls && this.state.type === 'none') this.#offer(store.lastSession)
    const isOvertaken = () => read !== this.#reads || scope !== store.scope
    const hasPlayedSince = () => this.#readWhenPlaying >= read
    let session: ContinueListeningSession | undefined
    let isGood = true
    try {
      session = await client.select(profileId)
      if (isOvertaken() || hasPlayedSince()) return true
      if (!playsLocally()) this.#keep(session)
    } catch (error) {
      if (!(error instanceof ContinueListeningUnsupported)) {
        this.#logger.fine(`select failed: ${error}`)
        isGood = false
        if (recalls && !hasPlayedSince()) session = store.lastSession
      }
    }
    if (!isOvertaken()) this.#offer(session)
    return isGood
  }

  #enter(scope: string | undefined): void {
    if (scope === this.#scope) return
    this.#scope = scope
    this.#scopes++
    this.#setAside = undefined
    this.#shown.clear()
    this.#show(none)
  }

  #offer(session: ContinueListeningSession | undefined): void {
    if (this.state.type === 'starting') return
    const isOffered = session && !this.#isHidden(session) && !this.#options.store.isDismissed(session)
    this.#show(isOffered ? { type: 'available', session } : none)
  }

  #isHidden({ zoneId }: ContinueListeningSession): boolean {
    const { playsLocally, isPlaying, ownZoneId } = this.#options
    return playsLocally() || (isPlaying() && zoneId === ownZoneId())
  }

  #keep(session: ContinueListeningSession | undefined): void {
    this.#options.store
      .saveLastSession(session)
      .catch(error => this.#logger.fine(`saving the last session failed: ${error}`))
  }

  // — What the phone plays itself —

  localPlaybackChanged(): void {
    if (this.isClosed) return
    const { playsLocally, isPlaying, store } = this.#options
    if (playsLocally()) {
      this.#readWhenPlaying = this.#reads
      this.#setAside ??= store.lastSession
      this.#keep(undefined)
    } else if (!isPlaying()) this.#setAside = undefined
    const { type, session } = this.state
    if (type === 'available' && this.#isHidden(session)) this.#show(none)
  }

  /** What plays was started by the car and not by the user, who may still want the offer. */
  carResumeBegan(): void {
    const session = this.#setAside
    this.#setAside = undefined
    if (session) this.#keep(session)
    unawaited(this.refresh(), 'looking for something to go on with')
  }

  // — What the user does —

  /** Says whether it plays, or something else that was asked for later. Once the signal is aborted, nothing begins to play. */
  async play(surface: ContinueListeningSurface, signal?: AbortSignal): Promise<boolean> {
    const { state } = this
    if (state.type !== 'available') return state.type === 'starting'
    const { actions, store, playsLocally, listenerCommands } = this.#options
    const { session } = state
    const { scope } = store
    const scopes = this.#scopes
    const isSameScope = () => scopes === this.#scopes && scope === store.scope
    const commands = listenerCommands()
    const hasMovedOn = () => commands !== listenerCommands() && playsLocally()
    const { carSession } = Analytics
    const shown = this.#shown.get(surface)?.session
    const tap: Tap = {
      surface,
      time: new Date(clock.now()),
      shown: shown && carriesOn(session, shown) ? shown : session,
      car: carSession && {
        id: carSession.carSessionId,
        seconds: Math.trunc(carSession.duration / 1000),
      },
    }
    const isFirst = carSession?.claimFirstPlay() ?? false
    this.#show({ type: 'starting', session })

    let started = false
    const start = async (isWanted: () => boolean) => {
      const latest = await this.#latestOf(session)
      started = isSameScope() && (await this.#start(latest, () => !isWanted() || hasMovedOn()))
      return started || hasMovedOn()
    }
    const isSettled = await latestWish(start, true, signal)
    // Whoever has other music on doesn't miss the offer; when only a car has left, it is still there for the phone.
    const plays = started || (signal?.aborted ? hasMovedOn() : isSettled)
    if (isFirst) carSession?.settleFirstPlay(started)
    if (this.isClosed) return plays
    const record = async () => {
      const first = isFirst || (started && (await carSession?.takeFirstPlayAfterHold())) || false
      if (isSameScope()) actions.recordTapped(session, tap, { started, isFirst: first })
    }
    unawaited(record(), 'reporting a tap')
    if (scopes !== this.#scopes) return plays
    this.#show(plays ? none : { type: 'available', session })
    if (!plays) unawaited(this.refresh(), 'looking for something to go on with')
    return plays
  }

  /** It may have gone on since it was offered. */
  async #latestOf(session: ContinueListeningSession): Promise<ContinueListeningSession> {
    const profileId = this.#options.profileId()
    if (profileId === undefined) return session
    try {
      const latest = await withTimeout(this.#options.client.select(profileId), patienceAtTap)
      return latest && carriesOn(latest, session) ? latest : session
    } catch (error) {
      this.#logger.fine(`select at the tap failed: ${error}`)
      return session
    }
  }

  async #start(session: ContinueListeningSession, hasMovedOn: () => boolean): Promise<boolean> {
    try {
      return await this.#options.play(session, hasMovedOn)
    } catch (error) {
      this.#logger.warning('play failed', error, stackOf(error))
      return false
    }
  }

  /** The user doesn't want to go on with it. */
  async dismiss(session: ContinueListeningSession): Promise<void> {
    const { type, session: offered } = this.state
    if (type !== 'available' || (offered !== session && !carriesOn(offered, session))) return
    const { actions, client, store } = this.#options
    const profileId = this.#options.profileId()
    this.#show(none)
    actions.recordDismissed(offered)
    const steps = await Promise.allSettled([
      store.saveDismissed(offered),
      store.saveLastSession(undefined),
      profileId !== undefined && client.dismiss(profileId, offered),
    ])
    for (const step of steps)
      if (step.status === 'rejected') this.#logger.fine(`dismiss not saved or not sent: ${step.reason}`)
  }

  reportShown(session: ContinueListeningSession, surface: ContinueListeningSurface): void {
    const day = today()
    const last = this.#shown.get(surface)
    if (last?.day === day && carriesOn(session, last.session)) return
    if (this.#options.actions.recordShown(session, surface)) this.#shown.set(surface, { day, session })
  }
}

const seedKinds = {
  artistRadio: ({ artist }: Recent) => artist?.artistId,
  albumRadio: ({ album }: Recent) => album?.albumId,
  trackRadio: ({ track }: Recent) => track?.trackId,
  genreRadio: ({ genre }: Recent) => genre?.name,
  playArtist: () => undefined,
}

function standsFor({ standsFor, albumId, radioSeed }: ContinueListeningSession, recent: Recent): boolean {
  const isRadio = recent.type === 'radio'
  if (standsFor === 'album') return !isRadio && albumId !== undefined && recent.album?.albumId === albumId
  if (standsFor !== 'radio' || !radioSeed) return false
  return isRadio && seedKinds[radioSeed.type](recent) === radioSeed.objectId
}

/** What was played of late, without what the offer is about. */
export const playedBesideContinue = (
  recents: readonly Recent[],
  { session }: ContinueListeningState,
): readonly Recent[] => (session ? recents.filter(recent => !standsFor(session, recent)) : recents)
