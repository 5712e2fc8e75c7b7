/*
 * Shows under the head, on wide screens, what a phone keeps in its info tab: tags, the start of a
 * review and the titles of the parts. All of it is read from the page state at each render, and
 * nothing is drawn until some of it is there. reviewToShow chooses the text, and its result serves
 * twice: the excerpt on the page, and the full texts in the drawer that opens on a tap. Whether
 * the parts are expanded is kept in the component that lists them.
 */
import { useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { TransparentButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import { classicReviewExcerpt, reviewExcerpt } from '#src/library/display/review_excerpts.ts'
import type { LocalizedTextBlob, Review } from '#src/records/text_records.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { showDetailsDrawer } from '#src/ui/object_pages/details_drawer.tsx'
import { ObjectTags } from '#src/ui/object_pages/object_texts.tsx'
import { ReviewExcerpt, ReviewWidget } from '#src/ui/objects/texts/review_widget.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import type { CompositionPageState } from './composition_page_state.ts'
import { CompositionDescription } from './composition_sections.tsx'

/**
 * Made by reviewToShow with either localized or classic set, never both; showReview tells the two
 * cases apart by classic.
 */
interface ShownReview {
  readonly excerpt: string
  /** The text that the excerpt is from, and after it those in other languages. */
  readonly localized?: readonly LocalizedTextBlob[]
  /** The only text that there is. */
  readonly classic?: Review
}

/** The first text that says anything. */
export function reviewToShow(
  localized: readonly LocalizedTextBlob[],
  classic: Review | undefined,
): ShownReview | undefined {
  // Takes the order of the list as the order of preference and stops at the first text with an
  // excerpt.
  for (const review of localized) {
    const excerpt = reviewExcerpt(review)
    // From '', 'Short.' and 'Long.' comes the excerpt 'Short.' with the texts as 'Short.', '',
    // 'Long.'. The filter compares objects, so another text with equal words is kept.
    if (excerpt) return { excerpt, localized: [review, ...localized.filter(other => other !== review)] }
  }
  // Reached only when no localized text has an excerpt.
  const excerpt = classic && classicReviewExcerpt(classic)
  // A text with an empty excerpt counts as no review, so callers need to test only the result.
  return excerpt ? { excerpt, classic } : undefined
}

export interface CompositionTabletIntroProps {
  state: CompositionPageState
  /**
   * Needed only for the localized texts in the drawer.
   */
  compositionId: string
}

/** Below the head of a composition's page on wide screens: tags, the beginning of a review, and the parts. */
export function CompositionTabletIntro({ state, compositionId }: CompositionTabletIntroProps) {
  const context = useViewContext()
  const { pagePadding } = useAppUiConfiguration()
  const screenWidth = useWindow()?.width ?? 0
  const padding = usePagePadding()
  // Tags, parts and texts arrive as separate parts of the answer, and each may add to what is
  // drawn here.
  useListenable(state)
  const { partTitles, localizedReviews } = state
  const tags = state.payload('info', 'info')?.tags ?? []
  // Worked out again at each render, so a classic review can give way to a localized one that
  // arrives later.
  const review = reviewToShow(localizedReviews, state.payload('info', 'description'))
  // Comes after the hooks, and keeps the padding from taking room when there is nothing to show.
  if (tags.length === 0 && partTitles.length === 0 && !review) return null
  // Beside a review, the parts get a third of the window but at most 368: 300 in a window of 900,
  // and 368 from 1104 upwards. Without a review they take the whole row.
  return (
    <View ref={context.ref} style={{ ...padding, paddingBottom: 40, gap: 16 }}>
      {tags.length > 0 && (
        <View testID="composition_tags">
          <ObjectTags tags={tags} browserType="CompositionBrowser" />
        </View>
      )}
      {(review || partTitles.length > 0) && (
        <View style={{ flexDirection: 'row', alignItems: 'flex-start', gap: pagePadding }}>
          {review && (
            <View style={{ flex: 1 }}>
              <Excerpt onShowMore={() => showReview(context, review, compositionId)}>
                {review.excerpt}
              </Excerpt>
            </View>
          )}
          {partTitles.length > 0 && (
            <View style={review ? { width: Math.min(368, screenWidth / 3) } : { flex: 1 }}>
              <Parts titles={partTitles} />
            </View>
          )}
        </View>
      )}
    </View>
  )
}

/**
 * Cuts the excerpt at five lines; the button stands below it even when the text is shorter.
 */
function Excerpt({ children, onShowMore }: { children: string; onShowMore: () => void }) {
  return (
    <View style={{ alignItems: 'flex-start' }}>
      <View testID="composition_review_excerpt">
        <ReviewExcerpt largeText maxLines={5}>
          {children}
        </ReviewExcerpt>
      </View>
      <TransparentButton sizeCategory="small" automationId="composition_review_show_more" onTap={onShowMore}>
        {useS().showMore}
      </TransparentButton>
    </View>
  )
}

/**
 * Exactly one kind of text is shown: the classic review if there is one, otherwise the localized
 * texts with the excerpted one first.
 */
function showReview(
  context: ViewContext,
  { localized = [], classic }: ShownReview,
  compositionId: string,
): void {
  // The content is put together at the tap from the review passed in, so texts that reach the page
  // later do not change the list in an open drawer.
  const closed = showDetailsDrawer(context, {
    drawerName: 'Composition review drawer',
    title: S.of(context).about,
    children: (
      <ScrollView style={{ flex: 1 }} contentContainerStyle={{ paddingTop: 16 }}>
        {classic ? (
          <View style={{ paddingHorizontal: 16, paddingBottom: 32 }}>
            <ReviewWidget review={classic} largeText showAuthor />
          </View>
        ) : (
          <CompositionDescription compositionId={compositionId} reviews={localized} />
        )}
      </ScrollView>
    ),
  })
  // The promise resolves when the drawer closes, and nothing here waits for that.
  unawaited(closed, 'the review of a composition')
}

/**
 * Five parts are all shown without a button; with six, the first five are shown and the button
 * appears.
 */
const fewParts = 5

function Parts({ titles }: { titles: readonly string[] }) {
  const s = useS()
  // An end of undefined makes slice return every title, which is how the expanded list is made.
  const [isExpanded, setIsExpanded] = useState(false)
  return (
    <View testID="composition_parts" style={{ alignItems: 'flex-start', gap: 4 }}>
      <BodyText bodyTextType="bodyText1" highlightValue>
        {s.parts}
      </BodyText>
      {titles.slice(0, isExpanded ? undefined : fewParts).map((title, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: parts may have the same title
        <BodyText key={index} bodyTextType="bodyText2">
          {title}
        </BodyText>
      ))}
      {titles.length > fewParts && (
        <TransparentButton
          sizeCategory="small"
          automationId="composition_parts_toggle"
          onTap={() => setIsExpanded(!isExpanded)}
        >
          {isExpanded ? s.showLess : s.showMore}
        </TransparentButton>
      )}
    </View>
  )
}
