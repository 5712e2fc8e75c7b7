import { type ReactNode, useState } from 'react'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { RoundLoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { useTextDirection } from '#src/ui/layout/text_direction.tsx'
import { type PageState, pageStateKey } from '#src/ui/page_states/page_state.ts'
import { StandardScrollView, type StandardScrollViewProps } from '#src/ui/scrolling/standard_scroll_view.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { Inherited, useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { pageAccentKey } from './base_page.tsx'
import { pageScrollerKey } from './page_scroller.ts'

export interface StandardScrollViewPageBodyProps extends StandardScrollViewProps {
  /** Stands above all else, and usually stays there. */
  header?: ReactNode
  /** Shown in place of a page that turned out to have nothing to show, once it has loaded; none while it has something. */
  loadingError?: () => ReactNode
}

/** The scroller of a page, from its header to the room that is left free at its end. */
export function StandardScrollViewPageBody({
  header,
  loadingError,
  children,
  ...props
}: StandardScrollViewPageBodyProps) {
  const [own] = useState(() => new ScrollHandle())
  const accent = useInherited(pageAccentKey)
  const controller = props.controller ?? own
  return (
    <Inherited of={pageScrollerKey} value={controller}>
      <StandardScrollView safeArea="vertical" accent={accent} {...props} controller={controller}>
        {header}
        {children}
        <LoadingStateIndicator loadingError={loadingError} />
        <PageEndPadding />
      </StandardScrollView>
    </Inherited>
  )
}

/** Below what a page shows already: more is coming, or what there is to say when nothing has come. */
function LoadingStateIndicator({ loadingError }: { loadingError?: (() => ReactNode) | undefined }) {
  const state = useInherited(pageStateKey)
  return state && <PageEnd state={state} loadingError={loadingError} />
}

function PageEnd({ state, loadingError }: { state: PageState; loadingError: (() => ReactNode) | undefined }) {
  const { connectivity } = useCore()
  useListenable(state)
  const isLoadingMore = state.isLoading && !connectivity.showsOfflineContent && state.primaryContentReceived
  const error = state.isLoading ? undefined : loadingError?.()
  return (
    <AnimatedContentSwapper alignment="fill">
      {isLoadingMore ? (
        <View key="loading" testID="page_loading_more">
          <RoundLoadingIndicator />
        </View>
      ) : (
        error && <View key="error">{error}</View>
      )}
    </AnimatedContentSwapper>
  )
}

/** Lets the end of a page come out from behind what stands at the foot of the screen. */
export const PageEndPadding = () => (
  <View style={{ height: useAppUiConfiguration().nowPlayingBarTotalHeight + 48 }} />
)

// — Headings: in a header that collapses they become smaller with it —

/** The size that is left of something when the header around it has collapsed; until then it may stand lower. */
export function useCollapsing(size: number, lowerBy = 0) {
  const origin = useTextDirection() === 'ltr' ? 'left center' : 'right center'
  const transform = [{ translateY: { from: lowerBy, to: 0 } }, { scale: { from: 1, to: size } }]
  return { transform, transformOrigin: origin }
}

/**
 * How much lower a large title has to stand, or the page's scroller would cut the marks of its letters: those on a capital
 * or on another mark, as in "Álbumes" and "Tìm kiếm", and in Thai those on a vowel that stands above its letter itself.
 */
export function dropOfTitle(title: string): number {
  if (/[\u0e31-\u0e37][\u0e48-\u0e4c]/.test(title)) return 9
  return /(?:\p{Lu}|[\u0300-\u0314])[\u0300-\u0314]/u.test(title.normalize('NFD')) ? 5 : 0
}

export const PageHeadingText = ({
  children,
  automationId,
  minimumFontSize = 27,
  roomAbove = 0,
}: {
  children: string
  automationId?: string
  minimumFontSize?: number
  /** Between the top of the page and the title's row, in which marks are seen. */
  roomAbove?: number
}) => (
  <View style={useCollapsing(0.74, Math.max(0, dropOfTitle(children) - roomAbove))}>
    <SerifHeadingText
      headingType="heading2"
      colorId={colorIds.primaryText}
      wrapText={false}
      shrinkToFit
      minimumFontSize={minimumFontSize}
      automationId={automationId}
    >
      {children}
    </SerifHeadingText>
  </View>
)

export const PageHeadingSuperTitleText = ({ children }: { children: string }) => (
  <View style={useCollapsing(0.66)}>
    <BodyText bodyTextType="bodyText3" colorId={colorIds.title} wrapText={false}>
      {children}
    </BodyText>
  </View>
)
