import type { MultiColorMapStore } from './color_store.ts'
import type { ThemeSpecWidgetType, WidgetThemeSpecs } from './theme_specs.ts'

/** The styles of one type of control, by their identifiers. */
export type StyleFamily<T extends ThemeSpecWidgetType> = ReadonlyMap<string, WidgetThemeSpecs[T]>

/** What styles are made of: the theme's colours, and the styles of other types. */
export interface StyleSources {
  readonly themeColorsMap: MultiColorMapStore
  stylesOf<T extends ThemeSpecWidgetType>(type: T): StyleFamily<T>
}

const none = () => new Map()

/** Makes all styles of a type for one theme. */
export const styleFamilies: { [T in ThemeSpecWidgetType]: (sources: StyleSources) => StyleFamily<T> } = {
  button: none,
  compoundButton: none,
  iconButton: none,
  text: none,
  textLink: none,
  textField: none,
  switchButton: none,
  customSwitchButton: none,
  checkboxButton: none,
  radioButton: none,
  interactiveIcon: none,
  basicSlider: none,
  compositeVolumeSlider: none,
  container: none,
  listTile: none,
  selectionCard: none,
  attributionCard: none,
  settingsCard: none,
  drawer: none,
  menuItem: none,
  menu: none,
  drawerMenu: none,
  popUpMenuButton: none,
  navigationBar: none,
  separator: none,
  titledSeparator: none,
  trackDetails: none,
  queueTrackDetails: none,
  interactionHighlighter: none,
  interactionScaler: none,
  measurementBarStack: none,
  compositeLink: none,
  marchingDashLoadingIndicator: none,
}
