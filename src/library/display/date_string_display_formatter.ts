import type { OrderAlbumsByDate } from '#src/preferences/album_date_order.ts'
import { type PerformanceDate, shownDate } from '#src/records/performance_date.ts'
import { localizedDate, shortMonthName } from './localized_date.ts'

/** Shows a packed date of the server, "20190704", as far as it is known: "00" stands for an unknown month or day. */
export class DateStringDisplayFormatter {
  readonly representedDate: Date
  readonly hasMonth: boolean
  readonly hasDay: boolean
  readonly isValid: boolean

  private constructor(text: string) {
    const [, year, month = '00', day = '00'] = /^(\d{4})(\d\d)?(\d\d)?/.exec(text) ?? []
    this.isValid = year !== undefined
    this.hasDay = day !== '00'
    this.hasMonth = this.hasDay || month !== '00'
    // Years before 100 would be taken for those of the last century.
    this.representedDate = new Date(2000, 0, 1)
    this.representedDate.setFullYear(
      Number(year ?? 0),
      this.hasMonth ? Number(month) - 1 : 0,
      this.hasDay ? Number(day) : 1,
    )
  }

  static fromPackedNumericDateString(text: string): DateStringDisplayFormatter {
    return new DateStringDisplayFormatter(text)
  }

  /** "July 4, 2019"; empty when there is no date. */
  dateString(): string {
    if (!this.isValid) return ''
    return localizedDate(this.representedDate, this.hasDay ? 'yMMMMd' : this.hasMonth ? 'yMMMM' : 'y')
  }

  /** "Jul 2019" */
  toShortMonthString(): string {
    return this.#known(date => localizedDate(date, this.hasMonth ? 'yMMM' : 'y'))
  }

  toYearString(): string {
    return this.#known(date => localizedDate(date, 'y'))
  }

  /** "4 Jul 2019", in this order everywhere. */
  toShortDayMonthYearString(): string {
    return this.#known(date => {
      if (!this.hasMonth) return localizedDate(date, 'y')
      const month = `${shortMonthName(date)} ${date.getFullYear()}`
      return this.hasDay ? `${date.getDate()} ${month}` : month
    })
  }

  #known(format: (date: Date) => string): string {
    return this.isValid ? format(this.representedDate) : ''
  }
}

/** The wanted one of the two, or else the other. */
export const albumShownReleaseDate = (
  originalReleaseDate: string | undefined,
  releaseDate: string | undefined,
  wanted: OrderAlbumsByDate = 'originalReleaseDate',
): string | undefined =>
  (wanted === 'releaseDate' ? releaseDate || originalReleaseDate : originalReleaseDate || releaseDate) ||
  undefined

/** A live show has the year in which it was played. */
export function albumShownYear(
  originalReleaseDate: string | undefined,
  performanceDate: PerformanceDate | undefined,
  releaseDate: string | undefined,
): number | undefined {
  if (performanceDate !== undefined) return shownDate(performanceDate).getFullYear()
  const shown = DateStringDisplayFormatter.fromPackedNumericDateString(
    albumShownReleaseDate(originalReleaseDate, releaseDate) ?? '',
  )
  return shown.isValid ? shown.representedDate.getFullYear() : undefined
}
