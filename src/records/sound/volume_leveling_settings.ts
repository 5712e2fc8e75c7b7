/*
 * Describes the settings for levelling the volume, with snake-case keys in JSON. Levelling counts
 * as on where the JSON doesn't say, while mode, default gain and target may stay absent.
 */
import * as z from 'zod'
import { orElse, orNone, snakeKeyed } from '#common/json_records.ts'

export const VolumeLevelingMode = z.enum(['auto', 'track', 'album'])
export type VolumeLevelingMode = z.infer<typeof VolumeLevelingMode>

/** Brings tracks to the same loudness. */
export const VolumeLevelingSettings = snakeKeyed(
  z.object({
    isEnabled: orElse(z.boolean(), () => true),
    mode: orNone(VolumeLevelingMode),
    /** For tracks of unknown loudness. */
    defaultGainDb: orNone(z.number()),
    targetLevelDb: orNone(z.number()),
  }),
)
export type VolumeLevelingSettings = z.infer<typeof VolumeLevelingSettings>
