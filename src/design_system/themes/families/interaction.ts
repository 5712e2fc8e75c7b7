/*
 * Builds the specs for how things answer to being pressed, hovered or disabled, and for the moving
 * dashes shown while loading. Each family turns its rows into specs, mostly with colours from the
 * theme's store. Where `byState` is used, its second argument is the value at rest.
 */
import type { Color } from '#toolkit/views/style.ts'
import { withOpacity } from '../color_values.ts'
import { colorIds } from '../colors.ts'
import { byState } from '../state_property.ts'
import { styleFamily } from '../style_family.ts'
import type {
  CompositeLinkThemeSpec,
  InteractionHighlighterThemeSpec,
  InteractionScalerThemeSpec,
  InteractiveIconThemeSpec,
  MarchingDashLoadingIndicatorThemeSpec,
} from '../theme_specs.ts'

type Alone = readonly [id: string]

/**
 * The two numbers are the factors for pressed and hovered. A low scaler shrinks to 0.95 and grows
 * to 1.05; disabled and resting ones keep their size with 1.
 */
export const interactionScalers = styleFamily(
  {
    low: ['05890dc6-ffbf-4afe-8c17-f5d9cd5e0f45', 0.95, 1.05],
    standard: ['fced9cb4-7196-4612-a3e1-93c21f33ace9', 0.9, 1.1],
    high: ['5229f521-6a8b-451d-a502-d50eab87bd80', 0.8, 1.2],
  },
  ([, pressed, hovered]: readonly [id: string, number, number]): InteractionScalerThemeSpec => ({
    scaleFactor: byState({ disabled: 1, pressed, hovered }, 1),
  }),
)

export const interactionHighlighters = styleFamily(
  { standard: ['5b80a7a3-79b1-4ca7-8aa1-f9537953dc76'] },
  (_: Alone, { themeColorsMap }): InteractionHighlighterThemeSpec => {
    // Kept in a variable because the resting colour is derived from it.
    const pressed = themeColorsMap.get(colorIds.restingHighlight) ?? 'transparent'
    return {
      highlightColor: byState<Color>(
        {
          pressed,
          disabled: themeColorsMap.get(colorIds.accentDisabled) ?? 'transparent',
          hovered: themeColorsMap.get(colorIds.pressHighlight) ?? 'transparent',
        },
        withOpacity(pressed, 0),
      ),
    }
  },
)

/**
 * Only the resting colour has a fallback here; the other three are passed on as the theme gives
 * them.
 */
export const interactiveIcons = styleFamily(
  { standard: ['31649620-ce90-40fd-b376-5c4653a396e3'] },
  (_: Alone, { themeColorsMap }): InteractiveIconThemeSpec => ({
    iconColor: byState<Color>(
      {
        disabled: themeColorsMap.get(colorIds.secondaryFill),
        pressed: themeColorsMap.get(colorIds.primaryText),
        hovered: themeColorsMap.get(colorIds.interactiveIconHovered),
      },
      themeColorsMap.get(colorIds.secondaryText) ?? '#bfbfbf',
    ),
  }),
)

export const compositeLinks = styleFamily(
  { primary: ['e0fcad22-7067-4038-b7d4-b85a2772416d'] },
  (_: Alone, { themeColorsMap }): CompositeLinkThemeSpec => {
    // A theme without one of the accent colours shows plain blue for that state.
    const color = (id: string) => themeColorsMap.get(id) ?? '#0000ff'
    return {
      linkColor: byState(
        {
          disabled: color(colorIds.accentDisabled),
          pressed: color(colorIds.accentPressed),
          hovered: color(colorIds.accentHovered),
        },
        color(colorIds.accent),
      ),
    }
  },
)

/**
 * The two fractions and the height are plain numbers, so they are the same in all themes.
 */
type DashRow = readonly [
  id: string,
  height: number,
  gapWidthFraction: number,
  /** Identifiers of the theme's colours, or colours that are the same in all themes. */
  colors: readonly string[],
  width?: number,
]

/**
 * An entry that starts with '#' is used as it is; anything else is looked up as an identifier.
 * Without a width in the row, the spec's width is undefined, as for both headings.
 */
export const marchingDashLoadingIndicators = styleFamily(
  {
    shortInline: [
      '49e2ec2a-22ce-4a32-a6ba-1c7a9669a985',
      4,
      0.371,
      ['#000000', '#f44336', '#000000', '#0d47a1'],
      28,
    ],
    longHeading: ['43036b89-e0a7-4376-88cf-12c4f913d532', 2, 1, [colorIds.action]],
    errorHeading: ['da9650ea-046f-4c3e-94aa-4e1d54e14bb0', 2, 0, [colorIds.alert]],
  },
  (
    [, height, gapWidthFraction, colors, width]: DashRow,
    { themeColorsMap },
  ): MarchingDashLoadingIndicatorThemeSpec => ({
    height,
    dashWidthFraction: 1,
    gapWidthFraction,
    dashColors: colors.map(color => (color.startsWith('#') ? color : themeColorsMap.get(color))),
    width,
  }),
)
