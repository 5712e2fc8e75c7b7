import type { ReactNode } from 'react'
import { StateHolder } from '#common/state_holder.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useColorTheme, useTextTheme } from '#src/design_system/themes/main_theme.tsx'
import type { TextStyle } from '#src/design_system/themes/theme_specs.ts'
import { inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { type Color, fill } from '#toolkit/views/style.ts'
import { GreyOneBoxIconButton } from '../buttons/buttons.tsx'
import { InteractionHighlighter } from '../interaction_highlighter.tsx'
import { StyledText, type StyledTextProps } from '../texts/styled_text.tsx'

// — Colour schemes —

export interface OneBoxState {
  /** What the next new panel gets. */
  startingIndex: number
  colorIndexes: ReadonlyMap<string, number>
}

/** Gives the panels of one page their colour schemes, in the order in which they are first built. */
export class OneBoxCubit extends StateHolder<OneBoxState> {
  constructor({ startingIndex = 0 }: { startingIndex?: number } = {}) {
    super({ startingIndex, colorIndexes: new Map() })
  }

  getColorIndex(identifier: string): number {
    const { startingIndex, colorIndexes } = this.state
    const known = colorIndexes.get(identifier)
    if (known !== undefined) return known
    this.emit({
      startingIndex: startingIndex + 1,
      colorIndexes: new Map(colorIndexes).set(identifier, startingIndex),
    })
    return startingIndex
  }
}

/** Every page with such panels has one. */
export const oneBoxCubitKey = inheritedKey<OneBoxCubit>('one-box colours')

export interface OneBoxScheme {
  background: Color
  gradient: string
  /** Makes all pictures of the panel one set. */
  filter: Color
  placeholder: (imageIndex: number) => Color
}

const pick = <T,>(list: readonly T[], index: number): T => list[index % list.length]!

/** A panel with a scheme of its own still takes its turn. */
function useOneBoxScheme(identifier: string, ownIndex: number | undefined): OneBoxScheme {
  const turn = useInherited(oneBoxCubitKey)?.getColorIndex(identifier) ?? 0
  const index = Math.max(0, ownIndex ?? turn)
  const theme = useColorTheme()
  return {
    background: pick(theme.oneBoxBackgroundColors, index),
    // The texts are white, and need its stronger end behind them in both reading directions.
    gradient: `linear-gradient(calc(90deg * var(--way)), ${pick(theme.oneBoxBackgroundGradients, index).join()})`,
    filter: pick(theme.oneBoxImageFilterColors, index),
    placeholder: imageIndex => pick(pick(theme.oneBoxPlaceholderImageColors, index), imageIndex),
  }
}

// — The panel —

export const oneBoxHeight = 250

/** What all panels are given. */
export interface OneBoxProps {
  onTap?: () => void
  automationId?: string
  preHeader: string
  title: string
}

/** What panels with a play button are given besides. */
export interface OneBoxAction {
  actionLabel: string
  onAction: () => void
}

interface OneBoxBaseProps extends OneBoxProps, Partial<OneBoxAction> {
  /** Panels with the same one have the same colours. */
  identifier: string
  colorSchemeIndex?: number
  subtitle?: string
  /** How the title fits in. */
  titleFit?: Pick<StyledTextProps, 'wrapText' | 'shrinkToFit' | 'minimumFontSize'>
  /** Below the lines of text, from the first on. */
  gaps: readonly number[]
  leadingContentMargin?: number
  /** The sign on the play button stands a little towards its point unless told otherwise. */
  playSignShift?: number
  /** The pictures; they place themselves, mostly at the end side. */
  decorativeSection: (scheme: OneBoxScheme) => ReactNode
}

/** A band at the head of a section: texts at the start side, and pictures in the colours of the band beneath them. */
export function OneBoxBase({
  identifier,
  colorSchemeIndex,
  onTap,
  automationId,
  leadingContentMargin = 16,
  decorativeSection,
  ...texts
}: OneBoxBaseProps) {
  const scheme = useOneBoxScheme(identifier, colorSchemeIndex)
  const theme = useColorTheme()
  return (
    <InteractionHighlighter
      highlightCompositingMode="overlay"
      height={oneBoxHeight}
      defaultColor="transparent"
      hoverColor={theme.oneBoxHoveredColor}
      activatedColor={theme.oneBoxPressedColor}
      onTap={onTap}
      automationId={automationId}
      style={{ overflow: 'hidden' }}
    >
      <View style={[fill, { backgroundColor: scheme.background, backgroundImage: scheme.gradient }]} />
      <View style={[fill, { opacity: 0.75 }]}>{decorativeSection(scheme)}</View>
      <View style={[fill, { justifyContent: 'center', paddingStart: leadingContentMargin, paddingEnd: 16 }]}>
        <OneBoxTexts {...texts} iconColor={scheme.background} />
      </View>
    </InteractionHighlighter>
  )
}

function OneBoxTexts({
  preHeader,
  title,
  titleFit,
  subtitle,
  actionLabel,
  onAction,
  playSignShift = 2,
  gaps,
  iconColor,
}: Omit<OneBoxBaseProps, 'identifier' | 'decorativeSection'> & { iconColor: Color }) {
  const theme = useTextTheme()
  const lines = [
    <OneBoxText key="pre-header" textStyle={theme.oneBoxThemePreHeaderText}>
      {preHeader}
    </OneBoxText>,
    <OneBoxText key="title" textStyle={theme.oneBoxMainThemeTitleText} maxTextLines={2} {...titleFit}>
      {title}
    </OneBoxText>,
    subtitle !== undefined && (
      <OneBoxText key="subtitle" textStyle={theme.oneBoxSubTitleText}>
        {subtitle}
      </OneBoxText>
    ),
    actionLabel !== undefined && (
      <View key="action" style={{ flexDirection: 'row', alignItems: 'center', gap: 9 }}>
        <GreyOneBoxIconButton sizeCategory="small" onTap={onAction} accessibilityLabel={actionLabel}>
          <Icon
            name="play"
            size={15}
            style={{ color: iconColor, transform: [{ translateX: playSignShift }] }}
          />
        </GreyOneBoxIconButton>
        <OneBoxText textStyle={theme.oneBoxActionLabelText}>{actionLabel}</OneBoxText>
      </View>
    ),
  ].filter(line => line !== false)
  return lines.map((line, index) => (
    <View key={line.key} style={{ marginBottom: index < lines.length - 1 ? gaps[index] : 0 }}>
      {line}
    </View>
  ))
}

/** White on every panel, also on its pale end, hence with a shadow. */
export const OneBoxText = ({ textStyle, style, ...props }: StyledTextProps & { textStyle: TextStyle }) => (
  <StyledText
    {...props}
    textStyle={textStyle}
    colorId={colorIds.white}
    overflowType="fade"
    style={[{ textShadow: '0 1px 4px #00000066' }, style]}
  />
)
