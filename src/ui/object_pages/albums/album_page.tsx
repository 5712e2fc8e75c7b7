/*
 * Builds the page of one album. AlbumPage creates the page's state for the requested id and leaves
 * the frame to BasePage; AlbumPageBody follows that state and fills in the header and the tabs.
 * The sections themselves come from the fragments in the state, drawn through the section builder,
 * with provisional ones at hand for the head. Screen width decides which tabs there are and where
 * the menu button stands.
 */
import { useS } from '#src/l10n/localizations.tsx'
import type { Album } from '#src/library/objects/album.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { firstOfLocalizedTexts, ObjectPageHeader, ObjectPageTabs } from '#src/ui/object_pages/object_page.tsx'
import { accentOf } from '#src/ui/object_pages/object_page_accents.ts'
import { DownloadStatusIndicator } from '#src/ui/objects/downloading/download_status_indicator.tsx'
import { ListenLaterIcon } from '#src/ui/objects/listen_later/listen_later_icon.tsx'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { useSectionBuilder } from '#src/ui/pages/page_sections.tsx'
import { TabletTouchTarget } from '#src/ui/sections/tablet_pieces.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { useScreenHeight } from './album_header.tsx'
import { provisionalAlbumSections, showAlbumMenu } from './album_page_sections.tsx'
import { AlbumPageState, type AlbumPageTab } from './album_page_state.ts'

/** An album: what it is, its tracks, who made it, and where to go on from there. */
export const AlbumPage = ({ albumId }: { albumId: string }) => (
  <BasePage
    pageLabel="Album"
    createPageState={core => new AlbumPageState(core, albumId)}
    createAccent={accentOf.album}
  >
    {state => <AlbumPageBody state={state} requestedId={albumId} />}
  </BasePage>
)

/** Wide screens have the facts and the review above the tabs. */
const albumPageTabs = (hasVersions: boolean, isWideScreen: boolean): AlbumPageTab[] => [
  'tracks',
  ...(isWideScreen ? [] : (['info'] as const)),
  'credits',
  ...(hasVersions ? (['versions'] as const) : []),
]

/**
 * Redraws whenever the state reports a change, which is how new parts from the server reach the
 * screen.
 */
function AlbumPageBody({ state, requestedId }: { state: AlbumPageState; requestedId: string }) {
  const s = useS()
  const core = useCore()
  const { isWideScreen } = useAppUiConfiguration()
  const screenHeight = useScreenHeight()
  useListenable(state)
  // The state's own id wins once it has one, and until then the requested id is used. Everything
  // below has to use this albumId, so that header, sections and menu speak of the same album.
  const { albumId = requestedId, hasVersions } = state
  const buildFromFragment = useSectionBuilder({ state, albumId, isWideScreen })
  // A tab's name does three jobs: it selects the list of sections, looks up the title in the
  // localized texts and ends the automation id. A new tab therefore needs a text of the same name.
  // The separator's extent is seven tenths of the screen, 560 for a height of 800, and 0 while no
  // height is known.
  return (
    <ObjectPageTabs
      kind="album"
      state={state}
      header={
        <ObjectPageHeader
          kind="album"
          objectId={albumId}
          isGone={state.isGone}
          titleFadeExtent={495}
          superTitleOf={album => album.albumArtist}
          accessoriesOf={album => <Accessories album={album} />}
          // Wide screens have the button below the title.
          showMenu={isWideScreen ? undefined : (context, album) => showAlbumMenu(context, core, state, album)}
        />
      }
      above="header"
      provisional={provisionalAlbumSections}
      tabs={albumPageTabs(hasVersions, isWideScreen).map(list => ({
        list,
        title: s[list],
        automationId: `album_tab_${list}`,
      }))}
      fixedSectionSeparatorVisibilityExtent={0.7 * (screenHeight ?? 0)}
      buildFromFragment={buildFromFragment}
      filter={firstOfLocalizedTexts}
      benchmarkIdentifier="AlbumPageMainScrollView"
    />
  )
}

/**
 * Takes a loaded album, not undefined: the header calls this with the album in hand.
 */
const Accessories = ({ album }: { album: Album }) => (
  <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
    <DownloadStatusIndicator item={album} automationId="album_download" />
    <TabletTouchTarget>
      <ListenLaterIcon object={album} automationId="album_listen_later" />
    </TabletTouchTarget>
  </View>
)
