/*
 * Keeps three values in the preferences as JSON text: the session offered last, the pending report
 * and the latest dismissal. Writing wraps a value together with the current scope, and reading
 * hands it back only while that scope is still the same. Sessions must also be fresh by their own
 * update time, so a getter can return nothing although text is still stored. Reading is
 * synchronous; writing and removing are not.
 */
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { type JsonObject, jsonObject } from '#common/json_records.ts'
import { utcNow } from '#common/utc_time.ts'
import type { Preferences } from '#platform/preferences/preferences.ts'
import {
  type ContinueListeningSession,
  sessionFromJson,
  sessionToJson,
  startOf,
} from './continue_listening_session.ts'

/** Milliseconds for which sessions and dismissals hold. */
const lifetime = 48 * 60 * 60 * 1000

const keys = {
  lastSession: 'continue_listening.last_session',
  pendingReport: 'continue_listening.pending_report',
  dismissed: 'continue_listening.dismissed',
} as const
type Key = (typeof keys)[keyof typeof keys]

/**
 * A time that can't be parsed gives NaN, and the comparison is then false, so it counts as
 * expired. A time ahead of the clock counts as fresh.
 */
const isFresh = (time: unknown) => typeof time === 'string' && clock.now() - Date.parse(time) < lifetime

const isNewer = (one: ContinueListeningSession, other: ContinueListeningSession) =>
  Date.parse(one.updatedAt) > Date.parse(other.updatedAt)

/** What outlives the application. Each value belongs to a server and a profile, and goes when there is another one. */
export class ContinueListeningStore {
  readonly #preferences: Preferences
  /**
   * Asked anew on each access, so a change of server or profile takes effect without a new store.
   */
  readonly #scope: () => string | undefined

  constructor(preferences: Preferences, scope: () => string | undefined) {
    this.#preferences = preferences
    this.#scope = scope
  }

  /** Names the server and the profile; none when either is missing. */
  get scope(): string | undefined {
    return this.#scope()
  }

  /** What was offered last. */
  get lastSession(): ContinueListeningSession | undefined {
    return this.#readSession(keys.lastSession)
  }

  async saveLastSession(session: ContinueListeningSession | undefined): Promise<void> {
    await this.#writeSession(keys.lastSession, session)
  }

  /** What the server is still to hear of this phone, or that it plays, which the server is to believe until it stops. */
  get pendingReport(): ContinueListeningSession | undefined {
    return this.#readSession(keys.pendingReport)
  }

  /**
   * An older session never replaces a newer report, while one with the same time does. A report
   * that has expired or belongs to another scope reads as undefined and so doesn't stand in the
   * way.
   */
  async savePendingReport(session: ContinueListeningSession): Promise<void> {
    const { pendingReport } = this
    if (!pendingReport || !isNewer(pendingReport, session))
      await this.#writeSession(keys.pendingReport, session)
  }

  /**
   * With a report from 10:05, clearing up to 10:03 keeps it, and clearing up to 10:05 removes it.
   * So a report saved in the meantime survives.
   */
  async clearPendingReportUpTo(session: ContinueListeningSession): Promise<void> {
    const { pendingReport } = this
    if (!pendingReport || !isNewer(pendingReport, session)) await this.#remove(keys.pendingReport)
  }

  async saveDismissed(session: ContinueListeningSession): Promise<void> {
    const { zoneId } = session
    await this.#write(keys.dismissed, { zoneId, startedAt: startOf(session), dismissedAt: utcNow() })
  }

  /**
   * Zone and start must both match, so the same zone can be offered again once another session
   * begins there.
   */
  isDismissed(session: ContinueListeningSession): boolean {
    const { zoneId, startedAt, dismissedAt } = this.#read(keys.dismissed) ?? {}
    return zoneId === session.zoneId && startedAt === startOf(session) && isFresh(dismissedAt)
  }

  #readSession(key: Key): ContinueListeningSession | undefined {
    const session = sessionFromJson(this.#read(key)?.['session'])
    return session && isFresh(session.updatedAt) ? session : undefined
  }

  /**
   * Without a session or a scope the key is removed, so no earlier value is left behind.
   */
  async #writeSession(key: Key, session: ContinueListeningSession | undefined): Promise<void> {
    if (session && this.scope !== undefined) await this.#write(key, { session: sessionToJson(session) })
    else await this.#remove(key)
  }

  async #write(key: Key, value: JsonObject): Promise<void> {
    const { scope } = this
    if (scope !== undefined) await this.#preferences.setText(key, JSON.stringify({ scope, ...value }))
  }

  #read(key: Key): JsonObject | undefined {
    const { scope } = this
    const text = this.#preferences.getText(key)
    // Leaves before the scopes are compared: while the server or the profile is unknown, the
    // stored text is kept.
    if (scope === undefined || text === undefined) return undefined
    let value: unknown
    try {
      value = JSON.parse(text)
    } catch {
      return undefined
    }
    const { data } = jsonObject.safeParse(value)
    if (data?.['scope'] === scope) return data
    unawaited(this.#remove(key), 'forgetting what was listened to elsewhere')
    return undefined
  }

  async #remove(key: Key): Promise<void> {
    if (this.#preferences.has(key)) await this.#preferences.remove(key)
  }
}
