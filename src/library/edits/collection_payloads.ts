import { uniqueBy } from '#common/unique_by.ts'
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
import { mayBeTold } from './told_edits.ts'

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

const markOf = (item: CollectionItem) =>
  'trackId' in item ? (item.playlistItemId ?? item.trackId) : `${item.objectType} ${item.objectId}`

/** What the server has heard of and is to be gone again. */
function takenBack(told: readonly PendingMutation[], known: readonly CollectionItem[]): CollectionItem[] {
  const knownMarks = new Set(known.map(markOf))
  const listed = uniqueBy(
    told.flatMap(({ items }) => items ?? []),
    markOf,
  )
  return listed.map(withoutLocalId).filter(item => !knownMarks.has(markOf(item)))
}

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
    // Their answer was lost, so what they have changed may have to be changed back. Of the others nobody has heard: what
    // was changed back there may be what somebody else has made of it.
    const told = edits.filter(edit => mayBeTold(edit, store))
    const isNews = (field: 'name' | 'newProfileId', value: string | undefined, before: string | undefined) =>
      value !== undefined && (value !== before || Newest.value(told, field) !== undefined)
    // Others may have changed what is stored since the first edit was made.
    const { itemsBefore } = edits.find(({ items }) => items !== undefined) ?? {}
    const oldItems = itemsBefore?.map(withoutLocalId) ?? stored.items ?? []
    return record('edit', edits.at(-1)!.timestamp, {
      modificationTime: stored.modificationTime,
      name: isNews('name', name, stored.name) ? { oldName: stored.name, newName: name } : undefined,
      profileId: isNews('newProfileId', newProfileId, stored.profileId)
        ? { oldProfileId: stored.profileId, newProfileId }
        : undefined,
      items: newItems && {
        oldItems: [...oldItems, ...takenBack(told, [...oldItems, ...newItems])],
        newItems,
      },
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
