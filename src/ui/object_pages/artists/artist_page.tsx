/*
 * Puts the page of an artist together. ArtistPage has BasePage create a state for the id and draws
 * ArtistPageBody with it inside a switcher container. The body listens to the state, asks it for
 * the panes, and gives ObjectPageTabs the header, the tabs and a function that turns fragments
 * into views. That function decides which sections show at once and which wait behind a switcher.
 */
import { useCallback } from 'react'
import { useS } from '#src/l10n/localizations.tsx'
import { Logger } from '#src/logging/logger.ts'
import { InheritedSignaledSwitcherContainer, SignaledSwitcher } from '#src/ui/controls/signaled_switcher.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { ArtistMenu } from '#src/ui/menus/object_menus.ts'
import type { ArtistPagePaneType } from '#src/ui/navigation/page_data.ts'
import { firstOfLocalizedTexts, ObjectPageHeader, ObjectPageTabs } from '#src/ui/object_pages/object_page.tsx'
import { accentOf } from '#src/ui/object_pages/object_page_accents.ts'
import { ListenLaterIcon } from '#src/ui/objects/listen_later/listen_later_icon.tsx'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { type BuildFromFragment, useSectionBuilder } from '#src/ui/pages/page_sections.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { type ArtistPageFacts, provisionalArtistSections } from './artist_page_sections.tsx'
import { ArtistPageState } from './artist_page_state.ts'

const logger = Logger.named('ArtistPage')

export interface ArtistPageProps {
  artistId: string
  /**
   * Left out, the page opens on the overview.
   */
  initialPane?: ArtistPagePaneType | undefined
}

/** An artist: who it is, what to hear first, all that there is, and where to go on from there. */
export const ArtistPage = ({ artistId, initialPane }: ArtistPageProps) => (
  <BasePage
    pageLabel="Artist"
    createPageState={core => new ArtistPageState(core, artistId)}
    createAccent={accentOf.artist}
    isClassical={({ info }) => info?.isClassical}
  >
    {state => (
      <InheritedSignaledSwitcherContainer>
        <ArtistPageBody state={state} requestedId={artistId} initialPane={initialPane} />
      </InheritedSignaledSwitcherContainer>
    )}
  </BasePage>
)

interface BodyProps {
  state: ArtistPageState
  /**
   * Used until the state has an artistId of its own, which then takes its place.
   */
  requestedId: string
  initialPane: ArtistPagePaneType | undefined
}

function ArtistPageBody({ state, requestedId, initialPane }: BodyProps) {
  const s = useS()
  const { isWideScreen, contentStartInset } = useAppUiConfiguration()
  const { width = 0, height = 0 } = useWindow() ?? {}
  // The state is read through plain properties below, so this subscription is what redraws the
  // body when they change.
  useListenable(state)
  const { artistId = requestedId } = state
  // The tabs and the initial index both come from this one list, so they can't disagree.
  const panes = state.panes(initialPane)
  const build = useSectionBuilder({ state, artistId, initialPane, isWideScreen })
  // Keeps its identity until the state or the builder changes, so redraws of the body alone don't
  // hand the tabs a new function.
  const buildFromFragment = useCallback<BuildFromFragment<ArtistPageFacts>>(
    fragment => {
      logger.info(`Processing fragment: ${fragment.key}`)
      // Popular tracks and whatever lies outside the overview show at once; 'recommended_albums',
      // for one, waits behind a switcher whose first side is empty. The list is searched by
      // identity, so a copy of a fragment would count as lying outside.
      const isFirst = fragment.key === 'popular_tracks' || !state.lists.overview.includes(fragment)
      return isFirst ? build(fragment) : <SignaledSwitcher first={undefined} second={build(fragment)} />
    },
    [state, build],
  )
  // An initial pane that isn't among the panes gives index -1, which is raised to 0, the first
  // tab. The separator extent is 7/16 of the width beside the inset on wide screens, so 525 for a
  // width of 1280 and an inset of 80, and 560 on a phone 800 high.
  return (
    <ObjectPageTabs
      kind="artist"
      state={state}
      header={
        <ObjectPageHeader
          kind="artist"
          objectId={artistId}
          isGone={state.isGone}
          // Wide screens have them at the picture.
          accessoriesOf={artist =>
            !isWideScreen && <ListenLaterIcon object={artist} automationId="artist_listen_later" />
          }
          showMenu={
            isWideScreen
              ? undefined
              : (context, artist) =>
                  ArtistMenu.show(context, artist, { tarnArtistId: state.info?.tarnArtistId })
          }
        />
      }
      above="header"
      provisional={provisionalArtistSections}
      tabs={panes.map(list => ({
        list,
        title: s[list],
        automationId: `artist_tab_${list}`,
        topInset: list === 'overview' ? 24 : undefined,
      }))}
      initialTabIndex={Math.max(0, panes.indexOf(initialPane ?? 'overview'))}
      fixedSectionSeparatorVisibilityExtent={
        isWideScreen ? ((width - contentStartInset) * 7) / 16 : 0.7 * height
      }
      buildFromFragment={buildFromFragment}
      filter={firstOfLocalizedTexts}
    />
  )
}
