/*
 * Joins the style families of all control types into one table, keyed by the type names of
 * `WidgetThemeSpecs`. Themes look up a family here and call its `build` with themselves as the
 * source of colours; nothing is built when the table is made. The identifiers are drawn from the
 * same families, so the names that controls use and the styles that themes build come from the
 * same rows. A type added to `WidgetThemeSpecs` without a family here doesn't compile, and neither
 * does a family whose styles have another shape.
 */
import { buttons, compoundButtons, iconButtons, popUpMenuButtons } from './families/buttons.ts'
import {
  compositeLinks,
  interactionHighlighters,
  interactionScalers,
  interactiveIcons,
  marchingDashLoadingIndicators,
} from './families/interaction.ts'
import {
  drawerMenus,
  drawers,
  measurementBarStacks,
  menuItems,
  menus,
  navigationBars,
  queueTrackDetails,
  trackDetails,
} from './families/menus.ts'
import { basicSliders, compositeVolumeSliders } from './families/sliders.ts'
import {
  attributionCards,
  containers,
  listTiles,
  selectionCards,
  separators,
  settingsCards,
  titledSeparators,
} from './families/surfaces.ts'
import { textFields, textLinks, texts } from './families/texts.ts'
import { checkboxButtons, customSwitchButtons, radioButtons, switchButtons } from './families/toggles.ts'
import type { StyleFamily } from './style_family.ts'
import type { ThemeSpecWidgetType, WidgetThemeSpecs } from './theme_specs.ts'

/** The styles of each type of control. */
export const styleFamilies = {
  button: buttons,
  compoundButton: compoundButtons,
  iconButton: iconButtons,
  text: texts,
  textLink: textLinks,
  textField: textFields,
  switchButton: switchButtons,
  customSwitchButton: customSwitchButtons,
  checkboxButton: checkboxButtons,
  radioButton: radioButtons,
  interactiveIcon: interactiveIcons,
  basicSlider: basicSliders,
  compositeVolumeSlider: compositeVolumeSliders,
  container: containers,
  listTile: listTiles,
  selectionCard: selectionCards,
  attributionCard: attributionCards,
  settingsCard: settingsCards,
  drawer: drawers,
  menuItem: menuItems,
  menu: menus,
  drawerMenu: drawerMenus,
  popUpMenuButton: popUpMenuButtons,
  navigationBar: navigationBars,
  separator: separators,
  titledSeparator: titledSeparators,
  trackDetails,
  queueTrackDetails,
  interactionHighlighter: interactionHighlighters,
  interactionScaler: interactionScalers,
  measurementBarStack: measurementBarStacks,
  compositeLink: compositeLinks,
  marchingDashLoadingIndicator: marchingDashLoadingIndicators,
} satisfies { [T in ThemeSpecWidgetType]: StyleFamily<string, WidgetThemeSpecs[T]> }

/**
 * Reads the names from each family's own type, which `satisfies` leaves intact in the table.
 * Annotating the table instead would widen them to `string`, and a misspelled name would no longer
 * be caught. `Object.fromEntries` loses the link between type and names, hence the cast below.
 */
type Ids = { readonly [T in ThemeSpecWidgetType]: (typeof styleFamilies)[T]['ids'] }

/** What controls name their styles by: `styleIds.button.primaryLarge`. */
export const styleIds = Object.fromEntries(
  Object.entries(styleFamilies).map(([type, { ids }]) => [type, ids]),
) as unknown as Ids
