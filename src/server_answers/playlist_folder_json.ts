/*
 * Translates playlist folders between the server's JSON and PlaylistFolderData, filling in what
 * the server leaves out.
 */
import * as z from 'zod'
import { orElse, orNone } from '#common/json_records.ts'
import { PlaylistFolderData } from '#src/database/playlist_folder_data.ts'
import { PlaylistFolderType } from '#src/records/playlist_folder_type.ts'

/**
 * For permissions: what the server doesn't grant is taken as denied. Visibility is the other way
 * round, and a folder is shown unless it says otherwise.
 */
const falseIfAbsent = orElse(z.boolean(), () => false)

const WrittenPlaylistFolder = z.object({
  playlistFolderId: z.string(),
  folderType: orElse(PlaylistFolderType, () => 'custom' as const),
  name: z.string(),
  parentId: orNone(z.string()),
  canEdit: falseIfAbsent,
  canDelete: falseIfAbsent,
  allowSubFolders: falseIfAbsent,
  canAddContent: falseIfAbsent,
  modificationTime: orNone(z.string()),
  isVisible: orElse(z.boolean(), () => true),
})

/** A playlist folder, as the server describes it. */
export const PlaylistFolderJson = z.codec(WrittenPlaylistFolder, z.instanceof(PlaylistFolderData), {
  decode: fields => new PlaylistFolderData(fields),
  // The folder itself will do, as the object schema picks its listed fields from it.
  encode: folder => folder,
})
