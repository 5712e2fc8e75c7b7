/*
 * Shows compositions as a table with image, title, composer, year and menu button. The view
 * receives only ids; each row fetches its composition when needed and then follows its state. The
 * header and the rows go through the same `CompositionColumns`, which is what keeps them aligned.
 * The header is placed before the list, so it scrolls away with the page and index 0 is the first
 * composition.
 */
import type { ReactNode } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { DateStringDisplayFormatter } from '#src/library/display/date_string_display_formatter.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import type { Composition } from '#src/library/objects/composition.ts'
import { HighlightedBrowserBodyText } from '#src/ui/lists/highlighted_texts.tsx'
import { CompositionMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { CompositionImage } from '#src/ui/objects/compositions/composition_row.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import type { ScrollLabel } from '#src/ui/scrolling/scroll_label.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { cellOf, TableCells, TableFigures, TableLink, TableMenuButton } from './table_cells.tsx'
import { TabletBrowserHeading, type TabletBrowserHeadingProps } from './tablet_browser_headings.tsx'
import { TabletBrowserScrollView, TabletColumnList } from './tablet_browser_views.tsx'

export interface TabletCompositionBrowserViewProps extends TabletBrowserHeadingProps {
  /**
   * The index of a row, and the one given to `scrollLabelOf`, is a position in this array, so both
   * have to follow the same order.
   */
  compositionIds: readonly string[]
  scrollLabelOf: (index: number) => ScrollLabel | undefined
  placeholder: ReactNode
}

/**
 * Promised to the list as the extent of a row. The cells take 67 of it and leave 1 for the
 * separator; whoever changes the content of a row has to keep that sum.
 */
const rowHeight = 68

/** Compositions in a table. */
export const TabletCompositionBrowserView = ({
  compositionIds,
  scrollLabelOf,
  placeholder,
  ...heading
}: TabletCompositionBrowserViewProps) => (
  <TabletBrowserScrollView
    placeholder={placeholder}
    heading={<TabletBrowserHeading {...heading} showsSeparator />}
  >
    <TableHeader />
    <TabletColumnList
      itemCount={compositionIds.length}
      rowHeight={rowHeight}
      scrollLabelOf={scrollLabelOf}
      renderRow={index => <TabletCompositionTableRow compositionId={compositionIds[index]!} />}
    />
  </TabletBrowserScrollView>
)

interface Columns {
  /**
   * The header gives neither an image nor a menu. Their cells are still rendered empty, so that
   * the columns between them keep their places.
   */
  image?: ReactNode
  composition: ReactNode
  composer: ReactNode
  year: ReactNode
  menu?: ReactNode
  minHeight: number
}

/**
 * The fixed cells take 56 + 80 + 44 = 180 and the four gaps of 16 another 64. The rest is shared
 * 26 to 16: at a width of 1084 that leaves 840, so 520 for the title and 320 for the composer.
 */
const CompositionColumns = ({ image, composition, composer, year, menu, minHeight }: Columns) => (
  <TableCells minHeight={minHeight}>
    <View style={cellOf(56)}>{image}</View>
    <View style={{ flex: 26 }}>{composition}</View>
    <View style={{ flex: 16 }}>{composer}</View>
    <View style={cellOf(80, 'flex-start')}>{year}</View>
    <View style={cellOf(44)}>{menu}</View>
  </TableCells>
)

function TableHeader() {
  const s = useS()
  const titled = (text: string) => (
    <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText} wrapText={false}>
      {inCapitals(text)}
    </BodyText>
  )
  return (
    <View>
      <CompositionColumns
        minHeight={36}
        composition={titled(s.composition)}
        composer={titled(s.composer)}
        year={titled(s.dayRangeYear)}
      />
      <StandardSeparator type="light" />
    </View>
  )
}

/**
 * The builder is a plain function that runs once there is a composition. It hands over to a
 * component, because the hooks that follow the state need a place of their own to be called.
 */
const TabletCompositionTableRow = ({ compositionId }: { compositionId: string }) => (
  <CoreObjectWidget
    type="composition"
    objectId={compositionId}
    fetchOnDemand
    builder={composition => <CompositionRowContent composition={composition} />}
  />
)

/**
 * The same for all rows, so it does not tell one from another. The ids of the composer link and
 * the menu button are derived from it.
 */
const rowId = 'composition_row'

function CompositionRowContent({ composition }: { composition: Composition }) {
  const context = useViewContext()
  const { title, composers, compositionStartDate } = useStateOf(composition)
  // Used for the long press on the row and for the menu button, so that both open the same menu.
  const showMenu = () => CompositionMenu.show(context, composition)
  // All composers are named in the cell, but a tap leads to the first one only. With no composers,
  // or no id for the first, this is undefined and the text is no link.
  const composerId = composers[0]?.artistId
  // Without a start date this stays empty, and `TableFigures` then renders nothing in the cell.
  const year =
    compositionStartDate &&
    DateStringDisplayFormatter.fromPackedNumericDateString(compositionStartDate).toYearString()
  return (
    <InteractionScaler
      automationId={rowId}
      onTap={() => Navigate.compositionPage(context, composition.id)}
      onLongPress={showMenu}
    >
      <CompositionColumns
        minHeight={rowHeight - 1}
        image={
          <View style={{ borderRadius: 4, overflow: 'hidden' }}>
            <CompositionImage compositionId={composition.id} size={40} />
          </View>
        }
        composition={
          <HighlightedBrowserBodyText
            bodyTextType="bodyText1"
            text={title}
            standardColorId={colorIds.title}
            overflowType="ellipsis"
          />
        }
        composer={
          <TableLink
            text={GeneralDisplayFormatters.grammaticallyDelimitedStringList(
              composers.map(({ name }) => name),
            )}
            onTap={composerId ? () => Navigate.artistPage(context, composerId) : undefined}
            automationId={derivedAutomationId(rowId, 'composer')}
          />
        }
        year={<TableFigures>{year}</TableFigures>}
        menu={<TableMenuButton rowId={rowId} onTap={showMenu} />}
      />
      <StandardSeparator type="light" />
    </InteractionScaler>
  )
}
