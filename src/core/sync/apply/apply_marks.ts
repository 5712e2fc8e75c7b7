/*
 * Stores the markers and album ratings of a synchronisation answer. A marker becomes a row in the
 * box that `kinds` gives for it, and the CoreObjectState of its object is set to persist in the
 * same transaction. MarkedStates reads the states for a whole slice with one query, and decides
 * for removals whether there is anything to do. Events are queued beside the writes, so the
 * LibraryWriter sends them only after the slice is stored.
 */
import { oneOf } from '#platform/object_store/conditions.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { AlbumRating, BannedItem, Favorite, LibraryItem } from '#src/database/marks.ts'
import { countOf, type Marker, type Section } from '../sync_response.ts'
import type { LibraryWriter } from './library_writer.ts'

const kinds = {
  banned: { entity: BannedItem, added: 'ban', removed: 'unBan' },
  favorite: { entity: Favorite, added: 'addFavorite', removed: 'removeFavorite' },
  library: { entity: LibraryItem, added: 'addToLibrary', removed: 'removeFromLibrary' },
} as const

/** More are not logged one by one. */
const mostLogged = 50

export async function applyMarkers(
  writer: LibraryWriter,
  markers: Section<'markers'> | undefined,
): Promise<void> {
  const { events, logger } = writer
  // Sent before the section is looked at, so it goes out even when the answer has no markers.
  events.add('syncMarkers')
  events.send()
  if (!markers) return logger.info('no markers to handle')
  const { added, removed } = markers
  logger.info(`handling markers: ${added.length} added, ${removed.length} removed`)
  // The limit itself is already too many: a count of 49 is logged line by line, 50 is not.
  if (countOf(markers) >= mostLogged) {
    logger.info('    too many markers, not logging them individually')
  } else {
    for (const marker of added) logger.info(lineOf(marker, 'added'))
    for (const marker of removed) logger.info(lineOf(marker, 'removed'))
  }
  // Additions go first, so an object first marked in this very answer has a state by the time a
  // removal looks for it. If both name the same marker, the removal wins.
  await writer.writeSlices(added, slice => addMarkers(writer, slice))
  await writer.writeSlices(removed, slice => removeMarkers(writer, slice))
}

/** Every marked object has a state, by which its metadata will be fetched. */
function addMarkers({ store, events }: LibraryWriter, added: readonly Marker[]): void {
  const states = new MarkedStates(store, added)
  for (const { marker, objectType, objectId, profileId } of added) {
    const kind = kinds[marker]
    states.persist(objectId)
    store.box(kind.entity).put(new kind.entity({ objectId, profileId }))
    events.addObject(kind.added, objectId, { profileId, objectType })
  }
}

/** An object without a state was never marked here. */
function removeMarkers({ store, events }: LibraryWriter, removed: readonly Marker[]): void {
  const states = new MarkedStates(store, removed)
  for (const { marker, objectType, objectId, profileId } of removed) {
    // Skips the event along with the removal.
    if (!states.has(objectId)) continue
    const kind = kinds[marker]
    // Built only for its key, by which the stored row is found; it is never put.
    const { key } = new kind.entity({ objectId, profileId })
    store.box(kind.entity).query({ key }).remove()
    states.persist(objectId)
    events.addObject(kind.removed, objectId, { profileId, objectType })
  }
}

/** The states of some objects, read together. */
class MarkedStates {
  readonly #box: ReturnType<typeof boxOf>
  readonly #states: Map<string, CoreObjectState>

  constructor(store: LibraryWriter['store'], markers: readonly Marker[]) {
    this.#box = boxOf(store)
    // An object may carry several markers in one slice; its id is asked for once.
    const ids = new Set(markers.map(({ objectId }) => objectId))
    const stored = this.#box.query({ objectId: oneOf([...ids]) }).find()
    this.#states = new Map(stored.map(state => [state.objectId, state]))
  }

  has(objectId: string): boolean {
    return this.#states.has(objectId)
  }

  persist(objectId: string): void {
    // A new state goes into the map too. With a favorite and a library marker on the same object,
    // the second finds the state of the first with persist set, and returns without another write.
    const state = this.#states.getOrInsertComputed(objectId, () => new CoreObjectState({ objectId }))
    if (state.persist) return
    state.persist = true
    this.#box.put(state)
  }
}

const boxOf = (store: LibraryWriter['store']) => store.box(CoreObjectState)

function lineOf({ marker, objectType, objectId, profileId }: Marker, change: 'added' | 'removed'): string {
  // The two wordings differ: an added marker reads "MarkerObjectType.album", a removed one just
  // "album". A marker without a profile is logged with null.
  const object = change === 'added' ? `MarkerObjectType.${objectType}` : objectType
  return `    ${change} MarkerType.${marker} marker on ${object} ${objectId} [for profile ${profileId ?? null}]`
}

export async function applyAlbumRatings(
  writer: LibraryWriter,
  ratings: Section<'albumRatings'> | undefined,
): Promise<void> {
  const { events, logger, store } = writer
  if (!ratings) return logger.info('no album ratings to handle')
  logger.info(`handling albumRatings: ${ratings.updated.length} updated`)
  // Only the updated list is read. The album's id becomes the objectId, both in the row and in the
  // event.
  await writer.write(ratings.updated, ({ albumId: objectId, profileId, rating }) => {
    store.box(AlbumRating).put(new AlbumRating({ objectId, profileId, rating }))
    events.add('updateRating', { profileId, objectId, objectType: 'album', rating })
  })
}
