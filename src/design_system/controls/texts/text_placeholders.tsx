/*
 * Draws bars in place of texts that aren't there yet. The exported components turn a kind of text
 * into the same theme identifier that the real text uses, and the shared bar takes its height and
 * colour from that style, so both follow the theme together.
 */
import { useThemeColor, useThemeSpec } from '#src/design_system/themes/theme.tsx'
import { View } from '#toolkit/views/basic.ts'
import type { Style } from '#toolkit/views/style.ts'
import { type BodyTextType, type HeadingType, type SerifHeadingType, textThemeIds } from './styled_text.tsx'

export interface TextPlaceholderProps {
  /** About as long as the text will be, in pixels. */
  length: number
  /** The text's own colour unless told otherwise. */
  colorId?: string
  alignment?: Style['textAlign']
}

/**
 * Alignments without an entry, `start` among them, fall back to `flex-start` where the bar is
 * built.
 */
const places: { [A in NonNullable<Style['textAlign']>]?: Style['alignSelf'] } = {
  center: 'center',
  end: 'flex-end',
}

/** A bar that stands for a text while it is being loaded, as high as its letters. */
function BaseTextPlaceholder({
  length,
  colorId,
  alignment = 'start',
  textThemeId,
}: TextPlaceholderProps & { textThemeId: string }) {
  const style = useThemeSpec('text', textThemeId)?.style
  // The style's colour also steps in when the theme yields none for `colorId`.
  const color = useThemeColor(colorId) ?? style?.color
  return (
    <View
      accessibilityHidden
      style={{
        width: length,
        maxWidth: '100%',
        height: style?.fontSize,
        backgroundColor: color,
        alignSelf: places[alignment] ?? 'flex-start',
      }}
    />
  )
}

export const BodyTextPlaceholder = ({
  bodyTextType,
  ...props
}: TextPlaceholderProps & { bodyTextType: BodyTextType }) => (
  <BaseTextPlaceholder {...props} textThemeId={textThemeIds.body(bodyTextType)} />
)

export const HeadingTextPlaceholder = ({
  headingType,
  ...props
}: TextPlaceholderProps & { headingType: HeadingType }) => (
  <BaseTextPlaceholder {...props} textThemeId={textThemeIds.heading(headingType)} />
)

/**
 * The same `headingType` leads to another style here: `heading2` asks for the one under
 * `serifHeading2`.
 */
export const SerifHeadingTextPlaceholder = ({
  headingType,
  ...props
}: TextPlaceholderProps & { headingType: SerifHeadingType }) => (
  <BaseTextPlaceholder {...props} textThemeId={textThemeIds.serifHeading(headingType)} />
)
