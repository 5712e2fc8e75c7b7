import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { DrellLumoServerController } from '#src/automation/drell_lumo_server_controller.ts'
import { DrellLumoDefines } from '#src/automation/drell_lumo_settings.ts'
import { DrellLumoSettingsStore } from '#src/automation/drell_lumo_settings_store.ts'
import { ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { DrellLumoServerSectionState } from './drell_lumo_server_section_state.ts'

const app = givenTestApp()
let store: DrellLumoSettingsStore
let state: DrellLumoServerSectionState
let server: DrellLumoServerController
/** The next writes end when these are called: well without an error. */
let writes: ((error?: Error) => void)[]

beforeEach(async () => {
  store = await DrellLumoSettingsStore.load({ preferences: app.preferences })
  server = new DrellLumoServerController({ store, tree: new ScreenTree() })
  state = new DrellLumoServerSectionState(server)
  writes = []
})
afterEach(() => state.dispose())

/** As on a slow or full disk. Memory has the value at once. */
function holdWrites(): void {
  const { preferences } = app
  const setInt = preferences.setInt.bind(preferences)
  vi.spyOn(preferences, 'setInt').mockImplementation((key, value) => {
    void setInt(key, value)
    return new Promise<void>((resolve, reject) => {
      writes.push(error => (error ? reject(error) : resolve()))
    })
  })
}

function submit(port: string) {
  state.portField.text = port
  return state.submitPort()
}

test.each([
  ['1023', 9401],
  ['1024', 1024],
  ['65535', 65_535],
  ['65536', 9401],
  [' 2000 ', 2000],
  ['', 9401],
  ['20x0', 9401],
])('the port "%s" leaves %i in force', async (text, port) => {
  await submit(text)
  expect(store.storedPort).toBe(port)
  expect(state.hasPortError).toBe(port === 9401)
})

test('a port that cannot be kept gives way to the last one that could', async () => {
  await submit('2000')
  holdWrites()
  const failing = submit('3000')
  const same = submit('3000')
  expect([writes.length, store.storedPort]).toEqual([1, 3000])
  writes[0]!(new Error('disk full'))
  await settle()
  writes[1]!()
  await Promise.all([failing, same])
  expect([store.storedPort, state.portField.text]).toEqual([2000, '2000'])
})

test('a change that fails late leaves a newer one alone', async () => {
  holdWrites()
  const failing = submit('3000')
  const newer = submit('4000')
  writes[1]!()
  await newer
  writes[0]!(new Error('disk full'))
  await failing
  expect([store.storedPort, state.portField.text, writes.length]).toEqual([4000, '4000', 2])
})

test('the server is switched on with the port that has been typed', async () => {
  state.portField.text = '5000'
  await state.setEnabled(true)
  expect(String(server.settingsNotifier.value)).toContain('enabled: true, port: 5000')
})

test('a port that was set at launch is not kept when the server is switched on', async () => {
  const defines = new DrellLumoDefines(name => (name === 'DRELL_LUMO_PORT' ? '5000' : undefined))
  const launched = await DrellLumoSettingsStore.load({ preferences: app.preferences, defines })
  const section = new DrellLumoServerSectionState(
    new DrellLumoServerController({ store: launched, tree: new ScreenTree() }),
  )
  await section.setEnabled(true)
  section.dispose()
  expect([launched.read().port, launched.storedEnabled, launched.storedPort]).toEqual([5000, true, 9401])
})

test('a token needs 32 characters, and what is being typed stays', async () => {
  state.tokenField.text = ` ${'x'.repeat(31)} `
  state.submitToken()
  expect([state.hasTokenError, store.storedToken]).toEqual([true, ''])
  await server.setToken('y'.repeat(32), () => {})
  expect(state.tokenField.text).toContain('x')

  state.tokenField.text = ` ${'x '.repeat(16)}x `
  state.submitToken()
  await vi.waitFor(() => expect(state.tokenField.text).toBe(`${'x '.repeat(16)}x`))
  expect([state.hasTokenError, store.storedToken]).toEqual([false, state.tokenField.text])
})
