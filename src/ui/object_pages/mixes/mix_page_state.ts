/*
 * Requests one mix's page and keeps the answer as two sections of a single list, which the getters
 * read back by key. Until a section has arrived, `mix` is undefined and `trackIds` is empty, so
 * views can read both at any time.
 */
import { di } from '#common/service_locator.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { Mix } from '#src/records/mix_records.ts'
import { MixData, MixItemsData } from '#src/server_answers/sections/object_lists.ts'
import type { ObjectPageCore } from '#src/ui/object_pages/object_page_state.ts'
import { ListedPageState } from '#src/ui/page_states/listed_page_state.ts'
import { onRecord } from '#src/ui/page_states/page_fragments.ts'

/** A mix and its tracks, which show once the mix itself is there. It begins to load when it is made. */
export class MixDetailPageState extends ListedPageState<
  'sections',
  { info: MixData; items: MixItemsData },
  ObjectPageCore
> {
  constructor(core: ObjectPageCore, mixId: string) {
    super(core, 'MixDetails')
    this.addLists({
      sections: [
        onRecord('page.mix.info', 'info', MixData),
        onRecord('page.mix.items', 'items', MixItemsData),
      ],
    })
    this.load(() => core.api.getMixPage(mixId, di.get(PreferencesManager).browseSettings))
  }

  get mix(): Mix | undefined {
    return this.payload('sections', 'info')?.mix
  }

  get trackIds(): readonly string[] {
    const { items } = this.payload('sections', 'items') ?? { items: [] }
    // Keeps the order of the items and of the tracks within them: items with tracks [a, b] and [b,
    // c] give [a, b, b, c], repeats included.
    return items.flatMap(({ tracks }) => tracks.map(({ trackId }) => trackId))
  }
}
