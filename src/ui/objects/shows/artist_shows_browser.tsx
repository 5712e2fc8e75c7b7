/*
 * Turns the grouped answer held in a ShowBrowserState into one two-column grid of show tiles. The
 * component follows the state, flattens its year groups into a plain list and hands each entry to
 * a tile by its index, while the year goes to the scroll bar as a label. While loading, or when
 * there is nothing to list, short notices or nothing at all take the grid's place. The tiles get
 * bare ids with fetchOnDemand set.
 */
import { useEffect, useState } from 'react'
import { clock } from '#common/clock.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { ShowBrowserState } from '#src/ui/lists/object_browser_states.ts'
import { ScrollLabelCubitReportWidget } from '#src/ui/scrolling/scroll_bar.tsx'
import { CommonScrollLabels } from '#src/ui/scrolling/scroll_label.ts'
import { SectionHeading } from '#src/ui/sections/section.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { LazyGrid } from '#toolkit/views/lazy_list.tsx'
import { Measured } from '#toolkit/views/measured.tsx'
import { LiveShowTile } from './live_shows.tsx'

const margin = 16
const gap = 16
const longLoadMs = 10_000

export interface ArtistShowsBrowserProps {
  state: ShowBrowserState
  artistId: string
}

/** All live shows of an artist, by years. It stands in the page's scroll view. */
export function ArtistShowsBrowser({ state, artistId }: ArtistShowsBrowserProps) {
  const s = useS()
  useListenable(state)
  // Each show keeps its group's year, since the grid knows an index and no groups: two shows of
  // 2019 and one of 2018 become three entries, index 0 to 2.
  const shows = (state.data?.groups ?? []).flatMap(({ year, items }) =>
    items.map(({ albumId }) => ({ year, albumId })),
  )
  if (state.loading) return <LongLoadingMessage startTime={state.loadStartTime} />
  // An error is told only when there are no shows to list. Before the first load has ended the
  // result is null, so "no shows" isn't claimed too early.
  if (shows.length === 0) {
    if (state.error) return <Notice>{s.errorLoadingShows}</Notice>
    return state.hasLoaded ? <Notice>{s.noShowsAvailable}</Notice> : null
  }
  return (
    <View style={{ paddingHorizontal: margin, paddingTop: 24 }}>
      <View style={{ paddingBottom: 16 }}>
        <SectionHeading>{s.liveShows}</SectionHeading>
      </View>
      <Measured>
        {({ width }) => {
          // Two columns share what the gap leaves: a measured width of 336 gives (336 - 16) / 2 =
          // 160.
          const size = (width - gap) / 2
          return (
            <LazyGrid
              count={shows.length}
              columns={2}
              columnGap={gap}
              gap={30}
              ratio={0.65}
              render={index => {
                const { year, albumId } = shows[index]!
                return (
                  <ScrollLabelCubitReportWidget
                    key={albumId}
                    label={year === undefined ? undefined : CommonScrollLabels.yearString(String(year))}
                    probe={{ x: 0.25, y: 0.5 }}
                  >
                    <LiveShowTile showId={albumId} size={size} fromArtistId={artistId} fetchOnDemand />
                  </ScrollLabelCubitReportWidget>
                )
              }}
            />
          )
        }}
      </Measured>
    </View>
  )
}

/** People who have waited for long want to know that something still happens. */
function LongLoadingMessage({ startTime }: { startTime: Date | undefined }) {
  const s = useS()
  const [isLong, setLong] = useState(false)
  const start = startTime?.getTime()
  useEffect(() => {
    if (start === undefined) return
    // Counts from the start of loading, not from mounting: 4 s into a load, 6 s remain. Past 10 s
    // the delay is held at 0 instead of going negative.
    const timer = clock.after(Math.max(0, start + longLoadMs - clock.now()), () => setLong(true))
    return () => timer.cancel()
  }, [start])
  return isLong ? <Notice>{s.stillWorkingDots}</Notice> : null
}

const Notice = ({ children }: { children: string }) => (
  <BodyText bodyTextType="bodyText2" color="#757575" textStyle={{ fontSize: 16 }} style={{ padding: margin }}>
    {children}
  </BodyText>
)
