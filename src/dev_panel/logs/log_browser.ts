import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'
import { isEqual } from '#common/equality.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { type LogDay, readLogDays, recordsIn } from './log_day.ts'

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
  /** None: the last. */
  #slice: number | undefined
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
    const last = (this.day?.sliceCount ?? 1) - 1
    return Math.min(this.#slice ?? last, last)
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
    return this.selectSlice(0)
  }

  selectSlice(index: number): Promise<void> {
    const isLast = index === (this.day?.sliceCount ?? 1) - 1
    this.#slice = isLast ? undefined : index
    return this.#readAnew()
  }

  /** An empty text ends it. */
  searchFor(text: string): Promise<void> {
    this.#search = text.toLowerCase()
    return this.#readAnew()
  }

  /** Resolves when all that is in the files by now is known. */
  async refresh(): Promise<void> {
    try {
      const days = await readLogDays(this.#directory)
      if (this.isDisposed) return
      if (isEqual(days, this.#days)) return await this.#reading
      const isLonger = days[0]?.files[0]?.path === this.#days?.[0]?.files[0]?.path
      this.#days = days
      await (isLonger ? this.#read() : this.#readAnew())
    } catch (error) {
      this.#fail(error)
    }
  }

  override dispose(): void {
    this.#timer.cancel()
    super.dispose()
  }

  #readAnew(): Promise<void> {
    this.#found.clear()
    return this.#read()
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
        : recordsIn((await day?.readSlice(this.slice)) ?? '')
      if (!isWanted()) return
      this.#records = records
      this.#searched = search
      this.#failure = undefined
      this.notifyListeners()
    } catch (error) {
      if (isWanted()) this.#fail(error)
    }
  }

  async #findIn(day: LogDay | undefined, isWanted: () => boolean): Promise<string[]> {
    const has = (text: string) => text.toLowerCase().includes(this.#search)
    const found: (readonly string[])[] = []
    const last = (day?.sliceCount ?? 0) - 1
    for (let index = last, count = 0; index >= 0 && count < mostFound; index--) {
      let matching = this.#found.get(index)
      if (!matching) {
        const text = await day!.readSlice(index)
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

  #fail(error: unknown): void {
    // Not at each new try, which would make the log grow by itself.
    if (String(error) !== String(this.#failure))
      Logger.named('LogsInfo').warning('could not read the log files', error, stackOf(error))
    this.#failure = error
    this.notifyListeners()
  }
}
