import { ValueNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { type ApiResponse, isFailure } from '#src/connectivity/services/api_response.ts'
import { Loggers } from '#src/logging/logging_category.ts'

/** What a page has of its list: nothing yet, nothing ever, or all. */
export type LoadedListValue<T> = 'loading' | 'failed' | readonly T[]

/** A list that its page asks for once, when it opens. */
export class LoadedList<T> extends ValueNotifier<LoadedListValue<T>> {
  /** The page's name is for the log. */
  constructor(pageName: string, load: () => Promise<readonly T[]>) {
    super('loading')
    const ask = async () => {
      try {
        this.value = await load()
      } catch (error) {
        Loggers.system.warning(`${pageName}: failed to load: ${error}`)
        this.value = 'failed'
      }
    }
    unawaited(ask(), `the list of ${pageName}`)
  }
}

/** For a list that the server is asked for: fails as the request did. */
export async function answered<T>(request: Promise<ApiResponse<T>>): Promise<T> {
  const answer = await request
  if (isFailure(answer)) throw answer.error
  return answer.data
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
