/*
 * Draws lines that divide content: a bare one, and one that follows a title and fills the rest of
 * its row. The titled one reads its text style and gap from a theme spec of its own, but leaves
 * the line to `StandardSeparator`, so changes there reach both.
 */
import { Text, View } from '#toolkit/views/basic.ts'
import type { StyleProp } from '#toolkit/views/style.ts'
import { styleIds } from '../themes/style_families.ts'
import { useThemeColor, useThemeSpec } from '../themes/theme.tsx'

export type SeparatorType = keyof typeof styleIds.separator

export interface StandardSeparatorProps {
  type?: SeparatorType
  colorId?: string
  /** Empty room before and after the line. */
  indent?: number
  endIndent?: number
  style?: StyleProp
}

/** A thin line from side to side. */
export function StandardSeparator({
  type = 'light',
  colorId,
  indent,
  endIndent,
  style,
}: StandardSeparatorProps) {
  const spec = useThemeSpec('separator', styleIds.separator[type])
  // A colour found for `colorId` wins over the spec's. With neither, the line still takes up its
  // height but has no colour to show.
  const color = useThemeColor(colorId) ?? spec?.color
  return (
    <View
      accessibilityHidden
      style={[
        { height: spec?.thickness ?? 1, marginStart: indent, marginEnd: endIndent, backgroundColor: color },
        style,
      ]}
    />
  )
}

export interface TitledSeparatorProps {
  title: string
  separatorColorId?: string
}

export function TitledSeparator({ title, separatorColorId }: TitledSeparatorProps) {
  const spec = useThemeSpec('titledSeparator', styleIds.titledSeparator.standard)
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: spec?.titleEndGap }}>
      <Text style={spec?.titleTextStyle.style}>{title}</Text>
      <StandardSeparator colorId={separatorColorId} style={{ flex: 1 }} />
    </View>
  )
}
