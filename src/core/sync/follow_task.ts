/*
 * Gathers the events of a task while it runs, and passes them to the handlers in their order once
 * its result is there. Long series are spread over several turns of the event loop, so that other
 * work gets its chance in between.
 */
import { setImmediate as nextTurn } from 'node:timers/promises'
import { reportFailure } from '#common/failures.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { TaskImpl } from '#src/tasks/task_impl.ts'
import { mostTogether, type SyncEvent, syncEventsName } from './sync_events.ts'
import type { SyncHandlers } from './sync_handlers.ts'

const sizeOf = ([, data]: SyncEvent): number =>
  (data as { objectIds?: readonly string[] } | undefined)?.objectIds?.length ?? 1

/** What a task tells is taken over once it has ended, when all of it is stored. */
export async function followTask(task: TaskImpl, handlers: SyncHandlers) {
  const events: SyncEvent[] = []
  task.addEventListener<SyncEvent[]>(syncEventsName, some => {
    for (const event of some) events.push(event)
  })
  const result = await task.result
  Loggers.syncManager.fine('processing sync events...')
  let inThisTurn = 0
  for (const event of events) {
    inThisTurn += sizeOf(event)
    // With a limit of 100, events of 60 and 50 ids are handled in two turns, and the count goes on
    // from 50. One event is never split.
    if (inThisTurn > mostTogether) {
      await nextTurn()
      inThisTurn = sizeOf(event)
    }
    handleSyncEvent(event, handlers)
  }
  Loggers.syncManager.fine('finished processing sync events')
  return { result, events }
}

export function handleSyncEvent(event: SyncEvent, handlers: SyncHandlers): void {
  const [name, data] = event
  try {
    const handler = handlers[name] as ((data: unknown) => unknown) | undefined
    // Events without a handler of their own go to `rest`, if there is one.
    if (handler) handler(data)
    else handlers.rest?.(event)
  } catch (error) {
    reportFailure(error, `taking over ${name} of a synchronisation`)
  }
}
