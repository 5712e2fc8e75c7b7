import { di } from '#common/service_locator.ts'
import type { Core } from '#src/core/core.ts'
import { contentLanguagePair } from '#src/preferences/localization_preferences.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { LocalizedTextBlob } from '#src/records/text_records.ts'
import { ListedPageState, onRecord } from '#src/ui/pages/listed_page_state.ts'
import type { PageCore } from '#src/ui/pages/multipart_page_state.ts'
import type { OnFragment } from '#src/ui/pages/page_fragments.ts'

/** What the page of an object needs of the `Core`. */
export type ObjectPageCore = PageCore & Pick<Core, 'api'>

/**
 * The page of an album, an artist, a composition or a genre. `Sections` says what each section shows, by the section's key.
 */
export abstract class ObjectPageState<List extends string, Sections extends object> extends ListedPageState<
  List,
  ObjectPageCore
> {
  /** What people come to a list for: until these sections are there, it counts as loading. */
  protected abstract readonly primarySections: Readonly<Partial<Record<List, readonly string[]>>>

  /** Whether they have come since the page began to load. */
  hasPrimarySections(list: List): boolean {
    return this.containsRecentFragmentsWithKeys(this.lists[list], this.primarySections[list] ?? [])
  }

  /** What the first section with this key shows; none until it is there. */
  payload<Key extends keyof Sections & string>(list: List, key: Key): Sections[Key] | undefined {
    return this.lists[list].find(section => section.key === key)?.payload as Sections[Key] | undefined
  }

  /** The texts about the object, in the user's order of sources and languages. */
  protected localizedTexts(list: List, key: string): LocalizedTextBlob[] {
    const texts = this.lists[list].filter(section => section.key.startsWith(`${key}.`))
    return texts.map(({ payload }) => payload as LocalizedTextBlob)
  }
}

/** One section for each source and language that the user wants to read: "review" gives "review.wikipedia:en" and others. */
export const onLocalizedTexts = (type: string, key: string): OnFragment[] =>
  di
    .get(PreferencesManager)
    .browseSettings.contentLocalizationPreferences.filter(({ enabled }) => enabled)
    .map(contentLanguagePair)
    .map(pair => onRecord(`${type}.${pair}`, `${key}.${pair}`, LocalizedTextBlob))
