import * as z from 'zod'

/** What can be marked. */
export const MarkerObjectType = z.enum(['album', 'track', 'composition', 'artist'])
export type MarkerObjectType = z.infer<typeof MarkerObjectType>

/** What a profile can say of such an object. */
export const MarkerType = z.enum(['library', 'favorite', 'banned'])
export type MarkerType = z.infer<typeof MarkerType>
