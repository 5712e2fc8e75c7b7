/*
 * Serves the car's calls through one HostCalls for the whole session, while the repository behind
 * it is swapped with each Core. A change of Core detaches the old repository, attaches a new one
 * and then tells the car its connection. Playback, queue, content changes and errors flow from the
 * repository's streams to the host as pushes. All of these subscriptions, and the abort of the
 * Core's playback, hang on one Subscription, so that detaching ends them together.
 */
import { type Observable, retry, Subscription, tap } from 'rxjs'
import type { ValueListenable } from '#common/change_notifier.ts'
import { delay } from '#common/clock.ts'
import { AndroidAutoAppApi, AndroidAutoHostApi } from '#platform/car/android_auto_api.ts'
import { callerOf, serve } from '#platform/channels/operations.ts'
import { phone } from '#platform/phone.ts'
import type { Core } from '#src/core/core.ts'
import { bus } from '#src/events/event_bus.ts'
import { stackOf } from '#src/logging/logger.ts'
import { LoggingCategory } from '#src/logging/logging_category.ts'
import type { CarConnection, CarConnections } from '../connection.ts'
import { HostPushes } from '../host_pushes.ts'
import { AndroidAutoRepository } from './android_auto_repository.ts'
import { SourceFailure } from './domain.ts'
import { nowPlayingWithErrors } from './fatal_errors.ts'
import { HostCalls } from './host_calls.ts'
import { HostErrors } from './host_errors.ts'
import { nothingPlays, playbackStateForHost } from './host_records.ts'

const logger = LoggingCategory.androidAuto.child('v2Backend')
const pushLogger = LoggingCategory.androidAuto.child('hostApiDialer')

/**
 * Milliseconds between the failure of a source and the next subscription to it.
 */
const pauseAfterFailure = 5000

/** After these everything that the car shows may be another. */
const sweepingEvents = ['core.profile.changed', 'app.locale.changed']

/**
 * One session of an Android car. Its calls are answered from the first moment to the last; the music comes and goes with the
 * `Core`.
 */
export class AndroidAutoV2Backend {
  readonly #core: ValueListenable<Core | undefined>
  readonly #connections: CarConnections
  readonly #pushes = new HostPushes(callerOf(phone.messenger, AndroidAutoHostApi), 'Android Auto', pushLogger)
  readonly #errors = new HostErrors(this.#pushes)
  readonly #calls: HostCalls
  #connectionChanges: Subscription | undefined
  /** Of the present `Core`. */
  #news = new Subscription()

  constructor(core: ValueListenable<Core | undefined>, connections: CarConnections) {
    this.#core = core
    this.#connections = connections
    this.#calls = new HostCalls(connections, this.#errors)
  }

  init(): void {
    serve(phone.messenger, AndroidAutoAppApi, this.#calls)
    this.#core.addListener(this.#onCore)
    for (const event of sweepingEvents) bus.addEventHandler(event, this.#tellConnection)
    logger.info(
      this.#core.value
        ? 'Android Auto v2 taking the Core already in hand'
        : 'Android Auto v2 selected; waiting for Core',
    )
    // Takes a Core that is already there, without waiting for a change.
    this.#attach()
    // Comes after attaching, so that a stream that emits on subscription already finds the
    // repository and doesn't report "starting" needlessly.
    this.#connectionChanges = this.#connections.changes.subscribe(this.#tellConnection)
  }

  dispose(): void {
    this.#connectionChanges?.unsubscribe()
    for (const event of sweepingEvents) bus.removeEventHandler(event, this.#tellConnection)
    this.#core.removeListener(this.#onCore)
    this.#detach()
    serve(phone.messenger, AndroidAutoAppApi, undefined)
  }

  /** For the car it is the sign to read anew whatever it shows. */
  readonly #tellConnection = () => {
    pushLogger.info(`onCarConnectionChanged: ${this.#connection}`)
    this.#pushes.push('onCarConnectionChanged', this.#connection)
  }

  /** A server that answers is of no use before its `Core` is there. */
  get #connection(): CarConnection {
    const { current } = this.#connections
    // "online" becomes "starting" while no repository is set, which is also the case after a
    // failed attach; the other states pass through unchanged.
    return current === 'online' && !this.#calls.repository ? 'starting' : current
  }

  readonly #onCore = () => {
    // The old Core's signal is aborted and its streams are ended before the new ones begin, so the
    // two never push side by side.
    this.#detach()
    this.#attach()
    // Without a repository no stream will replace what the previous Core last showed, so the car's
    // player and queue are emptied by hand.
    if (!this.#calls.repository) {
      logger.info(`Android Auto v2 brain idle: ${this.#connection}`)
      this.#pushes.push('onPlaybackStateChanged', nothingPlays)
      this.#pushes.push('onQueueChanged', { items: [] })
    }
    // Last, because the connection depends on whether attaching worked, and the car's fresh reads
    // should meet the new repository.
    this.#tellConnection()
  }

  #attach(): void {
    const core = this.#core.value
    if (!core) return
    try {
      const use = new AbortController()
      const repository = new AndroidAutoRepository(core, this.#connections, use.signal)
      // Set before the streams are followed, so that a call the car makes in answer to a first
      // push finds it.
      this.#calls.repository = repository
      this.#follow(repository)
      // Must follow #follow, which replaces the Subscription. Added earlier, the abort would hang
      // on the previous one, and after a detach that one is closed and would run it at once.
      this.#news.add(() => use.abort())
      logger.info('Android Auto v2 brain attached to Core')
    } catch (error) {
      logger.severe('attaching the v2 brain failed', error, stackOf(error))
      // Ends whatever had been subscribed before the failure, leaving the same state as without a
      // Core.
      this.#detach()
    }
  }

  #detach(): void {
    this.#news.unsubscribe()
    this.#calls.repository = undefined
  }

  #follow({ player, contentChanges }: AndroidAutoRepository): void {
    // A closed Subscription can't be used again: it would end anything added to it immediately.
    this.#news = new Subscription()
    this.#tell('nowPlaying', nowPlayingWithErrors(player), playing => {
      // The error state is noted before the matching playback state is pushed.
      this.#errors.notePlayback(playing.error)
      this.#pushes.push('onPlaybackStateChanged', playbackStateForHost(playing))
    })
    this.#tell('queue', player.queue, queue => this.#pushes.push('onQueueChanged', queue))
    this.#tell('browseContentChanges', contentChanges, ids =>
      this.#pushes.push('onBrowseContentChanged', ids),
    )
    this.#tell('transientErrors', player.transientErrors, ({ code, message }) =>
      this.#errors.report('playback', new SourceFailure(code, message)),
    )
  }

  /** A source that fails is followed anew after a while. */
  #tell<News>(name: string, source: Observable<News>, tell: (news: News) => unknown): void {
    const startAnew = (error: unknown) => {
      logger.severe(`${name} source emitted an error`, error, stackOf(error))
      return delay(pauseAfterFailure)
    }
    // tap sits before retry, so an exception thrown while telling the car also counts as a failure
    // of the source and leads to a new subscription. There is no limit to the attempts; they end
    // when #news is unsubscribed. A source that completes isn't started again.
    this.#news.add(source.pipe(tap(tell), retry({ delay: startAnew })).subscribe())
  }
}
