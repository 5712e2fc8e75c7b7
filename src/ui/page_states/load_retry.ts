import type { ServerAnswering } from '#src/connectivity/network/answers/screen_answer.ts'

/** Says when a load that has failed is worth another try: when the server begins to answer again. */
export class LoadRetry {
  #loading = false
  #retryWhenAnswering = false
  #answeredDuringLoad = false
  #lastAnswering: ServerAnswering

  constructor(answering: ServerAnswering) {
    this.#lastAnswering = answering
  }

  started(): void {
    this.#loading = true
    this.#retryWhenAnswering = false
    this.#answeredDuringLoad = false
  }

  /** True: try again at once. */
  ended(hasFailed: boolean): boolean {
    const isWorthIt = hasFailed && this.#answeredDuringLoad
    this.#loading = false
    this.#answeredDuringLoad = false
    this.#retryWhenAnswering = hasFailed && !isWorthIt
    return isWorthIt
  }

  /** How the server answers now. True: try again at once. */
  serverAnswering(answering: ServerAnswering): boolean {
    const beginsToAnswer =
      answering === 'well' || (answering === 'onPoorLink' && this.#lastAnswering === 'no')
    this.#lastAnswering = answering
    if (!beginsToAnswer) return false
    const isWorthIt = this.#retryWhenAnswering
    this.#retryWhenAnswering = false
    if (!isWorthIt && this.#loading) this.#answeredDuringLoad = true
    return isWorthIt
  }
}
