import { type PlayAction, playActionFacts } from '#src/records/play_action.ts'

let wishes = 0
let starts = 0

/** How often something else was to play at once, by whatever way somebody has asked for it, found or not. */
export const wishCount = (): number => wishes

/** How often the transport was asked to play something else at once. */
export const startCount = (): number => starts

/** The transport counts what it is asked to play, so nobody else has to. */
export function countStart(action: PlayAction = 'playNow'): void {
  if (playActionFacts[action].priority !== 'now') return
  wishes++
  starts++
}

/**
 * For what is to play at once, though its tracks must be found first. Of several such wishes the last one counts: `start` asks
 * whether it `isWanted` still, and a wish that isn't any more ends as `overtaken`, whatever has become of it.
 */
export async function latestWish<Outcome>(
  start: (isWanted: () => boolean) => Promise<Outcome>,
  overtaken: Outcome,
  signal?: AbortSignal,
): Promise<Outcome> {
  if (signal?.aborted) return overtaken
  const own = ++wishes
  const isWanted = () => own === wishes && !signal?.aborted
  try {
    const outcome = await start(isWanted)
    return isWanted() ? outcome : overtaken
  } catch (error) {
    if (isWanted()) throw error
    return overtaken
  }
}
