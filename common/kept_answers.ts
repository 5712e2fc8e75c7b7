import { clock } from './clock.ts'

interface Kept<Answer> {
  readonly answer: Promise<Answer>
  /** None until it is there. */
  since?: number
}

/** Answers that several ask for at once, or again soon after. Failures aren't kept. */
export class KeptAnswers<Answer> {
  /** In milliseconds. */
  readonly #lifetime: number
  readonly #answers = new Map<string, Kept<Answer>>()

  constructor(lifetime: number) {
    this.#lifetime = lifetime
  }

  get(question: string, ask: () => Promise<Answer>): Promise<Answer> {
    const known = this.#answers.get(question)
    if (known && (known.since === undefined || clock.elapsed() - known.since < this.#lifetime))
      return known.answer
    const kept: Kept<Answer> = { answer: ask() }
    this.#answers.set(question, kept)
    kept.answer.then(
      () => {
        kept.since = clock.elapsed()
      },
      () => {
        if (this.#answers.get(question) === kept) this.#answers.delete(question)
      },
    )
    return kept.answer
  }

  clear(): void {
    this.#answers.clear()
  }
}
