import { delay } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { phone } from '#platform/phone.ts'
import { PlatformException } from '#platform/platform_exception.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { ReviewReadiness } from './review_readiness.ts'
import type { ReviewMoment } from './review_rules.ts'

/** After what the user may be in the mood for a review in the store. */
export type ReviewTrigger = 'longCleanListen' | 'downloadsDone' | 'libraryAdd' | 'playlistSaved'

class ReviewCardRequestedAnalyticsEvent extends AnalyticsEvent {
  constructor(trigger: ReviewTrigger) {
    super('tarnmobile.in_app_review.requested', { properties: { trigger } })
  }
}

/** Has the store ask for a review, of people who are likely to be pleased and at moments that don't disturb. */
export class ReviewPrompter {
  readonly #readiness: Pick<ReviewReadiness, 'canAskForReview' | 'recordReviewAsked'>
  readonly #currentMoment: () => ReviewMoment
  #isAsking = false

  constructor(
    readiness: Pick<ReviewReadiness, 'canAskForReview' | 'recordReviewAsked'>,
    currentMoment: () => ReviewMoment,
  ) {
    this.#readiness = readiness
    this.#currentMoment = currentMoment
  }

  /** Whether the store was asked to; whether it does, it never tells. */
  async askAfter(trigger: ReviewTrigger): Promise<boolean> {
    if (this.#isAsking || !this.#mayAsk()) return false
    this.#isAsking = true
    try {
      await delay(2000)
      const isAvailable = await unlessPhoneFails(phone.storeReview.isAvailable(), 'availability')
      if (!isAvailable || !this.#mayAsk()) return false
      this.#readiness.recordReviewAsked()
      Analytics.report(new ReviewCardRequestedAnalyticsEvent(trigger))
      const request = phone.storeReview.request().then(() => true)
      return await unlessPhoneFails(request, 'card')
    } finally {
      this.#isAsking = false
    }
  }

  #mayAsk(): boolean {
    return (
      LumoFeatureFlags.inAppReviewEnabled &&
      phone.lifecycle.state.value === 'resumed' &&
      this.#readiness.canAskForReview(this.#currentMoment())
    )
  }
}

async function unlessPhoneFails(answer: Promise<boolean>, what: string): Promise<boolean> {
  try {
    return await answer
  } catch (error) {
    if (!(error instanceof PlatformException)) throw error
    Loggers.general.warning(`Store review ${what} failed: ${error}`)
    return false
  }
}

/** Does nothing where nobody is asked. */
export function askForReviewAfter(trigger: ReviewTrigger): void {
  if (di.isRegistered(ReviewPrompter))
    unawaited(di.get(ReviewPrompter).askAfter(trigger), 'asking for a review')
}
