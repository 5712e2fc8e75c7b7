/*
 * Shows the items of one chosen tab in either of two layouts, under a header that holds the tabs,
 * the layout switch and an optional button for more. The tab is remembered by useRememberedTab and
 * the layout in a store of kept values, both by the section id, so sections with the same id share
 * what is remembered. The items are not looked into here: two builders from the caller turn them
 * into tiles or list entries.
 */
import { type ReactNode, useState } from 'react'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { type TabletBrowserLayout, TabletLayoutToggle } from '#src/ui/layout/tablet_layout_toggle.tsx'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { keptValuesKey } from '#toolkit/views/kept_values.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { sectionPartAutomationId, useRememberedTab } from './section.tsx'
import { TabletTileRow } from './tablet_rows.tsx'
import { TabletTabbedSectionHeader } from './tablet_sections.tsx'

/**
 * Counted per column, so one column shows up to four items and two show up to eight.
 */
const rowsInList = 4

export interface TabletNewReleasesTab<T> {
  title: string
  /** The automation id of its content. */
  id: string
  /**
   * The row of tiles is given all of them, the list only the first few.
   */
  items: readonly T[]
  /** At the end of the heading: a `SectionMoreButton`. */
  moreButton?: ReactNode
}

export interface TabletNewReleasesProps<T> {
  title: string
  /** The automation ids come from it, and by it the chosen tab is remembered. */
  sectionId: string
  tabs: readonly TabletNewReleasesTab<T>[]
  tileBuilder: (item: T, tileWidth: number) => ReactNode
  listItemBuilder: (item: T) => ReactNode
}

/** What is new, as a row of tiles or, for those who want to read, as a short list. */
export function TabletNewReleases<T>({
  title,
  sectionId,
  tabs,
  tileBuilder,
  listItemBuilder,
}: TabletNewReleasesProps<T>) {
  const { pageMargin } = useAppUiConfiguration()
  // What is remembered is the place of the tab and not its id, so putting the tabs in another
  // order changes which one opens. With no tabs at all there is no current one, and only the
  // header is drawn.
  const { tab, controller, choose } = useRememberedTab(sectionId, tabs)
  const [layout, chooseLayout] = useKeptLayout(sectionId)
  const idOf = (part: string) => sectionPartAutomationId(part, sectionId)
  return (
    <UiLogPoint sectionName={title}>
      <View style={{ paddingBottom: 44, gap: 18 }}>
        <View style={{ paddingHorizontal: pageMargin }}>
          <TabletTabbedSectionHeader
            title={title}
            titleAutomationId={idOf('title')}
            tabs={tabs.map(({ title, id }) => ({ label: title, automationId: `${id}_tab` }))}
            tabsAutomationId={idOf('tabs')}
            controller={controller}
            onTabSelected={choose}
          >
            <TabletLayoutToggle
              layout={layout}
              onLayoutChosen={chooseLayout}
              automationIdPrefix={idOf('layout')}
            />
            {tab?.moreButton && <View style={{ marginStart: 16 }}>{tab.moreButton}</View>}
          </TabletTabbedSectionHeader>
        </View>
        {tab && layout === 'grid' && (
          <TabletTileRow
            itemCount={tab.items.length}
            itemBuilder={(index, width) => tileBuilder(tab.items[index]!, width)}
            captionHeight={96}
            storageId={sectionId + tab.id}
            automationId={tab.id}
          />
        )}
        {tab && layout === 'list' && (
          <Measured testID={tab.id} style={{ marginHorizontal: pageMargin }}>
            {({ width }) => {
              const columns = width < 900 ? 1 : 2
              // The gaps are taken off first, so that items and gaps fill the row exactly: a width
              // of 1000 with a margin of 40 gives two columns of 480. Wider items would wrap and
              // leave one in each row.
              const itemWidth = (width - (columns - 1) * pageMargin) / columns
              return (
                <View style={{ flexDirection: 'row', flexWrap: 'wrap', columnGap: pageMargin, rowGap: 16 }}>
                  {tab.items.slice(0, columns * rowsInList).map((item, index) => (
                    // biome-ignore lint/suspicious/noArrayIndexKey: an item is its place
                    <View key={index} style={{ width: itemWidth }}>
                      {listItemBuilder(item)}
                    </View>
                  ))}
                </View>
              )
            }}
          </Measured>
        )}
      </View>
    </UiLogPoint>
  )
}

/** Holds for as long as the page can be gone back to. */
function useKeptLayout(sectionId: string) {
  const kept = useInherited(keptValuesKey)
  const key = `${sectionId}Layout`
  // Read only when the section is mounted; with no store, or nothing kept in it, the grid is
  // shown.
  const [layout, setLayout] = useState(() => (kept?.read(key) as TabletBrowserLayout | undefined) ?? 'grid')
  // The state redraws the section now, and the store serves the next mount. Without a store the
  // choice lasts only as long as the component.
  const choose = (chosen: TabletBrowserLayout) => {
    setLayout(chosen)
    kept?.write(key, chosen)
  }
  return [layout, choose] as const
}
