import * as z from 'zod'
import { orElse, readableListOf, wholeNumber } from '#common/json_records.ts'
import {
  HistogramAlbumType,
  HistogramFileFormat,
  HistogramGenre,
  HistogramImageSize,
  HistogramLocation,
  HistogramNumber,
  HistogramPerformer,
  HistogramString,
} from './histogram_items.ts'

// What the server says of the items of a browser that are left by its focus. An empty answer reads as nothing found.

const count = orElse(wholeNumber, () => 0)

/** Every browser's answer has it: how many items are left. */
export interface FocusQueryInfo {
  readonly totalCount: number
}

export const AlbumQueryInfo = z.object({
  totalCount: count,
  genres: readableListOf(HistogramGenre),
  performers: readableListOf(HistogramPerformer),
  composers: readableListOf(HistogramPerformer),
  production: readableListOf(HistogramPerformer),
  /** Two steps for each star. */
  rating: readableListOf(HistogramNumber),
  albumType: readableListOf(HistogramAlbumType),
  labels: readableListOf(HistogramString),
  storageLocations: readableListOf(HistogramLocation),
  format: readableListOf(HistogramFileFormat),
  sampleRate: readableListOf(HistogramNumber),
  lossyBitRate: readableListOf(HistogramNumber),
  bitDepth: readableListOf(HistogramNumber),
  channelLayout: readableListOf(HistogramString),
  isPickCount: count,
  isMqaCount: count,
  isLiveCount: count,
  isBootlegCount: count,
  isCompilationCount: count,
  hasBackCoverCount: count,
  hasAdditionalImagesCount: count,
  hasLinerNotesCount: count,
  hasPdfCount: count,
  mainImageSizes: readableListOf(HistogramImageSize),
  trackCount: readableListOf(HistogramNumber),
  mediaCount: readableListOf(HistogramNumber),
  years: readableListOf(HistogramNumber),
})
export type AlbumQueryInfo = z.infer<typeof AlbumQueryInfo>

export const ArtistQueryInfo = z.object({
  totalCount: count,
  countries: readableListOf(HistogramString),
  allGenres: readableListOf(HistogramGenre),
  toplevelGenres: readableListOf(HistogramGenre),
  types: readableListOf(HistogramString),
  locations: readableListOf(HistogramLocation),
  albumCount: readableListOf(HistogramNumber),
})
export type ArtistQueryInfo = z.infer<typeof ArtistQueryInfo>

export const ComposerQueryInfo = z.object({
  totalCount: count,
  periods: readableListOf(HistogramString),
  allGenres: readableListOf(HistogramGenre),
  toplevelGenres: readableListOf(HistogramGenre),
  countries: readableListOf(HistogramString),
  birthPlaces: readableListOf(HistogramString),
  deathPlaces: readableListOf(HistogramString),
  locations: readableListOf(HistogramLocation),
})
export type ComposerQueryInfo = z.infer<typeof ComposerQueryInfo>

export const CompositionQueryInfo = z.object({
  totalCount: count,
  instrumentations: readableListOf(HistogramString),
  forms: readableListOf(HistogramString),
  periods: readableListOf(HistogramString),
  composers: readableListOf(HistogramPerformer),
  locations: readableListOf(HistogramLocation),
  performanceCount: readableListOf(HistogramNumber),
})
export type CompositionQueryInfo = z.infer<typeof CompositionQueryInfo>

export const TrackQueryInfo = z.object({
  composers: readableListOf(HistogramPerformer),
  performers: readableListOf(HistogramPerformer),
  production: readableListOf(HistogramPerformer),
  allGenres: readableListOf(HistogramGenre),
  years: readableListOf(HistogramNumber),
  locations: readableListOf(HistogramLocation),
  fileFormat: readableListOf(HistogramFileFormat),
  sampleRate: readableListOf(HistogramNumber),
  lossyBitRate: readableListOf(HistogramNumber),
  bitsPerSample: readableListOf(HistogramNumber),
  channelLayout: readableListOf(HistogramString),
  isMqaCount: count,
  notIsMqaCount: count,
  isPickCount: count,
  notIsPickCount: count,
  isLiveCount: count,
  notIsLiveCount: count,
  hasLyricsCount: count,
  notHasLyricsCount: count,
  totalCount: count,
})
export type TrackQueryInfo = z.infer<typeof TrackQueryInfo>
