import * as z from 'zod'

/** The kinds of preset edits that the maker's cloud is told of. */
export const CloudMutationType = z.enum([
  'updateDSPPreset',
  'removeDSPPreset',
  'updateEqualizerPreset',
  'removeEqualizerPreset',
])
export type CloudMutationType = z.infer<typeof CloudMutationType>
