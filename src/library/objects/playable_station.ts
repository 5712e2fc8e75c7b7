import { Playable } from '#src/library/play_requests/playable.ts'
import type { StationInfo } from '#src/records/live_radio.ts'
import type { ObjectCore } from './object_core.ts'
import { ObjectWithCore } from './object_with_core.ts'

export class PlayableStation extends Playable(ObjectWithCore) {
  readonly stationInfo: StationInfo

  constructor(core: ObjectCore, stationInfo: StationInfo) {
    super(core)
    this.stationInfo = stationInfo
  }

  override get objectId(): string {
    return this.stationInfo.station.stationId
  }

  override get objectType() {
    return 'station' as const
  }
}
