/*
 * Checks how launch defines, stored preferences and the secret token combine into the settings in
 * force. The tests share one app, whose preferences each loaded store works on, and a further load
 * shows what was really kept, not just held in memory.
 */
import { expect, test } from 'vitest'
import { SecureStorage } from '#platform/secure_storage/secure_storage.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { DrellLumoDefines } from './drell_lumo_settings.ts'
import { DrellLumoSettingsStore } from './drell_lumo_settings_store.ts'

const app = givenTestApp()
const definesOf = (texts: Record<string, string>) => new DrellLumoDefines(name => texts[name])
const load = (texts: Record<string, string> = {}) =>
  DrellLumoSettingsStore.load({ preferences: app.preferences, defines: definesOf(texts) })

test('what was set at launch wins over what is kept, where it means something', async () => {
  const usual = { enabled: false, port: 9401, token: '', bind: 'lan', carPort: 9461, defines: new Set() }
  expect({ ...(await load()).read() }).toEqual(usual)
  // Port 70000 is above 65535, so it counts as not given and the stored 9500 holds. Zero passes
  // for the car port, which never appears among the defines.
  const store = await load({
    DRELL_LUMO_ENABLED: ' TRUE ',
    DRELL_LUMO_PORT: '70000',
    DRELL_LUMO_BIND: 'Loopback',
    DRELL_LUMO_CAR_PORT: ' 0 ',
  })
  await store.setStoredPort(9500)
  const defines = new Set(['enabled', 'bind'])
  const expected = { ...usual, enabled: true, port: 9500, bind: 'loopback', carPort: 0, defines }
  expect({ ...store.read() }).toEqual(expected)
  // Defines only cover the stored values and don't overwrite them.
  expect([store.storedEnabled, store.storedBind]).toEqual([false, 'lan'])
})

test('the token is kept among the secrets alone, and shows nowhere', async () => {
  const key = 'lumo_drell_server_token'
  await app.preferences.setText(key, 'an old one')
  expect((await load()).storedToken).toBe('an old one')
  expect([app.preferences.has(key), await new SecureStorage().read(key)]).toEqual([false, 'an old one'])

  const token = await (await load()).generateAndPersistToken()
  expect(token).toMatch(/^[0-9a-f]{32}$/)
  // A fresh store has to find the token in the secure storage.
  const settings = (await load()).read()
  expect([settings.token, app.preferences.has(key)]).toEqual([token, false])
  expect(String(settings)).toContain('token: set, bind: lan')
  expect(String(settings)).not.toContain(token)
})
