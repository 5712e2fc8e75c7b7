/*
 * Checks how sessions are read from JSON and written back, and the small functions that judge
 * them. The cases build on one least session, changed by a few fields, so that each shows the
 * effect of those fields alone.
 */
import { expect, test } from 'vitest'
import {
  carriesOn,
  isFromLumo,
  lumoZoneIdOf,
  progressOf,
  remainingTrackIds,
  sessionFromJson,
  sessionToJson,
} from './continue_listening_session.ts'

/**
 * Just the fields without which a session is refused, save `kind` and `state`, which are needed
 * too but take one of two values.
 */
const least = {
  zoneId: 'kitchen',
  zoneName: 'Kitchen',
  state: 'paused',
  kind: 'tracks',
  index: 0,
  seekSeconds: 0,
  updatedAt: '2026-01-02T10:00:00Z',
}
const radioSeed = { type: 'artistRadio', objectId: '1' }
/**
 * The `!` only quiets the type: for the refused cases below the result is undefined.
 */
const read = (fields: object = {}) => sessionFromJson({ ...least, ...fields })!

test('a session comes back as it was sent, to the microsecond', () => {
  const session = read({
    kind: 'radio',
    radioSeed,
    trackIds: ['a', 'b'],
    title: 'Ann',
    startedAt: '2026-01-02T11:00:00.123456+01:00',
    line: { form: 'andMore', names: ['Ann'] },
    artists: [{ name: 'Ann', imageKey: 'face' }],
    loop: 'loopOne',
    shuffle: true,
    zoneIcon: { svg: '<svg/>', imageKey: 'sofa' },
  })
  // 11:00 at +01:00 becomes 10:00 in UTC and keeps its last three digits. Of the two icons the
  // drawing wins, because it is tried first.
  expect(session).toMatchObject({ startedAt: '2026-01-02T10:00:00.123456Z', zoneIcon: { svg: '<svg/>' } })
  const json = JSON.stringify(sessionToJson(session))
  expect(sessionFromJson(JSON.parse(json))).toEqual(session)
  // The order of the keys is fixed as well, and a missing album is written as null.
  expect(json).toMatch(/^\{"zoneId":.*"zoneName":.*"state":.*"kind":"radio","trackIds":.*"albumId":null/)
  expect(sessionToJson(read()).zoneIcon).toBeUndefined()
})

// The first two fail because `kind` has to agree with the presence of a seed; the others break a
// field that has no fallback.
test.each<[string, object]>([
  ['a radio without a seed', { kind: 'radio' }],
  ['an album with a seed', { radioSeed }],
  ['half an index', { index: 1.5 }],
  ['an index below all', { index: -1 }],
  ['no position', { seekSeconds: null }],
  ['a title that is none', { title: 5 }],
  ['artists that are none', { artists: 'Ann' }],
  ['no time', { updatedAt: 'yesterday' }],
])('%s can’t be continued', (_, fields) => {
  expect(read(fields)).toBeUndefined()
})

test('what makes no sense beside that is left out', () => {
  // Lists lose the entries that don't fit, while single fields fall back to their defaults.
  const session = read({
    index: 3,
    seekSeconds: 12.9,
    trackIds: ['a', 'b', 5],
    imageKeys: 'cover',
    startedAt: 'once',
    artists: [{ name: 'Ann', imageKey: 5 }, {}, null],
    line: { form: 'andMore', names: [5, null] },
    shuffle: 'true',
    loop: 'round',
    standsFor: 'me',
  })
  expect(session).toMatchObject({
    seekSeconds: 12,
    trackIds: ['a', 'b'],
    imageKeys: [],
    artists: [{ name: 'Ann' }],
    shuffle: false,
    loop: 'off',
    standsFor: 'queue',
  })
  // A line whose names all fall away is dropped as a whole.
  expect([session.startedAt, session.line]).toEqual([undefined, undefined])
  // Index 3 lies behind the two tracks that are left, so nothing remains, and a total of 0 has no
  // progress.
  expect([remainingTrackIds(session), progressOf(session)]).toEqual([[], undefined])
})

// Each row holds the newer session, then the earlier one. Going back fails since the earlier one,
// at index 1, has only 'b' left, while the newer goes on with 'a'. For radios the seed decides and
// the tracks don't matter.
test.each<[string, boolean, object, object]>([
  ['further in the same tracks', true, { trackIds: ['a', 'b'], index: 1 }, { trackIds: ['a', 'b'] }],
  ['back in them', false, { trackIds: ['a', 'b'] }, { trackIds: ['a', 'b'], index: 1 }],
  ['in another zone', false, { trackIds: ['a'], zoneId: 'bath' }, { trackIds: ['a'] }],
  [
    'begun anew a microsecond later',
    false,
    { trackIds: ['a'], startedAt: '2026-01-02T10:00:00.000001Z' },
    { trackIds: ['a'], startedAt: least.updatedAt },
  ],
  ['the same radio', true, { kind: 'radio', radioSeed }, { kind: 'radio', radioSeed, trackIds: ['a'] }],
  ['a radio after its tracks', false, { kind: 'radio', radioSeed, trackIds: ['a'] }, { trackIds: ['a'] }],
])('whether it is the same listening: %s', (_, expected, session, earlier) => {
  expect(carriesOn(read(session), read(earlier))).toBe(expected)
})

test('phones as zones', () => {
  // The last id only shares the first letters: without the colon it isn't a phone.
  const ids = [lumoZoneIdOf(undefined), lumoZoneIdOf('1'), 'lumos']
  expect(ids).toEqual(['lumo', 'lumo:1', 'lumos'])
  expect(ids.map(zoneId => isFromLumo(read({ zoneId })))).toEqual([true, true, false])
})
