/*
 * Stores probe events in a database of their own and posts them until none are left or a post
 * fails. `add` stores an event and then flushes; `flush` starts a run or joins the one under way,
 * with `#again` asking that run for another pass. In a pass, old events are dropped first, and
 * then batch after batch is read, posted and removed. Events are removed only after their post is
 * settled, so after a passing failure they wait for the next flush.
 */
import { clock } from '#common/clock.ts'
import type { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import { AnalyticsEventsRepo } from '#src/analytics/analytics_events_repo.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import { HttpEnv } from '#src/connectivity/http/http_env.ts'
import { HttpError } from '#src/connectivity/http/http_error.ts'
import { probeLogger } from '#src/connectivity/link_probe/probe_logger.ts'
import { errorNameOf } from '#src/logging/error_name.ts'

/**
 * Thirty days of 86,400,000 milliseconds each.
 */
const mostAge = 30 * 86_400_000
const batchSize = 100
/** Answers that another try would only get again. */
const refusals = [400, 413, 422]

/**
 * Keeps the events of the remote link's probes, and sends them in batches. They name no user, so they travel apart from
 * all others and without a signature. Nothing here fails.
 */
export class ProbeEventSender {
  readonly #client: HttpEnv
  readonly #isForcedOffline: () => boolean
  #repo: AnalyticsEventsRepo | undefined
  #flushing: Promise<void> | undefined
  #again = false

  constructor(analyticsService: string, isForcedOffline: () => boolean) {
    this.#client = new HttpEnv({ baseUrl: analyticsService, timeout: 5000 })
    this.#isForcedOffline = isForcedOffline
  }

  async add(event: AnalyticsEvent): Promise<void> {
    try {
      this.#openRepo().storeEvent(event)
    } catch (error) {
      return probeLogger.warning(`the queue of the probe events failed: ${errorNameOf(error)}`)
    }
    await this.flush()
  }

  /** One that is asked for while another runs leads to one more pass. */
  async flush(): Promise<void> {
    if (this.#isForcedOffline()) return
    // Set before looking for a run: one under way sees it when its pass is over, and a new one
    // needs it to enter its loop. Callers who join wait for the further pass as well.
    this.#again = true
    this.#flushing ??= this.#flush().finally(() => {
      this.#flushing = undefined
    })
    await this.#flushing
  }

  close(): void {
    // A run under way makes no further pass. When its post returns, it finds that its repository
    // is no longer the current one and leaves it alone. A later `add` opens a new one.
    this.#again = false
    this.#repo?.dispose()
    this.#repo = undefined
  }

  async #flush(): Promise<void> {
    try {
      while (this.#again) {
        this.#again = false
        await this.#postAll(this.#openRepo())
      }
    } catch (error) {
      probeLogger.warning(`the queue of the probe events failed: ${errorNameOf(error)}`)
    }
  }

  #openRepo(): AnalyticsEventsRepo {
    if (!this.#repo) {
      const repo = new AnalyticsEventsRepo()
      repo.init({ dbName: 'tarn_lumo_link_probe_events.db' })
      // Kept only once `init` has succeeded, so that after a failure the next call tries again.
      this.#repo = repo
    }
    return this.#repo
  }

  async #postAll(repo: AnalyticsEventsRepo): Promise<void> {
    repo.removeEventsOlderThan(new Date(clock.now() - mostAge))
    for (;;) {
      const events = repo.getEvents()
      // The repository is compared after the post, since `close` may have disposed of it during
      // the wait.
      if (events.length === 0 || !(await this.#isSettled(events)) || repo !== this.#repo) return
      repo.removeEventsById(events.flatMap(({ eventId = [] }) => eventId))
      // Fewer than 100 events means that the store had no more, which saves one more read.
      if (events.length < batchSize) return
    }
  }

  /** Whether the service has taken the events, or will never take them. */
  async #isSettled(events: readonly AnalyticsEvent[]): Promise<boolean> {
    try {
      await this.#client.post(
        '/events/push',
        HttpContent.fromJson({ events: events.flatMap(sentFormOf), branch: 'stable' }),
      )
      return true
    } catch (error) {
      const status = error instanceof HttpError ? error.response?.status : undefined
      probeLogger.warning(`the post of the probe events failed: ${status ?? errorNameOf(error)}`)
      // A 413 counts as settled and its batch is removed, or it would block all later ones. A 503,
      // or a timeout without any status, keeps the batch.
      return status !== undefined && refusals.includes(status)
    }
  }
}

/**
 * An event that can't be encoded gives an empty list and is missing from the post. Its id is still
 * removed with the batch, so it doesn't come back each time.
 */
function sentFormOf(event: AnalyticsEvent): Record<string, unknown>[] {
  try {
    // The user ids are taken out here, so that what is sent names no user.
    const { user_ids, ...form } = event.toJson()
    return [form]
  } catch (error) {
    probeLogger.warning(`a probe event does not encode: ${errorNameOf(error)}`)
    return []
  }
}
