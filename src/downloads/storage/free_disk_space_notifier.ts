import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock, type Timer } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { Loggers } from '#src/logging/logging_category.ts'

/** Follows the free space of a storage, read every five seconds. */
export class FreeDiskSpaceNotifier extends ChangeNotifier {
  readonly #readFreeBytes: () => Promise<number>
  readonly #timer: Timer
  #value: number | undefined
  /** Resolves after the first reading, also when it has failed. */
  readonly firstRead: Promise<void>

  constructor(readFreeBytes: () => Promise<number>) {
    super()
    this.#readFreeBytes = readFreeBytes
    this.firstRead = this.#read()
    this.#timer = clock.every(5000, () => unawaited(this.#read(), 'reading the free disk space'))
  }

  /** In bytes; none until a reading has succeeded. */
  get value(): number | undefined {
    return this.#value
  }

  stop(): void {
    this.#timer.cancel()
  }

  override dispose(): void {
    this.stop()
    super.dispose()
  }

  async #read(): Promise<void> {
    try {
      const value = await this.#readFreeBytes()
      if (value === this.#value) return
      this.#value = value
      this.notifyListeners()
    } catch (error) {
      Loggers.download.warning('Cannot read the free disk space', error)
    }
  }
}
