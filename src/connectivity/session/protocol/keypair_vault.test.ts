import { afterEach, beforeEach, expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { KeypairVault, keypairRest } from './keypair_vault.ts'

const minutes = 60_000
let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

/** Valid from an hour before these minutes from now, until then. */
const keypairUntil = (transmitEnd: number, receiveEnd: number) => {
  const validity = (end: number) => ({
    validFrom: new Date(time.now() + (end - 60) * minutes).toISOString(),
    validTo: new Date(time.now() + end * minutes).toISOString(),
  })
  return {
    keypairId: 'k',
    transmitKey: { publicKey: '', ...validity(transmitEnd) },
    receiveKey: { publicKey: '', privateKey: '', ...validity(receiveEnd) },
  }
}

test.each([
  ['the cloud’s clock', 10, 30, -5, { source: 'cloudDate', transmit: 15, receive: 35 }],
  [
    'the phone’s, when the cloud’s makes no sense',
    10,
    30,
    90,
    { source: 'phoneClock', transmit: 10, receive: 30 },
  ],
  ['neither', -10, 30, 90, { source: 'wholeSpan', transmit: 60, receive: 60 }],
  [
    'the cloud’s, within its tolerance',
    10,
    30,
    30.5,
    { source: 'cloudDate', transmit: -20.5, receive: -0.5 },
  ],
])('the rest of a keypair is measured by %s', (_, transmitEnd, receiveEnd, cloud, expected) => {
  const rest = keypairRest(keypairUntil(transmitEnd, receiveEnd), time.now() + cloud * minutes)
  expect({ ...rest, transmit: rest.transmit / minutes, receive: rest.receive / minutes }).toEqual(expected)
})

test('a keypair is kept until its end, and comes back from the store only before it', async () => {
  const vault = new KeypairVault()
  const keypair = keypairUntil(10, 10)
  vault.put(keypair, 10 * minutes)
  await time.advance(10 * minutes - 1)
  expect(vault.byId('k')).toBe(keypair)
  expect(new KeypairVault().restore(keypair)).toBe(true)
  await time.advance(1)
  expect(vault.byId('k')).toBeUndefined()
  expect(new KeypairVault().restore(keypair)).toBe(false)
})
