import * as z from 'zod'
import { listOf, orElse, orNone, wholeNumber } from '#common/json_records.ts'

const numberAlone = /^\s*(?:(?:cd|disc|disk)[\s._-]*)?(\d{1,3})(?:\s*(?:of|\/)\s*\d{1,3})?\s*$/i

/** A disc's own title; none when it only tells which disc it is. */
export function discDisplayTitle(title: string | undefined, mediaNumber: number): string | undefined {
  if (!title?.trim()) return undefined
  return Number(numberAlone.exec(title)?.[1]) === mediaNumber ? undefined : title
}

const WrittenDisc = z.object({
  /** As the tracks carry it. */
  mediaNumber: wholeNumber,
  title: orNone(z.string()),
  year: orNone(wholeNumber),
  /** Packed. */
  releaseDate: orNone(z.string()),
  imageUri: orNone(z.string()),
  trackCount: orElse(wholeNumber, () => 0),
  lengthSeconds: orElse(wholeNumber, () => 0),
  /** Of an album that is this disc alone. */
  openAlbumId: orNone(z.string()),
})
type WrittenDisc = z.infer<typeof WrittenDisc>

/** One disc of an album. */
export const AlbumDisc = z.codec(WrittenDisc, z.custom<WrittenDisc>(), {
  decode: disc => ({ ...disc, title: discDisplayTitle(disc.title, disc.mediaNumber) }),
  encode: disc => disc,
})
export type AlbumDisc = z.infer<typeof AlbumDisc>

export const AlbumDiscs = z.object({ discs: listOf(AlbumDisc) })
export type AlbumDiscs = z.infer<typeof AlbumDiscs>
