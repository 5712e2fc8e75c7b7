import type { LibraryKind } from '#src/library/kinds/library_kinds.ts'
import type { PlayAction } from '#src/records/play_action.ts'

// What the application tells a car of itself, in words of its own: nothing here knows how it travels there.

export type SourceErrorCode =
  | 'notAuthenticated'
  | 'noCore'
  | 'noProfile'
  | 'offline'
  | 'connecting'
  | 'browseFailed'
  | 'notFound'
  | 'playbackRejected'
  | 'searchUnavailable'
  | 'unknown'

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

export type PlaybackStatus = 'loading' | 'playing' | 'paused' | 'stopped'
export type FavoriteStatus = 'unavailable' | 'notFavorite' | 'favorite'
export type RadioStatus = 'hidden' | 'off' | 'on'
export type RepeatMode = 'off' | 'one' | 'all'

export interface NowPlaying {
  readonly status: PlaybackStatus
  /** Of the playing track. */
  readonly favorite: FavoriteStatus
  readonly radio: RadioStatus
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

/** What the car sees of the application's play queue. */
export interface PlayQueue {
  readonly items: readonly QueueItem[]
  readonly currentIndex?: number | undefined
}

export interface QueueItem {
  readonly queueItemId: string
  readonly title: string
  readonly trackId: string
  readonly artist?: string | undefined
  readonly artworkUri?: string | undefined
}
