import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import { type LibraryKind, libraryKinds } from './library_kinds.ts'
import { type PlayOutcome, type PlayRequest, play } from './play.ts'

export interface PlayWish
  extends Pick<PlayRequest, 'kind' | 'start' | 'signal' | 'breaksIn' | 'needs' | 'beforeRadio'> {
  /** A genre's name. */
  readonly id: string
  /** "playNow" unless it says otherwise. */
  readonly action?: PlayAction
  /** What plays in place of all its tracks. Who has yet to look for them gives the search. */
  readonly trackIds?: readonly string[] | (() => Promise<readonly string[] | undefined>) | undefined
  readonly isByVoice?: boolean
  /** For analytics. */
  readonly askedIn?: string
}

/** Plays something that is known by its name alone, as cars and voices know it. */
export function playFromLibrary(core: ObjectCore, wish: PlayWish): Promise<PlayOutcome> {
  const { kind, id, action = 'playNow', trackIds, isByVoice = false, askedIn, ...rest } = wish
  return play<LibraryKind>(core, {
    kind,
    find: () => libraryKinds[kind].find(core, id),
    findTracks: () => (typeof trackIds === 'function' ? trackIds() : trackIds),
    action,
    // Whoever points at something wants to hear it, though it be banned elsewhere.
    options: {
      playRequestContextHint: kind === 'track' ? 'explicit' : 'explicitGrouped',
      voiceAssistant: isByVoice,
      playAllBrowser: askedIn,
    },
    ...rest,
  })
}
