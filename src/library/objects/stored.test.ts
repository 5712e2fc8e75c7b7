/*
 * Checks the rows kept for library objects and profiles: which ids still need metadata, how a
 * track gets its album id, and that a profile keeps to one row. The tests that query use a
 * temporary store, which `using` disposes of at the end of the test, even a failed one.
 */
import { expect, test } from 'vitest'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { Profile } from '#src/database/profile.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { StoredProfiles } from './stored_profiles.ts'
import { CoreObjectStates } from './stored_states.ts'

test('tells which objects lack metadata', () => {
  using temporary = temporaryStore()
  const states = temporary.store.box(CoreObjectState)
  // The retry limit below is 1000 ms, so this time lies after it and the next, 1 ms, before it.
  const now = new Date(1_000_000)
  const earlier = new Date(1)
  states.putMany([
    new CoreObjectState({ objectId: 'new' }),
    new CoreObjectState({ objectId: 'complete', metadata: {} }),
    new CoreObjectState({ objectId: 'changed', metadata: {}, needsUpdate: true }),
    new CoreObjectState({ objectId: 'changed, asked', needsUpdate: true, notFoundTimestamp: now }),
    new CoreObjectState({ objectId: 'asked long ago', notFoundTimestamp: earlier }),
    new CoreObjectState({ objectId: 'complete, asked long ago', metadata: {}, notFoundTimestamp: earlier }),
  ])
  // 'changed, asked' is left out because its failed request at 1,000,000 ms is too recent, and
  // 'complete, asked long ago' because it has metadata and no need of an update.
  expect(CoreObjectStates.objectIdsNeedingMetadata(states, new Date(1000))).toEqual([
    'new',
    'changed',
    'asked long ago',
  ])
  // The repeated 'b' comes back once, in the place where it first stood.
  expect([...CoreObjectStates.objectIdsNotStored(states, ['b', 'new', 'a', 'b'])]).toEqual(['b', 'a'])
  expect(CoreObjectStates.fromObjectId('new', states).needsUpdate).toBe(false)
  expect(() => CoreObjectStates.fromObjectId('a', states)).toThrow('Object with kestid a not found')
})

// Only a string counts as an album id; a number, a null album or no metadata leaves the earlier
// value.
test.each([
  [{ album: { albumId: 'a' } }, 'a'],
  [{ album: { albumId: 17 } }, 'before'],
  [{ album: null }, 'before'],
  [undefined, 'before'],
])('a track with %j belongs to the album %s', (metadata, expected) => {
  const state = new CoreObjectState({ objectId: 't', trackAlbumId: 'before', metadata })
  CoreObjectStates.addTrackAlbumId(state)
  expect(state.trackAlbumId).toBe(expected)
})

test('a profile is stored once', () => {
  using temporary = temporaryStore()
  const profiles = temporary.store.box(Profile)
  StoredProfiles.updatedProfile({ profileId: 'p', name: 'Ann', imageUri: 'picture' }, profiles)
  StoredProfiles.updatedProfile({ profileId: 'p', name: 'Anna' }, profiles)
  // The second update names no picture, so the first one is cleared, not kept.
  expect(profiles.getAll()).toEqual([expect.objectContaining({ name: 'Anna', imageUri: undefined })])
  expect(StoredProfiles.fromProfileId('p', profiles).name).toBe('Anna')
  StoredProfiles.removeProfile('p', profiles)
  // Removing a profile that is already gone must pass quietly.
  StoredProfiles.removeProfile('p', profiles)
  expect(() => StoredProfiles.fromProfileId('p', profiles)).toThrow('Profile with id p not found')
})
