import { expect, test } from 'vitest'
import { shownAddress } from './http_error.ts'

test.each([
  ['https://radio.example/live.mp3', 'https://radio.example/live.mp3'],
  ['https://radio.example/live?key=7c', 'https://radio.example/live'],
  ['http://ada:heron@radio.example/a@b#7c', 'http://radio.example/a@b'],
])('an address is shown without keys: %s', (uri, shown) => {
  expect(shownAddress(uri)).toBe(shown)
})
