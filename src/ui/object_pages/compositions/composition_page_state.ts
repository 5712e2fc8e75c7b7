import { di } from '#common/service_locator.ts'
import type { Core } from '#src/core/core.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { type LocalizedTextBlob, Review } from '#src/records/text_records.ts'
import {
  CompositionInfoData,
  CompositionPartsData,
  CompositionsByForm,
} from '#src/server_answers/sections/composition_sections.ts'
import { ArtistsData } from '#src/server_answers/sections/object_lists.ts'
import {
  AlbumsRecordingsBrowserPageState,
  BrowserGroupFilters,
} from '#src/ui/lists/albums_recordings_browser_state.ts'
import {
  CompositionAlbumBrowserState,
  CompositionRecordingBrowserState,
} from '#src/ui/lists/object_browser_states.ts'
import {
  type ObjectPageCore,
  ObjectPageState,
  onLocalizedTexts,
} from '#src/ui/object_pages/object_page_state.ts'
import { onRecord } from '#src/ui/page_states/page_fragments.ts'

export type CompositionPageTab = 'overview' | 'info'

export interface CompositionSections {
  // Above the tabs
  header: CompositionInfoData
  // Overview
  top_performers: ArtistsData
  top_conductors: ArtistsData
  popular_form_by_composer: CompositionsByForm
  browsers: AlbumsRecordingsBrowserPageState
  // Info
  info: CompositionInfoData
  parts: CompositionPartsData
  description: Review
}

const part = (name: string) => `page.composition.${name}`

type CompositionPageCore = ObjectPageCore & Pick<Core, 'favoriteManager'>

/** What the server knows of a composition. It begins to load when it is made. */
export class CompositionPageState extends ObjectPageState<
  'header' | CompositionPageTab,
  CompositionSections
> {
  protected override readonly primarySections = {}
  readonly #filters: BrowserGroupFilters

  constructor(core: CompositionPageCore, compositionId: string) {
    super(core, 'CompositionDetails')
    this.#filters = new BrowserGroupFilters(core)
    this.addList('header', [onRecord(part('info'), 'header', CompositionInfoData)])
    this.addList('overview', [
      onRecord(part('top_performers'), 'top_performers', ArtistsData),
      onRecord(part('top_conductors'), 'top_conductors', ArtistsData),
      onRecord(part('popular_form_by_composer'), 'popular_form_by_composer', CompositionsByForm),
      this.onBrowser(part('info'), 'browsers', ({ jsonData }) => {
        const { compositionId: id } = CompositionInfoData.parse(jsonData)
        return new AlbumsRecordingsBrowserPageState({
          albums: new CompositionAlbumBrowserState(id),
          recordings: new CompositionRecordingBrowserState(id),
          filters: this.#filters,
          selectedBrowser: 'recordings',
        })
      }),
    ])
    this.addList('info', [
      onRecord(part('info'), 'info', CompositionInfoData),
      onRecord(part('parts'), 'parts', CompositionPartsData),
      onRecord(part('description'), 'description', Review),
      ...onLocalizedTexts(part('descriptionv2'), 'review'),
    ])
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
    this.#filters.dispose()
  }
}
