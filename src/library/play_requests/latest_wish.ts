import { PlayRequestManager } from './play_request_manager.ts'

/**
 * For what is to play at once, though its tracks must be found first. Of several such wishes the last one counts: `start` asks
 * whether it `isWanted` still, and a wish that isn't any more ends as `overtaken`, whatever has become of it. What is on its
 * way into the queue gives way.
 */
export async function latestWish<Outcome>(
  start: (isWanted: () => boolean) => Promise<Outcome>,
  overtaken: Outcome,
  signal?: AbortSignal,
): Promise<Outcome> {
  if (signal?.aborted) return overtaken
  const own = ++PlayRequestManager.startCount
  const isWanted = () => own === PlayRequestManager.startCount && !signal?.aborted
  try {
    const outcome = await start(isWanted)
    return isWanted() ? outcome : overtaken
  } catch (error) {
    if (isWanted()) throw error
    return overtaken
  }
}
