import { clock } from '#common/clock.ts'
import { localDateText } from '#common/date_text.ts'
import { setFailureSink, unawaited } from '#common/failures.ts'
import { callThread } from '#platform/threads/call.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { onThreadEnd } from '#platform/threads/lines.ts'
import { mainThread, thisThread } from '#platform/threads/shared_memory.ts'
import { TarnMobileEnvConfig } from '#src/environment/env_config.ts'
import { Logger, type LogRecord, levels, stackOf } from './logger.ts'
import {
  applyStartupLogFloor,
  currentLogLevels,
  Loggers,
  logLevelChanges,
  setLogLevels,
} from './logging_category.ts'

/** Where lines are kept, besides the console. */
export interface LogFileSink {
  /** False while it has no open file, and once it is disabled or disposed. */
  readonly isOpen: boolean
  append(line: string, flushNow: boolean): void
}

const tags = new Map(
  ['DEBUG', 'FINEST', 'FINER', 'FINE', 'CONFIG', 'INFO', 'SEVERE', 'SHOUT', 'ERROR'].map(name => [
    name,
    name,
  ]),
)
  .set('WARNING', 'WARN')
  .set('CRITICAL', 'CRIT')

/** How far local time is ahead of the universal one: "-3:30:00.000000". */
function zoneOffsetText(date: Date): string {
  const ahead = -date.getTimezoneOffset()
  const minutes = Math.abs(ahead)
  return `${ahead < 0 ? '-' : ''}${Math.trunc(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}:00.000000`
}

const mostEarlyLines = 500

const isUrgent = (record: LogRecord) => record.level.value >= levels.severe.value

const logFailure = (error: unknown, what: string) =>
  Loggers.general.severe(`${what} failed`, error, stackOf(error))

const keepLine = threadFunction(import.meta.url, 'keepLine', (line: string, flushNow: boolean) =>
  Logging.keepLine(line, flushNow),
)

const takeLevels = threadFunction(import.meta.url, 'takeLevels', setLogLevels)

/** Gives a worker the levels of the main thread, now and whenever they change. */
const followLevels = threadFunction(import.meta.url, 'followLevels', (worker: number): void => {
  const send = () => void callThread(worker, takeLevels, currentLogLevels()).catch(() => {})
  logLevelChanges.addListener(send)
  onThreadEnd(worker, () => logLevelChanges.removeListener(send))
  send()
})

/** Hears every record, and gives its line to the console and to the log files. */
class LoggingService {
  readonly remoteTags = new Map<string, string>()
  readonly remoteAttributes = new Map<string, unknown>()
  #fileSink: LogFileSink | undefined
  /** What the log files are still to get: they begin when the start of the application is nearly over. */
  #early: Parameters<LogFileSink['append']>[] | undefined = []

  get fileSink(): LogFileSink | undefined {
    return this.#fileSink
  }

  /** Set by whoever writes the log files. */
  set fileSink(sink: LogFileSink | undefined) {
    this.#fileSink = sink
    if (!sink?.isOpen) return
    for (const line of this.#early ?? []) sink.append(...line)
    this.#early = undefined
  }

  /** For the main thread, first of all. */
  init(): void {
    applyStartupLogFloor()
    Logger.root.addListener(this.onLogRecord)
    unawaited(this.initRemoteLogging(), 'collecting facts for the log')
  }

  /** For any other thread: the main thread keeps its lines. */
  initInWorker(): void {
    applyStartupLogFloor()
    callThread(mainThread, followLevels, thisThread).catch(() => {})
    Logger.root.addListener(record => {
      // A line that the main thread can't take any more is nobody's failure.
      callThread(mainThread, keepLine, this.formatRecord(record), isUrgent(record)).catch(() => {})
    })
    setFailureSink(logFailure)
  }

  setRemoteTag(key: string, value: string): void {
    this.remoteTags.set(key, value)
  }

  updateAttribute(key: string, value: unknown): void {
    this.remoteAttributes.set(key, value)
  }

  formatRecord({ time, level, loggerName, message, error, stackTrace }: LogRecord): string {
    const tag = tags.get(level.name)
    const head = `${localDateText(new Date(time))} ${tag ? `${tag}:`.padEnd(8) : `${level.name}:`}`
    const failure = error === undefined ? '' : ` ${error}${stackTrace === undefined ? '' : `\n${stackTrace}`}`
    return `${head}[${loggerName}] ${message}${failure}`
  }

  readonly onLogRecord = (record: LogRecord): void => {
    this.keepLine(this.formatRecord(record), isUrgent(record))
  }

  keepLine(line: string, flushNow: boolean): void {
    if (this.fileSink?.isOpen) this.fileSink.append(line, flushNow)
    else if (this.#early && this.#early.length < mostEarlyLines) this.#early.push([line, flushNow])
    if (TarnMobileEnvConfig.enableLocalLogging) console.log(line)
  }

  async initRemoteLogging(): Promise<void> {
    if (!TarnMobileEnvConfig.enableRemoteLogging) return
    // All threads log, and only this one needs the whole phone for it.
    const [{ phone }, { ClientInfo }] = await Promise.all([
      import('#platform/phone.ts'),
      import('#src/environment/client_info.ts'),
    ])
    const { buildNumber } = await phone.device.packageInformation()
    this.#tell('build_number', buildNumber)
    this.#tell('timezone_name', Intl.DateTimeFormat().resolvedOptions().timeZone)
    this.#tell('timezone_offset', zoneOffsetText(new Date(clock.now())))
    const deviceId = await ClientInfo.appInstallId()
    if (deviceId !== undefined) this.#tell('device_id', deviceId)
  }

  #tell(key: string, value: string): void {
    this.updateAttribute(key, value)
    this.setRemoteTag(key, value)
  }
}

export const Logging = new LoggingService()
