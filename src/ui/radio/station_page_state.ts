import { StationInfo } from '#src/records/live_radio.ts'
import type { ObjectPageCore } from '#src/ui/object_pages/object_page_state.ts'
import { ListedPageState } from '#src/ui/page_states/listed_page_state.ts'
import { onRecord } from '#src/ui/page_states/page_fragments.ts'

/** What the server knows about a station. It begins to load when it is made. */
export class StationPageState extends ListedPageState<'sections', { info: StationInfo }, ObjectPageCore> {
  constructor(core: ObjectPageCore, stationId: string) {
    super(core, 'StationDetails')
    this.addLists({ sections: [onRecord('page.station.info', 'info', StationInfo)] })
    this.load(() => core.api.getStationPage(stationId))
  }

  get info(): StationInfo | undefined {
    return this.payload('sections', 'info')
  }
}
