/*
 * Follows one `LocationManager` over a temporary store as locations are added. Each `put` is
 * followed by `loadLocations`, because the manager answers from the list it last loaded.
 */
import { expect, test } from 'vitest'
import { LocationData } from '#src/database/location_data.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { LocationManager } from './location_manager.ts'

test('a storage location is available unless the server says otherwise', () => {
  using temporary = temporaryStore()
  const { store } = temporary
  const locations = new LocationManager(store)
  expect(locations.isAvailable('any')).toBe(true)
  store.box(LocationData).put(new LocationData({ locationId: '1', name: 'NAS', isAvailable: false }))
  locations.loadLocations()
  // With one location known, the leniency of the empty list ends, so the unlisted 'any' turns
  // false too.
  expect(['1', 'any'].map(id => locations.isAvailable(id))).toEqual([false, false])
  store.box(LocationData).put(new LocationData({ locationId: '2', name: 'Disk', isAvailable: true }))
  locations.loadLocations()
  expect(['1', '2'].map(id => locations.isAvailable(id))).toEqual([false, true])
})
