/*
 * Walks the stored CoreObjectStates page by page and runs the migrations that are newer than each
 * row's version. Rows that had something due are written back with their new version, so a run
 * that was cut off can be started again without redoing the pages it has stored.
 */
import { setImmediate as nextTurn } from 'node:timers/promises'
import { greaterThan } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { CoreObjectStates } from '#src/library/objects/stored_states.ts'
import type { TaskContext } from '#src/tasks/task_context.ts'
import type { TaskRunnerLogger } from '#src/tasks/task_runner_logger.ts'

interface CoreObjectStateMigration {
  readonly version: number
  readonly migrate: (state: CoreObjectState) => void
}

/** In their order; the last one's version is that of a row which is up to date. */
const migrations: readonly CoreObjectStateMigration[] = [
  {
    version: 1,
    migrate(state) {
      // A state left alone here still gets version 1 from `update`, so it isn't due again.
      if (state.metadata?.['objectType'] !== 'track' || state.trackAlbumId !== undefined) return
      CoreObjectStates.addTrackAlbumId(state)
    },
  },
]
const pageSize = 100
const loggedEvery = 10_000

/** Brings stored objects of earlier versions up to date. Those that are take no time but that of reading them. */
export const CoreObjectStateMigrator = {
  async migrate(store: Store, logger: Pick<TaskRunnerLogger, 'info'>): Promise<void> {
    const states = store.box(CoreObjectState)
    let count = 0
    let lastId = 0
    for (;;) {
      // Goes on from the last id instead of an offset, so rows removed meanwhile don't shift the
      // pages. This needs the rows in ascending order of id.
      const page = states.query({ id: greaterThan(lastId) }, { limit: pageSize }).find()
      const changed = page.filter(update)
      if (changed.length > 0) states.putMany(changed)
      // Hit only because 10,000 is a multiple of the page size; the first line reports 0.
      if (count % loggedEvery === 0) logger.info(`Processed ${count} objects so far`)
      count += page.length
      // With 250 rows the third page has 50 and ends the loop; with 200 it is empty. Past this
      // check a page is full, so it has a last row.
      if (page.length < pageSize) break
      lastId = page.at(-1)!.id
      await nextTurn()
    }
    logger.info(`Completed CoreObjectState migrations. Total of ${count} objects processed`)
  },
}

/**
 * Used as a filter, but it changes the state it is given. A row without a version counts as 0.
 */
function update(state: CoreObjectState): boolean {
  const { version = 0 } = state
  const due = migrations.filter(migration => migration.version > version)
  for (const migration of due) {
    migration.migrate(state)
    state.version = migration.version
  }
  return due.length > 0
}

/** For the task runner. */
export const migrateCoreObjectStates = threadFunction(
  import.meta.url,
  'migrateCoreObjectStates',
  ({ store, logger }: TaskContext) => CoreObjectStateMigrator.migrate(store, logger),
)
