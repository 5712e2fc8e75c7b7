/*
 * Lays out the downloads on a wide screen: a heading with the play controls, progress info, cards,
 * type chips and menu, and one column of rows below it. The view takes renderRow and placeholder
 * for itself and passes the rest of its props to the heading, reading itemCount from them for the
 * rows too. The chosen type is owned by the caller, who hears of a new choice through
 * onTypeFilterChosen. Whether the filter field is open is known only to the heading, through
 * useTabletFilterToggle.
 */
import type { ReactNode } from 'react'
import { ToggleChip } from '#src/design_system/controls/inputs/toggle_chips.tsx'
import type { DownloadBrowserTypeFilter } from '#src/preferences/browser_preferences.ts'
import { useBrowserFrame } from '#src/ui/browsers/browser_page.tsx'
import { usePageMargins } from '#src/ui/layout/page_margin.tsx'
import { downloadStatusIndicatorSizeKey } from '#src/ui/objects/downloading/download_status_indicator.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import {
  TabletCompactTopRow,
  TabletFilterField,
  type TabletPlayActions,
  TabletPlayControls,
  useTabletFilterToggle,
} from './tablet_browser_headings.tsx'
import { TabletBrowserScrollView, TabletRowsToEdge } from './tablet_browser_views.tsx'

export interface DownloadTypeFilter {
  value: DownloadBrowserTypeFilter
  label: string
}

interface HeadingProps {
  title: string
  itemCount: number
  /** How the downloads are getting on. */
  info: ReactNode
  cards: ReactNode
  typeFilters: readonly DownloadTypeFilter[]
  typeFilter: DownloadBrowserTypeFilter
  onTypeFilterChosen: (filter: DownloadBrowserTypeFilter) => void
  menuSection: ReactNode
  play: TabletPlayActions
  onContextMenuPressed: () => void
}

export interface TabletDownloadBrowserViewProps extends HeadingProps {
  renderRow: (index: number) => ReactNode
  placeholder: ReactNode
}

/** The browser of downloads on a wide screen, in one column. */
export function TabletDownloadBrowserView({
  renderRow,
  placeholder,
  ...heading
}: TabletDownloadBrowserViewProps) {
  // The indicator's box is as wide as the end margin and 16 more, so a margin of 40 gives 56. It
  // is handed down by Inherited, which spares renderRow a parameter for it.
  const { end } = usePageMargins()
  return (
    <TabletBrowserScrollView placeholder={placeholder} heading={<Heading {...heading} />}>
      <Inherited of={downloadStatusIndicatorSizeKey} value={{ boxWidth: end + 16 }}>
        <TabletRowsToEdge
          itemCount={heading.itemCount}
          renderRow={index => <View style={{ paddingVertical: 12 }}>{renderRow(index)}</View>}
        />
      </Inherited>
    </TabletBrowserScrollView>
  )
}

/**
 * The top row is padded by 16 less than what follows: with margins of 40 it starts at 24, the info
 * and chips at 40. Margins must be at least 16 for its padding not to fall below zero.
 */
function Heading({ title, itemCount, info, cards, menuSection, play, ...props }: HeadingProps) {
  const { start, end } = usePageMargins()
  const { isOpen, closeFilter, toggleFilter } = useTabletFilterToggle()
  // An empty list gets no play controls and no context menu handler, but keeps its filter toggle.
  const hasItems = itemCount > 0
  return (
    <>
      <View style={{ paddingStart: start - 16, paddingEnd: end - 16 }}>
        <TabletCompactTopRow
          title={title}
          isFilterOpen={isOpen}
          toggleFilter={toggleFilter}
          onContextMenuPressed={hasItems ? props.onContextMenuPressed : undefined}
          playControls={hasItems && <TabletPlayControls {...play} />}
          spaceAfterBack={0}
          spaceBeforeMore={0}
        />
      </View>
      <View style={{ paddingStart: start, paddingEnd: end, paddingTop: 24 }}>
        {info}
        {cards}
        <Chips {...props} />
        <View style={{ paddingTop: 24, paddingBottom: 16, gap: 16 }}>
          {isOpen && <TabletFilterField onBackCleared={closeFilter} />}
          <View style={{ minHeight: 48, paddingStart: 4, justifyContent: 'center' }}>{menuSection}</View>
        </View>
      </View>
    </>
  )
}

/**
 * One chip is selected at a time. Unselecting it reports 'allDownloads', so the caller needs no
 * separate way to clear the choice.
 */
function Chips({
  typeFilters,
  typeFilter,
  onTypeFilterChosen,
}: Pick<HeadingProps, 'typeFilters' | 'typeFilter' | 'onTypeFilterChosen'>) {
  const { id } = useBrowserFrame()
  return (
    <ScrollView
      horizontal
      testID={id('downloadtype')}
      // It cuts what is beyond it, and chips grow a little under the pointer.
      style={{ margin: -8 }}
      contentContainerStyle={{ padding: 8 }}
    >
      {typeFilters.map(({ value, label }) => (
        <ToggleChip
          key={value}
          label={label}
          isSelected={value === typeFilter}
          onSelect={() => onTypeFilterChosen(value)}
          onUnselect={() => onTypeFilterChosen('allDownloads')}
          padding={{ paddingEnd: 8 }}
          automationId={id(`downloadtype_${value}`)}
        />
      ))}
    </ScrollView>
  )
}
