import { setImmediate as nextTurn } from 'node:timers/promises'
import { greaterThan } from '#platform/object_store/conditions.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import type { TaskContext } from '#src/tasks/task_context.ts'

const storedTogether = 1000

/**
 * For the task runner: has the server asked for a new description of every stored object. Until it is there the old one
 * serves, since the connection may be gone by then.
 */
export const markMetadataObjectsForUpdate = threadFunction(
  import.meta.url,
  'markMetadataObjectsForUpdate',
  async ({ store, logger }: TaskContext): Promise<void> => {
    const box = store.box(CoreObjectState)
    let count = 0
    let lastId = 0
    for (;;) {
      const states = box.query({ id: greaterThan(lastId) }, { limit: storedTogether }).find()
      if (states.length === 0) break
      for (const state of states) state.needsUpdate = true
      box.putMany(states)
      count += states.length
      lastId = states.at(-1)!.id
      await nextTurn()
    }
    logger.info(`${count} objects marked for update`)
  },
)
