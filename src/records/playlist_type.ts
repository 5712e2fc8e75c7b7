import * as z from 'zod'

/** Where a playlist comes from, or what makes it. */
export const PlaylistType = z.enum(['tidal', 'qobuz', 'kkbox', 'itunes', 'tarn', 'tarnEditorial', 'smart'])
export type PlaylistType = z.infer<typeof PlaylistType>

/** None for a word that this application doesn't know. */
export const playlistTypeFrom = (text: string): PlaylistType | undefined => PlaylistType.safeParse(text).data
