/*
 * Turns what becomes of an offer (shown, tapped or dismissed) into analytics events. Each of the
 * three paths ends in `#report`, which joins the envelope's common properties with those of the
 * session and hands the event on. Showings are told once per day, place and bundle: their keys
 * live in a set that is read from the preferences at construction and saved whenever a key is
 * added. Taps and dismissals aren't held back as repeats.
 */
import * as z from 'zod'
import { clock } from '#common/clock.ts'
import { localDateText } from '#common/date_text.ts'
import { fromJsonText, listOf, orNone } from '#common/json_records.ts'
import type { Preferences } from '#platform/preferences/preferences.ts'
import { AnalyticsEvent, type AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import type { LumoV2Envelope } from '#src/analytics/lumo_v2_envelope.ts'
import { Logger } from '#src/logging/logger.ts'
import { type ContinueListeningSession, startOf } from './continue_listening_session.ts'

/** Where an offer is seen. */
export type ContinueListeningSurface = 'lumo' | 'carPlay' | 'androidAuto'

/** As analytics calls them. */
const surfaceNames: Readonly<Record<ContinueListeningSurface, string>> = {
  lumo: 'lumo',
  carPlay: 'carplay',
  androidAuto: 'android_auto',
}

const shownKey = 'continue_listening.shown'
const Shown = z.object({ day: orNone(z.string()), shown: listOf(z.string()) })

class ContinueListeningActionAnalyticsEvent extends AnalyticsEvent {
  constructor(time: Date, properties: AnalyticsProperties) {
    super('continue_listening.action', { timestamp: time, properties })
  }
}

export interface Tap {
  readonly surface: ContinueListeningSurface
  readonly time: Date
  /** What the user had seen there. */
  readonly shown: ContinueListeningSession
  readonly car: { readonly id: string; readonly seconds: number } | undefined
}

export interface ContinueListeningActionsOptions {
  readonly ownZoneId: () => string
  /** None while nobody is signed in, or without a server; then nothing is reported. */
  readonly envelope: () => LumoV2Envelope | undefined
  readonly preferences: Preferences
  readonly report: (event: AnalyticsEvent) => void
}

/**
 * Compared only for equality, so a clock that is set back to another day also starts a new one.
 */
export const today = (): string => localDateText(new Date(clock.now())).slice(0, 10)

/**
 * `updatedAt` is left out, so a session that has merely gone on keeps its id as long as its zone
 * and start stay the same.
 */
const bundleIdOf = (session: ContinueListeningSession) => `${session.zoneId}|${startOf(session)}`

/** Tells analytics what becomes of the offers. */
export class ContinueListeningActions {
  readonly #logger = Logger.named('ContinueListeningActions')
  readonly #options: ContinueListeningActionsOptions
  #day: string | undefined
  /** Of that day. */
  #shown = new Set<string>()

  constructor(options: ContinueListeningActionsOptions) {
    this.#options = options
    // Saved text that can't be read leaves the set empty, and the offers may be told once more
    // that day.
    try {
      const text = options.preferences.getText(shownKey)
      const { day, shown } = text === undefined ? { day: undefined, shown: [] } : fromJsonText(Shown, text)
      this.#day = day
      this.#shown = new Set(shown)
    } catch (error) {
      this.#logger.warning(`saved shown listenings not read: ${error}`)
    }
  }

  /** Once a day for each place. False when it can't be told. */
  recordShown(session: ContinueListeningSession, surface: ContinueListeningSurface): boolean {
    // Must come before the key is noted, or a showing that couldn't be reported would count as
    // told for the rest of the day.
    if (!this.#options.envelope()) return false
    const day = today()
    if (day !== this.#day) {
      this.#day = day
      this.#shown.clear()
    }
    const key = `${surfaceNames[surface]}|${bundleIdOf(session)}`
    if (this.#shown.has(key)) return true
    this.#shown.add(key)
    // Not awaited: the set in memory already stops repeats, and a failed save matters only after a
    // restart.
    this.#options.preferences
      .setText(shownKey, JSON.stringify({ day, shown: [...this.#shown] }))
      .catch(error => this.#logger.fine(`saving the shown listenings failed: ${error}`))
    this.#report('shown', session, surface)
    return true
  }

  /** `isFirst`: the first that plays in this drive. */
  recordTapped(
    session: ContinueListeningSession,
    { surface, time, shown, car }: Tap,
    { started, isFirst }: { started: boolean; isFirst: boolean },
  ): void {
    // Time and bundle are those of the tap, since playing may begin later and the session may have
    // gone on since it was seen. Kind, zone and age still come from `session`.
    this.#report('tapped', session, surface, {
      time,
      bundle: shown,
      properties: {
        started,
        first_in_car_session: started && isFirst,
        car_session_id: car?.id,
        car_session_time_seconds: car?.seconds,
      },
    })
  }

  recordDismissed(session: ContinueListeningSession): void {
    this.#report('dismissed', session, 'lumo')
  }

  #report(
    action: 'shown' | 'tapped' | 'dismissed',
    session: ContinueListeningSession,
    surface: ContinueListeningSurface,
    {
      time = new Date(clock.now()),
      bundle = session,
      properties = {},
    }: { time?: Date; bundle?: ContinueListeningSession; properties?: AnalyticsProperties } = {},
  ): void {
    const { envelope, ownZoneId, report } = this.#options
    const common = envelope()?.propertiesAt(time)
    if (!common) return
    // Later entries win over common ones of the same name. The age is cut to whole minutes: 150
    // seconds give 2, and 59 give 0.
    const event = new ContinueListeningActionAnalyticsEvent(time, {
      ...common,
      action,
      tile_surface: surfaceNames[surface],
      bundle_id: bundleIdOf(bundle),
      kind: session.radioSeed ? 'radio' : 'tracks',
      own_zone: session.zoneId === ownZoneId(),
      age_minutes: Math.trunc((time.getTime() - Date.parse(session.updatedAt)) / 60_000),
      ...properties,
    })
    report(event)
  }
}
