import { Answer } from '../answer.ts'

export interface StoreReview {
  isAvailable(): Promise<boolean>
  /** Asks the store to show its review card; whether it does is never told. */
  request(): Promise<void>
}

export class StoreReviewStandIn implements StoreReview {
  readonly availableAnswer = new Answer<[], boolean>('storeReview.available', () => false)
  readonly requestAnswer = new Answer<[], void>('storeReview.request', () => {})
  readonly isAvailable = this.availableAnswer.ask
  readonly request = this.requestAnswer.ask
}
