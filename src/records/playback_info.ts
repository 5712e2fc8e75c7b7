import * as z from 'zod'
import { jsonObject, orNone, wholeNumber } from '#common/json_records.ts'

/** What the server says about playing one track. */
export const PlaybackInfo = z.object({
  playbackTrackId: z.string(),
  trackGainDb: orNone(z.number()),
  trackPeakDb: orNone(z.number()),
  albumGainDb: orNone(z.number()),
  albumPeakDb: orNone(z.number()),
  noiseStartMs: orNone(z.number()),
  noiseEndMs: orNone(z.number()),
  hlsPlaylist: orNone(z.string()),
  lossyBitrate: orNone(wholeNumber),
  /** The source's stages; the `format` of the first names the source's format. */
  sourceSignalPath: orNone(z.array(jsonObject)),
})
export type PlaybackInfo = z.infer<typeof PlaybackInfo>
