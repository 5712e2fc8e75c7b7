/*
 * Lays out chips that the caller has already built in one strip that scrolls sideways, and draws
 * the plain text chip that can stand in such a strip. The strip keeps no state and doesn't look
 * into the chips: it fixes its own height, and each chip has to bring a matching one.
 */
import type { ReactNode } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'

/**
 * Both defaults share it, so a text chip fills the strip when neither is given a height. Whoever
 * sets one of them has to pass the same number to the other.
 */
const usualHeight = 68

export interface TextChipCarouselProps {
  chips: readonly ReactNode[]
  height?: number
  automationId?: string
}

/** Chips in a row that scrolls sideways; nothing without any. */
export function TextChipCarousel({ chips, height = usualHeight, automationId }: TextChipCarouselProps) {
  // Read before the check for chips, since hooks have to run in the same order whether or not
  // there are any.
  const padding = usePagePadding()
  if (chips.length === 0) return null
  return (
    <View testID={automationId} style={{ height }}>
      <ScrollView
        horizontal
        testID={derivedAutomationId(automationId, 'scroll')}
        contentContainerStyle={{ ...padding, gap: 16 }}
      >
        {chips}
      </ScrollView>
    </View>
  )
}

export interface SimpleTextChipProps {
  text: string
  onTap: () => void
  height?: number
  automationId?: string
}

/** A text that leads to a page of its own. */
export const SimpleTextChip = ({ text, onTap, height = usualHeight, automationId }: SimpleTextChipProps) => (
  <InteractionScaler automationId={automationId} onTap={onTap}>
    <View
      style={{
        height,
        justifyContent: 'center',
        paddingHorizontal: 24,
        backgroundColor: useThemeColor(colorIds.tint),
      }}
    >
      <SerifHeadingText headingType="heading5" wrapText={false}>
        {text}
      </SerifHeadingText>
    </View>
  </InteractionScaler>
)
