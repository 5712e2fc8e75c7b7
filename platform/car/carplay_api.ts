import {
  bytes,
  enumeration,
  flag,
  float,
  integer,
  listOf,
  optional,
  record,
  text,
  type ValueOf,
} from '../channels/kinds.ts'
import { type Caller, channelApi, operation, type Server } from '../channels/operations.ts'

// The screens of a car that leaves their look to its own host: the application says what is on them. Numbers and orders are
// those that the host knows; names are ours.

export const ScreenKind = enumeration('ScreenKind', 129, [
  'home',
  'search',
  'libraryRoot',
  'libraryAlbums',
  'libraryArtists',
  'playlists',
  'playlistDetail',
  'albumDetail',
  'artistDetail',
  'genreDetail',
  'mixDetail',
  'tarnPlaylistDetail',
  'downloads',
  'queue',
  'recentlyAddedList',
  'recentlyPlayedList',
  'newReleasesList',
  'playlistsByTarnList',
  'listenLaterList',
  'nowPlayingLinks',
])
export type ScreenKind = ValueOf<typeof ScreenKind>

export const ActionKind = enumeration('ActionKind', 130, [
  /** The host does that by itself. */
  'pushScreen',
  'playItem',
  'toggleShuffle',
  'cycleRepeat',
  'toggleFavorite',
  'toggleRadio',
  'none',
])
export type ActionKind = ValueOf<typeof ActionKind>

export const PlayBehavior = enumeration('PlayBehavior', 131, [
  'album',
  'albumDisc',
  'track',
  'artistPopular',
  'artistRadio',
  'genreRadio',
  'playlist',
  'tarnPlaylist',
  'mix',
  'downloads',
  'libraryShuffle',
  'queueJump',
  'continueListening',
])
export type PlayBehavior = ValueOf<typeof PlayBehavior>

export const RootStateKind = enumeration('RootStateKind', 132, ['unknown', 'ready'])
export type RootStateKind = ValueOf<typeof RootStateKind>

export const LogLevel = enumeration('LogLevel', 133, ['fine', 'info', 'warning', 'severe'])
export type LogLevel = ValueOf<typeof LogLevel>

export const RepeatMode = enumeration('RepeatMode', 134, ['off', 'one', 'all'])
export type RepeatMode = ValueOf<typeof RepeatMode>

export const ShuffleMode = enumeration('ShuffleMode', 135, ['on', 'off'])
export type ShuffleMode = ValueOf<typeof ShuffleMode>

export const FavoriteState = enumeration('FavoriteState', 136, ['unavailable', 'notFavorite', 'favorite'])
export type FavoriteState = ValueOf<typeof FavoriteState>

export const RadioMode = enumeration('RadioMode', 137, ['on', 'off'])
export type RadioMode = ValueOf<typeof RadioMode>

export const PlaceholderKind = enumeration('PlaceholderKind', 138, [
  'album',
  'artist',
  'playlist',
  'genre',
  'mix',
  'track',
  'icon',
  'radio',
  'shuffle',
  'play',
  'categoryAlbums',
  'categoryPlaylists',
  'categoryArtists',
  'categoryDownloads',
  'none',
])
export type PlaceholderKind = ValueOf<typeof PlaceholderKind>

export const MediaKind = enumeration('MediaKind', 139, [
  'album',
  'artist',
  'track',
  'playlist',
  'mix',
  'genre',
  /** Its id is an image's address. */
  'image',
])
export type MediaKind = ValueOf<typeof MediaKind>

export const ScreenRef = record('ScreenRef', 149, {
  kind: ScreenKind,
  /** Of what the screen shows, or of a part of a long list. */
  id: optional(text),
})
export type ScreenRef = ValueOf<typeof ScreenRef>

export const PlayTarget = record('PlayTarget', 150, {
  behavior: PlayBehavior,
  objectId: text,
  /** The track that was tapped, and its place in the list. */
  fromTrackId: optional(text),
  fromIndex: optional(integer),
  shuffle: flag,
})
export type PlayTarget = ValueOf<typeof PlayTarget>

/** What a tap does. */
export const ActionRef = record('ActionRef', 151, {
  kind: ActionKind,
  screenRef: optional(ScreenRef),
  playTarget: optional(PlayTarget),
  /** Of the new screen, until it has its own. */
  loadingTitle: optional(text),
})
export type ActionRef = ValueOf<typeof ActionRef>

export const ImageKey = record('ImageKey', 152, { kind: MediaKind, objectId: text })
export type ImageKey = ValueOf<typeof ImageKey>

export const RowData = record('RowData', 153, {
  /** No other row of the screen has it. */
  rowId: text,
  title: text,
  subtitle: optional(text),
  imageKey: optional(ImageKey),
  /** Shown until there is a picture, or in its place. */
  placeholder: PlaceholderKind,
  enabled: flag,
  downloadBadge: flag,
  explicitBadge: flag,
  showsSpinnerOnTap: flag,
  action: ActionRef,
})
export type RowData = ValueOf<typeof RowData>

export const CoverData = record('CoverData', 154, {
  /** May be empty. */
  subtitle: text,
  imageKey: ImageKey,
  title: text,
  action: ActionRef,
  enabled: flag,
})
export type CoverData = ValueOf<typeof CoverData>

export const ImageRowData = record('ImageRowData', 155, {
  title: text,
  covers: listOf(CoverData),
  titleAction: ActionRef,
})
export type ImageRowData = ValueOf<typeof ImageRowData>

export const SectionData = record('SectionData', 156, {
  header: optional(text),
  /** Its letter in the list's index. */
  indexTitle: optional(text),
  seeMoreAction: optional(ActionRef),
  rows: listOf(RowData),
  /** Shown in place of rows. */
  imageRow: optional(ImageRowData),
})
export type SectionData = ValueOf<typeof SectionData>

export const ScreenData = record('ScreenData', 157, {
  /** What the host calls the open screen. */
  screenId: text,
  title: text,
  sections: listOf(SectionData),
  emptyTitle: optional(text),
  /** Shown where there are no rows. */
  emptySubtitle: optional(text),
  showAssistantCell: flag,
})
export type ScreenData = ValueOf<typeof ScreenData>

export const TabSpec = record('TabSpec', 158, {
  tabId: text,
  title: text,
  systemIconName: text,
  screenRef: ScreenRef,
})
export type TabSpec = ValueOf<typeof TabSpec>

export const RootState = record('RootState', 159, {
  kind: RootStateKind,
  /** Where it is ready. */
  tabs: optional(listOf(TabSpec)),
})
export type RootState = ValueOf<typeof RootState>

export const UpNextSpec = record('UpNextSpec', 160, { button: text, queue: text })
export type UpNextSpec = ValueOf<typeof UpNextSpec>

/** The buttons beside what plays. */
export const NowPlayingConfig = record('NowPlayingConfig', 161, {
  shuffleMode: ShuffleMode,
  repeatMode: RepeatMode,
  favorite: FavoriteState,
  radioMode: RadioMode,
  upNext: optional(UpNextSpec),
  enabled: flag,
  albumArtistTap: optional(ActionRef),
})
export type NowPlayingConfig = ValueOf<typeof NowPlayingConfig>

export const AlertSpec = record('AlertSpec', 162, { message: text, dismissLabel: text })
export type AlertSpec = ValueOf<typeof AlertSpec>

/** What the car can show. */
export const HostLimits = record('HostLimits', 163, {
  items: integer,
  sections: integer,
  gridImages: integer,
  tabs: integer,
  titledCovers: flag,
  /** In points. */
  displayWidth: float,
  displayHeight: float,
  /** Pixels to a point. */
  displayScale: float,
})
export type HostLimits = ValueOf<typeof HostLimits>

export const ActionResult = record('ActionResult', 164, { ok: flag, errorMessage: optional(text) })
export type ActionResult = ValueOf<typeof ActionResult>

/** What the host says by itself. */
export const HostTexts = record('HostTexts', 165, {
  loading: text,
  pleaseWait: text,
  somethingWentWrong: text,
  couldNotLoadPage: text,
  seeMore: text,
  dismiss: text,
  pleaseConnectToCore: text,
})
export type HostTexts = ValueOf<typeof HostTexts>

// The host calls each screen by a `screenId`, and each time that it opens it by a `registrationId`. A car is a scene; what is
// told of it is numbered, since it may arrive in another order.

/** What the host asks of the application. */
export const CarPlayAppApi = channelApi('tarn_carplay_native.CarPlayAppApi', {
  getRootState: operation([], RootState),
  getScreenData: operation([ScreenRef, text, text], ScreenData),
  getNowPlayingConfig: operation([], NowPlayingConfig),
  /** Gives an encoded picture of about that many pixels, if there is one. */
  requestImage: operation([ImageKey, integer], optional(bytes)),
  executeAction: operation([ActionRef], ActionResult),
  onScreenDisposed: operation([text, text]),
  onTabSelected: operation([text]),
  /** With whether the car was playing something of its own. */
  onCarPlayConnected: operation([text, integer, flag]),
  onCarPlayDisconnected: operation([text, integer]),
  limitsChanged: operation([HostLimits]),
  /** With a tag before the message. */
  log: operation([LogLevel, text, text]),
})
export type CarPlayAppApi = Caller<typeof CarPlayAppApi>
export type CarPlayAppApiServer = Server<typeof CarPlayAppApi>

/** What the application tells the host. Whoever answers it has an `instanceId`, higher than all before; news are numbered. */
export const CarPlayHostApi = channelApi('tarn_carplay_native.CarPlayHostApi', {
  /** From then on, or no longer, the application answers. */
  setDartReady: operation([integer, flag]),
  setStrings: operation([integer, HostTexts]),
  /** What the car shows while the application doesn't answer. */
  setUnavailableMessage: operation([text]),
  rootStateChanged: operation([integer, integer]),
  screenDataChanged: operation([integer, integer, text, text, ScreenData]),
  nowPlayingChanged: operation([integer, integer, NowPlayingConfig]),
  popToRoot: operation([integer]),
  /** With an id of its own. */
  showAlert: operation([integer, text, AlertSpec]),
})
export type CarPlayHostApi = Caller<typeof CarPlayHostApi>
