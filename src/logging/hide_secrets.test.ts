import { expect, test } from 'vitest'
import { hideSecrets } from './hide_secrets.ts'

test.each([
  [
    'GET https://cdn.example/a/b.flac?sig=Zm9v&exp=17 failed',
    'GET https://cdn.example/a/b.flac?<hidden> failed',
  ],
  ['wss://ada:heron7@host/x', 'wss://<hidden>@host/x'],
  ['Authorization: Bearer abc.def-1', 'Authorization: <hidden> <hidden>'],
  ['got eyJhbGciOi.eyJzdWIi.c2ln and more', 'got <hidden> and more'],
  ['{"authToken":"abc def","id":"7"}', '{"authToken":<hidden>","id":"7"}'],
  [String.raw`{\"api_key\":\"abc\",\"id\":\"7\"}`, String.raw`{\"api_key\":<hidden>\",\"id\":\"7\"}`],
  ["password = 'seven herons'", "password = <hidden>'"],
  ['refresh_token=abc&x=1', 'refresh_token=<hidden>&x=1'],
])('nobody reads the secret in %s', (text, shown) => {
  expect(hideSecrets(text)).toBe(shown)
})

test('all else stays, however long it is', () => {
  const facts = 'key end: 2027-01-01 endpoints: http://127.0.0.1:33715/ tokens 5 key: cacheBrowserPages-1'
  expect(hideSecrets(facts)).toBe(facts)
  const blob = 'a'.repeat(500_000)
  expect(hideSecrets(blob)).toBe(blob)
})
