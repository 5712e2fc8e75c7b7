import { type ReactNode, useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import { HighlightedMatches } from '#src/ui/browsers/browser_page.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePageMargins, usePagePadding, useSideInsets } from '#src/ui/layout/page_margin.tsx'
import { SearchFilter } from '#src/ui/lists/search_filter.ts'
import { NullPageState, type PageState } from '#src/ui/page_states/page_state.ts'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { ViewAllSection, type ViewAllSectionInfo } from '#src/ui/pages/fixed_tabbed_section.tsx'
import { DetailPageHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { useRevivedEnteredState } from '#src/ui/scrolling/revived_page_scroll_offset.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'

export interface BaseViewAllPageProps {
  /** "View All - Albums": names it in logs. */
  pageLabel: string
  title?: string | undefined
  /** Above the title, in capitals. */
  overline?: string | undefined
  /** For a name that is always written in its own way. */
  keepsOverlineCase?: boolean | undefined
  /** Of the header, which then stays as it is while the page is scrolled. */
  headerHeight?: number
  /** For pages that load something, and show by themselves how far that is; all others have what they are given. */
  createPageState?: (core: Core) => PageState
  /** The lists, which are tabs when there are several. Called again for each change of the search text. */
  viewAllTabs: (searchText: string) => readonly ViewAllSectionInfo[]
  initialTabIndex?: number | undefined
  /** The tabs stand in the middle, instead of at the start of the page's margins. */
  centerTabBar?: boolean
  /** Between the tabs and their lists. */
  topMargin?: number
  /** At the end of the tabs' row, or above a single list. */
  tabBarTrailing?: ReactNode
}

/** A page with all of something, in lists that are searched from its header. */
export const BaseViewAllPage = ({ pageLabel, createPageState, ...lists }: BaseViewAllPageProps) => (
  <BasePage
    pageLabel={pageLabel}
    createPageState={createPageState ?? (() => new NullPageState(pageLabel))}
    isSupportingInteractiveRefresh={false}
    providesPageState={false}
  >
    {() => <Lists {...lists} />}
  </BasePage>
)

function Lists({
  title = '',
  overline,
  keepsOverlineCase = false,
  headerHeight,
  viewAllTabs,
  topMargin,
  ...section
}: Omit<BaseViewAllPageProps, 'pageLabel' | 'createPageState'>) {
  const [filter] = useState(() => new SearchFilter())
  useEffect(() => () => filter.dispose(), [filter])
  const revived = useRevivedEnteredState('search', () => filter.text.text)
  useState(() => {
    filter.text.text = revived ?? ''
  })
  useListenable(filter.text)
  const tabs = viewAllTabs(filter.text.text)
  return (
    <HighlightedMatches filter={filter}>
      <ViewAllSection
        {...section}
        tabTopPadding={topMargin}
        tabs={tabs}
        header={
          <DetailPageHeaderSliver
            title={title}
            superTitle={overline}
            uppercasesSuperTitle={!keepsOverlineCase}
            fadesTitle={false}
            {...(headerHeight !== undefined && {
              expandedHeight: headerHeight,
              collapsedHeight: headerHeight,
            })}
            automationIdPrefix="view_all"
            filter={filter}
          />
        }
      />
    </HighlightedMatches>
  )
}

export interface ViewAllRowProps {
  /** In place of the page's. */
  margin?: number | undefined
  hasEndMargin?: boolean
  children: ReactNode
}

/** The room around a row of such a list. */
export function ViewAllRow({ margin, hasEndMargin = false, children }: ViewAllRowProps) {
  const page = usePageMargins()
  const insets = useSideInsets()
  const [start, end] =
    margin === undefined ? [page.start, page.end] : [margin + insets.start, margin + insets.end]
  return (
    <View style={{ paddingStart: start, paddingEnd: hasEndMargin ? end : 0, paddingVertical: 7 }}>
      {children}
    </View>
  )
}

export function InPageMargins({ children }: { children: ReactNode }) {
  const padding = usePagePadding()
  return <View style={padding}>{children}</View>
}

/** Reads things of the library once, when the page opens. What can't be found isn't there. */
export function useObjectsOnce<T>(read: (core: Core) => readonly (T | Promise<T | undefined> | undefined)[]) {
  const core = useCore()
  const [asked] = useState(() => read(core))
  const [found, setFound] = useState(() =>
    asked.some(object => object instanceof Promise) ? [] : present(asked as readonly (T | undefined)[]),
  )
  useEffect(() => {
    if (!asked.some(object => object instanceof Promise)) return
    let isThere = true
    const show = Promise.all(asked).then(objects => {
      if (isThere) setFound(present(objects as readonly (T | undefined)[]))
    })
    unawaited(show, 'the objects of a list')
    return () => {
      isThere = false
    }
  }, [asked])
  return found
}

const present = <T,>(objects: readonly (T | undefined)[]): readonly T[] =>
  objects.filter(object => object !== undefined)
