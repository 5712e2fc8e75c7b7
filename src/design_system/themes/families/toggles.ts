/*
 * Turns the theme's colours into specs for checkboxes, radio buttons and switches. Colours are
 * found in two ways: a plain lookup for fills, tracks and labels, and one that also passes
 * alternateForeground for the check marks and thumbs that lie on them. A switch row names a set of
 * colour identifiers that is read by position. A custom switch resolves no colours itself: it
 * fetches a finished switch spec by identifier and adds corner shapes to it.
 */
import type { Color } from '#toolkit/views/style.ts'
import { alternateForeground, colorIds } from '../colors.ts'
import { type StyleSources, styleFamily } from '../style_family.ts'
import type {
  CheckboxButtonThemeSpec,
  CustomSwitchButtonThemeSpec,
  EmptyThemeSpec,
  Insets,
  SwitchButtonThemeSpec,
} from '../theme_specs.ts'
import { textNamed } from './texts.ts'

/**
 * Undefined means that no colour was found; the specs here pass it on without a fallback.
 */
type LookUp = (id: string) => Color | undefined

/** The theme's colours, and those for what stands on a coloured fill. */
function lookUps({ themeColorsMap }: StyleSources): { color: LookUp; onFill: LookUp } {
  return {
    color: id => themeColorsMap.get(id),
    // Looking up a thumb or check mark with color instead would leave the alternate foreground
    // colours out of account.
    onFill: id => themeColorsMap.colorWithAlternateMap(id, alternateForeground),
  }
}

/**
 * The hovered fill is the same action colour as the selected one, so under the pointer an
 * unselected box has the fill of a selected box, and the check mark is what tells them apart.
 */
export const checkboxButtons = styleFamily(
  { primary: ['75af2acb-a7e1-4084-8439-b0a48096b611'] },
  (_: readonly [id: string], sources): CheckboxButtonThemeSpec => {
    const { color, onFill } = lookUps(sources)
    // One colour serves the selected, disabled and hovered overlays.
    const overlay = color(colorIds.pressHighlight)
    return {
      checkColor: onFill(colorIds.surface),
      activeColor: onFill(colorIds.action),
      disabledCheckColor: onFill(colorIds.separator),
      selectedFillColor: color(colorIds.action),
      hoveredFillColor: color(colorIds.action),
      fillColor: color(colorIds.muted),
      disabledSelectedFillColor: color(colorIds.accentDisabled),
      disabledFillColor: color(colorIds.separator),
      selectedOverlayColor: overlay,
      disabledOverlayColor: overlay,
      hoveredOverlayColor: overlay,
      labelColor: color(colorIds.primaryText),
      disabledLabelColor: color(colorIds.separator),
      labelSpacing: 8,
      labelTextThemeSpec: textNamed('body2', sources),
    }
  },
)

/**
 * No colours or measures are taken from the theme; the spec is empty.
 */
export const radioButtons = styleFamily(
  { primary: ['5d4a68d1-b26d-4a8c-a13d-a925fd292e29'] },
  (_: readonly [id: string]): EmptyThemeSpec => ({}),
)

const allSides = (padding: number): Insets => ({
  paddingStart: padding,
  paddingTop: padding,
  paddingEnd: padding,
  paddingBottom: padding,
})

/** Colour identifiers, in the order of: on, hovered, off, disabled; a disabled track has one for on and one for off. */
const switchColors = {
  primary: {
    thumb: [colorIds.surface, colorIds.surface, colorIds.surface],
    track: [colorIds.accent, colorIds.accent, colorIds.muted, colorIds.accentDisabled, colorIds.separator],
  },
  alert: {
    thumb: [colorIds.surface, colorIds.surface, colorIds.surface],
    track: [colorIds.alert, colorIds.alert, colorIds.muted, colorIds.alertDisabled, colorIds.separator],
  },
  // The track stays as it is: the thumb alone tells on from off.
  square: {
    thumb: [colorIds.action, colorIds.accentHovered, colorIds.squareSwitchOff],
    track: [
      colorIds.squareSwitchTrack,
      colorIds.tertiaryText,
      colorIds.squareSwitchTrack,
      colorIds.squareSwitchDisabledTrack,
      colorIds.squareSwitchDisabledTrack,
    ],
  },
} as const

/**
 * The last entry is for switches with fixed measures. Its toggle value is used for both width and
 * height, and inset for the padding on all four sides.
 */
type SwitchRow = readonly [
  id: string,
  colors: keyof typeof switchColors,
  height: number,
  square?: { width: number; toggle: number; inset: number },
]

/**
 * The measures of the square switches depend on each other: the toggle and its two insets fill the
 * height, 30 + 2 × 5 = 40 and 24 + 2 × 4 = 32, and the width is twice the height. Changing one
 * number alone would leave the toggle off centre or too large.
 */
export const switchButtons = styleFamily(
  {
    primary: ['1c149dcc-c2d5-4b6c-9d5e-6d211dcc2ed4', 'primary', 28],
    primaryLarge: ['dc2c50f9-ff5d-40ff-ac20-5db72fad066f', 'primary', 58],
    alert: ['7e8bd87e-298b-422c-8112-f92c0dead126', 'alert', 28],
    square: ['e2d8c2e3-b902-46af-aa28-8479a84db202', 'square', 40, { width: 80, toggle: 30, inset: 5 }],
    squareSmall: ['db5335ce-9b7d-4196-9748-0213057cfea6', 'square', 32, { width: 64, toggle: 24, inset: 4 }],
  },
  ([, colors, height, square]: SwitchRow, sources): SwitchButtonThemeSpec => {
    const { color, onFill } = lookUps(sources)
    const { thumb, track } = switchColors[colors]
    const overlay = color(colorIds.pressHighlight)
    // The disabled thumb is surface in each colour set, which is why thumb lists three colours and
    // track five. For rows without square measures the spread adds nothing, so width, edge insets
    // and toggle sizes are absent from their specs.
    return {
      thumbColor: onFill(thumb[0]),
      hoveredThumbColor: onFill(thumb[1]),
      inactiveThumbColor: onFill(thumb[2]),
      disabledThumbColor: onFill(colorIds.surface),
      activeTrackColor: color(track[0]),
      hoveredTrackColor: color(track[1]),
      inactiveTrackColor: color(track[2]),
      disabledActiveTrackColor: color(track[3]),
      disabledInactiveTrackColor: color(track[4]),
      overlayColor: overlay,
      hoveredOverlayColor: overlay,
      disabledOverlayColor: overlay,
      height,
      ...(square && {
        edgeInsets: allSides(square.inset),
        width: square.width,
        toggleWidth: square.toggle,
        toggleHeight: square.toggle,
      }),
    }
  },
)

/**
 * The second entry is a key of switchButtons, so renaming a switch there fails to compile here
 * until the row follows.
 */
type CustomSwitchRow = readonly [id: string, colors: keyof typeof switchButtons.ids, toggleRadius: number]

/**
 * The row squareSmall, for example, takes the identifier of switchButtons.squareSmall and so gets
 * the spec that is 32 high, then adds a toggle radius of 3. There is no ! on this lookup, so
 * switchSpec may be undefined when the sources lack the switch.
 */
export const customSwitchButtons = styleFamily(
  {
    square: ['6d141464-1338-4775-88a6-b87536260b1b', 'square', 4],
    squareSmall: ['da2f088c-b989-4e59-8eb9-e772b6d83570', 'squareSmall', 3],
  },
  ([, name, toggleRadius]: CustomSwitchRow, sources): CustomSwitchButtonThemeSpec => ({
    switchSpec: sources.stylesOf('switchButton').get(switchButtons.ids[name]),
    trackShape: { borderRadius: 8 },
    toggleShape: { borderRadius: toggleRadius },
  }),
)
