/*
 * Opens a drawer with the other versions of an album and loads them from the album's page. Each
 * opening makes its own state object, which requests the page, and a view that listens to it and
 * moves from waiting to a list, a failure text or a text for none. The state lives as long as the
 * drawer: whoever opens it also disposes of it on closing.
 */
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { AlbumVersions } from '#src/server_answers/sections/album_sections.ts'
import { RoundLoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { coreKey } from '#src/ui/core_scope.tsx'
import { NavigationConfig } from '#src/ui/navigation/navigation_config.ts'
import { showDetailsDrawer } from '#src/ui/object_pages/details_drawer.tsx'
import type { ObjectPageCore } from '#src/ui/object_pages/object_page_state.ts'
import { AlbumVersionTile } from '#src/ui/objects/albums/album_versions.tsx'
import { ListedPageState } from '#src/ui/page_states/listed_page_state.ts'
import { onRecord } from '#src/ui/page_states/page_fragments.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { routeKey, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'

/** The page of the album has them; nothing else of it is of interest. */
class AlbumVersionsState extends ListedPageState<'versions', { versions: AlbumVersions }, ObjectPageCore> {
  constructor(core: ObjectPageCore, albumId: string) {
    super(core, 'AlbumDetails')
    // The list is declared before the request is made, so it is already in place when an answer
    // arrives. The name 'versions' given here is the one that the view asks payload for.
    this.addLists({ versions: [onRecord('page.album.versions', 'versions', AlbumVersions)] })
    this.load(() => core.api.getAlbumPage(albumId, di.get(PreferencesManager).browseSettings))
  }
}

/** The other versions of a disc, which is an album of its own. */
export const AlbumDiscVersionsDrawer = {
  show(context: ViewContext, albumId: string): void {
    // Made outside the view, so rendering the drawer again doesn't send a second request.
    const state = new AlbumVersionsState(context.read(coreKey)!, albumId)
    const closed = showDetailsDrawer(context, {
      drawerName: 'AlbumDiscVersions',
      title: S.of(context).otherVersions,
      children: <Versions state={state} />,
    })
    // With finally, the state is disposed of whether the drawer closes normally or its promise
    // fails. A failure still passes through to unawaited.
    unawaited(
      closed.finally(() => state.dispose()),
      'the versions of a disc',
    )
  },
}

function Versions({ state }: { state: AlbumVersionsState }) {
  const s = useS()
  // Read beneath the drawer's content, so that tapping a version closes the route this view stands
  // in.
  const route = useInherited(routeKey)
  useListenable(state)
  const { isLoading, loadFailed } = state
  const albumVersions = state.payload('versions', 'versions')
  // The versions come in groups, and the drawer shows them as one run: groups of two and one
  // become three tiles. Before there is an answer the fallback object gives an empty list.
  const versions = Object.values(albumVersions ?? {}).flat()
  if (versions.length === 0) {
    // An empty list has several meanings. No answer yet, while loading without a failure, shows
    // the indicator; no answer after a failure shows the error text. An answer that holds no
    // versions says that there are none, whatever the loading state is.
    const isAwaited = !albumVersions && isLoading && !loadFailed
    return (
      <View style={{ flex: 1, alignItems: 'center', justifyContent: 'center' }}>
        {isAwaited ? (
          <RoundLoadingIndicator />
        ) : (
          <BodyText bodyTextType="bodyText1" colorId={colorIds.secondaryText}>
            {!albumVersions && loadFailed ? s.failedToLoadAlbum : s.noOtherVersions}
          </BodyText>
        )}
      </View>
    )
  }
  return (
    <ScrollView style={{ flex: 1 }}>
      <View style={{ padding: 16 }}>
        {versions.map((version, index) => (
          <View key={version.albumId}>
            {index > 0 && <StandardSeparator style={{ marginVertical: 16 }} />}
            <AlbumVersionTile
              version={version}
              isInDrawer
              navigator={NavigationConfig.currentNavigatorState}
              onTap={() => route?.close()}
            />
          </View>
        ))}
      </View>
    </ScrollView>
  )
}
