/*
 * Turns a length of time into text: as digits, as a count of a single unit, or as a phrase of
 * hours and minutes. The formatter keeps whole seconds and derives the rest from them, so
 * fractions are gone before a unit is chosen. Words come from the texts of the context that the
 * caller passes in.
 */
import { S } from '#src/l10n/s.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

type Texts = Pick<ViewContext, 'read'>

export type DurationTimeUnit = 'second' | 'minute' | 'hour' | 'day'

/** A duration as a count of one unit. */
export class DurationDisplayRep {
  readonly timeUnit: DurationTimeUnit
  readonly value: number

  constructor(timeUnit: DurationTimeUnit, value: number) {
    this.timeUnit = timeUnit
    this.value = value
  }

  /** "hours" */
  timeUnitAsString(context: Texts): string {
    // Below 2 the singular is used, for 0 as well.
    return S.of(context)[this.value < 2 ? this.timeUnit : (`${this.timeUnit}s` as const)]
  }
}

export interface LongDurationOptions {
  roundUp?: boolean
  /** In milliseconds: from there on, days are counted. */
  hoursOnlyDisplayDurationLimit?: number
}

/**
 * In seconds, unlike the constructor and the limit in the options, which take milliseconds.
 */
const minute = 60
const hour = 60 * minute
const day = 24 * hour

/**
 * Drops whole sixties itself, so totals may be passed in: 62 minutes give "02".
 */
const twoDigits = (value: number) => String(value % 60).padStart(2, '0')

export class DurationDisplayFormatter {
  /** Whole ones. */
  readonly #seconds: number

  constructor(milliseconds: number) {
    // Cuts off rather than rounds, so 59.9 seconds stay 59; negative lengths become 0.
    this.#seconds = Math.max(0, Math.trunc(milliseconds / 1000))
  }

  static ofSeconds(seconds: number): DurationDisplayFormatter {
    return new DurationDisplayFormatter(seconds * 1000)
  }

  /** "4:05" or "1:02:09" */
  numericDurationString(): string {
    const [hours, minutes] = [Math.floor(this.#seconds / hour), Math.floor(this.#seconds / minute)]
    const seconds = twoDigits(this.#seconds)
    return hours < 1 ? `${minutes}:${seconds}` : `${hours}:${twoDigits(minutes)}:${seconds}`
  }

  longSimpleDurationDisplayRep({
    roundUp = true,
    hoursOnlyDisplayDurationLimit = 2 * day * 1000,
  }: LongDurationOptions = {}): DurationDisplayRep {
    const seconds = this.#seconds
    // Applies to hours and days only; seconds and minutes are never rounded up.
    const round = roundUp ? Math.ceil : Math.floor
    if (seconds < minute) return new DurationDisplayRep('second', seconds)
    if (seconds < 100 * minute) return new DurationDisplayRep('minute', Math.floor(seconds / minute))
    // Compares the unrounded length, and a length equal to the limit already counts in days.
    return seconds * 1000 < hoursOnlyDisplayDurationLimit
      ? new DurationDisplayRep('hour', round(seconds / hour))
      : new DurationDisplayRep('day', round(seconds / day))
  }

  /** "3 hours" */
  longSimpleDurationDisplayString(context: Texts, options?: LongDurationOptions): string {
    const { timeUnit, value } = this.longSimpleDurationDisplayRep(options)
    const s = S.of(context)
    return { second: s.xSeconds, minute: s.xMinutes, hour: s.xHours, day: s.xDays }[timeUnit](value)
  }

  /** "1hr 5min" or "5 minutes" */
  shortDurationPhrase(context: Texts, { useAbbreviation = true } = {}): string {
    const s = S.of(context)
    // Remaining seconds are dropped: 3725 seconds are 62 minutes, hence 1 hour and 2 minutes. Less
    // than a minute gives 0 minutes.
    const minutes = Math.floor(this.#seconds / minute)
    const hours = Math.floor(minutes / 60)
    if (hours === 0) return useAbbreviation ? s.xMinutesAbbreviation(minutes) : s.xMinutes(minutes)
    const phrase = useAbbreviation ? s.xHoursxMinutesAbbreviation : s.xHoursxMinutes
    return phrase(hours, minutes % 60)
  }
}
