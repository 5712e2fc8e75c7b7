import { expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { TaskFailure, TaskSuccess } from '#src/tasks/task_result.ts'
import { CoreSyncs } from './core_syncs.ts'

const app = givenTestApp()

test.each([
  ['an edit', 'Error: 503', true, [0, 5, 15, 35]],
  ['an edit that an older server can not take', 'InvalidSyncResponseException', true, [0]],
  ['no edit', 'Error: 503', false, [0]],
])('a failed synchronisation of %s is tried again by itself while that helps (%s)', async (...given) => {
  const [, error, isEdited, expected] = given
  using opened = temporaryStore()
  const { store } = opened
  di.registerSingleton(PreferencesManager, new PreferencesManager(app.preferences))
  const edit = { objectId: 'a', objectType: 'album', profileId: 'me', mutationType: 'favorite' } as const
  if (isEdited) store.box(PendingMutation).put(new PendingMutation(edit))
  const runs: number[] = []
  const start = app.time.elapsed()
  const syncs = new CoreSyncs({
    store,
    syncManager: {
      sync: async () => {
        runs.push((app.time.elapsed() - start) / 1000)
        return runs.length < 4 ? new TaskFailure('sync', error) : new TaskSuccess('sync')
      },
    },
    isShuttingDown: false,
    servicesStarted: Promise.resolve(),
    notifyListeners() {},
    onFirstProfile() {},
  })
  await syncs.sync('edit')
  for (let second = 0; second < 120; second++) await app.time.advance(1000)
  expect(runs).toEqual(expected)
  syncs.stop()
})
