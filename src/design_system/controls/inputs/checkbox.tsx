/*
 * Draws a checkbox, alone or in a row with a label and a trailing widget. The shown state starts
 * from the given one and is then kept locally through `useGivenValue`. A tap on the box or
 * anywhere in the row goes through the same `ask` step, which offers the opposite state to the
 * owner and stores the answer. Colours come from the theme and are read with optional access, so
 * the control also renders while there is no spec.
 */
import type { ReactNode } from 'react'
import { reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import { noFlags } from '#src/design_system/themes/state_property.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useTheme } from '#src/design_system/themes/theme.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, Text } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { Toggle } from '#toolkit/views/toggle.tsx'
import type { ControlProps } from '../control_props.ts'
import {
  interactionMotions,
  looksOf,
  useGivenValue,
  type WidgetActivationState,
} from '../interaction_state.ts'
import { computeTextSize, type TextFittingResult, textThemeIds } from '../texts/styled_text.tsx'

export interface PrimaryCheckboxButtonProps extends ControlProps {
  /** What is neither on nor off shows an empty box. */
  activationState: WidgetActivationState
  /** Told the state that is asked for; the box takes its answer, or that state without one. */
  stateChangeValidator?: (requested: WidgetActivationState) => WidgetActivationState | void
  /**
   * Also names the box for screen readers unless another accessibility label is given.
   */
  label?: string
  /** Stands after the label. */
  trailingWidget?: ReactNode
}

/**
 * Less the border of 2 on both sides this leaves 18 - 2 * 2 = 14, the size of the check icon.
 */
const side = 18

export function PrimaryCheckboxButton({
  activationState,
  stateChangeValidator,
  label,
  trailingWidget,
  automationId,
  accessibilityLabel = label,
  style,
}: PrimaryCheckboxButtonProps) {
  const context = useViewContext()
  const theme = useTheme()
  const [state, setState] = useGivenValue(activationState, activationState)
  const spec = theme?.themeSpecWithIdentifier('checkboxButton', styleIds.checkboxButton.primary)
  // Just 'activated' counts as checked, so from any other state the next tap asks for 'activated'.
  const isChecked = state === 'activated'
  // Returns the answer as well as storing it, so that the log line can name what was decided and
  // not what was asked. If the box is checked and the validator answers 'activated' to the
  // requested 'deactivated', it stays checked; a validator that returns nothing lets the request
  // through.
  const ask = (): WidgetActivationState => {
    const requested = isChecked ? 'deactivated' : 'activated'
    const answer = stateChangeValidator?.(requested) ?? requested
    setState(answer)
    return answer
  }
  const looks = looksOf(states => {
    // Drawn as a shadow that spreads 9px on every side, so the halo is 18 + 2 * 9 = 36 across and
    // takes no room in the layout.
    const overlay = states.has('hovered') ? spec?.hoveredOverlayColor : undefined
    return {
      backgroundColor: isChecked ? spec?.selectedFillColor : 'transparent',
      borderColor: isChecked ? spec?.selectedFillColor : spec?.fillColor,
      boxShadow: overlay ? `0 0 0 9px ${overlay}` : 'none',
    }
  }, noFlags)
  // Decides which element is the outermost one and so takes the caller's `style`: the box here,
  // the row otherwise. The style must not go to both, or margins would count twice.
  const isAlone = label === undefined && !trailingWidget
  const box = (
    <Toggle
      ref={context.ref}
      testID={automationId}
      accessibilityRole="checkbox"
      accessibilityLabel={accessibilityLabel}
      value={isChecked}
      onValueChange={() => reportInput(context, 'Checkbox', `value: WidgetActivationState.${ask()}`)}
      hitSlop={13}
      {...interactionMotions(theme)}
      {...looks}
      style={[boxStyle, looks.style, isAlone && style]}
    >
      <Icon name="check" size={14} style={{ color: isChecked ? spec?.checkColor : 'transparent' }} />
    </Toggle>
  )
  if (isAlone) return box
  // The row widens the area for taps but stays out of the way of keys and screen readers: it has
  // no role and no focus, and its text is hidden, because the box already carries the name.
  return (
    <Pressable
      accessibilityRole="none"
      focusable={false}
      onPress={ask}
      style={[{ flexDirection: 'row', alignItems: 'center', width: 'fit-content' }, style]}
    >
      {box}
      {label && (
        <Text
          accessibilityHidden
          style={[
            spec?.labelTextThemeSpec?.style,
            { color: spec?.labelColor, marginStart: spec?.labelSpacing },
          ]}
        >
          {label}
        </Text>
      )}
      {trailingWidget}
    </Pressable>
  )
}

/** How large its label would be, for layouts that reserve room for it. */
PrimaryCheckboxButton.computeTextSize = (
  label: string,
  maxWidth: number,
  context: ViewContext,
): TextFittingResult =>
  computeTextSize({ children: label, textThemeId: textThemeIds.body('bodyText2') }, maxWidth, context)

/**
 * Declared below the component that uses it, which works because it is read at render time, when
 * the module has been evaluated.
 */
const boxStyle = {
  width: side,
  height: side,
  borderWidth: 2,
  borderRadius: 3,
  alignItems: 'center',
  justifyContent: 'center',
} as const
