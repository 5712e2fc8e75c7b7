/*
 * Draws two on/off switches, a rounded one for settings and a square one for whole features, on
 * top of the same toolkit `Switch`. Both get their value, their change handling and their basic
 * props from `useSwitch`, and add their own theme spec, colours and log text. A change runs in a
 * fixed order: the owner's handler answers, the answer is stored, and then it is reported. Colours
 * are chosen by functions of the interaction flags, in which the first matching case wins.
 */
import type { ReactNode } from 'react'
import { reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import type { StateFlags } from '#src/design_system/themes/state_property.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useTheme } from '#src/design_system/themes/theme.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import type { Color } from '#toolkit/views/style.ts'
import { Switch } from '#toolkit/views/toggle.tsx'
import type { ControlProps } from '../control_props.ts'
import {
  interactionMotions,
  looksOf,
  stateFlagsOf,
  useGivenValue,
  type WidgetEnabledState,
  type WidgetSizeCategory,
} from '../interaction_state.ts'

interface SwitchButtonProps extends ControlProps {
  /**
   * The value to start from; what is shown afterwards is the state kept in `useSwitch`.
   */
  value: boolean
  /** Told the value that is asked for; the switch shows its answer, or that value without one. */
  valueChangeHandler?: (value: boolean) => boolean | void
  /**
   * Left out, it counts as enabled, since the code compares with 'disabled' alone.
   */
  enabledState?: WidgetEnabledState
  sizeCategory?: WidgetSizeCategory
}

/** `word` is as in `useGivenValue`; `report` tells of the answer. */
function useSwitch(
  { value, valueChangeHandler, enabledState, automationId, accessibilityLabel }: SwitchButtonProps,
  word: unknown,
  report: (answer: boolean, context: ViewContext) => void,
) {
  const context = useViewContext()
  const [isOn, setIsOn] = useGivenValue(value, word)
  // What both switches hand to `Switch` unchanged. They spread it first and then add their track,
  // thumb and style.
  const shared = {
    ref: context.ref,
    testID: automationId,
    accessibilityLabel,
    disabled: enabledState === 'disabled',
    value: isOn,
    onValueChange(requested: boolean) {
      // `??` and not `||`, because false is a real answer: a handler that returns false to a
      // requested true keeps the switch off, while one that returns nothing accepts the request.
      const answer = valueChangeHandler?.(requested) ?? requested
      setIsOn(answer)
      // Comes last and gets the answer, so a refused change is reported with the value that stays.
      report(answer, context)
    },
  }
  return { isOn, shared }
}

export interface PrimarySwitchButtonProps extends SwitchButtonProps {
  /** Stands before the switch; a tap on it counts as well. */
  leadingWidget?: ReactNode
}

/** The switch of everyday settings. */
export function PrimarySwitchButton(props: PrimarySwitchButtonProps) {
  const { enabledState, sizeCategory } = props
  const theme = useTheme()
  // The props object itself serves as the word. React makes a new one when the parent renders, and
  // keeps the same one when just the switch's own state changes.
  const { isOn, shared } = useSwitch(props, props, (answer, context) =>
    reportInput(context, 'switch', `toggled: ${answer}`),
  )
  const { primary, primaryLarge } = styleIds.switchButton
  const spec = theme?.themeSpecWithIdentifier(
    'switchButton',
    sizeCategory === 'large' ? primaryLarge : primary,
  )
  // The measures below all follow from this one. At 28 the track is 28 * 1.65 = 46.2 wide with a
  // corner radius of 14 and a padding of 3.5, and the halo spreads 7px.
  const height = spec?.height ?? 28
  const states = stateFlagsOf({ enabledState })
  // The order of the cases matters. Disabled comes before everything else, and pressed comes
  // before hovered, since a pointer that presses usually hovers too. A switch that is off takes
  // the active colour as soon as it is pressed, before its value changes.
  const trackColor = (states: StateFlags): Color | undefined => {
    if (states.has('disabled'))
      return isOn ? spec?.disabledActiveTrackColor : spec?.disabledInactiveTrackColor
    if (states.has('pressed')) return spec?.activeTrackColor
    // Hovering changes the track just while the switch is on; when off it falls through to the
    // inactive colour.
    if (states.has('hovered') && isOn) return spec?.hoveredTrackColor
    return isOn ? spec?.activeTrackColor : spec?.inactiveTrackColor
  }
  const thumbColor = (states: StateFlags): Color | undefined => {
    if (states.has('disabled')) return spec?.disabledThumbColor
    return states.has('hovered') && isOn ? spec?.hoveredThumbColor : spec?.thumbColor
  }
  /** A halo around the thumb. */
  const overlay = (states: StateFlags) =>
    states.has('pressed') || states.has('hovered') ? `0 0 0 ${height / 4}px ${spec?.overlayColor}` : 'none'
  // The parameter `states` hides the constant of the same name: colours are picked from the flags
  // that `looksOf` passes in, while the constant goes in as its second argument.
  const track = looksOf(states => ({ backgroundColor: trackColor(states) }), states)
  const thumb = looksOf(
    states => ({ backgroundColor: thumbColor(states), boxShadow: overlay(states) }),
    states,
  )
  const motions = interactionMotions(theme)
  return (
    <Switch
      {...shared}
      track={{
        ...motions,
        ...track,
        style: [{ width: height * 1.65, height, borderRadius: height / 2, padding: height / 8 }, track.style],
      }}
      thumb={{ ...motions, ...thumb, style: [{ borderRadius: height / 2 }, thumb.style] }}
      hitSlop={8}
      style={[{ width: 'fit-content' }, props.style]}
    >
      {props.leadingWidget}
    </Switch>
  )
}

/** A square toggle in a track, for switching a whole feature on and off. */
export function PrimaryLargeSwitchButton(props: SwitchButtonProps) {
  const { value, enabledState = 'enabled', sizeCategory = 'standard' } = props
  const theme = useTheme()
  // A string is compared by its content, so rendering the parent again with the same three values
  // gives an equal word, such as 'true enabled standard'. The defaults above make a prop that is
  // left out equal to its standard value.
  const word = `${value} ${enabledState} ${sizeCategory}`
  const { isOn, shared } = useSwitch(props, word, (answer, context) => {
    const state = answer ? 'activated' : 'deactivated'
    reportInput(context, 'large switch', `toggled: WidgetActivationState.${state}`)
  })
  const { square, squareSmall } = styleIds.customSwitchButton
  const spec = theme?.themeSpecWithIdentifier(
    'customSwitchButton',
    sizeCategory === 'small' ? squareSmall : square,
  )
  // Spreading undefined gives an empty object, so without a spec the measures and colours are
  // simply undefined and the destructuring does not throw.
  const { width, height, edgeInsets, toggleWidth, toggleHeight, ...colors } = { ...spec?.switchSpec }
  // Here hovering matters while the switch is off, the reverse of the everyday switch, and there
  // is no case for pressed. `toggleColor` follows the same order, so track and toggle change
  // together.
  const trackColor = (states: StateFlags): Color | undefined => {
    if (states.has('disabled'))
      return isOn ? colors.disabledActiveTrackColor : colors.disabledInactiveTrackColor
    if (isOn) return colors.activeTrackColor
    return states.has('hovered') ? colors.hoveredTrackColor : colors.inactiveTrackColor
  }
  const toggleColor = (states: StateFlags): Color | undefined => {
    if (states.has('disabled')) return colors.disabledThumbColor
    if (isOn) return colors.thumbColor
    return states.has('hovered') ? colors.hoveredThumbColor : colors.inactiveThumbColor
  }
  const states = stateFlagsOf({ enabledState })
  // White stands in where the theme names no colour, for the track as for the toggle.
  const track = looksOf(states => ({ backgroundColor: trackColor(states) ?? '#ffffff' }), states)
  const toggle = looksOf(states => ({ backgroundColor: toggleColor(states) ?? '#ffffff' }), states)
  const { lookMotions } = interactionMotions(theme)
  // The direction picks the motion: turning on runs with the press motion and turning off with the
  // release motion, for track and toggle alike.
  const motions = { lookMotions, motion: isOn ? lookMotions.press : lookMotions.release }
  return (
    <Switch
      {...shared}
      track={{
        ...motions,
        ...track,
        style: [{ width, height }, edgeInsets, spec?.trackShape, track.style],
      }}
      thumb={{
        ...motions,
        ...toggle,
        style: [{ width: toggleWidth, height: toggleHeight }, spec?.toggleShape, toggle.style],
      }}
      style={[{ width: 'fit-content' }, props.style]}
    />
  )
}
