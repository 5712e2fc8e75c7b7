/*
 * Takes a whole `Core` through its life against the test server: from the first synchronisation
 * over profiles, marks and events in one test, to its end during a stalled request in the other.
 * `journal` gathers outcome and causes of each record of a synchronisation, so that the order of
 * the runs can be checked. Much goes on after a call has resolved, which is why many checks poll
 * with `vi.waitFor`.
 */
import { filter, firstValueFrom, map } from 'rxjs'
import { beforeEach, expect, test, vi } from 'vitest'
import { di } from '#common/service_locator.ts'
import { profileIds } from '#dev_server/music_server/demo_people.ts'
import { TestPhone } from '#dev_server/testing/test_phone.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Locale } from '#src/l10n/locale.ts'
import { TranslationHelpers } from '#src/l10n/translation_helpers.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { API } from '#src/server_api/api.ts'
import { SyncRecords } from './sync/sync_records.ts'
import { givenCore } from './testing/core_phone.ts'

const phone = givenCore()
const journal: string[] = []
beforeEach(() => {
  journal.length = 0
  const subscription = SyncRecords.app.stream.subscribe(record => {
    const { outcome, causes } = record.toJson()
    journal.push(`${outcome}: ${causes.join(', ')}`)
  })
  // Vitest calls a function that `beforeEach` returns once the test is over.
  return () => subscription.unsubscribe()
})

const preferences = () => di.get(PreferencesManager)

test('a Core takes the library over, keeps its pages, and stays in step with the server', async () => {
  // As chosen on the first pages.
  await TranslationHelpers.storeLocalePrefs(new Locale('de'))
  const core = await phone.start()
  expect(preferences().browseSettings.toJSON().localizationContentSources[0]).toBe('wikipedia:de')
  // The managers of the presets wait for a profile, and none is selected yet.
  expect([core.initialSyncCompleted, core.profile, core.dspPresetsManager]).toEqual([
    false,
    undefined,
    undefined,
  ])
  await core.init()
  // `init` resolves when the managers have loaded their state; the synchronisation that it begins
  // goes on after that.
  await vi.waitFor(() => expect(core.initialSyncCompleted).toBe(true))
  expect(journal).toEqual(['running: other', 'succeeded: other'])
  expect(core.profileManager.profiles).toHaveLength(2)

  // Must be in place before the profile is selected, as selecting it sets off the restoring.
  const restore = vi.spyOn(core.downloadManager, 'restoreDownloadsIfAvailable')
  core.profileManager.selectProfile(profileIds.ada)
  await vi.waitFor(() => expect(core.dspPresetsManager).toBeDefined())
  await vi.waitFor(() => expect(core.favoriteManager.isFavorite('47:1:net-loft')).toBe(true))
  const { serverId, userId } = {
    serverId: phone.server.musicServer.coreId,
    userId: core.connectivity.account?.userId,
  }
  await vi.waitFor(() => expect(restore.mock.calls).toEqual([[profileIds.ada, serverId, userId]]))

  // The metadata of all that is marked comes by itself, and the pages of the browsers.
  const states = phone.store.box(CoreObjectState)
  await vi.waitFor(() => expect(states.query({ dbMetadata: undefined }).count()).toBe(0))
  // An empty box would pass the check above as well, so this one makes sure that there was
  // something to fetch.
  expect(states.count()).toBeGreaterThan(50)
  await vi.waitFor(() => expect(preferences().browseSettings.needsToRebuildPageCache).toBe(false))

  // An edit of another phone, and one of this.
  const other = new TestPhone(phone.server)
  await other.signIn()
  const timestamp = new Date().toISOString()
  const mark = { timestamp, objectType: 'album', marker: 'favorite', profileId: profileIds.ada }
  const [album, another] = ['47:1:foundry-hours', '47:1:ring-road']
  const mutations = [{ ...mark, objectId: album, mutationType: 'addMarker' }]
  await other.ask('/sync', { syncApiVersion: 5, token: null, mutations })
  const edit = { objectId: another, objectType: 'album', profileId: profileIds.ada } as const
  // When this resolves, the synchronisation for the edit is over. The same run has brought the
  // mark that the other phone set.
  await core.mutationsManager.handleMutation(new PendingMutation({ ...edit, mutationType: 'favorite' }))
  expect(journal.at(-1)).toBe('succeeded: edit')
  expect([album, another].map(id => core.favoriteManager.isFavorite(id))).toEqual([true, true])
  expect(phone.server.musicServer.userData.isMarked('favorite', another, profileIds.ada)).toBe(true)

  journal.length = 0
  // The two events follow each other directly. The second finds a run under way, and gets one of
  // its own afterwards instead of being merged into it.
  bus.emit(new Event('MusicAppSharedEvent.appLifecycleChanged', 'resumed'))
  bus.emit(new Event('app.locale.changed'))
  await vi.waitFor(() =>
    expect(journal).toEqual([
      'running: app_resume',
      'queued_while_running: language_change',
      'succeeded: app_resume',
      'running: language_change',
      'succeeded: language_change',
    ]),
  )

  // An unknown id leaves no profile selected, and the binding loses its profile too.
  core.profileManager.selectProfile('nobody')
  expect([core.profile, core.connectivity.binding?.profileId]).toEqual([undefined, undefined])
})

test('a Core ends in order, also while it synchronises and when something fails', async () => {
  const core = await phone.start()
  phone.server.arrivals.musicServer.length = 0
  // The first synchronisation hangs on this, so the one for 'pull' has to queue behind it and both
  // are open when the `Core` ends.
  phone.server.switch({ path: '/sync', fault: { kind: 'stall' } })
  await core.init()
  const sync = core.sync({ cause: 'pull' })
  // Unpairing has to meet a request that the server has already received.
  await vi.waitFor(
    () => expect(phone.server.arrivals.musicServer.some(({ path }) => path === '/sync')).toBe(true),
    5000,
  )
  // One step in the middle fails. The others must still be done, and `unpair` must reject with
  // this very error.
  const failure = new Error('no way')
  vi.spyOn(core.downloadManager, 'destroy').mockImplementation(() => {
    throw failure
  })
  const steps: string[] = []
  core.disposer.timer({ cancel: () => steps.push('first') })
  core.disposer.timer({ cancel: () => steps.push('last') })
  const { playlistBrowserPreferences } = preferences()
  playlistBrowserPreferences.textFilter = 'fjord'
  const { port } = phone.appStart
  // Subscribes before the unpairing begins, and reads the filter at the first screen change
  // without a server: by then the preference must be gone already.
  const left = firstValueFrom(
    port.screenChanges.pipe(
      filter(() => !port.server),
      map(() => playlistBrowserPreferences.textFilter),
    ),
  )
  await expect(core.unpair()).rejects.toBe(failure)
  // The application may end as soon as the server is left.
  expect(await left).toBeUndefined()
  // `toBe` compares identity: a further call gets the promise of the first and does not end
  // anything twice.
  expect(core.unpair()).toBe(core.unpair())

  // The queued wish never runs, but whoever waits for it gets an answer; so does one who asks
  // after the end.
  expect(await sync).toBeUndefined()
  expect(await core.sync()).toBeUndefined()
  // What was handed to the disposer last is undone first.
  expect(steps).toEqual(['last', 'first'])
  expect([core.isShuttingDown, di.isRegistered(API), phone.appStart.hasServer]).toEqual([true, false, false])
  expect(preferences().corePreferences.initialSyncVersion).toBe(1)
  // Nobody holds the store any more.
  phone.store.close()
  // The stalled run ends as failed, and there is no 'running: pull' after it.
  expect(journal).toEqual(['running: other', 'queued_while_running: pull', 'failed: other'])
})
