/*
 * Renders links in two ways. The text links share one base, which reads a text link spec and gives
 * the text a style each for rest, hover and press. The composite link instead sets one colour by
 * state on its pressable and lets the texts inside inherit it. The tile centres a text link in a
 * box of fixed size and offers it another look by way of a targeted theme.
 */
import type { ReactNode } from 'react'
import { reported } from '#src/design_system/log_points/ui_log_point.tsx'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { TargetedTheme, useTheme, useThemeSpec } from '#src/design_system/themes/theme.tsx'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, Text, View } from '#toolkit/views/basic.ts'
import type { TappableProps } from '../control_props.ts'
import { InteractionScaler } from '../interaction_scaler.tsx'
import { interactionMotions, looksOf, stateFlagsOf, type WidgetEnabledState } from '../interaction_state.ts'
import { InteractiveIcon } from './interactive_icon.tsx'

export interface TextLinkProps extends Omit<TappableProps, 'onLongPress'> {
  /**
   * Wins over `children`: where both are given, the children are not shown.
   */
  text?: string
  /** A text with a look of its own, in place of `text`. */
  children?: ReactNode
  /** Stands after the text, and is part of the link. */
  icon?: IconName
  iconSize?: number
}

/**
 * Applied only where there is an icon, so a link without one keeps the pressable's own layout.
 */
const row = { flexDirection: 'row', alignItems: 'center' } as const

function BaseTextLink({
  text,
  children,
  icon,
  iconSize,
  onTap,
  automationId,
  accessibilityLabel,
  style,
  themeUniqueIdentifier,
}: TextLinkProps & { themeUniqueIdentifier: string }) {
  const context = useViewContext()
  // There may be no spec, in which case the text gets no styles from here.
  const spec = useThemeSpec('textLink', themeUniqueIdentifier)
  // Without `onTap` it is neither announced as a link nor reachable by focus, though it looks the
  // same. A text of "More" is reported as `Link ("More")`, and a link with children just as
  // `Link`. The icon lets touches through to the link; it is given no colour identifiers, so its
  // colour is that of the interactive icon style and not of the text.
  return (
    <Pressable
      ref={context.ref}
      testID={automationId}
      accessibilityRole={onTap ? 'link' : 'none'}
      accessibilityLabel={accessibilityLabel}
      focusable={Boolean(onTap)}
      onPress={reported(context, text === undefined ? 'Link' : `Link ("${text}")`, 'tapped', onTap)}
      style={[{ width: 'fit-content' }, icon !== undefined && row, style]}
    >
      {text === undefined ? (
        children
      ) : (
        <Text
          style={spec?.defaultTextThemeSpec.style}
          hoveredStyle={spec?.hoverTextThemeSpec.style}
          pressedStyle={spec?.activatedTextThemeSpec.style}
        >
          {text}
        </Text>
      )}
      {icon !== undefined && (
        <View pointerEvents="none">
          <InteractiveIcon icon={icon} size={iconSize} />
        </View>
      )}
    </Pressable>
  )
}

/**
 * The identifier stands after the spread here and in the secondary link, so props can't change the
 * look.
 */
export const PrimaryTextLink = (props: TextLinkProps) => (
  <BaseTextLink {...props} themeUniqueIdentifier={styleIds.textLink.primary} />
)
export const SecondaryTextLink = (props: TextLinkProps) => (
  <BaseTextLink {...props} themeUniqueIdentifier={styleIds.textLink.secondary} />
)

export interface CompositeLinkProps extends Omit<TappableProps, 'onLongPress'> {
  /** Texts and icons; they all take the link's colour. */
  children?: ReactNode
  enabledState?: WidgetEnabledState
}

/**
 * Makes the themed texts inside take the colour of the pressable around them. It lives outside the
 * component so that each render hands over the same object.
 */
const inherited = { style: { color: 'inherit' } }

/** A link made of several views. */
export function CompositeLink({
  children,
  enabledState = 'enabled',
  onTap,
  automationId,
  accessibilityLabel,
  style,
}: CompositeLinkProps) {
  const theme = useTheme()
  // Two styles are joined: this one gives the colour by state, the body text below gives the
  // lettering.
  const linkColor = theme?.themeSpecWithIdentifier('compositeLink', styleIds.compositeLink.primary)?.linkColor
  const text = theme?.themeSpecWithIdentifier('text', styleIds.text.body2)?.style
  // Where the theme has no link colour the content is drawn transparent, yet still takes up its
  // room.
  const looks = looksOf(
    states => ({ color: linkColor?.(states) ?? 'transparent' }),
    stateFlagsOf({ enabledState }),
  )
  // `looks.style` comes after the text style so that the colour by state wins over the one of the
  // body text. Unlike the text links, this one has the link role even without `onTap`, and its
  // presses are passed on without a report.
  return (
    <InteractionScaler style={[{ width: 'fit-content' }, style]}>
      <Pressable
        testID={automationId}
        accessibilityRole="link"
        accessibilityLabel={accessibilityLabel}
        disabled={enabledState === 'disabled'}
        onPress={() => onTap?.()}
        {...interactionMotions(theme)}
        {...looks}
        style={[text, looks.style]}
      >
        <TargetedTheme type="text" spec={inherited}>
          {children}
        </TargetedTheme>
      </Pressable>
    </InteractionScaler>
  )
}

/**
 * The keys are the looks that a tile can be given; a new entry here widens `TextLinkTileStyle` by
 * itself.
 */
const tileStyles = {
  standard: styleIds.textLink.standard,
  primary: styleIds.textLink.primary,
  primaryComplement: styleIds.textLink.primaryComplement,
} as const
export type TextLinkTileStyle = keyof typeof tileStyles

export interface TextLinkTileProps {
  text: string
  width: number
  height: number
  look?: TextLinkTileStyle
}

/** Stands among tiles where there is nothing to show but a word. */
export function TextLinkTile({ text, width, height, look = 'standard' }: TextLinkTileProps) {
  // For `look` "standard" this is the spec of `textLink.standard`. It is offered to the link under
  // the type `textLink`, although the link asks for the primary identifier.
  const spec = useThemeSpec('textLink', tileStyles[look])
  // Gets no `onTap`, so the word in the tile is no link for a screen reader and can't be focused.
  // Where no spec is found, it is shown without the targeted theme and keeps its primary look.
  const link = <PrimaryTextLink text={text} />
  return (
    <View style={{ width, height, alignSelf: 'center', alignItems: 'center', justifyContent: 'center' }}>
      {spec ? (
        <TargetedTheme type="textLink" spec={spec}>
          {link}
        </TargetedTheme>
      ) : (
        link
      )}
    </View>
  )
}
