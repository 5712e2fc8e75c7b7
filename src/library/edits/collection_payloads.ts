import type { Store } from '#platform/object_store/store.ts'
import type { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import { TagData } from '#src/database/tag_data.ts'
import { StoredPlaylistFolders } from '#src/library/playlists/stored_playlist_folders.ts'
import { StoredPlaylists } from '#src/library/playlists/stored_playlists.ts'
import { StoredTags } from '#src/library/tags/stored_tags.ts'
import type { CollectionItem } from '#src/records/collection_items.ts'
import type { MutationPayload } from './mutation_payload.ts'
import { Newest } from './newest.ts'

interface Collection {
  readonly name: string
  readonly modificationTime: string | undefined
  readonly profileId?: string | undefined
  readonly parentId?: string | undefined
  readonly items?: readonly CollectionItem[]
}

/** The phone numbers the entries that it adds for itself. */
const withoutLocalId = (item: CollectionItem): CollectionItem =>
  'playlistItemId' in item && item.playlistItemId?.startsWith('local:')
    ? { ...item, playlistItemId: undefined }
    : item

/**
 * All edits of one playlist, playlist folder or tag become one record: its deletion, its creation as it is by now, or what
 * has changed of it. Each kind has only some of these parts, and its record takes no others.
 */
const toldAs =
  (
    kind: 'Playlist' | 'PlaylistFolder' | 'Tag',
    idKey: 'playlistId' | 'playlistFolderId' | 'tagId',
    findStored: (id: string, store: Store) => Collection,
  ) =>
  (edits: readonly PendingMutation[], store: Store): MutationPayload => {
    const { objectId } = edits[0]!
    const record = (change: 'create' | 'delete' | 'edit', timestamp: string, parts: object = {}) =>
      ({ mutationType: `${change}${kind}`, [idKey]: objectId, timestamp, ...parts }) as MutationPayload

    const deletion = edits.find(({ mutationType }) => mutationType === `delete${kind}`)
    if (deletion) return record('delete', deletion.timestamp)

    const name = Newest.value(edits, 'name')
    const newProfileId = Newest.value(edits, 'newProfileId')
    const newItems = Newest.items(edits)?.map(withoutLocalId)
    // Others may have changed what is stored since the first of them was made.
    const { itemsBefore } = edits.find(({ items }) => items !== undefined) ?? {}
    const move = edits.findLast(({ mutationType }) => mutationType === `change${kind}Parent`)
    const creation = edits.find(({ mutationType }) => mutationType === `create${kind}`)
    if (creation) {
      return record('create', creation.timestamp, {
        name,
        items: newItems ?? [],
        profileId: newProfileId ?? creation.profileId,
        parentId: (move ?? creation).parentId,
        focusFilterBlob: Newest.value(edits, 'focusFilterBlob'),
      })
    }

    const stored = findStored(objectId, store)
    const isRenamed = name !== undefined && name !== stored.name
    const isGivenAway = newProfileId !== undefined && newProfileId !== stored.profileId
    return record('edit', edits.at(-1)!.timestamp, {
      modificationTime: stored.modificationTime,
      name: isRenamed ? { oldName: stored.name, newName: name } : undefined,
      profileId: isGivenAway ? { oldProfileId: stored.profileId, newProfileId } : undefined,
      items: newItems && { oldItems: itemsBefore?.map(withoutLocalId) ?? stored.items, newItems },
      parentId: move && { oldParentId: stored.parentId, newParentId: move.parentId },
    })
  }

export const playlistMutation = toldAs('Playlist', 'playlistId', (id, store) =>
  StoredPlaylists.fromPlaylistId(id, store.box(PlaylistData)),
)

export const playlistFolderMutation = toldAs('PlaylistFolder', 'playlistFolderId', (id, store) =>
  StoredPlaylistFolders.fromPlaylistFolderId(id, store.box(PlaylistFolderData)),
)

export const tagMutation = toldAs('Tag', 'tagId', (id, store) => StoredTags.fromTagId(id, store.box(TagData)))
