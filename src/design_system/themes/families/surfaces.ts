/*
 * Describes what content rests on or is divided by: containers, tiles, cards and separators, as
 * rows of measures and colour identifiers that are resolved against the theme. Some specs contain
 * others: an attribution card may hold a container and a titled separator holds the light
 * separator, both fetched through sources.stylesOf with the identifier from the other family. The
 * insets helper is shared with the menu families, so its argument order and defaults matter
 * outside these styles too.
 */
import type { Color } from '#toolkit/views/style.ts'
import { withOpacity } from '../color_values.ts'
import { alternateBackground, colorIds } from '../colors.ts'
import { always, byState, type StateProperty } from '../state_property.ts'
import { type StyleSources, styleFamily } from '../style_family.ts'
import type {
  AttributionCardThemeSpec,
  ContainerThemeSpec,
  EmptyThemeSpec,
  Insets,
  Outline,
  SeparatorThemeSpec,
  SettingsCardThemeSpec,
  TitledSeparatorThemeSpec,
} from '../theme_specs.ts'
import { textNamed } from './texts.ts'

/**
 * For families whose rows have nothing to vary but the identifier.
 */
type Alone = readonly [id: string]
/**
 * The same object is handed out for the list tiles and the selection cards, so it must not be
 * written to.
 */
const nothing: EmptyThemeSpec = {}

/**
 * A side left out copies an earlier one: top and end take the start, and bottom takes the top. So
 * insets(16) is 16 all round, insets(6, 8, 5) has 8 at the bottom, and insets(18, 0, 0) pads the
 * start alone. The order of the parameters matters, as a default can refer only to those before
 * it.
 */
export const insets = (start: number, top = start, end = start, bottom = top): Insets => ({
  paddingStart: start,
  paddingTop: top,
  paddingEnd: end,
  paddingBottom: bottom,
})

// — Containers —

interface ContainerLook {
  radius: number
  padding?: Insets
  colorId?: string
  /** Where the theme lacks both colours, the container is a plain one. */
  gradient?: readonly string[]
}

const leadingPadding = insets(6, 8, 5)
const surface = [colorIds.surfaceGradientStart, colorIds.surfaceGradientEnd]

/**
 * The two surface rows have the same look and differ by identifier alone; attribution cards refer
 * to them by key.
 */
export const containers = styleFamily(
  {
    selectionListLeading1: [
      '204f5be7-4fc7-44d2-95c3-67ef7ecb6230',
      { colorId: colorIds.container, radius: 4, padding: leadingPadding },
    ],
    selectionListLeading2: [
      '58d545ec-c2b0-4de3-b645-df1c2213f16c',
      { colorId: colorIds.numberedContainer, radius: 4, padding: leadingPadding },
    ],
    numberedSelectionListLeading: [
      '7357fffd-aac4-4621-9671-b9278ffa4060',
      { colorId: colorIds.numberedContainer, radius: 8 },
    ],
    surfaceStandard: ['4520fae8-bce1-40e4-8c0b-612ebbbb7ad8', { gradient: surface, radius: 8 }],
    surfaceAccent: ['f8679f23-7585-46d4-ac78-2579bb6819d0', { gradient: surface, radius: 8 }],
  },
  ([, look]: readonly [id: string, ContainerLook], { themeColorsMap }): ContainerThemeSpec => {
    // The surface rows give no colorId, so colorIds.container is what they fall back to when their
    // gradient has no colours.
    const { radius, padding = insets(0), colorId = colorIds.container, gradient = [] } = look
    // Colours that the theme lacks are dropped, so a theme with just one of the two still yields a
    // gradient, holding a single colour. A look without a gradient ends up with an empty list.
    const colors = gradient.map(id => themeColorsMap.get(id)).filter(color => color !== undefined)
    const base = { alignment: 'center', padding, shape: { borderRadius: radius } } as const
    if (colors.length > 0) return { ...base, gradient: { colors } }
    // Reached with no gradient colours at hand. This lookup also passes alternateBackground,
    // unlike the plain get used for the gradient.
    return { ...base, backgroundColor: themeColorsMap.colorWithAlternateMap(colorId, alternateBackground) }
  },
)

// — Cards and tiles —

export const listTiles = styleFamily(
  {
    standard1: ['a85392fc-630c-4cbe-bf61-cab307ddf30a'],
    standard2: ['235a7bfb-13af-462e-b59c-5d09fcda6e7f'],
    numbered: ['86944d99-cd4e-4e84-9c21-a56a25e4c700'],
  },
  (_: Alone) => nothing,
)

/**
 * These cards take nothing from the theme and share the one empty spec.
 */
export const selectionCards = styleFamily(
  {
    card1: ['47cd777a-fd89-4833-a8e3-6a8326a82448'],
    card2: ['d60fef0f-6b90-41c6-aaee-4376806d20fa'],
    numbered: ['aced56aa-0d3d-469d-9df6-c704628d61a0'],
  },
  (_: Alone) => nothing,
)

/** Nothing until it is pressed. */
function associationBackground({ themeColorsMap }: StyleSources): StateProperty<Color> {
  // The fallback ensures that withOpacity gets a colour to work on.
  const pressed = themeColorsMap.get(colorIds.attributionCardPressed) ?? 'transparent'
  // At rest the background is the pressed colour at zero opacity, so the two states differ in
  // opacity and not in hue.
  return byState({ pressed }, withOpacity(pressed, 0))
}

interface AttributionLook {
  /**
   * Used as both width and height, so the image area is square.
   */
  image: number
  /**
   * A radius of 50 on the image of 100 in association makes it a circle.
   */
  imageShape?: Outline
  width: number
  height: number
  /**
   * Also decides the card's own background: with a container it is transparent, and without one it
   * comes from associationBackground.
   */
  container?: keyof typeof containers.ids
  /**
   * Goes on the start side only; the other three sides get 0.
   */
  trailingPadding: number
  contentPadding: number
  cornerRadius: number
  /** Around the card; without one it has the 4 pixels that cards have. */
  marginEnd?: number
}

/**
 * A marginEnd of 0 differs from none at all, hence the comparison with undefined: leadingText gets
 * { marginEnd: 0 }, while composition, which gives none, gets { margin: 4 }. A truthiness test
 * would give both the margin of 4.
 */
export const attributionCards = styleFamily(
  {
    association: [
      '84a10427-b78e-445a-a243-43447a4f4d84',
      {
        image: 100,
        imageShape: { borderRadius: 50 },
        width: 310,
        height: 100,
        trailingPadding: 18,
        contentPadding: 0,
        cornerRadius: 8,
        marginEnd: 32,
      },
    ],
    leadingText: [
      '8f8b6111-42fb-4b23-ae14-0a9146198a36',
      {
        image: 94,
        width: 304,
        height: 168,
        container: 'surfaceStandard',
        trailingPadding: 16,
        contentPadding: 16,
        cornerRadius: 0,
        marginEnd: 0,
      },
    ],
    composition: [
      'ea538963-add6-4fa3-acf9-de794f92c866',
      {
        image: 60,
        width: 366,
        height: 90,
        container: 'surfaceAccent',
        trailingPadding: 16,
        contentPadding: 16,
        cornerRadius: 0,
      },
    ],
  },
  ([, look]: readonly [id: string, AttributionLook], sources): AttributionCardThemeSpec => ({
    imageWidth: look.image,
    imageHeight: look.image,
    imageShape: look.imageShape,
    backgroundColor: look.container ? always('transparent') : associationBackground(sources),
    backgroundContainer: look.container && sources.stylesOf('container').get(containers.ids[look.container]),
    leadingPadding: insets(0),
    trailingPadding: insets(look.trailingPadding, 0, 0),
    contentPadding: insets(look.contentPadding),
    card: {
      margin: look.marginEnd === undefined ? { margin: 4 } : { marginEnd: look.marginEnd },
      shape: { borderRadius: look.cornerRadius },
      width: look.width,
      height: look.height,
    },
  }),
)

const settingsCard = {
  cornerRadius: 8,
  contentPadding: insets(16),
  titleMaxLines: 2,
  subtitleMaxLines: 2,
} as const

export const settingsCards = styleFamily(
  {
    // Its identifier is one digit short, and is known everywhere by just these.
    basic: ['8636760f-e1c8-43ff-97b9-ce3b45cb316', 'basic'],
    square: ['d98f21b1-735b-4f6e-b526-6ec585ac5ce9', 'square'],
  },
  ([, look]: readonly [id: string, look: 'basic' | 'square'], { themeColorsMap }): SettingsCardThemeSpec => {
    const iconColor = always(themeColorsMap.get(colorIds.faintIcon) ?? '#ffffff')
    // Looked up before the branch because both looks need it: the basic card is filled with it,
    // and the square one takes it when pressed.
    const filled = themeColorsMap.get(colorIds.settingsCard) ?? '#000000'
    if (look === 'basic') {
      return {
        ...settingsCard,
        iconColor,
        backgroundColor: always(filled),
        minimumHeight: 80,
        contentAlignment: 'centerStart',
        showsIcon: true,
      }
    }
    // Only the square look has a resting colour of its own. It also sets no minimumHeight and
    // hides the icon.
    const resting = themeColorsMap.get(colorIds.squareSettingsCard) ?? '#000000'
    return {
      ...settingsCard,
      iconColor,
      backgroundColor: byState({ pressed: filled }, resting),
      contentAlignment: 'topStart',
      showsIcon: false,
    }
  },
)

// — Separators —

export const separators = styleFamily(
  {
    light: ['bf47e5c7-d02e-4c44-8d6e-8eb12f6acde7', colorIds.separator, '#bfbfbf'],
    heavy: ['067f8a84-590b-499f-94a0-5dff04cb0789', colorIds.muted, '#3f3f3f'],
  },
  (
    [, colorId, fallback]: readonly [id: string, colorId: string, fallback: Color],
    { themeColorsMap },
  ): SeparatorThemeSpec => ({ thickness: 1, color: themeColorsMap.get(colorId) ?? fallback }),
)

/**
 * The ! tells the compiler that the light separator will be found; if the sources lacked it,
 * undefined would enter the spec with no error at this point.
 */
export const titledSeparators = styleFamily(
  { standard: ['7b0b259e-e7ec-44a9-98e0-e3efd522edb6'] },
  (_: Alone, sources): TitledSeparatorThemeSpec => ({
    titleTextStyle: textNamed('body3', sources),
    separator: sources.stylesOf('separator').get(separators.ids.light)!,
    titleEndGap: 13,
  }),
)
