/*
 * Shows the facts of an album on wide screens, either as one wrapped run or, when there is a
 * review, as a table with an excerpt beside it. The page's track ids are loaded into track objects
 * merely to add up the length, so the other facts are drawn before that is done. The table decides
 * how high the collapsed block is, and that height decides how many lines of the excerpt are
 * shown. Expanding swaps the excerpt for the full review that the caller passed in and adds the
 * dates to the table.
 */
import { type ReactNode, useState } from 'react'
import { TransparentButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { totalLengthSeconds } from '#src/library/album_listing/album_track_listing.ts'
import { reviewExcerpt } from '#src/library/display/review_excerpts.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { LocalizedTextBlob } from '#src/records/text_records.ts'
import type { AlbumInfoData } from '#src/server_answers/sections/album_sections.ts'
import { WrappedItemArrangementView } from '#src/ui/layout/wrapped_items.tsx'
import type { AlbumInfoAndTracks } from '#src/ui/objects/albums/album_track_lines.ts'
import { CoreObjectsWidget } from '#src/ui/objects/core_object_widget.tsx'
import { excerptLineHeight, ReviewExcerpt } from '#src/ui/objects/texts/review_widget.tsx'
import { easeOut } from '#toolkit/curves.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { Resizing } from '#toolkit/views/resizing.ts'
import { albumDates, albumTypeText } from './album_facts.ts'
import { WithAlbum } from './album_header.tsx'
import {
  DynamicRangeFact,
  ExplicitFact,
  FactRun,
  FactText,
  FormatFact,
  LengthFact,
  RatingFact,
} from './album_info.tsx'
import { albumTabletFactsWidth } from './album_tablet_layout.ts'

export interface AlbumTabletInfoProps {
  albumId: string
  page: AlbumInfoAndTracks
  /**
   * Only the first is used, for the excerpt. When the list is empty there is neither table nor
   * review.
   */
  reviews: readonly LocalizedTextBlob[]
  /** The full text, in all languages that there are. */
  review: ReactNode
}

interface Facts {
  album: Album | undefined
  info: AlbumInfoData
  /**
   * Taken from the page's track list and not from the loaded tracks, so it is right while they are
   * still loading.
   */
  trackCount: number
  /** None while it isn't known, or when it is too short to be told. */
  lengthSeconds: number | undefined
}

/** Lengths are told in minutes. */
const lengthOf = (tracks: readonly Track[]): number | undefined => {
  // The sum can be undefined, which is passed on. A sum of 59 is dropped as well, while 60 is
  // kept.
  const seconds = totalLengthSeconds(tracks.map(track => track.lengthSeconds))
  return seconds !== undefined && seconds >= 60 ? seconds : undefined
}

/** Below the head of an album's page on wide screens: its facts, and beside them as much of a review as there is room for. */
export function AlbumTabletInfo({ albumId, page: { info, tracks }, reviews, review }: AlbumTabletInfoProps) {
  const trackIds = tracks.map(({ trackId }) => trackId)
  const [first] = reviews
  // Serves both the loading and the loaded state. While the tracks load it is called without a
  // length, so that one fact appears later and the rest stay as they are.
  const layOut = (album: Album | undefined, lengthSeconds?: number) => {
    const facts = { album, info, trackCount: trackIds.length, lengthSeconds }
    // Without a review there is nothing to put beside a table, so the facts run on in lines.
    if (!first) return <InlineFacts {...facts} />
    return (
      <FactsAndReview {...facts} excerpt={reviewExcerpt(first, { paragraphsOnly: true })} review={review} />
    )
  }
  return (
    <View testID="album_info">
      <WithAlbum albumId={albumId}>
        {album => (
          <CoreObjectsWidget
            type="track"
            objectIds={trackIds}
            loadingBuilder={() => layOut(album)}
            builder={found => layOut(album, lengthOf(found))}
          />
        )}
      </WithAlbum>
    </View>
  )
}

/** Nobody's ears have so little. */
const shownRange = (range: number) => Math.max(1, Math.round(range))

/**
 * Keeps the fixed order of released, recorded and added, and leaves out those that are undefined.
 * It also works before the album is there, from the page's info alone.
 */
const shownDates = (s: S, { album, info }: Facts) => {
  const { released, recorded, added } = albumDates(s, album?.state, info)
  return [released, recorded, added].filter(date => date !== undefined)
}

/**
 * Each fact checks for itself whether it has something to show. Until the album is loaded, that
 * leaves the unidentified mark and whatever dates the info yields.
 */
function InlineFacts(facts: Facts) {
  const s = useS()
  const { album, info, lengthSeconds } = facts
  // The empty object stands in while there is no album. A loudnessRange of 0 is a value and still
  // passes the check against undefined below; shownRange then turns it into 1.
  const { showData, containsExplicitContent, albumFormat, loudnessRange, version } = album?.state ?? {}
  const type = album && albumTypeText(s, album.state)
  return (
    <View testID="album_info_facts">
      <FactRun>
        {!info.isIdentified && <FactText>{s.unidentified}</FactText>}
        {lengthSeconds !== undefined && <LengthFact seconds={lengthSeconds} />}
        {type && <FactText>{type}</FactText>}
        {album && !showData && <RatingFact album={album} info={info} />}
        {containsExplicitContent && <ExplicitFact />}
        {album && albumFormat && <FormatFact album={album} />}
        {loudnessRange !== undefined && <DynamicRangeFact range={shownRange(loudnessRange)} />}
        {version && <FactText>{version}</FactText>}
        {shownDates(s, facts).map(({ label, text }) => (
          <FactText key={label}>{`${label} ${text}`}</FactText>
        ))}
      </FactRun>
    </View>
  )
}

// — The table —

/** Dates are only there beside the whole review. */
function FactTable({ isExpanded, ...facts }: Facts & { isExpanded: boolean }) {
  const s = useS()
  // The length has no row of its own: it shares the one with the track count, so with a count of 0
  // neither is shown.
  const { album, info, trackCount, lengthSeconds } = facts
  const { showData, containsExplicitContent, albumFormat, loudnessRange, version } = album?.state ?? {}
  // Computed outside the markup because an absent type must drop the whole row, label included.
  const type = album && albumTypeText(s, album.state)
  // The explicit mark sits beside the format when there is one, and otherwise stands alone without
  // a label. A rating is left out for a live show, as it is in the inline run.
  return (
    <View testID="album_info_facts" style={{ gap: 6 }}>
      {!info.isIdentified && <FactText>{s.unidentified}</FactText>}
      {trackCount > 0 && (
        <FactRow label={s.length}>
          <WrappedItemArrangementView separated alignment="flex-start">
            <FactText>{s.xTracks(trackCount)}</FactText>
            {lengthSeconds !== undefined && <LengthFact seconds={lengthSeconds} />}
          </WrappedItemArrangementView>
        </FactRow>
      )}
      {type && <FactRow label={s.type}>{type}</FactRow>}
      {album && !showData && (
        <FactRow label={s.rating}>
          <RatingFact album={album} info={info} />
        </FactRow>
      )}
      {album && albumFormat ? (
        <FactRow label={s.format}>
          <View style={{ flexDirection: 'row', alignItems: 'center', gap: 6 }}>
            <FormatFact album={album} />
            {containsExplicitContent && <ExplicitFact />}
          </View>
        </FactRow>
      ) : (
        containsExplicitContent && <ExplicitFact />
      )}
      {loudnessRange !== undefined && (
        <FactRow label={s.dynamicRange}>{`${shownRange(loudnessRange)}`}</FactRow>
      )}
      {version && <FactRow label={s.version}>{version}</FactRow>}
      {isExpanded &&
        shownDates(s, facts).map(({ label, text }) => (
          <FactRow key={label} label={label}>
            {text}
          </FactRow>
        ))}
    </View>
  )
}

/**
 * The fixed label width makes the values of all rows start at the same place. A plain string is
 * wrapped in FactText, while anything else is placed as it comes.
 */
const FactRow = ({ label, children }: { label: string; children: ReactNode }) => (
  <View style={{ flexDirection: 'row', alignItems: 'flex-start' }}>
    <BodyText bodyTextType="bodyText2" highlightValue style={{ width: 120 }}>
      {label}
    </BodyText>
    <View style={{ flex: 1, alignItems: 'flex-start' }}>
      {typeof children === 'string' ? <FactText>{children}</FactText> : children}
    </View>
  </View>
)

// — Beside it, the review —

const gap = 40
/**
 * Serves twice: as the smallest number of excerpt lines, and as the smallest height of the block
 * that holds them. The two belong together, or a short table would cut the excerpt off.
 */
const leastLines = 3

/** As many as are seen beside the table. */
const linesIn = (height: number, lineHeight: number): number =>
  Number.isFinite(height) ? Math.max(leastLines, Math.floor(height / lineHeight)) : leastLines

/**
 * The facts are passed through to the table untouched; only the excerpt and the review are used
 * here.
 */
interface FactsAndReviewProps extends Facts, Pick<AlbumTabletInfoProps, 'review'> {
  /** None of a text that has no paragraphs. */
  excerpt: string | undefined
}

/**
 * Switches between two layouts of the same table and review. Collapsed, the table sets the height
 * and the excerpt adapts to it; expanded, both stand in a row and the review may be as high as it
 * needs.
 */
function FactsAndReview({ excerpt, review, ...facts }: FactsAndReviewProps) {
  const s = useS()
  // Its ref is on the outermost view, so bringIntoView after collapsing aims at the whole block.
  const context = useViewContext()
  const [isExpanded, setIsExpanded] = useState(false)
  // Turns a height into a line count. At a line height of 24, a table 200 high gives 8 lines, one
  // 60 high gives 2 and is raised to 3, and a height that is not finite gives 3.
  const lineHeight = excerptLineHeight(context)
  const expand = () => setIsExpanded(true)
  // The scrolling waits for the next frame, since the short layout has to be in place before its
  // position means anything.
  const collapse = () => {
    setIsExpanded(false)
    // The whole review may have been much higher than the screen.
    context.afterFrame(() => void context.bringIntoView({ duration: 200 }))
  }
  // Placed below the excerpt, or in its stead when the review has no excerpt, so the full text can
  // be reached either way.
  const showMore = <Toggle label={s.showMore} automationId="album_review_read_more" onTap={expand} />
  return (
    <View ref={context.ref}>
      <Resizing motion={{ duration: 200, curve: easeOut }}>
        <Measured>
          {({ width }) => {
            // For a width of 800 the table gets 296, the larger of 800 / 3 and the capped 0.43 *
            // 800, which leaves 800 - 296 - 40 = 464 for the review. For a width of 200 the table
            // takes its least, 194, and the review's width would be negative without the floor of
            // 0.
            const factsWidth = albumTabletFactsWidth(width)
            const reviewWidth = Math.max(0, width - factsWidth - gap)
            const table = <FactTable {...facts} isExpanded={isExpanded} />
            if (isExpanded)
              return (
                <View style={{ flexDirection: 'row', alignItems: 'flex-start', gap }}>
                  <View style={{ flex: 1, gap: 14 }}>
                    <Pressable testID="album_review" accessibilityHint={s.showLess} onPress={collapse}>
                      {review}
                    </Pressable>
                    <Toggle label={s.showLess} automationId="album_review_show_less" onTap={collapse} />
                  </View>
                  <View style={{ width: factsWidth }}>{table}</View>
                </View>
              )
            // The table is in the normal flow and gives the block its height. The excerpt is laid
            // over the free side with absolute positioning, so it can be measured against that
            // height without adding to it; in the flow, its own lines would change the height that
            // they are counted from.
            return (
              <View style={{ gap: 6, alignItems: 'flex-start' }}>
                <View style={{ width, minHeight: leastLines * lineHeight }}>
                  <View style={{ marginStart: Math.max(0, width - factsWidth) }}>{table}</View>
                  <Measured style={{ position: 'absolute', top: 0, bottom: 0, start: 0, width: reviewWidth }}>
                    {({ height }) =>
                      excerpt ? (
                        <Pressable
                          testID="album_review_excerpt"
                          accessibilityRole="button"
                          accessibilityHint={s.showMore}
                          onPress={expand}
                        >
                          <ReviewExcerpt largeText maxLines={linesIn(height, lineHeight)}>
                            {excerpt}
                          </ReviewExcerpt>
                        </Pressable>
                      ) : (
                        showMore
                      )
                    }
                  </Measured>
                </View>
                {excerpt && showMore}
              </View>
            )
          }}
        </Measured>
      </Resizing>
    </View>
  )
}

/**
 * Used for both directions; the caller supplies the words and what happens.
 */
const Toggle = ({
  label,
  automationId,
  onTap,
}: {
  label: string
  automationId: string
  onTap: () => void
}) => (
  <TransparentButton sizeCategory="small" automationId={automationId} onTap={onTap}>
    {label}
  </TransparentButton>
)
