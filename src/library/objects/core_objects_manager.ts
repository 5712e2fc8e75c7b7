import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { Logger } from '#src/logging/logger.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import {
  isMetadataType,
  type MetadataObject,
  type MetadataRecords,
  type MetadataType,
  metadataSchemas,
  objectIdOf,
} from '#src/records/metadata.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import type { MetadataRepo } from '#src/tasks/metadata_repo.ts'
import { Album } from './album.ts'
import { Artist } from './artist.ts'
import { Composition } from './composition.ts'
import type { CoreObjectCache } from './core_object_cache.ts'
import type { ObjectCore } from './object_core.ts'
import { Performance } from './performance.ts'
import { CoreObjectStates } from './stored_states.ts'
import { Track } from './track.ts'

/** The library objects by the words for their kinds. */
export interface CoreObjects {
  album: Album
  track: Track
  artist: Artist
  composition: Composition
  performance: Performance
}

const kinds = {
  album: Album,
  track: Track,
  artist: Artist,
  composition: Composition,
  performance: Performance,
}

type Metadata = Pick<MetadataRepo, 'getMetadataObject' | 'putMetadataObject'>

export interface ReadOptions<T extends MetadataType> {
  /** Whether to ask the server for what the phone doesn't know. */
  fetchOnDemand?: boolean
  /** What the caller knows of the object, for when the phone doesn't. */
  metadata?: MetadataRecords[T] | undefined
}

/** The one place that library objects come from, so that all who show an album show the same one. */
export class CoreObjectsManager {
  readonly #logger = Logger.named('CoreObjectsManager')
  readonly #core: ObjectCore
  readonly #cache: CoreObjectCache
  readonly #repo: Metadata
  /** What callers know of objects that are being read, by their ids: those who ask meanwhile may not know it. */
  readonly #offered = new Map<string, MetadataObject>()

  constructor(core: ObjectCore, cache: CoreObjectCache, repo: Metadata) {
    this.#core = core
    this.#cache = cache
    this.#repo = repo
  }

  /** At once when the object is in memory, so that a view can show it in the same frame. */
  readObject<T extends MetadataType>(
    type: T,
    objectId: string,
    options: ReadOptions<T> = {},
  ): CoreObjects[T] | Promise<CoreObjects[T] | undefined> {
    return this.cached(type, objectId) ?? this.#readObject(type, objectId, options)
  }

  /** All that can be shown without the server. */
  describedIds(): ReadonlySet<string> {
    return CoreObjectStates.describedObjectIds(this.#core.store.box(CoreObjectState))
  }

  async storeObject<T extends MetadataType>(type: T, metadata: MetadataRecords[T]): Promise<void> {
    await this.#repo.putMetadataObject(type, metadata)
    this.#describe(type, metadata)
  }

  /** What the server has just described, without waiting until that is stored. */
  takeObject<T extends MetadataType>(type: T, metadata: MetadataRecords[T]): CoreObjects[T] {
    unawaited(this.#repo.putMetadataObject(type, metadata), 'storing an object')
    return this.#describe(type, metadata)
  }

  /** After its stored metadata or its marks have changed. */
  reloadObject({ objectId, objectType }: ObjectId): void {
    if (isMetadataType(objectType)) unawaited(this.#reloadObject(objectType, objectId), 'reloading an object')
  }

  async #readObject<T extends MetadataType>(
    type: T,
    objectId: string,
    { fetchOnDemand = false, metadata }: ReadOptions<T>,
  ): Promise<CoreObjects[T] | undefined> {
    if (metadata) this.#offered.set(objectId, metadata)
    try {
      let found = await this.#repo.getMetadataObject(type, objectId)
      if (!found) {
        found = metadata ?? (this.#offered.get(objectId) as MetadataRecords[T] | undefined)
        if (!found && fetchOnDemand) found = await this.#fetchMetadata(type, objectId)
        if (found) await this.#repo.putMetadataObject(type, found)
      }
      // Somebody else may have been faster.
      return this.cached(type, objectId) ?? (found && this.#create(type, found))
    } finally {
      if (metadata) this.#offered.delete(objectId)
    }
  }

  async #fetchMetadata<T extends MetadataType>(
    type: T,
    objectId: string,
  ): Promise<MetadataRecords[T] | undefined> {
    const { browseSettings } = di.get(PreferencesManager)
    const answer = await this.#core.api.getMetadataObject(type, objectId, browseSettings)
    if ('error' in answer) return undefined
    const read = metadataSchemas[type].safeParse(answer.data)
    if (!read.success) this.#logger.warning(`unreadable metadata of ${objectId}: ${read.error}`)
    return read.data as MetadataRecords[T] | undefined
  }

  async #reloadObject<T extends MetadataType>(type: T, objectId: string): Promise<void> {
    const object = this.cached(type, objectId)
    if (object) {
      const metadata = await this.#repo.getMetadataObject(type, objectId)
      if (metadata) object.loadMetadata(metadata as never)
    } else if (this.#cache.isAwaited(objectId)) await this.readObject(type, objectId)
  }

  /** Only what is in memory. */
  cached<T extends MetadataType>(type: T, objectId: string): CoreObjects[T] | undefined {
    return this.#cache.readObject<CoreObjects[MetadataType]>(kinds[type], objectId) as
      | CoreObjects[T]
      | undefined
  }

  #describe<T extends MetadataType>(type: T, metadata: MetadataRecords[T]): CoreObjects[T] {
    const object = this.cached(type, objectIdOf(type, metadata))
    object?.loadMetadata(metadata as never)
    return object ?? this.#create(type, metadata)
  }

  #create<T extends MetadataType>(type: T, metadata: MetadataRecords[T]): CoreObjects[T] {
    const record = metadata as never
    const object =
      type === 'performance' ? new Performance(record) : new (kinds[type] as typeof Album)(this.#core, record)
    this.#cache.cacheObject(object)
    return object as CoreObjects[T]
  }
}
