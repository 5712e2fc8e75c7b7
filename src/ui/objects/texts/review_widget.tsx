/*
 * Renders a review as text in which albums and artists are links, and excerpts as plain text. The
 * review is split into fragments, and each becomes a styled run: plain in the primary text colour,
 * or a link that reports the tap and then opens the page. One table of looks serves the review,
 * the excerpt and the measured line height, so a change there reaches all three.
 */
import {
  MultiRunStyledText,
  type StyleRunSpec,
} from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { BodyText, computeTextSize, textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { LinkFragment, type ReviewFragment, splitsOfReview } from '#src/library/display/review_fragments.ts'
import type { Review } from '#src/records/text_records.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

const looks = {
  large: { type: 'bodyText1', lineHeight: 1.35 },
  normal: { type: 'bodyText2', lineHeight: 1.275 },
} as const
type Look = (typeof looks)[keyof typeof looks]

/**
 * The keys are the target types that a link fragment can have. `name` goes only into the report of
 * a tap.
 */
const links = {
  album: { name: 'Album', open: Navigate.albumPage },
  artist: { name: 'Artist', open: Navigate.artistPage },
} as const

function runOf(context: ViewContext, fragment: ReviewFragment, { type, lineHeight }: Look): StyleRunSpec {
  const { text } = fragment
  const look = { text, textThemeId: textThemeIds.body(type), lineHeightScaleFactor: lineHeight }
  // Falsy for a plain fragment, and also for a link fragment without a target type, which is then
  // drawn as ordinary text.
  const target = fragment instanceof LinkFragment && fragment.targetType
  if (!target) return { ...look, colorId: colorIds.primaryText }
  const { name, open } = links[target]
  const { id } = fragment
  const onTap = () => {
    // For an album link with the text `Blue` and the id `47:1:a` this reports `Album link
    // (Blue/47:1:a)`.
    reportInput(context, `${name} link (${text}/${id})`, 'tap')
    open(context, id)
  }
  return { ...look, linkThemeId: styleIds.textLink.primary, onTap }
}

export interface ReviewWidgetProps {
  review: Review
  /**
   * Adds the author below the text, after an empty line. For a review without an author the text
   * control is still there, with nothing in it.
   */
  showAuthor?: boolean
  largeText?: boolean
}

/** A text about music that may name albums and artists, which are links. */
export function ReviewWidget({ review, showAuthor = false, largeText = false }: ReviewWidgetProps) {
  const context = useViewContext()
  const look = looks[largeText ? 'large' : 'normal']
  return (
    <View ref={context.ref}>
      <MultiRunStyledText
        styleRunSpecs={splitsOfReview(review).map(fragment => runOf(context, fragment, look))}
      />
      {showAuthor && (
        <BodyText bodyTextType={look.type}>{review.author ? `\n- ${review.author}` : ''}</BodyText>
      )}
    </View>
  )
}

export interface ReviewExcerptProps {
  children: string
  maxLines: number
  largeText?: boolean
}

/** Of an excerpt in large text. */
export const excerptLineHeight = (context: ViewContext): number => {
  const { type, lineHeight: lineHeightScaleFactor } = looks.large
  // A single space measured at unlimited width can't wrap, so the height is that of one line. The
  // scale factor and line height have to stay the same as those of `ReviewExcerpt` in large text,
  // or the two no longer agree.
  const line = { children: ' ', textThemeId: textThemeIds.body(type), scaleFactor: 1, lineHeightScaleFactor }
  return computeTextSize(line, Number.POSITIVE_INFINITY, context).size.height
}

/** The first lines of one. */
export function ReviewExcerpt({ children, maxLines, largeText = false }: ReviewExcerptProps) {
  const { type, lineHeight } = looks[largeText ? 'large' : 'normal']
  return (
    <BodyText
      bodyTextType={type}
      colorId={colorIds.primaryText}
      maxTextLines={maxLines}
      overflowType="ellipsis"
      scaleFactor={1}
      lineHeightScaleFactor={lineHeight}
    >
      {children}
    </BodyText>
  )
}
