import {
  type InteractiveStringTextThemeIdPair,
  MultiRunStyledText,
  type MultiRunStyledTextProps,
  type StringTextThemeIdPair,
  type StyleRunSpec,
} from './multi_run_styled_text.tsx'

export type TokenStyle = Omit<StringTextThemeIdPair, 'text'>
export type InteractiveTokenStyle = Omit<InteractiveStringTextThemeIdPair, 'text'>
/** Marks and the styles of what stands between them. Where two marks begin at the same place, the first one counts. */
export type TokenStyles = ReadonlyMap<string, TokenStyle | InteractiveTokenStyle>

export interface TokenizedStringStylerProps extends Omit<MultiRunStyledTextProps, 'styleRunSpecs'> {
  text: string
  styleLookup: TokenStyles
  defaultTokenStyle: TokenStyle
}

/** Shows a text in which some parts, each between two equal marks, have styles of their own; the marks aren't shown. */
export function TokenizedStringStyler({
  text,
  styleLookup,
  defaultTokenStyle,
  ...props
}: TokenizedStringStylerProps) {
  return <MultiRunStyledText {...props} styleRunSpecs={tokenizedRuns(text, styleLookup, defaultTokenStyle)} />
}

/** The same mark opens a part and closes it again, unless another part has been opened in between. */
export function tokenizedRuns(text: string, styles: TokenStyles, defaultStyle: TokenStyle): StyleRunSpec[] {
  const open: string[] = []
  let token = findToken(text, styles, 0)
  const runs: StyleRunSpec[] = []
  if (text && token?.start !== 0) runs.push({ ...defaultStyle, text: text.slice(0, token?.start) })
  while (token) {
    if (open.at(-1) === token.name) open.pop()
    else open.push(token.name)
    const next = findToken(text, styles, token.end)
    const inner = open.at(-1)
    const style = inner === undefined ? defaultStyle : styles.get(inner)!
    runs.push({ ...style, text: text.slice(token.end, next?.start) })
    token = next
  }
  return runs
}

function findToken(text: string, styles: TokenStyles, from: number) {
  let first: { name: string; start: number; end: number } | undefined
  for (const name of styles.keys()) {
    // An empty mark would be found again and again.
    const start = name ? text.indexOf(name, from) : -1
    if (start >= 0 && (!first || start < first.start)) first = { name, start, end: start + name.length }
  }
  return first
}
