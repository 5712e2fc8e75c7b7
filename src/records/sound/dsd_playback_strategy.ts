import * as z from 'zod'
import { renamed } from '#common/json_records.ts'

/** How DSD reaches an output device: converted, inside PCM frames by one of two methods, or as it is. */
export const DSDPlaybackStrategy = z.enum(['convertToPCM', 'dop', 'dcs', 'native'])
export type DSDPlaybackStrategy = z.infer<typeof DSDPlaybackStrategy>

/** As the playback engine calls them. */
export const SentDSDPlaybackStrategy = renamed({
  ...DSDPlaybackStrategy.enum,
  convertToPCM: 'convert_to_pcm',
})
