/*
 * Lets callers read and write metadata through promises while the store is used synchronously in
 * another thread. `MetadataRepo` sends a method name with its arguments, and the
 * `MetadataRepoIsolate` that `makeRepo` creates there carries it out. Those names are plain
 * strings and must match its methods.
 */
import { toJson } from '#common/json_records.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { StoreIsolate } from '#src/database/store_isolate.ts'
import {
  type MetadataRecords,
  type MetadataType,
  metadataSchemas,
  objectIdOf,
  readMetadata,
  type TrackMetadata,
} from '#src/records/metadata.ts'
import { GenIsolateClient } from '#src/threads/gen_isolate_client.ts'

class MetadataRepoIsolate extends StoreIsolate {
  put(type: MetadataType, record: MetadataRecords[MetadataType]): void {
    // Only tracks fill `trackAlbumId`; for other types it stays undefined.
    this.store.box(CoreObjectState).put(
      new CoreObjectState({
        objectId: objectIdOf(type, record),
        metadata: toJson(metadataSchemas[type], record) as Record<string, unknown>,
        trackAlbumId: type === 'track' ? (record as TrackMetadata).album.albumId : undefined,
      }),
    )
  }

  get(type: MetadataType, objectId: string): MetadataRecords[MetadataType] | undefined {
    // An object that isn't stored and metadata that can't be read both come out as undefined.
    return readMetadata(type, this.store.box(CoreObjectState).query({ objectId }).findUnique()?.metadata)
  }
}

const makeRepo = threadFunction(
  import.meta.url,
  'makeRepo',
  (storeDirectory: string) => new MetadataRepoIsolate(storeDirectory),
)

/** Keeps the metadata of library objects on the phone, in a thread of its own. */
export class MetadataRepo extends GenIsolateClient<MetadataRepoIsolate, [storeDirectory: string]> {
  constructor() {
    super(makeRepo)
  }

  /** Takes the place of what was known of the object. */
  putMetadataObject<T extends MetadataType>(type: T, record: MetadataRecords[T]): Promise<void> {
    return this.dispatchCall('put', type, record)
  }

  getMetadataObject<T extends MetadataType>(
    type: T,
    objectId: string,
  ): Promise<MetadataRecords[T] | undefined> {
    // The cast rests on `get` reading with the same `type` that was asked for.
    return this.dispatchCall('get', type, objectId) as Promise<MetadataRecords[T] | undefined>
  }
}
