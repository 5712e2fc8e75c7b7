import { callThread } from './threads/call.ts'
import { threadFunction } from './threads/codec.ts'
import { isMainThread, mainThread } from './threads/shared_memory.ts'

type Reply<Asked extends unknown[], Result> = (...asked: Asked) => Result | PromiseLike<Result>

const answers = new Map<string, Answer<never[], unknown>>()

/**
 * One question that the application asks the phone. Whoever controls the phone decides what comes back: the usual
 * answer, another one, a failure, or nothing ever. The main thread answers for all threads, so there is one phone.
 */
export class Answer<Asked extends unknown[], Result> {
  readonly #name: string
  readonly #usual: Reply<Asked, Result>
  #reply: Reply<Asked, Result>

  /** `name` is how other threads call it: "battery.level". */
  constructor(name: string, usual: Reply<Asked, Result>) {
    this.#name = name
    this.#usual = usual
    this.#reply = usual
    answers.set(name, this as unknown as Answer<never[], unknown>)
  }

  /** Never throws at once, whatever the answer is: a failure comes as a rejected promise. */
  readonly ask = async (...asked: Asked): Promise<Result> => {
    if (isMainThread) return this.#reply(...asked)
    return (await callThread(mainThread, askHere, this.#name, asked)) as Result
  }

  give(result: Result): void {
    this.#reply = () => result
  }

  /** Lets each question be answered by its arguments, or late. */
  giveBy(reply: Reply<Asked, Result>): void {
    this.#reply = reply
  }

  fail(error: Error): void {
    this.#reply = () => {
      throw error
    }
  }

  hang(): void {
    this.#reply = () => new Promise<never>(() => {})
  }

  /** Back to the usual answer. Questions that hang stay unanswered. */
  reset(): void {
    this.#reply = this.#usual
  }
}

const askHere = threadFunction(import.meta.url, 'askHere', async (name: string, asked: unknown[]) => {
  // The phone's services need not have been used by the main thread itself yet.
  await import('./phone.ts')
  const answer = answers.get(name)
  if (!answer) throw new Error(`The phone can't be asked for ${name}`)
  return answer.ask(...(asked as never[]))
})
