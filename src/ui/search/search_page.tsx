/*
 * Draws the search page around a `SearchFaceState`, whose `kind` decides which sections stand
 * below the field. Typed text goes from the field into that state, which hands it on to the
 * instant search; a submitted text, or the wish to see all instant results, goes through
 * `executeFullResultsSearch` and ends at the kind `results`. What was fetched lives in the
 * `SearchPageState` that `BasePage` is told how to create, while the face state is made here and
 * also answers to back and to the tab being chosen again.
 */
import { useEffect, useRef } from 'react'
import { offlineModeOn } from '#src/connectivity/network/answers/screen_answer.ts'
import { PrimaryToggleIconButton } from '#src/design_system/controls/buttons/toggle_buttons.tsx'
import { HighlightedSubstringRefStringContainer } from '#src/design_system/controls/texts/highlighted_substring_text.tsx'
import { SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useConnectivity } from '#src/ui/connectivity_app_providers.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { AnimatedVisibility, FadeInPresent } from '#src/ui/layout/animated_visibility.tsx'
import { usePageMargins } from '#src/ui/layout/page_margin.tsx'
import { DefaultSearchEditBox } from '#src/ui/lists/search_edit_boxes.tsx'
import { MusicAppPageRoute } from '#src/ui/navigation/music_app_page_route.ts'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import {
  StandardAppBarHeaderSliver,
  scrollResponseHeaderCollapseKey,
} from '#src/ui/pages/headers/page_headers.tsx'
import { dropOfTitle, StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { ResultsErrorIndicator } from '#src/ui/pages/page_messages.tsx'
import { useRevivedEnteredState } from '#src/ui/scrolling/revived_page_scroll_offset.tsx'
import { EdgeScrollOffVisibility } from '#src/ui/scrolling/scroll_helpers.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { useBackGuard } from '#toolkit/views/navigator.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { InstantSearchResultsSection } from './instant_results.tsx'
import { LandingSections } from './landing_sections.tsx'
import { type KeptSearch, SearchFaceState } from './search_face_state.ts'
import { SearchPageState } from './search_page_state.ts'
import { SearchResultsSection } from './search_results.tsx'

/** Where everything can be searched for, in the library and beyond it. */
export const SearchPage = () => (
  <BasePage pageLabel="Search" createPageState={core => new SearchPageState(core)}>
    {state => <SearchPageContent state={state} />}
  </BasePage>
)

/**
 * Makes the state of the field in the first render and returns the same one ever after. The kept
 * search has to be read before that, because the constructor runs it at once and sets the library
 * filter first. A page given up at the results for 'nils' with the filter on is thus made with
 * that text, the filter on and the kind `results`.
 */
function useSearchFace(pageState: SearchPageState): SearchFaceState {
  const context = useViewContext()
  const { recentManager } = useCore()
  const made = useRef<SearchFaceState>(undefined)
  // The ref is still empty when this line first runs, so it is read inside the callback and not
  // before. `searchToKeep` gives something only while results are shown; of a page left in the
  // middle of typing nothing is kept.
  const kept = useRevivedEnteredState<KeptSearch>('search', () => made.current?.searchToKeep)
  // Only the first render constructs anything. A later change of `kept` or `pageState` doesn't
  // reach the state that is there.
  made.current ??= new SearchFaceState({ pageState, recentManager, kept })
  const search = made.current
  // Disposing closes the face. `SearchFaceState` checks for that before it emits, so a late change
  // of the text does no harm.
  useEffect(() => () => search.dispose(), [search])
  // `goBack` acts as well as answers: from results it empties the field and shows the recent
  // searches, from typing or the recent searches it returns to the landing. Away from the landing
  // the page may go only if the navigator can pop and the field is blank and has the focus.
  // Without a navigator `canPop` counts as false.
  useBackGuard(() => search.goBack(context.navigator?.canPop ?? false))
  useEffect(() => {
    // On any other kind of route there is no handler to set, and the page does without `restart`.
    const { route } = context
    if (route instanceof MusicAppPageRoute) route.onReselected = () => search.restart()
  }, [context, search])
  return search
}

/**
 * `LandingSections` is mounted whatever the kind is and gets `search` to go by, while the instant
 * and the full results are mounted for their own kind alone and so never stand together.
 */
function SearchPageContent({ state }: { state: SearchPageState }) {
  const search = useSearchFace(state)
  const s = useS()
  const { kind } = useStateOf(search.face)
  // Off the landing the heading gets a fixed collapse of 1, which with its collapsed height of 0
  // leaves the room to the field, and the back button appears. The offline message belongs to the
  // landing alone.
  const isLanding = kind === 'landing'
  // In all other cases the page's frame says what is wrong.
  const isOfflineByChoice = useConnectivity(offlineModeOn)
  // An empty text merely takes the focus from the field; nothing is recorded or searched for then.
  const execute = (text: string) => search.executeFullResultsSearch(text)
  return (
    <HighlightedSubstringRefStringContainer>
      <StandardScrollViewPageBody
        controller={search.scrollController}
        loadingError={() =>
          isLanding && isOfflineByChoice && hasNothingToOffer(state) && <ResultsErrorIndicator />
        }
        header={
          <>
            <Inherited of={scrollResponseHeaderCollapseKey} value={isLanding ? undefined : 1}>
              <Heading />
            </Inherited>
            <UiLogPoint sectionName="Search header">
              <StandardAppBarHeaderSliver
                expandedHeight={60}
                showBackButton={!isLanding}
                automationIdPrefix="search"
                title={
                  <DefaultSearchEditBox
                    state={search}
                    hintText={s.searchForArtistsTracksAlbumsEtc}
                    onSubmitted={execute}
                  />
                }
              />
            </UiLogPoint>
          </>
        }
      >
        <AnimatedVisibility visible={kind === 'results'}>
          <LibraryFilter state={state.searchResultsState} />
        </AnimatedVisibility>
        <LandingSections state={state} search={search} />
        {kind === 'instant' && (
          <FadeInPresent key="instant">
            <InstantSearchResultsSection
              state={state.instantSearchState}
              onSeeAll={() => execute(search.searchTextEditingController.text)}
            />
          </FadeInPresent>
        )}
        {kind === 'results' && (
          <FadeInPresent key="results">
            <SearchResultsSection state={state.searchResultsState} />
          </FadeInPresent>
        )}
      </StandardScrollViewPageBody>
    </HighlightedSubstringRefStringContainer>
  )
}

/** What was searched for of late is there without the server. */
const hasNothingToOffer = ({ loadFailed, fragments }: SearchPageState) =>
  loadFailed && fragments.every(({ key }) => key === 'recent_searches')

/** It scrolls away, and makes room for a search. */
function Heading() {
  // Needed twice, as the text and to work out the padding above it, so that both follow the
  // language together.
  const title = useS().search
  return (
    <StandardAppBarHeaderSliver
      expandedHeight={60}
      collapsedHeight={0}
      showBackButton={false}
      showSeparator={false}
      showLoadingIndicator={false}
      title={
        <EdgeScrollOffVisibility>
          <SerifHeadingText
            headingType="heading2"
            automationId="search_heading"
            // It stands in the middle of the header.
            style={{ paddingTop: 2 * dropOfTitle(title) }}
          >
            {title}
          </SerifHeadingText>
        </EdgeScrollOffVisibility>
      }
    />
  )
}

/** Leaves only what is in the library of what was found. */
function LibraryFilter({ state }: { state: SearchPageState['searchResultsState'] }) {
  // A press flips the state, and the new value that `toggleInLibraryOnly` returns is what the
  // button shows next: from false it returns true, hence 'activated'. The server isn't asked
  // again, as the sections choose from what they already have. The setting outlasts a search,
  // because `clear` leaves it alone.
  const s = useS()
  const { start } = usePageMargins()
  return (
    <UiLogPoint itemDescription="LibraryFilterToggleButton">
      <View style={{ paddingStart: start, paddingTop: 8 }}>
        <PrimaryToggleIconButton
          sizeCategory="small"
          automationId="search_library_filter"
          accessibilityLabel={s.myLibrary}
          initialActivationState={state.inLibraryOnly ? 'activated' : 'deactivated'}
          stateChangeValidator={() => (state.toggleInLibraryOnly() ? 'activated' : 'deactivated')}
        >
          <Icon name="library" />
        </PrimaryToggleIconButton>
      </View>
    </UiLogPoint>
  )
}
