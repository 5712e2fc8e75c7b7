import type { JsonObject } from '#common/json_records.ts'

/** What became of the sound when the output changed, and whether that was because a device was taken away. */
export type AudioRouteChange =
  'unknown' | 'removalMovedTheSound' | 'removalLeftTheSound' | 'otherMovedTheSound' | 'otherLeftTheSound'

/** From what else the engine said of the new device. */
export function routeChangeOf(extraData: JsonObject): AudioRouteChange {
  const moved = extraData['became noisy broadcast']
  if (moved === undefined) return 'unknown'
  const cause = extraData['detection from removal'] === 'true' ? 'removal' : 'other'
  return `${cause}${moved === 'true' ? 'Moved' : 'Left'}TheSound`
}
