/*
 * Keeps values by key in memory, renews them on each read and tells listeners when one is put or a
 * periodic sweep drops some.
 */
import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'

/**
 * Both the age allowed and the time between sweeps, so a value put one minute after a sweep goes
 * nine minutes later, not five.
 */
const lifetimeMs = 300_000

/** Values for developers, forgotten some minutes after their last use. There is none before `initialize`. */
export class CommonEphemeralStore extends ChangeNotifier {
  static instance: CommonEphemeralStore | undefined

  readonly #records = new Map<string, { readonly value: unknown; lastAccess: number }>()

  static initialize(): void {
    // A further call keeps the first store with its values, and starts no second timer.
    CommonEphemeralStore.instance ??= new CommonEphemeralStore()
  }

  private constructor() {
    super()
    clock.every(lifetimeMs, () => this.#removeUnused())
  }

  put(value: unknown, key: string): void {
    this.#records.set(key, { value, lastAccess: clock.now() })
    this.notifyListeners()
  }

  value(key: string): unknown {
    const record = this.#records.get(key)
    if (record) record.lastAccess = clock.now()
    return record?.value
  }

  /** Whether there is a benchmark's result. */
  get valueExists(): boolean {
    return this.#records.has('Aggregated_Benchmark_Result')
  }

  #removeUnused(): void {
    const unused = [...this.#records].filter(([, { lastAccess }]) => clock.now() - lastAccess > lifetimeMs)
    for (const [key] of unused) this.#records.delete(key)
    // One notice for the whole sweep, after the deletions, so listeners find the values gone.
    if (unused.length > 0) this.notifyListeners()
  }
}
