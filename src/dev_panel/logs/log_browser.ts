import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'
import { isEqual } from '#common/equality.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { type LogDay, readLogDays, recordsIn, sliceBytes } from './log_day.ts'

const refreshEvery = 2000
/** The newest so many; who wants older ones searches for something rarer. */
const mostFound = 500

/**
 * A way through the log files: a slice of a day, or those records of the day that have a text. It goes along while the files
 * grow: who looks at the end of the log stays there, all others where they are.
 */
export class LogBrowser extends ChangeNotifier {
  readonly #directory: string
  readonly #timer = clock.every(refreshEvery, () => void this.refresh())
  #days: readonly LogDay[] | undefined
  #records: readonly string[] = []
  #failure: unknown
  /** None: the newest. */
  #dayKey: string | undefined
  /** The byte of the day at which the slice starts. None: the last slice, however many there are. */
  #start: number | undefined
  #search = ''
  /** Of what is shown. */
  #searched = ''
  /** What was found in those slices that don't grow any more. */
  readonly #found = new Map<number, readonly string[]>()
  #turn = 0
  #reading = Promise.resolve()

  constructor(directory: string) {
    super()
    this.#directory = directory
    void this.refresh()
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
    const last = this.#lastSlice
    return this.#start === undefined ? last : Math.min(Math.round(this.#start / sliceBytes), last)
  }

  /** The names of the files of which something is shown. */
  get fileNames(): string[] {
    return this.day?.fileNames(this.#search ? undefined : this.#shownStart) ?? []
  }

  get search(): string {
    return this.#search
  }

  /** What is shown has not been searched for yet. */
  get isSearching(): boolean {
    return this.#search !== this.#searched
  }

  /** What is shown, from old to new. */
  get records(): readonly string[] {
    return this.#records
  }

  selectDay(key: string): Promise<void> {
    this.#dayKey = key
    this.#found.clear()
    return this.selectSlice(0)
  }

  selectSlice(index: number): Promise<void> {
    this.#start = index === this.#lastSlice ? undefined : index * sliceBytes
    return this.#read()
  }

  /** An empty text ends it. */
  searchFor(text: string): Promise<void> {
    this.#search = text.toLowerCase()
    this.#found.clear()
    return this.#read()
  }

  /** Resolves when all that is in the files by now is known. */
  async refresh(): Promise<void> {
    try {
      const days = await readLogDays(this.#directory)
      if (this.isDisposed) return
      if (!this.#failure && isEqual(days, this.#days)) return await this.#reading
      this.#goAlong(days)
      await this.#read()
    } catch (error) {
      this.#fail('index', error)
    }
  }

  override dispose(): void {
    this.#timer.cancel()
    super.dispose()
  }

  get #lastSlice(): number {
    return (this.day?.sliceCount ?? 1) - 1
  }

  get #shownStart(): number {
    return this.#start ?? this.#lastSlice * sliceBytes
  }

  /** Only who was at the very end goes into the next day. What was deleted meanwhile moves nobody else. */
  #goAlong(days: readonly LogDay[]): void {
    const before = this.day
    const isAtEnd = before === this.#days?.at(-1) && this.#start === undefined && !this.#search
    this.#days = days
    this.#dayKey = isAtEnd ? undefined : before?.key
    const { day } = this
    if (!before || day?.key !== before.key) {
      this.#start = undefined
      this.#found.clear()
      return
    }
    const deleted = before.bytesMissingIn(day)
    if (deleted > 0) this.#found.clear()
    if (this.#start !== undefined) this.#start = Math.max(this.#start - deleted, 0)
  }

  #read(): Promise<void> {
    this.#reading = this.#readNow(++this.#turn)
    this.notifyListeners()
    return this.#reading
  }

  async #readNow(turn: number): Promise<void> {
    const { day, search } = this
    const isWanted = () => turn === this.#turn && !this.isDisposed
    try {
      const records = search
        ? await this.#findIn(day, isWanted)
        : recordsIn((await day?.readSlice(this.#shownStart)) ?? '')
      if (isWanted()) {
        this.#records = records
        this.#searched = search
        this.#failure = undefined
        this.notifyListeners()
      }
    } catch (error) {
      if (isWanted()) this.#fail('read', error)
    }
    // Something else was asked for meanwhile.
    if (turn !== this.#turn) await this.#reading
  }

  async #findIn(day: LogDay | undefined, isWanted: () => boolean): Promise<string[]> {
    const has = (text: string) => text.toLowerCase().includes(this.#search)
    const found: (readonly string[])[] = []
    const last = (day?.sliceCount ?? 0) - 1
    for (let index = last, count = 0; index >= 0 && count < mostFound; index--) {
      let matching = this.#found.get(index)
      if (!matching) {
        const text = await day!.readSlice(index * sliceBytes)
        if (!isWanted()) return []
        // Most slices have nothing that is worth taking apart.
        matching = has(text) ? recordsIn(text).filter(has) : []
        if (index < last) this.#found.set(index, matching)
      }
      count += matching.length
      found.unshift(matching)
    }
    return found.flat().slice(-mostFound)
  }

  #fail(what: 'index' | 'read', error: unknown): void {
    // Not at each new try, which would make the log grow by itself.
    if (String(error) !== String(this.#failure))
      Logger.named('LogsInfo').warning(`could not ${what} the log files`, error, stackOf(error))
    this.#failure = error
    this.notifyListeners()
  }
}
