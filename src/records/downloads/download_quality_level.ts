import * as z from 'zod'

/** From the smallest files to the best. */
export const DownloadQualityLevel = z.enum(['lossy', 'lossyHigh', 'cd', 'original'])
export type DownloadQualityLevel = z.infer<typeof DownloadQualityLevel>

/** None for the empty text, as which a missing level is stored; fails for any other that names no level. */
export function parseDownloadQualityLevel(text: string): DownloadQualityLevel | undefined {
  return text === '' ? undefined : DownloadQualityLevel.parse(text)
}
