import type { ReactNode } from 'react'
import {
  HighlightedSubstringText,
  type HighlightedSubstringTextProps,
} from '#src/design_system/controls/texts/highlighted_substring_text.tsx'
import { type BodyTextType, textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'

const isInverseKey = inheritedKey<boolean>('inverse highlighting')

/** Texts in it set off what completes the searched text instead of the searched text itself. */
export const InverseHighlightedSearchBodyScheme = ({ children }: { children?: ReactNode }) => (
  <Inherited of={isInverseKey} value>
    {children}
  </Inherited>
)

export interface HighlightedBrowserBodyTextProps
  extends Omit<HighlightedSubstringTextProps, 'standardTextThemeId' | 'highlightTextThemeId'> {
  bodyTextType: BodyTextType
  /** Bold. */
  highlightValue?: boolean
}

/** A text of a row, in which what the field above searches for has the accent's colour. */
export function HighlightedBrowserBodyText({
  bodyTextType,
  highlightValue,
  standardColorId = colorIds.primaryText,
  ...props
}: HighlightedBrowserBodyTextProps) {
  const isInverse = useInherited(isInverseKey) ?? false
  const { highlightColorId = isInverse ? colorIds.primaryText : colorIds.accent } = props
  const standardTextThemeId = textThemeIds.body(bodyTextType, isInverse || highlightValue)
  return (
    <HighlightedSubstringText
      {...props}
      standardTextThemeId={standardTextThemeId}
      standardColorId={standardColorId}
      highlightTextThemeId={isInverse ? textThemeIds.body(bodyTextType) : standardTextThemeId}
      highlightColorId={highlightColorId}
    />
  )
}

/** What a row is about, on two lines if need be. */
export const HighlightedRowTitle = (
  props: Omit<HighlightedBrowserBodyTextProps, 'bodyTextType' | 'wrapText' | 'maxTextLines' | 'overflowType'>,
) => (
  <HighlightedBrowserBodyText
    {...props}
    bodyTextType="bodyText2"
    wrapText
    maxTextLines={2}
    overflowType="clip"
  />
)

/** The name on the tile of a category: what is searched for differs from the rest by its colour alone. */
export function HighlightedCategoryHeadingText({
  standardColorId = colorIds.primaryText,
  highlightColorId = colorIds.accent,
  ...props
}: Omit<HighlightedBrowserBodyTextProps, 'bodyTextType' | 'highlightValue'>) {
  const textThemeId = textThemeIds.heading('heading5')
  return (
    <HighlightedSubstringText
      {...props}
      standardTextThemeId={textThemeId}
      standardColorId={standardColorId}
      highlightTextThemeId={textThemeId}
      highlightColorId={highlightColorId}
    />
  )
}
