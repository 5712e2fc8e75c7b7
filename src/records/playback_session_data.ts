import * as z from 'zod'
import { orElse, orNone } from '#common/json_records.ts'
import { PlaybackInfo } from '#src/records/playback_info.ts'
import { StreamingQualityLevel } from './streaming_quality_level.ts'

/** For logs and files: whoever knows the rest of such an address can play it. */
export const withoutAccess = (address: string): string => address.replace(/[?#].*/s, '')

/** How a track is played. */
export class PlaybackSessionData {
  /** The server's "api:" address, a stream's, or the path of a downloaded file. */
  readonly mediaUrl: string
  /** What the playback engine was given in the end. */
  finalMediaUrl: string | undefined
  /** In which it was asked for. */
  readonly quality: StreamingQualityLevel
  readonly playbackInfo: PlaybackInfo | undefined
  readonly isDownloaded: boolean
  readonly isTidal: boolean
  readonly isQobuz: boolean

  private constructor(
    mediaUrl: string,
    playbackInfo: PlaybackInfo | undefined,
    quality: StreamingQualityLevel,
    isDownloaded: boolean,
  ) {
    this.mediaUrl = mediaUrl
    this.playbackInfo = playbackInfo
    this.quality = quality
    this.isDownloaded = isDownloaded
    // A path has no host, and is neither.
    const host = mediaUrl.startsWith('api:') ? undefined : URL.parse(mediaUrl.toLowerCase())?.host
    this.isTidal = !!host?.includes('tidal')
    this.isQobuz = !!host?.includes('qobuz')
  }

  static tarnMobile(
    mediaUrl: string,
    playbackInfo: PlaybackInfo | undefined,
    quality: StreamingQualityLevel,
    { isDownloaded = false } = {},
  ): PlaybackSessionData {
    return new PlaybackSessionData(mediaUrl, playbackInfo, quality, isDownloaded)
  }

  /** From the server's own library. */
  get isCore(): boolean {
    return !this.isTidal && !this.isQobuz
  }
}

const StoredSessionData = z.object({
  mediaUrl: z.string(),
  finalMediaUrl: orNone(z.string()),
  isDownloaded: orElse(z.boolean(), () => false),
  quality: StreamingQualityLevel,
  playbackInfo: PlaybackInfo.nullish(),
})

/** Reads and writes it as JSON, which tells where the music came from but doesn't let anybody play it. */
export const PlaybackSessionDataJson = z.codec(StoredSessionData, z.custom<PlaybackSessionData>(), {
  decode({ mediaUrl, finalMediaUrl, isDownloaded, quality, playbackInfo }) {
    const data = PlaybackSessionData.tarnMobile(mediaUrl, playbackInfo ?? undefined, quality, {
      isDownloaded,
    })
    data.finalMediaUrl = finalMediaUrl
    return data
  },
  encode({ mediaUrl, finalMediaUrl, isDownloaded, quality, playbackInfo }) {
    const kept = isDownloaded ? (path: string) => path : withoutAccess
    return {
      mediaUrl: kept(mediaUrl),
      finalMediaUrl: finalMediaUrl && kept(finalMediaUrl),
      isDownloaded,
      quality,
      playbackInfo,
    }
  },
})
