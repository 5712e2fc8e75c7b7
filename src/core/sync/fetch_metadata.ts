/*
 * Finds the objects whose metadata is due, and fetches and stores them batch by batch. The search
 * gathers ids from stored states, playlists, tags and recents, and emits them in batches; whoever
 * listens starts one fetch for each. A fetch posts its ids and stores the answer in groups while
 * more of it is arriving. What it writes to a state, namely the metadata, the time of a denial and
 * the update flag, decides whether the next search names the object again.
 */
import { Subject, takeUntil } from 'rxjs'
import { clock, TimeoutError } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { type JsonObject, jsonObject } from '#common/json_records.ts'
import { oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { RecentData } from '#src/database/recent_data.ts'
import { TagData } from '#src/database/tag_data.ts'
import { CoreObjectStates } from '#src/library/objects/stored_states.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { isMetadataType, readMetadata } from '#src/records/metadata.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { knownToExist } from '#src/server_answers/known_to_exist.ts'
import { Recent } from '#src/server_answers/recent.ts'
import type { TaskContext } from '#src/tasks/task_context.ts'
import { LibraryWriter } from './apply/library_writer.ts'
import { type IdBatch, idBatchOf, idsOf } from './id_batch.ts'
import { SyncEventSender } from './sync_events.ts'

/** How many objects the server is asked about at once. */
const batchSize = 1000
/** Milliseconds that it may take. */
const fetchLimit = 30_000
/** What the server doesn't know it may know later. */
const retryAfter = 3 * 24 * 60 * 60 * 1000

/** Names a batch of objects that are to be fetched. */
export const fetchObjectsEvent = 'fetchObjects'

/** For the task runner: finds the objects whose metadata is missing or out of date. */
export const findObjectsToFetch = threadFunction(
  import.meta.url,
  'findObjectsToFetch',
  (context: TaskContext): void => {
    const { store, logger } = context
    logger.info('fetching metadata')
    const states = store.box(CoreObjectState)
    // An id may be found in several places, such as a playlist and the recents, but is asked for
    // once. The counts in the log may therefore add up to more than are fetched.
    const ids = new Set<string>()
    const gather = (kind: string, found: readonly string[]) => {
      for (const id of found) ids.add(id)
      logger.info(`in _gatherObjectIdsFor${kind}, gathered ${found.length} ids`)
    }
    // Only ids without any state are added here. Those that have one were judged by
    // `objectIdsNeedingMetadata`, and adding them again would get round the wait after a denial.
    const gatherUnknown = (kind: string, wanted: readonly string[]) => {
      if (wanted.length > 0) gather(kind, [...CoreObjectStates.objectIdsNotStored(states, wanted)])
    }
    const retryLimit = new Date(clock.now() - retryAfter)
    gather('ExistingObjects', CoreObjectStates.objectIdsNeedingMetadata(states, retryLimit))
    gatherUnknown('PlaylistItems', playlistTracks(store))
    gatherUnknown('TagItems', taggedObjects(store))
    gatherUnknown('Recents', recentObjects(store))

    const all = [...ids]
    // 2500 ids make batches of 1000, 1000 and 500; without ids nothing is emitted.
    for (let start = 0; start < all.length; start += batchSize) {
      const batch = idBatchOf(all.slice(start, start + batchSize))
      unawaited(context.emit(fetchObjectsEvent, batch), 'having metadata fetched')
    }
  },
)

const playlistTracks = (store: Store): string[] =>
  store
    .box(PlaylistData)
    .getAll()
    .flatMap(({ items }) => items.map(({ trackId }) => trackId))

/** Performances come with their tracks. */
const isFetched = (type: string): boolean => isMetadataType(type) && type !== 'performance'

const taggedObjects = (store: Store): string[] =>
  store
    .box(TagData)
    .getAll()
    .flatMap(({ items }) => items.filter(({ objectType }) => isFetched(objectType)))
    .map(({ objectId }) => objectId)

const recentObjects = (store: Store): string[] =>
  store
    .box(RecentData)
    .getAll()
    .flatMap(({ recent }) => {
      // An entry that can't be parsed gives four undefined ids, which the filter below drops, so
      // it doesn't stop the search.
      const { album, track, artist, composition } = Recent.safeParse(recent).data ?? {}
      return [album?.albumId, track?.trackId, artist?.artistId, composition?.compositionId]
    })
    .filter(id => id !== undefined)

/** For the task runner: fetches the metadata of a batch of objects, and stores it as it comes. */
export const fetchObjects = threadFunction(
  import.meta.url,
  'fetchObjects',
  async (context: TaskContext, batch: IdBatch): Promise<void> => {
    const { connectivity, logger } = context
    const objectIds = idsOf(batch)
    logger.info(`downloading metadata for ${objectIds.length} objects`)
    const objects = new FetchedObjects(context, objectIds)
    // Ends the request with an error. A plain value would make `takeUntil` complete the stream,
    // and a batch that was cut short would pass for a finished one. A subject that has failed also
    // passes its error to later subscribers, so a limit reached during the wait for the settings
    // still counts.
    const timeUp = new Subject<void>()
    const timer = clock.after(fetchLimit, () =>
      timeUp.error(new TimeoutError(`Fetching metadata took longer than ${fetchLimit / 1000} s`)),
    )
    try {
      // The preferences are read where the task was enqueued: `MetadataFetcher` answers this
      // command.
      const browseSettings = await context.waitForCommand('getBrowserSettings')
      const request = HttpContent.fromJson({ objectIds, browseSettings })
      const parts = connectivity.pages.post('/metadata', request).pipe(takeUntil(timeUp))
      const taken = parts.forEach(part => {
        objects.take(part)
      })
      // Stores the last group, which is smaller than a full one, and does so after a failure too.
      // If the stream breaks after 250 usable parts, 200 are stored already and the other 50 are
      // stored here before the error goes on.
      await taken.finally(() => objects.store())
    } catch (error) {
      logger.warning(`Error fetching metadata objects: ${error}`)
      // The task has to fail, so that its error policy can arrange another try.
      throw error
    } finally {
      timer.cancel()
    }
    logger.info(
      `Downloaded ${objects.count} objects successfully. ${objectIds.length - objects.count} objects failed to download`,
    )
  },
)

/** Whether the phone can't read what the server says now, but can read what it has. */
function isWorse(type: string, sent: JsonObject | undefined, stored: JsonObject | undefined): boolean {
  // Without both sides there is nothing to compare. A denial, which sends nothing, is never worse
  // here; `#put` decides about it by what is known to exist.
  if (!sent || !stored || !isMetadataType(type)) return false
  return !readMetadata(type, sent) && readMetadata(type, stored) !== undefined
}

const storedTogether = 100
const loggedEvery = 1000

interface FetchedObject {
  readonly objectId: string
  readonly objectType: string
  /** None: the server doesn't know the object. */
  readonly metadata: JsonObject | undefined
}

/** Stores metadata while more of it is coming. */
class FetchedObjects {
  count = 0
  #missing = 0
  #waiting: FetchedObject[] = []
  readonly #requested: ReadonlySet<string>
  readonly #logger: TaskContext['logger']
  readonly #writer: LibraryWriter
  /**
   * One time for the whole batch, so that everything denied in it falls due again together.
   */
  readonly #now = new Date(clock.now())

  constructor(context: TaskContext, requested: readonly string[]) {
    const { store, logger } = context
    this.#requested = new Set(requested)
    this.#logger = logger
    this.#writer = new LibraryWriter(store, { logger, events: new SyncEventSender(context) })
  }

  /**
   * A fragment that can't be used costs only itself and a warning, or nothing at all if it has no
   * type. A failure part throws instead, which ends the stream and the task.
   */
  take(part: ResponseFragment): void {
    const { type, id: objectId } = part
    if (part.isFailure) throw new Error('The server has no metadata now')
    if (type === undefined) return
    // `object.album` gives the family `object` and the type `album`; a type without a dot gives an
    // empty `objectType`.
    const [family, objectType = ''] = type.split('.')
    // What the server doesn't know may have any type.
    if (family !== 'object' || !(isFetched(objectType) || part.isEmpty)) {
      return this.#logger.warning(`Unexpected fragment type: ${type}`)
    }
    if (objectId === undefined) return this.#logger.warning('Fragment is missing the id header')
    if (!this.#requested.has(objectId)) return this.#logger.warning(`Nobody has asked for ${objectId}`)
    try {
      const metadata = part.isEmpty ? undefined : jsonObject.parse(part.jsonData)
      this.#waiting.push({ objectId, objectType, metadata })
    } catch (error) {
      // Nothing is queued for this object, so its state stays as it was and the next search can
      // name it again.
      return this.#logger.warning(`Unreadable metadata of ${objectId}: ${errorNameOf(error)}`)
    }
    if (this.#waiting.length >= storedTogether) this.store()
  }

  /** What has come and isn't stored yet. */
  store(): void {
    // The list is replaced before the write. If the write throws, the closing `store` of the task
    // doesn't try the same objects a second time.
    const objects = this.#waiting
    this.#waiting = []
    if (objects.length > 0) this.#writer.writeTogether(() => this.#put(objects))
    for (const { metadata } of objects) {
      this.count++
      if (!metadata) this.#missing++
      if (this.count % loggedEvery > 0) continue
      this.#logger.info(
        `Downloaded ${this.count} of ${this.#requested.size} items (${this.#missing} missing)`,
      )
    }
  }

  #put(objects: readonly FetchedObject[]): void {
    const { store, events } = this.#writer
    const box = store.box(CoreObjectState)
    const stored = box.query({ objectId: oneOf(objects.map(({ objectId }) => objectId)) }).find()
    const states = new Map(stored.map(state => [state.objectId, state]))
    const denied = objects.flatMap(({ objectId, metadata }) => (metadata ? [] : objectId))
    const known = knownToExist(denied, store)
    for (const { objectId, objectType, metadata } of objects) {
      const isNew = () => new CoreObjectState({ objectId, persist: true })
      // A new state goes into the map as well, so a second fragment for the same id in this group
      // changes the same state.
      const state = states.getOrInsertComputed(objectId, isNew)
      const isDenied = !metadata && known.has(objectId)
      // The old metadata stays in two cases: the server denies an object that is known to exist,
      // or it sends something unreadable in place of something readable. In other cases what came
      // is taken, and for a plain denial that is undefined, which clears the metadata.
      if (!isDenied && !isWorse(objectType, metadata, state.metadata)) state.metadata = metadata
      state.notFoundTimestamp = metadata ? undefined : this.#now
      // It may be out of date by now: like all that the server doesn't know, it is asked for again in some days.
      state.needsUpdate = isDenied
      // It has only the state to go by, so it must come after the metadata is set and before the
      // state is stored.
      CoreObjectStates.addTrackAlbumId(state)
      box.put(state)
      events.addObject('updatedObject', objectId, { objectType })
    }
  }
}
