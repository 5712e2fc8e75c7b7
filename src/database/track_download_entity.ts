/*
 * Keeps the state of one track's download and carries it between three forms: the live object, the
 * store's columns and a JSON record. The `db…` accessors turn the playback info and the quality
 * into text, and both the entity and the `Json` schema use them instead of the live fields. During
 * a transfer, `processETDPMetadata` reads loosely checked facts into the format fields, which
 * `downloadedFormat` gathers into one value and `downloadedFormatText` can print.
 */
import * as z from 'zod'
import { fromJsonText, type JsonObject, orElse, orNone, toJson, toJsonText } from '#common/json_records.ts'
import { utcNow } from '#common/utc_time.ts'
import {
  type DownloadQualityLevel,
  parseDownloadQualityLevel,
} from '#src/records/downloads/download_quality_level.ts'
import { TrackDownloadStatus } from '#src/records/downloads/download_status.ts'
import { PlaybackInfo } from '#src/records/playback_info.ts'
import {
  entity,
  fill,
  type Given,
  hashIndex,
  integer,
  naturalKey,
  optional,
  queried,
  text,
  texts,
} from './entity.ts'

const textOrNone = orNone(z.string())
const numberOrNone = orNone(z.int())

/**
 * The keys are property names of `TrackDownloadEntity`, accessors included, so a renamed property
 * must be renamed here too, and records already written would still carry the old name. `id` is
 * left out: a record read back starts with 0. The keys with a fallback may be missing from a
 * record, while `trackId`, `referencedBy` and `dbStatus` are required.
 */
const Json = z.object({
  trackId: z.string(),
  requestedAt: orElse(z.string(), utcNow),
  completedAt: textOrNone,
  requestContext: textOrNone,
  referencedBy: z.array(z.string()),
  dbStatus: z.string(),
  dbQuality: orElse(z.string(), () => ''),
  filePath: textOrNone,
  fileSize: numberOrNone,
  downloadedSize: orElse(z.int(), () => 0),
  contentType: textOrNone,
  originalContentType: textOrNone,
  dbDownloadedTrackFormat: textOrNone,
  dbDownloadedTrackSampleRate: numberOrNone,
  dbDownloadedTrackBitsPerSample: numberOrNone,
  dbDownloadedTrackBitRate: numberOrNone,
  dbDownloadedTrackChannels: numberOrNone,
  dbDownloadedTrackMqaOsr: numberOrNone,
  dbPlaybackInfo: textOrNone,
})

/** What a file has in it. */
export interface DownloadedTrackFormat {
  readonly format: string
  readonly sampleRate: number | undefined
  readonly bitsPerSample: number | undefined
  /** In bits per second. */
  readonly bitRate: number | undefined
  readonly channels: number | undefined
  readonly mqaOriginalSampleRate: number | undefined
}

/** For reports, on one line. */
export function downloadedFormatText(format: DownloadedTrackFormat | undefined): string | undefined {
  if (!format) return undefined
  const { sampleRate, bitsPerSample, channels, bitRate, mqaOriginalSampleRate: mqa } = format
  // Parts that are undefined turn into `false` and are filtered out before joining. FLAC at 44100
  // with 16 bits, 2 channels and 900000 bits per second gives "FLAC 44100/16b/2ch 900000bps". A
  // missing sample rate is printed as "null", and an MQA rate of 0 is left out.
  return [
    `${format.format} ${sampleRate ?? null}`,
    bitsPerSample !== undefined && `/${bitsPerSample}b`,
    channels !== undefined && `/${channels}ch`,
    bitRate !== undefined && ` ${bitRate}bps`,
    mqa !== undefined && mqa >= 1 && ` mqa:${mqa}`,
  ]
    .filter(Boolean)
    .join('')
}

/** What a transfer says about the file that it brings. Of a wrong kind is as good as missing. */
const said = <T extends z.ZodType>(schema: T) => schema.optional().catch(undefined)
/**
 * Each `said` catches at its own level, so a `bit_rate` sent as text is lost alone and the rest of
 * `track_format` stays. Only the outermost object is strict: metadata that is no object at all
 * makes the parse throw.
 */
const TransferFacts = z.object({
  mime_type: said(z.string()),
  signal_path: z.unknown().optional(),
  track_format: said(
    z.object({
      format: said(z.string()),
      bit_rate: said(z.int()),
      sample_rate: said(z.int()),
      bits_per_sample: said(z.int()),
      channels: said(z.int()),
      mqa_original_sample_rate: said(z.int()),
    }),
  ),
  file_extension: said(z.string()),
  track_format_original: said(z.object({ format: said(z.string()) })),
})

/** A track's file on the phone, or the wish for one. All items that contain the track share it. */
export class TrackDownloadEntity {
  id = 0
  trackId = ''
  /** The object ids of those items. */
  referencedBy: string[] = []
  filePath: string | undefined
  /** In bytes, as estimated before the transfer. */
  fileSize: number | undefined
  /** In bytes. */
  downloadedSize = 0
  /** The name of a `TrackDownloadStatus`. */
  dbStatus!: string
  playbackInfo: PlaybackInfo | undefined
  /** The format of the file, and of the track before it was converted for the download. */
  contentType: string | undefined
  originalContentType: string | undefined
  requestedAt = ''
  completedAt: string | undefined
  /** "manual" or "smart". */
  requestContext: string | undefined
  quality: DownloadQualityLevel | undefined

  // What the file has in it
  dbDownloadedTrackFormat: string | undefined
  dbDownloadedTrackSampleRate: number | undefined
  dbDownloadedTrackBitsPerSample: number | undefined
  dbDownloadedTrackBitRate: number | undefined
  dbDownloadedTrackChannels: number | undefined
  dbDownloadedTrackMqaOsr: number | undefined

  constructor(fields?: Given<TrackDownloadEntity, 'trackId' | 'referencedBy' | 'dbStatus'>) {
    // Set before `fill`, so that a `requestedAt` among the fields, such as one from `fromJson`,
    // replaces the present time. Without fields it stays empty.
    if (fields) this.requestedAt = utcNow()
    fill(this, fields)
  }

  /** Fails for a record that an unknown version has stored. */
  get status(): TrackDownloadStatus {
    return TrackDownloadStatus.parse(this.dbStatus)
  }
  set status(status: TrackDownloadStatus) {
    this.dbStatus = status
  }

  get downloadedFormat(): DownloadedTrackFormat | undefined {
    // The format name alone decides whether there is a format to tell of. The numbers are passed
    // on as they are, each possibly undefined.
    if (this.dbDownloadedTrackFormat === undefined) return undefined
    return {
      format: this.dbDownloadedTrackFormat,
      sampleRate: this.dbDownloadedTrackSampleRate,
      bitsPerSample: this.dbDownloadedTrackBitsPerSample,
      bitRate: this.dbDownloadedTrackBitRate,
      channels: this.dbDownloadedTrackChannels,
      mqaOriginalSampleRate: this.dbDownloadedTrackMqaOsr,
    }
  }

  /** Takes over what the transfer says about the file. */
  processETDPMetadata(metadata: unknown): void {
    // Parsed before anything is assigned, so metadata that makes it throw leaves the record
    // unchanged.
    const facts = TransferFacts.parse(metadata)
    // A first answer, which the track's own format replaces below when the transfer describes the
    // track.
    this.contentType = facts.mime_type
    if (facts.signal_path !== undefined && this.playbackInfo) {
      // The signal path is of unknown shape, so it is merged into the JSON form and the whole is
      // parsed again. If the schema refuses the result, the earlier playback info stays. Without
      // playback info there is nothing to add the path to, and it is dropped.
      const info = { ...toJson(PlaybackInfo, this.playbackInfo), sourceSignalPath: facts.signal_path }
      this.playbackInfo = PlaybackInfo.safeParse(info).data ?? this.playbackInfo
    }
    const { track_format: track } = facts
    if (track) {
      // FLAC inside an Ogg container reports the same format name as plain FLAC, so the extension
      // has to tell them apart. "FLAC" with ".ogg" gives "OggFlac", while "FLAC" with ".flac"
      // stays "FLAC". The dot is part of the match, and case doesn't matter.
      const isOggFlac = /^flac$/i.test(track.format ?? '') && /^\.ogg$/i.test(facts.file_extension ?? '')
      this.contentType = isOggFlac ? 'OggFlac' : track.format
      // All six are written together, missing ones as undefined, so that no number of an earlier
      // file stays beside the new format. When the transfer sends no `track_format`, the earlier
      // values remain.
      this.dbDownloadedTrackFormat = track.format
      this.dbDownloadedTrackSampleRate = track.sample_rate
      this.dbDownloadedTrackBitsPerSample = track.bits_per_sample
      this.dbDownloadedTrackBitRate = track.bit_rate
      this.dbDownloadedTrackChannels = track.channels
      this.dbDownloadedTrackMqaOsr = track.mqa_original_sample_rate
    }
    if (facts.track_format_original) this.originalContentType = facts.track_format_original.format
  }

  /** What outlasts a logout. */
  toJson(): JsonObject {
    return toJson(Json, this)
  }

  static fromJson(json: unknown): TrackDownloadEntity {
    // Throws when a required key is missing or of a wrong kind. The parsed keys go through the
    // constructor like any other fields.
    return new TrackDownloadEntity(Json.parse(json))
  }

  get dbPlaybackInfo(): string | undefined {
    return this.playbackInfo && toJsonText(PlaybackInfo, this.playbackInfo)
  }
  set dbPlaybackInfo(text: string | undefined) {
    this.playbackInfo = text === undefined ? undefined : fromJsonText(PlaybackInfo, text)
  }

  get dbQuality(): string {
    // This column isn't optional, unlike `dbPlaybackInfo`, so a missing quality is written as an
    // empty text.
    return this.quality ?? ''
  }
  set dbQuality(name: string) {
    this.quality = parseDownloadQualityLevel(name)
  }
}

export const trackDownloadEntity = entity(import.meta.url, TrackDownloadEntity, 34, '507603106122368712', [
  integer('id', 1, '3970195456219332087'),
  text('trackId', 2, '7542815683702049372', naturalKey(50, '4245587819622081936')),
  texts('referencedBy', 3, '889087093007816214', queried),
  text('filePath', 4, '8875669829227874151', optional),
  integer('fileSize', 5, '2516271914686053525', optional),
  integer('downloadedSize', 6, '1621464308783954062'),
  text('dbStatus', 7, '7484217807741530463', hashIndex(76, '4288215568470565640')),
  text('dbPlaybackInfo', 8, '7709530220886130909', optional),
  text('contentType', 9, '132008846099779466', optional),
  text('requestedAt', 10, '997909554388109529'),
  text('dbQuality', 12, '5346664893557067002'),
  text('dbDownloadedTrackFormat', 13, '6532551903673033553', optional),
  integer('dbDownloadedTrackSampleRate', 14, '9128715007236290162', optional),
  integer('dbDownloadedTrackBitsPerSample', 15, '5925629335708715214', optional),
  integer('dbDownloadedTrackBitRate', 16, '6883090374323047815', optional),
  text('completedAt', 17, '2868536751157807277', optional),
  integer('dbDownloadedTrackChannels', 18, '4811536276109790950', optional),
  integer('dbDownloadedTrackMqaOsr', 19, '3973352079525101539', optional),
  text('originalContentType', 20, '7120905379905743971', optional),
  text('requestContext', 21, '4393104280693751384', optional),
])
