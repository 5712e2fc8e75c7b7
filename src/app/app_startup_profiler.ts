import { clock } from '#common/clock.ts'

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
}
