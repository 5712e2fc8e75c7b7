/*
 * Tests the start as a whole. The first test runs it twice in processes of their own, against a
 * development server and with a common home directory, to compare a new user's way with a
 * returning one's. The second makes a start fail within this process and looks for the failure in
 * the crash reports and the log files.
 */
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { describe, expect, test, vi } from 'vitest'
import { startDevServer } from '#dev_server/start.ts'
import { phoneControl } from '#platform/phone.ts'
import { sortedLogFiles } from '#src/support/log_files.ts'
import { SupportLogs } from '#src/support/support_logs.ts'
import { givenTestApp } from '../testing/test_app.ts'
import { startUp } from './start_up.ts'
import type { StartReport } from './testing/started_phone.ts'

const script = fileURLToPath(new URL('./testing/started_phone.ts', import.meta.url))

test('a new user comes to the main application, and the next start leads straight there', async () => {
  const server = await startDevServer()
  const home = mkdtempSync(join(tmpdir(), 'lumo-'))
  // Both starts get the same home, so the second finds what the first has stored.
  const env = { ...process.env, LUMO_HOME: home, LUMO_ENVIRONMENT: JSON.stringify(server.environment) }
  const start = async () => {
    // The import of `tsx` lets the child process run TypeScript, and `silent` keeps its output out
    // of the test's.
    const phone = fork(script, { env, execArgv: ['--import', 'tsx'], silent: true })
    const [report] = (await once(phone, 'message')) as [StartReport]
    // The report arrives before the process is gone. Waiting for its end keeps two processes from
    // using the same home at once.
    await once(phone, 'exit')
    return report
  }
  try {
    const first = await start()
    // The spread lists only save lines: the five steps and the four after them are compared as one
    // list of nine.
    expect(first.steps).toEqual([
      ...['TermsState', 'LoginState', 'CoreSearchState', 'CoreSelectionState', 'CoreConnectingState'],
      ...['CoreInitializingState', 'CoreSyncingState', 'ProfileSelectionState', 'ReadyState'],
    ])
    const second = await start()
    expect(second.steps).toEqual(['CoreInitializingState', 'ReadyState'])
    // Names indented by two spaces are left out, so only the outer steps and their order are
    // compared.
    expect(second.profile.filter(step => !step.startsWith('  '))).toEqual([
      ...['Startup initiated', 'Modules loaded', 'Init Logging', 'Sodium instantiated'],
      ...['SharedPreferences instantiated', 'Connectivity launched', 'Bits initialized'],
      ...['Analytics initialized', 'ClientInfo initialized', 'EventBus initialized', '_earlyInit complete'],
      ...['Shared services registered', 'Entered InitializingState', 'Entered CoreInitializingState'],
      'Entered ReadyState',
    ])
  } finally {
    await server.close()
    rmSync(home, { recursive: true, force: true })
  }
})

describe('a start that fails', () => {
  const app = givenTestApp()
  test('is told to the crash reports and the log files', async () => {
    const bit = 'BitsCache_tarnmobile.logging.local_disk.level'
    // Written in the form in which remote values are cached: a list of names, then a value and a
    // type for each. `keepLog` reads them from there, since this start fails before
    // `startServices` could.
    await app.preferences.setTexts('BitsCache_bits', [bit])
    await app.preferences.setText(bit, 'INFO')
    await app.preferences.setText(`${bit}_type`, 'string')
    const fail = vi.spyOn(console, 'error').mockImplementation(() => {})
    // The crash reports are among the first things that `startUp` waits for, so nearly all of the
    // start is still to come.
    phoneControl.crashReports.initializeAnswer.fail(new Error('no way'))
    await expect(startUp()).rejects.toThrow('no way')
    phoneControl.crashReports.initializeAnswer.reset()
    expect(phoneControl.crashReports.reports.map(({ error }) => error.message)).toEqual(['no way'])
    // Without a log file the name is empty and reading it throws, which fails the test too.
    const [file = ''] = await sortedLogFiles(SupportLogs.logDirectory)
    expect(readFileSync(file, 'utf8')).toContain('the start of the application failed Error: no way')
    fail.mockRestore()
  })
})
