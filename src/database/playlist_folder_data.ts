/*
 * Stores the folders that playlists are sorted into. Folders form a tree through `parentId`, which
 * holds another folder's id, and the index on it serves to find what lies directly within one. The
 * folder type alone passes through an accessor, as its stored text has to be checked on loading.
 */
import { PlaylistFolderType } from '#src/records/playlist_folder_type.ts'
import {
  boolean,
  entity,
  fill,
  type Given,
  hashIndex,
  integer,
  naturalKey,
  optional,
  text,
} from './entity.ts'

/** A playlist folder as the server last described it. */
export class PlaylistFolderData {
  id = 0
  playlistFolderId = ''
  folderType: PlaylistFolderType = 'custom'
  name = ''
  /** None for the root folder. */
  parentId: string | undefined
  /**
   * The permissions start as false, so a folder made from just an id and a name allows nothing
   * until they are set. Visibility starts the other way round.
   */
  canEdit = false
  canDelete = false
  allowSubFolders = false
  /** Playlists may be put into it. */
  canAddContent = false
  modificationTime: string | undefined
  isVisible = true

  constructor(fields?: Given<PlaylistFolderData, 'playlistFolderId' | 'name'>) {
    fill(this, fields)
  }

  get dbFolderType(): string {
    return this.folderType
  }
  /**
   * Throws for an unknown type, so a name that isn't in the schema can't be loaded as a folder.
   */
  set dbFolderType(name: string) {
    this.folderType = PlaylistFolderType.parse(name)
  }
}

export const playlistFolderEntity = entity(import.meta.url, PlaylistFolderData, 50, '9154751850606839785', [
  integer('id', 1, '8970663676325606622'),
  text('playlistFolderId', 2, '8099398915608037372', naturalKey(80, '4698331163799651877')),
  text('name', 3, '5901747925616311334', hashIndex(81, '1730497143023821123')),
  text('parentId', 4, '8123851444302286309', hashIndex(82, '8158954037218398433'), optional),
  text('dbFolderType', 5, '603109512848218094'),
  boolean('canEdit', 6, '3501016561406928193'),
  boolean('canDelete', 7, '6728305192567434477'),
  boolean('allowSubFolders', 8, '6976537894434085943'),
  boolean('canAddContent', 9, '4868818997945149729'),
  text('modificationTime', 10, '3903240604226017869', optional),
  boolean('isVisible', 11, '6650585455964691595'),
])
