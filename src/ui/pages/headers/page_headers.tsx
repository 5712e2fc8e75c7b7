import { type ReactNode, useState } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { bus } from '#src/events/event_bus.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import {
  type BackgroundAccentContentGenerator,
  PageBackdrop,
} from '#src/ui/backgrounds/background_accent.tsx'
import { FadeInPresent } from '#src/ui/layout/animated_visibility.tsx'
import { usePageMargins } from '#src/ui/layout/page_margin.tsx'
import { SwappableSearchFilterEditBox } from '#src/ui/lists/search_edit_boxes.tsx'
import type { SearchFilter } from '#src/ui/lists/search_filter.ts'
import { ScrollToTopEvent } from '#src/ui/navigation/scroll_to_top_event.ts'
import { pageAccentKey } from '#src/ui/pages/base_page.tsx'
import { PageHeadingSuperTitleText, PageHeadingText, useCollapsing } from '#src/ui/pages/page_body.tsx'
import { LongPageLoadingIndicator } from '#src/ui/pages/page_loading_indicators.tsx'
import { useMaxScrollExtent, usePageScroller } from '#src/ui/pages/page_scroller.ts'
import type { ScrollProgress } from '#toolkit/motion.ts'
import { inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { PinnedHeader } from '#toolkit/views/pinned_header.ts'
import type { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { type Color, fill } from '#toolkit/views/style.ts'

/** So far a page is scrolled until its header has collapsed, and its ground and separator are fully seen. */
const scrollWay = 150

/** Says how far the headers below have collapsed, from 0 to 1, whatever the page's scroller does. */
export const scrollResponseHeaderCollapseKey = inheritedKey<number | undefined>('header collapse')

/** Without a scroller there is nothing to come back to: all is as at the end of the way. */
const along = (scroller: ScrollHandle | undefined, progress: Omit<ScrollProgress, 'by'>) =>
  scroller && { by: scroller.id, ...progress }

/** A line that is seen once there is something above it. */
export const ScrollHeaderSeparator = ({
  scrollController,
  distance = scrollWay,
}: {
  scrollController: ScrollHandle | undefined
  distance?: number
}) => (
  <View scrollProgress={along(scrollController, { to: distance })} style={{ opacity: { from: 0, to: 1 } }}>
    <StandardSeparator type="light" />
  </View>
)

export interface StandardAppBarHeaderSliverProps {
  /** A text is a `PageHeadingText`. Views may collapse with the header: their styles go from one value to another. */
  title?: ReactNode
  /** Below the title. */
  bottom?: ReactNode
  /** After the title. */
  trailing?: ReactNode
  /** Adds the button for the page's menu. */
  onContextMenuPressed?: () => void
  isContextMenuDisabled?: boolean
  /** Adds a button that lets this filter field take the title's place. */
  filter?: SearchFilter
  onFilterTextChanged?: (text: string) => void
  /** Its parts are called "…_back", "…_title", "…_more", "…_field" and, unless told otherwise, "…_button". */
  automationIdPrefix?: string
  filterButtonAutomationId?: string
  /** Whether there is a way back, unless told otherwise. */
  showBackButton?: boolean
  /** In place of the usual colour. */
  backIconColorId?: string | undefined
  /** How much further in than the page's margin it begins. */
  startInset?: number
  /** Of the title and what is below it; without it the header is as high as these are. */
  expandedHeight?: number
  /** Its height once the page is scrolled; it stays the same unless told otherwise. */
  collapsedHeight?: number
  /** That of the page around unless told otherwise. */
  scrollController?: ScrollHandle
  /** That of the page around unless told otherwise. */
  accent?: BackgroundAccentContentGenerator
  backgroundColor?: Color | undefined
  /** Nothing of the background is seen until the page is scrolled. */
  backgroundFollowsScroll?: boolean
  showSeparator?: boolean
  showLoadingIndicator?: boolean
  isPinned?: boolean
  /** A tap beside the buttons takes the page to its top. */
  scrollToTopOnTitleTap?: boolean
}

const rowHeight = 56
/** A header that is higher than its title has that in its middle. */
const roomAboveTitle = (expandedHeight = rowHeight) => Math.max(0, (expandedHeight - rowHeight) / 2)

/** The head of a page: it stays at the top, becomes lower while the page is scrolled, and says when the page loads. */
export function StandardAppBarHeaderSliver({
  expandedHeight,
  collapsedHeight = expandedHeight,
  showLoadingIndicator = true,
  isPinned,
  backgroundFollowsScroll = false,
  ...props
}: StandardAppBarHeaderSliverProps) {
  const pageScroller = usePageScroller()
  const pageAccent = useInherited(pageAccentKey)
  const { scrollController = pageScroller, accent = pageAccent, showSeparator = !accent } = props
  const [restHeight, setRestHeight] = useState(0)
  const collapse = useInherited(scrollResponseHeaderCollapseKey)
  const collapseMotion = useThemeMotion('regionProportionalZoom')
  const collapses = expandedHeight !== undefined && collapsedHeight !== expandedHeight
  const height = collapses ? { from: expandedHeight, to: collapsedHeight! } : expandedHeight
  const progress =
    collapse === undefined
      ? { scrollProgress: along(scrollController, { to: scrollWay, without: 1 }) }
      : { motion: collapseMotion }
  return (
    <PinnedHeader
      isPinned={isPinned}
      keptHeight={collapses && collapse === undefined ? expandedHeight + restHeight : undefined}
    >
      <View
        scrollProgress={backgroundFollowsScroll ? along(scrollController, { to: scrollWay }) : undefined}
        style={[
          fill,
          { backgroundColor: props.backgroundColor },
          backgroundFollowsScroll && { opacity: { from: 0, to: 1 } },
        ]}
      >
        {props.backgroundColor === undefined && <PageBackdrop generator={accent} />}
      </View>
      <View {...progress} style={[{ height, justifyContent: 'center' }, { progress: collapse }]}>
        <UiLogPoint sectionName="Header">
          <TitleRow
            {...props}
            expandedHeight={expandedHeight}
            collapsedHeight={collapses ? collapsedHeight : undefined}
            scrollController={scrollController}
          />
          {props.bottom}
        </UiLogPoint>
      </View>
      <View onLayout={rest => setRestHeight(rest.height)}>
        {showSeparator && <ScrollHeaderSeparator scrollController={scrollController} />}
        {showLoadingIndicator && <LongPageLoadingIndicator />}
      </View>
    </PinnedHeader>
  )
}

function TitleRow({
  title,
  trailing,
  onContextMenuPressed,
  isContextMenuDisabled,
  filter,
  onFilterTextChanged,
  automationIdPrefix,
  filterButtonAutomationId = derivedAutomationId(automationIdPrefix, 'button'),
  scrollController,
  scrollToTopOnTitleTap,
  expandedHeight,
  collapsedHeight,
  startInset = 0,
  ...props
}: StandardAppBarHeaderSliverProps) {
  const context = useViewContext()
  const s = useS()
  const margins = usePageMargins()
  const id = (part: string) => derivedAutomationId(automationIdPrefix, part)
  const [canGoBack] = useState(() => context.navigator?.canPop ?? false)
  const { showBackButton = canGoBack } = props
  if (!showBackButton && !title && !trailing && !onContextMenuPressed && !filter) return null
  const heading =
    typeof title === 'string' ? (
      <PageHeadingText
        automationId={id('title')}
        roomAbove={props.bottom ? 0 : roomAboveTitle(expandedHeight)}
      >
        {title}
      </PageHeadingText>
    ) : (
      title
    )
  const scrollToTop = () => bus.emit(new ScrollToTopEvent('headerTapped', scrollController))
  const content = (
    <View style={{ flex: 1, flexDirection: 'row', alignItems: 'center' }}>
      <View style={{ flex: 1 }}>{heading}</View>
      {filter && (
        <UiLogPoint subItemDescription="Filter button">
          <InteractiveIcon
            icon="searchSelected"
            size={32}
            hitAreaPadding={{ paddingHorizontal: 16, paddingVertical: 8 }}
            automationId={filterButtonAutomationId}
            accessibilityLabel={s.search}
            onTap={() => filter.open()}
            // At the end of the header it stands in its edge.
            style={!trailing && !onContextMenuPressed && { marginEnd: -16 }}
          />
        </UiLogPoint>
      )}
      {trailing}
    </View>
  )
  return (
    <Pressable
      testID={scrollToTopOnTitleTap ? 'header_scroll_to_top' : undefined}
      focusable={false}
      onPress={scrollToTopOnTitleTap ? scrollToTop : undefined}
      style={[
        {
          flexDirection: 'row',
          alignItems: 'center',
          paddingStart: margins.start + startInset,
          paddingEnd: margins.end,
        },
        // A title that has become smaller still takes its full height.
        collapsedHeight === undefined
          ? { minHeight: 56 }
          : { height: { from: 56, to: Math.min(44, collapsedHeight) } },
      ]}
    >
      {showBackButton && (
        <UiLogPoint itemDescription="Back navigation icon">
          <InteractiveIcon
            icon="back"
            size={32}
            hitAreaPadding={{ paddingStart: 9, paddingEnd: 12, paddingVertical: 8 }}
            automationId={id('back')}
            accessibilityLabel={s.back}
            defaultColorId={props.backIconColorId}
            onTap={() => void context.navigator?.maybePop()}
            style={{ marginStart: -18 }}
          />
        </UiLogPoint>
      )}
      {filter ? (
        <UiLogPoint itemDescription="Filter field">
          <SwappableSearchFilterEditBox
            filter={filter}
            automationId={id('field')}
            onChanged={onFilterTextChanged}
          >
            {content}
          </SwappableSearchFilterEditBox>
        </UiLogPoint>
      ) : (
        content
      )}
      {onContextMenuPressed && (
        <InteractiveIcon
          icon="more"
          automationId={id('more')}
          accessibilityLabel={s.more}
          enabledState={isContextMenuDisabled ? 'disabled' : 'enabled'}
          onTap={onContextMenuPressed}
          style={{ width: 50, minHeight: 44, marginEnd: -16 }}
        />
      )}
    </Pressable>
  )
}

// — Headers of kinds of pages —

export interface BrowserSearchHeaderSliverProps extends Omit<StandardAppBarHeaderSliverProps, 'title'> {
  title: string
  /** Above the title: what the list is a part of. */
  superTitle?: string | undefined
  /** Before the title. */
  titleLeading?: ReactNode
  /** After the title, before the filter's button. */
  trailing?: ReactNode
}

/** That of lists which can be filtered. */
export const BrowserSearchHeaderSliver = ({
  title,
  superTitle,
  titleLeading,
  trailing,
  automationIdPrefix,
  ...props
}: BrowserSearchHeaderSliverProps) => (
  <StandardAppBarHeaderSliver
    {...props}
    automationIdPrefix={automationIdPrefix}
    filterButtonAutomationId={derivedAutomationId(automationIdPrefix, 'search')}
    backgroundFollowsScroll
    scrollToTopOnTitleTap
    title={
      <View testID={automationIdPrefix} style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
        {titleLeading && (
          <Leading>
            <FadeInPresent>{titleLeading}</FadeInPresent>
          </Leading>
        )}
        <View style={{ flex: 1 }}>
          <FadeInPresent>
            {superTitle && <PageHeadingSuperTitleText>{superTitle}</PageHeadingSuperTitleText>}
            <PageHeadingText
              automationId={derivedAutomationId(automationIdPrefix, 'title')}
              // Titles below another one are long.
              minimumFontSize={superTitle ? 20 : undefined}
              roomAbove={roomAboveTitle(props.expandedHeight)}
            >
              {title}
            </PageHeadingText>
          </FadeInPresent>
        </View>
        {trailing && <View style={{ flexDirection: 'row', marginStart: 8 }}>{trailing}</View>}
      </View>
    }
  />
)

/** Becomes smaller with the title, and stays at its edge. */
const Leading = ({ children }: { children: ReactNode }) => (
  <View style={{ flexShrink: 0, ...useCollapsing(0.66) }}>{children}</View>
)

export interface DetailPageHeaderSliverProps extends Omit<StandardAppBarHeaderSliverProps, 'title'> {
  title: string
  /** What kind of thing the page is about. */
  superTitle?: string
  uppercasesSuperTitle?: boolean
  /** False: the title is always there, instead of coming when the page's own large title has been scrolled away. */
  fadesTitle?: boolean
  /** Where the page is scrolled to when the title is fully seen; at its end unless told otherwise. */
  titleFadeExtent?: number
}

/** That of pages about one thing, which have their title in large letters below. */
export function DetailPageHeaderSliver({
  title,
  superTitle,
  uppercasesSuperTitle = false,
  fadesTitle = true,
  titleFadeExtent,
  ...props
}: DetailPageHeaderSliverProps) {
  const pageScroller = usePageScroller()
  const scroller = props.scrollController ?? pageScroller
  const fade = titleFadeOf(useMaxScrollExtent(scroller), titleFadeExtent)
  const isFading = fadesTitle && fade !== undefined && scroller !== undefined
  return (
    <StandardAppBarHeaderSliver
      expandedHeight={64}
      collapsedHeight={56}
      {...props}
      title={
        <View
          testID={props.automationIdPrefix}
          scrollProgress={isFading ? { by: scroller.id, ...fade } : undefined}
          style={fadesTitle && { opacity: isFading ? { from: 0, to: 1 } : 0 }}
        >
          {superTitle && (
            <BodyText bodyTextType="bodyText3" highlightValue wrapText={false}>
              {uppercasesSuperTitle ? inCapitals(superTitle) : superTitle}
            </BodyText>
          )}
          <SerifHeadingText
            headingType={superTitle ? 'heading4' : 'heading3'}
            wrapText={false}
            shrinkToFit
            minimumFontSize={27}
            automationId={derivedAutomationId(props.automationIdPrefix, 'title')}
          >
            {title}
          </SerifHeadingText>
        </View>
      }
    />
  )
}

/** Between which offsets the small title appears. None on a page that is too short to scroll its large title away. */
function titleFadeOf(
  maxExtent: number | undefined,
  fadeExtent = maxExtent,
): { from: number; to: number } | undefined {
  if (!maxExtent || !fadeExtent || maxExtent < fadeExtent) return undefined
  return { from: 0.6 * fadeExtent, to: fadeExtent }
}
