import { Loggers } from '#src/logging/logging_category.ts'
import type { PageConnectivity } from './page_connectivity_watch.ts'
import { type PageFragmentReceptionSynopsis, ReloadablePageState } from './page_state.ts'
import { RecoveringLoad } from './recovering_load.ts'

/** Of a page with a list that is asked for when it opens. */
export class LoadedList<T> extends ReloadablePageState {
  /** None until they have come. */
  items: readonly T[] | undefined
  readonly #load: RecoveringLoad<readonly T[]>

  /** The log says `failureText` when they can't be had. */
  constructor(connectivity: PageConnectivity, failureText: string, load: () => Promise<readonly T[]>) {
    super()
    this.#load = new RecoveringLoad(connectivity, {
      load,
      onLoaded: items => {
        this.items = items
        this.#end({ hasFailed: false })
      },
      onFailed: error => {
        Loggers.system.warning(`${failureText}: ${error}`)
        this.#end({ hasFailed: true })
      },
    })
    // Whoever has opened the page waits for it.
    this.reload('interactive')
  }

  override get receptionSynopsis(): PageFragmentReceptionSynopsis {
    return this.items ? 'complete' : 'none'
  }

  override dispose(): void {
    this.#load.close()
    super.dispose()
  }

  protected override reloadPage(): Promise<void> {
    this.isLoading = true
    this.loadFailed = false
    this.notifyListeners()
    return this.#load.start()
  }

  #end({ hasFailed }: { hasFailed: boolean }): void {
    this.isLoading = false
    this.loadFailed = hasFailed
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
