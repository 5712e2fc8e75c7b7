import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import {
  TabController,
  TabNavigationBar,
  tabControllerKey,
} from '#src/design_system/controls/tab_navigation_bar.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { PageBackdrop } from '#src/ui/backgrounds/background_accent.tsx'
import { useValueHandler } from '#src/ui/layout/following.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { ScrollHeaderSeparator } from '#src/ui/pages/headers/page_headers.tsx'
import { useRevivedEnteredState } from '#src/ui/scrolling/revived_page_scroll_offset.tsx'
import { Inherited, useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { PinnedHeader } from '#toolkit/views/pinned_header.ts'
import { ScrollPlace } from '#toolkit/views/scroll_place.tsx'
import { fill } from '#toolkit/views/style.ts'
import { pageAccentKey } from './base_page.tsx'
import { StandardScrollViewPageBody, type StandardScrollViewPageBodyProps } from './page_body.tsx'
import { usePageScroller } from './page_scroller.ts'

export interface FixedTab {
  title: string
  /** By it the page finds the tab again when it is built anew; it is the automation id of the tab too. */
  storageId: string
  topInset?: number
  content: ReactNode
}

interface TabBarProps {
  /** In the middle unless told otherwise, and else at the start of the page's margins. */
  centerTabBar?: boolean | undefined
  /** At the end of the tabs' row. */
  tabBarTrailing?: ReactNode
  /** A line below the tabs, once something has been scrolled away. */
  showFixedSectionSeparator?: boolean
  /** So far the page is scrolled until the ground of the tabs and that line are fully seen, or until the tabs stay. */
  fixedSectionSeparatorVisibilityExtent?: number
}

export interface FixedTabbedSectionProps extends StandardScrollViewPageBodyProps, TabBarProps {
  tabs: readonly FixedTab[]
  initialTabIndex?: number
  /** False while there is nothing to choose between; the first tab is shown all the same. */
  showTabSelectionArea?: boolean
  /** Also when others come or go, as on pages whose tabs arrive with what they hold. */
  keepsChosenTab?: boolean
  /** Told which tab is shown, from the start. */
  onTabSelected?: (index: number) => void
  /** Above the tabs. */
  children?: ReactNode
}

/** The scroller of a page with tabs: these stay at its top, and below them is what the chosen one holds. */
export function FixedTabbedSection({
  tabs,
  initialTabIndex = 0,
  showTabSelectionArea = true,
  keepsChosenTab = false,
  onTabSelected,
  centerTabBar,
  tabBarTrailing,
  showFixedSectionSeparator,
  fixedSectionSeparatorVisibilityExtent,
  children,
  ...body
}: FixedTabbedSectionProps) {
  const { index, controller, choose } = useChosenTab(tabs, initialTabIndex, keepsChosenTab)
  const tell = useRef(onTabSelected)
  tell.current = onTabSelected
  useEffect(() => {
    tell.current?.(index)
  }, [index])
  const tab = tabs[showTabSelectionArea ? index : 0]
  return (
    <Inherited of={tabControllerKey} value={controller}>
      <StandardScrollViewPageBody {...body}>
        {children}
        {showTabSelectionArea && (
          <TabBar
            tabs={tabs}
            shownIndex={index}
            controller={controller}
            onTabSelected={choose}
            centerTabBar={centerTabBar}
            tabBarTrailing={tabBarTrailing}
            showFixedSectionSeparator={showFixedSectionSeparator}
            fixedSectionSeparatorVisibilityExtent={fixedSectionSeparatorVisibilityExtent}
          />
        )}
        {tab && (
          <View key={tab.storageId} style={{ paddingTop: showTabSelectionArea ? tab.topInset : 0 }}>
            {tab.content}
          </View>
        )}
      </StandardScrollViewPageBody>
    </Inherited>
  )
}

/**
 * The tab that was chosen. Unless it is kept, more or fewer tabs begin anew. The one that was shown before the page was
 * given up for others is always kept, and shown again as soon as it is there.
 */
function useChosenTab(tabs: readonly FixedTab[], initialTabIndex: number, keepsChosenTab: boolean) {
  const latest = useRef<string>(undefined)
  const revived = useRevivedEnteredState('tab', () => latest.current)
  const { length } = tabs
  const [choice, choose] = useState({ chosen: revived, isKept: true, length })
  if (choice.length !== length) choose({ ...choice, length, ...(!choice.isKept && { chosen: undefined }) })
  const { chosen } = choice
  const found = tabs.findIndex(({ storageId }) => storageId === chosen)
  const index = found < 0 ? Math.max(0, Math.min(initialTabIndex, tabs.length - 1)) : found
  latest.current = chosen ?? tabs[index]?.storageId
  const [controller] = useState(() => new TabController(index))
  useLayoutEffect(() => {
    controller.value = index
  }, [controller, index])
  return {
    index,
    controller,
    choose: (next: number) => choose({ chosen: tabs[next]?.storageId, isKept: keepsChosenTab, length }),
  }
}

const barHeight = 48

function TabBar({
  tabs,
  shownIndex,
  controller,
  onTabSelected,
  centerTabBar = true,
  tabBarTrailing,
  showFixedSectionSeparator = false,
  fixedSectionSeparatorVisibilityExtent: extent,
}: TabBarProps & {
  tabs: readonly FixedTab[]
  shownIndex: number
  controller: TabController
  onTabSelected: (index: number) => void
}) {
  const end = useViewContext()
  const scroller = usePageScroller()
  const padding = usePagePadding()
  const accent = useInherited(pageAccentKey)
  /** Something of the tab's content has been scrolled away behind the tabs. */
  const isCovered = useRef(false)
  const [wayToTop, setWayToTop] = useState(Number.POSITIVE_INFINITY)
  /** Where it stays, below the header. */
  const [top, setTop] = useState(0)
  const select = (index: number) => {
    onTabSelected(index)
    if (isCovered.current) end.afterFrame(() => void end.bringIntoView({ duration: 100 }))
  }
  // Whoever has chosen another one: the bar, or something in a tab that leads there.
  useValueHandler(controller, index => {
    if (index !== shownIndex) select(index)
  })
  return (
    <>
      <PinnedHeader>
        <View
          scrollProgress={scroller && { by: scroller.id, to: Math.max(1, Math.min(extent ?? 1, wayToTop)) }}
          // The header above may end within a pixel, through which content would shine.
          style={[fill, { top: -1, opacity: { from: 0, to: 1, power: 4 } }]}
        >
          <PageBackdrop generator={accent} top={top - 1} />
        </View>
        <View
          style={[
            { flexDirection: 'row', alignItems: 'flex-end', minHeight: barHeight, ...padding },
            // What stands at the end has its own.
            tabBarTrailing ? { paddingEnd: 0 } : undefined,
          ]}
        >
          <View
            style={{ flex: 1, flexDirection: 'row', justifyContent: centerTabBar ? 'center' : 'flex-start' }}
          >
            <TabNavigationBar
              type="standard"
              alignsTitle={!centerTabBar}
              controller={controller}
              titles={tabs.map(({ title }) => title)}
              automationIds={tabs.map(({ storageId }) => storageId)}
              onTabSelected={index => {
                if (index === shownIndex) select(index)
              }}
            />
          </View>
          {tabBarTrailing}
        </View>
        {showFixedSectionSeparator && (
          <ScrollHeaderSeparator scrollController={scroller} distance={extent ?? 300} />
        )}
      </PinnedHeader>
      <ScrollPlace
        ref={end.ref}
        onPlace={({ before, pinned, covered }) => {
          isCovered.current = covered > 0
          setWayToTop(Math.round(before - pinned))
          setTop(Math.max(0, pinned - barHeight))
        }}
      />
    </>
  )
}

// — All of something —

export interface ViewAllSectionInfo {
  id: string
  title: string
  /** Above the items. */
  leading?: ReactNode
  itemCount?: number
  itemBuilder?: (index: number) => ReactNode
  /** In place of the items' rows. */
  grid?: ReactNode
  /** All rows are equally high, which makes long lists quick. */
  fixedRowHeight?: boolean
}

export interface ViewAllSectionProps
  extends StandardScrollViewPageBodyProps,
    Pick<TabBarProps, 'centerTabBar' | 'tabBarTrailing'> {
  tabs: readonly ViewAllSectionInfo[]
  initialTabIndex?: number
  tabTopPadding?: number
}

/** The scroller of a page that shows all of something: a list, or several in tabs. */
export function ViewAllSection({
  tabs,
  initialTabIndex,
  tabTopPadding,
  centerTabBar = false,
  tabBarTrailing,
  ...body
}: ViewAllSectionProps) {
  const [first] = tabs
  if (!first) return null
  if (tabs.length === 1)
    return (
      <StandardScrollViewPageBody {...body}>
        {tabBarTrailing && <View style={{ alignItems: 'flex-end' }}>{tabBarTrailing}</View>}
        <Items info={first} rowExtent={first.fixedRowHeight ? 88 : undefined} />
      </StandardScrollViewPageBody>
    )
  return (
    <FixedTabbedSection
      {...body}
      tabs={tabs.map(info => ({
        title: inCapitals(info.title),
        storageId: info.id,
        topInset: tabTopPadding,
        content: <Items info={info} />,
      }))}
      initialTabIndex={initialTabIndex}
      centerTabBar={centerTabBar}
      tabBarTrailing={tabBarTrailing}
    />
  )
}

const Items = ({
  info: { leading, grid, itemCount = 0, itemBuilder = () => undefined },
  rowExtent,
}: {
  info: ViewAllSectionInfo
  rowExtent?: number | undefined
}) => (
  <>
    {leading}
    {grid ?? (
      <LazyList count={itemCount} rowExtent={rowExtent} estimatedRowExtent={88} render={itemBuilder} />
    )}
  </>
)
