/*
 * Writes reported events to a store at once and sends them from there, so what is unsent outlives
 * the process. `init` loads the super properties and user ids into memory and then sets
 * `#running`, without which `#keep` and `#doFlush` do nothing. `report` completes an event with
 * these facts, the connectivity and the sessions, stores it and asks for a flush. The throttled
 * `#doFlush` reads batches back and deletes each one after the service has taken it.
 */
import { type ThrottledTrigger, throttle } from '#common/async_helpers.ts'
import { clock } from '#common/clock.ts'
import { reportFailure } from '#common/failures.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import { isMainThread } from '#platform/threads/shared_memory.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { AnalyticsEvent, AnalyticsProperties, AnalyticsProperty } from './analytics_event.ts'
import { AnalyticsEventsRepo } from './analytics_events_repo.ts'
import type { AnalyticsServiceProxy } from './analytics_service.ts'
import { CarSession, SessionManager } from './sessions.ts'

/**
 * Goes together with the limit in `AnalyticsEventsRepo.getEvents`. Were this one larger, a run
 * could stop while events still wait; were it smaller, a run could go round once more for nothing.
 */
const maxEventsPerRequest = 100
const maxEventAgeMs = 30 * 24 * 60 * 60 * 1000

/** As much of the connectivity as the events need to know. */
export interface AnalyticsConnectivity {
  readonly networkType: string
  readonly forcedOffline: boolean
}

interface Running {
  readonly service: AnalyticsServiceProxy
  readonly connectivity: AnalyticsConnectivity
  readonly repo: AnalyticsEventsRepo
  readonly flush: ThrottledTrigger
}

/**
 * Takes the events of the whole application, keeps them and sends them in batches. Only the main thread does so; in
 * others, and until `init`, everything but the car session does nothing. Nothing here fails its caller.
 */
export class AnalyticsImpl {
  superProperties: AnalyticsProperties = {}
  /** Newest first. */
  userIds: string[] = []
  readonly #sessionManager = new SessionManager()
  #carSession: CarSession | undefined
  /**
   * Set once the store is open and its facts are loaded; its absence is what switches the
   * analytics off.
   */
  #running: Running | undefined

  get carSession(): CarSession | undefined {
    return this.#carSession
  }

  /** The first call counts. */
  init(options: { service: AnalyticsServiceProxy; connectivity: AnalyticsConnectivity }): void {
    if (this.#running || !isMainThread) return
    Loggers.analytics.fine('initializing Analytics')
    const repo = new AnalyticsEventsRepo()
    try {
      repo.init()
      Loggers.analytics.fine('  loading analytics state')
      this.superProperties = repo.getSuperProperties()
      this.userIds = repo.getUserIds()
    } catch (error) {
      reportFailure(error, 'opening the store of the analytics events')
      // `#running` stays unset, so events are dropped quietly, and a later `init` can try again
      // with a new repo.
      return
    }
    // Has to be set before the flush below, which goes through it. That flush sends what an
    // earlier run of the application left behind.
    this.#running = { ...options, repo, flush: throttle(() => this.#doFlush()) }
    this.flush()
    Loggers.analytics.fine('  analytics state loaded')
  }

  report(event: AnalyticsEvent): void {
    // Stands outside `#keep`, so the car session learns of the playback even where events are not
    // kept.
    if (event.type === 'tarnmobile.play_action') this.markCarSessionPlayed()
    this.#keep(({ connectivity, repo }) => {
      const session = this.#sessionManager.getSession()
      // Fills gaps only: an event that brings its own `session_id` keeps it. Durations lose their
      // fraction, so 61,999 ms become 61 seconds.
      event.setAdditionalProperties({
        ...this.superProperties,
        connectivity: connectivity.networkType,
        session_id: session.sessionId,
        session_time_seconds: Math.trunc(session.duration / 1000),
        car_session_id: this.#carSession?.carSessionId,
        car_session_time_seconds: this.#carSession && Math.trunc(this.#carSession.duration / 1000),
      })
      event.setUserIds(this.userIds)
      Loggers.analytics.fine(() => `report called with event ${event}`)
      repo.storeEvent(event)
      // Comes after the storing, so that the run finds the event; as a microtask it lets the
      // caller's synchronous code finish first.
      queueMicrotask(() => this.flush())
    })
  }

  /** Sends what waits, now or after the rest that follows each run. */
  flush(): void {
    this.#running?.flush()
  }

  /** A fact that goes with every event from now on, also after a restart. */
  setSuperProperty(key: string, value: AnalyticsProperty): void {
    this.#keep(({ repo }) => {
      // Memory comes first: if the writing fails, the value still goes with the events of this run
      // but is gone after a restart.
      this.superProperties[key] = value
      repo.setSuperProperty(key, value)
    })
  }

  addUserId(userId: string): void {
    this.#keep(({ repo }) => {
      if (this.userIds.includes(userId)) return
      // Makes a new list, so one that was read from `userIds` earlier doesn't change.
      this.userIds = [userId, ...this.userIds]
      repo.addUserId(userId)
    })
  }

  removeUserId(userId: string): void {
    this.#keep(({ repo }) => {
      this.userIds = this.userIds.filter(other => other !== userId)
      repo.removeUserId(userId)
    })
  }

  notifyDidChangeAppLifecycleState(state: LifecycleState): void {
    if (state === 'resumed') this.flush()
  }

  initCarSession(): void {
    this.#carSession = new CarSession()
  }

  endCarSession(): void {
    this.#carSession = undefined
  }

  markCarSessionPlayed(): void {
    this.#carSession?.markPlayed()
  }

  /**
   * Reports what the action throws instead of passing it on, which is how the callers are spared
   * failures of the store.
   */
  #keep(action: (running: Running) => void): void {
    if (!this.#running) return
    try {
      action(this.#running)
    } catch (error) {
      reportFailure(error, 'keeping analytics')
    }
  }

  async #doFlush(): Promise<void> {
    const logger = Loggers.analytics
    for (let more = true; more; ) {
      // Checked again for each batch, since the connectivity can change while the one before is
      // being sent.
      if (!this.#running || this.#running.connectivity.forcedOffline) return
      const { repo, service } = this.#running
      logger.fine('flushing events...')
      repo.removeEventsOlderThan(new Date(clock.now() - maxEventAgeMs))
      // Counted before this batch is deleted: with 250 waiting, the rounds see 250, 150 and 50,
      // and the third is the last.
      more = repo.eventsCount() > maxEventsPerRequest
      const events = repo.getEvents()
      if (events.length === 0) {
        logger.fine('  no events to push')
        return
      }
      logger.fine(`  pushing ${events.length} events`)
      if (await service.submitEvents(events)) {
        logger.fine('  events pushed successfully')
        // Deleting after the answer means that a process which ends in between sends the batch
        // again rather than losing it.
        repo.removeEventsById(events.map(event => event.eventId!))
      } else {
        logger.warning('  failed pushing events')
        // Asks for another run instead of going round at once, so the throttle puts its rest
        // between attempts. The events remain stored.
        this.flush()
        return
      }
    }
  }
}

export const Analytics = new AnalyticsImpl()
