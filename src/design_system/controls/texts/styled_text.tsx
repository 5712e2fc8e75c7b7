import { createElement } from 'react'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { themeKey, useTheme } from '#src/design_system/themes/theme.tsx'
import type { ThemeDefinition } from '#src/design_system/themes/theme_definition.ts'
import type { TextStyle } from '#src/design_system/themes/theme_specs.ts'
import type { Motion } from '#toolkit/motion.ts'
import { measureText, widestWord } from '#toolkit/text/measure_text.ts'
import { inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { Text, type TextProps } from '#toolkit/views/basic.ts'
import { type AvailableSize, Measured } from '#toolkit/views/measured.tsx'
import type { Color, Style, StyleProp } from '#toolkit/views/style.ts'
import { interactionMotions } from '../interaction_state.ts'

/** With 'visible', a line that isn't wrapped goes on beyond its box. */
export type TextOverflow = 'clip' | 'fade' | 'ellipsis' | 'visible'

export interface StyledTextProps {
  children: string
  /** Laid over the theme's style. */
  textStyle?: TextStyle
  colorId?: string
  /** Wins over `colorId`. */
  color?: Color
  /** Shadows of the theme, by their identifiers. */
  shadowIds?: readonly string[]
  /** Unlimited unless told otherwise. */
  maxTextLines?: number
  alignment?: Style['textAlign']
  fontStyle?: Style['fontStyle']
  /** Drawn in the text's colour, which must be given here or by `colorId`. */
  decoration?: Style['textDecorationLine']
  decorationStyle?: Style['textDecorationStyle']
  wrapText?: boolean
  /** Makes the font smaller until the text fits its box. */
  shrinkToFit?: boolean
  /** While it shrinks, each word must fit in a line as well. */
  wordsMustFit?: boolean
  minimumFontSize?: number
  /** Times the text size that the user has set for the phone; without it the text ignores that. */
  scaleFactor?: number
  lineHeightScaleFactor?: number
  overflowType?: TextOverflow
  /** Whether shrinking leaves `scaleFactor` out of account, as it does unless told otherwise. */
  fitWithoutScaleFactor?: boolean
  automationId?: string
  accessibilityRole?: 'header'
  style?: StyleProp
}

// — The kinds of text —

const bodyTexts = { bodyText1: 'body1', bodyText2: 'body2', bodyText3: 'body3' } as const
/** From the largest to the smallest. */
export type BodyTextType = keyof typeof bodyTexts
export type HeadingType = 'heading1' | 'heading2' | 'heading3' | 'heading4' | 'heading5'
export type SerifHeadingType = HeadingType

const serifHeadings = {
  heading1: 'serifHeading1',
  heading2: 'serifHeading2',
  heading3: 'serifHeading3',
  heading4: 'serifHeading4',
  heading5: 'serifHeading5',
} as const

/** What the theme calls the style of a text, as runs of text and measuring want it. */
export const textThemeIds = {
  body: (type: BodyTextType, highlightValue = false): string =>
    styleIds.text[highlightValue ? (`${bodyTexts[type]}Bold` as const) : bodyTexts[type]],
  heading: (type: HeadingType): string => styleIds.text[type],
  serifHeading: (type: SerifHeadingType): string => styleIds.text[serifHeadings[type]],
}

export interface BodyTextProps extends StyledTextProps {
  bodyTextType: BodyTextType
  /** Bold. */
  highlightValue?: boolean
}

export function BodyText({ bodyTextType, highlightValue, ...props }: BodyTextProps) {
  return <StyledText {...props} textThemeId={textThemeIds.body(bodyTextType, highlightValue)} />
}

export interface HeadingTextProps extends StyledTextProps {
  headingType?: HeadingType
}

export function HeadingText({ headingType = 'heading1', ...props }: HeadingTextProps) {
  return <StyledText accessibilityRole="header" {...props} textThemeId={textThemeIds.heading(headingType)} />
}

export interface SerifHeadingTextProps extends StyledTextProps {
  headingType: SerifHeadingType
}

export function SerifHeadingText({ headingType, ...props }: SerifHeadingTextProps) {
  return (
    <StyledText accessibilityRole="header" {...props} textThemeId={textThemeIds.serifHeading(headingType)} />
  )
}

export interface ThemedTextProps extends StyledTextProps {
  /** One of `textThemeIds`. */
  textThemeId?: string
}

const ellipsizeModes = { clip: 'clip', fade: 'fade', ellipsis: 'tail', visible: 'clip' } as const

/** Where the page cuts a text, and how. */
export const cutOf = (
  { wrapText, maxTextLines, overflowType = 'clip' }: Omit<StyledTextProps, 'children'>,
  unwrappedLines: number,
): Pick<TextProps, 'numberOfLines' | 'ellipsizeMode'> =>
  wrapText === false && overflowType === 'visible'
    ? {}
    : {
        numberOfLines: wrapText === false ? unwrappedLines : maxTextLines,
        ellipsizeMode: ellipsizeModes[overflowType],
      }

/** A text in one of the theme's styles. Views never give a text a font, a size or a colour that isn't the theme's. */
export function StyledText({ textThemeId = styleIds.text.body1, ...props }: ThemedTextProps) {
  const { scaleFactor, shrinkToFit } = props
  const theme = useTheme()
  const style = textStyleOf(theme?.themeSpecWithIdentifier('text', textThemeId)?.style, props, theme)
  if (shrinkToFit) return <ShrunkText {...props} textStyle={style} />
  const motion: Motion = { duration: interactionMotions(theme).motion.duration, curve: 'linear' }
  const drawn = scaleFactor === undefined ? PlainText : ScaledText
  return createElement(drawn, { ...props, textStyle: style, motion })
}

interface DrawnTextProps extends StyledTextProps {
  motion?: Motion
}

/** A text that isn't wrapped still has the lines that it comes with. */
const ownLineCount = (text: string, maxTextLines = 1) => Math.min(text.split('\n').length, maxTextLines)

function PlainText({
  children,
  textStyle,
  maxTextLines,
  alignment,
  wrapText,
  overflowType,
  automationId,
  accessibilityRole,
  style,
  motion,
}: DrawnTextProps) {
  return (
    <Text
      testID={automationId}
      accessibilityRole={accessibilityRole}
      {...cutOf({ wrapText, maxTextLines, overflowType }, ownLineCount(children, maxTextLines))}
      motion={motion}
      style={[
        textStyle,
        alignment && { textAlign: alignment },
        wrapText === false && { whiteSpace: 'pre' },
        style,
      ]}
    >
      {children}
    </Text>
  )
}

function ScaledText({ scaleFactor = 1, textStyle = {}, ...props }: DrawnTextProps) {
  return <PlainText {...props} textStyle={resized(textStyle, scaleFactor * useTextScale())} />
}

/** It is measured in its own box, hence without a motion: its first size is a guess that nobody sees. */
function ShrunkText({ textStyle = {}, style, ...props }: StyledTextProps) {
  const textScale = useTextScale()
  const drawn = props.scaleFactor === undefined ? PlainText : ScaledText
  return (
    <Measured style={style}>
      {room => createElement(drawn, { ...props, textStyle: shrunk(textStyle, props, room, textScale) })}
    </Measured>
  )
}

// — Styles —

/** The text size that the user has set for the phone, as a factor. The root view gives it. */
export const textScaleKey = inheritedKey<number>('text scale')
export const useTextScale = (): number => useInherited(textScaleKey) ?? 1

/** The font in another size, and its lines in proportion. */
export function resized(style: TextStyle, factor: number): TextStyle {
  const { fontSize, lineHeight } = style
  return {
    ...style,
    ...(fontSize !== undefined && { fontSize: fontSize * factor }),
    ...(lineHeight !== undefined && { lineHeight: lineHeight * factor }),
  }
}

export function withLineHeightFactor(style: TextStyle, factor: number | undefined): TextStyle {
  if (style.lineHeight === undefined || factor === undefined) return style
  return { ...style, lineHeight: style.lineHeight * factor }
}

/** Lines keep their height in proportion to the font's size. */
function laidOver(base: TextStyle, own: TextStyle | undefined): TextStyle {
  if (!own) return base
  const size = own.fontSize ?? base.fontSize
  return { ...(size && base.fontSize ? resized(base, size / base.fontSize) : base), ...own }
}

function textStyleOf(
  themed: TextStyle | undefined,
  props: StyledTextProps,
  theme: ThemeDefinition | undefined,
): TextStyle {
  const { colorId, shadowIds, fontStyle, lineHeightScaleFactor, decoration, decorationStyle } = props
  const base = themed ? laidOver(themed, props.textStyle) : {}
  const style = themed && fontStyle ? { ...base, fontStyle } : base
  const color = props.color ?? (colorId === undefined ? undefined : theme?.themeColorsMap.get(colorId))
  const isSpaced = lineHeightScaleFactor !== undefined && style.lineHeight !== undefined
  if (color === undefined && !shadowIds && !isSpaced) return style
  return {
    ...withLineHeightFactor(style, lineHeightScaleFactor),
    ...(color !== undefined && { color }),
    ...(shadowIds && { textShadow: shadowsOf(shadowIds, theme) }),
    ...(decoration && { textDecorationLine: decoration, textDecorationStyle: decorationStyle }),
  }
}

function shadowsOf(ids: readonly string[], theme: ThemeDefinition | undefined): string {
  const shadows = ids.flatMap(id => theme?.shadowLookup.get(id) ?? [])
  return (
    shadows.map(({ color, offset, blur }) => `${offset.x}px ${offset.y}px ${blur}px ${color}`).join() ||
    'none'
  )
}

// — Measuring —

export interface TextFittingResult {
  /** Of the text; as wide as the word that doesn't fit, if there is one. */
  size: { width: number; height: number }
  /** It needs more lines than allowed, or a word is wider than a line. */
  exceeded: boolean
}

type FittedProps = Pick<
  StyledTextProps,
  'children' | 'maxTextLines' | 'wrapText' | 'wordsMustFit' | 'scaleFactor' | 'fitWithoutScaleFactor'
>

function measure(
  style: TextStyle,
  {
    children: text,
    maxTextLines,
    wrapText,
    wordsMustFit,
    scaleFactor,
    fitWithoutScaleFactor = true,
  }: FittedProps,
  maxWidth: number,
  textScale: number,
): TextFittingResult {
  const scale = scaleFactor === undefined ? 1 : textScale * (fitWithoutScaleFactor ? 1 : scaleFactor)
  const maxLines = wrapText === false ? undefined : maxTextLines
  const { width, height, exceeded } = measureText(text, style, { maxWidth, maxLines, scale })
  if (!exceeded && wrapText !== false && wordsMustFit) {
    const widest = widestWord(text, style, scale)
    if (widest > maxWidth) return { size: { width: widest, height }, exceeded: true }
  }
  return { size: { width, height }, exceeded }
}

/**
 * How large a text would be in its theme's style, without building it: for choosing between layouts, not for fixing a
 * box's height.
 */
export function computeTextSize(
  {
    textThemeId = styleIds.text.body1,
    ...props
  }: FittedProps & Pick<ThemedTextProps, 'textThemeId' | 'lineHeightScaleFactor'>,
  maxWidth: number,
  context: ViewContext,
): TextFittingResult {
  const style = context.read(themeKey)?.themeSpecWithIdentifier('text', textThemeId)?.style ?? {}
  const textScale = context.read(textScaleKey) ?? 1
  return measure(withLineHeightFactor(style, props.lineHeightScaleFactor), props, maxWidth, textScale)
}

/** The style with a font as small as the room asks for, in steps of a tenth. */
function shrunk(style: TextStyle, props: StyledTextProps, room: AvailableSize, textScale: number): TextStyle {
  const {
    wrapText,
    maxTextLines,
    minimumFontSize = 0.1,
    scaleFactor = 1,
    fitWithoutScaleFactor = true,
  } = props
  const mayGrow =
    wrapText === true && maxTextLines === undefined && !(room.height > 0 && room.height < Infinity)
  if (room.width === Infinity || mayGrow) return style
  const multiplier = fitWithoutScaleFactor ? 1 : scaleFactor
  const fits = () => {
    const { size, exceeded } = measure(style, props, wrapText === false ? Infinity : room.width, textScale)
    return wrapText === false ? size.width <= room.width : size.height <= room.height && !exceeded
  }
  while (!fits() && (style.fontSize ?? 0) * multiplier >= minimumFontSize) style = resized(style, 0.9)
  return style
}
