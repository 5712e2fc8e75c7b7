import type { Box } from '#platform/object_store/box.ts'
import { anyOf, before, oneOf } from '#platform/object_store/conditions.ts'
import type { CoreObjectState } from '#src/database/core_object_state.ts'
import { type MetadataRecords, type MetadataType, readMetadata } from '#src/records/metadata.ts'

type States = Box<CoreObjectState>

/** No row is stored for an object. */
export class CoreObjectStateNotFound extends Error {
  override name = 'CoreObjectStateNotFound'

  constructor(objectId: string) {
    super(`Object with kestid ${objectId} not found`)
  }
}

/** What the phone has stored of library objects: one row for each id. */
export const CoreObjectStates = {
  get(objectId: string, states: States): CoreObjectState | undefined {
    return states.query({ objectId }).findUnique()
  },

  fromObjectId(objectId: string, states: States): CoreObjectState {
    const state = CoreObjectStates.get(objectId, states)
    if (!state) throw new CoreObjectStateNotFound(objectId)
    return state
  },

  /** The object's metadata; none when there is none stored. */
  metadata<T extends MetadataType>(
    type: T,
    objectId: string,
    states: States,
  ): MetadataRecords[T] | undefined {
    return readMetadata(type, CoreObjectStates.get(objectId, states)?.metadata)
  },

  /** Of all objects whose metadata is stored. */
  describedObjectIds(states: States): ReadonlySet<string> {
    const undescribed = states.query({ dbMetadata: undefined }).values('objectId')
    return new Set(states.query().values('objectId')).difference(new Set(undescribed))
  },

  /** Those of the ids that have no row, in their order. */
  objectIdsNotStored(states: States, objectIds: readonly string[]): Set<string> {
    const stored = states.query({ objectId: oneOf(objectIds) }).values('objectId')
    return new Set(objectIds).difference(new Set(stored))
  },

  /** What the server must be asked about. What it didn't know is asked for again when that was before the limit. */
  objectIdsNeedingMetadata(states: States, retryLimit: Date): string[] {
    return states
      .query({
        allOf: [
          anyOf({ dbMetadata: undefined }, { needsUpdate: true }),
          anyOf({ notFoundTimestamp: undefined }, { notFoundTimestamp: before(retryLimit) }),
        ],
      })
      .values('objectId')
  },

  /** Of a track: by it, all tracks of an album are found. */
  addTrackAlbumId(state: CoreObjectState): void {
    const album = state.metadata?.['album'] as { albumId?: unknown } | null | undefined
    if (typeof album?.albumId === 'string') state.trackAlbumId = album.albumId
  },
}
