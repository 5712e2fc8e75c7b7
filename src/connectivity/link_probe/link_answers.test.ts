/*
 * Checks how answers of the remote-link library are read: what a good one turns into, which close
 * reasons are known, and the exact fault named for a bad one. Most cases lay a few changed fields
 * over the complete `probeAnswer`, so each shows the effect of those fields alone.
 */
import { expect, test } from 'vitest'
import { CloseReason, ProbeResult, readLinkAnswer } from './link_answers.ts'
import { probeAnswer } from './testing/probe_answer.ts'

/**
 * The fields replace whole top-level keys, so a case that changes something nested must spread the
 * rest of that object itself.
 */
const read = (fields: object) => readLinkAnswer(ProbeResult, JSON.stringify({ ...probeAnswer, ...fields }))
const address = { addr: '10.0.0.7', class: 'private', interface: 'wlan0', default_route: true }
const network = {
  udp_v4: true,
  udp_v6: null,
  public_v4: '203.0.113.7:4242',
  public_v6: null,
  captive_portal: null,
  symmetric_nat: false,
  keeps_port: null,
  local_addrs: [address],
  router: null,
}

test('an answer is read with its words as they came, and without local addresses', () => {
  const result = read({
    network,
    ended_early: 'closed:7',
    failure: { kind: 'core_busy' },
    speed_test: {
      state: 'failed',
      reason: 'of_later',
      bytes: 1,
      first_byte_ms: null,
      transfer_ms: 3,
      direct_bytes: 1,
      tarn_lumo_link_relay_bytes: 0,
    },
  })
  // The 5 and the kind `lan` come from `probeAnswer`; the other values come from the fields above.
  // The code is a bigint, hence `7n`.
  expect(result).toMatchObject({
    tarnLumoLinkRelayMs: 5,
    paths: { directKind: { kind: 'lan' } },
    endedEarly: { token: 'closed:7', kind: 'closed', code: 7n },
    speedTest: { transferMs: 3, reason: { token: 'of_later', kind: 'unknown' } },
    network: { localAddrs: [{ interface: 'wlan0' }] },
  })
  expect(result.network?.localAddrs[0]).not.toHaveProperty('addr')
})

// The last number is 2^63, the first one too large to count as a code. The whole token is kept
// even where its kind is unknown.
test.each([
  ['timed_out', 'timed_out'],
  ['closed:', 'unknown'],
  ['closed:x', 'unknown'],
  ['closed:9223372036854775808', 'unknown'],
])('the close reason %s is %s', (token, kind) => expect(CloseReason.parse(token)).toEqual({ token, kind }))

// `JSON.stringify` leaves out a key whose value is undefined, so the first case tests a missing
// key and the second one a null.
test.each([
  [{ version: undefined }, 'the JSON object has no version'],
  [{ probe_id: null }, 'probe_id is null'],
  [{ window_ms: '3' }, 'window_ms is not of the type number'],
  [{ outcome: 'lost' }, 'outcome has the unknown value lost'],
  [{ failure: { kind: 'version_mismatch', core_min: 1 } }, 'the JSON object has no core_max'],
  [{ failure: { kind: 'odd' } }, 'kind has the unknown value odd'],
  [{ speed_test: { state: 'refused' } }, 'the JSON object has no reason'],
  [{ network: { ...network, local_addrs: ['10.0.0.7'] } }, 'an item of local_addrs is not an object'],
  [{ paths: { ...probeAnswer.paths, path_at_ms: ['1'] } }, 'an item of path_at_ms is not an integer'],
])('%j can not be read', (fields, fault) => expect(() => read(fields)).toThrow(fault))

test('an answer must be a JSON object', () => {
  expect(() => readLinkAnswer(ProbeResult, '{')).toThrow('tarn-lumo-link gave text that is not JSON')
  expect(() => readLinkAnswer(ProbeResult, '[]')).toThrow('tarn-lumo-link gave JSON that is not an object')
})
