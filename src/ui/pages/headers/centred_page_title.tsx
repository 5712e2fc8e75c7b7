/*
 * Draws a centred serif title that shrinks to fit its lines, though not below size 27, and then
 * ends in an ellipsis.
 */
import { SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import type { StyleProp } from '#toolkit/views/style.ts'

/** The name of a page's object on phones, below its picture. */
export const CentredPageTitle = ({
  children,
  maxTextLines = 3,
  automationId,
  style,
}: {
  children: string
  maxTextLines?: number
  automationId?: string
  /**
   * Listed after the built-in `alignSelf`, so that a caller can override it.
   */
  style?: StyleProp
}) => (
  <SerifHeadingText
    headingType="heading3"
    alignment="center"
    maxTextLines={maxTextLines}
    shrinkToFit
    minimumFontSize={27}
    overflowType="ellipsis"
    automationId={automationId}
    style={[{ alignSelf: 'stretch' }, style]}
  >
    {children}
  </SerifHeadingText>
)
