import { setImmediate as nextTurn } from 'node:timers/promises'
import type { EntityClass } from '#platform/object_store/model.ts'
import type { Store } from '#platform/object_store/store.ts'
import type { TaskRunnerLogger } from '#src/tasks/task_runner_logger.ts'
import type { SyncEventSender } from '../sync_events.ts'

/** Others must get to write in between: an entry makes one record or two. */
const mostTogether = 1000

/** Writes what a synchronisation brings, a slice at a time, and tells of each slice once it is stored. */
export class LibraryWriter {
  readonly store: Store
  readonly logger: Pick<TaskRunnerLogger, 'info' | 'fine'>
  readonly events: SyncEventSender

  constructor(
    store: Store,
    { logger, events }: { logger: LibraryWriter['logger']; events: SyncEventSender },
  ) {
    this.store = store
    this.logger = logger
    this.events = events
  }

  /** All or nothing. */
  writeTogether(write: () => void): void {
    try {
      this.store.runInTransaction('write', write)
    } catch (error) {
      this.events.forget()
      throw error
    }
    this.events.send()
  }

  async writeSlices<Entry>(
    entries: readonly Entry[],
    write: (slice: readonly Entry[]) => void,
  ): Promise<void> {
    for (let start = 0; start < entries.length; start += mostTogether) {
      const slice = entries.slice(start, start + mostTogether)
      this.writeTogether(() => write(slice))
      await nextTurn()
    }
  }

  /** The same, entry by entry. */
  write<Entry>(entries: readonly Entry[], write: (entry: Entry) => void): Promise<void> {
    return this.writeSlices(entries, slice => slice.forEach(write))
  }

  /** New ones take the place of stored ones with the same key. */
  async put<T extends object>(type: EntityClass<T>, objects: readonly T[]): Promise<void> {
    const box = this.store.box(type)
    await this.write(objects, object => box.put(object))
  }
}
