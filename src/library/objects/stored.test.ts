import { expect, test } from 'vitest'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { Profile } from '#src/database/profile.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { AlbumCovers } from './album_cover.ts'
import { StoredProfiles } from './stored_profiles.ts'
import { CoreObjectStates } from './stored_states.ts'

test('tells which objects lack metadata', () => {
  using temporary = temporaryStore()
  const states = temporary.store.box(CoreObjectState)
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
  expect(CoreObjectStates.objectIdsNeedingMetadata(states, new Date(1000))).toEqual([
    'new',
    'changed',
    'asked long ago',
  ])
  expect([...CoreObjectStates.objectIdsNotStored(states, ['b', 'new', 'a', 'b'])]).toEqual(['b', 'a'])
  expect(() => CoreObjectStates.fromObjectId('a', states)).toThrow('Object with kestid a not found')
})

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
  expect(profiles.getAll()).toEqual([expect.objectContaining({ name: 'Anna', imageUri: undefined })])
  expect(StoredProfiles.fromProfileId('p', profiles).name).toBe('Anna')
  StoredProfiles.removeProfile('p', profiles)
  StoredProfiles.removeProfile('p', profiles)
  expect(() => StoredProfiles.fromProfileId('p', profiles)).toThrow('Profile with id p not found')
})

test("a downloaded album's cover is kept under its server, until no album has it", async () => {
  using temporary = temporaryStore()
  const states = temporary.store.box(CoreObjectState)
  const imageUri = 'api:image/x/__TARN_IMAGE_SIZE_ASPECT__'
  states.putMany(
    [{ albumId: 'a', imageUri }, { albumId: 'plain' }].map(
      fields =>
        new CoreObjectState({
          objectId: fields.albumId,
          metadata: { title: 'A', albumArtist: 'B', ...fields },
        }),
    ),
  )
  const files = new Map<string, string>()
  const cache = {
    getImageFile: async (url: string, key: string) => void files.set(key, url) as never,
    removeFile: async (key: string) => void files.delete(key),
  }
  let endpoint: string | undefined
  const reader = {
    cacheScope: 'server',
    imageUrlOf: (address: string) => endpoint && address.replace('api:', endpoint),
  }
  await AlbumCovers.cacheImage('plain', states, reader, cache)
  await expect(AlbumCovers.cacheImage('a', states, reader, cache)).rejects.toThrow('unable to transform')
  endpoint = 'http://home/'
  await AlbumCovers.cacheImage('a', states, reader, cache)
  const key = 'server:api:image/x/4by3_1024'
  expect([...files]).toEqual([[key, 'http://home/image/x/4by3_1024']])
  await AlbumCovers.removeCachedImage('a', states, reader, new Set([key]), cache)
  expect(files.size).toBe(1)
  await AlbumCovers.removeCachedImage('a', states, reader, new Set(), cache)
  expect(files.size).toBe(0)
})
