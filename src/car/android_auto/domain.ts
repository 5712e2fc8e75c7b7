import type {
  AndroidAutoErrorCode,
  FavoriteState,
  PlaybackState,
  RadioState,
  RepeatMode,
} from '#platform/car/android_auto_api.ts'
import type { LibraryKind } from '#src/library/kinds/library_kinds.ts'
import type { PlayAction } from '#src/records/play_action.ts'

// What the application tells a car of itself, where the words of the car's host don't do.

export type SourceErrorCode = AndroidAutoErrorCode

export interface SourceError {
  readonly code: SourceErrorCode
  /** For logs. */
  readonly message?: string | undefined
}

/** What the car asked for can't be had; the car is told why. */
export class SourceFailure extends Error {
  readonly error: SourceError

  constructor(code: SourceErrorCode, message?: string) {
    super(message)
    this.name = `SourceFailure(${code})`
    this.error = { code, message }
  }

  override toString(): string {
    return `${this.name}: ${this.error.message ?? null}`
  }
}

/** What the car knows of the library. Who composes is an artist elsewhere. */
export type MediaKind = Exclude<LibraryKind, 'station'> | 'composer'

/** A thing of the library, as far as a row of the car shows it. */
export interface MediaSummary {
  /** Of the library object; a genre's name. */
  readonly id: string
  readonly kind: MediaKind
  readonly title: string
  readonly subtitle?: string | undefined
  readonly artworkUri?: string | undefined
  /** Its line in the playlist that lists it, where it may stand more than once. */
  readonly rowId?: string | undefined
}

/** What the car can ask to be done with something; "none" leaves it to the application. */
export type CarPlayAction = PlayAction | 'none'

export interface NowPlaying {
  readonly status: PlaybackState
  /** Of the playing track. */
  readonly favorite: FavoriteState
  readonly radio: RadioState
  readonly positionMs: number
  readonly nextAllowed: boolean
  readonly shuffle: boolean
  readonly repeat: RepeatMode
  readonly track?: NowPlayingTrack | undefined
  readonly error?: SourceError | undefined
}

export interface NowPlayingTrack {
  readonly trackId: string
  readonly title: string
  readonly artist: string
  readonly albumTitle: string
  readonly artworkUri: string | undefined
  readonly queueItemId?: string | undefined
  readonly durationMs?: number | undefined
  readonly isDownloaded: boolean
}
