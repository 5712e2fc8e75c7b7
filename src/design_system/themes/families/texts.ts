/*
 * Holds the table of text styles that other families draw on, and builds text links and text
 * fields on top of it. A row gives font, weight, size, line height and a colour identifier, and
 * becomes a text spec once the colour is looked up in the theme. Other styles reach these specs
 * through textNamed, which turns a name into an identifier and asks the sources for the style, so
 * a change to a row carries over to the links, fields, menus and other styles that name it. A link
 * groups four such texts, one for each state; a field starts from one text, recolours it where
 * needed and adds fills, borders and measures.
 */
import type { FontFamily } from '#toolkit/text/fonts.ts'
import type { Style } from '#toolkit/views/style.ts'
import { colorIds } from '../colors.ts'
import { type StyleSources, styleFamily } from '../style_family.ts'
import type { Outline, TextFieldThemeSpec, TextLinkThemeSpec, TextThemeSpec } from '../theme_specs.ts'

/**
 * The two numbers in the middle are size and then line height. Both are plain numbers, so swapping
 * them would still compile.
 */
type TextRow = readonly [
  id: string,
  family: FontFamily,
  weight: Style['fontWeight'],
  size: number,
  /** 0 leaves it to the font. */
  lineHeight: number,
  colorId: string,
  letterSpacing?: number,
]

/**
 * Line height and letter spacing enter the style through conditional spreads, which add no key
 * when the condition fails. So listTileSubtitle, with a line height of 0, has no lineHeight at
 * all, while body1 has 20.4. The -0.25 of scrollLetter is truthy and therefore kept, whereas a
 * spacing of 0 would be left out. Many of the Lato rows use a line height of 1.2 times the size,
 * as 17 with 20.4 or 15 with 18, but the menu, tab and some list tile rows do not. The colour has
 * no fallback and is undefined when the theme lacks it.
 */
export const texts = styleFamily(
  {
    serifHeading1: ['58ab089e-847b-402b-96d5-7543935d366e', 'Grifo M', 500, 74, 77, colorIds.primaryText],
    serifHeading2: ['d3a284ca-29d9-4eaa-b52a-c33fdd3022b1', 'Grifo M', 500, 54, 54, colorIds.primaryText],
    serifHeading3: ['697252c3-85a6-44d1-a5d4-2af0052bff54', 'Grifo M', 500, 40, 43, colorIds.primaryText],
    serifHeading4: ['9394e68a-8525-487b-bdf1-6fa3da239e15', 'Grifo S', 500, 27, 30, colorIds.primaryText],
    serifHeading5: ['321696c4-4620-4831-8227-a9441f1ac7d9', 'Grifo S', 500, 24, 27, colorIds.primaryText],
    heading1: ['c93a4ff6-9d49-4c9a-bf2f-7637f497997f', 'Lato', 400, 48, 57.6, colorIds.primaryText],
    heading2: ['cd1c16b3-5ef5-4ab6-923b-d7b669133626', 'Lato', 700, 28, 33.6, colorIds.primaryText],
    heading3: ['7cb55f7d-42c0-4f01-b178-5e24b3ad7b50', 'Lato', 400, 25, 30, colorIds.primaryText],
    heading4: ['8f791d7b-c3a6-4b7f-9a8f-f3542bcf2c57', 'Lato', 700, 19, 22.8, colorIds.primaryText],
    heading5: ['6c11828b-5d82-4ab9-89ab-c59a5d5a3217', 'Lato', 400, 19, 22.8, colorIds.primaryText],
    body1: ['44e1a9a1-47ee-4527-918b-430c2cf0e5ab', 'Lato', 400, 17, 20.4, colorIds.title],
    body2: ['74273edd-4cda-4795-95d6-aebb2e81b773', 'Lato', 400, 15, 18, colorIds.title],
    body3: ['8815c381-3e9f-4ccc-b48e-f68288b4ee6c', 'Lato', 400, 12, 14.4, colorIds.title],
    body1Bold: ['e44c0a3e-26be-4f8c-a245-f7e8983e6604', 'Lato', 700, 17, 20.4, colorIds.title],
    body2Bold: ['82952a1f-4bee-4e21-b723-948c2dea9958', 'Lato', 700, 15, 18, colorIds.title],
    body3Bold: ['66660de4-d83f-4718-a6cf-34aba8c8799e', 'Lato', 700, 12, 14.4, colorIds.title],
    primaryButton: ['56d07cb9-23ad-4e9d-a3d6-fe0c67642834', 'Lato', 400, 15, 18, colorIds.surface],
    primaryButtonSmall: ['94e5c624-cc33-4da9-9d7d-965c998bdce3', 'Lato', 400, 12, 14.4, colorIds.surface],
    secondaryButton: ['d7278075-021e-40d1-9564-3da3b3e7599d', 'Lato', 400, 15, 18, colorIds.primaryText],
    secondaryButtonSmall: [
      '3163f14e-c5b7-4d92-a725-cdb011db5cea',
      'Lato',
      400,
      12,
      14.4,
      colorIds.primaryText,
    ],
    alertButton: ['4e69da29-c5e9-40b2-91b1-bdeb63b8f70a', 'Lato', 400, 15, 18, colorIds.surface],
    alertButtonSmall: ['d8f519a3-b417-4887-8a1a-bd204d526bd8', 'Lato', 400, 12, 14.4, colorIds.surface],
    activatedTransparentButton: [
      '09e8645d-9c53-444c-b3e4-96b3d2dc4ac2',
      'Lato',
      700,
      15,
      18,
      colorIds.action,
    ],
    scrollLetter: [
      'fd4dd8ff-f244-4854-8cec-bce8c961074c',
      'Grifo M',
      500,
      40,
      44.92,
      colorIds.surface,
      -0.25,
    ],
    scrollWord: ['d896ebb7-c823-4d4b-baee-33d5583d6c60', 'Lato', 700, 14, 16.8, colorIds.surface, -0.25],
    listTileTitle: ['dcf65f68-c768-482b-b0d0-2fbb099b74f6', 'Lato', 400, 17, 23, colorIds.listTileTitle],
    listTileSubtitle: ['aac3eaa9-b5e2-4b60-81d4-10b22ea51e7d', 'Lato', 400, 12, 0, colorIds.listTileSubtitle],
    numberedListTileTitle: [
      '7fbf221e-4ee6-42a8-846c-716512c0cd56',
      'Lato',
      400,
      17,
      23,
      colorIds.numberedListTileTitle,
    ],
    numberedListTileSubtitle: [
      '7210d4ea-f9f3-4da4-8780-c4f037059f7e',
      'Lato',
      400,
      12,
      18,
      colorIds.numberedListTileSubtitle,
    ],
    numberedListTileLeading: ['81d5e47b-10d8-4e58-94df-85b098f99f34', 'Lato', 400, 17, 20, colorIds.accent],
    linkDisabled: ['e7827972-0bf4-4e28-b3bb-176dad1e016c', 'Lato', 500, 15, 18, colorIds.linkDisabled],
    link: ['bcd3ef77-2799-4b09-bdab-590740785a31', 'Lato', 500, 15, 18, colorIds.link],
    linkActivated: ['03d452ba-973e-460f-bb3a-5a1c6115af64', 'Lato', 500, 15, 18, colorIds.linkPressed],
    linkHovered: ['8fd492f5-c798-467b-b4c6-3a1e19f2e25c', 'Lato', 500, 15, 18, colorIds.linkHovered],
    secondaryLinkDisabled: [
      'ee36a62a-6ec9-41f6-92cb-21c744751709',
      'Lato',
      500,
      15,
      18,
      colorIds.unavailableTitle,
    ],
    secondaryLink: ['900dd444-8e5c-4f59-932d-1dcac7778655', 'Lato', 500, 15, 18, colorIds.secondaryLink],
    secondaryLinkActivated: [
      '8f66b0b5-4bf9-4f82-9f3e-fd5a2a2f1e48',
      'Lato',
      500,
      15,
      18,
      colorIds.secondaryLinkPressed,
    ],
    secondaryLinkHovered: [
      'fec854fd-266b-42f9-905e-15c07726e3a2',
      'Lato',
      500,
      15,
      18,
      colorIds.secondaryLinkHovered,
    ],
    standardLinkDisabled: ['0c616ec7-e69d-4d5a-af4e-ab398a007402', 'Lato', 700, 15, 18, colorIds.surface],
    standardLink: ['24e2c7ae-758c-49b0-895a-a252bf6849ce', 'Lato', 700, 15, 18, colorIds.primaryText],
    standardLinkActivated: ['e452adc9-f4f3-4df4-a8ad-04d5ac1a59ee', 'Lato', 700, 15, 18, colorIds.action],
    standardLinkHovered: [
      'd012beb4-1b31-449d-8143-945082634dfb',
      'Lato',
      700,
      15,
      18,
      colorIds.secondaryFill,
    ],
    complementLinkDisabled: [
      '91bea006-7dbc-4ae9-a9d5-0be7408f26a1',
      'Lato',
      700,
      15,
      18,
      colorIds.secondaryText,
    ],
    complementLink: ['1eb601d4-d767-4e84-8433-b1b1eaee2a61', 'Lato', 700, 15, 18, colorIds.surface],
    complementLinkActivated: [
      '14e7ba4d-61b8-44ca-af7c-78ffc2e18bb8',
      'Lato',
      700,
      15,
      18,
      colorIds.complementLinkPressed,
    ],
    complementLinkHovered: [
      '9782c17f-9e24-4cf9-98b8-58eb2ceea2ab',
      'Lato',
      700,
      15,
      18,
      colorIds.secondaryFill,
    ],
    whiteLinkDisabled: ['5a398339-131a-4143-aaa0-61b11c64a1e7', 'Lato', 700, 15, 18, colorIds.whiteDisabled],
    whiteLink: ['1543670b-c493-476a-95c9-2692612ec59b', 'Lato', 700, 15, 18, colorIds.white],
    whiteLinkActivated: ['d2c2aa69-8e29-4043-8dd9-87f28b8e13ea', 'Lato', 700, 15, 18, colorIds.whitePressed],
    whiteLinkHovered: ['6511cdca-0c85-4197-b671-9c00068f0467', 'Lato', 700, 15, 18, colorIds.whiteHovered],
    slider: ['a9a813f5-dad3-4e7a-ad01-0ec157534d81', 'Lato', 500, 12, 14.4, colorIds.sliderLabel],
    secondaryButtonAlternative: [
      'c2f822e8-9907-49ae-953b-982634c34d09 ',
      'Lato',
      400,
      15,
      18,
      colorIds.primaryText,
    ],
    menuEntry: ['be59b2c2-63a5-422e-9805-35deefcc1b11', 'Lato', 400, 15, 17, colorIds.secondaryLink],
    menuTitle: ['11546085-990b-4bc1-a808-1dddaaf0c236', 'Lato', 400, 15, 17, colorIds.action],
    menuSelectedEntry: ['4a916a4f-e724-45bd-8c83-c19a6b9deee5', 'Lato', 700, 15, 17, colorIds.action],
    primaryMenuEntry: ['71d646b2-78d1-4715-82ac-540559c0b58e', 'Lato', 700, 15, 17, colorIds.primaryMenuText],
    primaryMenuSelectedEntry: [
      'a0dad43d-dfc1-4d65-8314-94db358c2411',
      'Lato',
      700,
      15,
      17,
      colorIds.primaryMenuText,
    ],
    drawerEntry: ['d2309ddf-f61f-4f16-9d0c-dd880aa9b74a', 'Lato', 400, 17, 20.4, colorIds.secondaryText],
    drawerSelectedEntry: ['2eed99f8-cd9f-4d3c-a305-9d03c35e5c3c', 'Lato', 700, 17, 20.4, colorIds.action],
    primaryDrawerEntry: [
      'afcc8ab9-6685-46f9-aeb7-27ae06f3ba82',
      'Lato',
      400,
      17,
      20.4,
      colorIds.primaryMenuText,
    ],
    primaryDrawerSelectedEntry: [
      '6040f74e-41eb-4a6e-a568-59d70c359a31',
      'Lato',
      400,
      17,
      20.4,
      colorIds.primaryMenuText,
    ],
    popUpButton: ['cdf7cffc-2b43-41ce-9d24-81a94877267b', 'Lato', 400, 15, 18, colorIds.secondaryText],
    selectedTab: ['e6cb0b84-0e89-4735-8e66-ce8ceeb3ce9a', 'Lato', 700, 14, 17, colorIds.primaryText],
    tab: ['f3992b54-8d02-4d07-9487-2bb25ababbd6', 'Lato', 400, 14, 17, colorIds.secondaryText],
    tabBarTitle: ['d1601ae4-7375-4a4a-87d8-a93930947790', 'Lato', 700, 19, 17, colorIds.title],
    serifSubscript: ['44ef55f2-1bed-4f57-bd41-655bdd5955e2', 'Grifo S', 400, 16, 18, colorIds.title],
  },
  (
    [, fontFamily, fontWeight, fontSize, lineHeight, colorId, letterSpacing]: TextRow,
    { themeColorsMap },
  ): TextThemeSpec => ({
    style: {
      fontFamily,
      fontWeight,
      fontSize,
      ...(lineHeight > 0 && { lineHeight }),
      ...(letterSpacing && { letterSpacing }),
      color: themeColorsMap.get(colorId),
    },
  }),
)

/**
 * Taken from the table's keys, so a misspelt text name in a row fails to compile, and so does a
 * name whose row has been removed.
 */
export type TextName = keyof typeof texts.ids

/**
 * Asks the sources and not the table, so the caller gets the style those sources hold for the
 * identifier. The ! asserts that there is one. If there were none, undefined would pass for a
 * spec, and a caller that takes it apart, such as recoloured, would throw.
 */
export const textNamed = (name: TextName, sources: StyleSources): TextThemeSpec =>
  sources.stylesOf('text').get(texts.ids[name])!

/**
 * The four names share one type, so the compiler does not notice two of them swapped; the order is
 * normal, hovered, activated, disabled.
 */
type LinkRow = readonly [
  id: string,
  normal: TextName,
  hovered: TextName,
  activated: TextName,
  disabled: TextName,
]

/**
 * A state swaps the whole text spec and not just its colour. Within each link here the four texts
 * agree in font, weight, size and line height, so the text takes up the same room as the state
 * changes; a row of the text table that is edited for one state alone would end that.
 */
export const textLinks = styleFamily(
  {
    primary: ['96207554-1acb-482f-a975-7a2f9fb8a49f', 'link', 'linkHovered', 'linkActivated', 'linkDisabled'],
    secondary: [
      'a4a3559b-5cfc-4d4c-8ddc-f4b89176a376',
      'secondaryLink',
      'secondaryLinkHovered',
      'secondaryLinkActivated',
      'secondaryLinkDisabled',
    ],
    standard: [
      'bdf8ed0c-b4d1-4ee3-8d27-ae26a53f7928',
      'standardLink',
      'standardLinkHovered',
      'standardLinkActivated',
      'standardLinkDisabled',
    ],
    primaryComplement: [
      '91997d1b-bc1e-429e-ac66-d357f0488e6d',
      'complementLink',
      'complementLinkHovered',
      'complementLinkActivated',
      'complementLinkDisabled',
    ],
    fixedWhite: [
      '35f9f878-237f-4037-98d0-f1ef1a5d390a',
      'whiteLink',
      'whiteLinkHovered',
      'whiteLinkActivated',
      'whiteLinkDisabled',
    ],
  },
  ([, normal, hovered, activated, disabled]: LinkRow, sources): TextLinkThemeSpec => ({
    defaultTextThemeSpec: textNamed(normal, sources),
    hoverTextThemeSpec: textNamed(hovered, sources),
    activatedTextThemeSpec: textNamed(activated, sources),
    disabledTextThemeSpec: textNamed(disabled, sources),
  }),
)

/**
 * Radius and width are the same for each field border, so a field keeps its outline's size when it
 * becomes disabled or shows an error, and colour alone tells the states apart.
 */
const fieldBorder = (borderColor: string): Outline => ({ borderRadius: 8, borderWidth: 1, borderColor })

/** A colour that the theme lacks leaves the text its own. */
function recoloured(
  { style }: TextThemeSpec,
  colorId: string,
  { themeColorsMap }: StyleSources,
): TextThemeSpec {
  // Makes a new style instead of changing the one passed in, because that spec comes from the
  // sources and may be in use by other styles. Font, weight, size and spacing carry over as they
  // are.
  return { style: { ...style, color: themeColorsMap.get(colorId) ?? style.color } }
}

/**
 * Takes a finished text spec so that the caller can choose the size of the text; the frame around
 * it is the same for body2 and for the larger heading5. The hint is the same text in another
 * colour, so typed text and hint line up.
 */
function standardField(textThemeSpec: TextThemeSpec, sources: StyleSources): TextFieldThemeSpec {
  const { themeColorsMap } = sources
  // The fallbacks differ by purpose: fills become transparent, while borders get fixed visible
  // colours, so a theme without them still shows the field's outline. The icon colour has no
  // fallback and may be undefined.
  return {
    textThemeSpec,
    hintTextThemeSpec: recoloured(textThemeSpec, colorIds.secondaryLink, sources),
    height: 48,
    emptyFillColor: themeColorsMap.get(colorIds.emptyFieldFill) ?? 'transparent',
    fillColor: themeColorsMap.get(colorIds.fieldFill) ?? 'transparent',
    border: fieldBorder(themeColorsMap.get(colorIds.fieldBorder) ?? '#7f7f7f'),
    disabledBorder: fieldBorder(themeColorsMap.get(colorIds.separator) ?? '#bfbfbf'),
    errorBorder: fieldBorder(themeColorsMap.get(colorIds.alert) ?? '#ff0000'),
    horizontalPadding: 16,
    iconColor: themeColorsMap.get(colorIds.secondaryText),
  }
}

/** A heading that can be typed into; nothing is drawn around it. */
function headingField(sources: StyleSources): TextFieldThemeSpec {
  // Both the text and the hint come from this one heading. The height of 54 set below equals the
  // line height of serifHeading2, so a change to that row affects how the text fits.
  const heading = textNamed('serifHeading2', sources)
  // Still an outline of width 1, only in a transparent colour, and one object serves for the
  // normal, disabled and error borders. An error therefore does not show on the border of this
  // field.
  const noBorder = fieldBorder('transparent')
  // Unlike standardField, this sets neither emptyFillColor nor horizontalPadding; both are absent
  // from the spec.
  return {
    textThemeSpec: recoloured(heading, colorIds.headingFieldText, sources),
    hintTextThemeSpec: recoloured(heading, colorIds.title, sources),
    height: 54,
    fillColor: 'transparent',
    border: noBorder,
    disabledBorder: noBorder,
    errorBorder: noBorder,
    iconColor: sources.themeColorsMap.get(colorIds.title),
  }
}

/**
 * A row without a look is a standard field. A new look needs its own branch in the spec function,
 * or it is treated as standard too.
 */
type FieldRow = readonly [id: string, look?: 'large' | 'heading']

/**
 * Five of the seven rows give only an identifier, so with the same sources their specs have the
 * same content. They are kept apart by identifier, and a difference between them would need a new
 * look.
 */
export const textFields = styleFamily(
  {
    standard: ['2bc5046c-b41a-4190-a20b-8f01637d4707'],
    standardAlternative: ['3559658b-65fe-4284-9756-bd3e66bb940a'],
    standardImperative: ['b9ca471c-38f5-48d8-9600-bdb1230b85b4'],
    search: ['7248d8bc-b87b-4251-bf40-605e5cfd00f9'],
    searchAlternative: ['a05eac30-cf56-4964-be69-1d8c7bafeb97'],
    searchLarge: ['674b641c-77ba-4cd2-84e2-6bf18a9289e1', 'large'],
    serifHeading: ['5cafdd6f-b8ed-45db-b5ec-e88e0f57f7d2', 'heading'],
  },
  ([, look]: FieldRow, sources): TextFieldThemeSpec => {
    // Handled first because this field shares nothing with the frame that standardField draws.
    if (look === 'heading') return headingField(sources)
    // Also takes the rows that have no look, where the value is undefined.
    if (look !== 'large') return standardField(textNamed('body2', sources), sources)
    // The heading5 row is coloured primaryText, so it is recoloured to title, the colour body2 has
    // by itself. The text grows from 15 to 19, but the field's height stays at 48.
    return standardField(recoloured(textNamed('heading5', sources), colorIds.title, sources), sources)
  },
)
