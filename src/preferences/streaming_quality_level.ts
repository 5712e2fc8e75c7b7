import * as z from 'zod'

/** From the least data to the best sound. */
export const StreamingQualityLevel = z.enum(['lossy', 'lossyHigh', 'cd', 'original'])
export type StreamingQualityLevel = z.infer<typeof StreamingQualityLevel>

export const StreamingQualityMode = z.enum(['auto', 'manual'])
export type StreamingQualityMode = z.infer<typeof StreamingQualityMode>
