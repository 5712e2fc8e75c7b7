/*
 * Puts together the page of one composition. `BasePage` gets a way to create the page state from
 * the `Core` and hands that state to the body, which follows it and passes it on to
 * `ObjectPageTabs`. There the fragments in the state's lists are turned into views by the table
 * from `viewsOf`, looked up by the part of the key before the first dot. Wide screens put the
 * tablet intro into the header and keep one list below it; phones have a second tab for the info.
 */
import { useMemo } from 'react'
import { useS } from '#src/l10n/localizations.tsx'
import { CompositionMenu } from '#src/ui/menus/object_menus.ts'
import { AlbumsRecordingsBrowser } from '#src/ui/objects/albums_recordings_browser.tsx'
import { CompositionBackgroundAccentContentGenerator } from '#src/ui/objects/composition_background_accent.ts'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { PageFragment } from '#src/ui/pages/page_fragments.ts'
import type { FragmentFilterResult } from '#src/ui/pages/section_lists.ts'
import { useAppUiConfiguration } from '#src/ui/scaffold/app_ui_configuration.ts'
import { DetailPageHeaderSliver } from '#src/ui/scaffold/page_headers.tsx'
import { TabletPageMargin } from '#src/ui/scaffold/page_margin.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import {
  CompositionDescription,
  CompositionHeader,
  CompositionInfo,
  CompositionParts,
  CompositionPopularFormByComposer,
  CompositionTopConductors,
  CompositionTopPerformers,
} from './composition_page_sections.tsx'
import {
  CompositionPageState,
  type CompositionPageTab,
  type CompositionSections,
} from './composition_page_state.ts'
import { CompositionTabletIntro } from './composition_tablet_intro.tsx'
import { missingObjectError, ObjectPageTabs, type SectionViews, sectionBuilder } from './object_page.tsx'

/** A composition: what it is, who plays it, and its recordings. */
export const CompositionPage = ({ compositionId }: { compositionId: string }) => (
  <BasePage
    pageLabel="Composition"
    createPageState={core => new CompositionPageState(core, compositionId)}
    createAccent={(state, core) => new CompositionBackgroundAccentContentGenerator(core, state)}
    isClassical={state => state.isClassical || undefined}
  >
    {state => <CompositionPageBody state={state} requestedId={compositionId} />}
  </BasePage>
)

/** The phone may know the composition already: its head has its place from the start. */
const provisional = [new PageFragment('header')]

/** The description shows them. */
const withoutLocalizedTexts = ({ key }: PageFragment): FragmentFilterResult =>
  key.startsWith('review.') ? 'deny' : 'allow'

interface PartProps {
  state: CompositionPageState
  compositionId: string
}

function CompositionPageBody({ state, requestedId }: { state: CompositionPageState; requestedId: string }) {
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  useListenable(state)
  // The id in the state wins over the requested one, which only fills in while the state has none.
  // What is below uses this id, so header, menu and sections speak of the same composition.
  const { compositionId = requestedId, hasInfo, isEmpty } = state
  // Being empty proves nothing during a load or after a failed one. Only after a load that went
  // well is the header's provisional place given up, which leaves room for the message from
  // `missingObjectError`.
  const isMissing = isEmpty && !state.isLoading && !state.loadFailed
  // The body renders again on each change of the state, and the memo keeps the builder the same
  // function through that. The views therefore must not rely on values copied from the state here:
  // they read it when they are called.
  const buildFromFragment = useMemo(
    () => sectionBuilder<CompositionSections>(viewsOf({ state, compositionId }, isWideScreen)),
    [state, compositionId, isWideScreen],
  )
  // Wide screens have all the rest above the overview.
  const tabs: CompositionPageTab[] = isWideScreen ? ['overview'] : ['overview', 'info']
  // The tab titles are looked up in the localized texts by the list's own name, so a new tab needs
  // a text with that key. On phones the choice of tabs waits until there is info to show.
  return (
    <ObjectPageTabs
      state={state}
      header={<Header compositionId={compositionId} />}
      above="header"
      provisional={isMissing ? undefined : provisional}
      tabs={tabs.map(list => ({
        list,
        title: s[list],
        automationId: `composition_tab_${list}`,
        topInset: 32,
      }))}
      showTabSelectionArea={!isWideScreen && hasInfo}
      buildFromFragment={buildFromFragment}
      filter={withoutLocalizedTexts}
      loadingError={() => missingObjectError('composition', state, isEmpty)}
    />
  )
}

function Header({ compositionId }: { compositionId: string }) {
  const context = useViewContext()
  // Shared by the loading and the loaded header, so that the back button is there from the start
  // and only the title and the menu come later.
  const common = { titleFadeExtent: 250, automationIdPrefix: 'composition', showBackButton: true }
  return (
    <CoreObjectWidget
      type="composition"
      objectId={compositionId}
      loadingBuilder={() => <DetailPageHeaderSliver {...common} title="" />}
      builder={composition => (
        <DetailPageHeaderSliver
          {...common}
          title={composition.state.title}
          onContextMenuPressed={() => CompositionMenu.show(context, composition)}
        />
      )}
    />
  )
}

/**
 * A plain function, not a component: it runs inside the memo, so hooks are not possible here.
 * Sections that need them, such as `Browsers` and `Description`, are components of their own.
 */
const viewsOf = (
  { state, compositionId }: PartProps,
  isWideScreen: boolean,
): SectionViews<CompositionSections> => ({
  // Has no guard for a missing payload, unlike the sections below: the provisional header comes
  // without one, and it still has to draw its place.
  header: info => (
    <>
      <CompositionHeader compositionId={compositionId} info={info} />
      {isWideScreen && (
        <View style={{ paddingTop: 24 }}>
          <CompositionTabletIntro state={state} compositionId={compositionId} />
        </View>
      )}
    </>
  ),
  // Without a payload the margin is left out too, otherwise 40 points of spacing would surround
  // nothing.
  top_performers: data =>
    data && (
      <TabletPageMargin sectionSpacing={40}>
        <CompositionTopPerformers {...data} />
      </TabletPageMargin>
    ),
  top_conductors: data =>
    data && (
      <TabletPageMargin sectionSpacing={40}>
        <CompositionTopConductors {...data} />
      </TabletPageMargin>
    ),
  popular_form_by_composer: form =>
    form && (
      <TabletPageMargin sectionSpacing={40}>
        <CompositionPopularFormByComposer
          compositionId={compositionId}
          form={form}
          isClassical={state.isClassical}
        />
      </TabletPageMargin>
    ),
  browsers: browsers => browsers && <Browsers state={browsers} compositionId={compositionId} />,
  info: info => info && <CompositionInfo tags={info.tags} />,
  parts: data => data && <CompositionParts {...data} />,
  // Ignores its payload, since the texts are fragments of their own under `review.` keys, which
  // the filter denies as sections.
  description: () => <Description state={state} compositionId={compositionId} />,
})

/** Of the rows themselves, on each side. */
const rowMargin = 16

function Browsers({
  state,
  compositionId,
}: {
  state: CompositionSections['browsers']
  compositionId: string
}) {
  // The rows bring 16 of their own, so the padding here is only the rest: a page margin of 40
  // gives 24 + 16.
  const { isWideScreen, pageMargin } = useAppUiConfiguration()
  return (
    <View style={{ paddingHorizontal: isWideScreen ? pageMargin - rowMargin : 0 }}>
      <AlbumsRecordingsBrowser state={state} compositionId={compositionId} showTitle flatAlbumList />
    </View>
  )
}

/** Follows the page: the texts come one by one. */
function Description({ state, compositionId }: PartProps) {
  // The builder stays the same while reviews arrive, so this view listens for itself rather than
  // count on being built again.
  useListenable(state)
  return <CompositionDescription compositionId={compositionId} reviews={state.localizedReviews} />
}
