import { Text } from '#toolkit/views/basic.ts'
import type { Color } from '#toolkit/views/style.ts'
import type { TextStyle } from '../themes/theme_specs.ts'
import { partsOf } from './highlighted_substring_text.tsx'

export interface HighlightedTextProps {
  text: string
  style: TextStyle
  /** That of a `TextFilter`. */
  pattern?: RegExp
  highlightColor: Color
}

/** Shows in another colour what a search has found in the text. */
export const HighlightedText = ({ text, style, pattern, highlightColor }: HighlightedTextProps) => (
  <Text style={style}>
    {partsOf(text, pattern).map(({ text, isMatch }, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: runs have nothing but their place
      <Text key={index} style={isMatch && { color: highlightColor }}>
        {text}
      </Text>
    ))}
  </Text>
)
