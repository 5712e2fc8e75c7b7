import { fromJsonText, toJsonText } from '#common/json_records.ts'
import { utcNow } from '#common/utc_time.ts'
import {
  type DownloadQualityLevel,
  parseDownloadQualityLevel,
} from '#src/records/downloads/download_quality_level.ts'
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
    if (fields) this.requestedAt = utcNow()
    fill(this, fields)
  }

  get dbPlaybackInfo(): string | undefined {
    return this.playbackInfo && toJsonText(PlaybackInfo, this.playbackInfo)
  }
  set dbPlaybackInfo(text: string | undefined) {
    this.playbackInfo = text === undefined ? undefined : fromJsonText(PlaybackInfo, text)
  }

  get dbQuality(): string {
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
