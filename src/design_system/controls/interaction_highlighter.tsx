/*
 * Wraps content in a pressable whose highlight colours are worked out beforehand for rest, hover
 * and press, so that the page can switch between them by itself. Colours come from the props
 * first, then from the theme, and end up transparent without either. Whether the region is enabled
 * is read from the interactive view around it and handed on to its children. The compositing mode
 * decides whether the looks go on the pressable or on a layer over the content.
 */
import type { ReactNode } from 'react'
import { Inherited, useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { type Color, fill } from '#toolkit/views/style.ts'
import { reported } from '../log_points/ui_log_point.tsx'
import { rgbaOf, withOpacity } from '../themes/color_values.ts'
import type { StateFlags } from '../themes/state_property.ts'
import { styleIds } from '../themes/style_families.ts'
import { useTheme } from '../themes/theme.tsx'
import type { Outline } from '../themes/theme_specs.ts'
import type { TappableProps } from './control_props.ts'
import { interactionMotions, interactionStateKey, looksOf, stateFlagsOf } from './interaction_state.ts'

/** Whether the highlight is the region's own fill, or lies over its content. */
export type HighlightCompositingMode = 'background' | 'overlay'

/** Without a handler, taps go to whatever is around the region. */
export interface InteractionHighlighterProps extends TappableProps {
  children?: ReactNode
  width?: number
  height?: number
  /** These four win over the theme's. */
  defaultColor?: Color
  activatedColor?: Color
  hoverColor?: Color
  disabledColor?: Color
  /**
   * Goes with the highlight: in overlay mode it outlines the layer on top, not the region or its
   * content.
   */
  shape?: Outline
  /** Of the highlight: 0.5 over the content and 1 behind it, unless told otherwise. */
  opacity?: number
  highlightCompositingMode?: HighlightCompositingMode
}

/** A region that changes its colour while it is pressed or hovered over, along with the interactive view around it. */
export function InteractionHighlighter({
  children,
  onTap,
  onLongPress,
  width,
  height,
  shape,
  highlightCompositingMode = 'background',
  opacity = highlightCompositingMode === 'overlay' ? 0.5 : 1,
  automationId,
  accessibilityLabel,
  style,
  ...colors
}: InteractionHighlighterProps) {
  const context = useViewContext()
  const theme = useTheme()
  const enabledState = useInherited(interactionStateKey) ?? 'enabled'
  const isOverlay = highlightCompositingMode === 'overlay'
  const themeColor = theme?.themeSpecWithIdentifier(
    'interactionHighlighter',
    styleIds.interactionHighlighter.standard,
  )?.highlightColor
  // The order of the checks matters, since the pressed look carries both `hovered` and `pressed`,
  // and `disabled` stays in all three looks. Only the first match counts: pressed without an
  // `activatedColor` goes to the theme, not to `hoverColor`. An overlay at rest is transparent
  // unless `defaultColor` is given, so the theme's resting colour can't cover the content.
  const colorOf = (states: StateFlags): Color => {
    const own = states.has('disabled')
      ? colors.disabledColor
      : states.has('pressed')
        ? colors.activatedColor
        : states.has('hovered')
          ? colors.hoverColor
          : (colors.defaultColor ?? (isOverlay ? 'transparent' : undefined))
    const color = own ?? themeColor?.(states) ?? 'transparent'
    // Scales the opacity that the colour already has: 0.8 under an `opacity` of 0.5 becomes 0.4.
    return opacity === 1 ? color : withOpacity(color, rgbaOf(color).opacity * opacity)
  }
  const highlight = {
    ...interactionMotions(theme),
    ...looksOf(states => ({ backgroundColor: colorOf(states), ...shape }), stateFlagsOf({ enabledState })),
  }
  // An overlay keeps the pressable to size and `style`, and puts the highlight on a last child
  // that lets touches through. As a background, `style` comes after the highlight and wins over it
  // at rest.
  const size = { width, height }
  return (
    <Pressable
      ref={context.ref}
      testID={automationId}
      accessibilityLabel={accessibilityLabel}
      mirrorsPress
      sharesPress
      pressLook={{ after: 100, until: 'moved' }}
      onPress={onTap && reported(context, 'interactive region', 'pressed', onTap)}
      onLongPress={onLongPress && reported(context, 'interactive region', 'long pressed', onLongPress)}
      {...(isOverlay ? { style: [size, style] } : { ...highlight, style: [size, highlight.style, style] })}
    >
      <Inherited of={interactionStateKey} value={enabledState}>
        {children}
      </Inherited>
      {isOverlay && <View pointerEvents="none" {...highlight} style={[fill, highlight.style]} />}
    </Pressable>
  )
}
