import { Fragment, type ReactNode } from 'react'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { WideScreenLayout } from '#src/ui/layout/wide_screen_layout.ts'
import { Section } from '#src/ui/sections/section.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'

export interface TabletSearchTileRowSectionProps {
  title: string
  itemIds: readonly string[]
  tileBuilder: (itemId: string, tileWidth: number) => ReactNode
  /** Names the section where input is logged. */
  diagnosticName: string
  /** Of the button that leads to all of them. */
  moreAutomationId: string
  onViewAll: () => void
}

/** What a search has found of one kind, on a wide screen: as many tiles as stand beside each other; nothing without any. */
export function TabletSearchTileRowSection({
  title,
  itemIds,
  tileBuilder,
  diagnosticName,
  moreAutomationId,
  onViewAll,
}: TabletSearchTileRowSectionProps) {
  const { pagePadding } = useAppUiConfiguration()
  if (itemIds.length === 0) return null
  return (
    <Measured>
      {({ width }) => {
        const columns = WideScreenLayout.albumColumnCountFor(width, pagePadding)
        const tileWidth = (width - (columns - 1) * pagePadding) / columns
        return (
          <Section
            title={title}
            titleAutomationId="search_result_section_title"
            diagnosticName={diagnosticName}
            headerPadding={{ paddingBottom: 13 }}
            padding={{ paddingBottom: 40 }}
            headerItemInfo={{
              automationId: moreAutomationId,
              onPressed: itemIds.length > columns ? onViewAll : undefined,
            }}
          >
            <View style={{ flexDirection: 'row', gap: pagePadding }}>
              {itemIds.slice(0, columns).map(id => (
                <Fragment key={id}>{tileBuilder(id, tileWidth)}</Fragment>
              ))}
            </View>
          </Section>
        )
      }}
    </Measured>
  )
}
