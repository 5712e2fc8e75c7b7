/*
 * Puts together the page of one live show. BasePage creates a LiveShowPageState, which starts
 * loading as it is made, and Body lays out its lists as a header above two tabs. Until the
 * server's sections are there, provisional ones hold the place of the head and the play controls.
 */
import { useS } from '#src/l10n/localizations.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { TabletPageMargin } from '#src/ui/layout/page_margin.tsx'
import { ObjectPageHeader, ObjectPageTabs } from '#src/ui/object_pages/object_page.tsx'
import { accentOf } from '#src/ui/object_pages/object_page_accents.ts'
import { ListenLaterIcon } from '#src/ui/objects/listen_later/listen_later_icon.tsx'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { useSectionBuilder } from '#src/ui/pages/page_sections.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { provisionalShowSections, showLiveShowMenu } from './show_page_sections.tsx'
import { LiveShowPageState } from './show_page_state.ts'

/** A live show: when and where it was, what was played, and other shows. */
export const LiveShowPage = ({ albumId }: { albumId: string }) => (
  <BasePage
    pageLabel="Show"
    createPageState={core => new LiveShowPageState(core, albumId)}
    createAccent={accentOf.album}
  >
    {state => (
      <TabletPageMargin sectionSpacing={40}>
        <Body state={state} requestedId={albumId} />
      </TabletPageMargin>
    )}
  </BasePage>
)

function Body({ state, requestedId }: { state: LiveShowPageState; requestedId: string }) {
  const s = useS()
  const core = useCore()
  const { isWideScreen } = useAppUiConfiguration()
  // Redraws Body when the state changes. Without it the id below would stay the requested one
  // after the server has named another.
  useListenable(state)
  // The server's id wins once the header's payload is there; before that it is undefined and the
  // requested id steps in. Header and sections share this one value, so they speak of the same
  // show.
  const { albumId = requestedId } = state
  // These four are the ShowPageFacts that the section builders receive.
  const buildFromFragment = useSectionBuilder({ core, state, albumId, isWideScreen })
  // The list names in the tabs must be keys of what showSections returns, or a tab has no sections
  // to show.
  return (
    <ObjectPageTabs
      kind="show"
      state={state}
      header={
        <ObjectPageHeader
          kind="album"
          automationIdPrefix="live_show"
          objectId={albumId}
          isGone={false}
          titleFadeExtent={495}
          superTitleOf={show => show.albumArtist}
          accessoriesOf={show => !isWideScreen && <ListenLaterIcon object={show} />}
          showMenu={(from, show) => showLiveShowMenu(from, core, state, show)}
        />
      }
      above="header"
      provisional={provisionalShowSections}
      tabs={[
        { list: 'tracks', title: s.tracks, automationId: 'live_show_tab_tracks' },
        { list: 'info', title: s.info, automationId: 'live_show_tab_info' },
      ]}
      buildFromFragment={buildFromFragment}
      benchmarkIdentifier="ShowPageMainScrollView"
    />
  )
}
