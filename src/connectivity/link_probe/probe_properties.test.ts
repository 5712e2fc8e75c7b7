/*
 * Checks which analytics properties come out of a probe's answer and of a missing pass. The
 * answers start as JSON in the form of the link library and pass through the real reader, so a
 * test covers parsing and naming together. One set of circumstances, `check`, serves all tests,
 * and what it adds is held once in `phone`.
 */
import { expect, test } from 'vitest'
import { ProbeResult, readLinkAnswer } from './link_answers.ts'
import { type ProbeCheckFacts, readNoPassProperties, readProbeProperties } from './probe_properties.ts'
import { probeAnswer } from './testing/probe_answer.ts'

/**
 * The undefined values here, among them the whole SIM, have no counterpart in `phone`: they must
 * leave no property behind.
 */
const check: ProbeCheckFacts = {
  network: {
    transports: new Set(['vpn', 'cellular']),
    cellular: {
      network: { name: 'T', mcc: '262', mnc: '01' },
      sim: { name: undefined, mcc: undefined, mnc: undefined },
      roaming: false,
    },
  },
  linkVersion: '0.3.1',
  relayUrl: 'https://relay.example:8443/',
  trigger: 'app_start',
  appState: 'background_playing',
  usualConnection: undefined,
  portForwarding: 'not_tried',
  lookupPortTest: undefined,
}
/**
 * Cellular is told as mobile, and the transports come in a fixed order, not in that of the set
 * above. The relay is cut to its host name, without scheme, port and path.
 */
const phone = {
  probe_network_type: 'mobile',
  probe_network_transports: ['mobile', 'vpn'],
  probe_vpn: true,
  probe_network_operator_name: 'T',
  probe_network_operator_mcc: '262',
  probe_network_operator_mnc: '01',
  probe_roaming: false,
  probe_tarn_lumo_link_version: '0.3.1',
  probe_tarn_lumo_link_relay: 'relay.example',
  probe_trigger: 'app_start',
  probe_app_state: 'background_playing',
  probe_port_forwarding: 'not_tried',
}

/**
 * The fields replace those of the usual answer at the top level, so a nested object such as
 * speed_test has to be given whole.
 */
const propertiesOf = (fields: object) =>
  readProbeProperties({
    result: readLinkAnswer(ProbeResult, JSON.stringify({ ...probeAnswer, ...fields })),
    check,
  })

test('a probe is told without what is not known', () => {
  const properties = propertiesOf({})
  // The strict comparison also fails on a property that is present but undefined, which toEqual
  // would let pass.
  expect(properties).toStrictEqual({
    probe_id: 'p',
    probe_version: 1,
    probe_result: 'direct',
    probe_wait_ms: 3000,
    probe_tarn_lumo_link_relay_ms: 5,
    probe_connect_ms: 9,
    probe_welcome_ms: 12,
    probe_network_changed: false,
    probe_direct_ms: 20,
    probe_direct_family: 'ipv4',
    probe_direct_kind: 'lan',
    probe_direct_class: 'private',
    probe_direct_interface: 'wlan0',
    probe_direct_interface_kind: 'wifi',
    probe_direct_tunnel: false,
    probe_direct_at_end: true,
    probe_direct_rtt_ms: 2,
    probe_tarn_lumo_link_relay_rtt_ms: 8,
    probe_path_changes: 0,
    probe_speed_state: 'not_asked',
    ...phone,
  })
})

test('a missing pass is told with its reason', () =>
  expect(readNoPassProperties({ probeId: 'i', failure: 'unavailable', status: 503, check })).toStrictEqual({
    probe_id: 'i',
    probe_result: 'no_pass',
    probe_no_pass_reason: 'unavailable',
    probe_no_pass_status: 503,
    ...phone,
  }))

/**
 * The transfer time is null, so it has no line in `runProperties`.
 */
const run = {
  bytes: 9,
  first_byte_ms: 1,
  transfer_ms: null,
  direct_bytes: 8,
  tarn_lumo_link_relay_bytes: 1,
}
const runProperties = {
  probe_speed_bytes: 9,
  probe_speed_first_byte_ms: 1,
  probe_speed_direct_bytes: 8,
  probe_speed_tarn_lumo_link_relay_bytes: 1,
}

// An address in a failure's text comes out as <addr>, port included. An empty text and a kind
// without text both give no reason. A version mismatch tells the range of versions instead.
test.each([
  [
    { failure: { kind: 'connect_error', text: 'to 10.0.0.7:1 failed' } },
    { probe_failure: 'connect_error', probe_failure_reason: 'to <addr> failed' },
  ],
  [
    { failure: { kind: 'closed', reason: 'closed:7' } },
    { probe_failure: 'closed', probe_failure_reason: 'closed:7' },
  ],
  [{ failure: { kind: 'start', text: '' } }, { probe_failure: 'start' }],
  [{ failure: { kind: 'core_busy' } }, { probe_failure: 'core_busy' }],
  [
    { failure: { kind: 'version_mismatch', core_min: 2, core_max: 3 } },
    { probe_failure: 'version_mismatch', probe_core_version_min: 2, probe_core_version_max: 3 },
  ],
  [{ speed_test: { state: 'refused', reason: 'core_limit' } }, { probe_speed_reason: 'core_limit' }],
  [{ speed_test: { state: 'done', ...run } }, runProperties],
  [
    { speed_test: { state: 'failed', reason: 'later', ...run } },
    { probe_speed_reason: 'later', ...runProperties },
  ],
])('%j', (fields, told) => {
  const usual = Object.entries(propertiesOf({}))
  // Filters by name, not by value: a property that the usual probe has too is left out even when
  // its value changed. That is why the speed test rows don't list probe_speed_state, which goes
  // from not_asked to refused, done or failed.
  const more = Object.entries(propertiesOf(fields)).filter(
    ([name]) => !usual.some(([other]) => other === name),
  )
  expect(Object.fromEntries(more)).toStrictEqual(told)
})

test('interfaces are named only when nobody chose the name, addresses never', () => {
  // MyHomeVPN is the one name here that a person made up.
  const names = ['wlan0', 'MyHomeVPN', 'Wi-Fi 2', 'Ethernet', 'en0', 'rmnet_data1']
  const network = {
    udp_v4: true,
    udp_v6: null,
    public_v4: '203.0.113.7',
    public_v6: '[2001:db8::1]:443',
    captive_portal: null,
    symmetric_nat: false,
    keeps_port: null,
    local_addrs: names.map(name => ({
      addr: '10.0.0.7',
      class: 'private',
      interface: name,
      default_route: name === 'en0',
    })),
    router: { upnp: true, pcp: false, nat_pmp: false },
  }
  const properties = propertiesOf({ network })
  // The hidden name leaves an empty string in its place, so the second entry of all three lists
  // still means the same interface. The public IPv4 address has no port, so it can't be parsed and
  // counts as absent; the IPv6 one gives its port.
  expect(properties).toMatchObject({
    probe_udp_v4: true,
    probe_has_public_v4: false,
    probe_has_public_v6: true,
    probe_public_v6_port: 443,
    probe_local_addr_interfaces: ['wlan0', '', 'Wi-Fi 2', 'Ethernet', 'en0', 'rmnet_data1'],
    probe_local_addr_kinds: ['wifi', 'other', 'other', 'cable', 'cable', 'mobile'],
    probe_local_addr_default_routes: [false, false, false, false, true, false],
    probe_router_nat_pmp: false,
  })
  // toMatchObject overlooks properties it isn't given, so the whole record is searched once more
  // for the addresses.
  expect(JSON.stringify(properties)).not.toMatch(/10\.0\.0|2001:db8/)
})
