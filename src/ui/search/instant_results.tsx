import type { ReactNode } from 'react'
import { showsOfflineContent } from '#src/connectivity/network/answers/screen_answer.ts'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { SecondaryTextLink } from '#src/design_system/controls/text_links.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { useConnectivity } from '#src/ui/connectivity_app_providers.tsx'
import { RoundLoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { AnimatedVisibility } from '#src/ui/layout/animated_visibility.tsx'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { InverseHighlightedSearchBodyScheme } from '#src/ui/lists/highlighted_texts.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { BadgeScope } from '#src/ui/objects/album_badge_set.tsx'
import { AlbumRow } from '#src/ui/objects/albums/album_row.tsx'
import { ArtistRow } from '#src/ui/objects/artists/artist_row.tsx'
import { CompositionRow } from '#src/ui/objects/compositions/composition_row.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { PlaylistRow } from '#src/ui/objects/playlists/playlist_row.tsx'
import { TrackRow } from '#src/ui/objects/tracks/track_row.tsx'
import { connectionErrorTypeOf, ResultsErrorIndicator } from '#src/ui/pages/page_messages.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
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
  useListenable(state)
  const connectionError = useConnectivity(connectionErrorTypeOf)
  const lacksServer = useConnectivity(showsOfflineContent) || state.loadFailed
  const { objects, isSearching } = state
  const hasObjects = objects.length > 0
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
                  style={{ alignSelf: 'center', marginTop: 10, marginBottom: 16 }}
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

function InstantSearchRow({ found }: { found: InstantSearchObject }) {
  const row = useRowOf(found)
  return row && <View style={{ paddingBottom: 24 }}>{row}</View>
}

function useRowOf({ type, id }: InstantSearchObject): ReactNode {
  const context = useViewContext()
  const { recentManager, playlistManager } = useCore()
  const onTap = () => recentManager.recordInstantSearchResult(type, id)
  const row = {
    onTap,
    activatedBackgroundColorId: colorIds.pressHighlight,
    automationId: 'search_instant_row',
  }
  switch (type) {
    case 'album':
      return (
        <CoreObjectWidget
          type="album"
          objectId={id}
          builder={album => <AlbumRow {...row} album={album} showType showDownloadIcon={false} />}
        />
      )
    case 'artist':
      return (
        <CoreObjectWidget
          type="artist"
          objectId={id}
          builder={artist => (
            <ArtistRow
              {...row}
              artist={artist}
              showType
              onTap={() => {
                onTap()
                Navigate.artistPage(context, id)
              }}
            />
          )}
        />
      )
    case 'track':
      return <TrackRow {...row} trackId={id} showAnnotation />
    case 'composition':
      return <CompositionRow {...row} compositionId={id} additionalDetailType="composer" />
    case 'playlist': {
      const playlist = playlistManager.getPlaylist(id)
      return playlist && <PlaylistRow {...row} playlist={playlist} showType showDownloadIcon={false} />
    }
  }
}
