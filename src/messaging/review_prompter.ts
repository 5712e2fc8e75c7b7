import { unawaited } from '#common/failures.ts'
import { di } from '#src/app/service_locator.ts'

/** After what the user may be in the mood for a review in the store. */
export type ReviewTrigger = 'longCleanListen' | 'downloadsDone' | 'libraryAdd' | 'playlistSaved'

/** Whoever decides whether to ask registers as this service. */
export abstract class ReviewPrompter {
  /** Whether the user was asked. */
  abstract askAfter(trigger: ReviewTrigger): Promise<boolean>
}

export function askForReviewAfter(trigger: ReviewTrigger): void {
  if (di.isRegistered(ReviewPrompter))
    unawaited(di.get(ReviewPrompter).askAfter(trigger), 'asking for a review')
}
