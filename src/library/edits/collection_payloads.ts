import type { Store } from '#platform/object_store/store.ts'
import type { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import { TagData } from '#src/database/tag_data.ts'
import { StoredPlaylistFolders } from '#src/library/playlists/stored_playlist_folders.ts'
import { StoredPlaylists } from '#src/library/playlists/stored_playlists.ts'
import type { PlaylistItem, TagItem } from '#src/library/records/collection_items.ts'
import { StoredTags } from '#src/library/tags/stored_tags.ts'
import type { MutationPayload } from './mutation_payload.ts'
import type { MutationType } from './mutation_type.ts'
import { Newest } from './newest.ts'

// All edits of one playlist, playlist folder or tag become one record: its deletion, its creation as it is by now, or
// what has changed of it.

type Edits = readonly PendingMutation[]

const firstOf = (edits: Edits, type: MutationType) => edits.find(({ mutationType }) => mutationType === type)

/** The server refuses an edit that doesn't say what it was made of. */
function modificationTimeOf({
  modificationTime,
  name,
}: {
  modificationTime: string | undefined
  name: string
}) {
  if (modificationTime === undefined) throw new Error(`${name} has no modification time`)
  return modificationTime
}

const renamed = (oldName: string, newName: string | undefined) =>
  newName === undefined || newName === oldName ? undefined : { oldName, newName }

const givenAway = (oldProfileId: string | undefined, newProfileId: string | undefined) =>
  newProfileId === undefined || newProfileId === oldProfileId ? undefined : { oldProfileId, newProfileId }

/** The phone numbers the entries that it adds for itself. */
const withoutLocalIds = (items: readonly PlaylistItem[]): PlaylistItem[] =>
  items.map(item =>
    item.playlistItemId?.startsWith('local:') ? { ...item, playlistItemId: undefined } : item,
  )

export function playlistMutation(edits: Edits, store: Store): MutationPayload {
  const deletion = firstOf(edits, 'deletePlaylist')
  if (deletion) {
    const { objectId, timestamp } = deletion
    return { mutationType: 'deletePlaylist', playlistId: objectId, timestamp }
  }
  const name = Newest.value(edits, 'name')
  const newProfileId = Newest.value(edits, 'newProfileId')
  const items = Newest.items<PlaylistItem>(edits)
  const newItems = items && withoutLocalIds(items)
  const move = Newest.ofType(edits, 'changePlaylistParent')
  const creation = firstOf(edits, 'createPlaylist')
  if (creation) {
    return {
      mutationType: 'createPlaylist',
      playlistId: creation.objectId,
      timestamp: creation.timestamp,
      name: name ?? '',
      items: newItems ?? [],
      profileId: newProfileId ?? creation.profileId,
      parentId: (move ?? creation).parentId,
      focusFilterBlob: Newest.value(edits, 'focusFilterBlob'),
    }
  }
  const stored = StoredPlaylists.fromPlaylistId(edits[0]!.objectId, store.box(PlaylistData))
  return {
    mutationType: 'editPlaylist',
    modificationTime: modificationTimeOf(stored),
    playlistId: stored.playlistId,
    timestamp: edits.at(-1)!.timestamp,
    name: renamed(stored.name, name),
    profileId: givenAway(stored.profileId, newProfileId),
    items: newItems && { oldItems: stored.items, newItems },
    parentId: move && { oldParentId: stored.parentId, newParentId: move.parentId },
  }
}

export function playlistFolderMutation(edits: Edits, store: Store): MutationPayload {
  const deletion = firstOf(edits, 'deletePlaylistFolder')
  if (deletion) {
    const { objectId, timestamp } = deletion
    return { mutationType: 'deletePlaylistFolder', playlistFolderId: objectId, timestamp }
  }
  const name = Newest.value(edits, 'name')
  const move = Newest.ofType(edits, 'changePlaylistFolderParent')
  const creation = firstOf(edits, 'createPlaylistFolder')
  if (creation) {
    return {
      mutationType: 'createPlaylistFolder',
      playlistFolderId: creation.objectId,
      timestamp: creation.timestamp,
      name: name ?? '',
      parentId: (move ?? creation).parentId,
    }
  }
  const folders = store.box(PlaylistFolderData)
  const stored = StoredPlaylistFolders.fromPlaylistFolderId(edits[0]!.objectId, folders)
  return {
    mutationType: 'editPlaylistFolder',
    modificationTime: modificationTimeOf(stored),
    playlistFolderId: stored.playlistFolderId,
    timestamp: edits.at(-1)!.timestamp,
    name: renamed(stored.name, name),
    parentId: move && { oldParentId: stored.parentId, newParentId: move.parentId },
  }
}

export function tagMutation(edits: Edits, store: Store): MutationPayload {
  const deletion = firstOf(edits, 'deleteTag')
  if (deletion) {
    const { objectId, timestamp } = deletion
    return { mutationType: 'deleteTag', tagId: objectId, timestamp }
  }
  const name = Newest.value(edits, 'name')
  const newProfileId = Newest.value(edits, 'newProfileId')
  const newItems = Newest.items<TagItem>(edits)
  const creation = firstOf(edits, 'createTag')
  if (creation) {
    return {
      mutationType: 'createTag',
      tagId: creation.objectId,
      timestamp: creation.timestamp,
      name: name ?? '',
      items: newItems ?? [],
      profileId: newProfileId ?? creation.profileId,
    }
  }
  const stored = StoredTags.fromTagId(edits[0]!.objectId, store.box(TagData))
  return {
    mutationType: 'editTag',
    modificationTime: modificationTimeOf(stored),
    tagId: stored.tagId,
    timestamp: edits.at(-1)!.timestamp,
    name: renamed(stored.name, name),
    profileId: givenAway(stored.profileId, newProfileId),
    items: newItems && { oldItems: stored.items, newItems },
  }
}
