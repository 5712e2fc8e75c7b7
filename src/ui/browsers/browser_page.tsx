import { type ReactNode, useEffect, useMemo, useState } from 'react'
import { di } from '#common/service_locator.ts'
import { TextFilter } from '#common/text_filter.ts'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { highlightedSubstringKey } from '#src/design_system/controls/texts/highlighted_substring_text.tsx'
import { useTextScale } from '#src/design_system/controls/texts/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePageMargins, usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { SearchFilter } from '#src/ui/lists/search_filter.ts'
import { MenuButtonsAtEdge } from '#src/ui/menus/context_menu_button.tsx'
import type { PageState } from '#src/ui/page_states/page_state.ts'
import { BasePage, type BasePageProps } from '#src/ui/pages/base_page.tsx'
import {
  BrowserSearchHeaderSliver,
  type BrowserSearchHeaderSliverProps,
} from '#src/ui/pages/headers/page_headers.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { NoContentIndicator } from '#src/ui/pages/page_messages.tsx'
import { useRevivedEnteredState } from '#src/ui/scrolling/revived_page_scroll_offset.tsx'
import { ScrollLabelCubitReportWidget } from '#src/ui/scrolling/scroll_bar.tsx'
import type { ScrollLabel } from '#src/ui/scrolling/scroll_label.ts'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { LazyGrid, LazyList } from '#toolkit/views/lazy_list.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'

/*
 * What all browsers of the library are made of. A browser is a `BaseBrowserPage` around a view of its own, which follows
 * the page's state with `usePageState` and puts its rows into a `BrowserBody`, or on wide screens into one of the
 * tablets' views.
 */

/** What the frame asks of the data of a browser. */
export interface BrowserPageState extends PageState {
  /**
   * What is typed into the filter field, where there is one. The state shows what matches it, and may keep it for the next
   * time.
   */
  textFilter?: string | undefined
}

interface BrowserFrame {
  readonly filter: SearchFilter
  /** Of the browser's scroll view. It goes to the top when there are other rows. */
  readonly scroller: ScrollHandle
  /** Automation ids in the browser begin with it; without it there are none. */
  readonly automationIdPrefix: string | undefined
}
const browserFrameKey = inheritedKey<BrowserFrame>('browser')

/** The filter field of the browser around, and the names of its parts. */
export function useBrowserFrame() {
  const frame = useInherited(browserFrameKey)!
  const id = (part: string) => derivedAutomationId(frame.automationIdPrefix, part)
  return { ...frame, id }
}

/** Filters that last only while the page does. They outlive it when it is given up because others cover it. */
export interface EnteredFilters<State, Filters> {
  read: (state: State) => Filters
  restore: (state: State, filters: Filters) => void
}

export interface BaseBrowserPageProps<State extends BrowserPageState, Filters = unknown>
  extends Omit<BasePageProps<State>, 'children'> {
  automationIdPrefix?: string
  enteredFilters?: EnteredFilters<State, Filters>
  children: ReactNode
}

/** The page of a browser. It opens with the filter text that its state has, and tells the state of every change. */
export const BaseBrowserPage = <State extends BrowserPageState, Filters>({
  automationIdPrefix,
  enteredFilters,
  children,
  ...page
}: BaseBrowserPageProps<State, Filters>) => (
  <BasePage {...page}>
    {state => (
      <Frame
        state={state}
        automationIdPrefix={automationIdPrefix}
        enteredFilters={enteredFilters as EnteredFilters<State, unknown>}
        isSupportingInteractiveRefresh={page.isSupportingInteractiveRefresh}
      >
        {children}
      </Frame>
    )}
  </BasePage>
)

function Frame<State extends BrowserPageState>({
  state,
  automationIdPrefix,
  enteredFilters,
  isSupportingInteractiveRefresh = true,
  children,
}: Pick<BaseBrowserPageProps<State>, 'automationIdPrefix' | 'enteredFilters' | 'children'> & {
  state: State
  isSupportingInteractiveRefresh: boolean | undefined
}) {
  const [{ filter, scroller }] = useState(() => ({
    filter: new SearchFilter(),
    scroller: new ScrollHandle(),
  }))
  const revived = useRevivedEnteredState('browser', () => ({
    text: filter.text.text,
    filters: enteredFilters?.read(state),
  }))
  useState(() => {
    if (revived) {
      state.textFilter = revived.text
      enteredFilters?.restore(state, revived.filters)
    }
    filter.text.text = revived?.text ?? state.textFilter ?? ''
  })
  useEffect(() => {
    const tell = () => {
      const { textFilter } = state
      state.textFilter = filter.text.text
      if (state.textFilter !== textFilter) scroller.jumpTo(0)
    }
    filter.text.addListener(tell)
    return () => {
      filter.text.removeListener(tell)
      filter.dispose()
    }
  }, [filter, scroller, state])
  useEffect(() => {
    if (!isSupportingInteractiveRefresh) return
    const { browseSettings } = di.get(PreferencesManager)
    const reload = () => state.reload()
    browseSettings.addListener(reload)
    return () => browseSettings.removeListener(reload)
  }, [state, isSupportingInteractiveRefresh])
  const frame = useMemo(
    () => ({ filter, scroller, automationIdPrefix }),
    [filter, scroller, automationIdPrefix],
  )
  return (
    <Inherited of={browserFrameKey} value={frame}>
      <HighlightedMatches filter={filter}>{children}</HighlightedMatches>
    </Inherited>
  )
}

/** Texts below show what the filter has found in them. */
export function HighlightedMatches({ filter, children }: { filter: SearchFilter; children: ReactNode }) {
  useListenable(filter.text)
  const { text } = filter.text
  const highlighted = useMemo(
    () => ({ searchText: text, searchRegExp: new TextFilter(text).pattern }),
    [text],
  )
  return (
    <Inherited of={highlightedSubstringKey} value={highlighted}>
      {children}
    </Inherited>
  )
}

// — Without rows —

/** Why there may be nothing to list. The first that is false is what people are told. */
export interface BrowserContents {
  /** There is something in the library. */
  isNotEmpty?: boolean
  /** The filter text leaves something. */
  hasFilterMatches?: boolean
  /** The other filters leave something. */
  hasCategoryFilterMatches?: boolean
  noContent: NoContent
  noCategoryFilterMatches?: Partial<NoContent>
}

interface NoContent {
  icon: IconName
  description: string
  actionLabel?: string
  action?: () => void
}

/** What stands in place of the rows; none while there are some. */
export function useBrowserPlaceholder({
  isNotEmpty = true,
  hasFilterMatches = true,
  hasCategoryFilterMatches = true,
  noContent,
  noCategoryFilterMatches,
}: BrowserContents): ReactNode {
  const s = useS()
  const { filter } = useBrowserFrame()
  useListenable(filter.text)
  if (!isNotEmpty) return <Placeholder {...noContent} />
  if (!hasFilterMatches) {
    return (
      <Placeholder
        icon="searchSelected"
        iconSize={32}
        description={s.noMatchesForText(filter.text.text)}
        actionLabel={s.resetFilter}
        action={() => filter.text.clear()}
      />
    )
  }
  if (hasCategoryFilterMatches) return undefined
  const { icon, description } = noContent
  return <Placeholder {...{ icon, description }} actionLabel={s.reset} {...noCategoryFilterMatches} />
}

function Placeholder({
  icon,
  iconSize = 50,
  description,
  actionLabel,
  action,
}: NoContent & { iconSize?: number }) {
  const { id } = useBrowserFrame()
  return (
    <NoContentIndicator
      icon={<Icon name={icon} size={iconSize} />}
      message={description}
      messageTextType="bodyText2"
      messageAutomationId={id('empty_text')}
      actionLabel={actionLabel}
      action={action}
      actionAutomationId={id('button')}
    />
  )
}

// — On phones —

export interface BrowserBodyProps
  extends Omit<
    BrowserSearchHeaderSliverProps,
    'filter' | 'automationIdPrefix' | 'bottom' | 'collapsedHeight' | 'onFilterTextChanged'
  > {
  /** The buttons that sort and filter, below the title. */
  menuSection?: ReactNode
  hasFilterField?: boolean
  /** Around the header, among the page's pieces. */
  beforeHeader?: ReactNode
  afterHeader?: ReactNode
  /** From `useBrowserPlaceholder`; it takes the place of the rows. */
  placeholder?: ReactNode
  /** Stays above the placeholder. */
  leading?: ReactNode
  /** The rows, and what stands between and around them. */
  children?: ReactNode
}

/** The header of a browser, and its rows in the page's one scroll view. */
export function BrowserBody({
  menuSection,
  hasFilterField = true,
  beforeHeader,
  afterHeader,
  placeholder,
  leading,
  children,
  expandedHeight = menuSection ? undefined : 100,
  ...header
}: BrowserBodyProps) {
  const { filter, scroller, automationIdPrefix } = useBrowserFrame()
  const padding = usePagePadding()
  return (
    <StandardScrollViewPageBody
      controller={scroller}
      header={
        <>
          {beforeHeader}
          <BrowserSearchHeaderSliver
            {...header}
            expandedHeight={expandedHeight}
            automationIdPrefix={automationIdPrefix}
            filter={hasFilterField ? filter : undefined}
            bottom={menuSection && <View style={{ ...padding, paddingBottom: 16 }}>{menuSection}</View>}
          />
          {afterHeader}
        </>
      }
    >
      {leading}
      {placeholder || children}
    </StandardScrollViewPageBody>
  )
}

export interface BrowserRowsProps {
  /** Without it, the rows end at the first index that `renderRow` has nothing for. */
  itemCount?: number
  renderRow: (index: number) => ReactNode
  /** What names this place in the list, beside the thumb of the scroll bar. */
  scrollLabelOf?: (index: number) => ScrollLabel | undefined
  /**
   * How high all rows are, with texts in their usual size. On a wide screen two such stand side by side. Without it each
   * is as high as it likes.
   */
  rowHeight?: number
  /** Below each row. */
  spacing?: number
}

const leftColumn = { x: 0.25, y: 0.5 }

/** The rows of a browser, of which only those near the window exist. */
export function BrowserRows({
  itemCount,
  renderRow,
  scrollLabelOf,
  rowHeight,
  spacing = 24,
}: BrowserRowsProps) {
  const { start } = usePageMargins()
  const { isWideScreen } = useAppUiConfiguration()
  const columns = rowHeight !== undefined && isWideScreen ? 2 : 1
  const growth = Math.max(1, useTextScale())
  const render = (index: number) => {
    const row = renderRow(index)
    if (!row) return undefined
    return (
      <ScrollLabelCubitReportWidget
        label={scrollLabelOf?.(index)}
        probe={columns === 2 ? leftColumn : undefined}
      >
        <CrossFadeSwitcher rate="slow" passesConstraintsThrough>
          {row}
        </CrossFadeSwitcher>
      </ScrollLabelCubitReportWidget>
    )
  }
  const rows = { count: itemCount, render }
  return (
    <MenuButtonsAtEdge>
      <View style={{ paddingStart: start }}>
        {rowHeight === undefined ? (
          <LazyList {...rows} gap={spacing} />
        ) : (
          <LazyGrid {...rows} columns={columns} rowExtent={rowHeight * growth + spacing} />
        )}
      </View>
    </MenuButtonsAtEdge>
  )
}
