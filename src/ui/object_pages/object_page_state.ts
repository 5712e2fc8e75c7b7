import type { ReactNode } from 'react'
import type { ChangeNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import type { Core } from '#src/core/core.ts'
import { contentLanguagePair } from '#src/preferences/localization_preferences.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { LocalizedTextBlob } from '#src/records/text_records.ts'
import { ShowsData } from '#src/server_answers/sections/object_lists.ts'
import type { LatestAndPopularShowsData } from '#src/server_answers/sections/show_sections.ts'
import { ListedPageState } from '#src/ui/page_states/listed_page_state.ts'
import type { PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { OnFragment, OnFragments, PageFragment, sectionsOf } from '#src/ui/page_states/page_fragments.ts'

/** What the page of an object needs of the `Core`. */
export type ObjectPageCore = PageCore & Pick<Core, 'api'>

/** The page of an album, an artist, a composition or a genre. `Facts` are what the sections' views know of it. */
export abstract class ObjectPageState<
  List extends string,
  Payloads extends object,
  Facts = unknown,
> extends ListedPageState<List, Payloads, ObjectPageCore, Facts> {
  /** What people come to a list for: until these sections are there, it counts as loading. */
  protected abstract readonly primarySections: Readonly<Partial<Record<List, readonly string[]>>>
  readonly #browsers: ChangeNotifier[] = []

  /** Whether they have come since the page began to load. */
  hasPrimarySections(list: List): boolean {
    return this.containsRecentFragmentsWithKeys(this.lists[list], this.primarySections[list] ?? [])
  }

  override dispose(): void {
    super.dispose()
    for (const browser of this.#browsers.toReversed()) browser.dispose()
  }

  /** A section with a browser, made once the server has said whose page it is. It stays when the page loads again. */
  onBrowser<Key extends keyof Payloads & string>(
    type: string,
    key: Key,
    create: (info: ResponseFragment) => Payloads[Key] & ChangeNotifier,
    view: (browser: Payloads[Key], facts: Facts) => ReactNode,
  ): OnFragment<Facts> {
    let browser: (Payloads[Key] & ChangeNotifier) | undefined
    return new OnFragment(type, info => {
      const shown = (browser ??= this.#follow(create(info)))
      return new PageFragment(key, shown, (facts: Facts) => view(shown, facts))
    })
  }

  #follow<Made extends ChangeNotifier>(browser: Made): Made {
    browser.addListener(() => this.notifyListeners())
    this.#browsers.push(browser)
    return browser
  }

  /** The texts about the object, in the user's order of sources and languages. */
  protected localizedTexts(list: List, key: string): LocalizedTextBlob[] {
    const texts = this.lists[list].filter(section => section.key.startsWith(`${key}.`))
    return texts.map(({ payload }) => payload as LocalizedTextBlob)
  }
}

/** One section for each source and language that the user wants to read: "review" gives "review.wikipedia:en" and others. */
export const onLocalizedTexts = <Facts = unknown>(
  type: string,
  key: string,
  view: (text: LocalizedTextBlob, facts: Facts) => ReactNode = () => undefined,
): OnFragment<Facts>[] =>
  di
    .get(PreferencesManager)
    .browseSettings.contentLocalizationPreferences.filter(({ enabled }) => enabled)
    .map(contentLanguagePair)
    .map(pair => sectionsOf<Facts>(type)(`${key}.${pair}`, LocalizedTextBlob, view, { part: pair }))

const showsOf = ({ isEmpty, jsonData }: ResponseFragment): ShowsData =>
  isEmpty ? { shows: [] } : ShowsData.parse(jsonData)

/** The section "live_shows", of a page whose parts begin with `page`. */
export const onLatestAndPopularShows = <Facts>(
  page: string,
  view: (shows: LatestAndPopularShowsData, facts: Facts) => ReactNode,
): OnFragments<Facts> =>
  new OnFragments(
    [`${page}.latest_live_shows`, `${page}.popular_live_shows`],
    ([latest, popular]) => {
      const payload: LatestAndPopularShowsData = {
        latestShows: showsOf(latest!),
        popularShows: showsOf(popular!),
      }
      return new PageFragment('live_shows', payload, (facts: Facts) => view(payload, facts))
    },
    { buildWhenEmpty: true },
  )
