import type { Observable } from 'rxjs'
import { clock, type Timer } from '#common/clock.ts'
import { isEqual } from '#common/equality.ts'
import { unawaited } from '#common/failures.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { ServerAnswerException } from '#src/connectivity/services/server_response.ts'
import type { Event } from '#src/events/event_bus.ts'
import type { CoreDisposer } from '#src/logging/core_disposer.ts'
import { Logger } from '#src/logging/logger.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import type { Transport } from '#src/transport/transport.ts'
import { CarStartHold, isPlaying } from './car_start_hold.ts'
import { type ContinueListeningClient, ContinueListeningUnsupported } from './continue_listening_client.ts'
import type { ContinueListeningSession } from './continue_listening_session.ts'
import type { ContinueListeningStore } from './continue_listening_store.ts'
import { radioSeedOf, sessionOfQueue } from './session_of_queue.ts'

export interface ContinueListeningReporterOptions {
  readonly transport: Transport
  readonly client: Pick<ContinueListeningClient, 'report'>
  readonly store: ContinueListeningStore
  readonly ownZoneId: () => string
  readonly profileId: () => string | undefined
  readonly isEnabled: () => boolean
  /** How long a car must play until it counts, in milliseconds. */
  readonly carPlayToCount: () => number
  /** Each time that the server can be asked again. */
  readonly serverAnswers: Observable<unknown>
  readonly refreshAfterPause: () => Promise<unknown>
}

/** Belongs to the server and the profile that the scope names. */
interface Scoped {
  readonly scope: string
  readonly session: ContinueListeningSession
}

const retriesAfter = 30_000
/** With these the server says that it will never take a report. */
const refusals = [400, 413, 422]

/** Tells the server what this phone plays, so that it can go on in another place. */
export class ContinueListeningReporter {
  readonly #logger = Logger.named('ContinueListeningReporter')
  readonly #options: ContinueListeningReporterOptions
  readonly #hold: CarStartHold
  #wasPlaying = false
  /** What the latest report was about, so that none is made twice. */
  #reported: { readonly facts: unknown; readonly entry: TransportTrack | undefined } | undefined
  /** As it was when it last played, for when it stops. */
  #lastPlaying: Scoped | undefined
  #playingScope: string | undefined
  /** Of the playing track, in milliseconds. */
  #position = 0
  /** What a car plays that doesn't count yet. */
  #driveSession: Scoped | undefined
  /** One after the other, so that the server hears of things in their order. */
  #reports: Promise<unknown> = Promise.resolve()
  /** When the latest playing report was made that the server has taken. A pause is reported by itself. */
  #takenAt: string | undefined
  #retry: Timer | undefined
  #isDisposed = false

  constructor(options: ContinueListeningReporterOptions) {
    this.#options = options
    this.#hold = new CarStartHold(options.transport, options.carPlayToCount)
  }

  start(disposer: CoreDisposer): void {
    const { transport, serverAnswers } = this.#options
    this.#wasPlaying = isPlaying(transport)
    if (Analytics.carSession) this.#onCar(true)
    disposer.busHandler('playback.playqueue.state', this.#onPlaybackChange)
    disposer.busHandler('MusicAppSharedEvent.carConnectionChanged', ({ payload }: Event<boolean>) =>
      this.#onCar(payload),
    )
    transport.subscribeOnChange(this.#onPlaybackChange)
    transport.subscribeOnSeekChange(this.#onSeekChange)
    disposer.subscription(serverAnswers.subscribe(() => this.#queue(this.#sendPending)))
    // The application may have ended before the server heard the last of it.
    unawaited(
      transport.ready.then(() => this.#queue(this.#sendPending)),
      'reporting where the phone has stopped',
    )
    disposer.subscription({
      unsubscribe: () => {
        this.#isDisposed = true
        transport.unsubscribeOnChange(this.#onPlaybackChange)
        transport.unsubscribeOnSeekChange(this.#onSeekChange)
        this.#retry?.cancel()
      },
    })
  }

  // — What happens —

  readonly #onPlaybackChange = (): void => {
    const plays = isPlaying(this.#options.transport)
    const hasStopped = this.#wasPlaying && !plays
    this.#wasPlaying = plays
    this.#hold.countPlayTime(plays)
    this.#reportPlayback()
    if (hasStopped) this.#queue(this.#options.refreshAfterPause)
  }

  readonly #onSeekChange = (_: unknown, __: unknown, position: number): void => {
    const { state, isPlayingRadioStream } = this.#options.transport.playQueue
    if (isPlayingRadioStream) return
    if (state === 'playing') this.#position = position
    else if (state === 'paused') this.#reportPlayback()
  }

  #onCar(isConnected: boolean): void {
    if (isConnected) {
      const drive = this.#hold.carConnected()
      if (drive === 'goesOn') this.#rememberDrive()
      if (drive !== 'silent') return
      this.#driveSession = undefined
      this.#forgetPlaying()
      return
    }
    const time = this.#hold.carDisconnected()
    const drive = this.#driveSession
    this.#driveSession = undefined
    if (time === undefined) return
    this.#playingScope = this.#options.store.scope
    this.#reported = undefined
    this.#lastPlaying = drive
    this.#reportPlayback(time)
  }

  #forgetPlaying(): void {
    this.#lastPlaying = undefined
    this.#playingScope = undefined
  }

  #rememberDrive(): void {
    const { scope } = this.#options.store
    const session =
      this.#options.transport.playQueue.state === 'playing' && this.#sessionNow('playing', clock.now())
    if (scope !== undefined && session) this.#driveSession = { scope, session }
  }

  #sessionNow(state: 'playing' | 'paused', time: number): ContinueListeningSession | undefined {
    const { transport, ownZoneId } = this.#options
    return sessionOfQueue(transport, { state, time, zoneId: ownZoneId() })
  }

  // — What is reported —

  #reportPlayback(time = clock.now()): void {
    const { transport, store, isEnabled } = this.#options
    const { playQueue } = transport
    const { state, currentlyPlaying: entry } = playQueue
    // Nobody can go on with a station; what played before it has stopped.
    const hasStopped = state === 'stopped' || playQueue.isPlayingRadioStream
    if (hasStopped) this.#playingScope = undefined
    if (this.#hold.check()) return this.#rememberDrive()
    const profileId = this.#options.profileId()
    const { scope } = store
    if (!isEnabled() || profileId === undefined || scope === undefined) return
    if (hasStopped) return this.#reportStop(scope, profileId, time)
    if (state === 'loading' || !entry) return
    if (state === 'playing') {
      this.#playingScope = scope
      this.#position = transport.currentTrackPosition
    } else if (this.#playingScope !== scope) return

    const pausedAt = state === 'paused' ? Math.trunc(transport.currentTrackPosition / 1000) : undefined
    const { loopMode, shuffleModeActive } = playQueue
    const facts = [loopMode, pausedAt, radioSeedOf(transport), scope, shuffleModeActive, state]
    if (this.#reported?.entry === entry && isEqual(this.#reported.facts, facts)) return
    const session = this.#sessionNow(state, time)
    if (!session) return
    this.#reported = { facts, entry }
    this.#lastPlaying = state === 'playing' ? { scope, session } : undefined
    this.#report({ scope, session }, profileId)
  }

  /** Nothing is left of what played but what was last reported. */
  #reportStop(scope: string, profileId: string, time: number): void {
    const last = this.#lastPlaying
    this.#lastPlaying = undefined
    this.#reported = undefined
    if (last?.scope !== scope) return
    const session: ContinueListeningSession = {
      ...last.session,
      state: 'paused',
      seekSeconds: Math.trunc(this.#position / 1000),
      updatedAt: new Date(time).toISOString(),
    }
    this.#report({ scope, session }, profileId)
  }

  // — How it reaches the server —

  /** Stored first: the application may end at any moment. */
  #report(report: Scoped, profileId: string): void {
    unawaited(this.#options.store.savePendingReport(report.session), 'keeping a report')
    this.#queue(() => this.#send(report, profileId))
  }

  #queue(step: () => Promise<unknown>): void {
    this.#reports = this.#reports.then(step).catch(error => this.#logger.fine(`report lost: ${error}`))
  }

  /** Whether the server has taken it. */
  async #send({ scope, session }: Scoped, profileId: string): Promise<boolean> {
    const { client, store } = this.#options
    if (store.scope !== scope) return false
    let isTaken = true
    try {
      await client.report(profileId, session)
    } catch (error) {
      if (error instanceof ContinueListeningUnsupported) return false
      if (!(error instanceof ServerAnswerException && refusals.includes(error.response.status))) {
        this.#logger.fine(`report kept for later: ${error}`)
        await this.#keepForLater({ scope, session })
        return false
      }
      this.#logger.fine(`report refused: ${error}`)
      isTaken = false
    }
    if (store.scope !== scope) return isTaken
    if (isTaken && session.state === 'playing') {
      // It stays until a pause has been taken: until then others believe that the phone plays.
      this.#takenAt = session.updatedAt
      await store.savePendingReport(session)
    } else await store.clearPendingReportUpTo(session)
    return isTaken
  }

  async #keepForLater({ scope, session }: Scoped): Promise<void> {
    const { store } = this.#options
    if (store.scope !== scope) return
    this.#retry?.cancel()
    if (!this.#isDisposed) this.#retry = clock.after(retriesAfter, () => this.#queue(this.#sendPending))
    await store.savePendingReport(session)
  }

  readonly #sendPending = async (): Promise<void> => {
    const { transport, store, isEnabled, refreshAfterPause } = this.#options
    await transport.queueRestored
    const profileId = this.#options.profileId()
    const { scope, pendingReport } = store
    if (!pendingReport || !isEnabled() || profileId === undefined || scope === undefined) return
    if (pendingReport.state === 'playing' && pendingReport.updatedAt === this.#takenAt) return
    const session = this.#upToDate(pendingReport)
    const isTaken = await this.#send({ scope, session }, profileId)
    if (isTaken && session.state === 'paused') await refreshAfterPause()
  }

  /** What played then may play no more, and has come further until it stopped. */
  #upToDate(pending: ContinueListeningSession): ContinueListeningSession {
    if (pending.state === 'paused') return pending
    const { playQueue, currentTrackPosition } = this.#options.transport
    const { state, currentlyPlaying } = playQueue
    const currentId = pending.trackIds[pending.index]
    const isCurrent = !this.#hold.isOn && currentId !== undefined && currentlyPlaying?.trackId === currentId
    const playedFor = Math.max(0, currentTrackPosition - pending.seekSeconds * 1000)
    const stoppedAt = Math.min(clock.now(), Date.parse(pending.updatedAt) + playedFor)
    const session =
      isCurrent &&
      (state === 'playing' ? this.#sessionNow('playing', clock.now()) : this.#sessionNow('paused', stoppedAt))
    return session || { ...pending, state: 'paused' }
  }
}
