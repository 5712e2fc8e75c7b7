/*
 * Shows the day's picks on the home page as a pager of cards below a band with their headers.
 * Content drops the boxes that can't be drawn and gives each of the others a treatment;
 * DailyPicksCarousel then keeps boxes and treatments in step by index. One ScrollHandle ties the
 * pager to the fading headers, while the front index, set when a page settles, decides which
 * header can be touched. A tap opens an album or DailyPicksPage, and a timer tells the owner when
 * the day has changed.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import { clock } from '#common/clock.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import { FeatureFlags } from '#src/bits/feature_flags.ts'
import { hasNetwork } from '#src/connectivity/network/predicates.ts'
import { mainThemeKey } from '#src/design_system/themes/main_theme.tsx'
import { Logger } from '#src/logging/logger.ts'
import type { DailyPicksBox, DailyPicksData } from '#src/server_answers/sections/home_sections.ts'
import { useConnectivity } from '#src/ui/connectivity_app_providers.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Fitted } from '#toolkit/views/boxes.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { Pager } from '#toolkit/views/pager.tsx'
import { Route } from '#toolkit/views/route.ts'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { fill } from '#toolkit/views/style.ts'
import { DailyPicksCard } from './daily_picks_card.tsx'
import { DailyPicksHeader } from './daily_picks_header.tsx'
import { DailyPicksPage } from './daily_picks_page.tsx'
import { artAreas, compactCardHeight, DailyPicksSwipeFade } from './daily_picks_parts.tsx'
import {
  assignDailyPickTreatments,
  type DailyPickTreatment,
  dailyPicksTreatmentSeed,
  displayedAlbums,
  renderableDailyPicksBoxes,
} from './daily_picks_treatment.ts'

const logger = Logger.named('DailyPicksSection')

export interface DailyPicksSectionProps {
  data: DailyPicksData
  /** These picks are yesterday's. */
  onNewDay: () => void
}

/** The albums of the day. They take no room while there is no network, but stay as they are. */
export function DailyPicksSection({ data, onNewDay }: DailyPicksSectionProps) {
  // Stands outside the part that is hidden, so a new day is noticed without a network too.
  useNewDay(onNewDay)
  const isOnline = useConnectivity(hasNetwork)
  if (!isOnline) logger.fine('[daily-picks] OFFLINE -> hidden (zero height)')
  return (
    <View style={{ display: isOnline ? 'flex' : 'none' }}>
      <Content data={data} />
    </View>
  )
}

/** Looks once a minute. */
function useNewDay(onNewDay: () => void): void {
  // The effect below runs once, so its timer would go on calling the onNewDay of the first render.
  // The ref hands it the latest one without starting the timer anew.
  const latest = useRef(onNewDay)
  latest.current = onNewDay
  useEffect(() => {
    // The date string is in local time, so the day changes at local midnight and is noticed at the
    // next tick, up to a minute later.
    const today = () => new Date(clock.now()).toDateString()
    let day = today()
    const timer = clock.every(60_000, () => {
      if (today() === day) return
      // Set before the call, so that each change of day is told once and not at every later tick.
      day = today()
      latest.current()
    })
    return () => timer.cancel()
  }, [])
}

function Content({ data: { boxes, generatedForDate } }: { data: DailyPicksData }) {
  // Treatments are assigned to the filtered list, not to the boxes as they came, as both are read
  // by the same index later. Filtering, logging and assigning are done again only when the boxes
  // or the date change.
  const shown = useMemo(() => {
    const renderable = renderableDailyPicksBoxes(boxes)
    // Taken from all parsed boxes, also the dropped ones, so that the log shows why fewer are
    // renderable.
    const reasons = boxes.map(({ reason }) => reason)
    const counts = boxes.map(box => displayedAlbums(box).length)
    logger.fine(
      `[daily-picks] build: parsed=${boxes.length} renderable=${renderable.length} reasons=[${reasons}] displayAlbumCounts=[${counts}]`,
    )
    if (renderable.length === 0) logger.fine('[daily-picks] EMPTY -> renders nothing')
    const seed = dailyPicksTreatmentSeed(renderable, generatedForDate)
    return { boxes: renderable, treatments: assignDailyPickTreatments(renderable, seed) }
  }, [boxes, generatedForDate])
  // The carousel is mounted only with at least one box; with none, its front index would be set to
  // -1.
  if (shown.boxes.length === 0) return null
  return (
    <View
      style={{
        marginBottom: 40,
        paddingBottom: 16,
        backgroundImage: 'linear-gradient(90deg, #4487ea, #4487eab3)',
      }}
    >
      <DailyPicksCarousel {...shown} date={generatedForDate} />
    </View>
  )
}

class DailyPicksOneboxActionAnalyticsEvent extends AnalyticsEvent {
  constructor(action: 'clicked' | 'swiped', index: number) {
    super('tarnmobile.onebox.action', {
      properties: {
        page: 'home',
        onebox_name: 'onebox_daily_picks',
        onebox_treatment: 'onebox_banner',
        onebox_action: action,
        onebox_data_index: index,
        onebox_timestamp: new Date(clock.now()),
      },
    })
  }
}

/**
 * With the flag off the event isn't even built.
 */
function report(action: 'clicked' | 'swiped', index: number): void {
  if (FeatureFlags.enableDailyPicksAnalytics)
    Analytics.report(new DailyPicksOneboxActionAnalyticsEvent(action, index))
}

/** What the next card takes of the width, so that it is seen that there is one. */
const pageFractionFor = (isWide: boolean, width: number) => (isWide ? (width - 64) / width : 0.893)

interface DailyPicksCarouselProps {
  boxes: readonly DailyPicksBox[]
  treatments: readonly DailyPickTreatment[]
  date: string | undefined
}

function DailyPicksCarousel({ boxes, treatments, date }: DailyPicksCarouselProps) {
  const context = useViewContext()
  const { isWideScreen } = useAppUiConfiguration()
  // Made once for the life of the carousel. The header fades, the pager and, on phones, the cards
  // follow this one handle, and a pager that is mounted anew reads its starting page from it.
  const [handle] = useState(() => new ScrollHandle())
  // Index of the card that the pager last settled on. When boxes become fewer it is corrected
  // during the render: a front of 2 with two boxes becomes 1, and React renders again before the
  // children see the old value.
  const [front, setFront] = useState(0)
  // The pager stops at its last card too when there are fewer than before.
  if (front >= boxes.length) setFront(boxes.length - 1)
  const open = (index: number) => {
    report('clicked', index)
    const box = boxes[index]!
    const [album] = box.albums
    // A new release leads straight to its album; the page with all picks is for the others, and
    // for a release without albums.
    if (treatments[index] === 'newRelease' && album) return Navigate.albumPage(context, album.albumId)
    // Hands over the same box object that is in boxes, as the page finds it by identity.
    const build = () => <DailyPicksPage boxes={boxes} treatments={treatments} selectedBox={box} date={date} />
    const transition = context.read(mainThemeKey)!.toolkitThemeData.pageTransition
    // Without a navigator nothing is pushed, though the click has been reported by then.
    return void context.navigator?.push(new Route({ build, transition }))
  }
  return (
    <Measured>
      {({ width }) => {
        // On phones this is always 0.893, so the pager's key stays the same when only the width
        // changes. On wide screens it varies with the width, and the pager is mounted anew.
        const pageFraction = pageFractionFor(isWideScreen, width)
        const pager = { handle, pageFraction }
        // Card width and scale count only in the wide layout. At a width of 600 the page takes
        // 536, the card 536 - 16 = 520, the scale is 520 / 664, about 0.78, and the height about
        // 282. From a card width of 664 on the scale stays 1.
        const cardWidth = width * pageFraction - 16
        const scale = Math.min(cardWidth / artAreas.wide.width, 1)
        const cardOf = (index: number) => (
          <DailyPicksCard
            key={keyOf(boxes[index]!)}
            box={boxes[index]!}
            treatment={treatments[index]!}
            layout={isWideScreen ? 'wide' : 'compact'}
            pager={isWideScreen ? undefined : pager}
            index={index}
            date={date}
            onTap={() => open(index)}
            automationId="dailypicks_card"
          />
        )
        // The headers share one band, and a faded one could still catch taps. So all but the front
        // one are closed to pointers and hidden from screen readers.
        return (
          <>
            <View style={{ height: 70, overflow: 'hidden', backgroundColor: '#00000066' }}>
              {boxes.map((box, index) => (
                <DailyPicksSwipeFade
                  // biome-ignore lint/suspicious/noArrayIndexKey: two boxes may have grown from the same
                  key={index}
                  pager={pager}
                  index={index}
                  itemCount={boxes.length}
                  slideDistance={width}
                  style={fill}
                >
                  <View
                    accessibilityHidden={index !== front}
                    pointerEvents={index === front ? undefined : 'none'}
                  >
                    <DailyPicksHeader box={box} placement="onBand" />
                  </View>
                </DailyPicksSwipeFade>
              ))}
            </View>
            <Pager
              // On a screen that was turned it stands at the same card.
              key={pageFraction}
              initialPage={Math.round(handle.page ?? 0)}
              testID="dailypicks_card_pager"
              count={boxes.length}
              handle={handle}
              pageFraction={pageFraction}
              onSettled={index => {
                // A drag that falls back to the same card is no swipe: nothing is reported. Nor is
                // the correction of the front after a change of boxes, as it doesn't pass here.
                if (index === front) return
                setFront(index)
                report('swiped', index)
              }}
              render={index =>
                isWideScreen ? (
                  <View style={{ paddingStart: 16 }}>
                    <Fitted
                      by="contain"
                      at={{ x: 0, y: 0.5 }}
                      style={{ width: cardWidth, height: scale * artAreas.wide.height }}
                    >
                      <View style={{ width: Math.max(cardWidth, artAreas.wide.width) }}>{cardOf(index)}</View>
                    </Fitted>
                  </View>
                ) : (
                  <View style={{ paddingEnd: 16 }}>{cardOf(index)}</View>
                )
              }
              style={{
                marginTop: 16,
                height: isWideScreen ? scale * artAreas.wide.height : compactCardHeight,
              }}
            />
          </>
        )
      }}
    </Measured>
  )
}

/**
 * Each card is the only child of its wrapper, so two boxes may have the same key. Its use is that
 * a card is mounted anew when a box with another seed comes to the same index.
 */
const keyOf = ({ seedAlbum, seedArtist, albums }: DailyPicksBox) =>
  seedAlbum?.albumId ?? seedArtist?.artistId ?? albums[0]?.albumId
