import { type ReactNode, useRef } from 'react'
import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import {
  BackgroundAccent,
  type BackgroundAccentContentGenerator,
  roomAboveScrollerKey,
} from '#src/ui/backgrounds/background_accent.tsx'
import { useBusEventHandler } from '#src/ui/layout/following.ts'
import { ScrollToTopEvent } from '#src/ui/navigation/scroll_to_top_event.ts'
import { ScrollableBenchmark } from '#src/ui/performance/scrollable_benchmark.tsx'
import { Inherited, useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { keptValuesKey } from '#toolkit/views/kept_values.ts'
import { SafeArea, useInsets } from '#toolkit/views/safe_area.tsx'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import type { StyleProp } from '#toolkit/views/style.ts'
import { RevivedPageScrollOffset, savedOffsetKey } from './revived_page_scroll_offset.tsx'
import { StandardScrollbar } from './scroll_bar.tsx'
import { ScrollLabelCubit, scrollLabelKey } from './scroll_label.ts'

export interface StandardScrollViewProps {
  /** Reads and moves it. */
  controller?: ScrollHandle
  /** Keeps clear of what the phone lays over its window: on all sides, or above and below only. */
  safeArea?: 'all' | 'vertical'
  /** What is seen behind the content. */
  accent?: BackgroundAccentContentGenerator
  /** Tells scroll views of one page apart, where there are several: each keeps its own place. */
  revivedOffsetIdentity?: unknown
  /** It can be pulled even when all its content is seen; true unless told otherwise. */
  alwaysScrolls?: boolean
  /** True unless told otherwise. */
  showScrollbar?: boolean
  /** The thumb doesn't fade while nothing scrolls. */
  isScrollbarAlwaysVisible?: boolean
  contentContainerStyle?: StyleProp
  /** By it developers choose what scrolling they measure. */
  benchmarkIdentifier?: string
  children?: ReactNode
}

/** The one vertical scroller of a page. */
export function StandardScrollView({
  safeArea,
  accent,
  revivedOffsetIdentity = 'page',
  alwaysScrolls = true,
  showScrollbar = true,
  isScrollbarAlwaysVisible,
  contentContainerStyle,
  benchmarkIdentifier,
  children,
  ...props
}: StandardScrollViewProps) {
  const own = useRef<{ controller: ScrollHandle; labels: ScrollLabelCubit }>(undefined)
  own.current ??= { controller: new ScrollHandle(), labels: new ScrollLabelCubit() }
  const { labels } = own.current
  const controller = props.controller ?? own.current.controller
  const kept = useInherited(keptValuesKey)
  const motion = useThemeMotion('autoScrollToPosition')
  useBusEventHandler('scroll_to_top_event', event => {
    const isMeant =
      event instanceof ScrollToTopEvent && (!event.controller || event.controller === controller)
    if (!isMeant || !controller.position) return
    kept?.write(savedOffsetKey(revivedOffsetIdentity), undefined)
    void controller.animateTo(0, motion)
  })
  const sides = safeArea === 'all' ? undefined : (['top', 'bottom'] as const)
  const scroller = (
    <ScrollView
      testID="page_scroll_view"
      handle={controller}
      alwaysScrolls={alwaysScrolls}
      keyboardDismissMode="on-drag"
      contentContainerStyle={contentContainerStyle}
    >
      {children}
    </ScrollView>
  )
  const { top } = useInsets()
  const content = (
    <Inherited of={scrollLabelKey} value={labels}>
      <RevivedPageScrollOffset
        key={JSON.stringify(revivedOffsetIdentity)}
        controller={controller}
        identity={revivedOffsetIdentity}
      >
        {showScrollbar ? (
          <StandardScrollbar
            controller={controller}
            labels={labels}
            isAlwaysVisible={isScrollbarAlwaysVisible}
          >
            {scroller}
          </StandardScrollbar>
        ) : (
          scroller
        )}
      </RevivedPageScrollOffset>
    </Inherited>
  )
  return (
    <ScrollableBenchmark controller={controller} benchmarkIdentifier={benchmarkIdentifier}>
      <View style={{ flex: 1 }}>
        {accent && <BackgroundAccent generator={accent} controller={controller} />}
        {safeArea ? (
          <SafeArea sides={sides} style={{ flex: 1 }}>
            <Inherited of={roomAboveScrollerKey} value={top}>
              {content}
            </Inherited>
          </SafeArea>
        ) : (
          content
        )}
      </View>
    </ScrollableBenchmark>
  )
}
