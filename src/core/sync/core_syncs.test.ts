import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import type { Store } from '#platform/object_store/store.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { Profile } from '#src/database/profile.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { TaskSuccess } from '#src/tasks/task_result.ts'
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
