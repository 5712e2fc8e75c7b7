/*
 * Shows tracks as a group instead of one by one: a short section of rows, the section that a
 * search fills, and two rows that head a menu. The search section chooses between all results and
 * those in the library, then hands its choice to the general section, which cuts the list and
 * draws a row for each id that is left. The full choice stays within reach through the button in
 * the heading, which opens a page with the uncut list. The two menu rows are given finished values
 * and read no track themselves.
 */
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Track } from '#src/library/objects/track.ts'
import type { TrackId } from '#src/records/object_id.ts'
import type { TracksSearchResults } from '#src/server_answers/search_records.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { Section, type SectionProps } from '#src/ui/sections/section.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { type DetailItemRowOptions, GenericDetailItemRow } from '../generic_detail_item_row.tsx'
import { TrackRow } from './track_row.tsx'

/**
 * Takes over from the section the props that concern its heading. They are passed on untouched,
 * while the padding of the children is set here.
 */
export interface TrackRowResultsSectionProps
  extends Pick<SectionProps, 'title' | 'titleAutomationId' | 'sectionId' | 'headerItem' | 'headerItemInfo'> {
  /**
   * Rows are taken from the front, so the most important tracks have to come first.
   */
  tracks: readonly TrackId[]
  /** Three unless told otherwise. */
  maximum?: number
}

/** The first few of a list of tracks; nothing without any. */
export function TrackRowResultsSection({ tracks, maximum, ...section }: TrackRowResultsSectionProps) {
  // Asked before the early return below, because React needs the same hooks in the same order at
  // each render, whether there are tracks or not.
  const padding = usePagePadding()
  // Leaves out the heading too, so that no title stands above an empty place. With tracks, the
  // smaller number counts: two tracks with a maximum of 3 give two rows, and a maximum of 0 counts
  // as none given, which makes it 3.
  if (tracks.length === 0) return null
  return (
    <Section {...section} childPadding={padding}>
      <LazyList
        count={Math.min(tracks.length, maximum || 3)}
        estimatedRowExtent={64}
        gap={16}
        render={index => <TrackRow key={tracks[index]!.trackId} trackId={tracks[index]!.trackId} />}
      />
    </Section>
  )
}

export interface TrackSearchResultsProps {
  results: TracksSearchResults
  /** Only those in the library. */
  libraryOnly: boolean
}

/** The tracks that a search has found. */
export function TrackSearchResults({ results, libraryOnly }: TrackSearchResultsProps) {
  const context = useViewContext()
  const s = useS()
  // Both the rows and the page behind the button are made from this one choice, so they can't
  // disagree about the filter.
  const tracks = libraryOnly ? results.libraryTracks : results.tracks
  // Sends the ids of the whole choice, not of the two rows on show: with 40 tracks found, the page
  // is given 40 ids.
  const showAll = () =>
    Navigate.viewAllTracks(context, {
      title: s.allTracks,
      trackIds: tracks.map(({ trackId }) => trackId),
      playAction: 'playNow',
    })
  return (
    <UiLogPoint sectionName="Track Search Results">
      <TrackRowResultsSection
        tracks={tracks}
        maximum={2}
        title={s.tracks}
        titleAutomationId="search_result_section_title"
        headerItemInfo={{
          automationId: 'section_header_more_tracks',
          onPressed: showAll,
        }}
      />
    </UiLogPoint>
  )
}

export type TracksRowProps = DetailItemRowOptions & { tracks: readonly Track[] }

/** Stands for several tracks at once, above their menu. */
export function TracksRow({ tracks, ...row }: TracksRowProps) {
  const s = useS()
  // A filled tile with the number in it takes the place of a picture, since several tracks have no
  // single one. For five tracks it says 5, and the text beside it is made from the same length. A
  // tap on the row does nothing.
  const fill = useThemeColor(colorIds.trackCountFill)
  return (
    <GenericDetailItemRow
      {...row}
      typeText={s.track}
      image={
        <View
          style={{
            flex: 1,
            alignItems: 'center',
            justifyContent: 'center',
            borderRadius: 8,
            backgroundColor: fill,
          }}
        >
          <BodyText bodyTextType="bodyText1" colorId={colorIds.title}>
            {`${tracks.length}`}
          </BodyText>
        </View>
      }
      onTap={() => {}}
    >
      <BodyText bodyTextType="bodyText1" colorId={colorIds.title}>
        {s.xTracks(tracks.length)}
      </BodyText>
    </GenericDetailItemRow>
  )
}

/**
 * An absent line above the title is told by undefined alone, so an empty string would still take
 * up a line.
 */
export interface TrackViewAllMenuHeaderRowProps {
  title: string
  /** What it is a list of, above the title. */
  superTitle?: string | undefined
}

/** Stands for a whole list of tracks, above its menu. */
export const TrackViewAllMenuHeaderRow = ({ title, superTitle }: TrackViewAllMenuHeaderRowProps) => (
  <View style={{ flexDirection: 'row', alignItems: 'center', gap: 16 }}>
    <View style={{ width: 30, height: 30, alignItems: 'center', justifyContent: 'center' }}>
      <Icon name="track" size={35} style={{ color: useThemeColor(colorIds.objectIcon) }} />
    </View>
    <View style={{ flex: 1 }}>
      {superTitle !== undefined && <BodyText bodyTextType="bodyText3">{inCapitals(superTitle)}</BodyText>}
      <BodyText bodyTextType="bodyText2" highlightValue>
        {title}
      </BodyText>
    </View>
  </View>
)
