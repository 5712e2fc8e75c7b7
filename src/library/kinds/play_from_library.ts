import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import type { LibraryKind } from './library_kinds.ts'

export interface PlayWish {
  readonly kind: LibraryKind
  /** A genre's name. */
  readonly id: string
  /** "playNow" unless it says otherwise. */
  readonly action?: PlayAction
  /** What plays in place of all its tracks, such as one disc of an album. */
  readonly trackIds?: readonly string[]
  /** The track that was chosen; those before it don't play. Shuffling plays all. */
  readonly start?: ListStart
  readonly isByVoice?: boolean
  /** Where it was asked for, for analytics: "carplay". */
  readonly askedIn: string
}

export interface ListStart {
  /** Of a track, or of an entry of a playlist. Where it is there twice, the one nearest to `index` is meant. */
  readonly id?: string | undefined
  readonly index?: number | undefined
  /** Nothing plays when the track is gone; else the list does. */
  readonly isRequired?: boolean
}

/** `busy`: a long list that was asked for just before is still being put into the queue. */
export type PlayOutcome = 'started' | 'noProfile' | 'notFound' | 'trackGone' | 'nothingToPlay' | 'busy'

/**
 * The one way to play something, whoever asks. Resolves when music is about to play, or is in the queue; fails when the
 * tracks can't be had.
 */
export async function playFromLibrary(_core: ObjectCore, _wish: PlayWish): Promise<PlayOutcome> {
  throw new Error('playFromLibrary is being written')
}
