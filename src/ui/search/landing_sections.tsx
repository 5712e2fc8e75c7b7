/*
 * Puts together what the search page shows before a search: which sections there are, in what
 * order, and when each can be seen. A list of fragment builders ties each section's data to its
 * view, and the page state later supplies the fragments to draw. Visibility has two layers, both
 * driven by the kind of the search face: the whole block shows for "landing" and "recents", and
 * within it "recents" leaves only the recent searches.
 */
import { type ReactNode, useCallback } from 'react'
import { SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Station } from '#src/records/live_radio.ts'
import { GenresForYouData } from '#src/server_answers/sections/home_sections.ts'
import { StationsData } from '#src/server_answers/sections/radio_sections.ts'
import { AnimatedVisibility } from '#src/ui/layout/animated_visibility.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { GenresForYouSection } from '#src/ui/objects/discoveries/genre_views.tsx'
import { StationCarousel } from '#src/ui/objects/discoveries/station_views.tsx'
import { PageFragment, type PageFragmentBuilder, sectionsOf } from '#src/ui/page_states/page_fragments.ts'
import { PageSections } from '#src/ui/pages/page_sections.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { useListenable, useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { LandingPagesData, LandingPagesSection } from './landing_pages.tsx'
import { RecentSearchesSection } from './recent_searches.tsx'
import type { SearchFaceState } from './search_face_state.ts'
import type { RecentSearchesData, SearchPageState } from './search_page_state.ts'

/** What the sections know of their page. */
export interface LandingFacts {
  /**
   * The views of fragments get this object, which lets them follow the face of the page and start
   * searches.
   */
  readonly search: SearchFaceState
}

/**
 * Sections made through this belong to the page named here and parse their data with the schema
 * they are given. The recent searches are built directly instead, since their data is a live
 * object passed in.
 */
const section = sectionsOf<LandingFacts>('page.searchlanding')

/** All that the search page shows before anybody searches, in its order. */
export const landingSections = (
  recents: RecentSearchesData,
  hasRadio: boolean,
): PageFragmentBuilder<LandingFacts>[] => [
  new PageFragment('recent_searches', recents, ({ search }) => (
    <RecentSearches data={recents} search={search} />
  )),
  ...(hasRadio
    ? [section('popular_stations', StationsData, ({ stations }) => <PopularStations stations={stations} />)]
    : []),
  section('landing_pages', LandingPagesData, offered => <LandingPagesSection offered={offered} />, {
    part: 'services',
  }),
  section('genres_for_you', GenresForYouData, data => <GenresForYouSection {...data} />),
]

export function LandingSections({ state, search }: LandingFacts & { state: SearchPageState }) {
  // The fragments are read from the state object itself, so this is what draws the sections again
  // when they change.
  useListenable(state)
  const { kind } = useStateOf(search.face)
  // Kept the same between renders as long as the search state is, so PageSections doesn't get a
  // new function each time. A fragment without a view gives an empty section instead of an error.
  const build = useCallback(
    ({ key, view }: PageFragment<LandingFacts>) => (
      <LandingSection name={key} search={search}>
        {view?.({ search })}
      </LandingSection>
    ),
    [search],
  )
  return (
    <AnimatedVisibility visible={kind === 'landing' || kind === 'recents'}>
      <View style={{ paddingTop: 32 }}>
        <PageSections fragments={state.fragments} buildFromFragment={build} />
      </View>
    </AnimatedVisibility>
  )
}

/** Only the recent searches stay while the field is in use. */
function LandingSection({ name, search, children }: LandingFacts & { name: string; children: ReactNode }) {
  // The name compared below must match the key given to the recent searches in landingSections. If
  // only one of them were renamed, the recent searches would vanish with the others as soon as the
  // field is used.
  const isInUse = useStateOf(search.face, ({ kind }) => kind === 'recents')
  return <AnimatedVisibility visible={!isInUse || name === 'recent_searches'}>{children}</AnimatedVisibility>
}

/**
 * Links the list to the page: the face says whether it is expanded, and a tapped text runs as a
 * full search, the same way as executing one from the field's state.
 */
function RecentSearches({ data, search }: LandingFacts & { data: RecentSearchesData }) {
  const isExpanded = useStateOf(search.face, face => face.isExpanded)
  return (
    <RecentSearchesSection
      data={data}
      isExpanded={isExpanded}
      onSearch={text => search.executeFullResultsSearch(text)}
    />
  )
}

function PopularStations({ stations }: { stations: readonly Station[] }) {
  const context = useViewContext()
  const s = useS()
  // An empty list of stations would otherwise leave a title and a "more" button above nothing. The
  // check follows the hooks, which must run on every render.
  if (stations.length === 0) return null
  return (
    <Section
      title={s.popularLiveRadio}
      titleAutomationId="search_popular_stations_title"
      sectionId="search_popular_stations"
      headerItem={
        <SecondaryButton
          sizeCategory="small"
          automationId="search_popular_stations_more"
          onTap={() => Navigate.stationBrowser(context)}
        >
          <Text testID="search_popular_stations_more_label">{inCapitals(s.more)}</Text>
        </SecondaryButton>
      }
    >
      <StationCarousel stations={stations} isHome row={{ automationId: 'search_popular_station_row' }} />
    </Section>
  )
}
