import { clock, type Timer } from '#common/clock.ts'
import { reportFailure, unawaited } from '#common/failures.ts'
import { Answer } from '../answer.ts'

export interface OneOffTask {
  /** A later task with the same unique name is dropped while the earlier still waits or runs. */
  uniqueName: string
  taskName: string
  initialDelaySeconds: number
  needsNetwork: boolean
}

/** Runs the registered dispatcher in a fresh thread. False or a failure: the task has failed. */
export type TaskRunner = (dispatcher: string, taskName: string) => Promise<boolean>

export interface Scheduler {
  /** `dispatcher` names the thread entry that is started for each task. */
  initialize(dispatcher: string): Promise<void>
  registerOneOffTask(task: OneOffTask): Promise<void>
  cancelByUniqueName(uniqueName: string): Promise<void>
}

export class SchedulerStandIn implements Scheduler {
  readonly initializeAnswer = new Answer<[dispatcher: string], void>(() => {})
  readonly registerAnswer = new Answer<[task: OneOffTask], void>(() => {})
  readonly run = new Answer<[dispatcher: string, taskName: string], boolean>(() => {
    throw new Error('No thread can be started yet')
  })
  #dispatcher: string | undefined
  readonly #waiting = new Map<string, Timer>()

  async initialize(dispatcher: string): Promise<void> {
    await this.initializeAnswer.ask(dispatcher)
    this.#dispatcher = dispatcher
  }

  async registerOneOffTask(task: OneOffTask): Promise<void> {
    await this.registerAnswer.ask(task)
    if (this.#waiting.has(task.uniqueName)) return
    const start = () => {
      unawaited(this.#start(task), `background task ${task.taskName}`)
    }
    this.#waiting.set(task.uniqueName, clock.after(task.initialDelaySeconds * 1000, start))
  }

  async cancelByUniqueName(uniqueName: string): Promise<void> {
    this.#waiting.get(uniqueName)?.cancel()
    this.#waiting.delete(uniqueName)
  }

  async #start(task: OneOffTask): Promise<void> {
    this.#waiting.delete(task.uniqueName)
    if (!this.#dispatcher) throw new Error('The scheduler has no dispatcher')
    const succeeded = await this.run.ask(this.#dispatcher, task.taskName)
    if (!succeeded) reportFailure(new Error('It says that it has failed'), `background task ${task.taskName}`)
  }
}
