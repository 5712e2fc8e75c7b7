import * as z from 'zod'

/** The kinds of objects that pages, menus, edits and the play queue deal in. */
export const ModelObjectType = z.enum([
  'album',
  'track',
  'artist',
  'composition',
  'tag',
  'genre',
  'station',
  'playlist',
  'playlistFolder',
  'folder',
  'playableMix',
  'mix',
])
export type ModelObjectType = z.infer<typeof ModelObjectType>

/** Those that a search finds, that can be tagged, and that stand side by side in lists. */
export const ListedObjectType = ModelObjectType.exclude(['playlistFolder', 'folder', 'playableMix', 'mix'])
export type ListedObjectType = z.infer<typeof ListedObjectType>
