/*
 * Defines the shape of every record that can be sent about an edit, and turns such records into
 * JSON. Each schema has its own value or values of `mutationType`, by which the union at the end
 * picks the one to apply. Creations carry the complete state, deletions just an id and a time, and
 * edits hold pairs of old and new values in which a missing part means that it hasn't changed.
 */
import * as z from 'zod'
import { orNone, toJson } from '#common/json_records.ts'
import { PlaylistItem, TagItem } from '#src/records/collection_items.ts'
import { RecentMutationObjectType, RecentMutationType } from '#src/records/edits/recent_mutation_type.ts'
import { FolderContentLocation } from '#src/records/folder_content_location.ts'
import { MarkerObjectType, MarkerType } from '#src/records/markers.ts'
import { SyncMetadataObject } from '#src/records/sync_metadata_object.ts'

// What a synchronisation tells the server about the edits made on the phone. `mutationType` says which record it is.

const text = z.string()
const number = z.number()

/**
 * Setting and taking away a mark share one shape: a `favorite` edit becomes `addMarker`, an
 * `unBan` becomes `removeMarker`.
 */
export const MarkerMutation = z.object({
  timestamp: text,
  objectType: MarkerObjectType,
  objectId: text,
  marker: MarkerType,
  profileId: text,
  mutationType: z.enum(['addMarker', 'removeMarker']),
})
export const AlbumRatingMutation = z.object({
  timestamp: text,
  albumId: text,
  profileId: text,
  rating: orNone(number),
  mutationType: z.literal('albumRating'),
})

/** Changed parts of something stored: what the phone knew of it, and what it shall be. */
export const NameMutation = z.object({ oldName: text, newName: text })
/**
 * The new profile is required, as this part is written only when an edit names one; the old one
 * may be unknown.
 */
export const ProfileMutation = z.object({ oldProfileId: orNone(text), newProfileId: text })
/**
 * Written after any move, even back to the same parent. A missing `newParentId` inside it
 * therefore differs from a missing part, which means no move.
 */
export const ParentIdMutation = z.object({ oldParentId: orNone(text), newParentId: orNone(text) })
/**
 * Whole lists, not differences. `oldItems` can exceed what is stored: if b was added to [a],
 * possibly told, and taken out again, it is [a, b] against [a], so that b goes at the server too.
 */
export const PlaylistItemsMutation = z.object({
  oldItems: z.array(PlaylistItem),
  newItems: z.array(PlaylistItem),
})
export const TagItemsMutation = z.object({ oldItems: z.array(TagItem), newItems: z.array(TagItem) })

/**
 * `items` is required, so a playlist that never got any is sent with an empty list. The time is
 * that of the creation, while the name and the parent are the latest.
 */
export const CreatePlaylistMutation = z.object({
  timestamp: text,
  playlistId: text,
  name: text,
  items: z.array(PlaylistItem),
  profileId: text,
  parentId: orNone(text),
  focusFilterBlob: orNone(text),
  mutationType: z.literal('createPlaylist'),
})
export const DeletePlaylistMutation = z.object({
  timestamp: text,
  playlistId: text,
  mutationType: z.literal('deletePlaylist'),
})
/**
 * `modificationTime` is required: a playlist stored without one can't be told of, and its edits
 * keep waiting. `timestamp` is that of the last edit.
 */
export const EditPlaylistMutation = z.object({
  timestamp: text,
  modificationTime: text,
  playlistId: text,
  name: orNone(NameMutation),
  profileId: orNone(ProfileMutation),
  items: orNone(PlaylistItemsMutation),
  parentId: orNone(ParentIdMutation),
  mutationType: z.literal('editPlaylist'),
})

/**
 * Takes neither items nor a profile. The builder shared with playlists and tags supplies both all
 * the same, and they are dropped because the schema lacks them.
 */
export const CreatePlaylistFolderMutation = z.object({
  timestamp: text,
  playlistFolderId: text,
  name: text,
  parentId: orNone(text),
  mutationType: z.literal('createPlaylistFolder'),
})
export const DeletePlaylistFolderMutation = z.object({
  timestamp: text,
  playlistFolderId: text,
  mutationType: z.literal('deletePlaylistFolder'),
})
export const EditPlaylistFolderMutation = z.object({
  timestamp: text,
  modificationTime: text,
  playlistFolderId: text,
  name: orNone(NameMutation),
  parentId: orNone(ParentIdMutation),
  mutationType: z.literal('editPlaylistFolder'),
})

/**
 * The flag carries both directions, and the location identifies the folder in place of an object
 * id.
 */
export const FavoriteFolderMutation = z.object({
  timestamp: text,
  isFavorite: z.boolean(),
  contentLocation: FolderContentLocation,
  profileId: text,
  mutationType: z.literal('favoriteFolder'),
})
/**
 * Separate from the favourite record, so one folder can have both in a single delivery.
 */
export const BanFolderMutation = z.object({
  timestamp: text,
  isBanned: z.boolean(),
  contentLocation: FolderContentLocation,
  profileId: text,
  mutationType: z.literal('banFolder'),
})

export const CreateTagMutation = z.object({
  timestamp: text,
  tagId: text,
  name: text,
  items: z.array(TagItem),
  profileId: text,
  mutationType: z.literal('createTag'),
})
export const DeleteTagMutation = z.object({
  timestamp: text,
  tagId: text,
  mutationType: z.literal('deleteTag'),
})
export const EditTagMutation = z.object({
  timestamp: text,
  modificationTime: text,
  tagId: text,
  name: orNone(NameMutation),
  profileId: orNone(ProfileMutation),
  items: orNone(TagItemsMutation),
  mutationType: z.literal('editTag'),
})

/**
 * The key `text` doesn't hide the string schema of that name; the value beside it still refers to
 * the constant above.
 */
export const RecentMutation = z.object({
  timestamp: text,
  mutationType: z.literal('recent'),
  profileId: text,
  type: RecentMutationType,
  objectType: RecentMutationObjectType,
  objectId: orNone(text),
  text: orNone(text),
})
export const DeleteRecentMutation = z.object({
  timestamp: text,
  recentId: text,
  profileId: text,
  mutationType: z.literal('deleteRecent'),
})

/**
 * Times and length may be missing, as a play can be told before it has ended. A range is a record
 * of numbers, such as start 0 and end 12.5.
 */
export const PlayHistoryMutation = z.object({
  timestamp: text,
  profileId: text,
  trackId: text,
  playedSeconds: number,
  lengthSeconds: orNone(number),
  contextType: orNone(text),
  contextId: orNone(text),
  playedHow: text,
  format: orNone(text),
  startedAt: orNone(text),
  endedAt: orNone(text),
  ranges: orNone(z.array(z.record(text, number))),
  mutationType: z.literal('playHistory'),
})
export const DownloadCompletedMutation = z.object({
  timestamp: text,
  mutationType: z.literal('downloadCompleted'),
  profileId: text,
  item: orNone(SyncMetadataObject),
  downloadMode: text,
  downloadQuality: text,
  downloadSizeBytes: number,
})
export const DownloadRemovedMutation = z.object({
  timestamp: text,
  mutationType: z.literal('downloadRemoved'),
  profileId: text,
  item: orNone(SyncMetadataObject),
  downloadMode: text,
  removalReason: orNone(text),
})

export const ListenLaterMutation = z.object({
  timestamp: text,
  profileId: text,
  objectId: text,
  objectType: text,
  mutationType: z.enum(['addListenLaterItem', 'removeListenLaterItem']),
})

/**
 * A new record has to be listed here as well, or its `mutationType` is rejected. No two members
 * may share a value.
 */
export const MutationPayload = z.discriminatedUnion('mutationType', [
  MarkerMutation,
  AlbumRatingMutation,
  CreatePlaylistMutation,
  DeletePlaylistMutation,
  EditPlaylistMutation,
  CreatePlaylistFolderMutation,
  DeletePlaylistFolderMutation,
  EditPlaylistFolderMutation,
  FavoriteFolderMutation,
  BanFolderMutation,
  CreateTagMutation,
  DeleteTagMutation,
  EditTagMutation,
  RecentMutation,
  DeleteRecentMutation,
  PlayHistoryMutation,
  DownloadCompletedMutation,
  DownloadRemovedMutation,
  ListenLaterMutation,
])
export type MutationPayload = z.infer<typeof MutationPayload>

/** With every key; what is absent is null. */
export const mutationPayloadToJson = (payload: MutationPayload) => toJson(MutationPayload, payload)
