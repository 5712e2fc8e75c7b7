import type { ReactNode } from 'react'
import { Inherited, useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { type AccessibilityState, Pressable } from '#toolkit/views/basic.ts'
import { reported } from '../log_points/ui_log_point.tsx'
import { styleIds } from '../themes/style_families.ts'
import { useTheme } from '../themes/theme.tsx'
import type { TappableProps } from './control_props.ts'
import { interactionMotions, interactionStateKey, type WidgetEnabledState } from './interaction_state.ts'

export type InteractionScalingAmount = keyof typeof styleIds.interactionScaler

export interface InteractionScalerProps extends TappableProps {
  children?: ReactNode
  scalingAmount?: InteractionScalingAmount
  enabledState?: WidgetEnabledState
  /** It looks pressed until the finger is lifted, instead of until it moves. */
  ignoresPointerMoves?: boolean
  /** Behaves like the interactive view around it, and leaves the scaling to that where it scales. */
  followsEnclosingInteraction?: boolean
  scalesWithoutHandlers?: boolean
  accessibilityState?: AccessibilityState
}

/** By how many pixels its longer side grows at most under the pointer. */
const growth = 16

/**
 * Shrinks a little while it is pressed and grows a little under the pointer. Taps on it are its own, even if it does
 * nothing with them.
 */
export function InteractionScaler({
  children,
  scalingAmount = 'standard',
  enabledState = 'enabled',
  onTap,
  onLongPress,
  ignoresPointerMoves = false,
  followsEnclosingInteraction = true,
  scalesWithoutHandlers = true,
  automationId,
  accessibilityLabel,
  accessibilityState,
  style,
}: InteractionScalerProps) {
  const context = useViewContext()
  const theme = useTheme()
  const enclosing = useInherited(interactionStateKey)
  const state = (followsEnclosingInteraction && enclosing) || enabledState
  const factorOf = theme?.themeSpecWithIdentifier(
    'interactionScaler',
    styleIds.interactionScaler[scalingAmount],
  )?.scaleFactor
  const isControl = Boolean(onTap || onLongPress)
  const isScaling = factorOf && state === 'enabled' && (isControl || scalesWithoutHandlers)
  const press = (what: string, act = () => {}) => reported(context, 'Interaction Scaler', what, act)
  return (
    <Pressable
      ref={context.ref}
      testID={automationId}
      accessibilityRole={isControl ? 'button' : 'none'}
      accessibilityLabel={accessibilityLabel}
      accessibilityState={accessibilityState}
      focusable={isControl}
      mirrorsPress={followsEnclosingInteraction}
      sharesPress
      pressLook={{ after: 100, until: ignoresPointerMoves ? 'released' : 'moved' }}
      lookScale={
        isScaling
          ? { pressed: factorOf(new Set(['pressed'])), hovered: factorOf(new Set(['hovered'])), growth }
          : undefined
      }
      {...interactionMotions(theme)}
      onPress={press('pressed', onTap)}
      onLongPress={press('long pressed', onLongPress)}
      style={style}
    >
      <Inherited of={interactionStateKey} value={state}>
        {children}
      </Inherited>
    </Pressable>
  )
}
