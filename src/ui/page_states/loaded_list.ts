import { ChangeNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { Loggers } from '#src/logging/logging_category.ts'

/** Of a page with a list that is asked for once, when the page opens. */
export class LoadedList<T> extends ChangeNotifier {
  /** None until they have come. */
  items: readonly T[] | undefined
  hasFailed = false

  /** The log says `failureText`, if there is one, when they can't be had. */
  constructor(failureText: string | undefined, load: () => Promise<readonly T[]>) {
    super()
    unawaited(this.#load(failureText, load), 'the list of a page')
  }

  async #load(failureText: string | undefined, load: () => Promise<readonly T[]>): Promise<void> {
    try {
      this.items = await load()
    } catch (error) {
      if (failureText) Loggers.system.warning(`${failureText}: ${error}`)
      this.hasFailed = true
    }
    this.notifyListeners()
  }
}

/** Reads the objects of a list side by side. Those that can't be read aren't there. */
export async function readAll<Entry, T>(
  entries: readonly Entry[],
  read: (entry: Entry) => T | Promise<T | undefined>,
): Promise<T[]> {
  const answers = await Promise.allSettled(entries.map(async entry => read(entry)))
  return answers.flatMap(answer =>
    answer.status === 'fulfilled' && answer.value !== undefined ? [answer.value] : [],
  )
}
