/*
 * Translates the application's own records into those of the car's interface, and a play request
 * the other way. The functions keep no state; words come from the current language at the moment
 * of the call. Children and playback states carry their errors inside them, and both have them
 * worded by `errorForHost`, so a code reads the same to the driver wherever it turns up.
 */
import type {
  AndroidAutoError,
  ChildrenResult,
  MediaItemDto,
  PlaybackStateDto,
  PlayRequest,
  UiStringsDto,
} from '#platform/car/android_auto_api.ts'
import { type PlainMessage, S } from '#src/l10n/s.ts'
import type { BrowseChild, BrowseChildren } from './browse/browse_child.ts'
import type { PlayOptions } from './browse/play_target.ts'
import type { NowPlaying, SourceError, SourceErrorCode } from './domain.ts'

// The car's host has most of the application's words; here is what it calls or wants otherwise.

const messages: Readonly<Record<SourceErrorCode, PlainMessage>> = {
  notAuthenticated: 'pleaseLoginToUseLumo',
  noCore: 'androidAutoNoTarnServer',
  noProfile: 'noProfileSelected',
  offline: 'couldntConnectToYourTarnServer',
  connecting: 'androidAutoConnecting',
  browseFailed: 'couldNotLoadThisPage',
  notFound: 'somethingWentWrong',
  playbackRejected: 'couldntStartPlaybackTryAgain',
  searchUnavailable: 'somethingWentWrong',
  unknown: 'somethingWentWrong',
}

/**
 * `message` is the technical text and goes along unchanged; the driver's text depends on the code
 * alone.
 */
export const errorForHost = ({ code, message }: SourceError): AndroidAutoError => ({
  code,
  message,
  displayMessage: S.current[messages[code]],
})

/**
 * A row without a media type is passed on as a folder. The fallback stands after the spread, or
 * the row's own empty value would win.
 */
const itemForHost = (row: BrowseChild): MediaItemDto => ({ ...row, mediaType: row.mediaType ?? 'folder' })

export const childrenForHost = ({ items, error }: BrowseChildren): ChildrenResult => ({
  items: items.map(itemForHost),
  error: error && errorForHost(error),
})

/**
 * Milliseconds may come with fractions and leave as whole numbers: 1234.7 becomes 1234.
 */
export function playbackStateForHost(playing: NowPlaying): PlaybackStateDto {
  const { track, error } = playing
  // Without a track the spread adds nothing. With one, it has to come first, so that the fields
  // below replace the track's own of the same name, such as an untruncated `durationMs`.
  return {
    ...track,
    state: playing.status,
    positionMs: Math.trunc(playing.positionMs),
    durationMs: track?.durationMs && Math.trunc(track.durationMs),
    shuffleMode: playing.shuffle ? 'on' : 'off',
    repeatMode: playing.repeat,
    isDownloaded: track?.isDownloaded ?? false,
    nextAllowed: playing.nextAllowed,
    favorite: playing.favorite,
    radio: playing.radio,
    error: error && errorForHost(error),
  }
}

/** The music has gone with its server. */
export const nothingPlays = playbackStateForHost({
  status: 'stopped',
  favorite: 'unavailable',
  radio: 'hidden',
  positionMs: 0,
  nextAllowed: false,
  shuffle: false,
  repeat: 'off',
})

/**
 * Only the name of the action differs between the two records. The fields are picked one by one,
 * so a new field of the request doesn't reach playback until it is added here.
 */
export const playOptionsOf = ({
  playAction,
  shuffle,
  startingIndex,
  trackIds,
}: PlayRequest): PlayOptions => ({
  action: playAction,
  shuffle,
  startingIndex,
  trackIds,
})

/**
 * The texts for a missing login, profile or server and for connecting are the same as in
 * `messages`, so screen and error agree. They are a snapshot: after a change of language the host
 * needs a new one.
 */
export function textsForHost(): UiStringsDto {
  const s = S.current
  return {
    home: s.home,
    library: s.library,
    browse: s.browse,
    downloads: s.downloads,
    notLoggedIn: s.pleaseLoginToUseLumo,
    loginPrompt: s.loginToYourTarnAccount,
    profileNotSelected: s.noProfileSelected,
    noTarnServer: s.androidAutoNoTarnServer,
    coreNotReady: s.androidAutoConnecting,
  }
}
