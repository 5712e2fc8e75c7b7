import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import type { Store } from '#platform/object_store/store.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { Profile } from '#src/database/profile.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { TaskFailure, TaskSuccess } from '#src/tasks/task_result.ts'
import { CoreSyncs } from './core_syncs.ts'
import type { SyncManager } from './sync_manager.ts'

const app = givenTestApp()

const syncsOf = (store: Store, sync: SyncManager['sync'], onFirstProfile: (id: string) => void = () => {}) =>
  new CoreSyncs({
    store,
    syncManager: { sync },
    isShuttingDown: false,
    servicesStarted: Promise.resolve(),
    notifyListeners() {},
    onFirstProfile,
  })

test.each([
  ['an edit', 'Error: 503', true, [0, 5, 15, 35]],
  ['an edit that an older server can not take', 'InvalidSyncResponseException', true, [0]],
  ['no edit', 'Error: 503', false, [0]],
])('a failed synchronisation of %s is tried again by itself while that helps (%s)', async (...given) => {
  const [, error, isEdited, expected] = given
  using opened = temporaryStore()
  const { store } = opened
  const edit = { objectId: 'a', objectType: 'album', profileId: 'me', mutationType: 'favorite' } as const
  if (isEdited) store.box(PendingMutation).put(new PendingMutation(edit))
  const runs: number[] = []
  const start = app.time.elapsed()
  const syncs = syncsOf(store, async () => {
    runs.push((app.time.elapsed() - start) / 1000)
    return runs.length < 4 ? new TaskFailure('sync', error) : new TaskSuccess('sync')
  })
  await syncs.sync('edit')
  for (let second = 0; second < 120; second++) await app.time.advance(1000)
  expect(runs).toEqual(expected)
  syncs.stop()
})

test.each([
  ['has been chosen', undefined],
  ['was chosen before the application ended in the middle of leaving the server', 'ada'],
])(
  'after the first synchronisation, the downloads of an earlier login come back once a profile %s',
  async (_, known) => {
    using opened = temporaryStore()
    if (known) await app.preferences.setText('ProfilePreferences_selectedProfileId', known)
    const profiles: string[] = []
    const sync = async () => {
      opened.store.box(Profile).put(new Profile({ profileId: 'ada', name: 'Ada' }))
      return new TaskSuccess('sync')
    }
    const syncs = syncsOf(opened.store, sync, id => profiles.push(id))
    await syncs.sync('onboarding')
    expect(profiles).toEqual(known ? ['ada'] : [])
    if (!known) bus.emit(new Event('core.profile.changed', 'ada'))
    await settle()
    expect(profiles).toEqual(['ada'])
    syncs.stop()
  },
)
