/*
 * Defines the fixed set of playback errors and the texts shown for them, and extracts failure
 * details from the engine's debug output. Two tables list the errors, one for those that stop
 * playback and one for those passed over; membersOf makes one KnownError of each row, and
 * TransportError collects them by name. Titles and subtitles are kept as message keys and looked
 * up only when shown, so an error doesn't depend on the language.
 */
import type { englishMessages } from '#src/l10n/messages_en.ts'

/** Whether an error ends what is playing, or is passed over. */
export type TransportErrorInterruptionClass = 'stop' | 'ignore'

type Texts = Readonly<typeof englishMessages>
/**
 * Keeps the keys whose message is a plain string; the others become never and drop out of the
 * union. A lookup by TextKey therefore always gives text that can be shown as it is.
 */
type TextKey = { [Key in keyof Texts]: Texts[Key] extends string ? Key : never }[keyof Texts]
type Row = readonly [id: string, title: TextKey, subtitle?: TextKey]

/**
 * The keys become the names of the errors, and `as const` keeps them exact for TransportErrorName
 * while `satisfies` checks each row's text keys. The ids are written out because they don't follow
 * from the names by one rule: some begin with playback_uri, others with playbackUri.
 */
const stopping = {
  playbackIssuesRetrying: ['playback_issues_retrying', 'poorConnection'],
  timeoutPlaybackEngineTrackOnline: ['timeout_playbackengine_track_online', 'poorConnection'],
  timeoutPlaybackEngineOther: ['timeout_playbackengine_other', 'poorConnection'],
  timeoutMissingMetadata: ['timeout_missing_metadata', 'poorConnection'],
  playbackFailedCorruptMedia: ['playback_failed_corrupt_media', 'corruptMedia'],
  playbackFailedDevice: ['playback_failed_device', 'audioDeviceError'],
  playbackFailedOpen: ['playback_failed_open', 'poorConnection'],
  playbackFailedError: ['playback_failed_error', 'unexpectedPlaybackError'],
  playbackUriNotLoggedInTidal: ['playback_uri_not_logged_in_tidal', 'tidalIsNotLoggedIn'],
  playbackUriNotLoggedInQobuz: ['playback_uri_not_logged_in_qobuz', 'qobuzIsNotLoggedIn'],
  playbackUriErrorTidal: ['playback_uri_error_tidal', 'problemCommunicatingWithTidal'],
  playbackUriErrorQobuz: ['playback_uri_error_qobuz', 'problemCommunicatingWithQobuz'],
  playbackUriNotAvailableForStreamingTidal: [
    'playbackUri_not_available_for_streaming_tidal',
    'tidalTrackIsNotAvailableInYourRegion',
  ],
  playbackUriNotAvailableForStreamingQobuz: [
    'playbackUri_not_available_for_streaming_qobuz',
    'qobuzTrackIsNotAvailableInYourRegion',
  ],
  nugsContentGeoBlocked: ['nugs_content_geo_blocked', 'thisContentMayNotBeAvailableCheckWithNugs'],
  playbackUriKKBoxPlayingOnAnotherDevice: [
    'playback_uri_kkbox_playing_on_another_device',
    'kkboxIsPlayingOnAnotherDevice',
  ],
  playbackUri404ServerError: ['playback_uri_404_server_error', 'trackIsNotAvailable'],
  playbackInfo404ServerError: ['playback_info_404_server_error', 'trackIsNotAvailable'],
  playbackUri401Or403ServerError: ['playback_uri_401_403_server_error', 'unauthorized'],
  playbackInfo401And403ServerError: ['playback_info_401_403_server_error', 'unauthorized'],
  playbackUri4xxServerError: ['playback_uri_4xx_server_error', 'unexpectedPlaybackError'],
  playbackInfo4xxServerError: ['playback_info_4xx_server_error', 'unexpectedPlaybackError'],
  metadataGeneralTimeout: ['metadata_general_timeout', 'poorConnection'],
  tarnRadioCantStart: ['tarnradio_cant_start', 'cantStartTarnRadio'],
  usbDriverErrorOpeningDevice: ['usbdriver_open_device_error', 'errorOpeningUSBDAC'],
  timeoutPlaybackEngineTrackCache: ['timeout_playbackengine_track_cache', 'playbackInternalError'],
  playbackFailedOther: ['playback_failed_other', 'playbackInternalError'],
  playbackUriInternalError1: ['playback_uri_internal_error_1', 'playbackInternalError'],
  playbackUriInternalError2: ['playback_uri_internal_error_2', 'playbackInternalError'],
  playbackInfoInternalError1: ['playback_info_internal_error_1', 'playbackInternalError'],
  playbackInfoInternalError2: ['playback_info_internal_error_2', 'playbackInternalError'],
  metadataUnknownError: ['metadata_unknown_error', 'playbackInternalError'],
} as const satisfies Record<string, Row>

/**
 * Built like the table above, but these get the class 'ignore'. Moving a row between the tables
 * changes whether the error ends playback.
 */
const ignored = {
  notAvailableForStreaming: ['playbackUri_not_available_for_streaming', 'playbackInternalError'],
  playbackUriCancel: ['playback_uri_cancel', 'playbackInternalError'],
  playbackUriBackendOffline: ['playback_uri_backend_offline', 'playbackInternalError'],
  playbackUriSoftServerError: ['playback_uri_soft_server_error', 'playbackInternalError'],
  playbackInfoCancel: ['playback_info_cancel', 'playbackInternalError'],
  playbackInfoBackendOffline: ['playback_info_backend_offline', 'playbackInternalError'],
  playbackInfoSoftServerError: ['playback_info_soft_server_error', 'playbackInternalError'],
  tarnRadioStartSessionTimeout: ['tarn_radio_start_session_timeout', 'tarnRadioIsNotAvailable'],
  tarnRadioStartSessionInternalError: ['tarn_radio_start_session_internal_error', 'playbackInternalError'],
  tarnRadioStartSession4xxServerError: [
    'tarn_radio_start_session_4xx_server_error',
    'tarnRadioIsNotAvailable',
  ],
  tarnRadioStartSessionServerError: ['tarn_radio_start_session_server_error', 'tarnRadioIsNotAvailable'],
  tarnRadioStartSessionBackendOffline: [
    'tarn_radio_start_session_backend_offline',
    'tarnRadioIsNotAvailable',
  ],
  tarnRadioStartSessionHttpCancel: ['tarn_radio_start_session_http_cancel', 'tarnRadioIsNotAvailable'],
  tarnRadioStartSessionSocketException: [
    'tarn_radio_start_session_socket_exception',
    'tarnRadioIsNotAvailable',
  ],
  tarnRadioStartSessionUserCancelled: ['tarn_radio_start_session_user_cancelled', 'tarnRadioIsNotAvailable'],
  tarnRadioStartSessionOtherPermanent: [
    'tarn_radio_start_session_other_permanent',
    'tarnRadioIsNotAvailable',
  ],
  tarnRadioStartSessionOtherRetriable: [
    'tarn_radio_start_session_other_retriable',
    'tarnRadioIsNotAvailable',
  ],
  tarnRadioStartSessionLimitedToLibraryNetwork: [
    'tarn_radio_start_session_limited_to_library_network',
    'tarnRadioLimitedToLibraryNetwork',
    'limitingTarnRadioToLibrary',
  ],
  tarnRadioStartSessionLimitedToLibrarySeedNotFound: [
    'tarn_radio_start_session_limited_to_library_seed_not_found',
    'tarnRadioLimitedToLibrarySeedNotFound',
    'limitingTarnRadioToLibrary',
  ],
  tarnRadioStartSessionNoContent: ['tarn_radio_start_session_no_content_to_play', 'nothingToPlay'],
  tarnRadioStartSessionNoSimilarContent: [
    'tarn_radio_start_session_no_similar_content_to_play',
    'tarnRadioNothingSimilarToPlay',
  ],
} as const satisfies Record<string, Row>

export type TransportErrorName = keyof typeof stopping | keyof typeof ignored

/** There is one of each kind, which is thrown as it is. */
class KnownError extends Error {
  override readonly name: TransportErrorName
  /** For analytics. */
  readonly id: string
  readonly interruptionClass: TransportErrorInterruptionClass
  readonly titleKey: TextKey
  readonly subtitleKey: TextKey | undefined

  /**
   * The id also becomes the message, so a log that prints only the message still identifies the
   * error.
   */
  constructor(name: string, interruptionClass: TransportErrorInterruptionClass, [id, title, subtitle]: Row) {
    super(id)
    // The cast is needed because Object.entries gives plain strings; it holds as long as the names
    // come from the two tables, as they do in membersOf.
    this.name = name as TransportErrorName
    this.id = id
    this.interruptionClass = interruptionClass
    this.titleKey = title
    this.subtitleKey = subtitle
  }

  override toString(): string {
    return `TransportError.${this.name}`
  }
}

/** Something that went wrong with playing. */
export type TransportError = KnownError

const membersOf = (rows: Readonly<Record<string, Row>>, interruptionClass: TransportErrorInterruptionClass) =>
  Object.entries(rows).map(([name, row]) => [name, new KnownError(name, interruptionClass, row)])

/**
 * Made once when the module is loaded, so errors can be compared by identity, and their stack
 * shows this place and not where they were thrown. A name must stand in one table only: of two
 * entries with the same name the later, ignored one would win.
 */
export const TransportError = Object.fromEntries([
  ...membersOf(stopping, 'stop'),
  ...membersOf(ignored, 'ignore'),
]) as { readonly [Name in TransportErrorName]: TransportError }

/**
 * Goes by the class and not by the name, so an ordinary Error that carries one of these names
 * isn't taken for one.
 */
export const isTransportError = (error: unknown): error is TransportError => error instanceof KnownError

type Accessor = Pick<Texts, TextKey>

/** What the application says when this error holds playback. */
export const transportErrorTitle = (s: Accessor, error: TransportError): string => s[error.titleKey]

/**
 * Gives undefined for the many rows without a third element; the errors about a radio limited to
 * the library have one.
 */
export const transportErrorSubtitle = (s: Accessor, error: TransportError): string | undefined =>
  error.subtitleKey && s[error.subtitleKey]

/** What the playback engine said about a request that failed. */
export interface EngineFailure {
  readonly errorCode: string | undefined
  /** Without addresses. */
  readonly errorDesc: string | undefined
}

/**
 * A scheme, then everything up to the next white space. The g flag replaces each address in a
 * text; it also makes exec and test remember their position, so this shared constant is meant for
 * replace.
 */
const anyAddress = /[a-zA-Z][a-zA-Z0-9+.-]*:\/\/\S+/g

/**
 * Finds the first line of the form name: 'value' and gives the value, or undefined if there is
 * none. The match runs to the last quote of the line, so message: 'can't open' gives can't open.
 * The name is put into the pattern as it is and must be free of special characters.
 */
function fieldOf(debugInfo: string, name: string): string | undefined {
  return new RegExp(`^\\s*${name}: '(.*)'\\s*$`, 'm').exec(debugInfo)?.[1]
}

export const EngineFailure = {
  /** From the engine's lines about a request for this address. */
  fromDebugInfo(debugInfo: string, url: string): EngineFailure {
    const message = fieldOf(debugInfo, 'message')
    // The request's own address goes first and as a whole, since the general pattern would stop at
    // a space inside it. An empty one is left out, because replaceAll would put the mark around
    // every character: ab would become <url>a<url>b<url>.
    const withoutOwn = url === '' ? message : message?.replaceAll(url, '<url>')
    return {
      errorCode: fieldOf(debugInfo, 'rcStatus'),
      errorDesc: withoutOwn?.replace(anyAddress, '<url>'),
    }
  },
}

/** Why a track of the queue couldn't be loaded. */
export interface TrackFailure {
  /**
   * Holds the error object itself, with its texts and class, unlike the engine's errorCode, which
   * is a string.
   */
  readonly errorCode: TransportError
  readonly playbackTrackId: string | undefined
  readonly engineFailure: EngineFailure | undefined
}
