import { toJson } from '#common/json_records.ts'
import { oneOf } from '#platform/object_store/conditions.ts'
import type { EntityClass } from '#platform/object_store/model.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { ListenLaterItem } from '#src/database/listen_later_item.ts'
import { LocationData } from '#src/database/location_data.ts'
import { AlbumRating, BannedItem, Favorite, LibraryItem } from '#src/database/marks.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import { Profile } from '#src/database/profile.ts'
import { RecentData } from '#src/database/recent_data.ts'
import { removeAllInBatches } from '#src/database/remove_all_in_batches.ts'
import { TagData } from '#src/database/tag_data.ts'
import { Token } from '#src/database/tokens.ts'
import { StoredListenLater } from '#src/library/listen_later/stored_listen_later.ts'
import { StoredProfiles } from '#src/library/objects/stored_profiles.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { Recent } from '#src/server_answers/recent.ts'
import { logFineChunkedIds } from '../log_fine_chunked_ids.ts'
import { StoredToken } from '../stored_token.ts'
import { countOf, type Section, type SyncResponse } from '../sync_response.ts'
import { applyPlaylistFolders, applyPlaylists, applyTags, FolderIds } from './apply_collections.ts'
import { applyAlbumRatings, applyMarkers } from './apply_marks.ts'
import type { LibraryWriter } from './library_writer.ts'

/**
 * Stores an answer, section by section. The token comes last: if anything fails before, the server will tell all of it
 * again, and storing it a second time does no harm. Gives whether there is more to ask for. For one thread at a time.
 */
export async function processSync(
  writer: LibraryWriter,
  response: SyncResponse,
  /** With which it was asked for; without one, the answer has the whole library. */
  knownToken: string | undefined,
): Promise<boolean> {
  const { events, logger, store } = writer
  const { token, reset } = response
  logger.info(
    `received sync response:\n    sync.token = ${token ?? null}\n    syncResponse.reset = ${reset ?? null}\n  `,
  )
  logger.info('opening transaction')
  // Another thread has stored an answer meanwhile, which may be newer. What there is beside it comes by its token.
  if (StoredToken.get(Token, store) !== knownToken) return true
  if (reset) removeLibrary(writer, response)
  // A reset that was cut off may have removed the token and left other things.
  else if (knownToken === undefined && removeAll(store, typesIn(response)) > 0) events.add('libraryReset')

  await applyProfiles(writer, response.profiles)
  await applyMetadataObjects(writer, response.metadataObjects)
  await applyMarkers(writer, response.markers)
  await applyListenLaterItems(writer, response.listenLaterItems)
  await applyTags(writer, response.tags)
  const touched = new FolderIds()
  try {
    await applyPlaylists(writer, response.playlists, touched)
    await applyPlaylistFolders(writer, response.playlistFolders, touched)
  } finally {
    // Also of what is stored before a failure: the next time it is no news.
    if (touched.ids.size > 0) events.add('updatePlaylistFoldersCache', [...touched.ids])
    events.send()
  }
  await applyAlbumRatings(writer, response.albumRatings)
  await applyRecents(writer, response.recents)
  await applyLocations(writer, response.locations)
  events.send()

  // Whoever has removed the token meanwhile wants everything anew.
  const isWantedAnew = StoredToken.get(Token, store) !== (reset ? undefined : knownToken)
  if (token !== undefined && !isWantedAnew) {
    logger.info(`updating token to ${token}`)
    Loggers.dbOperation.info(`Sync - updating sync token ${token}`)
    StoredToken.update(Token, store, token)
  }
  logger.info('transaction completed successfully')
  return isWantedAnew || response.isPartial
}

const synchronised: readonly EntityClass<object>[] = [
  CoreObjectState,
  Profile,
  TagData,
  PlaylistData,
  PlaylistFolderData,
  RecentData,
  Favorite,
  LibraryItem,
  BannedItem,
  AlbumRating,
]

/** What a whole library replaces. Some of it stays until the server tells it anew. */
const typesIn = ({ listenLaterItems, locations }: SyncResponse): readonly EntityClass<object>[] => [
  ...synchronised,
  ...(listenLaterItems ? [ListenLaterItem] : []),
  ...(locations ? [LocationData] : []),
]

/** Gives how many there were. */
function removeAll(store: LibraryWriter['store'], types: readonly EntityClass<object>[]): number {
  const removed = types.flatMap(type => removeAllInBatches(store.box(type)))
  return removed.reduce((sum, count) => sum + count, 0)
}

/** Edits that the server hasn't heard of stay: what they are about may come back with the rest of the answer. */
function removeLibrary({ events, logger, store }: LibraryWriter, response: SyncResponse): void {
  logger.info('reset=true - removing all data')
  const counted = {
    recents: RecentData,
    pendingMutations: PendingMutation,
    profiles: Profile,
    playlists: PlaylistData,
    favorites: Favorite,
    library: LibraryItem,
  }
  const counts = Object.entries(counted).map(([name, type]) => `${name}=${store.box<object>(type).count()}`)
  logger.fine(`reset=true wipe counts before removal: ${counts.join(', ')}`)
  store.box(Token).removeAll()
  removeAll(store, typesIn(response))
  events.add('libraryReset')
  events.send()
}

async function applyProfiles(
  writer: LibraryWriter,
  profiles: Section<'profiles'> | undefined,
): Promise<void> {
  const { logger, store } = writer
  if (!profiles) return logger.info('no profiles to handle')
  const { added, updated, removed } = profiles
  logger.info(
    `handling profiles: ${added.length} added, ${updated.length} updated, ${removed.length} removed`,
  )
  const box = store.box(Profile)
  await writer.write([...added, ...updated], profile => StoredProfiles.updatedProfile(profile, box))
  await writer.write(removed, profileId => StoredProfiles.removeProfile(profileId, box))
}

/** Those that the phone doesn't know are fetched when it needs them. */
async function applyMetadataObjects(
  writer: LibraryWriter,
  objects: Section<'metadataObjects'> | undefined,
): Promise<void> {
  const { logger, store } = writer
  if (!objects) return logger.info('no metadata objects to handle')
  logger.info(`${objects.updated.length} objects need update`)
  const box = store.box(CoreObjectState)
  await writer.writeSlices(objects.updated, slice => {
    const objectId = oneOf(slice.map(object => object.objectId))
    for (const state of box.query({ objectId, needsUpdate: false }).find()) {
      state.needsUpdate = true
      box.put(state)
    }
  })
}

async function applyListenLaterItems(
  writer: LibraryWriter,
  { added, updated, removed }: Section<'listenLaterItems'> = { added: [], updated: [], removed: [] },
): Promise<void> {
  const { events, logger, store } = writer
  events.add('syncListenLater')
  logger.info(
    `handling listen later items: ${added.length} added, ${updated.length} updated, ${removed.length} removed`,
  )
  const box = store.box(ListenLaterItem)
  await writer.write([...added, ...updated], item => {
    if (StoredListenLater.get(item, box)) StoredListenLater.updateListenLaterItem(item, box)
    else box.put(item)
    events.add('updateListenLaterItem', item)
  })
  await writer.write(removed, entry => {
    events.add('removeListenLaterItem', entry)
    const stored = StoredListenLater.get(entry, box)
    if (!stored) return
    logger.info(`Sync - Removing listen later object; item: ${JSON.stringify(entry)}`)
    box.remove(stored.id)
  })
}

async function applyRecents(writer: LibraryWriter, recents: Section<'recents'> | undefined): Promise<void> {
  const { events, logger, store } = writer
  if (!recents) return logger.info('no recents to handle')
  const { added, removed } = recents
  logger.info(`handling recents: ${added.length} added, ${removed.length} removed`)
  const addedIds = added.map(({ recentId }) => recentId)
  if (added.length > 0) logFineChunkedIds('_handleRecents adding recentIds', addedIds)
  if (removed.length > 0) logFineChunkedIds('_handleRecents removing recentIds', removed)
  const box = store.box(RecentData)
  await writer.write(removed, recentId => RecentData.removeRecent(recentId, box))
  await writer.write(added, recent => box.put(RecentData.fromRecent(toJson(Recent, recent))))
  if (countOf(recents) > 0) events.add('recentsChanged')
}

async function applyLocations(
  writer: LibraryWriter,
  locations: Section<'locations'> | undefined,
): Promise<void> {
  const { events, logger } = writer
  if (!locations || countOf(locations) === 0) return logger.info('no locations to handle')
  const { added, updated, removed } = locations
  logger.info(
    `handling locations: ${added.length} added, ${removed.length} removed, ${updated.length} updated`,
  )
  const known = [...added, ...updated].map(
    ({ locationId, name, isAvailable }) => new LocationData({ locationId, name, isAvailable }),
  )
  await writer.put(LocationData, known)
  await writer.write(removed, locationId => {
    writer.store.box(LocationData).query({ locationId }).remove()
  })
  events.add('locationsChanged')
}
