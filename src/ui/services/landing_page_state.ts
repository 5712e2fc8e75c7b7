import type { Observable } from 'rxjs'
import type * as z from 'zod'
import { di } from '#common/service_locator.ts'
import type { BrowseSettings } from '#src/preferences/browse_settings.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { API } from '#src/server_api/api.ts'
import { ListedPageState } from '#src/ui/page_states/listed_page_state.ts'
import type { PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import type { FragmentOptions } from '#src/ui/page_states/page_fragments.ts'
import { onRecord } from '#src/ui/page_states/page_fragments.ts'

/** What a section comes as, the key by which views know it, and how it is read. */
export type SectionLine = readonly [type: string, key: string, record: z.ZodType, options?: FragmentOptions]

/** For a section that later ones wait for; on these pages most don't. */
export const awaited: FragmentOptions = { holdsLaterSections: true }

interface LandingPage<Tab extends string> {
  readonly pageName: string
  /** What the types of all its sections begin with. */
  readonly prefix: string
  readonly tabs: Readonly<Record<Tab, readonly SectionLine[]>>
  /** Of all sections that don't say otherwise. */
  readonly options?: FragmentOptions
  open(api: API, settings: BrowseSettings): Observable<ResponseFragment>
}

/** A streaming service's page, in tabs of sections. It begins to load when it is made. */
export abstract class LandingPageState<Tab extends string> extends ListedPageState<Tab> {
  readonly #page: LandingPage<Tab>

  constructor(core: PageCore, page: LandingPage<Tab>) {
    super(core, page.pageName)
    this.#page = page
    const { prefix, tabs, options: common } = page
    for (const tab of Object.keys(tabs) as Tab[])
      this.addList(
        tab,
        tabs[tab].map(([type, key, record, options]) =>
          onRecord(prefix + type, key, record, { holdsLaterSections: false, ...common, ...options }),
        ),
      )
    this.loadPage()
  }

  /** With the settings of the moment, as each time that it is loaded again. */
  loadPage(): void {
    this.load(() => this.#page.open(di.get(API), di.get(PreferencesManager).browseSettings))
  }
}
