/*
 * Checks the zod pieces of json_records.ts through one sample record that uses most of them. Text
 * goes in through `fromJsonText` and comes out through `toJsonText`, so both directions of each
 * codec are covered: defaults for null or missing keys, renamed members, key order and refusals.
 */
import { expect, test } from 'vitest'
import * as z from 'zod'
import {
  fromJsonText,
  jsonObject,
  listOf,
  orElse,
  orNone,
  renamed,
  snakeKeyed,
  toJsonText,
  wholeNumber,
} from './json_records.ts'

const Kind = renamed({ plain: 'plain', longNav: 'long_nav' })
const Place = z.object({ locationId: z.string(), path: orNone(z.string()) })
const Item = z.object({
  id: z.string(),
  place: orNone(Place),
  count: orElse(wholeNumber, () => 0),
  tags: listOf(z.string()),
  kind: orNone(Kind),
  extra: orNone(jsonObject),
})
type Item = z.infer<typeof Item>

test('writes every key, in the order of the schema, however the record was made', () => {
  const item: Item = { tags: [], place: { locationId: 'l' }, kind: 'longNav', count: 2, id: 'a' }
  // The order comes from the schema's shape, not from `item`; the absent `path` and `extra` are
  // written as null.
  expect(toJsonText(z.array(Item), [item])).toBe(
    '[{"id":"a","place":{"locationId":"l","path":null},"count":2,"tags":[],"kind":"long_nav","extra":null}]',
  )
})

test('reads null and a missing key alike', () => {
  // `toEqual` ignores undefined properties, so these only document what is absent.
  const absent = { id: 'a', place: undefined, count: 0, tags: [], kind: undefined, extra: undefined }
  expect(fromJsonText(Item, '{"id":"a"}')).toEqual(absent)
  expect(
    fromJsonText(Item, '{"id":"a","place":null,"count":null,"tags":null,"kind":null,"extra":null}'),
  ).toEqual(absent)
  // 12.9 is truncated to 12, not rounded to 13.
  expect(fromJsonText(Item, '{"id":"a","count":12.9,"kind":"long_nav"}')).toMatchObject({
    count: 12,
    kind: 'longNav',
  })
})

// `longNav` is the member's name inside; JSON must say `long_nav`.
test.each([
  '{}',
  '{"id":1}',
  '{"id":"a","kind":"longNav"}',
  '{"id":"a","extra":[]}',
  '{"id":"a","tags":[1]}',
  '[]',
])('refuses %s', text => {
  expect(() => fromJsonText(Item, text)).toThrow()
})

test('gives keys their form in JSON', () => {
  const Settings = snakeKeyed(z.object({ isEnabled: z.boolean(), maxGainDb: orNone(z.number()) }))
  expect(fromJsonText(Settings, '{"is_enabled":true}')).toEqual({ isEnabled: true })
  expect(toJsonText(Settings, { isEnabled: true })).toBe('{"is_enabled":true,"max_gain_db":null}')
})
