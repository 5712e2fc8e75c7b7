/*
 * Stores the places where the library's files lie and finds them by the server's id.
 * `fromLocationId` turns a miss into a `LocationNotFound`, so its callers get a location or an
 * error, never undefined.
 */
import type { Box } from '#platform/object_store/box.ts'
import { boolean, entity, fill, type Given, integer, naturalKey, optional, text } from './entity.ts'

export class LocationNotFound extends Error {
  override name = 'LocationNotFound'

  constructor(locationId: string) {
    super(`Location with id ${locationId} not found`)
  }
}

/** A storage location of the server's library. */
export class LocationData {
  id = 0
  locationId = ''
  name = ''
  /**
   * Unavailable until told otherwise. Nothing here ties this to `unavailableReason`, so whoever
   * changes one has to see to the other.
   */
  isAvailable = false
  unavailableReason: string | undefined

  constructor(fields?: Given<LocationData, 'locationId' | 'name' | 'isAvailable'>) {
    fill(this, fields)
  }

  static fromLocationId(locationId: string, locations: Box<LocationData>): LocationData {
    // `locationId` is the entity's natural key, so at most one record is expected to match.
    const stored = locations.query({ locationId }).findFirst()
    if (!stored) throw new LocationNotFound(locationId)
    return stored
  }
}

export const locationEntity = entity(import.meta.url, LocationData, 38, '3538754095727800244', [
  integer('id', 1, '4835814046446396463'),
  text('locationId', 2, '2366306155892095485', naturalKey(57, '7955903254964961155')),
  text('name', 3, '9188065317388401784'),
  boolean('isAvailable', 4, '4292787063622406486'),
  text('unavailableReason', 5, '7152843953347209157', optional),
])
