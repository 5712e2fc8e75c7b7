/*
 * Renders the text part of one line in an album's track list. The type of the line decides which
 * pieces appear: a title with or without years, a notice that the track is unavailable, the
 * playing sign with badges, and a text on performers and dates. The shared pieces are prepared
 * before the switch, and each case puts together those it needs. Years come from the composition's
 * dates, and the info text from the line's own track info or else from the track's date.
 */
import type { ReactNode } from 'react'
import { MultiRunStyledText } from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { BodyText, textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type { TrackLine } from '#src/library/album_listing/album_track_listing.ts'
import { getTrackDate } from '#src/library/album_listing/track_info.ts'
import { badgesIn } from '#src/library/display/album_badges.ts'
import type { Track, TrackState } from '#src/library/objects/track.ts'
import { QueueStateBuilder } from '#src/ui/play_state/play_queue_listening.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { AlbumBadgeSet } from '../album_badge_set.tsx'
import { PlayingIndicator } from '../tracks/playing_indicator.tsx'
import { useIsAvailableForPlayback } from '../tracks/track_row.tsx'
import { trackInfoRuns } from './track_info_runs.ts'

/** "1804 - 1808"; none when nobody knows. */
function compositionYears({
  compositionStartDate,
  compositionEndDate,
}: Pick<TrackState, 'compositionStartDate' | 'compositionEndDate'>): string | undefined {
  // Takes the first four characters of each date: '18040000' and '18080000' give "1804 - 1808". A
  // missing or empty date drops out through the empty array, the set merges equal years into one,
  // and an empty result becomes undefined.
  const years = [compositionStartDate, compositionEndDate].flatMap(date => date?.slice(0, 4) || [])
  return [...new Set(years)].join(' - ') || undefined
}

/**
 * Track info on the line takes precedence over the bare date. If the track has no date, passing
 * undefined lets `trackInfoRuns` fall back to the date within the info. An empty array means that
 * there is nothing to say.
 */
function infoRuns(s: S, { trackInfo }: TrackLine, state: TrackState) {
  const date = getTrackDate(state)
  if (trackInfo) return trackInfoRuns(s, trackInfo, { date })
  if (date === undefined) return []
  const textThemeId = textThemeIds.body('bodyText3')
  return [{ text: s.performedDate(date), textThemeId, colorId: colorIds.secondaryText }]
}

/** What a line of an album's track list says: of a track, of a work, of one of its parts or of a section of it. */
export function TrackDetailsLine({ line }: { line: TrackLine }) {
  const s = useS()
  const { lineType, track, row } = line
  const state = useStateOf(track)
  const isAvailable = useIsAvailableForPlayback(track)
  const titleOf = (
    title: string,
    { years, automationId = 'track_row_title' }: Partial<TitleOptions> = {},
  ) => <Title title={title} years={years} isAvailable={isAvailable} automationId={automationId} />
  // False when the track can be played, which React renders as nothing.
  const unavailable = !isAvailable && (
    <BodyText bodyTextType="bodyText3" colorId={colorIds.alert} wrapText={false} style={{ marginBottom: 2 }}>
      {s.unavailable}
    </BodyText>
  )
  // A function, so that the runs are worked out only for the line types that show them.
  const info = () => {
    const runs = infoRuns(s, line, state)
    return runs.length > 0 && <MultiRunStyledText styleRunSpecs={runs} />
  }
  // The years of the composition win. The track's own dates are used if it has no composition or
  // if that one has no dates.
  const years = (state.composition && compositionYears(state.composition)) ?? compositionYears(state)
  switch (lineType) {
    case 'section':
      return <Lines>{titleOf(row.sectionName ?? '', { automationId: undefined })}</Lines>
    // Names the work with its years, and falls back to the track's title if the work has none. It
    // carries neither playing sign nor notice of availability.
    case 'performance':
      return (
        <Lines>
          {titleOf(state.composition?.title || state.title, { years })}
          {info()}
        </Lines>
      )
    // Shows only the name of the part, indented. Years and info are left out here; the
    // 'performance' line has them.
    case 'multiPart':
      return (
        <Lines isIndented>
          {unavailable}
          <PlayStateRow track={track} isCentred>
            {titleOf(row.partName ?? '')}
          </PlayStateRow>
        </Lines>
      )
    // Every other type of line is shown as a track in its own right, with all the pieces.
    default:
      return (
        <Lines>
          {unavailable}
          <PlayStateRow track={track}>{titleOf(state.title, { years })}</PlayStateRow>
          {info()}
        </Lines>
      )
  }
}

const Lines = ({ isIndented = false, children }: { isIndented?: boolean; children: ReactNode }) => (
  <View style={{ paddingVertical: 16, paddingStart: isIndented ? 40 : 0 }}>{children}</View>
)

interface TitleOptions {
  years: string | undefined
  automationId: string | undefined
}

/**
 * The years form a second, plainer run. Their spaces become no-break spaces and a word joiner
 * follows the hyphen, so "1804 - 1808" wraps as one piece. The ordinary space before it still lets
 * a line end between title and years. Replacing the first hyphen is enough, as at most two years
 * are joined.
 */
const Title = ({
  title,
  years,
  isAvailable,
  automationId,
}: TitleOptions & { title: string; isAvailable: boolean }) => (
  <MultiRunStyledText
    automationId={automationId}
    style={{ flexShrink: 1 }}
    styleRunSpecs={[
      {
        text: title,
        textThemeId: textThemeIds.body('bodyText1', true),
        colorId: isAvailable ? colorIds.title : colorIds.unavailableTitle,
      },
      ...(years
        ? [
            {
              // A line may end after a hyphen, whatever the space that follows it.
              text: `\u00a0\u00a0 ${years.replaceAll(' ', '\u00a0').replace('-', '-\u2060')}`,
              textThemeId: textThemeIds.body('bodyText3'),
              colorId: colorIds.plainText,
            },
          ]
        : []),
    ]}
  />
)

/** Between the sign that the track plays and its badges. */
const PlayStateRow = ({
  track,
  isCentred = false,
  children,
}: {
  track: Track
  /**
   * By default the row is aligned to its bottom edge and the sign is lifted by 3. Centred, it gets
   * no such padding, which would push it off the middle.
   */
  isCentred?: boolean
  children: ReactNode
}) => (
  <View style={{ flexDirection: 'row', alignItems: isCentred ? 'center' : 'flex-end' }}>
    <QueueStateBuilder
      track={track}
      builder={state => (
        <PlayingIndicator state={state} padding={{ paddingEnd: 8, paddingBottom: isCentred ? 0 : 3 }} />
      )}
    />
    {children}
    <AlbumBadgeSet object={track} includedBadgeTypes={badgesIn.albumTrack} style={{ marginStart: 8 }} />
  </View>
)
