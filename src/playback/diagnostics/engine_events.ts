import * as z from 'zod'
import { orNone, wholeNumber } from '#common/json_records.ts'

export const Slot = z.enum(['play', 'queued'])
export type Slot = z.infer<typeof Slot>

/** How far the engine has got with a track, with how the diagnostics put it. */
export const trackStateTexts = {
  Uninited: 'pbe not inited',
  ParamsSet: 'pbe params set',
  DecoderInited: 'pbe decoder inited',
  Buffering: 'pbe buffering',
  PipelineBuilt: 'pbe pipeline built',
  Ready: 'pbe ready',
  Error: 'pbe error',
} as const
export type TrackState = keyof typeof trackStateTexts
const TrackState = z.enum(Object.keys(trackStateTexts) as TrackState[])

// What the engine tells of a track. It names it by the track's id with "-" for ":", then "-" and the quality.

const ofTrack = { trackId: z.string(), id: wholeNumber }

export const TrackFormatEvent = z.object({
  ...ofTrack,
  /** In Hz. */
  sampleRate: wholeNumber,
  bitsPerSample: wholeNumber,
  channelCount: wholeNumber,
  format: z.string(),
  contentSource: z.string(),
})
export type TrackFormatEvent = z.infer<typeof TrackFormatEvent>

export const BufferingEvent = z.object({ ...ofTrack, secsBuffered: z.number(), bufferTarget: z.number() })
export type BufferingEvent = z.infer<typeof BufferingEvent>

export const CacheTestEvent = z.object({ ...ofTrack, fullyCached: z.boolean(), hls: orNone(z.boolean()) })
export type CacheTestEvent = z.infer<typeof CacheTestEvent>

export const TrackStateEvent = z.object({
  slot: Slot,
  ...ofTrack,
  state: TrackState,
  hls: orNone(z.boolean()),
})
export type TrackStateEvent = z.infer<typeof TrackStateEvent>

/**
 * Whether the engine means this track. A track's own id may have "-" in it, so that it can't be won back from the
 * engine's.
 */
export const isEngineIdOf = (engineId: string, trackId: string): boolean =>
  engineId.replace(/-[^-]*$/, '') === trackId.replaceAll(':', '-')
