import {
  enumeration,
  flag,
  integer,
  listOf,
  optional,
  record,
  text,
  type ValueOf,
} from '../channels/kinds.ts'

// What a car has made of the screens that it was given, and how somebody else may use them. For programs that test a car's
// host, which exchange these with it in the same bytes as the operations of the API; nothing here calls them.

export const InstalledImageState = enumeration('InstalledImageState', 140, ['none', 'symbol', 'bitmap'])
export type InstalledImageState = ValueOf<typeof InstalledImageState>

export const InstalledBadge = enumeration('InstalledBadge', 141, ['none', 'download', 'explicit', 'unknown'])
export type InstalledBadge = ValueOf<typeof InstalledBadge>

export const InstalledAffordanceKind = enumeration('InstalledAffordanceKind', 142, [
  'seeMore',
  'sectionTitle',
])
export type InstalledAffordanceKind = ValueOf<typeof InstalledAffordanceKind>

export const InstalledAlertKind = enumeration('InstalledAlertKind', 143, ['alert', 'actionSheet'])
export type InstalledAlertKind = ValueOf<typeof InstalledAlertKind>

export const InstalledAlertActionStyle = enumeration('InstalledAlertActionStyle', 144, [
  'standard',
  'cancel',
  'destructive',
  'unknown',
])
export type InstalledAlertActionStyle = ValueOf<typeof InstalledAlertActionStyle>

export const InstalledAssistantPosition = enumeration('InstalledAssistantPosition', 145, [
  'top',
  'bottom',
  'unknown',
])
export type InstalledAssistantPosition = ValueOf<typeof InstalledAssistantPosition>

export const InstalledAssistantVisibility = enumeration('InstalledAssistantVisibility', 146, [
  'off',
  'always',
  'whileLimitedUIActive',
  'unknown',
])
export type InstalledAssistantVisibility = ValueOf<typeof InstalledAssistantVisibility>

export const InstalledAssistantAction = enumeration('InstalledAssistantAction', 147, [
  'playMedia',
  'startCall',
  'unknown',
])
export type InstalledAssistantAction = ValueOf<typeof InstalledAssistantAction>

export const DriveKind = enumeration('DriveKind', 148, [
  'tap',
  'selectTab',
  'pop',
  'popToRoot',
  'push',
  'nowPlayingButton',
  'alertAction',
  'forceSelectTab',
  'forceNowPlayingButton',
])
export type DriveKind = ValueOf<typeof DriveKind>

/** How a picture has arrived; its size is in pixels. */
export const InstalledImage = record('InstalledImage', 166, {
  state: InstalledImageState,
  width: optional(integer),
  height: optional(integer),
  hash: optional(text),
})
export type InstalledImage = ValueOf<typeof InstalledImage>

/** The row of the car's own assistant. */
export const InstalledAssistantCell = record('InstalledAssistantCell', 172, {
  position: InstalledAssistantPosition,
  visibility: InstalledAssistantVisibility,
  action: InstalledAssistantAction,
})
export type InstalledAssistantCell = ValueOf<typeof InstalledAssistantCell>

/** A row as the car shows it. */
export const InstalledRow = record('InstalledRow', 167, {
  rowId: text,
  text: optional(text),
  detailText: optional(text),
  enabled: flag,
  tappable: flag,
  displayed: flag,
  /** Its section, and its place there. */
  indexPath: listOf(optional(integer)),
  image: optional(InstalledImage),
  badge: InstalledBadge,
})
export type InstalledRow = ValueOf<typeof InstalledRow>

/** A link in the heading of a section. */
export const InstalledAffordance = record('InstalledAffordance', 168, {
  kind: InstalledAffordanceKind,
  text: optional(text),
  enabled: flag,
  tappable: flag,
  itemIndex: integer,
})
export type InstalledAffordance = ValueOf<typeof InstalledAffordance>

/** A strip of covers. */
export const InstalledImageRow = record('InstalledImageRow', 169, {
  text: optional(text),
  enabled: flag,
  tappable: flag,
  coverCount: integer,
  /** Of each cover, where the host tells. */
  coversEnabled: optional(listOf(optional(flag))),
  covers: listOf(InstalledImage),
})
export type InstalledImageRow = ValueOf<typeof InstalledImageRow>

export const InstalledSection = record('InstalledSection', 170, {
  header: optional(text),
  itemCount: integer,
  affordances: listOf(InstalledAffordance),
  imageRow: optional(InstalledImageRow),
})
export type InstalledSection = ValueOf<typeof InstalledSection>

/** All rows of a screen, and how the car has laid them out. */
export const InstalledScreen = record('InstalledScreen', 171, {
  screenId: text,
  title: optional(text),
  tabTitle: optional(text),
  emptyTitle: optional(text),
  emptySubtitle: optional(text),
  sections: listOf(InstalledSection),
  tabIndex: optional(integer),
  rows: listOf(InstalledRow),
  sectionCount: integer,
  itemCount: integer,
  assistantCell: optional(InstalledAssistantCell),
})
export type InstalledScreen = ValueOf<typeof InstalledScreen>

export const InstalledAlertAction = record('InstalledAlertAction', 173, {
  title: text,
  style: InstalledAlertActionStyle,
})
export type InstalledAlertAction = ValueOf<typeof InstalledAlertAction>

export const InstalledAlert = record('InstalledAlert', 174, {
  kind: InstalledAlertKind,
  titleVariants: listOf(text),
  message: optional(text),
  actions: listOf(InstalledAlertAction),
})
export type InstalledAlert = ValueOf<typeof InstalledAlert>

/** One of the screens that lie over each other. */
export const StackEntry = record('StackEntry', 175, {
  screenId: text,
  title: optional(text),
})
export type StackEntry = ValueOf<typeof StackEntry>

export const InstalledNowPlayingButton = record('InstalledNowPlayingButton', 176, {
  kind: text,
  glyph: optional(text),
  selected: flag,
  enabled: flag,
})
export type InstalledNowPlayingButton = ValueOf<typeof InstalledNowPlayingButton>

export const InstalledNowPlaying = record('InstalledNowPlaying', 177, {
  buttons: listOf(InstalledNowPlayingButton),
  upNextEnabled: flag,
  upNextTitle: optional(text),
})
export type InstalledNowPlaying = ValueOf<typeof InstalledNowPlaying>

/** What a car shows just now. */
export const InstalledSnapshot = record('InstalledSnapshot', 178, {
  connected: flag,
  onScreen: flag,
  stack: listOf(StackEntry),
  screens: listOf(InstalledScreen),
  selectedTabId: optional(text),
  /** The host's own limits. */
  maximumItemCount: integer,
  maximumSectionCount: integer,
  nowPlaying: optional(InstalledNowPlaying),
  alert: optional(InstalledAlert),
})
export type InstalledSnapshot = ValueOf<typeof InstalledSnapshot>

/** One step on that screen, by what it is done to. */
export const DriveRequest = record('DriveRequest', 179, {
  kind: DriveKind,
  screenId: optional(text),
  rowId: optional(text),
  tabId: optional(text),
  button: optional(text),
  actionIndex: optional(integer),
})
export type DriveRequest = ValueOf<typeof DriveRequest>

/** What has come of it, and where it has led. */
export const DriveResult = record('DriveResult', 180, {
  ok: flag,
  error: optional(text),
  route: optional(text),
})
export type DriveResult = ValueOf<typeof DriveResult>
