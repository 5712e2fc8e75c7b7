import { delay } from '#common/clock.ts'
import { type ApiResponse, isFailure } from '#src/connectivity/services/api_response.ts'
import { rrlog } from '#src/engine/transport_loggers.ts'
import type {
  BoolFeedback,
  StringFeedback,
  TarnRadioRejectFeedback,
} from '#src/preferences/radio_session_records.ts'
import { answeredNotFound, isRefusedForGood } from '../request_failures.ts'
import type { TransportCore } from '../transport_core.ts'

interface RadioFeedbackOptions {
  readonly api: TransportCore['api']
  /** Whether there is a server to tell. */
  canSend(): boolean
  /** The server doesn't know the session any more, which may be started again unless it was to end. */
  onSessionGone(sessionId: string, options: { retry: boolean }): void
}

type Feedback = BoolFeedback | StringFeedback

/** In the order in which they are sent. */
const lists = ['picked', 'thumbs', 'reject'] as const

/** Milliseconds from one batch to the next. */
const pause = 3000

const contentOf = (feedback: Feedback) => ('value' in feedback ? feedback.value : feedback.feedbackType)

/** What sessions of the radio are still to be told. It waits here until the server has taken or refused it. */
export class RadioFeedback {
  /** Whether a track was played, or passed over for another. */
  picked: BoolFeedback[] = []
  /** Whether it was liked. */
  thumbs: BoolFeedback[] = []
  /** Why it was skipped. */
  reject: StringFeedback[] = []
  /** Oldest first. */
  endedSessions: string[] = []
  readonly #options: RadioFeedbackOptions
  #isSending = false

  constructor(options: RadioFeedbackOptions) {
    this.#options = options
  }

  get isEmpty(): boolean {
    return lists.every(list => this[list].length === 0)
  }

  get #isAllSent(): boolean {
    return this.isEmpty && this.endedSessions.length === 0
  }

  forgetSession(id: string): void {
    for (const list of lists) this.#keep(list, ({ sessionId }) => sessionId !== id)
  }

  /** Until the server has heard everything or is out of reach; then it is to be called again. */
  async send(): Promise<void> {
    if (this.#isSending) return
    this.#isSending = true
    try {
      while (!this.#isAllSent && this.#options.canSend()) {
        await this.#sendSome()
        if (!this.#isAllSent) await delay(pause)
      }
    } finally {
      this.#isSending = false
    }
  }

  /** One batch of feedback, and the ends of sessions that have heard everything. */
  async #sendSome(): Promise<void> {
    const list = lists.find(list => this[list].length > 0)
    if (list && !(await this.#sendBatch(list))) return
    while (this.endedSessions.length > 0) {
      const [id = ''] = this.endedSessions
      if (lists.some(list => this[list].some(({ sessionId }) => sessionId === id))) return
      const answer = await this.#options.api.tarnRadioSessionEnd(id)
      if (isFailure(answer) && !isRefusedForGood(answer.error)) return
      this.#options.onSessionGone(id, { retry: false })
      this.endedSessions = this.endedSessions.slice(1)
    }
  }

  /** As many from the list's beginning as go in one request. False when they are to be sent again. */
  async #sendBatch(list: (typeof lists)[number]): Promise<boolean> {
    const waiting: readonly Feedback[] = this[list]
    const first = waiting[0]!
    const { sessionId } = first
    const other = waiting.findIndex(
      feedback => feedback.sessionId !== sessionId || contentOf(feedback) !== contentOf(first),
    )
    const batch = new Set(other < 0 ? waiting : waiting.slice(0, other))
    const answer = await this.#tell(
      list,
      first,
      [...batch].map(({ trackId }) => trackId),
    )
    if (isFailure(answer) && !isRefusedForGood(answer.error)) return false
    this.#keep(list, feedback => !batch.has(feedback))
    if (isFailure(answer) && answeredNotFound(answer.error)) {
      rrlog.info(`session ${sessionId} invalid due to 404 response`)
      this.#options.onSessionGone(sessionId, { retry: true })
    } else if (isFailure(answer)) rrlog.warning(`the server refuses feedback of this kind: ${answer.error}`)
    return true
  }

  #tell(list: (typeof lists)[number], feedback: Feedback, trackIds: string[]): Promise<ApiResponse<true>> {
    const { api } = this.#options
    const { sessionId } = feedback
    const log = (what: string) => rrlog.info(`sending ${what} ${trackIds.join(', ')}`)
    if ('feedbackType' in feedback) {
      log(`feedback ${feedback.feedbackType}`)
      const type = feedback.feedbackType as TarnRadioRejectFeedback
      return api.tarnRadioSessionFeedback(sessionId, trackIds, type)
    }
    if (list === 'picked') {
      log(feedback.value ? 'NotifyPicked' : 'PickAnother')
      return feedback.value
        ? api.tarnRadioSessionNotifyPicked(sessionId, trackIds)
        : api.tarnRadioSessionPickAnother(sessionId, trackIds)
    }
    log(feedback.value ? 'ThumbsUp' : 'ThumbsDown')
    return feedback.value
      ? api.tarnRadioSessionThumbsUp(sessionId, trackIds)
      : api.tarnRadioSessionThumbsDown(sessionId, trackIds)
  }

  #keep(list: (typeof lists)[number], test: (feedback: Feedback) => boolean): void {
    this[list] = (this[list] as Feedback[]).filter(test) as never
  }
}
