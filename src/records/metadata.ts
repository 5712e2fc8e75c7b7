import * as z from 'zod'
import { listOf, orElse, orNone, wholeNumber } from '#common/json_records.ts'
import { AlbumFormat, AlbumLite, ShowData } from './album_records.ts'
import { ArtistLite } from './artist_records.ts'
import { AlbumId, ArtistId, CompositionId, TrackId } from './object_id.ts'
import { CompositionLite, TrackCredit } from './track_records.ts'

// What the server says of library objects, which the phone stores as it is. Dates of albums, compositions and
// performances are packed: "20190704", with "00" for a month or day that isn't known.

const falseIfAbsent = orElse(z.boolean(), () => false)
const trueIfAbsent = orElse(z.boolean(), () => true)
const zeroIfAbsent = orElse(wholeNumber, () => 0)
/** The storage location of the files; empty for what comes from elsewhere. */
const locationId = orElse(z.string(), () => '')

export const AlbumMetadata = AlbumId.extend({
  title: z.string(),
  /** "Main", "Single", "ExtendedPlay", "Soundtrack" or another word. */
  albumType: orNone(z.string()),
  /** The edition's name. */
  version: orNone(z.string()),
  albumArtist: z.string(),
  mainArtists: listOf(ArtistLite),
  isCompilation: falseIfAbsent,
  isLive: falseIfAbsent,
  isBootleg: falseIfAbsent,
  isPick: falseIfAbsent,
  containsExplicitContent: falseIfAbsent,
  originalReleaseDate: orNone(z.string()),
  releaseDate: orNone(z.string()),
  /** When it entered the library, as ISO 8601 text. */
  importDate: orNone(z.string()),
  albumFormat: orNone(AlbumFormat),
  imageUri: orNone(z.string()),
  source: orNone(z.string()),
  /** The label of a `ContentSource`, or "Local". */
  contentSource: orNone(z.string()),
  loudnessRange: orNone(z.number()),
  isDownloadSupported: falseIfAbsent,
  isClassical: falseIfAbsent,
  isComposerRelevant: falseIfAbsent,
  isAvailableForPlayback: trueIfAbsent,
  locationId,
  /** Only live shows have it. */
  showData: orNone(ShowData),
})
export type AlbumMetadata = z.infer<typeof AlbumMetadata>

export const TrackMetadata = TrackId.extend({
  title: z.string(),
  album: AlbumLite,
  lengthSeconds: orNone(wholeNumber),
  credits: z.array(TrackCredit),
  hasLyrics: z.boolean(),
  /** There are lyrics with the time of each line. */
  hasLRC: z.boolean(),
  isPick: z.boolean(),
  isLive: z.boolean(),
  containsExplicitContent: z.boolean(),
  /** The recording that it belongs to. */
  performanceId: orNone(z.string()),
  source: orNone(z.string()),
  /** The label of a `ContentSource`, or "Local". */
  contentSource: orNone(z.string()),
  composition: orNone(CompositionLite),
  performanceStartDate: orNone(z.string()),
  performanceEndDate: orNone(z.string()),
  performanceLocation: orNone(z.string()),
  compositionStartDate: orNone(z.string()),
  compositionEndDate: orNone(z.string()),
  isDownloadSupported: falseIfAbsent,
  /** Under which it is asked for to be played. */
  playbackTrackId: orNone(z.string()),
  trackNumber: zeroIfAbsent,
  /** The disc. */
  mediaNumber: zeroIfAbsent,
  discImageUri: orNone(z.string()),
  /** The part of the work that it plays. */
  partName: orNone(z.string()),
  isAvailableForPlayback: trueIfAbsent,
  locationId,
})
export type TrackMetadata = z.infer<typeof TrackMetadata>

export const ArtistMetadata = ArtistId.extend({
  name: z.string(),
  /** In the artist's own language. */
  nativeName: orNone(z.string()),
  /** For sorting. */
  lastFirstName: orNone(z.string()),
  avatarUri: orNone(z.string()),
  photoUri: orNone(z.string()),
  source: orNone(z.string()),
  artistPopularity: orNone(z.number()),
  composerPopularity: orNone(z.number()),
  /** The server knows no more than the name. */
  isNameOnly: falseIfAbsent,
})
export type ArtistMetadata = z.infer<typeof ArtistMetadata>

export const CompositionMetadata = CompositionId.extend({
  composers: z.array(ArtistMetadata),
  title: z.string(),
  imageUri: orNone(z.string()),
  performanceCount: orNone(wholeNumber),
  source: orNone(z.string()),
  compositionStartDate: orNone(z.string()),
  compositionEndDate: orNone(z.string()),
  instrumentation: orNone(z.string()),
})
export type CompositionMetadata = z.infer<typeof CompositionMetadata>

export const PerformanceMetadata = z.object({ performanceId: z.string() })
export type PerformanceMetadata = z.infer<typeof PerformanceMetadata>

/** The metadata of each kind of library object. */
export interface MetadataRecords {
  album: AlbumMetadata
  track: TrackMetadata
  artist: ArtistMetadata
  composition: CompositionMetadata
  performance: PerformanceMetadata
}
export type MetadataType = keyof MetadataRecords
export type MetadataObject = MetadataRecords[MetadataType]

/** Reads and writes the metadata of each kind. */
export const metadataSchemas: { readonly [Type in MetadataType]: z.ZodType<MetadataRecords[Type]> } = {
  album: AlbumMetadata,
  track: TrackMetadata,
  artist: ArtistMetadata,
  composition: CompositionMetadata,
  performance: PerformanceMetadata,
}

/** What is stored may be from another version, or from a server that says more or less: unreadable, it counts as none. */
export const readMetadata = <Type extends MetadataType>(
  type: Type,
  json: unknown,
): MetadataRecords[Type] | undefined => metadataSchemas[type].safeParse(json).data

export const isMetadataType = (word: string): word is MetadataType => Object.hasOwn(metadataSchemas, word)

/** The object's id, which each kind has under a name of its own. */
export const objectIdOf = <Type extends MetadataType>(type: Type, record: MetadataRecords[Type]): string =>
  (record as unknown as Record<string, string>)[`${type}Id`]!
