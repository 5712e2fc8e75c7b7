/*
 * Draws a text whose matching part differs from the rest in colour alone. One body theme, chosen
 * by the type and the bold flag, serves both the plain and the highlighted part, while callers may
 * replace either colour.
 */
import {
  HighlightedSubstringText,
  type HighlightedSubstringTextProps,
} from '#src/design_system/controls/highlighted_substring_text.tsx'
import { type BodyTextType, textThemeIds } from '#src/design_system/controls/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'

/**
 * Callers can't pass the two theme ids, because both are worked out from bodyTextType.
 */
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
  highlightColorId = colorIds.accent,
  ...props
}: HighlightedBrowserBodyTextProps) {
  const textThemeId = textThemeIds.body(bodyTextType, highlightValue)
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
