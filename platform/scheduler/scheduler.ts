import { firstValueFrom } from 'rxjs'
import { clock, type Timer } from '#common/clock.ts'
import { reportFailure, unawaited } from '#common/failures.ts'
import { Answer } from '../answer.ts'
import type { NetworkState } from '../network_state/network_state.ts'
import { sendableError, type ThreadFunction, threadFunction } from '../threads/codec.ts'
import { Isolate } from '../threads/isolate.ts'
import { type Port, ReceivePort } from '../threads/port.ts'

export interface OneOffTask {
  uniqueName: string
  taskName: string
  /** In seconds; none: at once. */
  initialDelay?: number
  /** Waits until the phone is on a network. */
  needsNetwork?: boolean
}

/** False or a failure: the task has failed. */
export type TaskHandler = (taskName: string) => Promise<boolean>

/** Starts in a thread of its own for each task, and there hands the scheduler the task's handler. */
export type TaskDispatcher = ThreadFunction<[], unknown>

export interface Scheduler {
  initialize(dispatcher: TaskDispatcher): Promise<void>
  /** Takes the place of a task with the same unique name that still waits; one that runs goes on. */
  registerOneOffTask(task: OneOffTask): Promise<void>
  /** Tasks that run go on. */
  cancelByUniqueName(uniqueName: string): Promise<void>
  /** For the dispatcher. */
  executeTask(handler: TaskHandler): void
}

let handlerHere: TaskHandler | undefined

type TaskResult = { succeeded: boolean } | { error: Error }

const runTask = threadFunction(
  import.meta.url,
  'runTask',
  async (dispatcher: TaskDispatcher, taskName: string, results: Port): Promise<void> => {
    let result: TaskResult
    try {
      await dispatcher.run()
      if (!handlerHere) throw new Error('The dispatcher gave no handler')
      result = { succeeded: await handlerHere(taskName) }
    } catch (error) {
      result = { error: sendableError(error) }
    }
    results.send(result)
  },
)

async function runInFreshThread(dispatcher: TaskDispatcher, taskName: string): Promise<boolean> {
  const results = new ReceivePort()
  try {
    const isolate = await Isolate.spawn(runTask.with(dispatcher, taskName, results.port), {
      debugName: taskName,
      exitPort: results.port,
    })
    const result = (await firstValueFrom(results.messages)) as TaskResult | undefined
    isolate.kill()
    if (!result) throw new Error('The thread ended before the task')
    if ('error' in result) throw result.error
    return result.succeeded
  } finally {
    results.close()
  }
}

export class SchedulerStandIn implements Scheduler {
  readonly initializeAnswer = new Answer('scheduler.initialize', (dispatcher: TaskDispatcher) => {
    this.#dispatcher = dispatcher
  })
  readonly registerAnswer = new Answer('scheduler.register', (task: OneOffTask) => {
    this.waiting.get(task.uniqueName)?.timer.cancel()
    const start = () => unawaited(this.#start(task), `background task ${task.taskName}`)
    this.waiting.set(task.uniqueName, { task, timer: clock.after((task.initialDelay ?? 0) * 1000, start) })
  })
  readonly cancelAnswer = new Answer('scheduler.cancel', (uniqueName: string) => {
    this.waiting.get(uniqueName)?.timer.cancel()
    this.waiting.delete(uniqueName)
  })
  /** How a task is run: by the dispatcher in a thread of its own, unless a test answers. */
  readonly runAnswer = new Answer('scheduler.run', (taskName: string) => {
    if (!this.#dispatcher) throw new Error('The scheduler has no dispatcher')
    return runInFreshThread(this.#dispatcher, taskName)
  })
  readonly initialize = this.initializeAnswer.ask
  readonly registerOneOffTask = this.registerAnswer.ask
  readonly cancelByUniqueName = this.cancelAnswer.ask
  /** By unique name. */
  readonly waiting = new Map<string, { task: OneOffTask; timer: Timer }>()
  readonly #network: NetworkState
  #dispatcher: TaskDispatcher | undefined

  constructor(network: NetworkState) {
    this.#network = network
  }

  executeTask(handler: TaskHandler): void {
    handlerHere = handler
  }

  async #start(task: OneOffTask): Promise<void> {
    const entry = this.waiting.get(task.uniqueName)
    if (task.needsNetwork) await this.#untilOnline()
    // While it waited for a network it may have been cancelled or replaced.
    if (this.waiting.get(task.uniqueName) !== entry) return
    this.waiting.delete(task.uniqueName)
    if (!(await this.runAnswer.ask(task.taskName))) {
      reportFailure(new Error('Its handler gave false'), `background task ${task.taskName}`)
    }
  }

  async #untilOnline(): Promise<void> {
    let kinds = await this.#network.check()
    while (kinds.every(kind => kind === 'none')) kinds = await firstValueFrom(this.#network.changes)
  }
}
