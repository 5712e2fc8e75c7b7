import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { HighlightedBrowserBodyText } from '#src/ui/lists/highlighted_texts.tsx'
import { ContextMenuButton } from '#src/ui/menus/context_menu_button.tsx'
import { Pressable, View } from '#toolkit/views/basic.ts'
import type { StyleProp } from '#toolkit/views/style.ts'

// What the rows of tables on wide screens are made of.

const oneLine = { wrapText: false, overflowType: 'ellipsis' } as const

export interface TableLinkProps {
  text: string
  /** In a second line. */
  detail?: string | undefined
  colorId?: string
  /** Without it, the text leads nowhere. */
  onTap?: (() => void) | undefined
  automationId?: string | undefined
  style?: StyleProp
}

/** A text in a row that has a way of its own; it is only as wide as the text. */
export const TableLink = ({
  text,
  detail,
  colorId = colorIds.secondaryText,
  onTap,
  automationId,
  style,
}: TableLinkProps) => (
  <Pressable
    testID={automationId}
    accessibilityRole={onTap ? 'link' : 'none'}
    focusable={onTap !== undefined}
    onPress={onTap}
    style={[{ alignSelf: 'flex-start', maxWidth: '100%' }, style]}
  >
    <HighlightedBrowserBodyText {...oneLine} bodyTextType="bodyText1" text={text} standardColorId={colorId} />
    {detail && (
      <BodyText {...oneLine} bodyTextType="bodyText3" colorId={colorId}>
        {detail}
      </BodyText>
    )}
  </Pressable>
)

/** A time or a year: the figures of all rows stand below each other. */
export const TableFigures = ({ children }: { children: string | undefined }) =>
  children ? (
    <BodyText
      bodyTextType="bodyText1"
      colorId={colorIds.secondaryText}
      wrapText={false}
      style={{ fontVariant: ['tabular-nums'] }}
    >
      {children}
    </BodyText>
  ) : null

export const TableMenuButton = ({ rowId, onTap }: { rowId: string; onTap: () => void }) => (
  <ContextMenuButton width={44} automationId={derivedAutomationId(rowId, 'more')} onTap={onTap} />
)

export const cellOf = (width: number, alignItems: 'center' | 'flex-start' | 'flex-end' = 'center') =>
  ({ width, alignItems }) as const

export const TableCells = ({ minHeight, children }: { minHeight: number; children: React.ReactNode }) => (
  <View style={{ flexDirection: 'row', alignItems: 'center', gap: 16, minHeight, paddingVertical: 6 }}>
    {children}
  </View>
)
