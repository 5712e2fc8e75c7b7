import type { JsonObject } from '#common/json_records.ts'
import { sortedBy } from '#common/sorted_by.ts'
import type { Store } from '#platform/object_store/store.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import { TagData } from '#src/database/tag_data.ts'
import { StoredPlaylistFolders } from '#src/library/playlists/stored_playlist_folders.ts'
import { StoredPlaylists } from '#src/library/playlists/stored_playlists.ts'
import { deletedRecentIds } from '#src/library/recents/recent_deletion.ts'
import { StoredTags } from '#src/library/tags/stored_tags.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { MutationType } from '#src/records/edits/mutation_type.ts'
import { type RecentMutationObjectType, recentSearchId } from '#src/records/edits/recent_mutation_type.ts'
import { MarkerObjectType, type MarkerType } from '#src/records/markers.ts'
import { playlistFolderMutation, playlistMutation, tagMutation } from './collection_payloads.ts'
import { type MutationPayload, mutationPayloadToJson } from './mutation_payload.ts'

type Edit = PendingMutation
type Edits = readonly Edit[]

/** What some kinds of edits tell the server. */
interface Contribution {
  readonly of: (edit: Edit) => boolean
  /** The edits of one object that must be seen together to be told; otherwise each for itself. */
  readonly together?: boolean
  readonly tell: (edits: Edits, store: Store) => readonly MutationPayload[]
}

const kinds = (...types: MutationType[]) => {
  const wanted = new Set(types)
  return ({ mutationType }: Edit) => wanted.has(mutationType)
}

/** Every edit gives a record of its own. */
const each = (of: Contribution['of'], tell: (edit: Edit) => MutationPayload): Contribution => ({
  of,
  tell: ([edit]) => [tell(edit!)],
})

/** All edits of an object give one record. */
const folded = (
  of: Contribution['of'],
  tell: (edits: Edits, store: Store) => MutationPayload,
): Contribution => ({ of, together: true, tell: (edits, store) => [tell(edits, store)] })

const markers = new Map<MutationType, [MarkerType, 'addMarker' | 'removeMarker']>([
  ['addToLibrary', ['library', 'addMarker']],
  ['removeFromLibrary', ['library', 'removeMarker']],
  ['favorite', ['favorite', 'addMarker']],
  ['unFavorite', ['favorite', 'removeMarker']],
  ['ban', ['banned', 'addMarker']],
  ['unBan', ['banned', 'removeMarker']],
])

function markerMutation({ mutationType, objectType, objectId, profileId, timestamp }: Edit): MutationPayload {
  const type = MarkerObjectType.safeParse(objectType)
  if (!type.success) throw new Error(`unsupported object type ${objectType}`)
  const [marker, change] = markers.get(mutationType)!
  return { timestamp, objectType: type.data, objectId, marker, profileId, mutationType: change }
}

/** The last word on each storage folder. They all have the same, empty object id. */
function folderMutations(edits: Edits): MutationPayload[] {
  const folders = Map.groupBy(edits, edit => JSON.stringify([edit.dbContentLocation, edit.profileId]))
  return [...folders.values()].flatMap(ofFolder => {
    const last = (...types: MutationType[]) => ofFolder.findLast(kinds(...types))
    const favorite = last('favoriteFolder', 'unFavoriteFolder')
    const ban = last('banFolder', 'unBanFolder')
    const { profileId, contentLocation } = ofFolder[0]!
    const folder = { profileId, contentLocation: contentLocation! }
    const payloads: MutationPayload[] = []
    if (favorite) {
      const isFavorite = favorite.mutationType === 'favoriteFolder'
      payloads.push({ ...folder, timestamp: favorite.timestamp, isFavorite, mutationType: 'favoriteFolder' })
    }
    if (ban) {
      const isBanned = ban.mutationType === 'banFolder'
      payloads.push({ ...folder, timestamp: ban.timestamp, isBanned, mutationType: 'banFolder' })
    }
    return payloads
  })
}

function recentMutation({ timestamp, profileId, type, objectType, objectId, text }: Edit): MutationPayload {
  return {
    mutationType: 'recent',
    timestamp,
    profileId,
    type: type!,
    objectType: objectType as RecentMutationObjectType,
    objectId: objectId === recentSearchId ? undefined : objectId,
    text,
  }
}

function deletions(edit: Edit, store: Store): MutationPayload[] {
  const { timestamp, profileId } = edit
  const recentIds = deletedRecentIds(edit, store)
  if (recentIds.length === 0) throw new Error('the phone knows of none')
  return recentIds.map(recentId => ({ mutationType: 'deleteRecent', timestamp, recentId, profileId }))
}

const isRecent = kinds('recent', 'deleteRecent')

/** In the order in which the edits of one object are told. */
const contributions: readonly Contribution[] = [
  each(({ mutationType }) => markers.has(mutationType), markerMutation),
  each(kinds('updateRating'), ({ objectId, profileId, rating, timestamp }) => ({
    mutationType: 'albumRating',
    timestamp,
    albumId: objectId,
    profileId,
    rating,
  })),
  folded(
    kinds(
      'createPlaylist',
      'deletePlaylist',
      'changePlaylistName',
      'changePlaylistProfileId',
      'changePlaylistParent',
      'updatePlaylistItems',
    ),
    playlistMutation,
  ),
  folded(
    kinds(
      'createPlaylistFolder',
      'deletePlaylistFolder',
      'changePlaylistFolderName',
      'changePlaylistFolderParent',
    ),
    playlistFolderMutation,
  ),
  {
    of: kinds('favoriteFolder', 'unFavoriteFolder', 'banFolder', 'unBanFolder'),
    together: true,
    tell: folderMutations,
  },
  folded(
    kinds('createTag', 'deleteTag', 'changeTagName', 'changeTagProfileId', 'updateTagItems'),
    tagMutation,
  ),
  each(edit => isRecent(edit) && (edit.type === 'play' || edit.type === 'radio'), recentMutation),
  {
    of: edit => isRecent(edit) && edit.type === 'search',
    tell: ([edit], store) =>
      edit!.mutationType === 'recent' ? [recentMutation(edit!)] : deletions(edit!, store),
  },
  each(kinds('playHistory'), ({ objectId, playedSeconds, playedHow, ...play }) => ({
    ...play,
    mutationType: 'playHistory',
    trackId: objectId,
    playedSeconds: playedSeconds!,
    playedHow: playedHow!,
  })),
  each(kinds('downloadCompleted', 'downloadRemoved'), edit => {
    const { mutationType, timestamp, profileId, item, removalReason } = edit
    const download = { timestamp, profileId, item, downloadMode: edit.downloadMode! }
    if (mutationType === 'downloadRemoved') return { ...download, mutationType, removalReason }
    const { downloadQuality, downloadSizeBytes } = edit
    return {
      ...download,
      mutationType: 'downloadCompleted',
      downloadQuality: downloadQuality!,
      downloadSizeBytes: downloadSizeBytes!,
    }
  }),
  each(kinds('addListenLaterItem', 'removeListenLaterItem'), edit => {
    const { timestamp, profileId, objectId, objectType, mutationType } = edit
    const change = mutationType as 'addListenLaterItem' | 'removeListenLaterItem'
    return { timestamp, profileId, objectId, objectType, mutationType: change }
  }),
]

export interface SyncMutations {
  /** The value "mutations" of a synchronisation's request. */
  readonly payloads: readonly JsonObject[]
  /** What they stand for: to be removed, and nothing else, once the server has taken them. */
  readonly sent: readonly PendingMutation[]
  /** What can't be told now, such as a change of something that isn't stored. See `removeOrphanedMutations`. */
  readonly unsendable: readonly PendingMutation[]
}

/**
 * Puts stored edits, oldest first, into words for the server: object by object, as each was first edited, and deletions of
 * folders last. One that can't be told holds up no other.
 */
export function getSyncMutationsPayload(pendingMutations: Edits, store: Store): SyncMutations {
  const payloads: JsonObject[] = []
  const unsendable = new Set<Edit>()
  const tell = (edits: Edits, contribution: Contribution) => {
    try {
      payloads.push(...contribution.tell(edits, store).map(mutationPayloadToJson))
    } catch (error) {
      for (const edit of edits) unsendable.add(edit)
      const { dbMutationType, objectId } = edits[0]!
      Loggers.syncManager.warning(`leaving out ${dbMutationType} of ${objectId || 'folders'}: ${error}`)
    }
  }
  for (const ofObject of Map.groupBy(pendingMutations, ({ objectId }) => objectId).values()) {
    for (const contribution of contributions) {
      const edits = ofObject.filter(contribution.of)
      if (edits.length === 0) continue
      if (contribution.together) tell(edits, contribution)
      else for (const edit of edits) tell([edit], contribution)
    }
  }
  return {
    // What lies in a folder goes with it, but for what has been moved out before.
    payloads: sortedBy(payloads, ({ mutationType }) => (mutationType === 'deletePlaylistFolder' ? 1 : 0)),
    sent: pendingMutations.filter(edit => !unsendable.has(edit)),
    unsendable: [...unsendable],
  }
}

const isStored: Record<string, (edit: Edit, store: Store) => boolean> = {
  playlist: ({ objectId }, store) => StoredPlaylists.get(objectId, store.box(PlaylistData)) !== undefined,
  playlistFolder: ({ objectId }, store) =>
    StoredPlaylistFolders.get(objectId, store.box(PlaylistFolderData)) !== undefined,
  tag: ({ objectId }, store) => StoredTags.get(objectId, store.box(TagData)) !== undefined,
  recent: (edit, store) => deletedRecentIds(edit, store).length > 0,
}

/**
 * Drops the edits of what is gone, out of those that could not be sent. To be called when all of the server's answer is
 * stored, which may have brought what was missing: gives whether some can be sent now.
 */
export function removeOrphanedMutations(unsendable: Edits, store: Store): boolean {
  const orphans = unsendable.filter(edit => isStored[edit.objectType]?.(edit, store) === false)
  store.box(PendingMutation).removeMany(orphans.map(({ id }) => id))
  const others = unsendable.filter(edit => !orphans.includes(edit))
  return getSyncMutationsPayload(others, store).sent.length > 0
}
