/*
 * Builds the specs of text, icon and menu buttons from compact rows of identifier, look, height
 * and text style. A look names theme colours, singly or per state; these are looked up while the
 * spec is built, which leaves functions from a button's states to a colour or an outline. Text and
 * icon buttons both end in `spec`, which adds text style, padding and minimum size. They differ in
 * their foregrounds: text buttons ask for the alternate foreground map, icon buttons don't. The
 * family of pop-up menu buttons reuses a spec from `buttons`.
 */
import type { Color } from '#toolkit/views/style.ts'
import { alternateForeground, colorIds } from '../colors.ts'
import { always, byState, type StateProperty } from '../state_property.ts'
import { type StyleSources, styleFamily } from '../style_family.ts'
import type { ButtonThemeSpec, EmptyThemeSpec, Outline } from '../theme_specs.ts'
import { type TextName, textNamed } from './texts.ts'

type ColorName = keyof typeof colorIds
/** One for all states, or: pressed, disabled, hovered, else. */
type StateColors = ColorName | readonly [ColorName, ColorName, ColorName, ColorName]

/**
 * The places follow `StateColors`: pressed first, the resting colour last. `stateColor` reads them
 * by position, so swapping two names would change the states without a type error.
 */
const accent: StateColors = ['accentPressed', 'accentDisabled', 'accentHovered', 'accent']
const tint: StateColors = ['tintPressed', 'tintDisabled', 'tintHovered', 'tint']
/**
 * Pressed text keeps the resting white here; the colour named `whitePressed` stands in the third
 * place and so serves for hovering.
 */
const whiteText: StateColors = ['white', 'whiteDisabled', 'whitePressed', 'white']

/**
 * Gives undefined for a colour that the theme lacks. Passing the look-up in lets the same helpers
 * work with the normal colours and with the alternate ones.
 */
type LookUp = (name: ColorName) => Color | undefined

/**
 * The colours are looked up here, once, and the returned function only chooses among them. A
 * single name gives the same colour in all states. Undefined is passed on, because the callers
 * treat it differently: `colorOf` puts a grey in its place, while `ring` leaves out the line.
 */
function stateColor(colors: StateColors, lookUp: LookUp): StateProperty<Color | undefined> {
  if (typeof colors === 'string') return always(lookUp(colors))
  const [pressed, disabled, hovered, otherwise] = colors.map(name => lookUp(name))
  return byState<Color | undefined>({ disabled, pressed, hovered }, otherwise)
}

/**
 * The grey is put in after the state has been chosen, so one missing colour affects only the
 * states that use it. A fill or a text thus has some colour in every theme.
 */
function colorOf(colors: StateColors, lookUp: LookUp): StateProperty<Color> {
  const color = stateColor(colors, lookUp)
  return states => color(states) ?? '#3f3f3f'
}

/** A line of the state's colour along the inside of a round edge. */
function ring(
  borderWidth: number,
  borderRadius: number,
  colors: StateColors,
  lookUp: LookUp,
): StateProperty<Outline> {
  // Uses `stateColor` and not `colorOf`, because a missing colour should leave no line at all.
  // With the grey fallback, a theme without the colour would show a grey ring.
  const color = stateColor(colors, lookUp)
  return states => {
    // Without a colour, the width goes too and only the round corners remain. The value
    // 'transparent' counts as a colour here, since it is a string that isn't empty, so a line of
    // that colour keeps its width.
    const borderColor = color(states)
    return borderColor ? { borderRadius, borderWidth, borderColor } : { borderRadius }
  }
}

/** More than any button's half height. */
const round = 999

/**
 * Rows may be short, and the undefined they then pass for `start` or `end` sets off the defaults
 * just as a left-out argument would. A row with 24 alone gets 24 on both sides, one with 24 and 22
 * gets different sides, and one with neither gets no padding.
 */
function spec(
  {
    backgroundColor,
    foregroundColor,
    shape,
    height,
    text,
    start = 0,
    end = start,
  }: {
    backgroundColor: StateProperty<Color>
    foregroundColor: StateProperty<Color>
    /**
     * Depends on the state because a ring changes its colour with it. Shapes without a ring are
     * wrapped in `always`.
     */
    shape: StateProperty<Outline>
    height: number
    text: TextName
    start?: number
    end?: number
  },
  sources: StyleSources,
): ButtonThemeSpec {
  // Its text has the foreground's colour.
  const { color, ...textStyle } = textNamed(text, sources).style
  // The height is handed over twice, by itself and as the style's minimum height. There is no
  // padding above or below to add to it. A height of 0, as in the marginless rows, sets no
  // minimum.
  return {
    height,
    buttonStyle: {
      textStyle,
      backgroundColor,
      foregroundColor,
      shape,
      padding: { paddingStart: start, paddingTop: 0, paddingEnd: end, paddingBottom: 0 },
      minimumSize: { minWidth: 0, minHeight: height },
    },
  }
}

// — Buttons with a text —

const pill = (height: number): Outline => ({ borderRadius: Math.abs(height) / 2 })
/**
 * Rounds only the corners at the start, for the first of two buttons that together look like one
 * pill. A height of 48 gives them a radius of 24, the same as `pill` gives at that height.
 */
const leadingHalf = (height: number): Outline => ({
  borderTopStartRadius: height / 2,
  borderBottomStartRadius: height / 2,
})
/**
 * The counterpart of `leadingHalf`, with the same radius at the same height. Pairs must therefore
 * share a height if their outer ends are to match.
 */
const trailingHalf = (height: number): Outline => ({
  borderTopEndRadius: height / 2,
  borderBottomEndRadius: height / 2,
})

/**
 * Colours are given as names and not as values, so one look serves all themes. What depends on the
 * size of the button is left to the row.
 */
interface ButtonLook {
  background: StateColors
  foreground: StateColors
  /**
   * Gets the row's height, because the radii are derived from it. Looks without it take `pill`.
   */
  shape?: (height: number) => Outline
  /**
   * Takes the place of `shape` where it is given. Its radius is fixed and doesn't follow the
   * height: the outlined look's 48 is already twice the half height of its tallest button, which
   * is 48 high.
   */
  ring?: { width: number; radius: number; colors: StateColors }
}

/**
 * `satisfies` checks each look but keeps the exact keys, from which `ButtonRow` takes the names
 * that a row may use. A misspelt look in a row is therefore a type error.
 */
const buttonLooks = {
  primary: { background: accent, foreground: 'surface' },
  leadingHalf: { background: accent, foreground: 'surface', shape: leadingHalf },
  trailingHalf: { background: accent, foreground: 'surface', shape: trailingHalf },
  spinning: {
    background: accent,
    foreground: 'surface',
    ring: { width: 2.5, radius: round, colors: accent },
  },
  outlined: {
    background: 'surface',
    foreground: 'secondaryText',
    ring: { width: 2, radius: 48, colors: 'secondaryText' },
  },
  secondary: {
    background: tint,
    foreground: [
      'secondaryButtonText',
      'secondaryButtonDisabledText',
      'secondaryButtonHoveredText',
      'secondaryButtonText',
    ],
  },
  alert: {
    background: ['alertPressed', 'alertDisabled', 'alertHovered', 'alert'],
    foreground: ['alertButtonText', 'alertButtonDisabledText', 'alertButtonHoveredText', 'alertButtonText'],
  },
  whiteText: { background: 'transparent', foreground: whiteText },
  whiteOverlay: {
    background: ['whiteOverlayPressed', 'whiteOverlayDisabled', 'whiteOverlayHovered', 'whiteOverlay'],
    foreground: whiteText,
  },
  transparent: {
    background: 'transparent',
    foreground: ['secondaryText', 'tertiaryText', 'secondaryText', 'secondaryText'],
  },
  activatedToggle: {
    background: 'transparent',
    foreground: ['primaryText', 'separator', 'secondaryText', 'action'],
  },
  deactivatedToggle: {
    background: 'transparent',
    foreground: ['primaryText', 'separator', 'secondaryText', 'secondaryText'],
  },
  disabledToggle: { background: 'transparent', foreground: 'separator' },
  popUpMenu: { background: 'transparent', foreground: 'secondaryText' },
} as const satisfies Record<string, ButtonLook>

/**
 * Both paddings may be left out, but the end can't be given without the start, as the places are
 * read in order.
 */
type ButtonRow = readonly [
  id: string,
  look: keyof typeof buttonLooks,
  height: number,
  text: TextName,
  paddingStart?: number,
  paddingEnd?: number,
]

/**
 * The keys are what code names a style by, as with `primaryPopUpMenu` further down; the first
 * entry of each row is its identifier. Several rows may share a look and differ only in height,
 * text and padding.
 */
export const buttons = styleFamily(
  {
    primaryLarge: ['41721f09-250c-419e-b4b6-9028c74b3242', 'primary', 48, 'primaryButton', 24],
    primaryStandard: ['363a3e77-7451-4a17-b918-2c0aeacc48a7', 'primary', 40, 'primaryButton', 24],
    primarySmall: ['f8927076-5c3f-4bae-af30-48b11404ebf2', 'primary', 32, 'primaryButtonSmall', 16],
    transparentOutlinedLarge: ['ea46b21c-062c-4287-8d5f-6d6582d64e2d', 'outlined', 48, 'primaryButton', 24],
    transparentOutlinedStandard: [
      '3a3a2c7f-e11d-499f-a7aa-aec6cc4c1a18',
      'outlined',
      40,
      'primaryButton',
      24,
    ],
    transparentOutlinedSmall: [
      'e09deC1b-1381-4018-91cb-a14a19709dd2',
      'outlined',
      32,
      'primaryButtonSmall',
      16,
    ],
    secondaryLarge: ['fd5f145d-393b-4667-afa5-2aed57af2321', 'secondary', 48, 'secondaryButton', 24],
    secondaryStandard: ['fb896f1f-b669-43bd-bbd9-d1635bad1574', 'secondary', 40, 'secondaryButton', 24],
    secondarySmall: ['f0bc830e-3606-40c2-8eb2-b40b706e2a16', 'secondary', 32, 'secondaryButtonSmall', 16],
    alertStandard: ['56677896-b289-44f3-a161-76c5f04766fa ', 'alert', 40, 'alertButton', 24],
    alertSmall: ['ced1880a-1a80-4621-8957-f31048cc6244', 'alert', 32, 'alertButtonSmall', 16],
    leadingPrimaryLarge: ['9612be1c-2d71-4b76-be39-d7b9a138c3ec', 'leadingHalf', 48, 'primaryButton', 24, 22],
    trailingPrimaryLarge: ['a0bd9f14-2723-42ee-8584-229dec9bf018', 'trailingHalf', 48, 'primaryButton'],
    leadingPrimaryStandard: [
      '554b03b4-8be3-4ea7-ad27-408fe483c2ca',
      'leadingHalf',
      40,
      'primaryButton',
      24,
      22,
    ],
    trailingPrimaryStandard: ['7ef6c004-7e74-46a4-9bdf-e8f92d1447ce', 'trailingHalf', 40, 'primaryButton'],
    leadingPrimarySmall: [
      '1ffb7852-7b06-4f40-a5fa-cf91dd92e350',
      'leadingHalf',
      32,
      'primaryButtonSmall',
      24,
      22,
    ],
    trailingPrimarySmall: ['ee921ce1-0f9d-4750-9322-d076b70198ea', 'trailingHalf', 32, 'primaryButtonSmall'],
    actionWaitLarge: ['38a0d04d-1fc1-4f2a-8821-ec866601e9c1', 'primary', 48, 'primaryButton', 24],
    actionWaitStandard: ['d9230752-385f-4b60-9858-c3ffe12c6a04', 'primary', 40, 'primaryButton', 24],
    actionWaitSmall: ['7c6b4245-4583-4ab9-9ed5-47db1e458e38', 'primary', 32, 'primaryButtonSmall', 16],
    actionWaitSpinStateLarge: ['6c203485-dc9d-4b12-940a-0c56dd6c3877', 'spinning', 48, 'primaryButton'],
    actionWaitSpinStateStandard: ['bb0ba7aa-d4e6-49ff-9ef7-2253dcbfaa95', 'spinning', 40, 'primaryButton'],
    actionWaitSpinStateSmall: ['74a2aed7-177c-4b40-a184-1dbbdf325bff', 'spinning', 32, 'primaryButtonSmall'],
    whiteTextLarge: ['a3e34ddc-80bd-4bf3-a49b-2c0c3cea5ba8', 'whiteText', 48, 'primaryButton'],
    whiteTextStandard: ['0b337230-ec7c-4a00-8d7d-adc24a563521', 'whiteText', 40, 'primaryButton'],
    whiteTextSmall: ['eec594ca-f22c-4984-b115-fcb13e254731', 'whiteText', 32, 'primaryButtonSmall'],
    whiteTextBoldLarge: ['76602fa9-b9ec-485f-996e-a8471bd305cd', 'whiteText', 48, 'body2Bold'],
    whiteTextBoldStandard: ['94d585aa-7b65-4560-9de2-7a8399bedc79', 'whiteText', 40, 'body2Bold'],
    whiteTextBoldSmall: ['fc13da02-581e-404c-8475-a8de4788c53e', 'whiteText', 32, 'body3Bold'],
    whiteOverlayLarge: ['fc348993-09a0-4870-872d-a920bbd7b28d', 'whiteOverlay', 48, 'primaryButton', 24],
    whiteOverlayStandard: ['15a8aea7-45eb-4788-b659-139428c0f308', 'whiteOverlay', 48, 'primaryButton', 24],
    whiteOverlaySmall: ['f695f067-fe9f-4290-8be2-7df2586957ce', 'whiteOverlay', 48, 'primaryButtonSmall', 16],
    transparentLarge: ['2260d635-7077-4395-a1cf-6bf6ab941374', 'transparent', 48, 'primaryButton'],
    transparentStandard: ['64b3a8f2-713a-40d6-8198-70409a3c9e52', 'transparent', 40, 'primaryButton'],
    transparentSmall: ['97044b38-5bf7-46e8-b964-33121463c88c', 'transparent', 32, 'primaryButtonSmall'],
    transparentActivatedToggleLarge: [
      'e13bf26c-9dc9-4490-955b-3531d803dc42',
      'activatedToggle',
      48,
      'activatedTransparentButton',
      24,
    ],
    transparentDeactivatedToggleLarge: [
      '7343b379-1ad6-44d1-bc4d-1338c15c96fa',
      'deactivatedToggle',
      48,
      'primaryButton',
      24,
    ],
    transparentDisabledDeactivatedToggleLarge: [
      '27c254ce-5ea8-4331-b674-df244a9bb53e',
      'disabledToggle',
      48,
      'primaryButton',
      24,
    ],
    transparentActivatedToggleStandard: [
      '2933714b-0eb1-40c0-8772-06c4bbecd7d2',
      'activatedToggle',
      40,
      'activatedTransparentButton',
      24,
    ],
    transparentDeactivatedToggleStandard: [
      '399f069b-c246-4aa0-91e4-e5f059dba31e',
      'deactivatedToggle',
      40,
      'primaryButton',
      24,
    ],
    transparentDisabledDeactivatedToggleStandard: [
      '79fc726a-356d-42b5-a0d5-523ee626d5e3',
      'disabledToggle',
      40,
      'primaryButton',
      24,
    ],
    transparentActivatedToggleSmall: [
      '89fb2b87-2d35-44da-8688-2bc3ce3a813c',
      'activatedToggle',
      32,
      'activatedTransparentButton',
      16,
    ],
    transparentDeactivatedToggleSmall: [
      'c24c8a5b-e87c-43b0-b69c-05c8c54c0fa2',
      'deactivatedToggle',
      32,
      'primaryButtonSmall',
      16,
    ],
    transparentDisabledDeactivatedToggleSmall: [
      '576ae616-4350-4ab6-8ac7-23726b8a548f',
      'disabledToggle',
      32,
      'primaryButtonSmall',
      16,
    ],
    transparentActivatedToggleMarginless: [
      'a2b4b078-b35c-46dd-9b8e-6403c0dbbee6',
      'activatedToggle',
      0,
      'activatedTransparentButton',
    ],
    transparentDeactivatedToggleMarginless: [
      '0d325585-1ea1-455e-a496-b8271858c1a2',
      'deactivatedToggle',
      0,
      'primaryButton',
    ],
    transparentDisabledDeactivatedToggleMarginless: [
      '51e3cb90-2771-4d80-ad1f-d0c5534d4dd4',
      'disabledToggle',
      0,
      'primaryButton',
    ],
    primaryPopUpMenu: ['5c02473a-1c01-4628-8b27-239a065c635c', 'popUpMenu', 18, 'popUpButton'],
  },
  ([, name, height, text, start, end]: ButtonRow, sources): ButtonThemeSpec => {
    // The type annotation is needed: it widens the exact type of the chosen look to `ButtonLook`,
    // so that `shape` and `ring` can be read from looks that don't have them. The look's ring is
    // renamed so that it doesn't hide the function `ring`.
    const { background, foreground, shape = pill, ring: line }: ButtonLook = buttonLooks[name]
    const { themeColorsMap } = sources
    // Fills and rings take the normal colours, even where a text would get another colour for the
    // same identifier.
    const lookUp: LookUp = name => themeColorsMap.get(colorIds[name])
    // Foregrounds go through the alternate map. The primary look writes its text in `surface`,
    // which in the dark theme is '#181818' as a fill but '#ffffff' here. Read with `lookUp`, the
    // text would be dark on the accent colour.
    const lookUpForeground: LookUp = name =>
      themeColorsMap.colorWithAlternateMap(colorIds[name], alternateForeground)
    // A ring, where the look has one, settles the whole outline, and the height then has no say in
    // it. Otherwise the shape is worked out once from the height and is the same in all states.
    return spec(
      {
        backgroundColor: colorOf(background, lookUp),
        foregroundColor: colorOf(foreground, lookUpForeground),
        shape: line ? ring(line.width, line.radius, line.colors, lookUp) : always(shape(height)),
        height,
        text,
        start,
        end,
      },
      sources,
    )
  },
)

/**
 * One object shared by all compound styles, so it must not be changed by whoever receives it.
 */
const nothing: EmptyThemeSpec = {}

/**
 * These identifiers can be looked up like those of other styles, but their specs carry no values.
 * The builder therefore ignores both the row and the theme.
 */
export const compoundButtons = styleFamily(
  {
    primaryLarge: ['d4f25bb1-cedc-46e6-a1a9-72ee34e58544'],
    primaryStandard: ['e2fa5200-5feb-43ce-9b80-8809b7dae3fd'],
    primarySmall: ['2d04c0f6-8f9c-4776-80f5-6ae2fc786b93'],
  },
  (_: readonly [id: string]) => nothing,
)

/**
 * Hands on the spec that the `primaryPopUpMenu` row of `buttons` yields, so a change to that row
 * shows here too. The `!` holds only as long as 'button' leads to the styles of that family and
 * the row stays in it.
 */
export const popUpMenuButtons = styleFamily(
  { primary: ['a8c7ca5b-e657-4143-9e93-3e14ce1ace92'] },
  (_: readonly [id: string], sources): ButtonThemeSpec =>
    sources.stylesOf('button').get(buttons.ids.primaryPopUpMenu)!,
)

// — Round buttons with an icon, a letter or a short word —

interface IconButtonLook {
  /**
   * Unlike text buttons, these fall back to no default shape: each look has a border, drawn as a
   * ring.
   */
  background: StateColors
  foreground: StateColors
  /**
   * Often the same as the background, which lets the ring merge with the fill. If the theme lacks
   * the colour, the ring is left out.
   */
  border: StateColors
}

/**
 * Differs from `accent` only in its last place: at rest these buttons have the colour `action`.
 */
const primaryBackground: StateColors = ['accentPressed', 'accentDisabled', 'accentHovered', 'action']
/**
 * At rest the fill is plain `white`; the three greys show only when the button is pressed,
 * disabled or hovered.
 */
const greyBackground: StateColors = ['greyButtonPressed', 'greyButtonDisabled', 'greyButtonHovered', 'white']
/**
 * Used for the fill and for the ring of the same look, so both change together with the state.
 */
const volumeBackground: StateColors = [
  'primaryText',
  'raisedSurface',
  'complementLinkPressed',
  'secondaryText',
]

/** Nothing but lines of these colours. */
const lines = (colors: StateColors): IconButtonLook => ({
  background: 'transparent',
  foreground: colors,
  border: colors,
})

/**
 * The keys are the names that rows of `iconButtons` may use. All the entries are required, so the
 * builder needs no defaults for them.
 */
const iconButtonLooks = {
  primary: {
    background: primaryBackground,
    foreground: ['iconButtonIcon', 'iconButtonDisabledIcon', 'iconButtonIcon', 'iconButtonIcon'],
    border: primaryBackground,
  },
  secondary: {
    background: tint,
    foreground: ['primaryText', 'secondaryButtonDisabledText', 'primaryText', 'primaryText'],
    border: ['tintPressed', 'tintDisabled', 'tintHovered', 'transparent'],
  },
  // They are light in all themes, so their icons are dark in all.
  greyOneBox: { background: greyBackground, foreground: 'textOnWhite', border: greyBackground },
  outlined: lines(['secondaryText', 'separator', 'primaryText', 'secondaryText']),
  activatedToggle: {
    background: accent,
    foreground: ['objectIcon', 'accentDisabled', 'objectIcon', 'white'],
    border: accent,
  },
  deactivatedToggle: lines(['secondaryText', 'separator', 'toggleIconHovered', 'secondaryText']),
  disabledToggle: lines([
    'toggleIconDisabled',
    'flatSliderInactiveTrack',
    'toggleIconDisabled',
    'toggleIconDisabled',
  ]),
  lightDeactivatedToggle: lines(['primaryMenuText', 'separator', 'toggleIconHovered', 'primaryMenuText']),
  lightDisabledToggle: lines('lightToggleIconDisabled'),
  volumeTrailing: { background: volumeBackground, foreground: 'surface', border: volumeBackground },
} satisfies Record<string, IconButtonLook>

/**
 * The text style matters only for buttons that show a letter or a word. Rows that leave it out get
 * 'primaryButtonSmall', because `spec` needs some text style.
 */
type IconButtonRow = readonly [
  id: string,
  look: keyof typeof iconButtonLooks,
  height: number,
  text?: TextName,
]

/**
 * There are no paddings in these rows, as the content is centred on a round face and not set in
 * from its ends. The height is the only size that a row gives.
 */
export const iconButtons = styleFamily(
  {
    primarySingleLetterExtraLarge: ['fc462a19-ce4a-4b99-9287-e043d6a29ed7', 'primary', 56, 'scrollLetter'],
    primaryWordTextExtraLarge: ['6cddf93b-066d-4a33-814b-65f8c447b50c', 'primary', 56, 'scrollWord'],
    primaryLarge: ['61ff7524-a1db-4a66-86df-d657c8528fe2', 'primary', 48],
    primaryStandard: ['0b261415-8818-4b92-aaec-5707d67c501f', 'primary', 40],
    primarySmall: ['5a5acea1-9775-4708-8afe-a5ca91b416bd', 'primary', 32],
    primaryTiny: ['0cb4a994-b8b6-46d3-b4cf-d559c8d18b82', 'primary', 17],
    secondaryStandard: ['12cde15e-0e3b-4bb9-b15f-02df48dc2d1c', 'secondary', 40],
    secondarySmall: ['94a2115d-30ca-4ac9-8782-2abd657620b3', 'secondary', 32],
    secondaryTiny: ['d81bd140-a713-4bce-a79d-dc6e0cce10e9', 'secondary', 17],
    greyOneBoxLarge: ['092199a3-03f6-4e2e-840f-9c67db5d432b', 'greyOneBox', 48],
    greyOneBoxStandard: ['baf3608e-fadc-49db-893e-166fda720cf6', 'greyOneBox', 40],
    greyOneBoxSmall: ['5a52a6fe-17a2-453d-b0fc-7215497b8b83', 'greyOneBox', 32],
    greyOneBoxTiny: ['ded0f0e8-09f5-4861-91fa-b7a2e20db57c', 'greyOneBox', 17],
    outlinedStandard: ['063f6097-4521-4c35-9dc4-89f86a55a0ac', 'outlined', 40],
    outlinedLarge: ['42f2142c-e047-4d8d-a11b-b0fd4fb7fe03', 'outlined', 48],
    outlinedSmall: ['a5c05b60-1082-42a2-a05d-0b5c7009886f', 'outlined', 32],
    primaryActivatedToggleLarge: ['f47ea5b6-f32a-40cf-8e8f-dad1258bdd83', 'activatedToggle', 48],
    primaryDeactivatedToggleLarge: ['989461ca-f90e-4ea0-b9e4-27bc7e0dc107', 'deactivatedToggle', 48],
    primaryDisabledDeactivatedToggleLarge: ['779c95c4-e841-4410-8335-10fb6d8327b8', 'disabledToggle', 48],
    primaryActivatedToggleStandard: ['c4ebb20a-e07c-4a7f-8e91-e2cfd7d2117b', 'activatedToggle', 40],
    primaryDeactivatedToggleStandard: ['bdc2ee7e-2c26-471b-a670-b87c463286c9', 'deactivatedToggle', 40],
    primaryActivatedToggleSmall: ['36b81017-f063-4ac4-8c5e-9b8432417226', 'activatedToggle', 32],
    primaryDeactivatedToggleSmall: ['0938369a-783a-4f1a-b7f5-18ba2da944c7', 'deactivatedToggle', 32],
    primaryDisabledDeactivatedToggleStandard: ['9a358a4c-0057-4dde-be4a-0951198a6272', 'disabledToggle', 40],
    primaryDisabledDeactivatedToggleSmall: ['870ede4b-4e51-4610-9d83-b3acfb876f27', 'disabledToggle', 32],
    primaryLightActivatedToggleLarge: ['f39a23cd-57a6-4d3c-8013-e4f48e61b7e7', 'activatedToggle', 48],
    primaryLightDeactivatedToggleLarge: [
      '341ca379-bb59-4fb4-b357-9f26d8f3b603',
      'lightDeactivatedToggle',
      48,
    ],
    primaryLightDisabledDeactivatedToggleLarge: [
      '1a0a194e-f8aa-4094-9492-37837fdb22af',
      'lightDisabledToggle',
      48,
    ],
    primaryLightActivatedToggleStandard: ['63b4732a-2a0f-4bfb-b6e1-795741e647f4', 'activatedToggle', 40],
    primaryLightDeactivatedToggleStandard: [
      '3ccfb726-3512-46fc-ae53-671692c68382',
      'lightDeactivatedToggle',
      40,
    ],
    primaryLightActivatedToggleSmall: ['8efe8b72-72a3-432b-a7aa-c43192048306', 'activatedToggle', 32],
    primaryLightDeactivatedToggleSmall: [
      '4805a60e-324d-493d-90c7-2a29b5511795',
      'lightDeactivatedToggle',
      32,
    ],
    primaryLightDisabledDeactivatedToggleStandard: [
      '8ae9bf8a-c8d5-43fb-968e-bb101b0efe11',
      'lightDisabledToggle',
      40,
    ],
    primaryLightDisabledDeactivatedToggleSmall: [
      '5a325905-dfd8-447b-a393-5dc879365152',
      'lightDisabledToggle',
      32,
    ],
    volumeTrailingStandard: ['7f8ba7ee-2c19-4f41-a508-92d62aee0313 ', 'volumeTrailing', 24],
  },
  ([, name, height, text = 'primaryButtonSmall']: IconButtonRow, sources): ButtonThemeSpec => {
    const { background, foreground, border } = iconButtonLooks[name]
    // Foregrounds use the normal colours too, without the alternate map. An icon in `surface`, as
    // in the volume look, thus stays '#181818' in the dark theme, where a text button would get
    // '#ffffff'.
    const lookUp: LookUp = name => sources.themeColorsMap.get(colorIds[name])
    // Leaving out `start` and `end` gives a padding of 0. The radius of 999 is far above half of
    // the greatest height, 56 / 2 = 28, so it needn't be worked out for each row.
    return spec(
      {
        backgroundColor: colorOf(background, lookUp),
        foregroundColor: colorOf(foreground, lookUp),
        shape: ring(2.5, round, border, lookUp),
        height,
        text,
      },
      sources,
    )
  },
)
