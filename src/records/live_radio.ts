/*
 * Describes radio stations, the categories they are listed under and the streams that carry them.
 * `StationInfo` joins the three, holding a whole `Station` beside its lists, so a change to
 * `Station` changes both records.
 */
import * as z from 'zod'
import { listOf, orNone } from '#common/json_records.ts'

export const Station = z.object({
  stationId: z.string(),
  name: z.string(),
  isExplicit: orNone(z.boolean()),
  hasAdvertising: orNone(z.boolean()),
  location: orNone(z.string()),
  /** As shown, like the band. */
  frequency: orNone(z.string()),
  band: orNone(z.string()),
  imageUri: orNone(z.string()),
})
export type Station = z.infer<typeof Station>

export const LiveRadioCategory = z.object({
  name: z.string(),
  categoryId: z.string(),
  imageUri: orNone(z.string()),
  description: orNone(z.string()),
})
export type LiveRadioCategory = z.infer<typeof LiveRadioCategory>

/** One of the streams under which a station can be heard. */
export const RadioStream = z.object({
  streamId: z.string(),
  format: z.string(),
  uri: z.string(),
  isAvailable: z.boolean(),
  isDefault: z.boolean(),
})
/**
 * Nothing here demands exactly one default stream, or that the default be available. Whoever picks
 * a stream must cope with none or several.
 */
export type RadioStream = z.infer<typeof RadioStream>

/** What the server knows about a station. */
export const StationInfo = z.object({
  station: Station,
  website: orNone(z.string()),
  keywords: listOf(z.string()),
  description: orNone(z.string()),
  categories: listOf(LiveRadioCategory),
  streams: listOf(RadioStream),
})
export type StationInfo = z.infer<typeof StationInfo>
