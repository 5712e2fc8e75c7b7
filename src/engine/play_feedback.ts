import type { PlayFeedbackType } from './play_feedback_type.ts'

/** One thing that the engine tells of a play request. */
export class PlayFeedback {
  readonly type: PlayFeedbackType = 'StoppedError'
  /** Nothing more comes of this request. */
  readonly isLastMessage: boolean = false
  /** Of `Time` and `Duration`. */
  readonly ms: number = 0
  /** Of `Info`, like the value. */
  readonly key: string = ''
  readonly value: string = ''
  /** Of `StoppedLostEndpoint`: JSON. */
  readonly reason: string = ''
  /** The request's. */
  readonly id: number = -1

  constructor(given: Partial<Omit<PlayFeedback, 'toString'>> = {}) {
    Object.assign(this, given)
  }

  toString(): string {
    const type = `PlayFeedbackType.${this.type}`
    const last = this.isLastMessage ? '- last message' : ''
    switch (this.type) {
      case 'Duration':
      case 'Time':
        return `${type} ms:${this.ms} ${last} id:${this.id}`
      case 'Info':
        return `${type} '${this.key}': '${this.value}' id:${this.id}`
      case 'StoppedLostEndpoint':
        return `${type} reason:${this.reason} ${last} id:${this.id}`
      default:
        return `${type} ${last} id:${this.id}`
    }
  }
}
