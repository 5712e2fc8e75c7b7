import { useS } from '#src/l10n/localizations.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { TabletPageMargin } from '#src/ui/layout/page_margin.tsx'
import { CompositionMenu } from '#src/ui/menus/object_menus.ts'
import {
  InListMargins,
  ObjectPageHeader,
  ObjectPageTabs,
  type SectionViews,
  useSectionBuilder,
} from '#src/ui/object_pages/object_page.tsx'
import { accentOf } from '#src/ui/object_pages/object_page_accents.ts'
import { AlbumsRecordingsBrowser } from '#src/ui/objects/albums/albums_recordings_browser.tsx'
import { PageFragment } from '#src/ui/page_states/page_fragments.ts'
import type { FragmentFilterResult } from '#src/ui/page_states/section_lists.ts'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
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

/** A composition: what it is, who plays it, and its recordings. */
export const CompositionPage = ({ compositionId }: { compositionId: string }) => (
  <BasePage
    pageLabel="Composition"
    createPageState={core => new CompositionPageState(core, compositionId)}
    createAccent={accentOf.composition}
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
  const { compositionId = requestedId, hasInfo, isMissing } = state
  const buildFromFragment = useSectionBuilder(viewsOf, { state, compositionId, isWideScreen })
  // Wide screens have all the rest above the overview.
  const tabs: CompositionPageTab[] = isWideScreen ? ['overview'] : ['overview', 'info']
  return (
    <ObjectPageTabs
      kind="composition"
      state={state}
      header={
        <ObjectPageHeader
          kind="composition"
          objectId={compositionId}
          showMenu={(context, composition) => CompositionMenu.show(context, composition)}
        />
      }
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
    />
  )
}

const viewsOf = ({
  state,
  compositionId,
  isWideScreen,
}: PartProps & { isWideScreen: boolean }): SectionViews<CompositionSections> => ({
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
  browsers: browsers =>
    browsers && (
      <InListMargins>
        <AlbumsRecordingsBrowser state={browsers} compositionId={compositionId} showTitle flatAlbumList />
      </InListMargins>
    ),
  info: info => info && <CompositionInfo tags={info.tags} />,
  parts: data => data && <CompositionParts {...data} />,
  description: () => <Description state={state} compositionId={compositionId} />,
})

/** Follows the page: the texts come one by one. */
function Description({ state, compositionId }: PartProps) {
  useListenable(state)
  return <CompositionDescription compositionId={compositionId} reviews={state.localizedReviews} />
}
