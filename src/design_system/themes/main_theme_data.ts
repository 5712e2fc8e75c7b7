import { easeOut } from '#toolkit/curves.ts'
import type { Transition } from '#toolkit/transitions.ts'
import type { Color, Style } from '#toolkit/views/style.ts'
import { type MainButtonThemeData, mainButtons } from './main_buttons.ts'
import type { SliderThemeData, TextStyle } from './theme_specs.ts'

/*
 * The newer theme layer: fixed looks for a light and a dark screen, side by side with the themes that give styles by
 * identifier. Both are in force at once, and a view may take from either.
 */

export type Brightness = 'light' | 'dark'

/** Lists of three belong together by position: a panel's colour scheme picks the same place in each. */
export interface MainColorThemeData {
  brightness: Brightness
  /** From the start to the end. */
  oneBoxBackgroundGradients: readonly (readonly [Color, Color])[]
  oneBoxBackgroundColors: readonly Color[]
  oneBoxImageFilterColors: readonly Color[]
  oneBoxPlaceholderImageColors: readonly (readonly Color[])[]
  /** Laid over a panel. */
  oneBoxHoveredColor: Color
  oneBoxPressedColor: Color
  /** Of texts, icons and lines: those that matter most, all others, and those that only help. */
  ink: Color
  mutedInk: Color
  faintInk: Color
  /** What a person has chosen to see. */
  focusAccent: Color
  /** Where a person is, and what is playing; and what isn't there yet. */
  accent: Color
  accentFaint: Color
  /** Around surfaces without a fill. */
  outline: Color
  fieldOutline: Color
  closeIcon: Color
  hairline: Color
  shadow: Color
  dialogSurface: Color
  menuSurface: Color
  menuShadow: Color
}

const colorThemes: Record<Brightness, MainColorThemeData> = {
  light: {
    brightness: 'light',
    oneBoxBackgroundGradients: [
      ['#6666f0', '#e6e6f0'],
      ['#f26b5e', '#f9e6e3'],
      ['#999999', '#f2f2f2'],
    ],
    oneBoxBackgroundColors: ['#4040f0', '#f24537', '#444444'],
    oneBoxImageFilterColors: ['#afaff9', '#f9a59e', '#cfcfcf'],
    oneBoxPlaceholderImageColors: [
      ['#4040f040', '#4040f073', '#4040f0a6'],
      ['#f2453740', '#f2453773', '#f24237a6'],
      ['#44444440', '#44444473', '#444444a6'],
    ],
    oneBoxHoveredColor: '#0000000f',
    oneBoxPressedColor: '#00000066',
    ink: '#2c2c2e',
    mutedInk: '#727273',
    faintInk: '#2c2c2e99',
    focusAccent: '#7574f3',
    accent: '#7574f3',
    accentFaint: '#c8c7fa',
    outline: '#c6c7ca',
    fieldOutline: '#858585',
    closeIcon: '#c6c7ca',
    hairline: '#2c2c2e33',
    shadow: '#00000012',
    dialogSurface: '#ffffff',
    menuSurface: '#ffffff',
    menuShadow: '#2c2c2e7f',
  },
  dark: {
    brightness: 'dark',
    oneBoxBackgroundGradients: [
      ['#2c2c9b', '#161b22'],
      ['#cb3a2e', '#161b22'],
      ['#6b6b6b', '#161b22'],
    ],
    oneBoxBackgroundColors: ['#4f5e9e', '#c9544b', '#3c3c3f'],
    oneBoxImageFilterColors: ['#888bd6', '#ff6a60', '#ababac'],
    oneBoxPlaceholderImageColors: [
      ['#4040f040', '#4040f073', '#4040f0a6'],
      ['#f2453740', '#f2453773', '#f24237a6'],
      ['#85858540', '#85858573', '#858585a6'],
    ],
    oneBoxHoveredColor: '#ffffff1c',
    oneBoxPressedColor: '#ffffff99',
    ink: '#ffffff',
    mutedInk: '#c0c0c0',
    faintInk: '#ffffff99',
    focusAccent: '#898ceb',
    accent: '#6b6ed9',
    accentFaint: '#393a6e',
    outline: '#4d4e51',
    fieldOutline: '#ffffff',
    closeIcon: '#a0a2aa',
    hairline: '#ffffff33',
    shadow: '#00000040',
    dialogSurface: '#242424',
    menuSurface: '#0e131c',
    menuShadow: '#ffffff19',
  },
}

const lato = (fontSize: number, fontWeight: Style['fontWeight'], lines: number): TextStyle => ({
  fontFamily: 'Lato',
  fontSize,
  fontWeight,
  lineHeight: fontSize * lines,
})

/** Without a colour of their own they take that of what is around them. */
const commonTexts = {
  buttonTextStyle: lato(15, 400, 1.2),
  dspSettingsLargeTextStyle: lato(22, 400, 1.3),
  dspSettingsMenuOptionTextStyle: lato(22, 400, 1),
  dspSettingsChoiceButtonTextStyle: { fontFamily: 'Lato', fontSize: 18, letterSpacing: 0.72 },
  dspSettingsSliderUnitTextStyle: { fontFamily: 'Grifo S', fontSize: 24, fontWeight: 500, lineHeight: 27 },
  dspSettingsSliderValueTextStyle: { fontFamily: 'Grifo M', fontSize: 48, fontWeight: 500, lineHeight: 48 },
} satisfies Record<string, TextStyle>

function textTheme(brightness: Brightness) {
  const { ink: color, mutedInk, faintInk } = colorThemes[brightness]
  const labelLines = brightness === 'light' ? 1.2 : 1
  return {
    ...commonTexts,
    brightness,
    toggleChipSelectedTextStyle: { ...commonTexts.buttonTextStyle, color: '#ffffff' },
    toggleChipUnselectedTextStyle: { ...commonTexts.buttonTextStyle, color },
    oneBoxThemePreHeaderText: { ...lato(12, 700, 1.2), color },
    oneBoxMainThemeTitleText: {
      fontFamily: 'Grifo M',
      fontSize: 40,
      fontWeight: 500,
      lineHeight: 40,
      color,
    },
    oneBoxSubTitleText: { ...lato(15, 700, 1.2), color },
    oneBoxActionLabelText: { ...lato(12, 400, labelLines), color },
    oneBoxAttributionLabelText: {
      fontFamily: 'Grifo S',
      fontSize: 15,
      fontWeight: 400,
      lineHeight: 15,
      color,
    },
    oneBoxTrackLabelText: { ...lato(12, 400, labelLines), color },
    fieldText: { ...lato(15, 400, 1.2), color },
    fieldHintText: { ...lato(15, 400, 1.2), color: mutedInk },
    focusSectionTitleText: { ...lato(17, 700, 1.2), color },
    focusMenuHeaderText: { ...lato(12, 400, 1), color: faintInk },
    focusMenuText: lato(15, 400, 1.2),
    focusMenuSelectedText: lato(15, 600, 1.2),
    focusBadgeText: lato(10, 600, 1.2),
    letterBadgeText: lato(12, 400, 1),
  } satisfies Record<string, TextStyle | Brightness>
}
export type MainTextThemeData = ReturnType<typeof textTheme>

/** What holds for all of the application, below any theme. */
export interface ToolkitThemeData {
  brightness: Brightness
  /** Of texts and icons without one of their own. */
  ink: Color
  /** Of sliders without a style of their own. */
  sliderTheme: SliderThemeData
  /** How pages come and go that have no way of their own. */
  pageTransition: Transition
}

function toolkitTheme(brightness: Brightness): ToolkitThemeData {
  const [active, inactive] = brightness === 'light' ? ['#2c2c2e', '#e5eaf3'] : ['#ffffff', '#454545']
  return {
    brightness,
    ink: brightness === 'light' ? '#000000de' : '#ffffff',
    sliderTheme: {
      activeTrackColor: active,
      inactiveTrackColor: inactive,
      thumbColor: active,
      overlayRadius: 24,
      thumbRadius: 12,
      thumbElevation: 4,
      pressedThumbElevation: 6,
      trackHeight: 4,
    },
    pageTransition: {
      away: { opacity: 0, scale: 0.9 },
      duration: 300,
      leaveDuration: 200,
      curve: [0.2, 0, 0, 1],
      leaveCurve: easeOut,
    },
  }
}

export abstract class MainThemeData {
  readonly toolkitThemeData: ToolkitThemeData
  readonly textTheme: MainTextThemeData
  readonly colorTheme: MainColorThemeData
  readonly buttonTheme: MainButtonThemeData

  constructor(brightness: Brightness) {
    this.toolkitThemeData = toolkitTheme(brightness)
    this.textTheme = textTheme(brightness)
    this.colorTheme = colorThemes[brightness]
    this.buttonTheme = mainButtons(brightness, this.textTheme)
  }
}

export class LightThemeData extends MainThemeData {
  constructor() {
    super('light')
  }
}

export class DarkThemeData extends MainThemeData {
  constructor() {
    super('dark')
  }
}
