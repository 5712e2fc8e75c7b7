/*
 * Shows the answer to a text that is still being typed. The state object holds the found objects,
 * whether a search is running and whether loading failed; connectivity decides with it between
 * rows, a loading indicator and a message. Rows may stay in sight while the next search runs,
 * since the indicator sits below them in a swapper of its own. A message waits until no search is
 * running.
 */
import { showsOfflineContent } from '#src/connectivity/network/answers/screen_answer.ts'
import { SecondaryTextLink } from '#src/design_system/controls/buttons/text_links.tsx'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { useConnectivity } from '#src/ui/connectivity_app_providers.tsx'
import { RoundLoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { AnimatedVisibility } from '#src/ui/layout/animated_visibility.tsx'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { InverseHighlightedSearchBodyScheme } from '#src/ui/lists/highlighted_texts.tsx'
import { BadgeScope } from '#src/ui/objects/album_badge_set.tsx'
import { rowOfNamed } from '#src/ui/objects/named_objects.tsx'
import { connectionErrorTypeOf, ResultsErrorIndicator } from '#src/ui/pages/page_messages.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import type { InstantSearchObject, InstantSearchState } from './search_page_state.ts'

export interface InstantSearchResultsSectionProps {
  state: InstantSearchState
  /** Asks for all that there is. */
  onSeeAll: () => void
}

/** What is found while somebody types, or why nothing is. */
export function InstantSearchResultsSection({ state, onSeeAll }: InstantSearchResultsSectionProps) {
  const s = useS()
  const padding = usePagePadding()
  // The fields read below belong to an object that stays the same while its contents change, so
  // without this the section wouldn't follow them.
  useListenable(state)
  const connectionError = useConnectivity(connectionErrorTypeOf)
  // Being offline and a failed load count alike: either hides the rows, even when objects are
  // still held, and lets a connection message take the place of "noResultsFound".
  const lacksServer = useConnectivity(showsOfflineContent) || state.loadFailed
  const { objects, isSearching } = state
  // Decides both the link to all results and the message. With the server at hand, no objects and
  // a running search give the indicator alone; once the search ends, still without objects, the
  // message comes.
  const hasObjects = objects.length > 0
  // The row keys join type and id, because objects of two types may have the same id: "artist 7"
  // and "album 7" stay apart.
  return (
    <View style={{ paddingTop: 12 }}>
      <BadgeScope of="instantResults">
        <InverseHighlightedSearchBodyScheme>
          <AnimatedVisibility visible={!lacksServer}>
            <View style={padding}>
              {objects.map(found => (
                <InstantSearchRow key={`${found.type} ${found.id}`} found={found} />
              ))}
              {hasObjects && (
                <SecondaryTextLink
                  text={s.seeAllResults}
                  automationId="search_see_all_results"
                  onTap={onSeeAll}
                  style={{ alignSelf: 'center', marginTop: 10 }}
                />
              )}
            </View>
          </AnimatedVisibility>
        </InverseHighlightedSearchBodyScheme>
      </BadgeScope>
      <AnimatedContentSwapper alignment="fill">
        {isSearching && <RoundLoadingIndicator />}
      </AnimatedContentSwapper>
      <AnimatedContentSwapper alignment="fill" rate="fast">
        {!isSearching && (lacksServer || !hasObjects) && (
          <ResultsErrorIndicator
            pageState={state}
            errorType={lacksServer ? connectionError : 'noResultsFound'}
          />
        )}
      </AnimatedContentSwapper>
    </View>
  )
}

function InstantSearchRow({ found: { type, id } }: { found: InstantSearchObject }) {
  const core = useCore()
  // The tap given here records the object as an instant search result; this component does no
  // navigating itself.
  const options = {
    onTap: () => core.recentManager.recordInstantSearchResult(type, id),
    activatedBackgroundColorId: colorIds.pressHighlight,
    automationId: 'search_instant_row',
    // A track says it among its texts, and a work by who has composed it.
    showType: type !== 'track' && type !== 'composition',
    showAnnotation: true,
  }
  // There may be no row for an object. The padding is added only around a real row, so that such
  // an object leaves no gap of 24 in the list.
  const row = rowOfNamed(core, { objectType: type, objectId: id }, options)
  return row && <View style={{ paddingBottom: 24 }}>{row}</View>
}
