/*
 * Checks that the onboarding gets over a library that is lost or spoiled, and that a newly chosen
 * server asks for the profile again. The tests write a database as an earlier run would have left
 * it, then start a new `OnboardingStateManager` on it and let `walkTo` play the user. The clean-up
 * works on the shared `manager`, so each test has to set it.
 */
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { delay } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import { profileIds } from '#dev_server/music_server/demo_people.ts'
import { SecureStorage } from '#platform/secure_storage/secure_storage.ts'
import { givenPhoneHome, pair, signIn } from '#src/connectivity/launch/testing/launched_app.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { getStoreDirectory } from '#src/core/core_stores.ts'
import { openStore } from '#src/database/open_store.ts'
import { Profile } from '#src/database/profile.ts'
import { RecentData } from '#src/database/recent_data.ts'
import { Token } from '#src/database/tokens.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { IsolatePubSub } from '#src/threads/isolate_pub_sub.ts'
import { OnboardingStateManager } from './onboarding_state_manager.ts'
import type { ProfileSelectionState } from './profile_steps.ts'
import { walkTo } from './testing/test_user.ts'

const cloud = givenRealCloud()
const home = givenPhoneHome()
const pubSub = new IsolatePubSub()
let manager: OnboardingStateManager

beforeAll(() => pubSub.start())
afterAll(() => pubSub.terminate())
beforeEach(() => {
  di.registerSingleton(IsolatePubSub, pubSub)
})
afterEach(async () => {
  // A failed disposal is ignored, so that the current step is disposed of all the same and the
  // test keeps its own result.
  await manager.coreHolder.disposeCore().catch(() => {})
  manager.currentState.dispose()
})

/** As an earlier run of the application has left it. */
async function leaveLibrary(): Promise<string> {
  const directory = getStoreDirectory()
  const store = await openStore(directory)
  store.box(Token).put(new Token({ token: 'earlier' }))
  store.box(Profile).put(new Profile({ profileId: profileIds.ada, name: 'Ada' }))
  // Most of the file, and nothing that the start needs.
  const recents = Array.from(
    { length: 5000 },
    (_, time) => new RecentData({ recentId: `${time}`, type: 'play', time }),
  )
  store.box(RecentData).putMany(recents)
  // Closed before the path is handed out, so that everything is in the file and no open store
  // writes over the damage.
  store.close()
  di.get(PreferencesManager).corePreferences.initialSyncVersion = 3
  return join(directory, 'data.db')
}

const pageSize = 4096
/**
 * Overwrites one page, chosen by `place` as a fraction of the file. Of 1,024,000 bytes, 0.5 gives
 * 512,000 / 4096 = 125, so the bytes from 512,000 up to 516,096 are lost. The default hits the
 * first page.
 */
const spoil = (file: string, place = 0) => {
  const bytes = readFileSync(file)
  const start = Math.floor((place * bytes.length) / pageSize) * pageSize
  writeFileSync(file, bytes.fill('x', start, start + pageSize))
}

async function startWith(damage: (file: string) => void, { isOffline = false } = {}): Promise<string[]> {
  const appStart = await home.launch()
  await pair(appStart, cloud.server)
  // Set only after the pairing, which has to reach the server.
  appStart.port.setForcedOffline(isOffline)
  // The damage has to be done before the manager is made, which then comes upon it as after a
  // restart.
  damage(await leaveLibrary())
  manager = new OnboardingStateManager(appStart)
  return walkTo(manager, 'ProfileSelectionState')
}

test.each<[string, (file: string) => void, { isOffline: boolean }?]>([
  ['is gone, as when the application was ended while it left the server,', file => rmSync(file)],
  ['can not be read any more', spoil],
  ['is gone while the phone is to stay offline', file => rmSync(file), { isOffline: true }],
])('a library that %s comes anew from the same server', async (_, damage, options) => {
  // The search among the steps would mean that the start had failed and the user had to choose a
  // server again.
  expect(await startWith(damage, options)).not.toContain('CoreSearchState')
  const { core } = manager.currentState as ProfileSelectionState
  expect(core.profileManager.profiles).not.toEqual([])
})

test('a library that opens, but of which a part can not be read, is not kept for another try', async () => {
  // The middle of the file belongs to the many recents, which the start doesn't read, so the
  // library opens and the damage stays unnoticed until then.
  await startWith(file => spoil(file, 0.5))
  const { directory } = (manager.currentState as ProfileSelectionState).core.store
  // Asks for the library to be kept, and yet the directory has to be gone afterwards.
  await manager.coreHolder.disposeCore({ keepsLibrary: true })
  expect(existsSync(directory)).toBe(false)
})

test('with a server that is chosen anew, the phone asks who listens, though it was told before', async () => {
  const appStart = await home.launch()
  // Signs in without pairing, so that the server is chosen during the walk, while the library and
  // the stored profile are from before.
  await signIn(appStart, cloud.server)
  await leaveLibrary()
  await home.preferences.setText('ProfilePreferences_selectedProfileId', profileIds.ada)
  // The phone takes its time to store the choice.
  const { write } = SecureStorage.prototype
  // The real `write` was taken from the prototype beforehand, or the mock would call itself. It is
  // a plain `function` because it needs the storage as its `this`.
  const writing = vi.spyOn(SecureStorage.prototype, 'write').mockImplementation(async function (
    this: SecureStorage,
    ...entry
  ) {
    await delay(1000)
    return write.apply(this, entry)
  })
  onTestFinished(() => writing.mockRestore())
  manager = new OnboardingStateManager(appStart)
  expect(await walkTo(manager, 'ReadyState')).toContain('ProfileSelectionState')
  // However slow the storage is, the binding has to know the profile by the time the application
  // is ready.
  expect(appStart.port.binding?.profileId).toBeDefined()
})
