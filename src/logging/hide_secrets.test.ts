/*
 * Pins which parts of a text `hideSecrets` replaces, and that everything around them stays
 * readable. The table gives a text and its expected form; the last test holds near misses that
 * must come back unchanged.
 */
import { expect, test } from 'vitest'
import { hideSecrets } from './hide_secrets.ts'

// Several patterns may work on one text in turn: 'Bearer abc.def-1' first becomes 'Bearer
// <hidden>', then the header pattern takes the rest of the line, which leaves 'Authorization:
// <hidden>'.
test.each([
  [
    'GET https://cdn.example/a/b.flac?sig=Zm9v&exp=17 failed',
    'GET https://cdn.example/a/b.flac?<hidden> failed',
  ],
  ['GET /stream/3?id=3&sig=Zm9v failed', 'GET /stream/3?<hidden> failed'],
  ['wss://ada:her@n7@host/x', 'wss://<hidden>@host/x'],
  ['Authorization: Bearer abc.def-1', 'Authorization: <hidden>'],
  ['{"headers":["Bearer abc.def-1"]}', '{"headers":["Bearer <hidden>"]}'],
  ['Authorization: Digest username="ada", response="abc"\nAccept: *', 'Authorization: <hidden>\nAccept: *'],
  ['Set-Cookie: theme=dark; Path=/, session=abc', 'Set-Cookie: <hidden>'],
  ['{"set-cookie":["theme=dark","session=abc"],"id":"7"}', '{"set-cookie":<hidden>,"id":"7"}'],
  ['got eyJhbGciOi.eyJzdWIi.c2ln and more', 'got <hidden> and more'],
  [`got ${btoa('{"pin":"1234"}')} and more`, 'got <hidden> and more'],
  ['{"authToken":"abc def","id":"7"}', '{"authToken":<hidden>,"id":"7"}'],
  [String.raw`{"password":"ab\"cd","id":"7"}`, '{"password":<hidden>,"id":"7"}'],
  [String.raw`{\"api_key\":\"abc\",\"id\":\"7\"}`, String.raw`{\"api_key\":<hidden>,\"id\":\"7\"}`],
  ['{"tokens":{"access":"abc"},"id":"7"}', '{"tokens":<hidden>,"id":"7"}'],
  ["password = 'seven herons'", 'password = <hidden>'],
  ['refresh_token=abc&x=1', 'refresh_token=<hidden>&x=1'],
])('nobody reads the secret in %s', (text, shown) => {
  expect(hideSecrets(text)).toBe(shown)
})

test('all else stays, however long it is', () => {
  // Near misses: a bare 'key' is no secret name, 'tokens 5' lacks a colon or equals sign, and the
  // address has no query.
  const facts = 'key end: 2027-01-01 endpoints: http://127.0.0.1:33715/ tokens 5 key: cacheBrowserPages-1'
  expect(hideSecrets(facts)).toBe(facts)
  const blob = 'a'.repeat(500_000)
  expect(hideSecrets(blob)).toBe(blob)
})
