import { type ReactNode, useState } from 'react'
import type { TextStyle } from '#src/design_system/themes/theme_specs.ts'
import { Inherited, inheritedKey, NotificationListener, useInherited } from '#toolkit/tree/inherited.tsx'
import { Text } from '#toolkit/views/basic.ts'
import type { Color } from '#toolkit/views/style.ts'
import {
  MultiRunStyledText,
  type MultiRunStyledTextProps,
  type StyleRunSpec,
} from './multi_run_styled_text.tsx'

/** What the field above a list is searching for. */
export interface HighlightedSubstringRefString {
  searchText: string
  /** The pattern of a `TextFilter`; a blank text has none. */
  searchRegExp?: RegExp
}

/** What the texts below a container highlight. */
export const highlightedSubstringKey = inheritedKey<HighlightedSubstringRefString>(
  'highlighted substring',
  (before, after) => before.searchRegExp === after.searchRegExp,
)

/** A search or filter field sends it up whenever its text changes. */
export class HighlightedSubstringUpdateNotification implements HighlightedSubstringRefString {
  readonly searchText: string
  readonly searchRegExp: RegExp | undefined

  constructor(searchText: string, searchRegExp: RegExp | undefined) {
    this.searchText = searchText
    this.searchRegExp = searchRegExp
  }
}

export interface HighlightedSubstringRefStringContainerProps extends Partial<HighlightedSubstringRefString> {
  children?: ReactNode
}

/** Keeps what the search field in it looks for, and has the texts in it highlight that. */
export function HighlightedSubstringRefStringContainer({
  searchText = '',
  searchRegExp,
  children,
}: HighlightedSubstringRefStringContainerProps) {
  const [given, setGiven] = useState({ searchText, searchRegExp })
  const [current, setCurrent] = useState<HighlightedSubstringRefString>(given)
  // What the owner changes wins over what was typed.
  if (given.searchText !== searchText || given.searchRegExp !== searchRegExp) {
    setGiven({ searchText, searchRegExp })
    setCurrent({
      searchText: given.searchText === searchText ? current.searchText : searchText,
      searchRegExp: given.searchRegExp === searchRegExp ? current.searchRegExp : searchRegExp,
    })
  }
  return (
    <NotificationListener
      of={HighlightedSubstringUpdateNotification}
      onNotification={notification => {
        setCurrent(notification)
        return true
      }}
    >
      <Inherited of={highlightedSubstringKey} value={current}>
        {children}
      </Inherited>
    </NotificationListener>
  )
}

export interface HighlightedSubstringTextProps extends Omit<MultiRunStyledTextProps, 'styleRunSpecs'> {
  text: string
  /** In place of what the search field above looks for. */
  searchRegExp?: RegExp
  standardTextThemeId: string
  standardColorId?: string
  highlightTextThemeId: string
  highlightColorId?: string
}

/** A text in which everything that a search has found looks different. */
export function HighlightedSubstringText({
  text,
  searchRegExp,
  standardTextThemeId,
  standardColorId,
  highlightTextThemeId,
  highlightColorId,
  wrapText = false,
  ...props
}: HighlightedSubstringTextProps) {
  const scope = useInherited(highlightedSubstringKey)
  const runs = partsOf(text, searchRegExp ?? scope?.searchRegExp).map(
    ({ isMatch, ...part }): StyleRunSpec =>
      isMatch
        ? { ...part, textThemeId: highlightTextThemeId, colorId: highlightColorId }
        : { ...part, textThemeId: standardTextThemeId, colorId: standardColorId },
  )
  return <MultiRunStyledText {...props} isOneText wrapText={wrapText} styleRunSpecs={runs} />
}

export function partsOf(text: string, pattern: RegExp | undefined): { text: string; isMatch: boolean }[] {
  if (!pattern) return [{ text, isMatch: false }]
  // Accents stand by themselves, as the pattern expects them.
  const decomposed = text.normalize('NFD')
  const parts: { text: string; isMatch: boolean }[] = []
  let end = 0
  for (const match of decomposed.matchAll(new RegExp(pattern, 'giu'))) {
    if (match.index > end) parts.push({ text: decomposed.slice(end, match.index), isMatch: false })
    parts.push({ text: match[0], isMatch: true })
    end = match.index + match[0].length
  }
  if (end < decomposed.length) parts.push({ text: decomposed.slice(end), isMatch: false })
  return parts
}

export interface HighlightedTextProps {
  text: string
  textStyle: TextStyle
  /** That of a `TextFilter`. */
  pattern?: RegExp
  highlightColor: Color
}

/** Shows in another colour what a search has found in the text. */
export const HighlightedText = ({ text, textStyle, pattern, highlightColor }: HighlightedTextProps) => (
  <Text style={textStyle}>
    {partsOf(text, pattern).map(({ text, isMatch }, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: runs have nothing but their place
      <Text key={index} style={[{ unicodeBidi: 'normal' }, isMatch && { color: highlightColor }]}>
        {text}
      </Text>
    ))}
  </Text>
)
