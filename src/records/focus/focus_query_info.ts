/*
 * Describes the answers for the five kinds of browsers as zod schemas, built from counts and lists
 * of histogram items. The field names are the keys of the JSON, and they differ between kinds for
 * the same thing, so they can't be shared or evened out. A missing count reads as 0, but a list
 * entry with an unreadable value makes the whole answer fail. The lists have the shape that
 * `filterables`, `rangeOptions` and `ratingOptions` turn into choices.
 */
import * as z from 'zod'
import { listOf, orElse, wholeNumber } from '#common/json_records.ts'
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
  /**
   * All five types below fit this interface by their shape, without naming it.
   */
  readonly totalCount: number
}

/**
 * Flags have only the count of albums that have them, unlike those of tracks, which also count the
 * opposite.
 */
export const AlbumQueryInfo = z.object({
  totalCount: count,
  genres: listOf(HistogramGenre),
  performers: listOf(HistogramPerformer),
  composers: listOf(HistogramPerformer),
  production: listOf(HistogramPerformer),
  /** Two steps for each star. */
  rating: listOf(HistogramNumber),
  albumType: listOf(HistogramAlbumType),
  labels: listOf(HistogramString),
  storageLocations: listOf(HistogramLocation),
  format: listOf(HistogramFileFormat),
  sampleRate: listOf(HistogramNumber),
  lossyBitRate: listOf(HistogramNumber),
  bitDepth: listOf(HistogramNumber),
  channelLayout: listOf(HistogramString),
  isPickCount: count,
  isMqaCount: count,
  isLiveCount: count,
  isBootlegCount: count,
  isCompilationCount: count,
  hasBackCoverCount: count,
  hasAdditionalImagesCount: count,
  hasLinerNotesCount: count,
  hasPdfCount: count,
  mainImageSizes: listOf(HistogramImageSize),
  trackCount: listOf(HistogramNumber),
  mediaCount: listOf(HistogramNumber),
  years: listOf(HistogramNumber),
})
export type AlbumQueryInfo = z.infer<typeof AlbumQueryInfo>

/**
 * Genres come in two lists here, all of them and the top level, where albums have a single
 * `genres`.
 */
export const ArtistQueryInfo = z.object({
  totalCount: count,
  countries: listOf(HistogramString),
  allGenres: listOf(HistogramGenre),
  toplevelGenres: listOf(HistogramGenre),
  types: listOf(HistogramString),
  locations: listOf(HistogramLocation),
  albumCount: listOf(HistogramNumber),
})
export type ArtistQueryInfo = z.infer<typeof ArtistQueryInfo>

/**
 * Periods and places are plain strings, so their text is also their identity.
 */
export const ComposerQueryInfo = z.object({
  totalCount: count,
  periods: listOf(HistogramString),
  allGenres: listOf(HistogramGenre),
  toplevelGenres: listOf(HistogramGenre),
  countries: listOf(HistogramString),
  birthPlaces: listOf(HistogramString),
  deathPlaces: listOf(HistogramString),
  locations: listOf(HistogramLocation),
})
export type ComposerQueryInfo = z.infer<typeof ComposerQueryInfo>

/**
 * `performanceCount` is a histogram and not a total: each entry tells how many compositions have
 * that number.
 */
export const CompositionQueryInfo = z.object({
  totalCount: count,
  instrumentations: listOf(HistogramString),
  forms: listOf(HistogramString),
  periods: listOf(HistogramString),
  composers: listOf(HistogramPerformer),
  locations: listOf(HistogramLocation),
  performanceCount: listOf(HistogramNumber),
})
export type CompositionQueryInfo = z.infer<typeof CompositionQueryInfo>

/**
 * Formats and bit depths are called `fileFormat` and `bitsPerSample` here, but `format` and
 * `bitDepth` among albums. Each flag has a second count for the tracks without it.
 */
export const TrackQueryInfo = z.object({
  composers: listOf(HistogramPerformer),
  performers: listOf(HistogramPerformer),
  production: listOf(HistogramPerformer),
  allGenres: listOf(HistogramGenre),
  years: listOf(HistogramNumber),
  locations: listOf(HistogramLocation),
  fileFormat: listOf(HistogramFileFormat),
  sampleRate: listOf(HistogramNumber),
  lossyBitRate: listOf(HistogramNumber),
  bitsPerSample: listOf(HistogramNumber),
  channelLayout: listOf(HistogramString),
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
