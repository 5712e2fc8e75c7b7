import { expect, test } from 'vitest'
import { initialConnection } from '#src/connectivity/network/facts.ts'
import { HelloRecord } from '#src/connectivity/network/probing/hello_record.ts'
import { bindingOf } from '#src/connectivity/network/testing/test_connectivity.ts'
import { entryOf } from '#src/connectivity/network/testing/test_transport.ts'
import { readPortForwarding, readUsualConnection } from './server_paths.ts'

const publicEndpoints = ['https://away', 'https://further/']
const binding = bindingOf('core', { record: JSON.stringify(entryOf('core', { publicEndpoints })) })

test.each([
  ['http://home/', 'local'],
  ['https://away/', 'port_forwarding'],
  ['http://old/', undefined],
  [undefined, undefined],
])('a server last reached at %s is reached by %s', (lastSendTo, usual) => {
  const connection = { ...initialConnection, binding, lastSendTo }
  expect(readUsualConnection({ ...connection, verdict: 'reachable' })).toBe(usual)
  expect(readUsualConnection({ ...connection, verdict: 'failing' })).toBe('none')
})

test('the latest hello to a public endpoint tells whether the ports are forwarded', () => {
  const hellos = new HelloRecord()
  const told = () => readPortForwarding(binding, hellos)
  expect(readPortForwarding(bindingOf('core'), hellos)).toBe('none')
  hellos.writeHello('http://home/', { answered: true, at: 9 }, 'core')
  expect(told()).toBe('not_tried')
  hellos.writeHello('https://away/', { answered: true, at: 1 }, 'core')
  expect(told()).toBe('works')
  hellos.writeHello('https://further/', { answered: false, at: 2 }, 'core')
  expect(told()).toBe('fails')
})
