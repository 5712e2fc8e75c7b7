import type { Color, Style } from '#toolkit/views/style.ts'
import type { StateProperty } from './state_property.ts'

/*
 * What the theme tells each type of control about its look. Lengths are pixels. Colours that a theme lacks are absent,
 * and the control then has a fallback of its own. Insets, outlines and text styles are parts of a view's style and can
 * stand in it as they are.
 */

export type TextStyle = Pick<
  Style,
  | 'color'
  | 'fontFamily'
  | 'fontSize'
  | 'fontWeight'
  | 'fontStyle'
  | 'letterSpacing'
  | 'lineHeight'
  | 'textDecorationLine'
  | 'textShadow'
>

export interface Insets {
  paddingStart: number
  paddingTop: number
  paddingEnd: number
  paddingBottom: number
}

/** Corners, and a line along the inner edge. */
export type Outline = Pick<
  Style,
  | 'borderRadius'
  | 'borderTopStartRadius'
  | 'borderTopEndRadius'
  | 'borderBottomStartRadius'
  | 'borderBottomEndRadius'
  | 'borderWidth'
  | 'borderColor'
>

// — Texts —

export interface TextThemeSpec {
  /** Without `lineHeight` a line is as high as the font wants it. */
  style: TextStyle
}

export interface TextFieldThemeSpec {
  textThemeSpec: TextThemeSpec
  hintTextThemeSpec: TextThemeSpec
  height: number
  emptyFillColor?: Color
  /** The field is drawn filled whenever there is one. */
  fillColor?: Color
  /** Also of a field that has the focus. */
  border: Outline
  disabledBorder: Outline
  errorBorder: Outline
  horizontalPadding?: number
  /** Also of the cursor. */
  iconColor?: Color
}

export interface TextLinkThemeSpec {
  defaultTextThemeSpec: TextThemeSpec
  hoverTextThemeSpec: TextThemeSpec
  activatedTextThemeSpec: TextThemeSpec
  disabledTextThemeSpec: TextThemeSpec
}

export interface CompositeLinkThemeSpec {
  linkColor: StateProperty<Color>
}

// — Buttons —

/** A button's own style is laid over that of its theme: what it sets wins. */
export interface ButtonStyle {
  textStyle?: TextStyle
  backgroundColor?: StateProperty<Color>
  /** Of its text and icons. */
  foregroundColor?: StateProperty<Color>
  padding?: Insets
  minimumSize?: Pick<Style, 'minWidth' | 'minHeight' | 'width'>
  fixedSize?: { width: number; height: number }
  shape?: StateProperty<Outline>
}

export interface ButtonThemeSpec {
  buttonStyle: ButtonStyle
  height?: number
}
export type PopUpMenuButtonThemeSpec = ButtonThemeSpec

/** Styles without values exist so that their identifiers resolve. */
export type EmptyThemeSpec = Readonly<Record<string, never>>

// — Toggles and sliders —

export interface CheckboxButtonThemeSpec {
  checkColor?: Color
  activeColor?: Color
  disabledCheckColor?: Color
  selectedFillColor?: Color
  hoveredFillColor?: Color
  /** Also of the outline. */
  fillColor?: Color
  disabledSelectedFillColor?: Color
  disabledFillColor?: Color
  selectedOverlayColor?: Color
  disabledOverlayColor?: Color
  hoveredOverlayColor?: Color
  labelColor?: Color
  disabledLabelColor?: Color
  labelSpacing: number
  labelTextThemeSpec?: TextThemeSpec
}

export interface SwitchButtonThemeSpec {
  thumbColor?: Color
  hoveredThumbColor?: Color
  inactiveThumbColor?: Color
  disabledThumbColor?: Color
  activeTrackColor?: Color
  hoveredTrackColor?: Color
  inactiveTrackColor?: Color
  disabledActiveTrackColor?: Color
  disabledInactiveTrackColor?: Color
  overlayColor?: Color
  hoveredOverlayColor?: Color
  disabledOverlayColor?: Color
  /** Between the edge of the track and the toggle. */
  edgeInsets?: Insets
  width?: number
  height: number
  toggleWidth?: number
  toggleHeight?: number
}

export interface CustomSwitchButtonThemeSpec {
  switchSpec?: SwitchButtonThemeSpec
  trackShape: Outline
  toggleShape: Outline
}

/** The track spans the slider's whole width, and its active part is no higher than the rest. */
export interface SliderThemeData {
  activeTrackColor?: Color
  inactiveTrackColor?: Color
  disabledActiveTrackColor?: Color
  disabledInactiveTrackColor?: Color
  thumbColor?: Color
  disabledThumbColor?: Color
  /** Laid around the thumb while it is held. */
  overlayColor?: Color
  overlayRadius: number
  thumbRadius: number
  thumbElevation: number
  pressedThumbElevation: number
  trackHeight: number
}

export interface BasicSliderThemeSpec {
  sliderThemeData: SliderThemeData
  leadingLabelTextStyle: TextThemeSpec
  trailingLabelTextStyle: TextThemeSpec
  /** Between the labels and the slider where they stand beside it. */
  leadingLabelGap: number
  trailingLabelGap: number
}

// — Interaction —

export interface InteractionScalerThemeSpec {
  scaleFactor: StateProperty<number>
}

export interface InteractionHighlighterThemeSpec {
  highlightColor: StateProperty<Color>
}

export interface InteractiveIconThemeSpec {
  iconColor: StateProperty<Color>
}

export interface MarchingDashLoadingIndicatorThemeSpec {
  height: number
  /** Parts of the indicator's width. */
  dashWidthFraction: number
  gapWidthFraction: number
  /** One dash each. */
  dashColors: readonly (Color | undefined)[]
  width?: number
}

// — Surfaces —

export interface GradientThemeSpec {
  colors: readonly Color[]
}

export interface ContainerThemeSpec {
  alignment: 'center'
  padding: Insets
  backgroundColor?: Color
  gradient?: GradientThemeSpec
  shape: Outline
}

export interface CardThemeSpec {
  margin?: Pick<Style, 'margin' | 'marginEnd'>
  shape: Outline
  width: number
  height: number
}

export interface AttributionCardThemeSpec {
  imageWidth: number
  imageHeight: number
  imageShape?: Outline
  backgroundColor: StateProperty<Color>
  /** Painted behind the card's content. */
  backgroundContainer?: ContainerThemeSpec
  leadingPadding: Insets
  trailingPadding: Insets
  contentPadding: Insets
  card: CardThemeSpec
}

export interface SettingsCardThemeSpec {
  iconColor: StateProperty<Color>
  backgroundColor: StateProperty<Color>
  cornerRadius: number
  contentPadding: Insets
  titleMaxLines: number
  subtitleMaxLines: number
  minimumHeight?: number
  contentAlignment: 'centerStart' | 'topStart'
  showsIcon: boolean
}

export interface SeparatorThemeSpec {
  thickness: number
  color: Color
}

export interface TitledSeparatorThemeSpec {
  titleTextStyle: TextThemeSpec
  separator: SeparatorThemeSpec
  /** Between the title and the line. */
  titleEndGap: number
}

// — Menus, bars and rows —

export interface MenuThemeSpec {
  backgroundColor: Color
  shape: Outline
  entryTextStyle: TextThemeSpec
  titleEntryTextStyle?: TextThemeSpec
  /** Of an entry that is pressed or chosen. */
  highlightColor: Color
  hoverColor?: Color
  entryMinimumHeight: number
  iconColor?: Color
  shadowColor?: Color
}

export interface MenuItemThemeSpec {
  textStyle: TextThemeSpec
}

export interface DrawerThemeSpec {
  backgroundColor: Color
  closeIconColorId: string
  cornerRadius: number
}

export interface NavigationBarThemeSpec {
  selectedLabelTextStyle: TextThemeSpec
  unselectedLabelTextStyle: TextThemeSpec
  /** Of the line under the selected tab. */
  underlineWidth: number
  underlineThickness: number
  underlineColor: Color
  labelPadding: Insets
}

export interface TrackDetailsThemeSpec {
  backgroundColor: StateProperty<Color>
}

export interface QueueTrackDetailsThemeSpec {
  rowHeight: number
  artworkWidth: number
  artworkHeight: number
  artworkEndPadding: number
  /** After the drag handle, or the gap that takes its place. */
  dragIconEndPadding: number
  backgroundColor: StateProperty<Color>
}

export interface MeasurementBarStackThemeSpec {
  height: number
  backgroundColor?: Color
  disabledBackgroundColor?: Color
  hoveredBackgroundColor?: Color
  cornerRadius: number
}

/** Every type of control that has styles, and what a style of it holds. */
export interface WidgetThemeSpecs {
  button: ButtonThemeSpec
  compoundButton: EmptyThemeSpec
  iconButton: ButtonThemeSpec
  text: TextThemeSpec
  textLink: TextLinkThemeSpec
  textField: TextFieldThemeSpec
  switchButton: SwitchButtonThemeSpec
  customSwitchButton: CustomSwitchButtonThemeSpec
  checkboxButton: CheckboxButtonThemeSpec
  radioButton: EmptyThemeSpec
  interactiveIcon: InteractiveIconThemeSpec
  basicSlider: BasicSliderThemeSpec
  compositeVolumeSlider: EmptyThemeSpec
  container: ContainerThemeSpec
  listTile: EmptyThemeSpec
  selectionCard: EmptyThemeSpec
  attributionCard: AttributionCardThemeSpec
  settingsCard: SettingsCardThemeSpec
  drawer: DrawerThemeSpec
  menuItem: MenuItemThemeSpec
  menu: MenuThemeSpec
  drawerMenu: MenuThemeSpec
  popUpMenuButton: PopUpMenuButtonThemeSpec
  navigationBar: NavigationBarThemeSpec
  separator: SeparatorThemeSpec
  titledSeparator: TitledSeparatorThemeSpec
  trackDetails: TrackDetailsThemeSpec
  queueTrackDetails: QueueTrackDetailsThemeSpec
  interactionHighlighter: InteractionHighlighterThemeSpec
  interactionScaler: InteractionScalerThemeSpec
  measurementBarStack: MeasurementBarStackThemeSpec
  compositeLink: CompositeLinkThemeSpec
  marchingDashLoadingIndicator: MarchingDashLoadingIndicatorThemeSpec
}
export type ThemeSpecWidgetType = keyof WidgetThemeSpecs
