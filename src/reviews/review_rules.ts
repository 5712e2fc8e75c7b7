import { screenAnswer } from '#src/connectivity/network/answers/screen_answer.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'

/** How much and how well the application has been used. Times are milliseconds since 1970. */
export interface ReviewHistory {
  readonly firstLaunchAt: number
  readonly distinctDaysUsed: number
  readonly tracksPlayedToEnd: number
  readonly sessionStartedAt: number
  readonly sessionTracksPlayedToEnd: number
  readonly lastProblemAt: number | undefined
  readonly lastReviewAskAt: number | undefined
}

/** Where the user is. */
export interface ReviewMoment {
  readonly isConnectedAndReady: boolean
  readonly isInCar: boolean
}

const day = 24 * 60 * 60 * 1000

const hadProblemInSession = ({ lastProblemAt, sessionStartedAt }: ReviewHistory) =>
  lastProblemAt !== undefined && lastProblemAt >= sessionStartedAt

/** Who is pleased with the application, and when it may ask for a review in the store. */
export const ReviewRules = {
  canAskForReview(history: ReviewHistory, moment: ReviewMoment, now: number): boolean {
    const isLongAgo = (time: number | undefined, days: number) =>
      time === undefined || now - time >= days * day
    return (
      moment.isConnectedAndReady &&
      !moment.isInCar &&
      isLongAgo(history.firstLaunchAt, 7) &&
      history.distinctDaysUsed >= 5 &&
      history.tracksPlayedToEnd >= 10 &&
      !hadProblemInSession(history) &&
      isLongAgo(history.lastProblemAt, 7) &&
      isLongAgo(history.lastReviewAskAt, 125)
    )
  },

  hadLongCleanListen: (history: ReviewHistory): boolean =>
    history.sessionTracksPlayedToEnd >= 3 && !hadProblemInSession(history),

  isPlayedToEnd: (lengthSeconds: number, playedSeconds: number): boolean =>
    lengthSeconds > 0 && playedSeconds >= 0.9 * lengthSeconds,
}

export const connectedForReview = (facts: Facts): boolean => screenAnswer(facts) === 'connected'

/** `isReady`: the user is through with the first steps. */
export const reviewMomentAt = (facts: Facts, isInCar: boolean, isReady: boolean): ReviewMoment => ({
  isConnectedAndReady: isReady && connectedForReview(facts),
  isInCar,
})
