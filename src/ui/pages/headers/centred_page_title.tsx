import { SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import type { StyleProp } from '#toolkit/views/style.ts'

/** The name of a page's object on phones, below its picture. */
export const CentredPageTitle = ({
  children,
  automationId,
  style,
}: {
  children: string
  automationId?: string
  style?: StyleProp
}) => (
  <SerifHeadingText
    headingType="heading3"
    alignment="center"
    maxTextLines={3}
    shrinkToFit
    minimumFontSize={27}
    overflowType="ellipsis"
    automationId={automationId}
    style={[{ alignSelf: 'stretch' }, style]}
  >
    {children}
  </SerifHeadingText>
)
