import { Answer } from '../answer.ts'

export interface CrashReport {
  error: unknown
  stack: string | undefined
  /** The user and custom keys that were set when it happened. */
  userIdentifier: string
  customKeys: Readonly<Record<string, string>>
}

export interface CrashReports {
  initialize(): Promise<void>
  recordError(error: unknown, stack?: string): Promise<void>
  setUserIdentifier(identifier: string): Promise<void>
  setCustomKey(key: string, value: string): Promise<void>
  logLogin(): Promise<void>
}

const mostReports = 100

export class CrashReportsStandIn implements CrashReports {
  readonly initializeAnswer = new Answer<[], void>(() => {})
  readonly recordAnswer = new Answer<[report: CrashReport], void>(() => {})
  readonly logLoginAnswer = new Answer<[], void>(() => {})
  readonly initialize = this.initializeAnswer.ask
  readonly logLogin = this.logLoginAnswer.ask
  /** The newest ones, oldest first. */
  readonly reports: CrashReport[] = []
  userIdentifier = ''
  readonly customKeys: Record<string, string> = {}

  async recordError(error: unknown, stack?: string): Promise<void> {
    const report: CrashReport = {
      error,
      stack: stack ?? (error instanceof Error ? error.stack : undefined),
      userIdentifier: this.userIdentifier,
      customKeys: { ...this.customKeys },
    }
    await this.recordAnswer.ask(report)
    this.reports.push(report)
    if (this.reports.length > mostReports) this.reports.shift()
  }

  async setUserIdentifier(identifier: string): Promise<void> {
    this.userIdentifier = identifier
  }

  async setCustomKey(key: string, value: string): Promise<void> {
    this.customKeys[key] = value
  }
}
