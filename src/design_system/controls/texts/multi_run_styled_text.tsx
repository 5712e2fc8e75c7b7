import type { ReactNode } from 'react'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useTheme } from '#src/design_system/themes/theme.tsx'
import type { ThemeDefinition } from '#src/design_system/themes/theme_definition.ts'
import type { TextStyle } from '#src/design_system/themes/theme_specs.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import type { Style, StyleProp } from '#toolkit/views/style.ts'
import { cutOf, resized, type StyledTextProps, useTextScale, withLineHeightFactor } from './styled_text.tsx'

/** A run of text in one of the theme's styles; see `textThemeIds`. */
export interface StringTextThemeIdPair {
  text: string
  /** That of the first body text unless told otherwise. */
  textThemeId?: string
  colorId?: string
  lineHeightScaleFactor?: number
}

/** A run that can be tapped. Its colour is that of the link's style. */
export interface InteractiveStringTextThemeIdPair extends Omit<StringTextThemeIdPair, 'colorId'> {
  onTap: () => void
  /** One of `styleIds.textLink`. */
  linkThemeId: string
}

/** A view that stands in the text, such as an icon in a caption. */
export interface WidgetStyleRunSpec {
  child: ReactNode
  alignment?: Style['verticalAlign']
}

export type StyleRunSpec = StringTextThemeIdPair | InteractiveStringTextThemeIdPair | WidgetStyleRunSpec

export interface MultiRunStyledTextProps
  extends Pick<StyledTextProps, 'alignment' | 'wrapText' | 'maxTextLines' | 'automationId' | 'overflowType'> {
  styleRunSpecs: readonly StyleRunSpec[]
  /** The runs are pieces of one text. Otherwise each may be written its own way, and still follows the one before. */
  isOneText?: boolean
  style?: StyleProp
}

/** A paragraph whose parts look different. It follows the text size that the user has set for the phone. */
export function MultiRunStyledText({
  styleRunSpecs,
  isOneText = styleRunSpecs.length === 1,
  alignment,
  wrapText,
  maxTextLines,
  overflowType = 'fade',
  automationId,
  style,
}: MultiRunStyledTextProps) {
  const theme = useTheme()
  const textScale = useTextScale()
  const runs = styleRunSpecs.map(run => ({
    run,
    style: 'text' in run ? runStyleOf(run, theme, textScale) : undefined,
  }))
  return (
    <Text
      testID={automationId}
      {...cutOf({ wrapText, maxTextLines, overflowType }, 1)}
      hasRuns={!isOneText}
      style={[
        lineStyleOf(
          runs.map(run => run.style),
          maxTextLines,
        ),
        // The dots are drawn like the text around the runs.
        overflowType === 'ellipsis' && { color: runs.at(-1)?.style?.color },
        alignment && { textAlign: alignment },
        wrapText === false && { whiteSpace: 'pre' },
        style,
      ]}
    >
      {runs.map(({ run, style }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: runs have nothing but their place
        <Run key={index} run={run} style={isOneText ? { ...style, ...piece } : style} />
      ))}
    </Text>
  )
}

const piece = { unicodeBidi: 'normal' } as const

function Run({ run, style }: { run: StyleRunSpec; style?: Style }) {
  if (!('text' in run)) return <View style={{ verticalAlign: run.alignment }}>{run.child}</View>
  return (
    <Text style={style} onPress={'onTap' in run ? run.onTap : undefined}>
      {run.text}
    </Text>
  )
}

function runStyleOf(
  run: StringTextThemeIdPair | InteractiveStringTextThemeIdPair,
  theme: ThemeDefinition | undefined,
  textScale: number,
): TextStyle | undefined {
  const themed = theme?.themeSpecWithIdentifier('text', run.textThemeId ?? styleIds.text.body1)?.style
  if (!themed) return undefined
  const color =
    'onTap' in run
      ? theme?.themeSpecWithIdentifier('textLink', run.linkThemeId)?.defaultTextThemeSpec.style.color
      : run.colorId === undefined
        ? undefined
        : theme?.themeColorsMap.get(run.colorId)
  const style = withLineHeightFactor(
    textScale === 1 ? themed : resized(themed, textScale),
    run.lineHeightScaleFactor,
  )
  return color === undefined ? style : { ...style, color }
}

/** Every line is at least as high as the text around the runs asks for, so that must ask for no more than they do. */
function lineStyleOf(
  styles: readonly (TextStyle | undefined)[],
  maxTextLines: number | undefined,
): TextStyle {
  const known = styles.filter(style => style?.lineHeight !== undefined) as Required<TextStyle>[]
  if (known.length === 0) return {}
  // Lines that are counted are all of one height.
  const choose = maxTextLines === undefined ? Math.min : Math.max
  const lineHeight = choose(...known.map(style => style.lineHeight))
  const { fontFamily, fontSize } = known.find(style => style.lineHeight === lineHeight)!
  return { fontFamily, fontSize, lineHeight }
}
