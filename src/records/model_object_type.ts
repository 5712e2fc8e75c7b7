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
