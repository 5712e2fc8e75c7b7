/*
 * Builds the specs of labelled sliders from rows that name a colour look and give the gaps beside
 * the labels, plus thumb and track sizes where these depart from the defaults. The look supplies
 * colour identifiers, which are resolved through the theme's colour map when the spec is built. No
 * colour has a fallback, so one that the theme lacks stays undefined in the spec.
 */
import { colorIds } from '../colors.ts'
import { styleFamily } from '../style_family.ts'
import type { BasicSliderThemeSpec, EmptyThemeSpec } from '../theme_specs.ts'
import { textNamed } from './texts.ts'

/**
 * Also the base of magnitudeWarning, so a change here reaches that look as well, except for
 * inactiveTrackColor, which it replaces.
 */
const primary = {
  activeTrackColor: colorIds.action,
  inactiveTrackColor: colorIds.muted,
  disabledActiveTrackColor: colorIds.sliderDisabledTrack,
  disabledInactiveTrackColor: colorIds.muted,
  thumbColor: colorIds.sliderThumb,
  disabledThumbColor: colorIds.sliderDisabledThumb,
  pressedThumbElevation: 6,
}

/**
 * The keys are the names a row may use. The warning look keeps the disabled colours of primary, so
 * a disabled slider does not show the alert colour.
 */
const looks = {
  primary,
  /** The part after the thumb is red. */
  magnitudeWarning: { ...primary, inactiveTrackColor: colorIds.alert },
  flatMono: {
    activeTrackColor: colorIds.primaryText,
    inactiveTrackColor: colorIds.flatSliderInactiveTrack,
    disabledActiveTrackColor: colorIds.faintIcon,
    disabledInactiveTrackColor: colorIds.disabledOutline,
    thumbColor: colorIds.primaryText,
    disabledThumbColor: colorIds.flatSliderDisabledThumb,
    pressedThumbElevation: 0,
  },
} as const

/**
 * The optional sizes depend on position: a row that sets its own track height has to fill the
 * place of the thumb radius too.
 */
type SliderRow = readonly [
  id: string,
  look: keyof typeof looks,
  leadingLabelGap: number,
  trailingLabelGap: number,
  thumbRadius?: number,
  trackHeight?: number,
]

/**
 * Rows of four values get the defaults from the destructuring, a thumb radius of 8 and a track
 * height of 4; flatMonoLarge sets 14 and 6 instead.
 */
export const basicSliders = styleFamily(
  {
    primary: ['f4bdef59-a81b-46a1-b490-cfbb00092128', 'primary', 18, 18],
    flatMono: ['471b5049-65ac-4c4c-b013-f6d15213cbb5', 'flatMono', 18, 18],
    flatMonoLarge: ['5168f256-ef05-4c20-aaec-eb05749c0fa9', 'flatMono', 18, 18, 14, 6],
    primaryVolume: ['7a060dfc-1b52-402b-a800-9a744fa435fb', 'primary', 44, 24],
    primaryVolumeMagnitudeWarning: ['86e75ecf-a620-4150-85b3-bcdd6630d43b', 'magnitudeWarning', 44, 24],
  },
  (
    [, name, leadingLabelGap, trailingLabelGap, thumbRadius = 8, trackHeight = 4]: SliderRow,
    sources,
  ): BasicSliderThemeSpec => {
    const look = looks[name]
    const color = (id: string) => sources.themeColorsMap.get(id)
    // One spec object is used for both labels, so they cannot differ in style without a second
    // lookup.
    const label = textNamed('slider', sources)
    return {
      sliderThemeData: {
        activeTrackColor: color(look.activeTrackColor),
        inactiveTrackColor: color(look.inactiveTrackColor),
        disabledActiveTrackColor: color(look.disabledActiveTrackColor),
        disabledInactiveTrackColor: color(look.disabledInactiveTrackColor),
        thumbColor: color(look.thumbColor),
        disabledThumbColor: color(look.disabledThumbColor),
        overlayColor: color(colorIds.pressHighlight),
        overlayRadius: 24,
        thumbRadius,
        thumbElevation: 6,
        pressedThumbElevation: look.pressedThumbElevation,
        trackHeight,
      },
      leadingLabelTextStyle: label,
      trailingLabelTextStyle: label,
      leadingLabelGap,
      trailingLabelGap,
    }
  },
)

/**
 * The spec is empty and nothing is read from the theme.
 */
export const compositeVolumeSliders = styleFamily(
  { primary: ['a0fff341-5fa5-486a-b718-94edf38ba7ee'] },
  (_: readonly [id: string]): EmptyThemeSpec => ({}),
)
