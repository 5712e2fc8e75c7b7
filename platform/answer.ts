/**
 * One question that the application asks the phone. Whoever controls the phone decides what comes back: the usual
 * answer, another one, a failure, or nothing ever.
 */
export class Answer<Arguments extends unknown[], Result> {
  readonly #usual: (...asked: Arguments) => Result | PromiseLike<Result>
  #current: (...asked: Arguments) => Result | PromiseLike<Result>

  constructor(usual: (...asked: Arguments) => Result | PromiseLike<Result>) {
    this.#usual = usual
    this.#current = usual
  }

  /** Never throws at once, whatever the answer is: a failure comes as a rejected promise. */
  readonly ask = async (...asked: Arguments): Promise<Result> => this.#current(...asked)

  give(result: Result): void {
    this.#current = () => result
  }

  /** Lets each question be answered by its arguments, or late. */
  giveBy(answer: (...asked: Arguments) => Result | PromiseLike<Result>): void {
    this.#current = answer
  }

  fail(error: Error): void {
    this.#current = () => {
      throw error
    }
  }

  hang(): void {
    this.#current = () => new Promise<never>(() => {})
  }

  /** Back to the usual answer. Questions that hang stay unanswered. */
  reset(): void {
    this.#current = this.#usual
  }
}
