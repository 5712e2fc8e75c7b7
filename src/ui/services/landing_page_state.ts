/*
 * Loads a streaming service's page and sorts its parts into the lists of its tabs. A subclass
 * passes a description of the page to the constructor, which declares the lists, connects the log
 * and sends the first request. From then on each change of the state is told to the log, until
 * `dispose` closes it.
 */
import type { Observable } from 'rxjs'
import { di } from '#common/service_locator.ts'
import type { BrowseSettings } from '#src/preferences/browse_settings.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { API } from '#src/server_api/api.ts'
import { ListedPageState } from '#src/ui/page_states/listed_page_state.ts'
import type { PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import type { PageFragmentBuilder } from '#src/ui/page_states/page_fragments.ts'
import { LandingLog, type LandingLogWords } from './landing_log.ts'

/**
 * `open` is called for each load, not once, so it has to return a fresh request each time.
 */
interface LandingPage<Tab extends string> {
  readonly pageName: string
  readonly tabs: Readonly<Record<Tab, readonly PageFragmentBuilder[]>>
  open(api: API, settings: BrowseSettings): Observable<ResponseFragment>
  readonly log?: LandingLogWords<Tab>
}

/** A streaming service's page, in tabs of sections. It begins to load when it is made. */
export abstract class LandingPageState<
  Tab extends string,
  Payloads extends object = object,
> extends ListedPageState<Tab, Payloads> {
  readonly #page: LandingPage<Tab>
  readonly #log: LandingLog<Tab> | undefined

  /**
   * The order matters: `loadPage` needs `#page`, the log reads lists that have to be there, and
   * the listener has to be in place before loading starts, or the first changes would go unlogged.
   */
  constructor(core: PageCore, page: LandingPage<Tab>) {
    super(core, page.pageName)
    this.#page = page
    this.#log = page.log && new LandingLog(page.log)
    this.addLists(page.tabs)
    this.addListener(() => this.#log?.tell(this.lists))
    this.loadPage()
  }

  /** With the settings of the moment, as each time that it is loaded again. */
  loadPage(): void {
    this.load(() => this.#page.open(di.get(API), di.get(PreferencesManager).browseSettings))
  }

  override dispose(): void {
    // Writes the closing line, if the page has one, before the base class lets go of its own
    // things.
    this.#log?.close()
    super.dispose()
  }
}
