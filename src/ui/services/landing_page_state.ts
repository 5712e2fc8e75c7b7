import type { Observable } from 'rxjs'
import type * as z from 'zod'
import { di } from '#common/service_locator.ts'
import type { BrowseSettings } from '#src/preferences/browse_settings.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { API } from '#src/server_api/api.ts'
import { MultipartLoader } from '#src/ui/pages/multipart_loader.ts'
import { MultipartPageState, type PageCore } from '#src/ui/pages/multipart_page_state.ts'
import { type FragmentOptions, OnFragment, PageFragment } from '#src/ui/pages/page_fragments.ts'

/** What a section comes as, the key by which views know it, and how it is read. */
export type SectionLine = readonly [type: string, key: string, record: z.ZodType, options?: FragmentOptions]

/** For a section that later ones wait for; on these pages most don't. */
export const awaited: FragmentOptions = { holdsLaterSections: true }

interface LandingPage<Tab extends string> {
  readonly pageName: string
  /** What the types of all its sections begin with. */
  readonly prefix: string
  readonly tabs: Readonly<Record<Tab, readonly SectionLine[]>>
  open(api: API, settings: BrowseSettings): Observable<ResponseFragment>
}

type Tabs<Tab extends string> = Record<Tab, readonly PageFragment[]>

/** A streaming service's page, in tabs of sections. It begins to load when it is made. */
export abstract class LandingPageState<Tab extends string> extends MultipartPageState {
  readonly #page: LandingPage<Tab>
  readonly #tabs = {} as Tabs<Tab>

  constructor(core: PageCore, page: LandingPage<Tab>) {
    super(core, page.pageName)
    this.#page = page
    for (const tab of Object.keys(page.tabs) as Tab[]) this.#addTab(tab)
    this.loadPage()
  }

  /** The sections that have come. */
  get tabs(): Readonly<Tabs<Tab>> {
    return this.#tabs
  }

  /** With the settings of the moment, as each time that it is loaded again. */
  loadPage(): void {
    this.load(() => this.#page.open(di.get(API), di.get(PreferencesManager).browseSettings))
  }

  #addTab(tab: Tab): void {
    const { prefix, tabs } = this.#page
    const builders = tabs[tab].map(
      ([type, key, record, options]) =>
        new OnFragment(prefix + type, ({ jsonData }) => new PageFragment(key, record.parse(jsonData)), {
          holdsLaterSections: false,
          ...options,
        }),
    )
    const loader = new MultipartLoader(builders, this)
    this.#tabs[tab] = loader.fragments
    loader.addListener(() => {
      this.#tabs[tab] = loader.fragments
      this.notifyListeners()
    })
  }
}
