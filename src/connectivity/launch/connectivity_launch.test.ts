/*
 * Launches the connectivity several times from the same phone home against one test cloud, to
 * check what a restart keeps, what a logout ends and what the logs give away. What one launch
 * stores is there for the next launch of the same test, so the order of launches matters. The log
 * test starts listening before its first launch, collects the secrets while the account is signed
 * in, then lets the cloud fail in several ways and compares at the end.
 */
import { afterEach, expect, test } from 'vitest'
import { SecureStorage } from '#platform/secure_storage/secure_storage.ts'
import { Bits } from '#src/bits/bits.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { Logger, type LogRecord, levels } from '#src/logging/logger.ts'
import { Logging } from '#src/logging/logging.ts'
import { loggingCategories } from '#src/logging/logging_category.ts'
import { currentFactsOf, disconnectOf, logOutOf } from './connectivity_app_start.ts'
import { givenPhoneHome, pair } from './testing/launched_app.ts'

const cloud = givenRealCloud()
const phoneHome = givenPhoneHome()

const hello = () => HttpContent.fromJson({ coreId: cloud.server.musicServer.coreId })

test('signs in, is granted keys, binds the server and calls it; after a restart without asking anyone', async () => {
  const first = await phoneHome.launch()
  expect(first.hasServer).toBe(false)
  await pair(first, cloud.server)
  expect((await first.port.requests.post('hello', hello())).data).toMatchObject({ name: 'Living Room' })

  // Marks how many requests the cloud has had so far, so that the slice below holds just those
  // that came after it.
  const arrivals = cloud.server.arrivals.cloud.length
  const second = await phoneHome.launch()
  expect([second.hasServer, second.port.account?.email]).toEqual([true, 'ada@tarn.test'])
  expect((await second.port.requests.post('hello', hello())).status).toBe(200)
  const asked = cloud.server.arrivals.cloud.slice(arrivals).map(({ path }) => path)
  expect(asked.filter(path => /auth|keypair|login/.test(path))).toEqual([])

  expect(await disconnectOf(second, () => 'gone')).toBe('gone')
  await logOutOf(second)
  expect(currentFactsOf(second).session.state).toBe('loggedOut')
  // A fresh launch finds neither server nor account, so the unbind and the logout have reached
  // what is stored, not just the memory of `second`.
  const third = await phoneHome.launch()
  expect([third.hasServer, third.port.account]).toEqual([false, undefined])
})

test('a remote value of the wrong kind does not end every later start', async () => {
  await phoneHome.preferences.setText('BitsCache_tarnmobile.use_native_http_stack.prod', 'true')
  expect((await phoneHome.launch()).hasServer).toBe(false)
})

/** Everything that the longest of all logs says from now on. */
function hearAllLogs(): string[] {
  const lines: string[] = []
  const listener = (record: LogRecord) => lines.push(Logging.formatRecord(record))
  const loggers = [Logger.root, ...loggingCategories.map(({ logger }) => logger)]
  // Read for all loggers before the first level changes; `before[index]` belongs to
  // `loggers[index]` when the levels are put back.
  const before = loggers.map(({ level }) => level)
  for (const logger of loggers) logger.level = levels.all
  Logger.root.addListener(listener)
  endings.push(() => {
    Logger.root.removeListener(listener)
    for (const [index, logger] of loggers.entries()) logger.level = before[index]
  })
  return lines
}
const endings: (() => void)[] = []
// Runs after a failed test too. `splice(0)` empties the list, so an ending doesn't run again after
// a later test.
afterEach(() => {
  for (const end of endings.splice(0)) end()
})

/** Whatever the cloud has handed out in private, as the phone has stored it, and what the build shares with the cloud. */
async function handedOutSecrets(): Promise<string[]> {
  const storage = new SecureStorage()
  const texts = ['tarnAccountInfo', 'authData'].map(key => storage.read(`TarnCoreConnection_${key}`))
  const stored = (await Promise.all([...texts, storage.read('Connectivity_serverKeypair')])).join()
  const names = 'token|logoutToken|servicesEntitlement|mobileAppEntitlement|publicKey|privateKey'
  // Group 1 is the value alone: `"token":"abc"` gives `abc`. An empty value doesn't match, and
  // must not: every log line includes the empty text.
  const secrets = [...stored.matchAll(new RegExp(`"(?:${names})":"([^"]+)"`, 'g'))].map(
    ([, value = '']) => value,
  )
  const { environment } = cloud.server
  return [
    ...secrets,
    environment.CLOUD_SIGNING_KEY,
    environment.BUG_REPORTING_TOKEN,
    environment.KEYPAIR_RECIPIENT_SECRET_KEY,
  ]
}

test('no log line holds a secret, however the sign-in goes', async () => {
  const lines = hearAllLogs()
  const { server } = cloud
  const appStart = await phoneHome.launch()
  appStart.followRoot()
  await Bits.init({ bitsService: appStart.cloudServices.bits })
  Bits.addPrefix()
  await pair(appStart, server)
  await Bits.update()
  // Read before the logout at the end, while the values are still stored.
  const secrets = await handedOutSecrets()
  // Three come from the environment, so seven must have matched in storage. A renamed field
  // changes the count here instead of leaving its value unchecked.
  expect(secrets).toHaveLength(10)

  for (const kind of ['cut', 'malformed'] as const) {
    server.switch({ path: '/1/*rest', fault: { kind } })
    await Bits.update()
    server.clearSwitches()
  }
  for (const status of [401, 500]) {
    server.switch({ path: '/*rest', fault: { kind: 'status', status } })
    await Bits.update()
    // The outcome is dropped: under a fault the call may fail, and only what it logs counts.
    await appStart.port.requests.post('hello', hello(), { timeout: 100 }).catch(() => {})
    await appStart.cloudServices.bugReporting.upload('/api/bugs', {})
    server.clearSwitches()
  }
  await logOutOf(appStart)
  await phoneHome.launch()
  expect(lines.filter(line => secrets.some(secret => line.includes(secret)))).toEqual([])
  // Without this the check above would also pass if nothing had been heard at all.
  expect(lines.length).toBeGreaterThan(30)
})
