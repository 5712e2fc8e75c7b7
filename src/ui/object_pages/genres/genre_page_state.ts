import { di } from '#common/service_locator.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { GenreFull } from '#src/records/genre_records.ts'
import { type ObjectPageCore, ObjectPageState } from '#src/ui/object_pages/object_page_state.ts'
import type { PageFragmentReceptionSynopsis } from '#src/ui/page_states/page_state.ts'
import {
  type GenrePageFacts,
  genreSections,
  type RecommendedAlbumsAndArtistsData,
} from './genre_page_sections.tsx'

/** What others ask the page for. */
interface GenrePayloads {
  header: GenreFull
  recommended_albums_and_artists: RecommendedAlbumsAndArtistsData
}

const classical = 'Classical'

/** What the server knows of a genre. It begins to load when it is made. */
export class GenrePageState extends ObjectPageState<'sections', GenrePayloads, GenrePageFacts> {
  protected override readonly primarySections = { sections: ['header', 'your_albums'] }

  /** The server knows a genre by its name. */
  constructor(core: ObjectPageCore, genreId: string) {
    super(core, 'GenreDetails')
    this.addLists({ sections: genreSections() })
    this.load(() => core.api.getGenrePage(genreId, di.get(PreferencesManager).browseSettings))
  }

  get genre(): GenreFull | undefined {
    return this.payload('sections', 'header')
  }

  get isClassical(): boolean {
    const { name, parent } = this.genre ?? {}
    return name === classical || parent === classical
  }

  override get receptionSynopsis(): PageFragmentReceptionSynopsis {
    return this.hasPrimarySections('sections') ? 'primarySet' : 'none'
  }
}
