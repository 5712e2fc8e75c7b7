/*
 * Holds the colour data of the themes as constant tables, without any logic. The tables are split
 * by which themes have their colours, so moving a row to another table changes where its
 * identifier can be found. A row of three applies its light and dark values to the classic themes
 * too, while a row of five gives those their own: `title` is '#2c2c2e' in light but '#000000' in
 * classic light. Band colours have a single value each, and their order counts. The unnamed
 * identifiers are text separated by white space, with line breaks at both ends, so splitting it
 * must discard empty pieces.
 */
import type { Color } from '#toolkit/views/style.ts'

/** An identifier, then its value in the light and the dark theme, and in the classic ones where those differ. */
export type ColorRow =
  | readonly [id: string, light: Color, dark: Color]
  | readonly [id: string, light: Color, dark: Color, classicLight: Color, classicDark: Color]
/**
 * Checks the tables through `satisfies`, which, unlike an annotation with this type, keeps the
 * exact keys, so a misspelt colour name fails to compile. Rows have three or five entries, never
 * four: where just one classic value differs, the other must be repeated, as in `linkDisabled`,
 * which gives '#7574f366' three times to reach '#393a6e' for classic dark. The type sees
 * identifiers as plain strings, so it notices neither a mistyped one nor one used in two rows.
 */
type ColorRows = Record<string, ColorRow>

/** These are in all themes. */
export const colors = {
  // Accent
  accent: ['3e5e36bb-7397-4460-b8a2-9b1a34cf7873', '#7574f3', '#898ceb'],
  accentDisabled: ['33fd0970-212b-4e7e-9408-cf19c147b2f9', '#c8c7fa', '#393a6e'],
  accentPressed: ['aa5ec066-e852-4e9c-932b-226f16afd5ca', '#6362d3', '#6568bf'],
  accentHovered: ['0ed09ddf-d821-4850-960f-3fa67905bd9d', '#9797f6', '#a6a9f0'],
  action: ['db171a41-8cf6-423e-ac1b-8b6171b388cc', '#7574f3', '#6b6ed9'],
  interactiveIconHovered: ['6409f1eb-1735-4add-ac42-c7df8ad60177', '#4040f0', '#4f5e9e'],
  tabUnderline: ['136870d0-368d-47b1-8add-ca0c5641a762', '#f24537', '#c9544b'],
  // Texts
  primaryText: ['703ccaba-0868-4d51-9ae3-62186966ff48', '#2c2c2e', '#ffffff'],
  secondaryText: ['d917c84f-6995-4c86-9dfe-370c95a45955', '#727273', '#c0c0c0'],
  tertiaryText: ['4e0f8d08-d59e-46c9-b994-3c12acfc48d1', '#2c2c2c99', '#ffffff99'],
  title: ['c5773823-b16c-42e0-90a6-00e283d13459', '#2c2c2e', '#ffffff', '#000000', '#ffffff'],
  unavailableTitle: [
    'd86847f1-dfd3-4989-93b7-c90a04123c60',
    '#2c2c2e66',
    '#ffffff33',
    '#e4e4e4',
    '#ffffff33',
  ],
  disabledTitle: ['1f458711-0c40-42f5-830b-8d45102676b8', '#747577', '#8b8e97'],
  sectionTitle: ['90a843b3-34f6-4a71-a1fa-c6e806f29343', '#2c2c2e', '#ffffff'],
  caption: ['ef84d50b-385f-40f3-9ece-06ced2bde155', '#727273', '#c0c0c0'],
  plainText: ['f57d20b8-704d-4dec-a9a3-0ebc40658af2', '#5c5d61', '#a9abb3'],
  emptyContent: ['3e6c4ace-896e-4155-99a1-6e51469e3c46', '#6b6c70', '#8b8e97'],
  onboardingEmail: ['0bda88fc-a74e-409b-b0c2-742027e9e32a', '#727273', '#c0c0c0'],
  scrollLabelSubtitle: ['9198876d-f552-4958-9a8a-43288834a5a0', '#fffffff5', '#fffffff5'],
  listTileTitle: ['4687d002-3011-4a40-99d7-f401396d98e1', '#161a2b', '#ffffff'],
  listTileSubtitle: ['c4224620-52d5-410a-80dc-7f31e2e06f3d', '#000000', '#c0c0c0'],
  numberedListTileTitle: ['48825374-fa26-4ffb-8356-d76b83dc4e88', '#161a2b', '#ffffff'],
  numberedListTileSubtitle: ['47e275e9-743a-441d-9ba1-b5c2b807c44a', '#000000', '#c0c0c0'],
  sliderLabel: ['dccd30e0-9b96-473e-aae0-c9aa2e97af18', '#2c2c2e', '#ffffff'],
  // Links
  link: ['d236c453-2ba1-469c-bda1-c7ca3a34e547', '#7574f3', '#898ceb'],
  linkPressed: ['6f9578b6-564c-457c-87f8-ad9abff6223d', '#6362d3', '#6568bf'],
  linkHovered: ['7d6e0587-353c-4e06-acc9-3b93c058388d', '#9797f6', '#a6a9f0'],
  linkDisabled: ['cc95a0db-2372-4948-96d1-67eb49f131b6', '#7574f366', '#7574f366', '#7574f366', '#393a6e'],
  secondaryLink: ['8578f5db-449f-4813-953a-6996ce293680', '#2c2c2e99', '#ffffff99', '#727273', '#ffffff99'],
  secondaryLinkPressed: [
    '45c71f3b-8623-4413-a677-a242279e724b',
    '#2c2c2ecc',
    '#ffffffcc',
    '#2c2c2ecc',
    '#ffffff',
  ],
  secondaryLinkHovered: [
    '2857ba8e-6fdf-41dd-b435-6f4b3a6b517a',
    '#2c2c2ecc',
    '#ffffff',
    '#c6c7ca',
    '#ffffffcc',
  ],
  complementLinkPressed: ['3abaeae7-db9e-4e9c-a564-c2f3e619fb7f', '#444444', '#3c3c3f'],
  // Icons
  objectIcon: ['858682d8-699d-47db-94dd-d2c21cbe820e', '#2c2c2e', '#ffffff', '#2c2c2c', '#ffffff'],
  dimmedIcon: ['4ff635f6-c4f7-422d-869e-bfb88a627cd0', '#2c2c2e99', '#ffffff99'],
  faintIcon: ['bd84f63b-f8b4-4dee-a1d2-5aa542483b6a', '#2c2c2e99', '#ffffff66', '#2c2c2e99', '#ffffff99'],
  disabledOutline: ['39cc8f7e-5470-4d8c-a686-7ca1b4a1e8f7', '#2c2c2e33', '#ffffff33'],
  muted: ['ed27ec8d-68a7-4e66-858f-448e0592a385', '#c6c7ca', '#a0a2aa'],
  // White, whatever the theme
  white: ['641e24f8-680f-4f37-87e4-ac1f62692fec', '#ffffff', '#ffffff'],
  whitePressed: ['3eba2540-9f18-40d2-a2f4-60ff13588db6', '#ffffffcc', '#ffffffcc'],
  whiteHovered: ['c383ff78-af9c-45e9-bc38-c7d3c1e5231d', '#ffffff19', '#ffffff19'],
  whiteDisabled: ['e317a38a-77c0-47cb-8f97-6c2261ccb38c', '#ffffff1a', '#ffffff1a'],
  whiteOverlay: ['467437ae-639a-4e69-b30c-46ea1783ba15', '#ffffff33', '#ffffff33'],
  whiteOverlayPressed: ['931b3836-450c-4201-b7bd-f48cc32208ec', '#ffffff80', '#ffffff80'],
  whiteOverlayHovered: ['f1f32498-d9bc-4b18-aba5-213589946f69', '#ffffff26', '#ffffff26'],
  whiteOverlayDisabled: ['d1ed46a2-7ebf-478f-ac2e-367b04887cf6', '#ffffff1a', '#ffffff1a'],
  transparent: ['8650be01-358d-4092-88f2-017fcbbce4d5', '#00000000', '#00000000'],
  // Backgrounds and surfaces
  background: ['7c36b915-29fb-4a8c-8c02-553c0f7bd8f5', '#ffffff', '#0e131c'],
  classicalBackground: ['e47383d4-d868-401f-85de-e7bd263acba3', '#f4f2ef', '#33312a', '#f4f2ef', '#252527'],
  surface: ['e65f1d77-b8bb-4512-9250-f37aa2a7c6b9', '#ffffff', '#181818'],
  raisedSurface: ['21c49d6d-7e1d-4c75-8c27-daaa9fa5989c', '#f5f7fa', '#242424'],
  secondaryFill: ['d2c93026-3338-498b-8532-144835d9b272', '#e5eaf3', '#454545'],
  dialogSurface: ['063c0db0-21bc-4611-89f0-f6e4d3970875', '#f5f7fa', '#21262e'],
  card: ['fb01aac0-41cb-4935-b6fa-236101a901a4', '#f5f7fa', '#242424'],
  container: ['b41d62cf-4fd4-4df7-8f35-85ea1dd6138d', '#e8eaec', '#454545'],
  numberedContainer: ['6db79e45-1201-48e2-bbc4-d1ca5ba2488c', '#f5f7fa', '#454545'],
  settingsCard: ['4baf8e22-0741-43df-ae79-cdccc1e2294a', '#6e89bc33', '#00000080', '#89bc1a33', '#6e89bc33'],
  squareSettingsCard: [
    'eb4872f3-f1b8-48c1-843d-d9b08a941534',
    '#6e89bc1a',
    '#0000004d',
    '#89bc1a1a',
    '#6e89bc1a',
  ],
  attributionCardPressed: ['d0dca9c1-583d-4100-abde-3b66caca1f5f', '#7979f6f9', '#34356d'],
  initialsFill: ['0eafb799-2380-45c1-899d-2e33b80c5966', '#e5eaf3', '#2f3540'],
  trackCountFill: ['8c350c46-7d22-419f-a6a9-984cdc81581a', '#e5eaf3', '#2f3540'],
  deviceSetupFill: ['cfb8cf51-e481-434e-97ab-5ab4f7118c01', '#e5eaf3', '#2f3540'],
  separator: ['ec0e9edb-4bf6-4ee1-9ab9-9d25c2968ef4', '#e4e4e4', '#4d4e51'],
  lightWash: ['fe3bb440-9f48-4a23-900a-80dc5307d90d', '#ffffff59', '#0e131c59'],
  denseWash: ['d39fc7cb-eecc-4562-adfb-050d20da8b2b', '#ffffffd9', '#0e131cd9'],
  // Tinted fills, also of secondary buttons
  tint: ['d1ae93bb-c761-45ff-b4b8-c9b559b153c3', '#6e89bc33', '#cddeff40'],
  tintPressed: ['6973a3a1-9634-451e-9043-94e8ce880ba5', '#6e89bc4d', '#cddeff59'],
  tintHovered: ['4465bb25-e9d5-4066-b21d-4b20b3cf7ef3', '#6e89bc26', '#cddeff33'],
  tintDisabled: ['f1c3d740-128f-45fe-b08a-462f2a8d67d9', '#6e89bc14', '#cddeff1a'],
  secondaryButtonText: ['52fad8b5-0532-4a0f-aa72-3868290161c7', '#2c2c2e', '#ffffff'],
  secondaryButtonHoveredText: ['fe96741f-bed6-4373-8b4a-3150a8f75dec', '#2c2c2e', '#ffffff'],
  secondaryButtonDisabledText: ['c21ed681-498f-4e67-aeb3-c86c47f531ae', '#2c2c2e', '#ffffff'],
  // Fields
  emptyFieldFill: [
    '333413d8-72e7-4547-91b2-dc3244383457',
    '#6e89bc33',
    '#cddeff40',
    '#6e89bc33',
    '#6e89bc33',
  ],
  fieldFill: ['7b5cbf16-9b33-4ad3-9fca-24e2e63c492f', '#6e89bc4d', '#cddeff59'],
  fieldBorder: ['5c8c5b0b-c0cf-4951-8973-73de49457d2b', '#6e89bc00', '#cddeff00'],
  headingFieldText: ['3c6ab67f-c549-4255-a245-7674796e0fb7', '#ffffff', '#ffffff'],
  textOnWhite: ['3285114b-c08f-4b8e-a65e-af92e9c86fe7', '#2c2c2e', '#2c2c2e'],
  valueEntrySelectedFill: ['a1f61b1e-2471-4312-8940-be083acfb587', '#ffffff', '#ffffff'],
  valueEntryText: ['e98ffb66-922b-4921-8c55-6145c27494a1', '#ffffffb3', '#ffffffb3'],
  valueEntryBorder: ['c1188a0f-c9ff-45a8-b8d2-8edb3c89e7ed', '#ffffff66', '#ffffff66'],
  // Interaction
  pressHighlight: ['8f50c164-95a1-4f7a-b0dc-f8c30a49cefa', '#0000000f', '#ffffff1c'],
  restingHighlight: ['43d0232d-28b5-46e5-8ca8-7230ba513728', '#f1f1fe00', '#34356d00'],
  trackRow: ['c847172c-1fdf-4aa1-9385-8d3b874860e8', '#e3e3fd00', '#42448f00'],
  trackRowPressed: ['8e379fb1-04f5-4d95-9ea1-0dfedc818e63', '#7979f6f9', '#34356d'],
  trackRowSelected: ['72749b3c-e624-492d-ae1e-4eff0544cf7c', '#7979f6f9', '#34356d'],
  trackRowHovered: ['0b6ee6be-c83f-4a73-b029-d196962adae9', '#e3e3fd', '#42448f'],
  playingPlaylistRow: ['7e0761d0-6039-4d0e-a695-b1d1972f4ea4', '#f1f1fe', '#34356d'],
  playingQueueRow: ['e1c591da-e17f-4958-a1c8-d3a5b9f6577a', '#e3e3fd', '#34356d'],
  menuHovered: ['ddc4ea11-2ed2-4b87-8548-3aada2be5138', '#f1f1fe', '#34356d'],
  primaryMenuText: ['8b949a5a-9bda-42f0-9747-eec3a4b66307', '#ffffff', '#ffffff'],
  primaryMenuHovered: ['968abed6-3376-4d5f-85fe-31ceeea27716', '#ffffff1a', '#ffffff1a'],
  primaryMenuPressed: ['bb15f528-d303-46cb-a197-2b02e89cd96f', '#ffffff3f', '#ffffff3f'],
  // Status
  alert: ['5b95d8da-9ccf-4111-8678-4270cd959451', '#e02954', '#e02954'],
  alertPressed: ['a066ae53-8746-48a5-89ea-8513dda9c78e', '#bb2246', '#bb2246'],
  alertHovered: ['c72b5a44-1311-435e-ae70-f7b378b895e4', '#e85e7f', '#e85e7f'],
  alertDisabled: ['71ef4a88-b317-40a2-838b-f63753961753', '#f3a9bb', '#6c1a2e'],
  alertButtonText: ['b0c4cf59-3194-4e86-a0d4-f26ca6c79b01', '#ffffff', '#ffffff'],
  alertButtonHoveredText: ['9c2f5b83-39d0-4bc0-8995-ffde1d111670', '#ffffff', '#ffffff'],
  alertButtonDisabledText: ['5705e405-d9f0-4596-8063-20c9b21807c7', '#ffffff', '#a0a2aa'],
  errorToast: ['e32b4f2a-eec5-4639-b592-fe63d8e41487', '#e02954', '#e02954'],
  downloaded: ['fcf778af-540b-463b-bcdc-f0ca134281f8', '#dc3ecc', '#dc3ecc'],
  succeeded: ['d7710056-3034-4c61-9665-53a2f0d63457', '#4fdca3', '#4fdca3'],
  warning: ['357633de-9240-4cc4-a432-758d30879a0f', '#ecb343', '#ecb343'],
  failed: ['54cb70b6-dd96-422b-8ccc-c129f4d3dd0d', '#e02954', '#e02954'],
  sampleRateEnabled: ['9f898d16-82c4-4509-bcaa-cb61b78c5b33', '#1f9d6b', '#4fdca3'],
  sampleRateDisabled: ['afabf41a-b820-4856-95bd-f786d2a80ab9', '#8b8e97', '#8b8e97'],
  sampleRateSupported: ['c432e706-9618-470c-98e0-626692c7b6a3', '#1f9d6b', '#4fdca3'],
  sampleRateUnsupported: ['6ffa25f2-045d-4dd3-980b-8dad0373e9ff', '#8b8e97', '#8b8e97'],
  // Icon buttons
  iconButtonIcon: ['275f58d8-2418-43bf-9927-c562e9933f15', '#ffffff', '#ffffff'],
  iconButtonDisabledIcon: ['32796e0c-69e9-4860-ab78-1a46e2eb9a8c', '#ffffff', '#ffffff'],
  toggleIconHovered: ['9831eb28-c86a-4633-8542-6172397bd724', '#c6c7ca', '#ffffff'],
  toggleIconDisabled: ['63f554f5-c170-45bc-bb6c-20e3ceeec08f', '#e4e4e4', '#ffffff'],
  lightToggleIconDisabled: ['69640b6e-22cb-4214-be47-130bb11dd328', '#727273', '#727273'],
  greyButtonDisabled: ['80c89714-4014-4bcf-b155-dc17f2127431', '#e4e4e4', '#e9e9e9'],
  greyButtonHovered: ['81412c43-44bc-49ea-bd9a-fd66a4ea4f29', '#f1f1f1', '#fbfbfb'],
  greyButtonPressed: ['ee9d2996-0e85-4359-9434-d8a899a9dc94', '#cdcccc', '#cfcfcf'],
  // Switches and sliders
  squareSwitchOff: ['5c2bf41b-ea9b-4def-8768-22b794830092', '#ffffff33', '#ffffff1f'],
  squareSwitchTrack: ['6d1bdb86-37ea-4cf8-95a6-8c74bcaa32d2', '#afb4e3', '#323451'],
  squareSwitchDisabledTrack: ['27ec5d08-0502-44ad-9600-5ef180552a64', '#ebebec', '#262626'],
  sliderThumb: ['8612f76a-0e90-43e7-89bc-3dfcad04889a', '#ffffff', '#ffffff'],
  sliderDisabledThumb: ['6f014616-4e45-41e7-8c96-43bcfc0cec72', '#ffffff', '#ffffff'],
  sliderDisabledTrack: ['6e858f05-64da-4e1f-ac97-23fdcbdda864', '#a5a5a5', '#a5a5a5'],
  flatSliderInactiveTrack: ['2debc529-b984-4137-bb79-d6548f93e92b', '#2c2c2e33', '#ffffff33'],
  flatSliderDisabledThumb: ['1c1d68c4-47eb-4c5d-ae0f-32b918d74bf1', '#2c2c2e2e', '#2c2c2e2e'],
  nodeSliderInactiveTrack: ['62cd967b-d260-48d3-9998-2d902378831a', '#c6c7ca', '#5d5f66'],
  // Over and beside pictures
  shadow: ['330b1008-3bdb-49fe-8064-6489c99028ee', '#0000003f', '#0000003f'],
  scrim: ['4d053ea7-1474-4a68-b6e2-acb44d1ff37a', '#000000cc', '#000000cc'],
  webSignInBarrier: ['4da04d9b-3f50-4231-8135-07ae6fe39bf3', '#ffffff99', '#0e131c99'],
  imageOverlay: ['edbe745c-c855-4a9a-bca5-c5184c0a4079', '#0000007f', '#ffffff66'],
  genreTint: ['b6c6af63-6e40-4952-8793-d22de77b3420', '#6362d3', '#5958b8'],
  mixTint: ['e1105038-5ea9-4bb5-b1a6-eabc562f96d1', '#8b8ae8', '#5c5bc9'],
  editorialTint1: ['5270beaa-8272-46c6-80dc-dc5215445e5c', '#5b5ad0', '#5b5ad0'],
  editorialTint2: ['87e7c24f-d46d-4637-9b58-2168e088670f', '#c2384f', '#c2384f'],
  editorialTint3: ['96c4e14c-95fd-4c7f-961d-8e9473df4837', '#0f7f78', '#0f7f78'],
  editorialTint4: ['3477620a-e4fc-43e4-a792-81b8aefe49d2', '#a65a12', '#a65a12'],
  editorialTint5: ['b1eee7ff-6ac1-4330-8ad7-682131dd3e62', '#8a3fa3', '#8a3fa3'],
  editorialCaption: ['41cc5b44-61fd-4d9a-84d5-6e6ea843b7b9', '#2c2c2e', '#21262e'],
  textOnBand: ['5bb263e5-856a-4a4a-a7a3-dc7c80dcf076', '#000000', '#000000'],
} as const satisfies ColorRows

/** The classic themes lack these. */
export const colorsOfNewerThemes = {
  menuShadow: ['ee67d5dd-5715-4902-ae37-00e828b4b9e7', '#00000040', '#00000080'],
  surfaceGradientStart: ['20807397-1be5-46a1-bf29-cddeb535f707', '#8585851e', '#ffffff1e'],
  surfaceGradientEnd: ['06587546-75ad-4099-9025-da1c5d8f05c0', '#85858500', '#ffffff00'],
  classicalBackgroundAccent: ['fe1f1dbb-7a37-49f2-8122-0e9edc5eb168', '#edeae4', '#504c3e'],
  classicalAccent: ['cca81eb1-a432-41d5-b99f-394e07516aad', '#8c6d2f', '#d8c48a'],
  homeAccentStart: ['8e81bd3c-491f-46eb-837d-991c9dfc225d', '#f7f7ff', '#24254d'],
  dspAccentStart: ['3d2b3353-a634-40c8-9ed2-f6d43141f684', '#effaff', '#1b2b45'],
  dspAccentMiddle: ['fbb9f7ad-75a8-4713-9451-0314c45c481a', '#f8fcff', '#141f30'],
  accentEnd: ['c5824b1c-0774-49bf-9740-0988df1071fe', '#ffffff00', '#0e131c00'],
  tabletAccent1: ['fa5d3408-263f-451a-ac9d-be0f7222405e', '#7574f3', '#898ceb'],
  tabletAccent2: ['b7db2916-03ff-43aa-b6e8-2a4c585bc3e2', '#f26b5e', '#c9544b'],
  tabletAccent3: ['eda935e6-0807-4324-91af-ba778b3c6f49', '#5fb3d9', '#599db0'],
  listenLaterStart: ['adaa83fc-ac57-4d6b-b129-31400c55e5e9', '#f7f7ff', '#24254d'],
  listenLaterEnd: ['071d17f1-c47f-4b02-b760-23af73270e32', '#effaff', '#15303d'],
  headphoneGraph: ['45b29c3c-a0d4-4c83-a1a8-6643ddbcc644', '#f1f1fe', '#21264a'],
  genreHeaderOverlay: ['4215d671-788f-41af-a4fd-e43ee43e26a3', '#00000033', '#0e131c66'],
  connected: ['29262e59-1754-4b3b-8d01-62e4ff7f1320', '#1f9d6b', '#4fdca3'],
  badgeFill: ['49edcc04-f144-433e-9f34-324dcb1c1355', '#ffffff', '#0e131c'],
  badgeOnFill: ['0b4f841b-adf4-4771-bde6-eb3a1e469670', '#2c2c2e', '#ffffff'],
  markBadgeOnFill: ['bc1c9cef-6801-4159-acf8-0c390164fe26', '#5f5ed6', '#a6a9f0'],
  listenLaterBadge: ['9f79ee28-9805-4b64-8777-f09a396f3375', '#6b6c70', '#c0c0c0'],
} as const satisfies ColorRows

/** The classic light theme lacks these. */
export const colorsOfAllButClassicLight = {
  editorialBar1: ['446f1da6-974f-46be-a396-067f43419496', '#9797f6', '#9797f6'],
  editorialBar2: ['c278bb92-a061-4e43-954b-a0eac044a0fe', '#f2788a', '#f2788a'],
  editorialBar3: ['8e6e7579-99ba-49ad-914f-b1e188fcc118', '#4fc4b6', '#4fc4b6'],
  editorialBar4: ['bddd4e41-967d-46af-abeb-545718d75373', '#ecb343', '#ecb343'],
  editorialBar5: ['85d98a65-be02-4631-92ae-4338729d735c', '#d68be8', '#d68be8'],
} as const satisfies ColorRows

/** The equaliser gives its bands these in turn; they are the same in all themes. */
export const bandColors = [
  ['d6218ee2-740d-4708-859c-36c898070a0c', '#c15263'],
  ['0c3a13c2-a622-4f9d-9fe8-9e70caedcc42', '#599db0'],
  ['685f7373-aedd-43e6-a427-b5470a7a7aa4', '#997bf5'],
  ['2e0483f4-4697-4df3-a7b1-f5d40577dca5', '#abaaaa'],
  ['2b94e264-5d13-486f-a106-943ba62e2507', '#5c9761'],
  ['dee193d3-16da-4ddf-861e-416f17c449bb', '#9a5891'],
  ['3a4d4e49-eb13-4607-8e02-c129c0374cce', '#79add2'],
  ['783480db-9256-435c-9f33-9868f4283f4e', '#c999c8'],
  ['a5721a74-cf73-4fdd-8edc-b78e408332f3', '#d67b48'],
  ['3401fee7-61a7-4ca4-abff-4e96cdb88554', '#3a86c5'],
  ['b3d5481b-313d-4cd7-bb2c-dbf181f13ce6', '#e0bb63'],
  ['51d55dbf-e4d1-4aab-b9e7-cca8ef0a7574', '#927dc7'],
  ['1fc33653-03ae-4d26-a4a4-9027b45167db', '#a4c082'],
  ['fcdec382-cff8-4e3e-94b9-86361b2a3405', '#e77a80'],
  ['aa54f766-5206-474a-9f45-aec3d30ff060', '#afafaf'],
  ['797dfa1f-b7a6-4924-97a2-a4108dfbabf2', '#9d9bc4'],
  ['a1aea1b2-9e62-4a0f-b1ff-7a259580bf60', '#bb362e'],
  ['30dfcbdd-97fa-40f6-8995-a68f845eb078', '#85c5bb'],
  ['e0e9b740-df18-4957-9219-24be17f75f62', '#ac7aa2'],
  ['2707a54f-aeb4-467a-aca3-66a3c0299739', '#d4562a'],
] as const

/** No view names these at present. They have one readable grey each, which will do for texts, lines and fills. */
export const unnamedColorIds = {
  inAll: `
  b85decb9-2ac4-40fb-87b7-8da11d83a2d4 c15a9010-7168-4397-9c7f-75f93210f8a2 276929d6-2211-4fbc-8ebd-034c89694a29
  5ed127ac-c53e-4a1b-af77-92cfcbf87311 bae51e16-df66-4d2e-a3bb-ef92f5b5b98a 9506e1c5-ef6d-4553-aec6-d7f9f0e2a8f5
  87e1e7a5-7112-47ec-8483-eadc147f8b18 6e927d23-4f26-41cb-9b83-75e5602f8ae8 a5df680d-4c32-444b-83a6-9449be2be69a
  4a4b92fb-4c28-45c2-9d75-72424bc56fb2 b7f150b3-ef25-4f94-85f1-32858dee3d57 aff9a905-bfa6-440d-900b-a6a02775663e
  f36e01a7-8281-44cf-bcc0-a27bb1b61552 3ab54184-a1ac-4add-a63e-c908a6f76a36 9e1bd942-6eaf-4b1c-bb81-c53e0187b02e
  3caaf71a-6810-45f4-b4ea-e23ff9b15f3e 898f1641-f496-4c8b-8f1d-fdf8977e2b1b 6b809e50-2f5a-4460-ae17-59aa7a979de2
  e1498c2c-d91c-4f00-939c-94d96be7b2a4 7da970e6-cd7d-46e4-bdde-d3c5679b559b 94c5bb94-9e3a-4093-9ce7-47acd72c94a1
  219e1d15-9636-4584-b72a-3617ab5cddb4 58c3b8fc-e17c-4474-8d5a-387762536d1e 08c8f6da-3541-46a5-8fd4-ca3426bdcf9f
  4317c46f-db34-4f3c-8c11-8040b4687b08 658a37db-bbd9-4489-88f5-743aba0d98be 7457baec-f3e8-4df2-a641-a33408e4b58c
  94ed8b2c-0529-4992-9f1e-c953bf346b58 bae1774d-865a-4f81-a9e8-f2e8dc95bee4 432ec299-ab91-42f0-a6a4-f94432c7c96f
  a266d36b-59a4-4f48-85d6-6f75a76b26f0 0485d394-a569-4428-ac6f-1782c0fded50 cf5ae7c0-8037-4446-95f2-443bd2dfc27d
  fcf0dc5c-48f5-4cbe-a7ae-88b477f683e4 2cd57410-2ca9-425b-a643-1d4e4ca01a9e 6b80920a-1fba-4757-9032-b7a2926a79c9
  ea6d90fe-d3c9-45ba-948a-834ba0e0590b 85103997-19ee-4672-b8a7-568d086966df bc828071-f95a-4525-bb3b-473793941330
  72fd5f09-3a72-4168-9897-4c4967d46420 69ff120a-e55d-49f0-a077-2e652bbf067f 32a5877f-c7d9-42a2-8621-8f006b0915df
  04a00ce8-cae3-42e4-8f67-b9f734b0f3d1 c80bfc32-6bb6-4f6a-b3fb-cd3b15ac4dd4 3c114dd1-9f03-43c1-81e7-190de9827d17
  add57678-aef2-43af-8c34-ef1eaccfaba4 9a129a9b-1a24-443d-b604-03326119e01c 643c443c-81be-472c-bc54-2d62af5048c2
  766a5112-2b92-407b-9f75-e5ba1c792153 c51c905d-743f-4d51-8b0b-46e2cc67e131 e8f32eda-c46d-4bab-b981-9513fede2572
  adf7b605-3074-4d2c-b3a0-b2d4ce506421 47d516f0-fcba-41e0-8932-55344e35d173 b64372d8-2dd8-4cf0-a61a-76b80968c50e
  `,
  inLightOnes: `
  6f8ffd96-88b4-4496-bfe4-4fa2f8787424 b68580c0-d915-4bac-aafa-2466024f1ec7
  `,
  inDarkOnes: `
  066de31a-2eb7-4c73-a1e0-dbe6748d6c9a 3141a56f-0e24-4aab-8d95-c39067968108 7af91fc5-e37e-4a8a-a5cc-33815f056c84
  ca9fb46f-aa92-4d6f-8d8e-73ccb084994e c3a9e14d-a207-4f46-9c05-ec92c84686d7 99e6c761-825a-4e3b-8d4a-47525a7fa613
  5f190701-8d83-4bb4-8075-21f3456745c0
  `,
  inNewerOnes: `
  cf53b13e-fb8e-4845-bac7-2cbf002de50f d41dc240-4194-4e02-8986-8625cd0af408 31725f4e-557f-4137-bb3d-0377695c8397
  b11ecf9b-c8ce-4914-bc9b-18900f71fa0d b147c517-c112-4225-ac1e-70ebf649326b 7a48024f-8228-46a2-91af-5aef1f8e506a
  4dca327e-f1d4-4025-896b-fdc31537d29c 9c7fd86e-3a56-4b5b-bd5c-cae35fea5df9 245d9fcc-25e0-40ac-b8ad-846c3e7d4f0a
  b82d3e78-7b54-45f1-9143-66df0c95928f e8ca322d-6eca-4d5e-b1e2-0b8adcf15c78 19102938-1a03-46da-8cbe-b35e6c562472
  7348e957-8a78-4884-942a-4b190fd12dc4 f17381b5-7db9-473e-8174-81a431010200 594abdb3-f9e8-4e66-aa6c-bf2aa5dad6f4
  f4aaf407-0eb5-4ea0-963e-e139f4095702 8cc77f50-6f39-4f1a-a850-e306601de981 83e41493-d9d2-4e8a-bf9e-a6a5adc50d43
  3ef918f9-e537-45c1-8f31-7e6b2f549454 a7746cfa-7631-4294-bd0c-38b21ec0c2fa 12d10257-9d5a-4d7c-827e-8fa94b39555b
  b7ab4dfe-9269-4549-a6e6-15292e59010b bee8fb12-7ce6-4b89-a26f-e1822a501709 e0ca39ac-2525-499b-a678-633a00aed64b
  19159e28-2ebd-40e2-bdaa-75bef05c0951 9a5f825d-1585-4a83-815e-ab1dab915da9
  `,
}
