/*
 * Names the streaming qualities and whether one is picked automatically or by hand. Another value
 * fails to parse, for a level with a message that shows the input.
 */
import * as z from 'zod'

/** From the least data to the best sound. */
export const StreamingQualityLevel = z.enum(['lossy', 'lossyHigh', 'cd', 'original'], {
  error: ({ input }) => `Invalid value for StreamingQualityLevel: ${input}`,
})
export type StreamingQualityLevel = z.infer<typeof StreamingQualityLevel>

export const StreamingQualityMode = z.enum(['auto', 'manual'])
export type StreamingQualityMode = z.infer<typeof StreamingQualityMode>
