/*
 * Builds the schemas for counted values from one helper, which differ only in their `type` and in
 * the shape of `value`. A `type` that is missing or unknown is replaced by the schema's own, so a
 * wrong one never fails a parse, while an unreadable `value` does.
 */
import * as z from 'zod'
import { orElse, orNone, wholeNumber } from '#common/json_records.ts'
import { AlbumType } from '../album_type.ts'
import { FileFormat } from '../file_format.ts'
import { Genre } from '../genre_records.ts'

/** One value of a category, with how many items of the library have it. */
const histogram = <const Type extends string, Value extends z.ZodType>(type: Type, value: Value) =>
  z.object({
    /** Only what is sent and stored needs it: whoever reads knows the kind, whatever the server calls it. */
    type: orElse(z.literal(type).catch(type as never), () => type as never),
    /** Shown instead of the value's own name. */
    customLabel: orNone(z.string()),
    count: wholeNumber,
    value,
  })

/**
 * Performers and storage locations share this shape. The id tells apart those with equal names.
 */
const named = z.object({ name: z.string(), id: z.string() })

export const FocusPerformer = named
export type FocusPerformer = z.infer<typeof FocusPerformer>

export const FocusStorageLocation = named
export type FocusStorageLocation = z.infer<typeof FocusStorageLocation>

/**
 * Each size is also the start of a message's name, such as `smallCover`, so a new size needs a
 * message too.
 */
export const FocusImageSize = z.enum(['small', 'medium', 'large'])
export type FocusImageSize = z.infer<typeof FocusImageSize>

/**
 * It accepts fractions, which is why readers of ratings and ranges truncate the value.
 */
export const HistogramNumber = histogram('num', z.number())
export type HistogramNumber = z.infer<typeof HistogramNumber>

export const HistogramString = histogram('string', z.string())
export type HistogramString = z.infer<typeof HistogramString>

/**
 * The value is a whole genre record, of which comparisons use only the name.
 */
export const HistogramGenre = histogram('genre', Genre)
export type HistogramGenre = z.infer<typeof HistogramGenre>

export const HistogramPerformer = histogram('performer', FocusPerformer)
export type HistogramPerformer = z.infer<typeof HistogramPerformer>

export const HistogramAlbumType = histogram('albumType', AlbumType)
export type HistogramAlbumType = z.infer<typeof HistogramAlbumType>

export const HistogramLocation = histogram('location', FocusStorageLocation)
export type HistogramLocation = z.infer<typeof HistogramLocation>

export const HistogramFileFormat = histogram('fileFormat', FileFormat)
export type HistogramFileFormat = z.infer<typeof HistogramFileFormat>

export const HistogramImageSize = histogram('imageSize', FocusImageSize)
export type HistogramImageSize = z.infer<typeof HistogramImageSize>
