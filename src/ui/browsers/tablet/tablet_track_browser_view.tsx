/*
 * Shows tracks on a wide screen in one column, under a heading with play controls, a filter and a
 * menu. The view keeps the placeholder and spreads all its other props over both the heading and
 * the list. The heading measures its own width to decide where the play controls go.
 */
import type { ReactNode } from 'react'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { NarrowMenuButtons } from '#src/ui/menus/context_menu_button.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import {
  TabletCompactTopRow,
  TabletFilterField,
  type TabletPlayActions,
  TabletPlayControls,
  useTabletFilterToggle,
} from './tablet_browser_headings.tsx'
import {
  TabletBrowserScrollView,
  TabletColumnList,
  type TabletColumnListProps,
} from './tablet_browser_views.tsx'

/**
 * What the list needs comes from the caller, except that rowHeight is set after the spread, so 87
 * wins over a height among the props.
 */
export interface TabletTrackBrowserViewProps extends TabletColumnListProps {
  title: string
  menuSection: ReactNode
  /** None while there is nothing to play. */
  play: TabletPlayActions | undefined
  onContextMenuPressed: (() => void) | undefined
  placeholder: ReactNode
}

/** The browser of tracks on a wide screen: one column, below a heading by which all of them are played. */
export const TabletTrackBrowserView = ({ placeholder, ...props }: TabletTrackBrowserViewProps) => (
  <TabletBrowserScrollView placeholder={placeholder} heading={<Heading {...props} />}>
    <NarrowMenuButtons>
      <TabletColumnList {...props} rowHeight={87} />
    </NarrowMenuButtons>
  </TabletBrowserScrollView>
)

/**
 * From a width of 600 on, the controls stand in the top row, and below that on a line of their own
 * above the menu section. The two conditions must stay opposites, or the controls would appear
 * twice or not at all.
 */
function Heading({
  title,
  menuSection,
  play,
  onContextMenuPressed,
}: Omit<TabletTrackBrowserViewProps, 'placeholder'>) {
  const margins = usePagePadding()
  const { isOpen, closeFilter, toggleFilter } = useTabletFilterToggle()
  // Without play this is undefined, and neither of the two places shows anything.
  const controls = play && <TabletPlayControls {...play} />
  return (
    <Measured>
      {({ width }) => (
        <>
          <View style={[margins, { paddingTop: 20 }]}>
            <TabletCompactTopRow
              title={title}
              isFilterOpen={isOpen}
              toggleFilter={toggleFilter}
              onContextMenuPressed={onContextMenuPressed}
              playControls={width >= 600 && controls}
              spaceAfterBack={20}
              spaceBeforeMore={20}
            />
          </View>
          <View style={[margins, { paddingTop: 30, paddingBottom: 14 }]}>
            {isOpen && (
              <View style={{ paddingBottom: 16 }}>
                <TabletFilterField onBackCleared={closeFilter} />
              </View>
            )}
            {width < 600 && controls && <View style={{ alignSelf: 'flex-end' }}>{controls}</View>}
            <View style={{ minHeight: 48 }}>{menuSection}</View>
          </View>
        </>
      )}
    </Measured>
  )
}
