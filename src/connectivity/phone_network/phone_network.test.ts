/*
 * Checks how raw readings of the phone's network become a type, an operator and lines for
 * developers, and that a source which fails or hangs doesn't hold up the rest.
 */
import { expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { phoneControl } from '#platform/phone.ts'
import { mobileOperatorOf, phoneNetworkLines, phoneNetworkTypeOf, transportsOf } from './phone_network.ts'
import { readPhoneNetwork } from './read_phone_network.ts'

// Mobile data wins over wifi, and wifi over a vpn. Bluetooth has no type of its own.
test.each([
  [['wifi', 'mobile', 'vpn'], 'cellular'],
  [['vpn', 'wifi'], 'wifi'],
  [['bluetooth'], 'other'],
  [['none'], 'none'],
] as const)('%j is %s', (kinds, type) => expect(phoneNetworkTypeOf(transportsOf(kinds))).toBe(type))

// Spaces are trimmed, and a blank name counts as none. Seven digits fit no code, so neither part
// is guessed.
test.each([
  [' 310260 ', 'T ', { name: 'T', mcc: '310', mnc: '260' }],
  ['26201', ' ', { name: undefined, mcc: '262', mnc: '01' }],
  ['3102601', undefined, { name: undefined, mcc: undefined, mnc: undefined }],
])('the operator %j %j', (code, name, operator) => expect(mobileOperatorOf(code, name)).toEqual(operator))

test('a source that is silent or fails leaves only its own part unknown', async () => {
  const time = new VirtualClock().install()
  const { networkState, telephony } = phoneControl
  telephony.answer.give({ networkOperator: '26201', roaming: false })
  expect(phoneNetworkLines(await readPhoneNetwork())).toEqual([
    'type: wifi',
    'transports: wifi',
    'vpn: false',
    'network operator: unknown 262 01',
    'sim operator: unknown - -',
    'roaming: false',
  ])
  telephony.answer.hang()
  networkState.answer.fail(new Error('no'))
  // Started before the clock moves: 2000 ms are enough for the reading to give up on the hanging
  // source.
  const reading = readPhoneNetwork()
  await time.advance(2000)
  expect(phoneNetworkLines(await reading)).toEqual([
    'type: unknown',
    'transports: unknown',
    'vpn: unknown',
    'cellular: unknown',
  ])
  telephony.answer.reset()
  networkState.answer.reset()
  time.restore()
})
