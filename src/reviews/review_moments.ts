import type { Observable, Subscription } from 'rxjs'
import { phone } from '#platform/phone.ts'
import type { ScreenAnswer } from '#src/connectivity/network/answers/screen_answer.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import { askForReviewAfter } from './review_prompter.ts'
import type { ReviewReadiness } from './review_readiness.ts'
import { connectedForReview } from './review_rules.ts'

/** The home page is a good place to ask whoever has listened for long without trouble. */
export class HomeReviewMoments {
  readonly #readiness: Pick<ReviewReadiness, 'hadLongCleanListen'>
  readonly #isShowing: () => boolean
  #isWaitingForConnection = false

  constructor(readiness: Pick<ReviewReadiness, 'hadLongCleanListen'>, isShowing: () => boolean) {
    this.#readiness = readiness
    this.#isShowing = isShowing
  }

  /** Asks now, or once there is a connection. */
  askOnceConnected(facts: Facts): void {
    this.#isWaitingForConnection = true
    this.hear(facts)
  }

  /** To be told of every change of the connection. */
  hear(facts: Facts): void {
    if (!this.#isWaitingForConnection || !connectedForReview(facts)) return
    this.#isWaitingForConnection = false
    if (this.#isShowing() && this.#readiness.hadLongCleanListen) askForReviewAfter('longCleanListen')
  }
}

export interface FinishedDownloads {
  /** How many a person had asked for, and not the application by itself. */
  readonly completedByPersonCount: number
  readonly failedCount: number
}

/** Asks when all is there that the user wanted to have on the phone. */
export const askWhenDownloadsAreDone = (sessions: Observable<FinishedDownloads>): Subscription =>
  sessions.subscribe(({ completedByPersonCount, failedCount }) => {
    if (completedByPersonCount >= 1 && failedCount === 0 && phone.lifecycle.state.value === 'resumed')
      askForReviewAfter('downloadsDone')
  })

/** Whether this change is one that annoys. */
export const losesConnection = (from: ScreenAnswer, to: ScreenAnswer): boolean =>
  from === 'connected' && (to === 'serverUnreachable' || to === 'cloudUnreachable')
