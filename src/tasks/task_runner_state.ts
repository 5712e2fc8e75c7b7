import { registerRecords } from '#platform/threads/codec.ts'
import type { TaskSpec } from './task_spec.ts'

export class TaskRunnerState {
  /** The waiting tasks, in the order in which they would be tried. */
  readonly queue: readonly TaskSpec[]
  readonly currentTask: TaskSpec | undefined

  constructor(queue: readonly TaskSpec[] = [], currentTask?: TaskSpec) {
    this.queue = queue
    this.currentTask = currentTask
  }

  get isRunning(): boolean {
    return this.currentTask !== undefined
  }

  get isEmpty(): boolean {
    return this.queue.length === 0
  }
}

registerRecords(import.meta.url, TaskRunnerState)
