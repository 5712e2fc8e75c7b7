/*
 * Maps the lists of a composition's page ('header', 'overview', 'info') to fragments, each pairing
 * a part of the server's answer with the function that draws it. CompositionPageState passes
 * itself to compositionSections and adds the result before it starts to load. The 'info' part
 * feeds three places: the head, the tags and the browsers. The state module imports this one at
 * run time, so the state is imported here as a type only, which keeps the two from forming a
 * cycle.
 */
import type { ReactNode } from 'react'
import { Review } from '#src/records/text_records.ts'
import {
  CompositionInfoData,
  CompositionPartsData,
  CompositionsByForm,
} from '#src/server_answers/sections/composition_sections.ts'
import { ArtistsData } from '#src/server_answers/sections/object_lists.ts'
import { TabletPageMargin } from '#src/ui/layout/page_margin.tsx'
import { AlbumsRecordingsBrowserPageState } from '#src/ui/lists/albums_recordings_browser_state.ts'
import {
  CompositionAlbumBrowserState,
  CompositionRecordingBrowserState,
} from '#src/ui/lists/object_browser_states.ts'
import { InListMargins } from '#src/ui/object_pages/object_page.tsx'
import { onLocalizedTexts } from '#src/ui/object_pages/object_page_state.ts'
import { AlbumsRecordingsBrowser } from '#src/ui/objects/albums/albums_recordings_browser.tsx'
import { PageFragment, sectionsOf } from '#src/ui/page_states/page_fragments.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import type { CompositionPageState } from './composition_page_state.ts'
import {
  CompositionDescription,
  CompositionHeader,
  CompositionInfo,
  CompositionParts,
  CompositionPopularFormByComposer,
  CompositionTopConductors,
  CompositionTopPerformers,
} from './composition_sections.tsx'
import { CompositionTabletIntro } from './composition_tablet_intro.tsx'

/** What the sections know of their page. */
export interface CompositionPageFacts {
  readonly state: CompositionPageState
  /**
   * The server's id once it is known, and until then the one the page was opened with.
   */
  readonly compositionId: string
  readonly isWideScreen: boolean
}

/**
 * Also draws the provisional head, with info undefined, so nothing in it may count on info being
 * there. The tablet intro reads its texts from the state instead, and fills in as they arrive.
 */
const head = (
  info: CompositionInfoData | undefined,
  { state, compositionId, isWideScreen }: CompositionPageFacts,
) => (
  <>
    <CompositionHeader compositionId={compositionId} info={info} />
    {isWideScreen && (
      <View style={{ paddingTop: 24 }}>
        <CompositionTabletIntro state={state} compositionId={compositionId} />
      </View>
    )}
  </>
)

/** The phone may know the composition already: its head has its place from the start. */
export const provisionalCompositionSections = [
  new PageFragment('header', undefined, (page: CompositionPageFacts) => head(undefined, page)),
]

/**
 * For overview sections that bring no page margin of their own; the browsers are wrapped in
 * InListMargins instead.
 */
const spaced = (section: ReactNode) => <TabletPageMargin sectionSpacing={40}>{section}</TabletPageMargin>
/**
 * The full name of a part, for the calls that take it whole: part('info') is
 * 'page.composition.info'. The section function below has the prefix already and takes the short
 * name.
 */
const part = (name: string) => `page.composition.${name}`
const section = sectionsOf<CompositionPageFacts>('page.composition')

/** All that the page of a composition shows: above the tabs, and in each of them. */
export const compositionSections = (state: CompositionPageState) => ({
  header: [section('header', CompositionInfoData, head, { part: 'info' })],
  overview: [
    section('top_performers', ArtistsData, data => spaced(<CompositionTopPerformers {...data} />)),
    section('top_conductors', ArtistsData, data => spaced(<CompositionTopConductors {...data} />)),
    section('popular_form_by_composer', CompositionsByForm, (form, { compositionId }) =>
      spaced(
        <CompositionPopularFormByComposer
          compositionId={compositionId}
          form={form}
          isClassical={state.isClassical}
        />,
      ),
    ),
    state.onBrowser(
      part('info'),
      'browsers',
      ({ jsonData }) => {
        // The json arrives here unparsed. The id is taken from it and not from the page's request,
        // so albums and recordings are browsed for the composition that the server named.
        const { compositionId: id } = CompositionInfoData.parse(jsonData)
        // The filters belong to the page state, which disposes of them together with itself; the
        // browsers only borrow them.
        return new AlbumsRecordingsBrowserPageState({
          albums: new CompositionAlbumBrowserState(id),
          recordings: new CompositionRecordingBrowserState(id),
          filters: state.filters,
          selectedBrowser: 'recordings',
        })
      },
      (browsers, { compositionId }) => (
        <InListMargins>
          <AlbumsRecordingsBrowser state={browsers} compositionId={compositionId} showTitle flatAlbumList />
        </InListMargins>
      ),
    ),
  ],
  info: [
    section('info', CompositionInfoData, ({ tags }) => <CompositionInfo tags={tags} />),
    section('parts', CompositionPartsData, data => <CompositionParts {...data} />),
    section('description', Review, (_, { state, compositionId }) => (
      <Description state={state} compositionId={compositionId} />
    )),
    // The description shows them.
    ...onLocalizedTexts(part('descriptionv2'), 'review'),
  ],
})

/** Follows the page: the texts come one by one. */
function Description({ state, compositionId }: Omit<CompositionPageFacts, 'isWideScreen'>) {
  // The fragment that holds this is drawn for the 'description' part, while the localized texts
  // come as parts of their own; without following the state, those that arrive later would not
  // show.
  useListenable(state)
  // Read afresh at each render; the payload of the 'description' part itself is ignored by the
  // section above.
  return <CompositionDescription compositionId={compositionId} reviews={state.localizedReviews} />
}
