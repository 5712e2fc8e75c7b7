import { delay } from '#common/clock.ts'
import { phone } from '#platform/phone.ts'
import { onThreadEnd } from '#platform/threads/lines.ts'
import { Port, ReceivePort } from '#platform/threads/port.ts'
import { portNames } from '#platform/threads/port_names.ts'
import type { SyncEvent } from './sync/sync_events.ts'

/** Under this name, tasks that the phone's scheduler runs find the application; without it they end at once. */
export const mainIsolatePort = 'main_isolate_port'
/** A task must end on this. */
export const terminateTask = 'terminate'

const longestWait = 5000
const askAgainAfter = 500

/** What a task stores is told to nobody else in this thread. */
interface BackgroundTaskListener {
  /** A task has synchronised the library. */
  onSyncEvent?(event: SyncEvent): void
  onTaskEnded?(): void
}

/** Knows the tasks that the phone's scheduler runs beside the application, and ends them when they are in its way. */
export class BackgroundTaskManager {
  readonly #inbox = new ReceivePort()
  readonly #listener: BackgroundTaskListener
  #tasks: Port[] = []

  constructor(listener: BackgroundTaskListener = {}) {
    const { port } = this.#inbox
    this.#listener = listener
    if (!portNames.register(mainIsolatePort, port)) {
      portNames.remove(mainIsolatePort)
      portNames.register(mainIsolatePort, port)
    }
    this.#inbox.listen(message => this.#hear(message))
  }

  get hasBackgroundTasks(): boolean {
    return this.#tasks.length > 0
  }

  /** Resolves when they have ended, or when they have had time enough. */
  async terminateBackgroundTasks(): Promise<void> {
    for (const task of this.#tasks) task.send(terminateTask)
    for (let waited = 0; this.hasBackgroundTasks && waited < longestWait; waited += askAgainAfter) {
      await delay(askAgainAfter)
    }
    this.#tasks = []
  }

  dispose(): void {
    const { port } = this.#inbox
    this.#inbox.close()
    if (portNames.lookUp(mainIsolatePort)?.equals(port)) portNames.remove(mainIsolatePort)
  }

  /**
   * A task sends its port, is told its id, and reports with that how far it is: "7:stopped". What it has changed in the
   * library comes as the events of a synchronisation.
   */
  #hear(message: unknown): void {
    if (message instanceof Port) {
      this.#tasks.push(message)
      message.send(message.id)
      // One that dies can't say so.
      onThreadEnd(message.thread, () => this.#tasks.includes(message) && this.#end(message.id))
      // It was just being started when the application came back, and would write the same files.
      if (phone.lifecycle.state.value === 'resumed') message.send(terminateTask)
    } else if (typeof message === 'string') {
      const [, id, status] = /^(\d+):(.*)$/s.exec(message) ?? []
      if (status === 'stopped') this.#end(Number(id))
    } else if (Array.isArray(message)) this.#listener.onSyncEvent?.(message as unknown as SyncEvent)
  }

  #end(id: number): void {
    this.#tasks = this.#tasks.filter(task => task.id !== id)
    this.#listener.onTaskEnded?.()
  }
}
