/*
 * Reads and writes what the server says of folders: its storage locations, the entries of a
 * folder, and the technical facts of a track's file. The records are zod schemas built from the
 * small ones up, and `FolderItem` is where most of them meet. An entry's location, sizes and times
 * are plain fields, while its `item` goes through `AnyItem`, which picks a schema by the keys that
 * it finds. The schemas are constants that refer to one another as the module loads, so a schema
 * must stand above those that use it.
 */
import * as z from 'zod'
import { jsonObject, orElse, orNone, renamed, wholeNumber } from '#common/json_records.ts'
import { FolderContentLocation } from './folder_content_location.ts'
import { TrackId } from './object_id.ts'

const FolderLocationType = renamed({
  directory: 'directory',
  cifsShare: 'CIFSShare',
  defaultMusicFolder: 'defaultMusicFolder',
})
export type FolderLocationType = z.infer<typeof FolderLocationType>

/** One storage location of the server. */
export const FolderLocation = z.object({
  name: z.string(),
  locationId: z.string(),
  relativePath: z.string(),
  locationType: FolderLocationType,
  pathComponents: z.array(z.string()),
})
export type FolderLocation = z.infer<typeof FolderLocation>

export const FolderLocationsData = z.object({ folders: z.array(FolderLocation) })
export type FolderLocationsData = z.infer<typeof FolderLocationsData>

/**
 * The fallback for an entry with none of the telling keys, so it has to accept very little: `{}`
 * reads as a folder that is neither favorite nor banned, without parent or image.
 */
export const FolderData = z.object({
  isFavorite: orElse(z.boolean(), () => false),
  isBanned: orElse(z.boolean(), () => false),
  parentRelativePath: orNone(z.string()),
  imageUri: orNone(z.string()),
})
export type FolderData = z.infer<typeof FolderData>

export const SkippedFileReason = renamed({
  ioFailure: 'io_failure',
  corruptFile: 'corrupt_file',
  fileNotFound: 'file_not_found',
  externalDecoderFailed: 'external_decoder_failed',
  unexpectedError: 'unexpected_error',
  audioStreamFormatNotSupported: 'audio_stream_format_not_supported',
  failedToExtractTags: 'failed_to_extract_tags',
  unableToLoadPlaylist: 'unable_to_load_playlist',
  unableToLoadImage: 'unable_to_load_image',
  fileTypeNotSupported: 'file_type_not_supported',
})
export type SkippedFileReason = z.infer<typeof SkippedFileReason>

/** A file that the server didn't import. */
export const SkippedFile = z.object({ reason: SkippedFileReason })
export type SkippedFile = z.infer<typeof SkippedFile>

export const ImageFormat = z.enum([
  'unknown',
  'jpeg',
  'png',
  'gif',
  'bmp',
  'tiff',
  'dxt1',
  'dxt2',
  'dxt3',
  'dxt4',
  'dxt5',
  // The server's own raw images
  'zelkRaw',
])
export type ImageFormat = z.infer<typeof ImageFormat>

export const ImageType = z.enum(['unknown', 'frontcover', 'backcover', 'liner', 'disc', 'inlay', 'photo'])
export type ImageType = z.infer<typeof ImageType>

export const ImageProperties = z.object({
  format: ImageFormat,
  width: wholeNumber,
  height: wholeNumber,
  /** Bits for each pixel. */
  bpp: wholeNumber,
  type: orNone(ImageType),
})
export type ImageProperties = z.infer<typeof ImageProperties>

export const DocumentFormat = z.enum(['unknown', 'pdf'])
export type DocumentFormat = z.infer<typeof DocumentFormat>

export const DocumentProperties = z.object({ format: DocumentFormat })
export type DocumentProperties = z.infer<typeof DocumentProperties>

export const AuxFileType = z.enum(['document', 'image'])
export type AuxFileType = z.infer<typeof AuxFileType>

/** A file beside the music, such as a cover or a booklet. */
export const AuxFile = z.object({
  fileKey: z.string(),
  type: AuxFileType,
  imageProperties: orNone(ImageProperties),
  documentProperties: orNone(DocumentProperties),
})
/**
 * `type` isn't checked against the properties: an "image" without `imageProperties` still parses,
 * so test for the properties before using them.
 */
export type AuxFile = z.infer<typeof AuxFile>

/** What an entry of a folder holds. Its keys tell which it is, whatever the entry says of itself. */
const items = [
  ['trackId', TrackId],
  ['fileKey', AuxFile],
  ['reason', SkippedFile],
] as const
/**
 * The union has no tag of its own. Code that holds an `Item` tells the members apart by key, as
 * `schemaOf` does.
 */
type Item = TrackId | AuxFile | SkippedFile | FolderData
const schemaOf = (item: object): z.ZodType<Item> =>
  items.find(([key]) => (item as Record<string, unknown>)[key] != null)?.[1] ?? FolderData

/**
 * Both directions choose the schema with `schemaOf`, whose first match in `items` wins: an object
 * with both `trackId` and `reason` is read as a track, and `reason` is dropped. A key that is null
 * counts as missing. The round trip works because the telling keys keep their names and are
 * required in the decoded records, so encoding finds the schema that decoding used.
 */
const AnyItem = z.codec(z.unknown(), z.custom<Item | undefined>(), {
  // JSON that isn't an object gives undefined without an error. An object that fails its chosen
  // schema is an error, with no second try as a folder: `{ fileKey: 'a' }` picks `AuxFile` and
  // fails for want of `type`. The pushed issue makes the parse fail; `z.NEVER` merely satisfies
  // the return type.
  decode: (json, context) => {
    const { success, data } = jsonObject.safeParse(json)
    if (!success) return undefined
    const item = schemaOf(data).safeParse(data)
    if (item.success) return item.data
    context.issues.push({ code: 'custom', message: item.error.message, input: json })
    return z.NEVER
  },
  // No item is written as null, which decodes to undefined again.
  encode: item => (item ? schemaOf(item).encode(item) : null),
})

export const FolderItemType = z.enum(['folder', 'track', 'auxFile', 'skippedFile'])
export type FolderItemType = z.infer<typeof FolderItemType>

/** One entry of a folder. */
export const FolderItem = z.object({
  contentLocation: FolderContentLocation,
  pathName: orNone(z.string()),
  fileSizeBytes: orNone(wholeNumber),
  trackCount: orNone(wholeNumber),
  modificationTime: orNone(z.string()),
  addedTime: orNone(z.string()),
  type: FolderItemType,
  item: orNone(AnyItem),
})
/**
 * `type` and `item` are read independently, so an entry of type "track" may carry an auxiliary
 * file or nothing.
 */
export type FolderItem = z.infer<typeof FolderItem>

/** The entries of one folder, of whatever kind. */
export const FolderItemsData = z.object({ folders: z.array(FolderItem) })
export type FolderItemsData = z.infer<typeof FolderItemsData>

export const FolderDetailsInfo = z.object({ currentFolder: FolderItem })
export type FolderDetailsInfo = z.infer<typeof FolderDetailsInfo>

export const TrackFormat = renamed({
  flac: 'Flac',
  aac: 'Aac',
  alac: 'Alac',
  mp3: 'Mp3',
  wav: 'Wav',
  ogg: 'Ogg',
  aiff: 'Aiff',
  wma: 'Wma',
  dsf: 'Dsf',
  dff: 'Dff',
  tidal: 'Tidal',
  qobuz: 'Qobuz',
  unknown: 'Unknown',
})
export type TrackFormat = z.infer<typeof TrackFormat>

/** The technical facts of one track's file. */
export const TracksExtraInfo = z.object({
  fileName: z.string(),
  fileSize: wholeNumber,
  format: TrackFormat,
  sampleRate: wholeNumber,
  bitDepth: wholeNumber,
  channels: wholeNumber,
  loudnessRange: z.number(),
})
export type TracksExtraInfo = z.infer<typeof TracksExtraInfo>
