import { di } from '#common/service_locator.ts'
import type { Core } from '#src/core/core.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { LocalizedTextBlob, Review } from '#src/records/text_records.ts'
import type {
  CompositionInfoData,
  CompositionPartsData,
} from '#src/server_answers/sections/composition_sections.ts'
import {
  type AlbumsRecordingsBrowserPageState,
  BrowserGroupFilters,
} from '#src/ui/lists/albums_recordings_browser_state.ts'
import { type ObjectPageCore, ObjectPageState } from '#src/ui/object_pages/object_page_state.ts'
import { type CompositionPageFacts, compositionSections } from './composition_page_sections.tsx'

export type CompositionPageTab = 'overview' | 'info'

/** What others ask the page for. */
interface CompositionPayloads {
  header: CompositionInfoData
  browsers: AlbumsRecordingsBrowserPageState
  info: CompositionInfoData
  parts: CompositionPartsData
  description: Review
}

type CompositionPageCore = ObjectPageCore & Pick<Core, 'favoriteManager'>

/** What the server knows of a composition. It begins to load when it is made. */
export class CompositionPageState extends ObjectPageState<
  'header' | CompositionPageTab,
  CompositionPayloads,
  CompositionPageFacts
> {
  protected override readonly primarySections = {}
  /** Of its albums and recordings. */
  readonly filters: BrowserGroupFilters

  constructor(core: CompositionPageCore, compositionId: string) {
    super(core, 'CompositionDetails')
    this.filters = new BrowserGroupFilters(core)
    this.addLists(compositionSections(this))
    this.load(() => core.api.getCompositionPage(compositionId, di.get(PreferencesManager).browseSettings))
  }

  get info(): CompositionInfoData | undefined {
    return this.payload('header', 'header')
  }

  /** As the server names it, once it has. */
  get compositionId(): string | undefined {
    return this.info?.compositionId
  }

  get isClassical(): boolean {
    return this.info?.isClassical ?? false
  }

  get localizedReviews(): LocalizedTextBlob[] {
    return this.localizedTexts('info', 'review')
  }

  get partTitles(): string[] {
    return (this.payload('info', 'parts')?.parts ?? []).map(({ title }) => title)
  }

  /** Whether there is anything to say about it besides what other people have written. */
  get hasInfo(): boolean {
    const hasTags = Boolean(this.payload('info', 'info')?.tags?.length)
    return hasTags || this.partTitles.length > 0 || Boolean(this.payload('info', 'description')?.text)
  }

  override dispose(): void {
    super.dispose()
    this.filters.dispose()
  }
}
