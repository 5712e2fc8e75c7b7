/*
 * Sets up the home page and what runs beside it: a poll for something to listen on to, and the
 * asking for a review. HomePage leaves loading and sections to HomePageState and passes the two
 * callbacks from useWatches to the page's refresh and return events. useWatches makes its helpers
 * once per mount and tells them about visibility, connectivity and the phone's lifecycle. Both
 * helpers share one check of whether the page is really showing.
 */
import { useEffect, useRef, useState } from 'react'
import { di } from '#common/service_locator.ts'
import { phone } from '#platform/phone.ts'
import { ContinueListeningCubit } from '#src/continue_listening/continue_listening_cubit.ts'
import { ContinueListeningPoll } from '#src/continue_listening/continue_listening_poll.ts'
import { HomeReviewMoments } from '#src/reviews/review_moments.ts'
import { registeredReviewReadiness } from '#src/reviews/review_readiness.ts'
import { HomeBackgroundAccentContentGenerator } from '#src/ui/backgrounds/home_background_accent.tsx'
import { connectivityKey } from '#src/ui/connectivity_app_providers.tsx'
import { useValueHandler } from '#src/ui/layout/following.ts'
import { TabletPageMargin, UpToStatusBar } from '#src/ui/layout/page_margin.tsx'
import { StandardAppBarHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { BaseFragmentSectionedPage } from '#src/ui/pages/page_sections.tsx'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { useSeen } from '#toolkit/views/seen.tsx'
import { HomePageState } from './home_page_state.ts'

/** Where the application opens: what there is to hear today. */
export function HomePage() {
  const { pollNow, askForReview } = useWatches()
  return (
    <UpToStatusBar>
      <TabletPageMargin sectionSpacing={40}>
        <BaseFragmentSectionedPage
          pageLabel="Home"
          createPageState={core => new HomePageState(core)}
          createAccent={() => new HomeBackgroundAccentContentGenerator()}
          firstPanelColor={1}
          onRefresh={pollNow}
          onReturn={() => {
            // Coming back does both, whereas a refresh just polls.
            pollNow()
            askForReview()
          }}
          header={<StandardAppBarHeaderSliver showBackButton={false} backgroundColor="transparent" />}
          benchmarkIdentifier="HomePageMainScrollView"
        />
      </TabletPageMargin>
    </UpToStatusBar>
  )
}

/** What the page looks for while it is seen: something to listen on to, and a good moment to ask for a review. */
function useWatches() {
  const context = useViewContext()
  const facts = useInherited(connectivityKey)!
  const isSeen = useSeen()
  // isShowing below is made once and would otherwise keep the isSeen of the first render. Writing
  // the ref on each render lets it read the latest value.
  const seen = useRef(isSeen)
  seen.current = isSeen
  // The initializer runs once per mount, so the same poll and review helper last until the page
  // goes.
  const [{ poll, reviews }] = useState(() => {
    // Evaluated anew at each call. All four must hold, so a page that is covered by another route
    // or belongs to an app in the background does not count as showing, nor does one without a
    // route.
    const isShowing = () =>
      context.mounted &&
      seen.current &&
      phone.lifecycle.state.value === 'resumed' &&
      !!context.route?.isCurrent
    // There may be no readiness registered. Then reviews is empty too, and each use of it goes
    // through an optional call.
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
    // The first read starts at once, but the review question waits until a frame has been drawn.
    // The cleanup ends the poll when the page unmounts.
    pollNow()
    context.afterFrame(askForReview)
    return () => poll.dispose()
  }, [])
  // Effects run in order, so on mount this comes after the first read has been started.
  useEffect(() => poll.setOnScreen(isSeen), [poll, isSeen])
  useEffect(() => {
    const subscription = facts.stream.subscribe(now => reviews?.hear(now))
    return () => subscription.unsubscribe()
  }, [facts, reviews])
  // A resume asks for a review but starts no read of the poll here.
  useValueHandler(phone.lifecycle.state, state => {
    if (state === 'resumed') askForReview()
  })
  return { pollNow, askForReview }
}
