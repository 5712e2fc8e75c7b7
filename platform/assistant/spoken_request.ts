/*
 * Types for what a sentence is turned into: `understood` builds a `SpokenRequest`, and the
 * assistant acts on it or passes its `MediaRequest` on to the application as JSON.
 */
import type { MediaButton } from '#common/sound.ts'

/** What somebody wants to hear, taken apart as assistants do. All of it is optional. */
export interface MediaRequest {
  readonly playShuffled?: boolean
  readonly playbackQueueLocation?: 'now' | 'next' | 'later'
  readonly playbackRepeatMode?: 'none' | 'all' | 'one'
  readonly resumePlayback?: boolean
  /**
   * When this is missing, nothing was named, and the assistant takes the request as a wish to go
   * on.
   */
  readonly mediaSearch?: MediaSearch
}

export interface MediaSearch {
  readonly mediaName?: string
  readonly mediaType?: 'album' | 'artist' | 'music' | 'playlist' | 'track' | 'unknown'
  readonly artistName?: string
  readonly albumName?: string
  readonly genreNames?: readonly string[]
  readonly moodNames?: readonly string[]
  readonly releaseDate?: { readonly startDate?: string; readonly endDate?: string }
  readonly reference?: 'none' | 'my' | 'currentlyPlaying'
  readonly sortOrder?: 'newest' | 'oldest' | 'best' | 'popular' | 'recommended' | 'unknown'
}

/**
 * Told apart by which key is there; the two `addTo` forms share theirs and differ by its value.
 */
export type SpokenRequest =
  | { readonly play: MediaRequest }
  | { readonly press: MediaButton }
  | { readonly affinity: 'like' | 'likeAlbum' | 'dislike' }
  | { readonly addTo: 'library' }
  | { readonly addTo: 'playlist'; readonly name: string }
