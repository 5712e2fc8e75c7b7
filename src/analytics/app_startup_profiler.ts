/*
 * Notes named moments between `start` and `end`, then reports the time between the two as an
 * analytics event. Steps outside that span are dropped without an error, so a caller needn't know
 * whether the start is under way. `generateReport` works out the gaps and shares from the recorded
 * times when it is asked.
 */
import { clock } from '#common/clock.ts'
import { localDateText } from '#common/date_text.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'

export interface StartupStep {
  readonly name: string
  /** Milliseconds since 1970. */
  readonly time: number
}

/** The steps of one start of the application, as they are reported from all over. */
export class AppStartupProfiler {
  static readonly instance = new AppStartupProfiler()

  readonly events: StartupStep[] = []
  startedAt: number | undefined
  endedAt: number | undefined

  /** The first call counts. */
  start(): void {
    if (this.startedAt !== undefined) return
    this.startedAt = clock.now()
    this.events.push({ name: 'Startup initiated', time: this.startedAt })
  }

  /** Leading blanks of the name tell a step within another. */
  reportEvent(name: string, { enabled = true } = {}): void {
    if (!enabled || this.startedAt === undefined || this.endedAt !== undefined) return
    this.events.push({ name, time: clock.now() })
  }

  /** The application can be used. The first call counts. */
  end(): void {
    if (this.startedAt === undefined || this.endedAt !== undefined) return
    // Has to come before `endedAt` is set, because `reportEvent` refuses steps after that. Taking
    // the end from this very step makes the duration agree with the last row of the table.
    this.reportEvent('Startup completed')
    this.endedAt = this.events.at(-1)!.time
    // Reaches the store only if `Analytics.init` has succeeded by now; otherwise the event is
    // dropped.
    Analytics.report(new StartupTimeAnalyticsEvent(this.endedAt - this.startedAt))
  }

  /** In milliseconds, once it has ended. */
  get startupDuration(): number | undefined {
    return this.startedAt === undefined || this.endedAt === undefined
      ? undefined
      : this.endedAt - this.startedAt
  }

  /** A table of the steps, for a font whose letters are equally wide. */
  generateReport(): string {
    // Before the end the total counts as 0, and the shares read 0.00%.
    const { events, startedAt = 0, startupDuration: total = 0 } = this
    if (events.length === 0) return '-- Nothing to report --'
    const totalWidth = `${total}ms`.length
    // The minimums here and below are the lengths of the headings: `Event` has 5 letters,
    // `Elapsed` 7, `Elapsed since last` 18. With a total of `1234ms`, 6 wide, the heading wins and
    // the elapsed column is 7 + 2 = 9 wide, the 2 being the blanks around the value.
    const nameWidth = Math.max(5, ...events.map(({ name }) => name.length)) + 1
    const stampWidth = localDateText(new Date(startedAt)).length
    const elapsedWidth = Math.max(7, totalWidth) + 2
    const sinceWidth = Math.max(18, totalWidth) + 2
    const lines = [
      [
        '| Event'.padEnd(nameWidth + 3),
        ' Timestamp'.padEnd(stampWidth + 2),
        ' Elapsed'.padEnd(elapsedWidth),
        ' Elapsed since last'.padEnd(sinceWidth),
        `${' %'.padEnd(9)}|`,
      ],
      [
        `|${'-'.repeat(nameWidth + 2)}`,
        ...[stampWidth + 2, elapsedWidth, sinceWidth].map(width => '-'.repeat(width)),
        `${'-'.repeat(9)}|`,
      ],
      ...events.map(({ name, time }, index) => {
        // The first step has none before it and gets a gap of 0.
        const gap = time - (events[index - 1]?.time ?? time)
        // A gap of 250 ms in a start of 1000 ms is 25.00%. The check avoids dividing by zero.
        const share = total > 0 ? (gap * 100) / total : 0
        return [
          `| ${name.padEnd(nameWidth)} `,
          ` ${localDateText(new Date(time))} `,
          ` ${`${time - startedAt}ms`.padStart(elapsedWidth - 2)} `,
          ` ${`${gap}ms`.padStart(sinceWidth - 2)} `,
          ` ${`${share.toFixed(2)}%`.padStart(7)} |`,
        ]
      }),
    ]
    // The bars between columns come from this join; the outer ones are part of the first and last
    // cells.
    return lines.map(cells => `${cells.join('|')}\n`).join('')
  }
}

class StartupTimeAnalyticsEvent extends AnalyticsEvent {
  constructor(duration: number) {
    super('tarnmobile.startup_time', { properties: { startup_time_ms: duration } })
  }
}
