/*
 * Declares the messages and the two sets of calls that pass between the application and the car's
 * host, and derives the TypeScript types from these declarations, so that a change is made in one
 * place. Enumerations come first, then the records that use them, then the APIs that use both. As
 * constants they must stand before whatever refers to them, which is why the numbers of the
 * records don't run in order. `AndroidAutoHost` calls the first API and serves the second.
 */
import {
  enumeration,
  flag,
  integer,
  listOf,
  mapOf,
  optional,
  record,
  text,
  type ValueOf,
} from '../channels/kinds.ts'
import { type Caller, channelApi, operation, type Server } from '../channels/operations.ts'

// What the application and the car's host say to each other. The host on the phone draws the car's screen; the application
// offers the rows and plays. Numbers and orders are those that the host knows.

export const PlaybackState = enumeration('PlaybackState', 129, ['loading', 'playing', 'paused', 'stopped'])
/**
 * One name serves for the constant and for the type of its values, here and below. TypeScript
 * keeps the two apart, and a plain import brings both.
 */
export type PlaybackState = ValueOf<typeof PlaybackState>

export const ShuffleMode = enumeration('ShuffleMode', 130, ['on', 'off'])
export type ShuffleMode = ValueOf<typeof ShuffleMode>

/**
 * This order belongs to the messages. The car's repeat button steps through the modes in another
 * one: off, all, one.
 */
export const RepeatMode = enumeration('RepeatMode', 131, ['off', 'one', 'all'])
export type RepeatMode = ValueOf<typeof RepeatMode>

/**
 * "unavailable" isn't the same as "notFavorite": the host then gives the player no favorite state
 * at all, instead of one that is off.
 */
export const FavoriteState = enumeration('FavoriteState', 132, ['unavailable', 'notFavorite', 'favorite'])
export type FavoriteState = ValueOf<typeof FavoriteState>

export const RadioMode = enumeration('RadioMode', 133, ['on', 'off'])
export type RadioMode = ValueOf<typeof RadioMode>

/**
 * What is shown, in contrast to `RadioMode`, which is what can be set. "hidden" leaves the player
 * without a radio state.
 */
export const RadioState = enumeration('RadioState', 134, ['hidden', 'off', 'on'])
export type RadioState = ValueOf<typeof RadioState>

/**
 * The host relies on this after a spoken wish: on "nothingToPlay" it opens the search results,
 * unless any music would do and some is playing already.
 */
export const PlayDispatch = enumeration('PlayDispatch', 135, ['started', 'nothingToPlay'])
export type PlayDispatch = ValueOf<typeof PlayDispatch>

/**
 * The host keeps the last one that it was told and explains empty screens by it. It has words for
 * each state except "chosenOffline" and "online".
 */
export const CarConnectionStatus = enumeration('CarConnectionStatus', 136, [
  'chosenOffline',
  'notSignedIn',
  'noCore',
  'noProfile',
  'starting',
  'connecting',
  'online',
])
export type CarConnectionStatus = ValueOf<typeof CarConnectionStatus>

export const DownloadsAvailability = enumeration('DownloadsAvailability', 137, ['available', 'unavailable'])
export type DownloadsAvailability = ValueOf<typeof DownloadsAvailability>

export const MediaItemType = enumeration('MediaItemType', 138, [
  'album',
  'artist',
  'composer',
  'playlist',
  'mix',
  'tarnPlaylist',
  'track',
  'composition',
  'genre',
  'folder',
])
export type MediaItemType = ValueOf<typeof MediaItemType>

export const SearchCategory = enumeration('SearchCategory', 139, [
  'none',
  'album',
  'artist',
  'composer',
  'genre',
  'playlist',
  'title',
])
export type SearchCategory = ValueOf<typeof SearchCategory>

export const PlayAction = enumeration('PlayAction', 140, [
  'none',
  'playFromHere',
  'playNow',
  'addNext',
  'queue',
  'startRadio',
  'shuffle',
  'addNextFromHere',
  'queueFromHere',
])
export type PlayAction = ValueOf<typeof PlayAction>

export const LogLevel = enumeration('LogLevel', 141, [
  'all',
  'finest',
  'finer',
  'fine',
  'config',
  'info',
  'warning',
  'severe',
  'shout',
  'off',
])
export type LogLevel = ValueOf<typeof LogLevel>

/**
 * The name of the code can reach the driver: the host shows it when an error has no
 * `displayMessage`.
 */
export const AndroidAutoErrorCode = enumeration('AndroidAutoErrorCode', 142, [
  'notAuthenticated',
  'noCore',
  'noProfile',
  'offline',
  'connecting',
  'browseFailed',
  'notFound',
  'playbackRejected',
  'searchUnavailable',
  'unknown',
])
export type AndroidAutoErrorCode = ValueOf<typeof AndroidAutoErrorCode>

/**
 * Set by the parent for all its children. With "gridWithListActions" the children that can be
 * opened become tiles and the others rows, so an album is a tile and a "shuffle all" that only
 * plays is a row.
 */
export const ChildrenStyle = enumeration('ChildrenStyle', 143, ['grid', 'list', 'gridWithListActions'])
export type ChildrenStyle = ValueOf<typeof ChildrenStyle>

/**
 * Set on a single item, where it overrules the `childrenStyle` of its parent.
 */
export const ItemStyle = enumeration('ItemStyle', 144, ['grid', 'list'])
export type ItemStyle = ValueOf<typeof ItemStyle>

export const MediaIcon = enumeration('MediaIcon', 145, [
  'home',
  'library',
  'browse',
  'downloads',
  'albums',
  'artists',
  'playlists',
  'genres',
  'play',
  'radio',
  'shuffle',
])
export type MediaIcon = ValueOf<typeof MediaIcon>

export const AndroidAutoError = record('AndroidAutoError', 154, {
  code: AndroidAutoErrorCode,
  /** For logs. */
  message: optional(text),
  /** For the driver. */
  displayMessage: optional(text),
})
export type AndroidAutoError = ValueOf<typeof AndroidAutoError>

/**
 * `isBrowsable` and `isPlayable` are independent: an item can open, play, do both or do neither.
 * `mediaId` goes back to the application unchanged, in `getChildren` to open the item and in
 * `playMediaId` to play it.
 */
export const MediaItemDto = record('MediaItemDto', 146, {
  mediaId: text,
  title: text,
  subtitle: optional(text),
  /** What `resolveArtwork` makes a picture of. */
  artworkUri: optional(text),
  isBrowsable: flag,
  isPlayable: flag,
  mediaType: MediaItemType,
  /** How its children are laid out. */
  childrenStyle: optional(ChildrenStyle),
  icon: optional(MediaIcon),
  /** The heading that it shares with its neighbours. */
  groupTitle: optional(text),
  singleItemStyle: optional(ItemStyle),
})
export type MediaItemDto = ValueOf<typeof MediaItemDto>

export const PageRequest = record('PageRequest', 155, { offset: integer, pageSize: integer })
export type PageRequest = ValueOf<typeof PageRequest>

/**
 * An error can come along with items; the host shows both. It asks without a page and doesn't
 * follow `nextPage`, so whatever isn't in `items` stays unseen there.
 */
export const ChildrenResult = record('ChildrenResult', 147, {
  items: listOf(MediaItemDto),
  nextPage: optional(PageRequest),
  error: optional(AndroidAutoError),
})
export type ChildrenResult = ValueOf<typeof ChildrenResult>

/**
 * `AndroidAutoHost` fills in only `rawQuery`, so the application has to manage without the other
 * two.
 */
export const SearchQuery = record('SearchQuery', 148, {
  /** What the driver said or typed. */
  rawQuery: text,
  category: optional(SearchCategory),
  structured: optional(mapOf(text)),
})
export type SearchQuery = ValueOf<typeof SearchQuery>

export const SearchResult = record('SearchResult', 149, {
  items: listOf(MediaItemDto),
  error: optional(AndroidAutoError),
})
export type SearchResult = ValueOf<typeof SearchResult>

/**
 * Refines `playMediaId` and may be left out, as the host does when a row is pressed.
 */
export const PlayRequest = record('PlayRequest', 150, {
  playAction: PlayAction,
  shuffle: flag,
  startingIndex: optional(integer),
  trackIds: optional(listOf(text)),
  objectType: optional(MediaItemType),
})
export type PlayRequest = ValueOf<typeof PlayRequest>

/**
 * The whole state at one moment, not a change to the one before: the host replaces what it had.
 * Without a `title` it shows no player. `positionMs` holds for the time of the message, so the
 * host notes when it came.
 */
export const PlaybackStateDto = record('PlaybackStateDto', 151, {
  state: PlaybackState,
  positionMs: integer,
  durationMs: optional(integer),
  bufferedPositionMs: optional(integer),
  title: optional(text),
  artist: optional(text),
  albumTitle: optional(text),
  artworkUri: optional(text),
  trackId: optional(text),
  queueItemId: optional(text),
  shuffleMode: ShuffleMode,
  repeatMode: RepeatMode,
  isDownloaded: flag,
  nextAllowed: flag,
  favorite: FavoriteState,
  radio: RadioState,
  error: optional(AndroidAutoError),
})
export type PlaybackStateDto = ValueOf<typeof PlaybackStateDto>

/**
 * `queueItemId` names the entry, not the track, and is what `seekToMediaItem` is called with when
 * the entry is chosen.
 */
export const QueueItemDto = record('QueueItemDto', 153, {
  queueItemId: text,
  trackId: optional(text),
  title: text,
  artist: optional(text),
  artworkUri: optional(text),
})
export type QueueItemDto = ValueOf<typeof QueueItemDto>

/**
 * The host shows the queue from `currentIndex` on: with five items and index 2 it lists the last
 * three. A missing index counts as 0.
 */
export const QueueDto = record('QueueDto', 152, {
  items: listOf(QueueItemDto),
  currentIndex: optional(integer),
})
export type QueueDto = ValueOf<typeof QueueDto>

/** The texts of the host's own screens. */
export const UiStringsDto = record('UiStringsDto', 156, {
  home: text,
  library: text,
  browse: text,
  downloads: text,
  notLoggedIn: text,
  loginPrompt: text,
  profileNotSelected: text,
  noTarnServer: text,
  coreNotReady: text,
})
export type UiStringsDto = ValueOf<typeof UiStringsDto>

export const LogEntry = record('LogEntry', 157, { level: LogLevel, message: text, tag: optional(text) })
export type LogEntry = ValueOf<typeof LogEntry>

/** What the host asks of the application. */
export const AndroidAutoAppApi = channelApi('tarn_android_auto_native.AndroidAutoAppApi', {
  /** Answers all children, whatever page is asked for. */
  getChildren: operation([text, optional(PageRequest)], ChildrenResult),
  search: operation([SearchQuery], SearchResult),
  play: operation([]),
  pause: operation([]),
  next: operation([]),
  previous: operation([]),
  /** To a place in milliseconds. */
  seekTo: operation([integer]),
  setShuffleMode: operation([ShuffleMode]),
  setRepeatMode: operation([RepeatMode]),
  setFavorite: operation([flag]),
  setRadioMode: operation([RadioMode]),
  /** To an entry of the queue. */
  seekToMediaItem: operation([text]),
  playMediaId: operation([text, optional(PlayRequest)], PlayDispatch),
  playFromSearch: operation([SearchQuery], PlayDispatch),
  getDownloadsAvailability: operation([], DownloadsAvailability),
  getUiStrings: operation([], UiStringsDto),
  requestPlaybackResync: operation([]),
  /** Gives the path of a picture of about that many pixels. */
  resolveArtwork: operation([text, integer], text),
  sendLog: operation([LogEntry]),
})
/**
 * The same declaration seen from its two ends: the host holds the caller, and the application
 * implements the server.
 */
export type AndroidAutoAppApi = Caller<typeof AndroidAutoAppApi>
export type AndroidAutoAppApiServer = Server<typeof AndroidAutoAppApi>

/** What the application tells the host. */
export const AndroidAutoHostApi = channelApi('tarn_android_auto_native.AndroidAutoHostApi', {
  onPlaybackStateChanged: operation([PlaybackStateDto]),
  onQueueChanged: operation([QueueDto]),
  /** With the ids whose children are others now. */
  onBrowseContentChanged: operation([listOf(text)]),
  onCarConnectionChanged: operation([CarConnectionStatus]),
  onError: operation([AndroidAutoError]),
})
/**
 * For the application's end. The host implements this API and so has no use for the caller.
 */
export type AndroidAutoHostApi = Caller<typeof AndroidAutoHostApi>
