import { toJson } from '#common/json_records.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Playable } from '#src/library/play_requests/playable.ts'
import { Logger } from '#src/logging/logger.ts'
import { type RadioStream, Station, type StationInfo } from '#src/records/live_radio.ts'
import type { ObjectCore } from './object_core.ts'
import { ObjectWithCore } from './object_with_core.ts'

/** There is nothing to hear of a station that was to play, and the screen has to say so. */
export class StationWithoutStreamsEvent extends Event<undefined> {
  constructor() {
    super('liveRadio.noStreams')
  }
}

const logger = Logger.named('StationDetails')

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

  /** Plays one of its streams: the usual one unless told otherwise. */
  startLiveRadio(
    stationInfo: StationInfo,
    { radioStream }: { radioStream?: RadioStream | undefined } = {},
  ): void {
    if (stationInfo.streams.length === 0) {
      logger.warning('no streams found for station')
      return bus.emit(new StationWithoutStreamsEvent())
    }
    this.core.transport.playRadioStream(stationInfo, radioStream)
    this.recordPlay('play')
  }

  protected override get recentDetails() {
    return { extraData: toJson(Station, this.stationInfo.station) }
  }
}
