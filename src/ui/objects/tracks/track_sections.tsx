import type { ReactNode } from 'react'
import { useTextScale } from '#src/design_system/controls/texts/styled_text.tsx'
import type { Track } from '#src/library/objects/track.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { TwoRowAttributionCardScrollView } from '#src/ui/scrolling/carousel.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { TabletSection } from '#src/ui/sections/tablet_sections.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { LazyGrid } from '#toolkit/views/lazy_list.tsx'
import { TrackRow } from './track_row.tsx'

export interface TabletTrackGridSectionProps {
  trackIds: readonly string[]
  title: string
  /** At the end of the heading: a `SectionMoreButton`. */
  moreButton?: ReactNode
  sectionKey?: string
  automationId?: string | undefined
}

/** On a wide screen, tracks in two columns under a heading; nothing when there are none. */
export function TabletTrackGridSection({ trackIds, automationId, ...section }: TabletTrackGridSectionProps) {
  const { pageMargin } = useAppUiConfiguration()
  if (trackIds.length === 0) return null
  return (
    <TabletSection {...section}>
      <View testID={automationId}>
        <LazyGrid
          count={trackIds.length}
          columns={2}
          columnGap={pageMargin}
          estimatedRowExtent={64}
          gap={16}
          render={index => <TrackRow key={trackIds[index]} trackId={trackIds[index]!} />}
        />
      </View>
    </TabletSection>
  )
}

export interface TwoRowTrackCarouselProps {
  title: string
  tracks: readonly Track[]
  /** What plays on from the track that is tapped; those of `tracks` come first, in the same order. */
  playableTracks: readonly Track[]
  /** Whether the button in the heading leads to all of them. */
  continuationEnabled?: boolean
  /** Under a heading of its own. */
  inSection?: boolean
  /** By it the rows stand where they stood when they are built anew on the same page. */
  storageId?: string
}

/** Tracks in two rows that scroll sideways. */
export function TwoRowTrackCarousel({
  title,
  tracks,
  playableTracks,
  continuationEnabled = true,
  inSection = true,
  storageId,
}: TwoRowTrackCarouselProps) {
  const context = useViewContext()
  // Rows are as high as their texts ask for, and as wide as ever.
  const growth = Math.max(1, useTextScale())
  const rows = (
    <TwoRowAttributionCardScrollView
      height={160 * growth}
      childAspectRatio={0.25 * growth}
      mainAxisSpacing={16}
      storageId={storageId}
    >
      {tracks.map(({ objectId }, index) => (
        <TrackRow
          key={objectId}
          trackId={objectId}
          useContextMenu={false}
          imagePadding={{ paddingBottom: 16 }}
          playAction={index < playableTracks.length ? 'playFromHere' : 'playNow'}
          tracksFromHere={playableTracks.slice(index)}
        />
      ))}
    </TwoRowAttributionCardScrollView>
  )
  if (!inSection) return rows
  const showAll = () =>
    Navigate.viewAllTracks(context, { title, trackIds: tracks.map(({ objectId }) => objectId) })
  return (
    <Section
      title={title}
      headerItemInfo={{
        automationId: 'section_header_more_continuation',
        onPressed: continuationEnabled ? showAll : undefined,
      }}
    >
      {rows}
    </Section>
  )
}
