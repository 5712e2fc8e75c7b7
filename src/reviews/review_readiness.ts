/*
 * Keeps a history of use and hands it to ReviewRules, which decides whether a review may be asked
 * for. Lifecycle changes and played tracks drive it: they begin and end sessions and count days
 * and tracks, while of problems and asks just the latest time is kept. The session's start and its
 * track count live in memory and begin anew with each instance; the rest is read back from the
 * preferences.
 */
import { clock } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import { phone } from '#platform/phone.ts'
import type { Preferences } from '#platform/preferences/preferences.ts'
import { Logger } from '#src/logging/logger.ts'
import { type ReviewHistory, type ReviewMoment, ReviewRules } from './review_rules.ts'

const keyOf = (fact: string) => `in_app_review.${fact}`
const keys = {
  firstLaunch: keyOf('first_launch_at'),
  daysUsed: keyOf('distinct_days_used'),
  lastDayUsed: keyOf('last_day_used'),
  tracksPlayedToEnd: keyOf('tracks_played_to_end'),
  lastProblem: keyOf('last_problem_at'),
  lastAsk: keyOf('last_review_ask_at'),
}

/** Milliseconds in the background, without music, after which a session of use is over. */
const longestGap = 30 * 60 * 1000

/** Remembers how much and how well the application is used, to know when a review may be asked for. */
export class ReviewReadiness {
  readonly #preferences: Preferences
  readonly #logger = Logger.named('ReviewReadiness')
  #sessionStart: number | undefined
  #sessionTracksPlayedToEnd = 0
  /** None while the application is in the foreground. */
  #backgroundedAt: number | undefined

  constructor(preferences: Preferences) {
    this.#preferences = preferences
  }

  followAppLifecycle(): void {
    const { state } = phone.lifecycle
    // The present state is taken in directly, so that an application already in the foreground
    // gets its session without waiting for a change.
    this.notifyAppLifecycleState(state.value)
    state.addListener(this.#onLifecycleChange)
  }

  dispose(): void {
    phone.lifecycle.state.removeListener(this.#onLifecycleChange)
  }

  /**
   * An arrow function in a field keeps `this` and is the same object for adding and for removing
   * the listener.
   */
  readonly #onLifecycleChange = (): void => this.notifyAppLifecycleState(phone.lifecycle.state.value)

  /**
   * The first moment of leaving is kept: inactive followed by paused is one absence, measured from
   * inactive. An undefined state changes nothing.
   */
  notifyAppLifecycleState(state: LifecycleState | undefined): void {
    if (state === 'resumed') this.recordAppOpened()
    else if (state) this.#backgroundedAt ??= clock.now()
  }

  recordAppOpened(): void {
    const now = clock.now()
    if (this.#sessionStart === undefined) this.#startSession(now)
    // Has to come before the mark is cleared, or no absence would ever be long enough to end a
    // session.
    this.#endSessionIfIdle(now)
    this.#backgroundedAt = undefined
    if (this.#preferences.getInt(keys.firstLaunch) === undefined) this.#store(keys.firstLaunch, now)
    const date = new Date(now)
    const today = `${date.getFullYear()}-${date.getMonth() + 1}-${date.getDate()}`
    // The text is the local calendar day and is compared just for equality, so a second opening on
    // the same day stops here and isn't counted.
    if (this.#preferences.getText(keys.lastDayUsed) === today) return
    this.#keep(() => this.#preferences.setText(keys.lastDayUsed, today))
    this.#count(keys.daysUsed)
  }

  recordProblem(): void {
    this.#store(keys.lastProblem, clock.now())
  }

  recordReviewAsked(): void {
    this.#store(keys.lastAsk, clock.now())
  }

  recordTrackPlayed(lengthSeconds: number, playedSeconds: number): void {
    if (this.#backgroundedAt !== undefined) {
      // Who listens still uses the application.
      const now = clock.now()
      // Measures the silence up to about when the track began. If the application was left 40
      // minutes ago and 15 minutes were played, the gap is 25 minutes and the session goes on;
      // with 5 minutes played it is 35, and a new session starts at that time.
      this.#endSessionIfIdle(now - playedSeconds * 1000)
      // The next silence is measured from this track, not from when the application was left.
      this.#backgroundedAt = now
    }
    if (!ReviewRules.isPlayedToEnd(lengthSeconds, playedSeconds)) return
    this.#sessionTracksPlayedToEnd++
    this.#count(keys.tracksPlayedToEnd)
  }

  get history(): ReviewHistory {
    const now = clock.now()
    const read = (key: string) => this.#preferences.getInt(key)
    // Without a stored first launch or a session the present time stands in, so that neither seems
    // long ago. A missing problem or ask stays undefined, which the rules take as never.
    return {
      firstLaunchAt: read(keys.firstLaunch) ?? now,
      distinctDaysUsed: read(keys.daysUsed) ?? 0,
      tracksPlayedToEnd: read(keys.tracksPlayedToEnd) ?? 0,
      sessionStartedAt: this.#sessionStart ?? now,
      sessionTracksPlayedToEnd: this.#sessionTracksPlayedToEnd,
      lastProblemAt: read(keys.lastProblem),
      lastReviewAskAt: read(keys.lastAsk),
    }
  }

  canAskForReview(moment: ReviewMoment): boolean {
    return ReviewRules.canAskForReview(this.history, moment, clock.now())
  }

  get hadLongCleanListen(): boolean {
    return ReviewRules.hadLongCleanListen(this.history)
  }

  /**
   * A gap of exactly 30 minutes still belongs to the old session.
   */
  #endSessionIfIdle(time: number): void {
    if (this.#backgroundedAt !== undefined && time - this.#backgroundedAt > longestGap)
      this.#startSession(time)
  }

  #startSession(time: number): void {
    this.#sessionStart = time
    this.#sessionTracksPlayedToEnd = 0
  }

  #count(key: string): void {
    this.#store(key, (this.#preferences.getInt(key) ?? 0) + 1)
  }

  #store(key: string, value: number): void {
    this.#keep(() => this.#preferences.setInt(key, Math.floor(value)))
  }

  #keep(writing: () => Promise<void>): void {
    // `Promise.try` turns an error thrown by the call itself into a rejection too, so a failed
    // write ends as a warning and doesn't disturb the caller.
    Promise.try(writing).catch(error => this.#logger.warning(`in-app review history write failed: ${error}`))
  }
}

/** To be called once, at the start of the application. */
export function registerReviewReadiness(preferences: Preferences): void {
  const readiness = new ReviewReadiness(preferences)
  readiness.followAppLifecycle()
  di.registerSingleton(ReviewReadiness, readiness, made => made.dispose())
}

/** None in the background, where nobody is asked. */
export const registeredReviewReadiness = (): ReviewReadiness | undefined =>
  di.isRegistered(ReviewReadiness) ? di.get(ReviewReadiness) : undefined
