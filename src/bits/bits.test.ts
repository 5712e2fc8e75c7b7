import { expect, test, vi } from 'vitest'
import { Double } from '#common/double.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { parseTypedJson } from '#common/typed_json.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Bits, BitsImpl } from './bits.ts'
import { RemoteConfig } from './remote_config.ts'

const app = givenTestApp({ APP_NAME: 'Tarn Lumo', MACHINE_VERSION: '12', BRANCH: 'main' })

/** A bits service that answers with JSON text, as the real one does. */
function serviceOf(...answers: (string | Promise<string>)[]) {
  const fetchBits = vi.fn(async () => parseTypedJson(await answers.shift()!) as Record<string, unknown>)
  return { fetchBits }
}

async function bitsOver(bitsService: ReturnType<typeof serviceOf>) {
  const bits = new BitsImpl()
  bits.addPrefix()
  await bits.init({ bitsService })
  return bits
}

const valuesOf = (bits: BitsImpl) =>
  Object.fromEntries([...bits.bits].map(([name, { value }]) => [name, value]))

test('what the service sends is there after a restart, each value of its kind', async () => {
  const bits = await bitsOver(
    serviceOf(
      '{"b": false, "i": 3, "d": 3.0, "s": "text", "l": [1, "a", 2.0], "m": {"x": 1.0}, "gone": null}',
    ),
  )
  bits.get('never sent')
  await bits.update()
  const expected = {
    'never sent': undefined,
    b: false,
    i: 3,
    d: new Double(3),
    s: 'text',
    l: [1, 'a', new Double(2)],
    m: { x: new Double(1) },
    gone: undefined,
  }
  expect(valuesOf(bits)).toEqual(expected)
  const restarted = new BitsImpl()
  await restarted.readBitsFromStorage()
  expect(valuesOf(restarted)).toEqual(expected)

  expect(restarted.get('i').getInt(5)).toBe(3)
  expect(restarted.get('gone').getInt(5)).toBe(5)
  expect(restarted.get('d').getInt(5), 'of another kind').toBe(5)
  expect(restarted.get('i').getBool(true), 'of another kind').toBe(true)
})

test('a cache whose writing was cut off does not stop the start', async () => {
  await app.preferences.setTexts('BitsCache_bits', ['BitsCache_m', 'BitsCache_i', 'BitsCache_l'])
  await app.preferences.setText('BitsCache_m_type', 'map')
  await app.preferences.setText('BitsCache_i', 'text')
  await app.preferences.setText('BitsCache_i_type', 'int')
  await app.preferences.setTexts('BitsCache_l', ['{'])
  await app.preferences.setText('BitsCache_l_type', 'list')
  const bits = new BitsImpl()
  await bits.readBitsFromStorage()
  expect(valuesOf(bits)).toEqual({ m: undefined, i: undefined, l: undefined })
})

test('only the latest of two overlapping updates counts, and a failed one changes nothing', async () => {
  const first = Promise.withResolvers<string>()
  const bits = await bitsOver(serviceOf(first.promise, '{"a": 2}', 'no JSON'))
  const updates = [bits.update(), bits.update()]
  await updates[1]
  first.resolve('{"a": 1, "b": 1}')
  await updates[0]
  await bits.update()
  expect(valuesOf(bits)).toEqual({ a: 2 })
})

test('overrides stand over the values of the service, which stay in the cache', async () => {
  const bits = await bitsOver(serviceOf('{"a": 1, "b": true}', '{"a": 2, "b": false}'))
  await bits.update()
  await expect(bits.setOverride('a', 'text')).rejects.toThrow(
    'override for a is a string, but the bit is a int',
  )
  await bits.setOverride('a', 7)
  await bits.setOverride('unknown', 'anything')
  expect([bits.overrideOf('a'), bits.serverValueOf('a'), bits.overrideOf('b')]).toEqual([7, 1, undefined])
  await app.preferences.setText('BitsOverride_b', '"not a bool"')
  await app.preferences.setText('BitsOverride_c', '{')
  await app.preferences.setInt('BitsOverride_d', 1)
  await bits.update()
  expect(valuesOf(bits)).toEqual({ a: 7, b: false, unknown: 'anything' })
  const restarted = new BitsImpl()
  await restarted.readBitsFromStorage()
  expect(restarted.get('a').value).toBe(7)
  expect(app.preferences.keys.filter(key => key.startsWith('BitsOverride_')).sort()).toEqual([
    'BitsOverride_a',
    'BitsOverride_unknown',
  ])
  await restarted.clearAllOverrides()
  expect(valuesOf(restarted)).toMatchObject({ a: 2, unknown: undefined })
})

test('values are fetched anew for another account, and when the application returns after hours', async () => {
  const service = serviceOf(...Array.from({ length: 9 }, () => '{}'))
  const bits = await bitsOver(service)
  const tokens = () => service.fetchBits.mock.calls.map(call => (call as unknown[])[2])
  bus.emit(new Event('ConnectionEvent.noStoredAccount'))
  await settle()
  bus.emit(new Event('ConnectionEvent.loggedIn', { token: 'of Ada' }))
  bus.emit(new Event('ConnectionEvent.loggedIn', { token: 'of Ada' }))
  await settle()
  bus.emit(new Event('ConnectionEvent.clearAccountData', { token: 'of Ada' }))
  await settle()
  expect(tokens()).toEqual([undefined, 'of Ada', undefined])
  expect(service.fetchBits.mock.calls[0]).toEqual([
    new Set(['tarnmobile.']),
    { platform: 'android', os: 'Android 14', machineversion: 12, branch: 'main', appname: 'Tarn Lumo' },
    undefined,
  ])

  await app.time.advance(3 * 3_600_000)
  bits.notifyDidChangeAppLifecycleState('resumed')
  await app.time.advance(2 * 3_600_000)
  bits.notifyDidChangeAppLifecycleState('paused')
  expect(tokens()).toHaveLength(3)
  bits.notifyDidChangeAppLifecycleState('resumed')
  expect(tokens()).toHaveLength(4)
})

test('lists that the service sends may hold what this version can do nothing with', () => {
  const brands = Bits.get('tarnmobile.webauth.use_webview_target_brands')
  const languages = Bits.get('tarnmobile.internationalization.enabled_languages')
  expect([RemoteConfig.useWebViewLoginForBrands.size, RemoteConfig.enabledLanguages.size]).toEqual([0, 11])
  brands.set('Samsung')
  languages.set(['fr', 3, 'de'])
  expect([RemoteConfig.useWebViewLoginForBrands.size, [...RemoteConfig.enabledLanguages]]).toEqual([
    0,
    ['fr', 'de'],
  ])
  brands.set(['Samsung', 'HUAWEI', 1])
  expect([...RemoteConfig.useWebViewLoginForBrands]).toEqual(['samsung', 'huawei'])
  brands.unset()
  languages.unset()
})
