/*
 * Walks through the onboarding from the login to the ready application, and checks where going
 * back, failures and a reset lead. `walkTo` plays the user up to the named step and gives the
 * names of the steps on the way, beginning with the current one. Faults come from the test cloud,
 * by a switch on a path or a change to the server's own data. `events` gathers what the onboarding
 * emits, and each test starts with a fresh manager and an empty list.
 */
import { existsSync } from 'node:fs'
import { afterAll, afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { setFailureSink } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { profileIds } from '#dev_server/music_server/demo_people.ts'
import { PlatformException } from '#platform/platform_exception.ts'
import { givenPhoneHome } from '#src/connectivity/launch/testing/launched_app.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { getStoreDirectory } from '#src/core/core_stores.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { bus, Event, type EventHandler } from '#src/events/event_bus.ts'
import { BrowseSettings } from '#src/preferences/browse_settings.ts'
import { IsolatePubSub } from '#src/threads/isolate_pub_sub.ts'
import type { CoreSelectionStep } from './onboarding_state.ts'
import { OnboardingStateManager } from './onboarding_state_manager.ts'
import type { ProfileSelectionState } from './profile_steps.ts'
import { signIn } from './sign_in.ts'
import { chooseProfile, signInAs, walkTo } from './testing/test_user.ts'

const cloud = givenRealCloud()
const home = givenPhoneHome()
const pubSub = new IsolatePubSub()
let manager: OnboardingStateManager
const events: string[] = []
/**
 * Shortens the names for the expectations: `onboarding.go_back` is kept as `go_back`.
 */
const hear: EventHandler = ({ type }) => events.push(type.replace('onboarding.', ''))

beforeAll(() => pubSub.start())
afterAll(() => pubSub.terminate())
beforeEach(async () => {
  di.registerSingleton(IsolatePubSub, pubSub)
  manager = new OnboardingStateManager(await home.launch())
  // Emptied in place, since `hear` goes on pushing to this same array.
  events.length = 0
  // Added after the launch, so that the tests hear only what happens from their own first step on.
  bus.addEventHandler('onboarding.', hear)
})
afterEach(async () => {
  bus.removeEventHandler('onboarding.', hear)
  // Some tests have disposed of the `Core` already or made its release fail, and that must not
  // keep the step below from being disposed of.
  await manager.coreHolder.disposeCore().catch(() => {})
  manager.currentState.dispose()
})

test('going back leads to the screen before, and takes the Core and the binding away', async () => {
  const { appStart, coreHolder } = manager
  const goBack = () => {
    const step = manager.currentState as CoreSelectionStep | ProfileSelectionState
    // Two calls at once stand for a double tap, which may count as one only.
    return Promise.all([step.goBack(), step.goBack()])
  }
  await walkTo(manager, 'CoreSelectionState')
  await goBack()
  // Going back from the list ends at the login, and the account is gone with it.
  expect([manager.currentState.name, appStart.port.account]).toEqual(['LoginState', undefined])

  // The synchronisation never gets its answer, which holds the walk in `CoreSyncingState` long
  // enough to go back from there.
  cloud.server.switch({ path: '/sync', fault: { kind: 'stall' } })
  for (const name of ['CoreConnectingState', 'CoreInitializingState', 'CoreSyncingState']) {
    await walkTo(manager, name)
    // Forgets what the way here has emitted, so that only the going back is compared below.
    events.length = 0
    await goBack()
    expect(await walkTo(manager, 'CoreSelectionState')).toEqual(['CoreSearchState', 'CoreSelectionState'])
    expect([coreHolder.activeCore.value, appStart.hasServer]).toEqual([undefined, false])
    // One pair of events for two calls: the second call has started nothing of its own.
    expect(events).toEqual(['go_back', 'go_back_ended'])
  }
  cloud.server.clearSwitches()
  await walkTo(manager, 'ProfileSelectionState')
  await goBack()
  expect(manager.currentState.name).toBe('CoreSearchState')
  // A second tap that comes a little late doesn't sign out.
  await goBack()
  await walkTo(manager, 'CoreSelectionState')
  await goBack()
  // The first time in this test, going back from the list led to the login. Here the list was
  // reached after going back, and the user stays on it.
  expect(manager.currentState.name).toBe('CoreSelectionState')
})

test('a server that is too old is updated, or else the user is back at the list', async () => {
  const { musicServer } = cloud.server
  const { clientData } = musicServer.entry
  // Changes the server's own entry, so that `canUpdateForSync` holds once the phone has connected
  // and `CoreUpdatingState` comes next.
  const asIfOld = () => Object.assign(clientData, { currentSyncApiVersion: 4, updateStatus: 'Available' })
  asIfOld()
  // Fails a single request. The first update leads back to the list, and the second, further down,
  // goes through.
  cloud.server.switch({ path: '/coreupdate', fault: { kind: 'status', status: 500 }, times: 1 })
  musicServer.updateLength = 600
  await walkTo(manager, 'CoreUpdatingState')
  expect(await walkTo(manager, 'CoreSelectionState')).toEqual(['CoreUpdatingState', 'CoreSelectionState'])
  expect(events).toEqual(['core_update_request_failed'])
  // Back at the list the phone is bound to no server, so the next choice starts afresh.
  expect(manager.appStart.hasServer).toBe(false)

  const steps = await walkTo(manager, 'ReadyState')
  // Only the way through the update matters here, so the steps after `CoreInitializingState` are
  // left out.
  expect(steps.slice(0, 4)).toEqual([
    ...['CoreSelectionState', 'CoreConnectingState', 'CoreUpdatingState', 'CoreInitializingState'],
  ])
})

test('a server that cannot be reached leads back to the search', async () => {
  const { musicServer } = cloud.server
  const { localEndpoints } = musicServer.entry
  // Without an address in the local network the phone finds no way to the server, and the attempt
  // runs until its time is up.
  musicServer.entry.localEndpoints = []
  await walkTo(manager, 'CoreConnectingState')
  await walkTo(manager, 'CoreSearchState')
  // Put back before the expectation, so that one that fails doesn't leave the server unreachable
  // for later tests.
  musicServer.entry.localEndpoints = localEndpoints
  // Only the branch for a timeout emits this event. A closed connection would lead to the search
  // in silence.
  expect(events).toEqual(['core_connection_failed'])
})

test('the main application ends with a reset, even when the Core does not let go', async () => {
  await walkTo(manager, 'ProfileSelectionState')
  const profiles = manager.currentState as ProfileSelectionState
  const [profile] = profiles.core.profileManager.profiles
  // As when the connectivity has refused the choice.
  profiles.profileSelected(profile!)
  // Gives a step that was wrongly taken the chance to show itself before the next line looks.
  await Promise.resolve()
  expect(manager.currentState).toBe(profiles)
  chooseProfile(profiles, profile!)
  await walkTo(manager, 'ReadyState')

  // Bound before the spy takes its place, so that the mock can still do the real work and fail
  // only afterwards.
  const unpair = profiles.core.unpair.bind(profiles.core)
  vi.spyOn(profiles.core, 'unpair').mockImplementation(async () => {
    await unpair()
    throw new Error('no way')
  })
  const failures: string[] = []
  // Collects the failures that nobody awaits, which the last expectation compares.
  setFailureSink((_, what) => failures.push(what))
  onTestFinished(() => setFailureSink(undefined))
  // Another server is found also by who had chosen to be offline.
  manager.appStart.port.setForcedOffline(true)
  bus.emit(new Event('onboarding.reset_app'))
  expect(await walkTo(manager, 'CoreSelectionState')).toEqual([
    ...['ReadyState', 'CoreSearchState', 'CoreSelectionState'],
  ])
  expect(manager.coreHolder.activeCore.value).toBeUndefined()
  // The error is reported once, by the handler of the reset, and has not kept the user from the
  // list.
  expect(failures).toEqual(['handler of the event onboarding.reset_app'])
})

test('whoever is taken off the server is asked who listens now, in silence', async () => {
  await walkTo(manager, 'ReadyState')
  const core = manager.coreHolder.activeCore.value!
  const setPause = vi.spyOn(core.transport, 'setPause')
  const { profiles } = cloud.server.musicServer.userData.all
  const removed = profiles.get(core.profile!.profileId)!
  profiles.remove(removed.profileId)
  // Puts the profile back into the server's data when the test is over, whether it passed or not.
  onTestFinished(() => void profiles.set(removed.profileId, removed))
  // Brings the removal to the phone, which only then notices that its listener is gone.
  await core.sync()
  expect(await walkTo(manager, 'ReadyState')).toEqual(['ProfileSelectionState', 'ReadyState'])
  expect(core.profile?.profileId).not.toBe(removed.profileId)
  // The music is paused exactly once, and nothing starts it again while the user is asked.
  expect(setPause.mock.calls.map(([mode]) => mode)).toEqual(['Pause'])
})

test('a library stays when its Core cannot be made, and is never the next server’s', async () => {
  await walkTo(manager, 'ProfileSelectionState')
  const directory = getStoreDirectory()
  const edit = { objectId: '47:1:ring-road', objectType: 'album', profileId: profileIds.ada } as const
  const { store } = manager.coreHolder.activeCore.value!
  // Lies only in the phone's store so far, which makes it the proof for later: it can reach the
  // server only if this very library survives.
  store.box(PendingMutation).put(new PendingMutation({ ...edit, mutationType: 'favorite' }))
  await manager.coreHolder.disposeCore({ keepsLibrary: true })

  manager = new OnboardingStateManager(manager.appStart)
  // Breaks the making of the `Core` once. The walk falls back to the search, and its second
  // attempt finds the real method again.
  vi.spyOn(
    BrowseSettings.prototype,
    'preventDisablingUiLanguageAsLocalizationLanguage',
  ).mockImplementationOnce(() => {
    throw new Error('no way')
  })
  events.length = 0
  await walkTo(manager, 'ProfileSelectionState')
  expect(events).toEqual(['core_creation_failed'])
  // The failed attempt asked to keep the library, so the second `Core` was made on the same
  // directory.
  expect(getStoreDirectory()).toBe(directory)
  const { userData } = cloud.server.musicServer
  // The edit from before the failure has arrived, so the library was not just replaced by a new
  // one in the same place.
  expect(userData.isMarked('favorite', edit.objectId, edit.profileId)).toBe(true)

  const { activeCore } = manager.coreHolder
  const unpair = vi.spyOn(activeCore.value!, 'unpair')
  const noteDownloads = vi.spyOn(activeCore.value!.downloadManager, 'persistDownloadsForAppReset')
  // Not awaited yet, so that the lines below can look at the phone in the midst of leaving.
  const leaving = manager.coreHolder.disposeCore()
  await vi.waitFor(() => expect(unpair).toHaveBeenCalled())
  // The application may end at any moment from now on.
  expect(noteDownloads).toHaveBeenCalled()
  // The next server already gets another directory while the old one is still being cleared, so it
  // can't come upon the old library.
  expect(getStoreDirectory()).not.toBe(directory)
  await leaving
  expect(existsSync(directory)).toBe(false)
})

test('a sign-in that comes to nothing says why, and a renewal is for the same user alone', async () => {
  const { accounts } = cloud.server.cloud
  const [ada] = accounts.all
  // A second user who differs from the first only in id and email, for the renewal by somebody
  // else below.
  const bo = { ...ada!, userId: 'bo', email: 'bo@tarn.test' }
  accounts.all.push(bo)
  onTestFinished(() => void accounts.all.pop())

  const attempt = async (end: string) => signIn(await manager.login(), async () => end)
  // This end and the next one bring no code, so there is nothing to exchange for an account.
  expect(await attempt('')).toBe('missing_sso_code')
  expect(await attempt('tarnlumo://login?error=x')).toBe('missing_sso_code')
  // There is a code this time, but the cloud has never issued it, so the exchange fails.
  expect(await attempt('tarnlumo://login?code=guessed')).toBe('network_error')
  cloud.server.switch({ path: '/1/auth/lumov2', fault: { kind: 'status', status: 403 } })
  // The page and the exchange succeed here. It is the sign-in after them that the cloud turns
  // down, hence the different reason.
  expect(await signIn(await manager.login(), signInAs(ada!.email))).toBe('sign_in_refused')
  cloud.server.clearSwitches()

  await walkTo(manager, 'CoreSearchState')
  const { port } = manager.appStart
  await manager.logInAgain(signInAs(bo.email))
  // The other user's renewal is dropped and the first one stays signed in.
  expect(port.account?.userId).toBe(ada!.userId)
  // A page that the user cancels must not make `logInAgain` reject, or the test would end here.
  await manager.logInAgain(async () => {
    throw new PlatformException('CANCELED')
  })
  // Marks where the last renewal begins, so that the requests of earlier sign-ins don't count for
  // it.
  const arrivals = cloud.server.arrivals.cloud.length
  await manager.logInAgain(signInAs(ada!.email))
  const asked = cloud.server.arrivals.cloud.slice(arrivals).map(({ path }) => path)
  expect(asked).toContain('/1/auth/lumov2')
})
