import { type ReactNode, useEffect, useRef, useState } from 'react'
import { di } from '#common/service_locator.ts'
import { phone } from '#platform/phone.ts'
import { ContinueListeningCubit } from '#src/continue_listening/continue_listening_cubit.ts'
import { ContinueListeningPoll } from '#src/continue_listening/continue_listening_poll.ts'
import { HomeReviewMoments } from '#src/reviews/review_moments.ts'
import { registeredReviewReadiness } from '#src/reviews/review_readiness.ts'
import type { DailyPicksData } from '#src/server_answers/sections/home_sections.ts'
import { HomeBackgroundAccentContentGenerator } from '#src/ui/backgrounds/home_background_accent.tsx'
import { connectivityKey } from '#src/ui/connectivity_app_providers.tsx'
import { useValueHandler } from '#src/ui/layout/following.ts'
import { BandMargin, UpToStatusBar } from '#src/ui/layout/page_margin.tsx'
import { CollaboratorsOneBox, PerformingTheMusicOfOneBox } from '#src/ui/objects/artists/artist_one_boxes.tsx'
import { GenresForYouSection } from '#src/ui/objects/discoveries/genre_views.tsx'
import { ListenLaterSection } from '#src/ui/objects/listen_later/listen_later_section.tsx'
import {
  KKBoxPlaylistsSection,
  QobuzPlaylistsSection,
  TarnEditorialPlaylists,
  TidalPlaylistsSection,
} from '#src/ui/objects/playlists/editorial_playlists.tsx'
import type { PageFragment } from '#src/ui/page_states/page_fragments.ts'
import { pageStateKey } from '#src/ui/page_states/page_state.ts'
import { StandardAppBarHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { BaseFragmentSectionedPage } from '#src/ui/pages/page_sections.tsx'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { useSeen } from '#toolkit/views/seen.tsx'
import { DailyPicksSection } from './daily_picks/daily_picks_section.tsx'
import { HomeHeader } from './home_header.tsx'
import { HomePageState, type HomeSections } from './home_page_state.ts'
import { HomeRecentActivity } from './home_recent_activity.tsx'
import {
  HomeLiveRadio,
  HomeNewReleases,
  HomeYourDailyMixes,
  HomeYourRecentArtists,
} from './home_sections.tsx'

const views: { readonly [Key in keyof HomeSections]: (payload: HomeSections[Key]) => ReactNode } = {
  header: () => <HomeHeader />,
  recent_activity: cubit => <HomeRecentActivity cubit={cubit} />,
  listen_later: cubit => <ListenLaterSection cubit={cubit} />,
  daily_picks: data => <HomeDailyPicks data={data} />,
  new_releases_for_you: data => <HomeNewReleases {...data} />,
  your_daily_mixes: data => <HomeYourDailyMixes {...data} />,
  tarn_editorial_playlists: data => <TarnEditorialPlaylists {...data} />,
  live_radio: data => <HomeLiveRadio {...data} />,
  your_recent_artists: data => <HomeYourRecentArtists {...data} />,
  genres_for_you: data => <GenresForYouSection {...data} />,
  performing_the_music_of: data => (
    <BandMargin>
      <PerformingTheMusicOfOneBox data={data} />
    </BandMargin>
  ),
  collaborators: data => (
    <BandMargin>
      <CollaboratorsOneBox data={data} />
    </BandMargin>
  ),
  tidal_playlists: data => <TidalPlaylistsSection {...data} />,
  kkbox_playlists: data => <KKBoxPlaylistsSection {...data} />,
  qobuz_playlists: data => <QobuzPlaylistsSection {...data} />,
}

function HomeDailyPicks({ data }: { data: DailyPicksData }) {
  const page = useInherited(pageStateKey)
  return <DailyPicksSection data={data} onNewDay={() => page?.reload()} />
}

const isShown = (key: string): key is keyof HomeSections => Object.hasOwn(views, key)
const buildFromFragment = ({ key, payload }: PageFragment) => isShown(key) && views[key](payload as never)

/** Where the application opens: what there is to hear today. */
export function HomePage() {
  const { pollNow, askForReview } = useWatches()
  return (
    <UpToStatusBar>
      <BaseFragmentSectionedPage
        pageLabel="Home"
        createPageState={core => new HomePageState(core)}
        createAccent={() => new HomeBackgroundAccentContentGenerator()}
        firstPanelColor={1}
        onRefresh={pollNow}
        onReturn={() => {
          pollNow()
          askForReview()
        }}
        header={<StandardAppBarHeaderSliver showBackButton={false} backgroundColor="transparent" />}
        buildFromFragment={buildFromFragment}
      />
    </UpToStatusBar>
  )
}

/** What the page looks for while it is seen: something to listen on to, and a good moment to ask for a review. */
function useWatches() {
  const context = useViewContext()
  const facts = useInherited(connectivityKey)!
  const isSeen = useSeen()
  const seen = useRef(isSeen)
  seen.current = isSeen
  const [{ poll, reviews }] = useState(() => {
    const isShowing = () =>
      context.mounted &&
      seen.current &&
      phone.lifecycle.state.value === 'resumed' &&
      !!context.route?.isCurrent
    const readiness = registeredReviewReadiness()
    return {
      poll: new ContinueListeningPoll({ refresh: () => di.get(ContinueListeningCubit).refresh(), isShowing }),
      reviews: readiness && new HomeReviewMoments(readiness, isShowing),
    }
  })
  const pollNow = () => void poll.readNow()
  const askForReview = () => reviews?.askOnceConnected(facts.state)
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the page has come
  useEffect(() => {
    pollNow()
    context.afterFrame(askForReview)
    return () => poll.dispose()
  }, [])
  useEffect(() => poll.setOnScreen(isSeen), [poll, isSeen])
  useEffect(() => {
    const subscription = facts.stream.subscribe(now => reviews?.hear(now))
    return () => subscription.unsubscribe()
  }, [facts, reviews])
  useValueHandler(phone.lifecycle.state, state => {
    if (state === 'resumed') askForReview()
  })
  return { pollNow, askForReview }
}
