/*
 * Lets tests run the application's connectivity against a development server, with a temporary
 * folder as the home. `givenPhoneHome` registers the hooks that build and remove this home around
 * each test, and its `launch` keeps at most one finished start open at a time. `signIn` and `pair`
 * then act on a launched application as a user would, `pair` building on `signIn`.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach } from 'vitest'
import { di } from '#common/service_locator.ts'
import type { DevServer } from '#dev_server/start.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { accountAt } from '#src/connectivity/testing/real_cloud.ts'
import { waitForState } from '#src/connectivity/timing/wait_for_state.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { accountForUserOf, type ConnectivityAppStart } from '../connectivity_app_start.ts'
import { ConnectivityLaunch } from '../connectivity_launch.ts'

/** A phone with an empty home for each test, on which the application's connectivity can be launched again and again. */
export function givenPhoneHome() {
  let home = ''
  let preferences: Preferences
  const launched: ConnectivityAppStart[] = []
  // `splice(0)` empties the list before the first close is awaited, so a second call doesn't close
  // the same start again.
  const end = async () => {
    for (const appStart of launched.splice(0)) await appStart.close()
  }
  beforeEach(() => {
    home = mkdtempSync(join(tmpdir(), 'lumo-'))
    process.env['LUMO_HOME'] = home
    preferences = new Preferences()
    di.pushNewScope('test')
    // The callback closes the store when the scope is popped, which is why the hook after each
    // test needs no close of its own.
    di.registerSingleton(Preferences, preferences, store => store.close())
    di.registerSingleton(PreferencesManager, new PreferencesManager(preferences))
  })
  afterEach(async () => {
    // The order matters: the running application still uses the preferences, so it ends before the
    // scope closes them, and the folder goes last.
    await end()
    await di.popScopesTill('test')
    delete process.env['LUMO_HOME']
    // Covers may still be written there.
    rmSync(home, { recursive: true, force: true, maxRetries: 3 })
  })
  // `preferences` is a getter because the variable is set anew before each test; a plain property
  // would keep the undefined value from the time of this call.
  return {
    get preferences() {
      return preferences
    },
    /** Starts the application, ending the run before it. */
    async launch(): Promise<ConnectivityAppStart> {
      await end()
      const appStart = await new ConnectivityLaunch().start(preferences)
      launched.push(appStart)
      return appStart
    },
  }
}

/** Gives the account. */
export async function signIn(appStart: ConnectivityAppStart, server: DevServer) {
  const account = accountAt(server)
  const user = await accountForUserOf(appStart)
  if (!(await user?.signIn(account))) throw new Error('The sign-in failed')
  return account
}

/** As the user does it: signs in and chooses the server. Gives the account. */
export async function pair(appStart: ConnectivityAppStart, server: DevServer) {
  const account = await signIn(appStart, server)
  const entry = server.musicServer.discoveryEntry()
  appStart.port.selectServer({
    coreId: server.musicServer.coreId,
    name: entry.name,
    connectivityEndpoints: entry.localEndpoints,
    profileId: undefined,
    record: JSON.stringify(entry),
  })
  const { controller } = appStart.starts.current.value
  // The condition gives `true` or undefined, never `false`, so that undefined stands for "not
  // yet".
  await waitForState(controller, ({ connection }) => connection.verdict === 'reachable' || undefined)
  await controller.storeWritten
  return account
}
