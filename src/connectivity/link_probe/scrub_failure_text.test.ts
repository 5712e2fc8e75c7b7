import { expect, test } from 'vitest'
import { scrubFailureText } from './scrub_failure_text.ts'

test.each([
  ['', ''],
  ['connect to 192.168.1.20:9330 failed', 'connect to <addr> failed'],
  ['no route to fe80::1%wlan0', 'no route to <addr>wlan0'],
  ['Timeout at 12:30:05', 'Timeout at 12:30:05'],
  ['Timeout at 12:30:05.250', 'Timeout at <addr>'],
  ['deadbeef abcdefabcdef', 'deadbeef abcdefabcdef'],
  ['0a1b2c3d4e5f 00-1a-2b-3c-4d-5e 001a.2b3c.4d5e', '<addr> <addr> <addr>'],
  ['GET https://ada:s3cret@NAS.local:8443/x', 'GET https://<cred>@<host>:8443/x'],
  ['ada@example.org and a:b@c:d@e/f', 'ada@example.org and <cred>@<cred>@e/f'],
  ['nas.local, printer.fritz.box. a.lan.corp', '<host>, <host>. <host>.corp'],
  ['x.localhost x.lane .local box.home.arpa é.lan2', 'x.localhost x.lane .local <host> <host>2'],
])('%j becomes %j', (text, scrubbed) => expect(scrubFailureText(text)).toBe(scrubbed))

test('a long text ends between words, and between whole characters', () => {
  expect(scrubFailureText('x'.repeat(2500))).toBe('')
  expect(scrubFailureText(`${'. '.repeat(50)}${'x'.repeat(1890)} 192.168.1.20:9330`)).not.toContain('192')
  expect(scrubFailureText(`${'x'.repeat(299)}😀`)).toBe('x'.repeat(299))
  const hostile = ['@:', ':@', ' ', '.local-', 'a.', ':a'].map(part => part.repeat(1000))
  for (const text of hostile) scrubFailureText(text)
})
