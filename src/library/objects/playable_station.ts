import { toJson } from '#common/json_records.ts'
import { Playable } from '#src/library/play_requests/playable.ts'
import { type RadioStream, Station, type StationInfo } from '#src/records/live_radio.ts'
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

  startLiveRadio(
    stationInfo: StationInfo,
    { radioStream }: { radioStream?: RadioStream | undefined } = {},
  ): void {
    this.core.transport.playRadioStream(stationInfo, radioStream)
    this.recordPlay('play')
  }

  protected override get recentDetails() {
    return { extraData: toJson(Station, this.stationInfo.station) }
  }
}
