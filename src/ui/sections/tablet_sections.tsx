import type { ReactNode } from 'react'
import type { TabController } from '#src/design_system/controls/tab_navigation_bar.tsx'
import { SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { View } from '#toolkit/views/basic.ts'
import { HeadingTabs, Section, type SectionStdHeaderItemInfo, sectionPartAutomationId } from './section.tsx'
import { TabletFixedTileRow, type TabletFixedTileRowProps, TabletTilesInLine } from './tablet_tile_grid.tsx'

const Title = ({ automationId, children }: { automationId: string | undefined; children: string }) => (
  <SerifHeadingText
    headingType="heading4"
    colorId={colorIds.sectionTitle}
    maxTextLines={1}
    automationId={automationId}
    style={{ flexShrink: 1 }}
  >
    {children}
  </SerifHeadingText>
)

export interface TabletSectionProps {
  title: string
  /** At the end of the heading: a `SectionMoreButton`. */
  moreButton?: ReactNode
  /** The automation ids come from it. */
  sectionKey?: string
  /** The page's margin unless told otherwise. */
  sidePadding?: number
  children?: ReactNode
}

/** A part of a page on a wide screen, under a heading. */
export function TabletSection({ title, moreButton, sectionKey, sidePadding, children }: TabletSectionProps) {
  const { pageMargin } = useAppUiConfiguration()
  return (
    <View style={{ paddingHorizontal: sidePadding ?? pageMargin, paddingBottom: 40, gap: 16 }}>
      <View style={{ flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' }}>
        <Title automationId={sectionPartAutomationId('title', sectionKey)}>{title}</Title>
        {moreButton}
      </View>
      {children}
    </View>
  )
}

export interface TabletHeadingTab {
  label: string
  automationId: string
}

export interface TabletTabbedSectionHeaderProps {
  title: string
  titleAutomationId?: string
  tabs: readonly TabletHeadingTab[]
  tabsAutomationId?: string
  controller: TabController
  onTabSelected?: (index: number) => void
  /** At the end. */
  children?: ReactNode
}

/** The heading of a section on a wide screen, with tabs beside it. */
export const TabletTabbedSectionHeader = ({
  title,
  titleAutomationId,
  tabs,
  tabsAutomationId,
  controller,
  onTabSelected,
  children,
}: TabletTabbedSectionHeaderProps) => (
  <View style={{ flexDirection: 'row', alignItems: 'center' }}>
    <Title automationId={titleAutomationId}>{title}</Title>
    <View testID={tabsAutomationId} style={{ flex: 1, minWidth: 0, marginStart: 36 }}>
      <HeadingTabs
        key={tabs.map(({ automationId }) => automationId).join('')}
        tabs={tabs}
        controller={controller}
        onTabSelected={onTabSelected}
      />
    </View>
    {children}
  </View>
)

export interface TabletTileRowSectionProps
  extends Omit<TabletSectionProps, 'children'>,
    Omit<TabletFixedTileRowProps, 'startIndex'> {
  rowAutomationId?: string
}

/** As many tiles as stand beside each other, under a heading; nothing when there are none. */
export function TabletTileRowSection({
  rowAutomationId,
  itemCount,
  itemBuilder,
  narrowColumns,
  wideColumns,
  ...section
}: TabletTileRowSectionProps) {
  if (itemCount === 0) return null
  return (
    <TabletSection {...section}>
      <View testID={rowAutomationId}>
        <TabletFixedTileRow
          startIndex={0}
          itemCount={itemCount}
          itemBuilder={itemBuilder}
          narrowColumns={narrowColumns}
          wideColumns={wideColumns}
        />
      </View>
    </TabletSection>
  )
}

export interface TabletOneRowSectionProps {
  title: string
  headerItemInfo?: SectionStdHeaderItemInfo
  itemIds: readonly string[]
  tileBuilder: (itemId: string, tileWidth: number) => ReactNode
}

/** The first of some objects, as many as stand beside each other, in a section as on phones; nothing without objects. */
export function TabletOneRowSection({ itemIds, tileBuilder, ...section }: TabletOneRowSectionProps) {
  const { pageMargin } = useAppUiConfiguration()
  const sides = { paddingStart: pageMargin, paddingEnd: pageMargin }
  if (itemIds.length === 0) return null
  return (
    <Section
      {...section}
      headerPadding={{ ...sides, paddingBottom: 16 }}
      childPadding={{ ...sides, paddingBottom: 40 }}
    >
      <TabletTilesInLine
        startIndex={0}
        itemCount={itemIds.length}
        itemBuilder={(index, width) => tileBuilder(itemIds[index]!, width)}
        narrowColumns={3}
        wideColumns={6}
      />
    </Section>
  )
}
