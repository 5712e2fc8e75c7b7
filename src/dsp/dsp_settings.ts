import type * as z from 'zod'
import { jsonObject } from '#common/json_records.ts'

/** Everything that is done to the sound. An empty object means the defaults. */
export const DSPSettings = jsonObject
export type DSPSettings = z.infer<typeof DSPSettings>

/** An empty object means: switched off, without gain or bands. */
export const ParametricEqSettings = jsonObject
export type ParametricEqSettings = z.infer<typeof ParametricEqSettings>
