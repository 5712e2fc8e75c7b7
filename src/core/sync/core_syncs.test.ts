/*
 * Checks what CoreSyncs does after a synchronisation has ended: whether failed edits are sent
 * again once the server answers, and when the first profile is reported. Each test supplies its
 * own `sync` in place of the real manager and steers the rest through the connectivity subjects,
 * the preferences and the event bus.
 */
import { Subject } from 'rxjs'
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
/**
 * Shared by the tests in this file, which is why each stops its CoreSyncs at the end.
 */
const connectivity = { serverAnswerChanges: new Subject<boolean>(), networkChanges: new Subject<never>() }

const syncsOf = (store: Store, sync: SyncManager['sync'], onFirstProfile: (id: string) => void = () => {}) =>
  new CoreSyncs({
    store,
    connectivity,
    syncManager: { sync },
    isShuttingDown: false,
    servicesStarted: Promise.resolve(),
    notifyListeners() {},
    onFirstProfile,
  })

// The columns after the name are whether an edit is pending, whether the server is back during the
// first run, and how many runs are expected.
test.each([
  ['comes back', true, false, 2],
  ['comes back before the phone has heard that they failed', true, true, 2],
  ['comes back, but there are none', false, false, 1],
])('edits that failed with the server go when it %s', async (_, isEdited, isBackEarly, expected) => {
  using opened = temporaryStore()
  const edit = { objectId: 'a', objectType: 'album', profileId: 'me', mutationType: 'favorite' } as const
  if (isEdited) opened.store.box(PendingMutation).put(new PendingMutation(edit))
  let runs = 0
  const syncs = syncsOf(opened.store, async () => {
    runs++
    // Announces the server before this run has returned its failure; the `false` below comes only
    // afterwards. The second run is then expected without another `true`.
    if (isBackEarly && runs === 1) connectivity.serverAnswerChanges.next(true)
    return new TaskFailure('sync', 'ServerUnreachableException')
  })
  await syncs.sync('edit')
  connectivity.serverAnswerChanges.next(false)
  await settle()
  if (!isBackEarly) {
    expect(runs).toBe(1)
    connectivity.serverAnswerChanges.next(true)
  }
  // It answers, but doesn't take them: they wait for the next occasion.
  await settle()
  // The second run fails as well, so a count of 2 also shows that it isn't repeated endlessly.
  expect(runs).toBe(expected)
  syncs.stop()
})

test.each([
  ['has been chosen', undefined],
  ['was chosen before the application ended in the middle of leaving the server', 'ada'],
])(
  'after the first synchronisation, the downloads of an earlier login come back once a profile %s',
  async (_, known) => {
    using opened = temporaryStore()
    // Has to be set before the synchronisation, as the id alone stands for the earlier choice: the
    // profile itself is stored only by `sync`.
    if (known) await app.preferences.setText('ProfilePreferences_selectedProfileId', known)
    const profiles: string[] = []
    const sync = async () => {
      opened.store.box(Profile).put(new Profile({ profileId: 'ada', name: 'Ada' }))
      return new TaskSuccess('sync')
    }
    const syncs = syncsOf(opened.store, sync, id => profiles.push(id))
    await syncs.sync('onboarding')
    // With a known id the report is due as soon as the synchronisation ends; otherwise nothing may
    // be reported until the event below.
    expect(profiles).toEqual(known ? ['ada'] : [])
    if (!known) bus.emit(new Event('core.profile.changed', 'ada'))
    await settle()
    // One entry in both cases: the profile is reported once, not again after settling.
    expect(profiles).toEqual(['ada'])
    syncs.stop()
  },
)
