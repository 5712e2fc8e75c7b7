/*
 * Builds sample pages of the search UI that need no server. Five fixed texts become recent
 * searches, which a stubbed recent manager hands out through an observable that emits at once.
 * That one manager goes both into the data that the two recent-search sections read and into the
 * core that the page is wrapped in. The sections differ in nothing but whether they are expanded,
 * and the same texts fill the carousel of chips.
 */
import { of } from 'rxjs'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { HighlightedSubstringRefStringContainer } from '#src/design_system/controls/texts/highlighted_substring_text.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section } from '#src/design_system/gallery/section.tsx'
import type { RecentManager } from '#src/library/recents/recent_manager.ts'
import type { Recent } from '#src/server_answers/recent.ts'
import {
  HighlightedBrowserBodyText,
  InverseHighlightedSearchBodyScheme,
} from '#src/ui/lists/highlighted_texts.tsx'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { RecentSearchesSection } from './recent_searches.tsx'
import { RecentSearchesData } from './search_page_state.ts'
import { SimpleTextChip, TextChipCarousel } from './text_chips.tsx'

/**
 * Five texts are more than the three rows of a collapsed section, so the two sections look
 * different. The long one tries out the cutting of a row, the Arabic one a text that runs from
 * right to left.
 */
const texts = ['tidewater', 'letters to the lighthouse, and other songs', 'نهر', 'folk', 'reed']
const recents = texts.map((text, index): Recent => {
  const nothing = { album: undefined, artist: undefined, track: undefined, composition: undefined }
  // The undefined tag matters here, since the section leaves out recents that have one.
  const more = { genre: undefined, station: undefined, tag: undefined, playlist: undefined }
  const time = '2026-01-01T00:00:00Z'
  return { ...nothing, ...more, recentId: `${index}`, time, type: 'search', profileId: 'me', count: 1, text }
})
/**
 * The double cast hides from the type checker that only two methods are added, so a sample that
 * needs another would fail when it runs. Removing does nothing, hence the rows stay.
 */
const recentManager = Object.assign(new ChangeNotifier(), {
  getRecentSearches: () => of(recents),
  deleteRecent: () => {},
}) as unknown as RecentManager
const core = Object.assign(new SampleCore(), { recentManager })
const data = new RecentSearchesData({ recentManager })

/** What searching consists of. */
export const searchPages = routedPages('searching', () => (
  <SampleCoreScope core={core}>
    <RecentSearchesSection data={data} isExpanded={false} onSearch={() => {}} />
    <RecentSearchesSection data={data} isExpanded onSearch={() => {}} />
    <Section title="What is typed, and what completes it">
      <HighlightedSubstringRefStringContainer searchText="tide" searchRegExp={/tide/iu}>
        <HighlightedBrowserBodyText bodyTextType="bodyText1" text="Tidewater" />
        <InverseHighlightedSearchBodyScheme>
          <HighlightedBrowserBodyText bodyTextType="bodyText1" text="Tidewater" />
        </InverseHighlightedSearchBodyScheme>
      </HighlightedSubstringRefStringContainer>
    </Section>
    <TextChipCarousel chips={texts.map(text => <SimpleTextChip key={text} text={text} onTap={() => {}} />)} />
  </SampleCoreScope>
))
