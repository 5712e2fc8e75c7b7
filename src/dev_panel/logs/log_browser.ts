import { ChangeNotifier } from '#common/change_notifier.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { type LogDay, readLogDays, recordsIn } from './log_day.ts'

/** The choice of a day and of a slice of its log, as the files were when they were last looked at. */
export class LogBrowser extends ChangeNotifier {
  readonly #directory: string
  #days: readonly LogDay[] | undefined
  #records: readonly string[] = []
  #failure: unknown
  /** None: the newest. */
  #dayKey: string | undefined
  #slice = 0
  #scans = 0
  #scanning = Promise.resolve()
  #reads = 0

  constructor(directory: string) {
    super()
    this.#directory = directory
  }

  /** The oldest first; none until they are known. */
  get days(): readonly LogDay[] | undefined {
    return this.#days
  }

  /** Why the files can't be read. */
  get failure(): unknown {
    return this.#failure
  }

  get day(): LogDay | undefined {
    return this.#days?.find(({ key }) => key === this.#dayKey) ?? this.#days?.at(-1)
  }

  get slice(): number {
    return this.#slice
  }

  /** Of the slice, from old to new. */
  get records(): readonly string[] {
    return this.#records
  }

  selectDay(key: string): Promise<void> {
    this.#dayKey = key
    return this.selectSlice(0)
  }

  selectSlice(index: number): Promise<void> {
    this.#slice = index
    return this.#read()
  }

  /** Looks at the files anew. Resolves when all that is in them by now is known. */
  scan(): Promise<void> {
    this.#scanning = this.#scan(++this.#scans)
    return this.#scanning
  }

  async #scan(number: number): Promise<void> {
    try {
      const days = await readLogDays(this.#directory)
      if (number !== this.#scans) return await this.#scanning
      this.#failure = undefined
      this.#choose(days)
      await this.#read()
    } catch (error) {
      this.#fail('index', error)
    }
  }

  /** Stays in the day, as far into it as before; without it, at the end of the log. */
  #choose(days: readonly LogDay[]): void {
    const before = this.day
    this.#days = days
    const { day } = this
    const isSameDay = before !== undefined && day?.key === before.key
    const part = isSameDay && before.sliceCount > 1 ? this.#slice / (before.sliceCount - 1) : 1
    this.#dayKey = day?.key
    this.#slice = Math.round(part * ((day?.sliceCount ?? 1) - 1))
  }

  async #read(): Promise<void> {
    const read = ++this.#reads
    this.notifyListeners()
    try {
      const text = (await this.day?.readSlice(this.#slice)) ?? ''
      if (read !== this.#reads) return
      this.#records = recordsIn(text)
      this.notifyListeners()
    } catch (error) {
      if (read === this.#reads) this.#fail('read', error)
    }
  }

  #fail(what: 'index' | 'read', error: unknown): void {
    Logger.named('LogsInfo').warning(`could not ${what} the log files`, error, stackOf(error))
    this.#failure = error
    this.notifyListeners()
  }
}
