import type { IsolateConnectivityReader } from './isolate_connectivity_reader.ts'
import type { TaskSpec } from './task_spec.ts'

/** What the task runner's worker knows of the phone's connection: whether a task may start, and how it asks. */
export interface TaskRunnerConnectivity {
  readonly reader: IsolateConnectivityReader | undefined
  lets(spec: TaskSpec): boolean
  runTask<R>(task: () => Promise<R>): Promise<R>
  end(): void
}
