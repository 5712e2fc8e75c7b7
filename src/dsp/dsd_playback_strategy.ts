import * as z from 'zod'

/** How DSD reaches an output device: converted, inside PCM frames by one of two methods, or as it is. */
export const DSDPlaybackStrategy = z.enum(['convertToPCM', 'dop', 'dcs', 'native'])
export type DSDPlaybackStrategy = z.infer<typeof DSDPlaybackStrategy>
