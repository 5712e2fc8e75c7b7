import * as z from 'zod'
import { ModelObjectType } from './model_object_type.ts'

/** All that is stored and told of by kind. A performance is only known to tracks: no view or menu deals in one. */
export const ObjectType = z.enum([...ModelObjectType.options, 'performance'])
export type ObjectType = z.infer<typeof ObjectType>

/** The identity of a library object, as other parts pass it around. */
export const ObjectId = z.object({
  objectId: z.string(),
  objectType: ObjectType,
})
export type ObjectId = z.infer<typeof ObjectId>

/** For logs. */
export const objectIdText = ({ objectType, objectId }: ObjectId): string =>
  `ObjectId[objectType: ${objectType}, objectId: ${objectId}]`

export const AlbumId = z.object({ albumId: z.string() })
export type AlbumId = z.infer<typeof AlbumId>

export const ArtistId = z.object({ artistId: z.string() })
export type ArtistId = z.infer<typeof ArtistId>

export const TrackId = z.object({ trackId: z.string() })
export type TrackId = z.infer<typeof TrackId>

export const CompositionId = z.object({ compositionId: z.string() })
export type CompositionId = z.infer<typeof CompositionId>
