/*
 * Turns a brightness and the text styles of a theme into the looks of toggle chips, the clear
 * button and the focus button. Chips and clear button are finished objects whose colours are
 * looked up later from the control's state flags; the focus button's style is made anew from two
 * booleans at each call. `MainThemeData` makes its text theme first, because the chips take their
 * text colours from it. The copying functions at the end adapt a chip's style without touching the
 * shared one.
 */
import type { Color } from '#toolkit/views/style.ts'
import type { Brightness, MainTextThemeData } from './main_theme_data.ts'
import { always, byState, type StateProperty } from './state_property.ts'
import type { ButtonStyle, Insets } from './theme_specs.ts'

export interface MainButtonThemeData {
  toggleChipSelected: ButtonStyle
  toggleChipUnselected: ButtonStyle
  /**
   * A circle: 40 by 40 with corners of 20, in the same tint as an unselected chip.
   */
  clearButtonStyle: ButtonStyle
  /** Its filter is in force while it is active. */
  focusButtonStyle: (isEnabled: boolean, isActive: boolean) => ButtonStyle
}

/**
 * The first two answer to state flags. The others are plain colours in pairs, because
 * `focusButtonStyle` is told outright whether the button is enabled.
 */
interface ButtonColors {
  accent: StateProperty<Color>
  tint: StateProperty<Color>
  activeFocus: Color
  disabledActiveFocus: Color
  focus: Color
  disabledFocus: Color
}

/**
 * In `byState` the first written flag that holds wins, so the order disabled, pressed, hovered
 * matters: a light accent that is both pressed and hovered gives '#6362d3', not '#9797f6'.
 */
const buttonColors: Record<Brightness, ButtonColors> = {
  light: {
    accent: byState({ disabled: '#c8c7fa', pressed: '#6362d3', hovered: '#9797f6' }, '#7574f3'),
    tint: byState({ disabled: '#6e89bc14', pressed: '#6e89bc4d', hovered: '#6e89bc26' }, '#6e89bc33'),
    activeFocus: '#7574f3',
    disabledActiveFocus: 'transparent',
    focus: '#727273',
    disabledFocus: '#2c2c2e33',
  },
  dark: {
    accent: byState({ disabled: '#393a6e', pressed: '#6568bf', hovered: '#a6a9f0' }, '#898ceb'),
    tint: byState({ disabled: '#cddeff1a', pressed: '#cddeff59', hovered: '#cddeff33' }, '#cddeff40'),
    activeFocus: '#898ceb',
    disabledActiveFocus: '#898ceb',
    focus: '#c0c0c0',
    disabledFocus: '#ffffff33',
  },
}

const atSides = (padding: number): Insets => ({
  paddingStart: padding,
  paddingTop: 0,
  paddingEnd: padding,
  paddingBottom: 0,
})

export function mainButtons(brightness: Brightness, texts: MainTextThemeData): MainButtonThemeData {
  const colors = buttonColors[brightness]
  // The colour is taken out of the text style and becomes the foreground, so that it stands in one
  // place only.
  const chip = (
    { color, ...textStyle }: MainTextThemeData['toggleChipSelectedTextStyle'],
    backgroundColor: StateProperty<Color>,
  ): ButtonStyle => ({ textStyle, foregroundColor: always(color), backgroundColor })

  return {
    toggleChipSelected: chip(texts.toggleChipSelectedTextStyle, colors.accent),
    toggleChipUnselected: chip(texts.toggleChipUnselectedTextStyle, colors.tint),
    clearButtonStyle: {
      backgroundColor: colors.tint,
      padding: atSides(0),
      minimumSize: { minWidth: 0, minHeight: 40 },
      fixedSize: { width: 40, height: 40 },
      shape: always({ borderRadius: 20 }),
    },
    // In the light theme an enabled button is '#727273' on transparent with an outline of that
    // colour while inactive, and white on '#7574f3' without an outline while active.
    focusButtonStyle(isEnabled, isActive) {
      const color = isEnabled ? colors.focus : colors.disabledFocus
      // A disabled active button has no fill in the light theme but keeps '#898ceb' in the dark
      // one.
      const fill = isEnabled ? colors.activeFocus : colors.disabledActiveFocus
      return {
        textStyle: texts.buttonTextStyle,
        foregroundColor: always(isEnabled && isActive ? '#ffffff' : color),
        backgroundColor: always(isActive ? fill : 'transparent'),
        padding: atSides(16),
        minimumSize: { minWidth: 0, minHeight: 32 },
        shape: always({ borderRadius: 16, ...(!isActive && { borderWidth: 2.5, borderColor: color }) }),
      }
    },
  }
}

// — What toggle chips change of their styles —

export const copyWithPillShape = (style: ButtonStyle): ButtonStyle => ({
  ...style,
  shape: always({ borderRadius: 20 }),
})

/**
 * Replaces the padding as a whole. Each of these copies sets a different property, so they can be
 * chained in any order.
 */
export const copyWithPadding = (style: ButtonStyle): ButtonStyle => ({ ...style, padding: atSides(24) })

/** It fills the width that it is given. */
export const copyWithSize = (style: ButtonStyle): ButtonStyle => ({
  ...style,
  minimumSize: { width: '100%', minHeight: 40 },
})
