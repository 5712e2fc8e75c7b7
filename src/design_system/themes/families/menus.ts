/*
 * Turns short rows of data into the theme specs of menus, drawers, tab bars, track rows and
 * stacked bars. A row starts with the style's identifier, which the spec functions skip, and goes
 * on with the few values that differ between variants; what the variants share is written in the
 * function. Colours are mostly kept as identifiers and looked up in the theme's colour map only
 * when a spec is built, so the tables themselves do not depend on a theme. Texts are fetched by
 * name through textNamed, which ties the menu and tab bar specs to the text family.
 */
import type { Color } from '#toolkit/views/style.ts'
import { withOpacity } from '../color_values.ts'
import { colorIds } from '../colors.ts'
import { byState, type StateProperty } from '../state_property.ts'
import { type StyleSources, styleFamily } from '../style_family.ts'
import type {
  DrawerThemeSpec,
  Insets,
  MeasurementBarStackThemeSpec,
  MenuItemThemeSpec,
  MenuThemeSpec,
  NavigationBarThemeSpec,
  QueueTrackDetailsThemeSpec,
  TrackDetailsThemeSpec,
} from '../theme_specs.ts'
import { insets } from './surfaces.ts'
import { type TextName, textNamed } from './texts.ts'

// — Menus and drawers: the primary ones are coloured, the general ones have the look of dialogs —

const coloured = {
  backgroundColor: colorIds.action,
  highlightColor: colorIds.primaryMenuPressed,
  hoverColor: colorIds.primaryMenuHovered,
}
/**
 * Spread into the general rows, which each add the one colour they need: a shadow for the menu, an
 * icon colour for the drawer.
 */
const plain = {
  backgroundColor: colorIds.dialogSurface,
  highlightColor: colorIds.transparent,
  hoverColor: colorIds.menuHovered,
}

/**
 * The keys of coloured are the ones a row must give, so a key added there is required of the
 * general rows too.
 */
type MenuColors = typeof coloured & { iconColor?: string; shadowColor?: string }
type MenuRow = readonly [id: string, colors: MenuColors, entry: TextName, titleEntry?: TextName]

/**
 * Serves both menus and drawerMenus. Background and highlight have fixed fallbacks, while hover,
 * icon and shadow stay undefined when the theme lacks them. A row without a title text, such as
 * the general drawer, gets an undefined titleEntryTextStyle.
 */
function menuSpec([, colors, entry, titleEntry]: MenuRow, sources: StyleSources): MenuThemeSpec {
  // Accepts undefined so that the optional icon and shadow identifiers can be passed without a
  // check first.
  const color = (id: string | undefined) => (id === undefined ? undefined : sources.themeColorsMap.get(id))
  return {
    backgroundColor: color(colors.backgroundColor) ?? '#ffffff',
    shape: { borderRadius: 8 },
    entryTextStyle: textNamed(entry, sources),
    titleEntryTextStyle: titleEntry && textNamed(titleEntry, sources),
    highlightColor: color(colors.highlightColor) ?? 'transparent',
    hoverColor: color(colors.hoverColor),
    entryMinimumHeight: 49,
    iconColor: color(colors.iconColor),
    shadowColor: color(colors.shadowColor),
  }
}

export const menus = styleFamily(
  {
    primary: ['2213035f-a97b-49a0-a871-27bf3128ec07', coloured, 'primaryMenuEntry'],
    general: [
      '678cf5e8-c2a3-4688-a4f1-35d4f9505396',
      { ...plain, shadowColor: colorIds.menuShadow },
      'menuEntry',
      'menuTitle',
    ],
  },
  menuSpec,
)

export const drawerMenus = styleFamily(
  {
    primary: ['10b81b97-051a-4ff5-9b5b-94f515be4ece', coloured, 'primaryDrawerEntry'],
    general: [
      '232d89a4-2083-43a2-8300-6e72a7636e2a',
      { ...plain, iconColor: colorIds.objectIcon },
      'drawerEntry',
    ],
  },
  menuSpec,
)

/**
 * The sortable variants name the same texts as the standard and selected ones, so their specs
 * match and only the identifiers differ.
 */
export const menuItems = styleFamily(
  {
    standard: ['6cd22a14-1b01-40e7-9f93-2144a2eefe64', 'menuEntry'],
    selected: ['72a16152-a7a0-4c5e-bd4f-003ba239fccc', 'menuSelectedEntry'],
    sortable: ['26f713af-a32d-42c2-a8a4-5e6b2332ef04', 'menuEntry'],
    sortableSelected: ['4bdeca20-eb5e-46fd-982b-e0efe8a4544f', 'menuSelectedEntry'],
  },
  ([, text]: readonly [id: string, TextName], sources): MenuItemThemeSpec => ({
    textStyle: textNamed(text, sources),
  }),
)

/**
 * The background is resolved here, with a fallback for each row, but closeIconColorId goes into
 * the spec as an identifier, so its reader has to look the colour up.
 */
export const drawers = styleFamily(
  {
    primary: ['fdb744b2-d07b-4508-8913-0f6ae7da8d0d', colorIds.action, '#2196f3', colorIds.primaryMenuText],
    general: ['d96836ea-d2a2-4b9a-8f89-b0d4adeec35e', colorIds.dialogSurface, '#ffffff', colorIds.muted],
  },
  (
    [, colorId, fallback, closeIconColorId]: readonly [id: string, string, Color, string],
    { themeColorsMap },
  ): DrawerThemeSpec => ({
    backgroundColor: themeColorsMap.get(colorId) ?? fallback,
    closeIconColorId,
    cornerRadius: 10,
  }),
)

// — Tab bars —

type BarRow = readonly [
  id: string,
  selected: TextName,
  unselected: TextName,
  underlineColorId: string,
  labelPadding: Insets,
]

/**
 * The paddings rely on the defaults of insets: insets(0, 13) puts 13 above and below and 0 at the
 * sides, while insets(0, 0, 16) puts 16 at the end alone.
 */
export const navigationBars = styleFamily(
  {
    standard: [
      '96464e5a-3d33-4c02-bcd5-e6f0efede644',
      'selectedTab',
      'tab',
      colorIds.tabUnderline,
      insets(15, 11, 15, 13),
    ],
    standardAlternative: [
      '5c567c9e-02df-4e96-b728-75d7f24c7ceb',
      'selectedTab',
      'tab',
      colorIds.primaryText,
      insets(15, 11, 15, 13),
    ],
    titled: [
      '9a4a232e-e4d9-4615-8166-0d159cdd6cc2',
      'selectedTab',
      'tab',
      colorIds.tabUnderline,
      insets(0, 13),
    ],
    header: [
      '29d06ca7-2ab1-4379-89eb-61030791b296',
      'heading4',
      'heading5',
      colorIds.transparent,
      insets(0, 0, 16),
    ],
  },
  ([, selected, unselected, underlineColorId, labelPadding]: BarRow, sources): NavigationBarThemeSpec => ({
    selectedLabelTextStyle: textNamed(selected, sources),
    unselectedLabelTextStyle: textNamed(unselected, sources),
    underlineWidth: 32,
    underlineThickness: 3,
    underlineColor: sources.themeColorsMap.get(underlineColorId) ?? '#7f7f7f',
    labelPadding,
  }),
)

// — Rows of tracks —

type Colors = StyleSources['themeColorsMap']

/**
 * Curried so that a spec function binds the theme's colours once and then asks by identifier. The
 * fallback means a state is given a colour even where the theme has none.
 */
const rowColor =
  (colors: Colors) =>
  (id: string): Color =>
    colors.get(id) ?? 'transparent'

export const trackDetails = styleFamily(
  { standard: ['dc3cf48f-9657-49ed-990d-fa2deac1e3d7'] },
  (_: readonly [id: string], { themeColorsMap }): TrackDetailsThemeSpec => {
    const color = rowColor(themeColorsMap)
    return {
      backgroundColor: byState(
        {
          selected: color(colorIds.trackRowSelected),
          pressed: color(colorIds.trackRowPressed),
          hovered: color(colorIds.trackRowHovered),
        },
        color(colorIds.trackRow),
      ),
    }
  },
)

/**
 * Differs from trackDetails in two ways: there is no selected colour, and a pressed row takes the
 * menu's hover colour instead of trackRowPressed.
 */
function queueRowBackground(colors: Colors): StateProperty<Color> {
  const color = rowColor(colors)
  return byState(
    { pressed: color(colorIds.menuHovered), hovered: color(colorIds.trackRowHovered) },
    color(colorIds.trackRow),
  )
}

/**
 * Only the row height varies. With artwork 64 high, a row of 88 has 24 to spare and one of 96 has
 * 32.
 */
export const queueTrackDetails = styleFamily(
  {
    standard: ['9a9153c2-3642-44d9-ad22-6f945bfe569f', 88],
    dailyMix: ['caaf0b74-2b43-40a1-ad33-7901f5f27b2a', 96],
  },
  (
    [, rowHeight]: readonly [id: string, rowHeight: number],
    { themeColorsMap },
  ): QueueTrackDetailsThemeSpec => ({
    rowHeight,
    artworkWidth: 64,
    artworkHeight: 64,
    artworkEndPadding: 16,
    dragIconEndPadding: 2,
    backgroundColor: queueRowBackground(themeColorsMap),
  }),
)

// — Bars that show parts of a whole —

export const measurementBarStacks = styleFamily(
  {
    small: ['71f00da6-ec28-4caf-bde3-3dced4ab5cbe', 4],
    medium: ['1cdc7c48-0b98-42bc-a0f9-faf371575a2e', 8],
  },
  ([, height]: readonly [id: string, height: number], { themeColorsMap }): MeasurementBarStackThemeSpec => {
    // May be undefined, which is why withOpacity is guarded below; the disabled background is then
    // undefined too.
    const backgroundColor = themeColorsMap.get(colorIds.accentDisabled)
    // The radius follows the height to keep the ends fully round: 8 gives 4, and 4 gives 2.
    return {
      height,
      backgroundColor,
      disabledBackgroundColor: backgroundColor && withOpacity(backgroundColor, 0.5),
      hoveredBackgroundColor: themeColorsMap.get(colorIds.accentHovered),
      cornerRadius: height / 2,
    }
  },
)
