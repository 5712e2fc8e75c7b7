/*
 * Lists the kinds of playlist folder and refuses any other word.
 */
import * as z from 'zod'

export const PlaylistFolderType = z.enum([
  'custom',
  'profile',
  'shared',
  'imported',
  'itunes',
  'tidal',
  'qobuz',
  'kkbox',
])
export type PlaylistFolderType = z.infer<typeof PlaylistFolderType>
