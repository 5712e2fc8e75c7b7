import type * as z from 'zod'
import { filterTextOf } from '#common/text_filter.ts'
import type { LiveRadioCategory, Station } from '#src/records/live_radio.ts'
import {
  LiveRadioCategoriesData,
  LiveRadioCategoryData,
  LiveRadioLanguagesData,
  StationsData,
} from '#src/server_answers/sections/radio_sections.ts'
import type { ObjectPageCore } from '#src/ui/object_pages/object_page_state.ts'
import { ListedPageState } from '#src/ui/page_states/listed_page_state.ts'
import { onRecord } from '#src/ui/page_states/page_fragments.ts'

const records = {
  category_info: LiveRadioCategoryData,
  recently_played: StationsData,
  local_stations: StationsData,
  categories: LiveRadioCategoriesData,
  popular_stations: StationsData,
  stations: StationsData,
  languages: LiveRadioLanguagesData,
} satisfies Record<string, z.ZodType>

type SectionName = keyof typeof records
type Payloads = { [Name in SectionName]: z.infer<(typeof records)[Name]> }
export type StationSectionName = 'recently_played' | 'local_stations' | 'popular_stations' | 'stations'

/** By what the server chooses stations. */
export interface StationChoice {
  /** Of local stations, in kilometres; none: as the server thinks. */
  readonly maxDistance?: number | undefined
  /** None: whatever is spoken there. */
  readonly requireLanguages?: readonly string[] | undefined
}

interface Page {
  readonly name: string
  readonly categoryId?: string
  /** In their order on the page. */
  readonly sections: readonly SectionName[]
}

const entrance: Page = {
  name: 'LiveRadioPage',
  sections: ['recently_played', 'local_stations', 'categories', 'popular_stations', 'languages'],
}

/** Those whose names have the filter text in them. */
export function withNameLike<T extends { name: string }>(all: readonly T[], textFilter = ''): readonly T[] {
  const text = textFilter.toLowerCase()
  return all.filter(({ name }) => name.toLowerCase().includes(text))
}

/** Stations of live radio, and their categories. It begins to load when it is made. */
export class LiveRadioPageState extends ListedPageState<'sections', Payloads, ObjectPageCore> {
  #choice: StationChoice = {}
  #textFilter: string | undefined

  constructor(core: ObjectPageCore, { name, categoryId, sections }: Page = entrance) {
    super(core, name)
    this.addLists({
      sections: sections.map(section =>
        onRecord(`page.liveradio.${section}`, section, records[section], { clearsWhenEmpty: true }),
      ),
    })
    this.load(() => core.api.getLiveRadioPage({ categoryId, ...this.#choice }))
  }

  get choice(): StationChoice {
    return this.#choice
  }

  /** Loads the page anew. */
  choose(choice: StationChoice): void {
    this.#choice = { ...this.#choice, ...choice }
    this.reload()
  }

  get textFilter(): string | undefined {
    return this.#textFilter
  }

  /** It lasts as long as the page. */
  set textFilter(typed: string | undefined) {
    const text = filterTextOf(typed)
    if (text === this.textFilter) return
    this.#textFilter = text
    this.notifyListeners()
  }

  /** Those that the filter text leaves. */
  stationsOf(section: StationSectionName): readonly Station[] {
    return this.#matches(this.payload('sections', section)?.stations)
  }

  /** Those that the filter text leaves. */
  get categories(): readonly LiveRadioCategory[] {
    return this.#matches(this.payload('sections', 'categories')?.categories)
  }

  /** Of all that the server has sent, whatever is searched for. */
  get lastCategoryId(): string | undefined {
    return this.payload('sections', 'categories')?.categories.at(-1)?.categoryId
  }

  get languages(): readonly string[] {
    return this.payload('sections', 'languages')?.languages ?? []
  }

  /** Whether there are any stations, as far as that is known. */
  get isNotEmpty(): boolean {
    return this.#textFilter !== undefined || this.hasAnything || this.isLoading || this.loadFailed
  }

  get hasFilterMatches(): boolean {
    return this.#textFilter === undefined || this.hasAnything || this.isLoading
  }

  protected get hasAnything(): boolean {
    const sections = ['recently_played', 'local_stations', 'popular_stations', 'stations'] as const
    return this.categories.length > 0 || sections.some(section => this.stationsOf(section).length > 0)
  }

  #matches<T extends { name: string }>(all: readonly T[] = []): readonly T[] {
    return withNameLike(all, this.#textFilter)
  }
}

const categorySections = ['category_info', 'local_stations', 'categories', 'stations'] as const

/** The stations of one category, and the categories within it. */
export class LiveRadioCategoryPageState extends LiveRadioPageState {
  constructor(core: ObjectPageCore, categoryId: string) {
    super(core, {
      name: 'LiveRadioCategoryPage',
      categoryId,
      sections: [...categorySections, 'languages'],
    })
  }

  get category(): LiveRadioCategory | undefined {
    return this.payload('sections', 'category_info')?.category
  }

  /** A category may have nothing. */
  override get isNotEmpty(): boolean {
    return true
  }

  override get hasFilterMatches(): boolean {
    const isComplete =
      !(this.isLoading || this.loadFailed) ||
      categorySections.every(section => this.payload('sections', section))
    return this.textFilter === undefined || this.hasAnything || !isComplete
  }
}
