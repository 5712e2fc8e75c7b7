/*
 * Adds to a class of timed objects a method that hands a playback to `editObject` as a
 * `playHistory` edit, with the object's length added, the ranges copied one by one and the times
 * as ISO strings, absent ones staying undefined.
 */
import type { ClassOf, ModelObject } from '#src/library/objects/model_object.ts'
import type { PlaybackReport } from '#src/records/playback_report.ts'
import { editObject } from './edit_object.ts'

interface TimedObject extends ModelObject {
  readonly state: { readonly lengthSeconds?: number | undefined }
}

export function TrackPlayHistory<Base extends ClassOf<TimedObject>>(base: Base) {
  abstract class ReportingTrack extends base {
    reportPlayback({ ranges, startedAt, endedAt, ...play }: PlaybackReport): void {
      editObject(this, 'playHistory', {
        ...play,
        lengthSeconds: this.state.lengthSeconds,
        ranges: ranges?.map(range => ({ ...range })),
        startedAt: startedAt?.toISOString(),
        endedAt: endedAt?.toISOString(),
      })
    }
  }
  return ReportingTrack
}
