import * as z from 'zod'
import { orNone } from '#common/json_records.ts'

/** One entry of a playlist; a track may have several. */
export const PlaylistItem = z.object({
  /** The server's id of the entry, or none. */
  playlistItemId: orNone(z.string()),
  trackId: z.string(),
})
export type PlaylistItem = z.infer<typeof PlaylistItem>

/** One tagged object. */
export const TagItem = z.object({
  /** A `ModelObjectType`, or one that only later versions know: it stays in the tag, but isn't shown. */
  objectType: z.string(),
  objectId: z.string(),
  imageUri: orNone(z.string()),
})
export type TagItem = z.infer<typeof TagItem>

export type CollectionItem = PlaylistItem | TagItem

interface Collection {
  readonly items: readonly CollectionItem[]
  readonly itemCount: number
}

/** Pages may describe a playlist or a tag without its entries. */
export const lacksEntries = ({ items, itemCount }: Collection): boolean => items.length === 0 && itemCount > 0
