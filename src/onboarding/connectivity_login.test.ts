/*
 * Checks that a sign-in still succeeds when one of its two requests is slow, with the delay played
 * on a virtual clock.
 */
import { expect, onTestFinished, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import type { ConnectivityAppStart } from '#src/connectivity/launch/connectivity_app_start.ts'
import type { ConnectivityAccount } from '#src/connectivity/launch/connectivity_root.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { cloudEndpoints } from '#src/environment/cloud_addresses.ts'
import { ssoLoginOver } from './connectivity_login.ts'

const cloud = givenRealCloud()

test.each(['/api/token', '/accounts/3/userinfo'])(
  'the right password is enough, also when the cloud takes 8 seconds for %s',
  async path => {
    const time = new VirtualClock().install()
    onTestFinished(() => time.restore())
    const appStart = { starts: { parts: { endpoints: cloudEndpoints() } } } as ConnectivityAppStart
    const login = ssoLoginOver(appStart, { signIn: async () => true } as unknown as ConnectivityAccount)
    const { accounts } = cloud.server.cloud
    // The code belongs to the challenge of this verifier, so `ssoLogin` has to be given the same
    // one.
    const code = accounts.newCode(accounts.all[0]!.userId, login.challengeOf('verifier'))
    cloud.server.switch({ path, fault: { kind: 'delay', milliseconds: 8000 } })
    onTestFinished(() => cloud.server.clearSwitches())
    const result = login.ssoLogin('verifier', code)
    // The request must have reached the cloud before the clock moves. Time advanced earlier would
    // pass before the delay has begun, and the login would never end.
    await expect.poll(() => cloud.server.arrivals.cloud.at(-1)?.path).toBe(path)
    await time.advance(8000)
    expect(await result).toBe('signedIn')
  },
)
