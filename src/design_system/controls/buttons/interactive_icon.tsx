/*
 * Shows a glyph or a given view whose colour depends on the state it is in, and makes it tappable
 * where handlers are given. A scaler forms the outer box, and the pressable inside fills it and
 * takes the touches. For a set of states the colour is looked up by the owner's identifiers first,
 * then in the theme's icon style, and is black at last. Taps and long presses pass through
 * `reported` with the view's context on their way to the owner's handlers.
 */
import type { ReactNode } from 'react'
import { reported } from '#src/design_system/log_points/ui_log_point.tsx'
import type { StateFlags } from '#src/design_system/themes/state_property.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useTheme } from '#src/design_system/themes/theme.tsx'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { type AccessibilityState, Pressable } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import type { Color, Style } from '#toolkit/views/style.ts'
import type { TappableProps } from '../control_props.ts'
import { InteractionScaler } from '../interaction_scaler.tsx'
import { interactionMotions, looksOf, stateFlagsOf, type WidgetEnabledState } from '../interaction_state.ts'

export interface InteractiveIconProps extends TappableProps {
  icon?: IconName
  /** Shown instead of the glyph; it inherits the colour. */
  iconWidget?: ReactNode
  size?: number
  /** Room around the icon that takes touches as well. */
  hitAreaPadding?: Pick<
    Style,
    | 'padding'
    | 'paddingHorizontal'
    | 'paddingVertical'
    | 'paddingTop'
    | 'paddingBottom'
    | 'paddingStart'
    | 'paddingEnd'
  >
  /**
   * The four colour identifiers are keys of the theme's colour map, not colours themselves.
   */
  defaultColorId?: string
  /** Under the pointer, and with the focus. */
  hoveredColorId?: string
  activatedColorId?: string
  disabledColorId?: string
  enabledState?: WidgetEnabledState
  accessibilityState?: AccessibilityState
}

/**
 * An icon that can be tapped, everywhere in the box that its `style` gives it. Its colour follows its own state; it shrinks
 * and grows along with what is around it.
 */
export function InteractiveIcon({
  icon,
  iconWidget,
  size,
  hitAreaPadding,
  defaultColorId,
  hoveredColorId,
  activatedColorId,
  disabledColorId,
  onTap,
  onLongPress,
  enabledState = 'enabled',
  automationId,
  accessibilityLabel,
  accessibilityState,
  style,
}: InteractiveIconProps) {
  const context = useViewContext()
  const theme = useTheme()
  // Kept as a function of the states, so that the fallback can still differ between, say, pressed
  // and disabled.
  const themeColor = theme?.themeSpecWithIdentifier(
    'interactiveIcon',
    styleIds.interactiveIcon.standard,
  )?.iconColor
  // Disabled is looked at first, then pressed, and what is left counts as hovered or focused.
  // Pressed without `activatedColorId` takes the hovered identifier. Disabled without
  // `disabledColorId` must not, so it gets no identifier and falls to the theme's colour. An
  // identifier that the theme doesn't know ends there as well.
  const colorOf = (states: StateFlags): Color => {
    const id =
      states.size === 0
        ? defaultColorId
        : (states.has('disabled') && disabledColorId) ||
          (states.has('pressed') && activatedColorId) ||
          (states.has('disabled') ? undefined : hoveredColorId)
    const own = id === undefined ? undefined : theme?.themeColorsMap.get(id)
    return own ?? themeColor?.(states) ?? '#000000'
  }
  // Without a handler the icon is a mere picture: it has no button role and can't take the focus.
  const isControl = Boolean(onTap || onLongPress)
  const looks = looksOf(states => ({ color: colorOf(states) }), stateFlagsOf({ enabledState }))
  // The merged `style` has to stand after the spread of `looks`, and has to contain `looks.style`
  // again, because the later prop replaces the earlier one whole. Without it the colour for the
  // resting state would be lost. The owner's `style` goes to the scaler instead, and `flexGrow`
  // lets the pressable fill what it gives.
  return (
    <InteractionScaler style={[{ width: 'fit-content' }, style]}>
      <Pressable
        ref={context.ref}
        testID={automationId}
        accessibilityRole={isControl ? 'button' : 'none'}
        accessibilityLabel={accessibilityLabel}
        accessibilityState={accessibilityState}
        focusable={isControl}
        disabled={enabledState === 'disabled'}
        onPress={reported(context, 'interactive icon', 'pressed', onTap)}
        onLongPress={reported(context, 'interactive icon', 'long pressed', onLongPress)}
        {...interactionMotions(theme)}
        {...looks}
        style={[{ flexGrow: 1, alignItems: 'center', justifyContent: 'center' }, hitAreaPadding, looks.style]}
      >
        {iconWidget ?? (icon !== undefined && <Icon name={icon} size={size} />)}
      </Pressable>
    </InteractionScaler>
  )
}
