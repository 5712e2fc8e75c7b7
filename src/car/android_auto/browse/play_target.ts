import type { CarPlayAction, MediaKind } from '../domain.ts'

export type PlayOrigin = 'user' | 'voice'

/** What has become of a wish to hear something. */
export type PlayDispatch = 'started' | 'nothingToPlay'

export interface PlayOptions {
  readonly action: CarPlayAction
  readonly shuffle: boolean
  /** The track, or its line in a playlist, to begin with. */
  readonly startId?: string | undefined
  readonly startingIndex?: number | undefined
  /** To be played in place of the object's own tracks. */
  readonly trackIds?: readonly string[] | undefined
}

/** What the car wants to be played, and how. */
export interface PlayTarget {
  readonly objectId: string
  readonly kind: MediaKind
  readonly options: PlayOptions
  readonly origin: PlayOrigin
}
