import { Answer } from '../answer.ts'
import { sendableError } from '../threads/codec.ts'

export interface CrashReport {
  error: Error
  stack: string | undefined
  /** The user and the custom keys at that time. */
  userIdentifier: string
  customKeys: Readonly<Record<string, string>>
}

export interface CrashReports {
  initialize(): Promise<void>
  recordError(error: unknown, stack?: string): Promise<void>
  setUserIdentifier(identifier: string): Promise<void>
  setCustomKey(key: string, value: string): Promise<void>
  logLogin(): Promise<void>
  /** Ends the process at once, past all handlers, as a fault in native code does. */
  crash(): Promise<void>
}

const mostReports = 100

/** Keeps the reports in memory: there is no service that they go to. */
export class CrashReportsStandIn implements CrashReports {
  readonly initializeAnswer = new Answer('crashReports.initialize', () => {})
  readonly recordAnswer = new Answer('crashReports.record', (error: Error, stack: string | undefined) => {
    const { userIdentifier, customKeys } = this
    this.reports.push({ error, stack, userIdentifier, customKeys: { ...customKeys } })
    if (this.reports.length > mostReports) this.reports.shift()
  })
  readonly userIdentifierAnswer = new Answer('crashReports.setUserIdentifier', (identifier: string) => {
    this.userIdentifier = identifier
  })
  readonly customKeyAnswer = new Answer('crashReports.setCustomKey', (key: string, value: string) => {
    this.customKeys[key] = value
  })
  readonly logLoginAnswer = new Answer('crashReports.logLogin', () => {})
  readonly crashAnswer = new Answer('crashReports.crash', () => process.abort())
  readonly initialize = this.initializeAnswer.ask
  readonly setUserIdentifier = this.userIdentifierAnswer.ask
  readonly setCustomKey = this.customKeyAnswer.ask
  readonly logLogin = this.logLoginAnswer.ask
  readonly crash = this.crashAnswer.ask
  /** The newest ones, oldest first. */
  readonly reports: CrashReport[] = []
  userIdentifier = ''
  readonly customKeys: Record<string, string> = {}

  async recordError(error: unknown, stack?: string): Promise<void> {
    const sent = sendableError(error)
    await this.recordAnswer.ask(sent, stack ?? sent.stack)
  }
}
